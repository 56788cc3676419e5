#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {

// Moves its object like a body that walks: it stops at what is solid, slides along it, and gets over low steps and up
// gentle slopes. All colliders are solid to it, except triggers and those of its own object. The body stands upright,
// whatever way the object turns.
//
//     controller.Move(velocity * seconds);
class CharacterController : public Component {
    TYPE(CharacterController, Component)
public:
    Vector3 center; // of the body, as its object sees it
    float height = 2, radius = 0.5f;
    float stepOffset = 0.3f; // what is lower than this is no obstacle
    FIELDS(center, height, radius, stepOffset)

    void Move(const Vector3& motion); // nothing while it is disabled
};

}
