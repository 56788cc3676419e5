/*
 * Gives the plain effecter three variants: a text that fades in flight, a turn in place of a path,
 * and a flight that ends at a point of the UI. The floating text lets the base update run first
 * and then fades by m_fTime. The other two advance m_fTime themselves, derive the pose from it and
 * call Stop(true) once it reaches fDuration.
 */
#include "render/effects/motion/TweenEffecters.h"

#include "agenttree/AgentTreeManager.h"
#include "core/BaseUtil.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/IBaseCameraController.h"
#include "framework/module/ModuleManager.h"
#include "ui/tween/KeepForNextUse.h"
#include "ui/UIBaseFramework.h"
#include "ui/widgets/image/ImageEx.h"

namespace morvane {

REGISTER(TweenEffecter)
REGISTER(BloodTweenEffecter)
REGISTER(RotationTweenEffecter)
REGISTER(WorldUITweenEffecter)

// ---- Floating texts

void BloodTweenEffecter::SetText(const std::string& text) {
    // The old value has to be noted before the change, since it is what recycling brings back.
    KeepForNextUse(pTex.Get(), EKeptProperty::Text);
    if (pTex) pTex->SetText(text);
}

void BloodTweenEffecter::SetColor(const Color& color) {
    KeepForNextUse(pTex.Get(), EKeptProperty::Color);
    if (pTex) pTex->SetColor(color);
}

void BloodTweenEffecter::SetImg(const std::string& strPath) {
    if (!pImg) return;

    // Hiding switches the whole object, so its active state is what has to be kept.
    KeepForNextUse(&pImg->Owner(), EKeptProperty::Active);
    pImg->Owner().SetActive(!strPath.empty());
    if (auto* image = As<ImageEx>(pImg)) image->SetAssetByPath(strPath);
}

void BloodTweenEffecter::Play(const Vector3& startPos, bool bEditor, float fromTime) {
    TweenEffecter::Play(startPos, bEditor, fromTime);
    if (fDuration <= 0) return;

    // Fade writes its alpha into the graphics' own colours, so both are kept first.
    KeepForNextUse(pTex.Get(), EKeptProperty::Color);
    KeepForNextUse(pImg.Get(), EKeptProperty::Color);
    Fade();
    SetScale({});
}

void BloodTweenEffecter::ForceUpdate(float fFrameTime) {
    if (!m_bPlaying) return;

    TweenEffecter::ForceUpdate(fFrameTime);
    // The base update may have recycled the instance on arrival, and fading it then would change a
    // graphic that has been given back.
    if (!IsRecyled()) Fade();
}

void BloodTweenEffecter::Fade() {
    for (Graphic* graphic : std::initializer_list<Graphic*>{pTex.Get(), pImg.Get()}) {
        if (!graphic) continue;
        Color color = graphic->GetColor();
        // Only the alpha is replaced, so a colour set during the flight keeps its red, green and
        // blue. The curve is read at m_fTime itself, not at a fraction of fDuration.
        color.a = BaseUtil::EvaluateCurve(alpha.get(), m_fTime, color.a);
        graphic->SetColor(color);
    }
}

// ---- Rotations

void RotationTweenEffecter::ForceUpdate(float fFrameTime) {
    // A negative m_fTime holds the object still and is not counted up here. The last check keeps
    // the division below from a duration of 0.
    if (!m_bPlaying || m_fTime < 0 || fDuration <= 0) return;

    UpdateSpeed(fFrameTime);
    m_fTime += m_fSpeed * fFrameTime;
    SetRotation(Lerp(Quaternion::Euler(StartRotation), Quaternion::Euler(EndRotation), m_fTime / fDuration));
    // This comes after the turn because stopping may recycle the instance, whose rotation OnRecyle
    // resets.
    if (m_fTime >= fDuration) Stop(true);
}

// Not in OnPoolStart, which follows the request's callback and would cancel a Play made there.
void RotationTweenEffecter::OnPoolReady() {
    TweenEffecter::OnPoolReady();
    m_bPlaying = false;
    SetRotation({});
}

void RotationTweenEffecter::OnRecyle() {
    TweenEffecter::OnRecyle();
    m_bPlaying = false;
    SetRotation({});
}

// ---- Flights to the UI

void WorldUITweenEffecter::DisableCurve() { SetFloat("_CurveFactor", 0, true, true, -1); }

void WorldUITweenEffecter::Play(const Vector3& startPos, bool bEditor, float fromTime) {
    TweenEffecter::Play(startPos, bEditor, fromTime);
    // Stop clears the material block, so each launch has to set the factor again.
    DisableCurve();
}

void WorldUITweenEffecter::Play(const Vector3& startPos, const Vector3& endPos, bool bEditor, float fromTime) {
    TweenEffecter::Play(startPos, endPos, bEditor, fromTime);
    DisableCurve();
}

void WorldUITweenEffecter::Stop(bool bDestroyCheck) {
    TweenEffecter::Stop(bDestroyCheck);
    if (m_bPlaying) return; // the finish callback has begun another flight

    ClearMaterialBlock();
    ResetScale();
}

// Each frame's curve starts where the object is, so that it homes in on an end that moves with the camera. A frame
// without length must not bring it nearer.
void WorldUITweenEffecter::ForceUpdate(float fFrameTime) {
    const auto* framework = m_bPlaying ? ModuleManager::GetMainFramework<AFrameworkModule>() : nullptr;
    UIBaseFramework* ui = framework ? framework->uiFramework() : nullptr;
    if (!ui || fFrameTime == 0) return;

    UpdateSpeed(fFrameTime);
    m_fTime += m_fSpeed * fFrameTime;

    const Camera* camera = framework->cameraController() ? framework->cameraController()->GetCamera() : nullptr;
    // Time has already moved on, but without a camera the object stays put and cannot arrive. If
    // the duration runs out meanwhile, the next frame with a camera takes it to the end at once.
    if (!camera) return;

    const Vector3 from = GetPosition(bLocal), to = ui->UGUIPosToWorldPos(camera, m_RuntimeEndPos, RayDistance);
    // This is a share of the way that is left, not of the whole path. With zero tangents and world
    // positions, 0.5 covers half of the rest, and a next frame at 0.6 covers 0.648 of what then
    // remains.
    const float progress = m_fTime < fDuration ? m_fTime / fDuration : 1;
    const Vector3 point = BaseUtil::Bezier4(progress, from, from + StartTangle, to + EndTangle, to);
    SetPosition(bLocal ? m_StartPos + point : point, bLocal);
    SetScale(ScaleAt(m_fTime));
    if (m_fTime < fDuration) return;

    Stop(true);
    // The event uses nothing of this object, which may by now be recycled or on another flight.
    AT::AgentTreeManager::Execute(FinishEvent, std::string_view("OnGoldElementFlyFinish"));
}

}
