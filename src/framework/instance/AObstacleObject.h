#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace morvane {

// A place that actors walk around, while it is enabled. It stays where it was then.
class AObstacleObject : public Component {
    TYPE(AObstacleObject, Component)
public:
    std::vector<Vector3> vVertces; // its outline
    FIELDS(vVertces)

    void OnEnable() override;
    void OnDisable() override;

private:
    int64_t m_nObsKey = 0; // of the main framework; 0: not known there
};

}
