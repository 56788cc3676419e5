/*
 * Scales the component's sizes to world space, moves a temporary body of that size among the
 * obstacles, and applies the result to the object.
 */
#include "engine/physics/CharacterController.h"

#include "engine/physics/WalkingBody.h"

namespace engine {

REGISTER(CharacterController)

void CharacterController::Move(const Vector3& motion) {
    if (!IsActiveAndEnabled()) return;

    const Vector3 start = GetTransform().TransformPoint(center), scale = GetTransform().LossyScale();
    const float width = std::max(std::abs(scale.x), std::abs(scale.z));
    WalkingBody body(start, radius * width, height / 2 * std::abs(scale.y), stepOffset);
    body.FindObstacles(Owner(), motion);
    body.Move(motion);
    // Adds only the body's displacement, which keeps the offset of center.
    GetTransform().SetPosition(GetTransform().Position() + body.Middle() - start);
}

}
