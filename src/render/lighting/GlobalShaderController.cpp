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

// Copies a curve, and extends `duration` to its length.
static std::optional<AnimationCurve> AdoptCurve(const AnimationCurve* curve, float& duration) {
    duration = std::max(duration, BaseUtil::GetCurveMaxTime(curve, true));
    return curve ? std::optional(*curve) : std::nullopt;
}

// Looping curves have the longest possible duration; their clock restarts just before it would end them.
static bool HasCurveClockEnded(float& time, float duration) {
    if (time >= BaseUtil::POINGPONG_MAX_TIME) time = 0;
    return time >= duration;
}

void GlobalShaderController::Awake() { SetDefaultCurve(); }

void GlobalShaderController::OnReuse() {
    m_PivotAnimation = {};
    m_BlendAnimation = {};
    m_bAbs = false;
    SetDefaultCurve();
}

void GlobalShaderController::OnEnable() {
    EnabledControllers().push_back(this);
    theFrameLog.moveBox = &CurvedWorld::BendBox;
    Publish();
}

// It keeps its own values, so that a level that was hidden for a moment comes back bent.
void GlobalShaderController::OnDisable() {
    std::erase(EnabledControllers(), this);
    if (const GlobalShaderController* other = Instance()) return other->Publish();

    theFrameLog.moveBox = nullptr;
    PublishStraight();
}

void GlobalShaderController::SetDefaultCurve() {
    m_fRuntimeCurveOffset = m_fRuntimeCurveOffsetX = 0;
    CW_PivotPoint_Position = CW_PivotPoint_2_Position = {};
    CW_Angle = CW_MinimalRadius = CW_BendAxis = CW_BendOffset = {};
    CW_TO_Angle = CW_TO_MinimalRadius = CW_TO_BendAxis = CW_TO_BendOffset = {};

    PublishStraight();
    EnableCurve(true);
}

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
    CW_PivotPoint_2_Position.z = m_fRuntimeCurveOffset + fX;
    CW_PivotPoint_Position.z = CW_PivotPoint_2_Position.z + CW_TO_BendOffset.z;
}

void GlobalShaderController::EnableCurve(bool bEnable) {
    CW_Curve = bEnable ? 1 : 0;
    theShaderGlobals.properties.Set(CurvedWorldIds::Get().curve, CW_Curve);
}

void GlobalShaderController::SetCurve(const AnimationCurve* Angle, const AnimationCurve* Radius,
    const AnimationCurve* PivotPointY, const AnimationCurve* PivotPointX, const Vector3& PivotPostion, bool bAbs) {
    GlobalShaderController* self = Instance();
    if (!self) return;

    self->m_fRuntimeCurveOffsetX = self->CW_PivotPoint_2_Position.x = PivotPostion.x;
    self->m_fRuntimeCurveOffset = PivotPostion.z;
    self->m_bAbs = bAbs;

    PivotAnimation& animation = self->m_PivotAnimation;
    animation.time = 0;
    animation.angle = AdoptCurve(Angle, animation.duration);
    animation.radius = AdoptCurve(Radius, animation.duration);
    animation.pivotY = AdoptCurve(PivotPointY, animation.duration);
    animation.pivotX = AdoptCurve(PivotPointX, animation.duration);
}

void GlobalShaderController::SetBlend(const AnimationCurve* BlendX, const AnimationCurve* BlendY,
    const AnimationCurve* OffsetZ, bool bAbs, bool bImmediately) {
    GlobalShaderController* self = Instance();
    if (!self) return;

    EnableCurve(true);
    self->m_bAbs = bAbs;

    BlendAnimation& animation = self->m_BlendAnimation;
    animation.time = 0;
    animation.axisX = AdoptCurve(BlendX, animation.duration);
    animation.axisY = AdoptCurve(BlendY, animation.duration);
    animation.axisZ = AdoptCurve(OffsetZ, animation.duration);
    if (!bImmediately) return;

    self->Refresh(true);
    self->CW_Angle = self->CW_TO_Angle;
    self->CW_MinimalRadius = self->CW_TO_MinimalRadius;
}

