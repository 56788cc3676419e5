#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {

// Moves its object with collisions: it stops at colliders, slides along them, and climbs low steps and gentle slopes.
// It ignores triggers and the colliders of its own object. The body stays upright however the object rotates.
//
//     controller.Move(velocity * seconds);
class CharacterController : public Component {
    TYPE(CharacterController, Component)
public:
    Vector3 center; // the body's centre; like the next two, it scales with the object
    float height = 2, radius = 0.5f;
    float stepOffset = 0.3f; // the highest step that it can climb
    FIELDS(center, height, radius, stepOffset)

    void Move(const Vector3& motion); // does nothing while disabled
};

}
