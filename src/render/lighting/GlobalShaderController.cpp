/*
 * Animates the bending of the curved world and publishes it as global shader values, along with
 * the environment lighting of its config. SetCurve and SetBlend give curves or fixed targets to
 * the controller enabled last. Each Update moves the targets along the curves, lets the current
 * values approach them and publishes the result. curveType selects the pivot mode or the blend
 * mode, which have separate animations. When a controller is disabled, the one enabled before it
 * takes over, or the world becomes straight.
 */
#include "render/lighting/GlobalShaderController.h"

#include "config/settings/GlobalSetting.h"
#include "core/BaseUtil.h"
#include "engine/render/FrameLog.h"
#include "engine/render/Shader.h"
#include "engine/scene/Clock.h"
#include "render/lighting/CurvedWorldIds.h"
#include "render/shaders/CurvedWorld.h"

namespace morvane {

REGISTER(GlobalShaderController)

static auto& EnabledControllers() {
    static auto& controllers = *new std::vector<GlobalShaderController*>;
    return controllers;
}

GlobalShaderController* GlobalShaderController::Instance() {
    return EnabledControllers().empty() ? nullptr : EnabledControllers().back();
}

static void PublishVector(ShaderId CurvedWorldIds::*id, const Vector3& value) {
    theShaderGlobals.properties.Set(CurvedWorldIds::Get().*id, Xyz0(value));
}

// ---- Animations

void GlobalShaderController::Bend::Approach() { value = Lerp(value, target, Clamp01(theClock.fixedDeltaTime)); }

void GlobalShaderController::Animation::Start(const std::array<const AnimationCurve*, 4>& newCurves) {
    time = 0;
    for (size_t i = 0; i < curves.size(); ++i) {
        curves[i] = newCurves[i] ? std::optional(*newCurves[i]) : std::nullopt;
        // The longest curve decides: with curves of 1 and 2 seconds the animation lasts 2, and the
        // shorter one is evaluated past its end. A start over a running animation can lengthen the
        // duration but not shorten it.
        duration = std::max(duration, BaseUtil::GetCurveMaxTime(newCurves[i], true));
    }
}

GlobalShaderController::Animation::Values GlobalShaderController::Animation::Advance() {
    time += theClock.deltaTime;
    Values values;
    for (size_t i = 0; i < curves.size(); ++i)
        if (curves[i]) values[i] = curves[i]->Evaluate(time);

    // Looping curves have the longest possible duration; their clock restarts just before it would end them.
    if (time >= BaseUtil::POINGPONG_MAX_TIME) time = 0;
    // The reset makes the duration negative, which is how the callers notice the end. The values
    // of this last frame were read before it and still count.
    if (time >= duration) *this = {};
    return values;
}

// ---- Settings

void GlobalShaderController::Awake() { SetDefaultCurve(); }

// A pooled controller still holds the animations of its last use, which would go on in the next
// Update if they were not cleared.
void GlobalShaderController::OnReuse() {
    m_PivotAnimation = {};
    m_BlendAnimation = {};
    m_bAbs = false;
    SetDefaultCurve();
}

void GlobalShaderController::OnEnable() {
    EnabledControllers().push_back(this);
    theFrameLog.moveBox = &CurvedWorld::BendBox;
    PublishSky();
    Publish();
}

void GlobalShaderController::PublishSky() const {
    if (globalShaderConfig) globalShaderConfig->pbrConfig.Apply();
}

// It keeps its own values, so that a level that was hidden for a moment comes back bent.
void GlobalShaderController::OnDisable() {
    std::erase(EnabledControllers(), this);
    // This has to come before the other controller publishes its lighting, or it could withdraw
    // what was just published.
    if (globalShaderConfig) globalShaderConfig->pbrConfig.Withdraw();
    if (const GlobalShaderController* other = Instance()) {
        other->PublishSky();
        return other->Publish();
    }

    theFrameLog.moveBox = nullptr;
    PublishStraight();
}

void GlobalShaderController::SetDefaultCurve() {
    m_fRuntimeCurveOffset = m_fRuntimeCurveOffsetX = 0;
    m_Pivot = m_SecondPivot = {};
    // A Bend loses its value together with its target, so nothing is left to approach.
    m_Angle = m_MinimalRadius = m_BendAxis = m_BendOffset = {};

    PublishStraight();
    EnableCurve(true);
}

// Zeroes only the values of its own mode and sets the keyword to match, so that the shader uses
// the ones just cleared.
void GlobalShaderController::PublishStraight() const {
    using Ids = CurvedWorldIds;
    const bool isPivotMode = curveType == ECurveType::CurvePivot;
    if (isPivotMode)
        for (auto id : {&Ids::pivot, &Ids::secondPivot, &Ids::angle, &Ids::minimalRadius}) PublishVector(id, {});
    else
        for (auto id : {&Ids::bendAxis, &Ids::bendOffset}) PublishVector(id, {});
    theShaderGlobals.keywords.Enable(Ids::Get().pivotModeKeyword, isPivotMode);
}

void GlobalShaderController::SetCurvePivotPointX(float fX) {
    // Both pivots move along z, from the z last given to SetCurve. With an offset of 10, an fX of
    // 5 and a bend offset target of 2, the second pivot gets 15 and the first 17.
    m_SecondPivot.z = m_fRuntimeCurveOffset + fX;
    m_Pivot.z = m_SecondPivot.z + m_BendOffset.target.z;
}

void GlobalShaderController::EnableCurve(bool bEnable) {
    CW_Curve = bEnable ? 1 : 0;
    theShaderGlobals.properties.Set(CurvedWorldIds::Get().curve, CW_Curve);
}

void GlobalShaderController::SetCurve(const AnimationCurve* Angle, const AnimationCurve* Radius,
    const AnimationCurve* PivotPointY, const AnimationCurve* PivotPointX, const Vector3& PivotPostion, bool bAbs) {
    GlobalShaderController* self = Instance();
    if (!self) return;

    // The x is stored twice: as the pivot's present place and as the base for the PivotPointX
    // curve. The z waits for the next SetCurvePivotPointX, and the y is not used.
    self->m_fRuntimeCurveOffsetX = self->m_SecondPivot.x = PivotPostion.x;
    self->m_fRuntimeCurveOffset = PivotPostion.z;
    self->m_bAbs = bAbs;
    self->m_PivotAnimation.Start({Angle, Radius, PivotPointY, PivotPointX});
}

void GlobalShaderController::SetBlend(const AnimationCurve* BlendX, const AnimationCurve* BlendY,
    const AnimationCurve* OffsetZ, bool bAbs, bool bImmediately) {
    GlobalShaderController* self = Instance();
    if (!self) return;

    EnableCurve(true);
    self->m_bAbs = bAbs;
    self->m_BlendAnimation.Start({BlendX, BlendY, OffsetZ});
    if (!bImmediately) return;

    self->Refresh(true);
    self->m_Angle.value = self->m_Angle.target;
    self->m_MinimalRadius.value = self->m_MinimalRadius.target;
}

void GlobalShaderController::SetBlend(const Vector3& blendAxis, const Vector3& blendOffset) {
    GlobalShaderController* self = Instance();
    if (!self) return;

    EnableCurve(true);
    // Curves that still run would move the targets set here. The current values are left alone and
    // approach the new targets over the next frames.
    self->m_BlendAnimation = {};
    self->m_BendAxis.target = blendAxis;
    self->m_BendOffset.target = blendOffset;
}

// A paused world stands still.
void GlobalShaderController::Update() { Refresh(theClock.deltaTime > 0); }

void GlobalShaderController::Refresh(bool bAdvance) {
    if (globalShaderConfig && globalShaderConfig->IsApplyChangePerFrame) PublishSky();
    // Without the settings the bend is reset in each frame, so targets set during that time are
    // lost.
    if (!GlobalSetting::Instance()) return SetDefaultCurve();

    if (bAdvance && curveType == ECurveType::CurvePivot) UpdatePivot();
    else if (bAdvance) UpdateBlend();
    // A controller further down the list goes on animating, but publishing would overwrite the
    // values of the one on top.
    if (Instance() == this) Publish();
}

void GlobalShaderController::Publish() const {
    using Ids = CurvedWorldIds;
    const bool isPivotMode = curveType == ECurveType::CurvePivot;
    theShaderGlobals.keywords.Enable(Ids::Get().pivotModeKeyword, isPivotMode);
    if (isPivotMode) {
        PublishVector(&Ids::secondPivot, m_SecondPivot);
        PublishVector(&Ids::angle, m_Angle.value);
        PublishVector(&Ids::minimalRadius, m_MinimalRadius.value);
    } else {
        PublishVector(&Ids::bendAxis, m_BendAxis.value);
        PublishVector(&Ids::bendOffset, m_BendOffset.value);
        PublishVector(&Ids::pivot, m_Pivot);
    }
}

void GlobalShaderController::UpdatePivot() {
    if (m_PivotAnimation.duration > 0) {
        const auto [angle, radius, pivotY, pivotX] = m_PivotAnimation.Advance();
        if (angle) m_Angle.target.y = TargetFor(*angle, m_Angle.target.y);
        if (radius) m_MinimalRadius.target.y = TargetFor(*radius, m_MinimalRadius.target.y);
        if (pivotY) m_SecondPivot.y = TargetFor(*pivotY, m_SecondPivot.y);
        // The x is rebuilt from its base each time, so that curve values do not add up over the
        // frames: a base of 3 and a curve value of 0.5 give 3.5 however often this runs.
        if (pivotX) m_SecondPivot.x = m_fRuntimeCurveOffsetX + *pivotX;
        // The flag was set for the animation that has just ended and must not outlive it.
        if (m_PivotAnimation.duration < 0) m_bAbs = false;
    }

    // Each call closes a share of the gap equal to the fixed time step. With a step of 0.02 and a
    // target of 100, a value of 0 becomes 2 and then 3.96.
    m_Angle.Approach();
    // Only the value is limited. The target may be negative, and the angle then rests at 0 until
    // the target rises again.
    m_Angle.value.y = std::max(0.0f, m_Angle.value.y);
    m_MinimalRadius.Approach();
}

void GlobalShaderController::UpdateBlend() {
    // An animation with a duration of 0 still counts as running: Advance reads its values once and
    // then clears it.
    if (m_BlendAnimation.duration >= 0) {
        const Animation::Values values = m_BlendAnimation.Advance();
        float* const axis[] = {&m_BendAxis.target.x, &m_BendAxis.target.y, &m_BendAxis.target.z};
        // The motion is smoothed twice, as the target itself takes only a share of the step and
        // the value then follows the target. If TargetFor gives 10, a frame of 0.1 seconds moves a
        // target of 0 to 1.
        for (size_t i = 0; i < std::size(axis); ++i)
            if (values[i]) *axis[i] = Lerp(*axis[i], TargetFor(*values[i], *axis[i]), Clamp01(theClock.deltaTime));
        if (m_BlendAnimation.duration < 0) m_bAbs = false;
    }

    m_BendAxis.Approach();
    // No curve drives the offset; its target comes from the SetBlend that takes two vectors.
    m_BendOffset.Approach();
}

}
