#include "scene/CameraEffects.h"

#include "core/BaseUtil.h"

namespace morvane {

REGISTER(ShakeEffect)
REGISTER(CloseUpEffect)
REGISTER(PathEffect)

// ---- Shake

void ShakeEffect::Play(float seconds, const Vector3& intensity, const Vector3& hertz, const AnimationCurve* damping) {
    Start(EType::Offset);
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
    time += fFrame;
    if (!CanDo()) return false;

    const float strength = envelope.Evaluate(time / duration);
    const Vector3 local =
        Vector3::Make([&](auto axis) { return swing.*axis * strength * std::sin(2 * Pi * frequency.*axis * time); });
    m_vCallback.Call(&ICameraEffectCallback::OnEffectPosition, Quaternion::Euler(pController->GetEulerAngle()) * local);
    return true;
}

// ---- Close-up

void CloseUpEffect::Play(Transform* target, const Vector3& focus, const Shot& newShot) {
    Start(EType::Direct);
    EnableFov(newShot.fov > 0);
    followed = target;
    targetPosition = focus;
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
    return time <= in + stay ? 1 : 1 - (time - in - stay) / out;
}

bool CloseUpEffect::Update(ICameraController* pController, float fFrame) {
    time += fFrame;
    if (!CanDo()) return false;
    if (followed) targetPosition = followed->Position();

    const float weight = Weight();
    const Vector3 position = Lerp(pController->GetPosition(), targetPosition + shot.translate, weight);
    const Quaternion rotation = Slerp(Quaternion::Euler(pController->GetEulerAngle()),
        Quaternion::LookRotation(shot.lookAt - shot.translate), weight);
    m_vCallback.Call(&ICameraEffectCallback::OnEffectPosition, position);
    m_vCallback.Call(&ICameraEffectCallback::OnEffectEulerAngle, rotation.EulerAngles());
    if (m_bFov) m_vCallback.Call(&ICameraEffectCallback::OnEffectFov, Lerp(pController->GetFov(), shot.fov, weight));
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

    const Vector3 position = origin + rig->Position(), angles = rig->EulerAngles();
    m_vCallback.Call(&ICameraEffectCallback::OnEffectPosition, position);
    m_vCallback.Call(&ICameraEffectCallback::OnEffectEulerAngle, angles);
    if (!IsPlaying()) pController->SetLerpFormToMode(position, angles, pController->GetFov(), returnSeconds);
    return IsPlaying();
}

}
