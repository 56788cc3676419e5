/*
 * Moves and scales an instance along a curve with two control points. Play sets the path and
 * starts the clock, Update feeds frame time to ForceUpdate, and reaching fDuration leads to
 * Stop(true), which recycles the instance and reports the end. m_fTime is the place in the flight,
 * or -1 after a stop, which is what bEnd tests. The runtime ends hold the path in use and fall
 * back to the default path on every stop.
 */
#include "framework/instance/ATweenEffecter.h"

#include "core/BaseUtil.h"

namespace morvane {

REGISTER(ATweenEffecter)

void ATweenEffecter::Awake() {
    AInstanceAble::Awake();
    ResetPath();
}

void ATweenEffecter::OnRecyle() {
    // Passing false keeps recycling from reporting a finished flight.
    Stop(false);
    m_fTime = 0; // so that bEnd is false on reuse
    OnTweenFinishCB = nullptr;
    Param = {};
    AInstanceAble::OnRecyle();
}

void ATweenEffecter::ResetPath() {
    m_RuntimeStartPos = StartPos;
    m_RuntimeEndPos = EndPos;
}

void ATweenEffecter::Begin(float fromTime) {
    m_fTime = fromTime;
    m_bPlaying = true;
    m_fSpeedDuration = 0;
    m_fSpeed = 1;
}

void ATweenEffecter::Play(const Vector3& startPos, bool /*bEditor*/, float fromTime) {
    if (fDuration <= 0) return;

    m_StartPos = startPos;
    SetPosition(startPos, bLocal);
    Begin(fromTime);
}

void ATweenEffecter::Play(const Vector3& startPos, const Vector3& endPos, bool /*bEditor*/, float fromTime) {
    if (fDuration <= 0) return;

    // Both ends are given in full here, so ForceUpdate must not add an offset from an earlier
    // flight when bLocal is set.
    m_StartPos = {};
    m_RuntimeStartPos = startPos;
    m_RuntimeEndPos = endPos;
    Begin(fromTime);
}

void ATweenEffecter::SetRuntimeStartPos(const Vector3& vPos, bool bAmount) {
    // Setting the start keeps the default distance between the ends: with StartPos.x = 1, EndPos.x
    // = 4 and vPos.x = 10, the end moves to 13.
    m_RuntimeEndPos = bAmount ? m_RuntimeEndPos + vPos : vPos + EndPos - StartPos;
    m_RuntimeStartPos = bAmount ? m_RuntimeStartPos + vPos : vPos;
}

void ATweenEffecter::SetRuntimeEndPos(const Vector3& vPos, bool bAmount) {
    m_RuntimeEndPos = bAmount ? m_RuntimeEndPos + vPos : vPos;
}

void ATweenEffecter::Stop(bool bDestroyCheck) {
    Begin(-1);
    m_bPlaying = false;
    ResetPath();
    if (!bDestroyCheck) return;

    // Taken out before recycling, because OnRecyle clears both. It also lets the callback set new
    // ones for another flight.
    const auto callback = std::exchange(OnTweenFinishCB, nullptr);
    const UserData param = std::exchange(Param, {});
    if (bAutoDestroy) RecyleDestroy(2);
    callback(param);
}

void ATweenEffecter::Update() {
    // Above the cap the step no longer follows the frame time: with a time scale of 3, a cap of
    // 1.2 and a fixed step of 0.02, the flight advances by 0.024 seconds.
    const bool isTooFast = theClock.timeScale > maxScaleTime;
    ForceUpdate(isTooFast ? theClock.fixedDeltaTime * maxScaleTime : theClock.deltaTime);
}

// The speed is never exactly 0, or the flight would never end.
void ATweenEffecter::UpdateSpeed(float fDelta) {
    m_fSpeed = 1;
    if (!BaseUtil::IsValidCurve(speedCured.get())) return;

    // Grows by the plain frame time, not by the speed, so the curve is read steadily onwards even
    // while the flight goes backwards.
    m_fSpeedDuration += fDelta;
    m_fSpeed = speedCured->Evaluate(m_fSpeedDuration);
    if (std::abs(m_fSpeed) <= 0.0001f) m_fSpeed = m_fSpeed < 0 ? -0.01f : 0.01f;
}

Vector3 ATweenEffecter::ScaleAt(float time) const {
    auto scale = [&](const Curve& curve) { return BaseUtil::EvaluateCurve(curve.get(), time, 1); };
    return {scale(sacleX), scale(sacleY), scale(sacleZ)};
}

void ATweenEffecter::ForceUpdate(float fFrameTime) {
    if (!m_bPlaying || fDuration <= 0) return;

    UpdateSpeed(fFrameTime);
    // A backward flight waits at the start until the speed turns positive.
    m_fTime = std::max(0.0f, m_fTime + m_fSpeed * fFrameTime);

    const Vector3 &start = m_RuntimeStartPos, &end = m_RuntimeEndPos;
    const Vector3 point = BaseUtil::Bezier4(m_fTime / fDuration, start, start + StartTangle, end + EndTangle, end);
    SetPosition(bLocal ? m_StartPos + point : point, bLocal);
    SetScale(ScaleAt(m_fTime));

    // Must come last, since Stop resets the path and may recycle the instance.
    if (m_fTime >= fDuration) Stop(true);
}

}