void GlobalShaderController::SetBlend(const Vector3& blendAxis, const Vector3& blendOffset) {
    GlobalShaderController* self = Instance();
    if (!self) return;

    EnableCurve(true);
    self->m_BlendAnimation = {};
    self->CW_TO_BendAxis = blendAxis;
    self->CW_TO_BendOffset = blendOffset;
}

// A paused world stands still.
void GlobalShaderController::Update() { Refresh(theClock.deltaTime > 0); }

void GlobalShaderController::Refresh(bool bAdvance) {
    if (globalShaderConfig && globalShaderConfig->IsApplyChangePerFrame) globalShaderConfig->pbrConfig.Apply();
    if (!GlobalSetting::Instance()) return SetDefaultCurve();

    if (bAdvance && curveType == ECurveType::CurvePivot) UpdatePivot();
    else if (bAdvance) UpdateBlend();
    if (Instance() == this) Publish();
}

void GlobalShaderController::Publish() const {
    using Ids = CurvedWorldIds;
    const bool isPivotMode = curveType == ECurveType::CurvePivot;
    theShaderGlobals.keywords.Enable(Ids::Get().pivotModeKeyword, isPivotMode);
    if (isPivotMode) {
        PublishVector(&Ids::secondPivot, CW_PivotPoint_2_Position);
        PublishVector(&Ids::angle, CW_Angle);
        PublishVector(&Ids::minimalRadius, CW_MinimalRadius);
    } else {
        PublishVector(&Ids::bendAxis, CW_BendAxis);
        PublishVector(&Ids::bendOffset, CW_BendOffset);
        PublishVector(&Ids::pivot, CW_PivotPoint_Position);
    }
}

void GlobalShaderController::AnimatePivot() {
    PivotAnimation& animation = m_PivotAnimation;
    animation.time += theClock.deltaTime;

    auto drive = [&](const Curve& curve, float& target) {
        if (curve) target = curve->Evaluate(animation.time) + (m_bAbs ? 0 : target);
    };
    drive(animation.pivotY, CW_PivotPoint_2_Position.y);
    drive(animation.angle, CW_TO_Angle.y);
    drive(animation.radius, CW_TO_MinimalRadius.y);
    if (animation.pivotX)
        CW_PivotPoint_2_Position.x = m_fRuntimeCurveOffsetX + animation.pivotX->Evaluate(animation.time);

    if (!HasCurveClockEnded(animation.time, animation.duration)) return;
    animation = {};
    m_bAbs = false;
}

void GlobalShaderController::UpdatePivot() {
    if (m_PivotAnimation.duration > 0 && m_PivotAnimation.time < m_PivotAnimation.duration) AnimatePivot();

    const float step = Clamp01(theClock.fixedDeltaTime);
    CW_Angle = Lerp(CW_Angle, CW_TO_Angle, step);
    CW_Angle.y = std::max(0.0f, CW_Angle.y);
    CW_MinimalRadius = Lerp(CW_MinimalRadius, CW_TO_MinimalRadius, step);
}

void GlobalShaderController::AnimateBlend() {
    BlendAnimation& animation = m_BlendAnimation;
    animation.time += theClock.deltaTime;

    auto drive = [&](const Curve& curve, float& target) {
        if (!curve) return;
        const float goal = curve->Evaluate(animation.time) + (m_bAbs ? 0 : target);
        target = Lerp(target, goal, Clamp01(theClock.deltaTime));
    };
    drive(animation.axisX, CW_TO_BendAxis.x);
    drive(animation.axisY, CW_TO_BendAxis.y);
    drive(animation.axisZ, CW_TO_BendAxis.z);

    if (!HasCurveClockEnded(animation.time, animation.duration)) return;
    animation = {};
    m_bAbs = false;
}

void GlobalShaderController::UpdateBlend() {
    if (m_BlendAnimation.duration >= 0 && m_BlendAnimation.time <= m_BlendAnimation.duration) AnimateBlend();

    const float step = Clamp01(theClock.fixedDeltaTime);
    CW_BendAxis = Lerp(CW_BendAxis, CW_TO_BendAxis, step);
    CW_BendOffset = Lerp(CW_BendOffset, CW_TO_BendOffset, step);
}

}
