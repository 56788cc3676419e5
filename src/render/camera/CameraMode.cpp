/*
 * Holds a camera pose as separate parts, most of them lerps with a current value and a target. The
 * setters write the targets, and the values too when no rate is given. Update moves the values on,
 * and the getters add up the parts and clamp the sum where a lock is on. The clamped result is not
 * written back, so the full pose returns when the lock is switched off. The scatter runs beside
 * this with its own timer and picks its own targets.
 */
#include "render/camera/CameraMode.h"

#include "core/BaseUtil.h"
#include "engine/scene/Random.h"
#include "framework/module/IBaseCameraController.h"

namespace morvane {

REGISTER(CameraMode)

template<class Visit> void CameraMode::ForEachOffset(Visit visit) {
    // The visitor gets both FloatLerp and Vector3Lerp, so it has to be a generic lambda.
    visit(m_fLockFovOffset);
    visit(m_fCurrentFov);
    for (Vector3Lerp* lerp : {&m_vLockCameraOffset, &m_vLockCameraLookAtOffset, &m_vLockEulerAngleOffset,
             &m_vLockUpOffset, &m_vCurrentLookatOffset, &m_vCurrentTransOffset, &m_vCurrentUp})
        visit(*lerp);
}

void CameraMode::Reset() {
    ForEachOffset([](auto& lerp) { lerp.Reset(); });
    // Has to follow the reset of the lerps, which covers the field of view too. Without a rate it
    // sets value and target together, so no glide to the default follows.
    SetCurrentFov(DefaultFov);
    m_vCurrentTrans = m_ExternOffset = m_ExternEulerAngleOffset = {};
    m_bTweenEffect = true;

    // This also sets the timer in w to 0, so the next Update draws a scatter target at once. With
    // zero amplitudes that target is zero, and the view stays still until SetLookFocusScatter.
    m_LookFocusScattingAxis = {};
    m_LookFocusScatter.Reset();
    ClearScatterRivetPoint();
    ClearLockZooms();
}

void CameraMode::ResetLockOffsets() {
    // The scatter's amplitude and timer stay, so it starts again from zero rather than ending, but
    // no longer minds the rivet points.
    for (Vector3Lerp* lerp : {&m_vLockCameraOffset, &m_vLockCameraLookAtOffset, &m_vLockEulerAngleOffset,
             &m_vLockUpOffset, &m_LookFocusScatter})
        lerp->Reset();
    ClearScatterRivetPoint();
}

void CameraMode::Blance() {
    ForEachOffset([](auto& lerp) { lerp.Blance(); });
}

void CameraMode::Update(float fFrame) {
    ForEachOffset([fFrame](auto& lerp) { lerp.Update(fFrame); });
    // ForEachOffset leaves out the Euler angles and the scatter, so both are moved on here.
    m_vCurrentEulerAngle.Update(fFrame);
    UpdateScatter(fFrame);
}

void CameraMode::SetController(IBaseCameraController* controller) { m_pController = controller; }

// ---- Targets

// Moves the angles by whole turns to within half a turn of the target, so that a glide takes the short way.
static Vector3 SameAnglesNear(const Vector3& angles, const Vector3& target) {
    // For a value of 350 and a target of 10, -340 / 360 rounds to -1 turn. The value becomes -10,
    // which looks the same, and the glide covers 20 degrees instead of 340.
    const Vector3 turns = (target - angles) / 360;
    return angles + Vector3{std::round(turns.x), std::round(turns.y), std::round(turns.z)} * 360;
}

void CameraMode::SetCurrentTransOffset(Vector3 vCurrentTrans, bool bAmount, float fLerp, bool pingpong) {
    SetTarget(m_vCurrentTransOffset, vCurrentTrans, bAmount, fLerp, pingpong);
}
void CameraMode::SetCurrentEulerAngle(Vector3 vEulerAngle, bool bAmount, float fLerp, bool pingpong) {
    const Vector3 angles = BaseUtil::ClampAngle(vEulerAngle);
    // Shifts the value, not the target, and only for a glide to a replaced target. A jump
    // overwrites the value anyway, and an added angle must turn by the full amount in the
    // direction asked for.
    if (!bAmount && fLerp > 0) m_vCurrentEulerAngle.value = SameAnglesNear(m_vCurrentEulerAngle.value, angles);
    SetTarget(m_vCurrentEulerAngle, angles, bAmount, fLerp, pingpong);
}
void CameraMode::SetCurrentUp(Vector3 vUp, bool bAmount, float fLerp, bool pingpong) {
    SetTarget(m_vCurrentUp, vUp, bAmount, fLerp, pingpong);
}
void CameraMode::SetCurrentFov(float fFov, bool bAmount, float fLerp, bool pingpong) {
    SetTarget(m_fCurrentFov, fFov, bAmount, fLerp, pingpong);
}
void CameraMode::SetCurrentLookAtOffset(Vector3 offset, bool bAmount, float fLerp, bool pingpong) {
    SetTarget(m_vCurrentLookatOffset, offset, bAmount, fLerp, pingpong);
}
void CameraMode::SetLockCameraOffset(Vector3 vOffset, bool bAmount, float fLerp, bool pingpong) {
    SetTarget(m_vLockCameraOffset, vOffset, bAmount, fLerp, pingpong);
}
void CameraMode::SetLockCameraLookAtOffset(Vector3 vOffset, bool bAmount, float fLerp, bool pingpong) {
    SetTarget(m_vLockCameraLookAtOffset, vOffset, bAmount, fLerp, pingpong);
}
void CameraMode::SetLockEulerAngleOffset(Vector3 vOffset, bool bAmount, float fLerp, bool pingpong) {
    SetTarget(m_vLockEulerAngleOffset, vOffset, bAmount, fLerp, pingpong);
}
void CameraMode::SetLockPitchOffset(float fOffset, bool bAmount, float fLerp, bool pingpong) {
    SetLockAxisOffset(&Vector3::y, fOffset, bAmount, fLerp, pingpong);
}
void CameraMode::SetLockYawOffset(float fOffset, bool bAmount, float fLerp, bool pingpong) {
    // The sign is turned before the adding, so with bAmount a yaw of 3 takes 3 off the x target.
    SetLockAxisOffset(&Vector3::x, -fOffset, bAmount, fLerp, pingpong);
}
void CameraMode::SetLockRollOffset(float fOffset, bool bAmount, float fLerp, bool pingpong) {
    SetLockAxisOffset(&Vector3::z, -fOffset, bAmount, fLerp, pingpong);
}
void CameraMode::SetLockUpOffset(Vector3 vUp, bool bAmount, float fLerp, bool pingpong) {
    SetTarget(m_vLockUpOffset, vUp, bAmount, fLerp, pingpong);
}
void CameraMode::SetLockFovOffset(float fOffset, bool bAmount, float fLerp, bool pingpong) {
    SetTarget(m_fLockFovOffset, fOffset, bAmount, fLerp, pingpong);
}

void CameraMode::SetLockAxisOffset(float Vector3::*axis, float fOffset, bool bAmount, float fLerp, bool pingpong) {
    // Starts from the target, not the current value, so that the other two axes still reach theirs
    // when a glide is under way. From a target of (5, 10, 0), a yaw of 3 gives (-3, 10, 0), or (2,
    // 10, 0) with bAmount.
    Vector3 target = m_vLockEulerAngleOffset.toValue;
    target.*axis = bAmount ? target.*axis + fOffset : fOffset;
    // The sum is already made, so bAmount is false here; true would add the whole old target
    // again. The three axes share one lerp, so the new rate, or the jump, applies to all of them.
    SetLockEulerAngleOffset(target, false, fLerp, pingpong);
}

// ---- The pose

Vector3 CameraMode::GetCurrentTransOffset(bool bFinal) const { return ValueOf(m_vCurrentTransOffset, bFinal); }
Vector3 CameraMode::GetCurrentLookAtOffset(bool bFinal) const { return ValueOf(m_vCurrentLookatOffset, bFinal); }
Vector3 CameraMode::GetLockCameraOffset(bool bFinal) const { return ValueOf(m_vLockCameraOffset, bFinal); }
Vector3 CameraMode::GetLockCameraLookAtOffset(bool bFinal) const { return ValueOf(m_vLockCameraLookAtOffset, bFinal); }

Vector3 CameraMode::GetFinalLookAtOffset(bool bFinal) const {
    return GetCurrentLookAtOffset(bFinal) + GetLockCameraLookAtOffset(bFinal);
}

Vector3 CameraMode::GetCurrentUp(bool bFinal) const {
    // The plain sum of both parts, not brought to unit length.
    return ValueOf(m_vCurrentUp, bFinal) + ValueOf(m_vLockUpOffset, bFinal);
}

float CameraMode::GetCurrentFov(bool bFinal) const {
    // The lock limits the sum, not the parts: 45 plus an offset of 20 under a lock of 30 to 60
    // gives 60.
    return ClampLockZoom(ECameraLockZoomFlag::Fov, ValueOf(m_fCurrentFov, bFinal) + ValueOf(m_fLockFovOffset, bFinal));
}

Vector3 CameraMode::GetCurrentTrans(bool bFinal) const {
    // The base position and the extern offset have no target, so bFinal makes no difference to
    // them.
    const Vector3 sum = m_vCurrentTrans + GetLockCameraOffset(bFinal) + GetCurrentTransOffset(bFinal) + m_ExternOffset;
    return {ClampLockZoom(ECameraLockZoomFlag::PosX, sum.x), ClampLockZoom(ECameraLockZoomFlag::PosY, sum.y),
        ClampLockZoom(ECameraLockZoomFlag::PosZ, sum.z)};
}

Vector3 CameraMode::GetCurrentEulerAngle(bool bExternAdd, bool bFinal) const {
    const Vector3 angles = ValueOf(m_vCurrentEulerAngle, bFinal) + ValueOf(m_vLockEulerAngleOffset, bFinal) +
        ValueOf(m_LookFocusScatter, bFinal);
    return bExternAdd ? angles + m_ExternEulerAngleOffset : angles;
}

Vector3 CameraMode::GetCurrentLookAt(bool bFinal) const {
    // Leaves out the scatter and the extern angles that GetCurrentEulerAngle adds, so the point on
    // the ground does not sway with them. The ray likewise starts at the base position, without
    // offsets or locks.
    const Vector3 angles = ValueOf(m_vCurrentEulerAngle, bFinal) + ValueOf(m_vLockEulerAngleOffset, bFinal);

    // Roll does not change the direction, but its rounding would make a level view meet the ground very far away.
    const Vector3 direction = BaseUtil::EulersAngleToDirection({angles.x, angles.y, 0});
    return BaseUtil::RayHitPos(m_vCurrentTrans, direction) + GetFinalLookAtOffset(bFinal);
}

// ---- Locks

void CameraMode::SetLockZoom(ECameraLockZoomFlag flag, float min, float max) {
    if (flag >= ECameraLockZoomFlag::Count) return;
    // ClampLockZoom relies on this order, as std::clamp is undefined when the lower limit exceeds
    // the upper. Storing limits does not switch the lock on.
    m_arrLockZooms[static_cast<size_t>(flag)] = {std::min(min, max), std::max(min, max)};
}

void CameraMode::EnableLockZoom(ECameraLockZoomFlag flag, bool bEnable) {
    if (flag >= ECameraLockZoomFlag::Count) return;
    // Each flag has the bit of its enum value, so Fov, which is 9, uses 512. The 16 bits of the
    // mask hold flags up to 15.
    const int bit = 1 << static_cast<int>(flag);
    m_LockZoomFlags = static_cast<uint16_t>(bEnable ? m_LockZoomFlags | bit : m_LockZoomFlags & ~bit);
}

bool CameraMode::IsEnableLockZoom(ECameraLockZoomFlag flag) const {
    return flag < ECameraLockZoomFlag::Count && (m_LockZoomFlags >> static_cast<int>(flag) & 1);
}

float CameraMode::ClampLockZoom(ECameraLockZoomFlag flag, float curValue) const {
    if (!IsEnableLockZoom(flag)) return curValue;
    const Vector2& limit = m_arrLockZooms[static_cast<size_t>(flag)];
    return std::clamp(curValue, limit.x, limit.y);
}

void CameraMode::ClearLockZooms() {
    ClearAllLockZoomFlags();
    m_arrLockZooms = {};
}

// ---- Scatter

void CameraMode::SetLookFocusScatter(Vector3 scatter, float fIntensity, float fFrequency) {
    // Keeps w, so a rest or glide under way goes on, and the new amplitudes count from the next
    // target drawn.
    m_LookFocusScattingAxis = {scatter.x, scatter.y, scatter.z, m_LookFocusScattingAxis.w};
    m_LookFocusScattingFrequency = fFrequency;
    // The intensity serves twice: as the rate of the glide and, in UpdateScatter, as the distance
    // at which a target counts as reached.
    m_LookFocusScatter.fFactor = fIntensity;
}

void CameraMode::ReStartFocusScatter() {
    static engine::Random scatter; // a battle must go the same way with and without a camera
    auto within = [](float amplitude) { return scatter.Range(-amplitude, amplitude); };
    const Vector4& axis = m_LookFocusScattingAxis;
    // Sets only the target; the view glides there in the following updates.
    m_LookFocusScatter.toValue = {within(axis.x), within(axis.y), within(axis.z)};
}

void CameraMode::AddScatterRivetPoint(Vector3 point, bool bClear) {
    if (bClear) ClearScatterRivetPoint();
    m_vLookScatterRivetPoint.push_back(point);
}

void CameraMode::UpdateScatter(float fFrame) {
    constexpr int AllAxes = -1;
    constexpr float SmallestTolerance = 0.01f;

    float& timer = m_LookFocusScattingAxis.w;
    if (timer >= 0) {
        // With 0.05 seconds left, a frame of 0.1 makes the timer -0.05. That draws a new target,
        // and the negative timer then marks the glide until arrival.
        timer -= fFrame;
        if (timer <= 0) ReStartFocusScatter();
    }
    // Arrival starts the rest. The tolerance has a lower bound because a very small intensity
    // would otherwise demand an almost exact match.
    if (timer < 0 && m_LookFocusScatter.IsArrived(AllAxes, std::max(m_LookFocusScatter.fFactor, SmallestTolerance)))
        timer = m_LookFocusScattingFrequency;

    m_LookFocusScatter.Update(fFrame);
    // The points need checking only while the view still moves. Once the target is zero, the usual
    // arrival and rest follow, and then a new random target.
    const bool isGliding = SquaredLength(m_LookFocusScatter.value - m_LookFocusScatter.toValue) > 0;
    if (isGliding && !AreRivetPointsInView()) m_LookFocusScatter.toValue = {};
}

bool CameraMode::AreRivetPointsInView() const {
    constexpr float Margin = -0.1f;
    // Without a controller or without points nothing holds the scatter back.
    for (size_t i = 0; m_pController && i < m_vLookScatterRivetPoint.size(); ++i)
        if (!m_pController->IsInView(Vector3(m_vLookScatterRivetPoint[i]), Margin)) return false;
    return true;
}

}
