#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace morvane {

// A static obstacle that actors avoid while the component is enabled. Its position is read when it is enabled.
class AObstacleObject : public Component {
    TYPE(AObstacleObject, Component)
public:
    std::vector<Vector3> vVertces; // its outline
    FIELDS(vVertces)

    void OnEnable() override;
    void OnDisable() override;

private:
    int64_t m_nObsKey = 0; // its key in the main framework; 0: not registered
};

}
