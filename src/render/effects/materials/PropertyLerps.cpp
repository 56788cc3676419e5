#include "render/effects/materials/PropertyLerps.h"

#include "core/BaseUtil.h"
#include "engine/base/Pool.h"
#include "framework/instance/MaterailBlockUtil.h"

namespace morvane {

void BasePropertyLerp::binderObject(EngineObject* owner) {
    if (m_pAble) m_pAble->UnRegisterCallback(this);
    m_binderObject = owner;
    m_pAble = As<AInstanceAble>(owner);
    if (m_pAble) m_pAble->RegisterCallback(this);
}

void BasePropertyLerp::OnInstanceCallback(AInstanceAble*, EInstanceCallbackType eType) {
    if (IsGone(eType)) m_pAble = nullptr;
}

bool BasePropertyLerp::Update(float fFrameTime) {
    if (!IsArmed()) return false;

    fLerp += fFrameTime;
    InnerUpdate();
    if (fLerp < fDuration) return true;

    Clear();
    return false;
}

void BasePropertyLerp::Clear() {
    fLerp = fDuration = 0;
    propertyName.clear();
    binderObject(nullptr);
    materialBlock = materialShare = true;
    materialIndex = -1;
}

// ---- The kinds

void FloatPropertyLerp::InnerUpdate() {
    MaterailBlockUtil::SetRendersFloat(*renders, propertyName, BaseUtil::EvaluateCurve(value.get(), fLerp, 0),
        materialBlock, materialShare, materialIndex);
}

void ColorPropertyLerp::InnerUpdate() {
    auto channel = [&](const SharedCurve& curve) { return BaseUtil::EvaluateCurve(curve.get(), fLerp, 1); };
    MaterailBlockUtil::SetRendersColor(*renders, propertyName, {channel(r), channel(g), channel(b), channel(a)},
        materialBlock, materialShare, materialIndex);
}

void ScalePropertyLerp::InnerUpdate() {
    if (m_pAble && BaseUtil::IsValidCurve(scale.get())) m_pAble->SetScale(Vector3::One * scale->Evaluate(fLerp));
}

bool ActionStatePropertyLerp::SetFrames(const std::vector<SplineTracker::KeyFrame>& frames) {
    if (!m_pSplineTracker) m_pSplineTracker.emplace();
    return m_pSplineTracker->SetFrames(frames, nullptr);
}

void ActionStatePropertyLerp::Destroy() {
    if (m_pSplineTracker) m_pSplineTracker->Clear();
    PooledPropertyLerp::Destroy();
}

// ---- Pools

template<class Kind> static Pool<Kind>& LerpPool() {
    static auto& pool = *new Pool<Kind>(16);
    return pool;
}

template<class Kind> Kind* PooledPropertyLerp<Kind>::Malloc() { return &LerpPool<Kind>().Take(); }

template<class Kind> void PooledPropertyLerp<Kind>::Free(Kind* prop) {
    if (!prop || LerpPool<Kind>().Has(*prop)) return;

    prop->Clear();
    LerpPool<Kind>().Return(*prop);
}

template class PooledPropertyLerp<FloatPropertyLerp>;
template class PooledPropertyLerp<ColorPropertyLerp>;
template class PooledPropertyLerp<ScalePropertyLerp>;
template class PooledPropertyLerp<ActionStatePropertyLerp>;

}
