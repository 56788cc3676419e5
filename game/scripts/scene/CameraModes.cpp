/*
 * Places the camera at a distance behind a look-at point, against the direction of the mode's
 * Euler angles. Update and Blance share one order: read the actor's position as the goal, move the
 * smoothed values or let them jump, and then let Place derive the camera's position from them.
 * Setters thus only change goals, which show after the next of these calls.
 */
#include "scene/CameraModes.h"

#include "actor/Actor.h"
#include "core/BaseUtil.h"

namespace morvane {

REGISTER(FollowMode)
REGISTER(OrbitMode)

void FollowMode::Reset() {
    CameraMode::Reset();
    SetCurrentUp(Vector3::Up);
    distanceOffset.Reset();
    SetTarget(distance, DefaultDistance, false, 0, false);
}

void FollowMode::Blance() {
    CameraMode::Blance();
    ReadActorPosition();
    target.Blance();
    distance.Blance();
    distanceOffset.Blance();
    Place();
}

void FollowMode::Update(float fFrame) {
    CameraMode::Update(fFrame);
    ReadActorPosition();
    target.fFactor = followRate;
    target.Update(fFrame);
    distance.Update(fFrame);
    distanceOffset.Update(fFrame);
    Place();
}

void FollowMode::ReadActorPosition() {
    if (actor) target.toValue = Vector3(actor->GetPosition());
}

void FollowMode::Place() {
    const Vector3 direction = BaseUtil::EulersAngleToDirection(m_vCurrentEulerAngle.value + GetLockEulerAngleOffset());
    // Looking at the origin along (0, 0, 1) from a distance of 12 puts the camera at (0, 0, -12).
    SetCurrentTrans(GetCurrentLookAt(false) - direction * GetFollowDistance(false));
}

Vector3 FollowMode::GetCurrentLookAt(bool bFinal) const {
    using enum ECameraLockZoomFlag;
    const Vector3 point = ValueOf(target, bFinal) + GetFinalLookAtOffset(bFinal);
    return {ClampLockZoom(LookAtX, point.x), ClampLockZoom(LookAtY, point.y), ClampLockZoom(LookAtZ, point.z)};
}

void FollowMode::SetFollowLookAtActor(Actor* pActor) { actor = pActor; }

// While an actor is set, its position replaces this one at the next update.
void FollowMode::SetFollowLookAtPosition(Vector3 pos, bool bForce) {
    target.toValue = pos;
    if (bForce) target.Blance();
}

void FollowMode::SetFollowDistance(float fDistance, bool bReMinMax, bool bAmount) {
    AppendFollowDistance(fDistance, bReMinMax, bAmount, 0, false, true);
}

void FollowMode::AppendFollowDistance(
    float fDistance, bool bReMinMax, bool bAmount, float fLerp, bool pingpong, bool bClamp) {
    // Adds to the goal and not to the current value, so that quick steps in a row all count.
    float wanted = bAmount ? distance.toValue + fDistance : fDistance;
    if (bReMinMax) distanceRange = {std::min(distanceRange.x, wanted), std::max(distanceRange.y, wanted)};
    // In a range of 2 to 60, a wish for 80 ends at 60, unless `bReMinMax` has just raised the
    // limit to 80. In an inverted range the upper limit wins, where std::clamp would be undefined.
    if (bClamp) wanted = std::min(std::max(wanted, distanceRange.x), distanceRange.y);
    SetTarget(distance, wanted, false, fLerp, pingpong);
}

// The offset is added after the clamping, so the sum may leave distanceRange.
float FollowMode::GetFollowDistance(bool bFinal) const {
    return ValueOf(distance, bFinal) + ValueOf(distanceOffset, bFinal);
}

void FollowMode::SetLockOffsetDistance(float fDistance, bool bAmount, float fLerp, bool pingpong) {
    SetTarget(distanceOffset, fDistance, bAmount, fLerp, pingpong);
}

void OrbitMode::Update(float fFrame) {
    // The turn comes first, so that the base update places the camera with this frame's angle.
    SetCurrentEulerAngle(m_vCurrentEulerAngle.toValue + Vector3{0, degreesPerSecond * fFrame, 0});
    FollowMode::Update(fFrame);
}

}
