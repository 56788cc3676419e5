#pragma once

#include "actionevent/effects/LineLinkManager.h"

namespace morvane {

// The sample's link effect: stretches its object, one unit long along z, from the start of a line link to its end.
class Tether : public AInstanceAble, public IChainLightning {
    TYPE(Tether, AInstanceAble)
public:
    void SetStart(const Vector3& position, Transform* slot) override;
    void SetEnd(const Vector3& position, Transform* slot) override;

    Vector3 GetEnd() const { return GetPosition() + GetForward() * GetScale().z; }
};

}
