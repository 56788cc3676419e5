#include "battle/actors/Prop.h"

namespace morvane {

REGISTER(Prop)

const PropRow& Prop::Row() const {
    static const PropRow none;
    return GetContextData() ? *static_cast<const PropRow*>(GetContextData()) : none;
}

void Prop::OnContextDataDirty() {
    const Vector3 size = Row().size;
    m_BoundBox.Set(Vector3(-size.x / 2, 0, -size.z / 2), Vector3(size.x / 2, size.y, size.z / 2));
    nCollisionCnt = nElementCollisionCnt = Row().hits;
    SetTerrainType(ETerrainHeightType::TerrainY, 0); // it stays on the ground also where that goes down
}

}
