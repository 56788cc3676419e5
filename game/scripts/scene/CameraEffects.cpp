/*
 * Computes three camera effects that own no camera: each Update advances the effect's clock and
 * reports a position, angles or field of view through m_vCallback. Play starts an effect as an
 * offset or as a direct pose, and that type decides whether the receiver adds the values or
 * replaces its own. An Update that returns false asks the caller to call Stop, which clears the
 * state that CanDo tests.
 */
#include "scene/CameraEffects.h"

#include "core/BaseUtil.h"

namespace morvane {

REGISTER(ShakeEffect)
REGISTER(CloseUpEffect)
REGISTER(PathEffect)

// ---- Shake

void ShakeEffect::Play(float seconds, const Vector3& intensity, const Vector3& hertz, const AnimationCurve* damping) {
    Start(EType::Offset);
    turns = {};
    time = 0;
    duration = seconds;
    swing = intensity;
    frequency = hertz;
    envelope = BaseUtil::IsValidCurve(damping) ? *damping : AnimationCurve::Linear(0, 1, 1, 0);
}

void ShakeEffect::Stop() {
    ACameraEffect::Stop();
    time = duration = 0;
}

bool ShakeEffect::Update(ICameraController* pController, float fFrame) {
    constexpr float MostTurns = 1 / 3.0f; // per frame; at half a turn, each frame would show the rest position

    time += fFrame;
    // Beyond this check the duration is greater than the time, so the division below never has a
    // zero divisor.
    if (!CanDo()) return false;

    const float strength = envelope.Evaluate(time / duration);
    // The turns are summed up instead of derived from the time, so the cap slows a fast swing
    // without a jump. At 30 hertz and 0.02 seconds, 0.6 turns become a third.
    turns = turns + Min(frequency * fFrame, Vector3::One * MostTurns);
    const Vector3 local =
        Vector3::Make([&](auto axis) { return swing.*axis * strength * std::sin(2 * Pi * turns.*axis); });
    m_vCallback.Call(&ICameraEffectCallback::OnEffectPosition, Quaternion::Euler(pController->GetEulerAngle()) * local);
    return true;
}

// ---- Close-up

CloseUpEffect::View CloseUpEffect::ViewOf(const ICameraController& camera) {
    return {camera.GetPosition(), Quaternion::Euler(camera.GetEulerAngle()), camera.GetFov()};
}

void CloseUpEffect::Play(const ICameraController& camera, Transform* target, const Shot& newShot) {
    // Must come before the new shot and time are set, because CanDo still has to judge the
    // close-up before.
    interrupted = CanDo() ? std::optional(ViewOf(camera)) : std::nullopt;
    Start(EType::Direct);
    followed = target;
    targetPosition = camera.GetCurrentLookAt();
    shot = newShot;
    shot.seconds = Max(shot.seconds, Vector3::Zero);
    time = 0;
}

void CloseUpEffect::Stop() {
    ACameraEffect::Stop();
    shot = {};
    time = 0;
}

// Returns the blend weight: 0 at the mode's pose, 1 at the shot's.
float CloseUpEffect::Weight() const {
    const auto [in, stay, out] = shot.seconds;
    if (time < in) return time / in;
    // With seconds of 1, 2 and 1, the weight is 0.5 at 0.5, 1 at 2, and 0.5 again at 3.5. A phase
    // of zero seconds is skipped, as CanDo ends the shot before `out` could divide by zero.
    return time <= in + stay ? 1 : 1 - (time - in - stay) / out;
}

bool CloseUpEffect::Update(ICameraController* pController, float fFrame) {
    time += fFrame;
    if (!CanDo()) return false;
    if (followed) targetPosition = followed->Position();

    const float weight = Weight();
    // The way back leads to the pose that the mode has now, not to the one at the start.
    const View mode = ViewOf(*pController), from = time < shot.seconds.x ? interrupted.value_or(mode) : mode;
    // Both points are relative to the target, so its position cancels out of the direction.
    const Quaternion toTarget = Quaternion::LookRotation(shot.lookAt - shot.translate);
    m_vCallback.Call(
        &ICameraEffectCallback::OnEffectPosition, Lerp(from.position, targetPosition + shot.translate, weight));
    m_vCallback.Call(&ICameraEffectCallback::OnEffectEulerAngle, Slerp(from.rotation, toTarget, weight).EulerAngles());
    m_vCallback.Call(&ICameraEffectCallback::OnEffectFov, Lerp(from.fov, shot.fov > 0 ? shot.fov : mode.fov, weight));
    return true;
}

// ---- Path

void PathEffect::Play(int pathId, const Path& path, const Vector3& pathOrigin) {
    Start(EType::Direct);
    id = pathId;
    origin = pathOrigin;
    returnSeconds = path.returnSeconds;
    spline.Clear();
    spline.SetKeys(path.speed, path.keys);
}

void PathEffect::Stop() {
    ACameraEffect::Stop();
    spline.Clear();
}

bool PathEffect::Update(ICameraController* pController, float fFrame) {
    Transform* rig = pController->GetTransform();
    if (!spline.Update(rig, fFrame)) return false;

    // The spline uses the rig as its output, so the position read back is still relative to the
    // origin.
    const Vector3 position = origin + rig->Position(), angles = rig->EulerAngles();
    m_vCallback.Call(&ICameraEffectCallback::OnEffectPosition, position);
    m_vCallback.Call(&ICameraEffectCallback::OnEffectEulerAngle, angles);
    // In the frame that ends the spline, the blend into the mode starts from the path's last pose.
    if (!IsPlaying()) pController->SetLerpFormToMode(position, angles, pController->GetFov(), returnSeconds);
    return IsPlaying();
}

}
