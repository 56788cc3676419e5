#include "world/terrain/TerrainGridLinkOffline.h"

namespace morvane {

const TerrainGridLinkOffline TerrainGridLinkOffline::DEF = [] {
    TerrainGridLinkOffline none;
    none.speed = 0;
    return none;
}();

Vector3 TerrainGridLinkOffline::AcrossWidth(const Vector3Int& point, int offset) const {
    Vector3 position = TerrainGridSpace::WorldGridToWorldPos(point);
    if (lineWidth <= 0) return position;
    return position + expandDir * TerrainGridSpace::GridPosYToWorldPosY(std::clamp(offset, 0, lineWidth));
}

Vector3Int TerrainGridLinkOffline::GetLineGridStartFromWidth(int offset) const {
    return TerrainGridSpace::WorldPosToWorldGrid3D(GetLineStartFromWidth(offset));
}
Vector3Int TerrainGridLinkOffline::GetLineGridEndFromWidth(int offset) const {
    return TerrainGridSpace::WorldPosToWorldGrid3D(GetLineEndFromWidth(offset));
}

TerrainGridLinkOffline TerrainGridLinkOffline::Reversed() const {
    TerrainGridLinkOffline link = *this;
    std::swap(link.lineStart, link.lineEnd);
    std::swap(link.lineStartTan, link.lineEndTan);
    std::swap(link.startAction, link.endAction);
    return link;
}

}
