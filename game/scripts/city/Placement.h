#pragma once

#include "core/Engine.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

// Puts copies of a prefab below its object when it wakes, so that a town lists its houses and trees by place.
class Placement : public Component {
    TYPE(Placement, Component)
public:
    struct Place {
        float x = 0, z = 0, turn = 0, scale = 1; // the turn is in degrees
        FIELDS(x, z, turn, scale)
    };

    Ref<SceneObject> prefab;
    std::vector<Place> places;

    void Awake() override;

    FIELDS(prefab, places)
};

}
