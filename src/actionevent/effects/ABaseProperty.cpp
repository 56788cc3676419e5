/*
 * Steps timed animations of material properties. Update turns the passed time into a factor, and
 * the OnInnerUpdate of each kind turns that factor into a value on the instance. When a cycle is
 * over, EndCycle decides whether to turn back, go on or stop, and the result of Update tells the
 * owner whether to keep the animation. SetLerpParam zeroes time and delay, so a delay or start
 * time must be set after it.
 */
#include "actionevent/effects/ABaseProperty.h"

#include "core/BaseUtil.h"
#include "engine/math/Vector.h"
#include "framework/instance/AInstanceAble.h"

namespace morvane {

void ABaseProperty::SetLoop(ELoopType type, int count) {
    m_eLoopType = type;
    // Endless is stored as -1 because EndCycle only counts down positive numbers and stops at
    // exactly 0.
    m_nLoopCount = count > 0 ? count : -1;
}

void ABaseProperty::SetLerpParam(float fDuration, const SharedCurve& curve) {
    m_ByCurve = curve;
    m_fDuration = curve ? BaseUtil::GetCurveMaxTime(curve.get()) : fDuration;
    m_fTime = m_fDelay = 0;
    m_bForward = true;
}

void ABaseProperty::Clear() {
    m_strProperty.clear();
    SetLerpParam(0, nullptr);
    SetLoop(ELoopType::Loop, 1);
    materialBlock = materialShare = true;
    materialIndex = -1;
}

bool ABaseProperty::Update(AInstanceAble* able, float fFrame) {
    // Written as a negated comparison so that a NaN duration ends the animation as well, before it
    // is used as a divisor.
    if (m_strProperty.empty() || !(m_fDuration > 0) || !able) return false;
    if (m_fDelay > 0) {
        // The step that uses up the delay does not animate, and its surplus is lost: a delay of
        // 0.1 with steps of 0.06 waits for two steps and animates from the third.
        m_fDelay -= fFrame;
        return true;
    }

    m_fTime += m_bForward ? fFrame : -fFrame;
    // Only the linear factor is clamped; a curve is asked for the raw time, which may lie slightly
    // outside its range.
    OnInnerUpdate(*able, m_ByCurve ? m_ByCurve->Evaluate(m_fTime) : Clamp01(m_fTime / m_fDuration));

    const bool isCycleOver = m_bForward ? m_fTime >= m_fDuration : m_fTime <= 0;
    return !isCycleOver || EndCycle();
}

void ABaseProperty::Revert(AInstanceAble& able) {
    if (m_eLoopType == ELoopType::Pingpong) OnInnerUpdate(able, 0);
}

// Returns whether the animation goes on. There and back counts as one loop.
bool ABaseProperty::EndCycle() {
    // Must be read before m_bForward flips below. With one Pingpong loop, the forward end keeps
    // the count at 1 and the backward end takes it to 0, which stops it.
    const bool turnsBack = m_eLoopType == ELoopType::Pingpong && m_bForward;
    if (m_eLoopType == ELoopType::Pingpong) {
        // Snaps to the end that was reached, so the overshoot of a long step is not carried into
        // the way back.
        m_fTime = m_bForward ? m_fDuration : 0;
        m_bForward = !m_bForward;
    }

    if (!turnsBack && m_nLoopCount > 0) --m_nLoopCount;
    return m_nLoopCount != 0;
}

template<class Value> static Value BlendProperty(const Value& source, const Value& target, float factor) {
    return source * (1 - factor) + target * factor;
}

template<class Kind, class Value>
void BlendedProperty<Kind, Value>::BlendMaterials(AInstanceAble& able, const Value& target, float factor) {
    const std::string& name = this->GetProperty();
    able.GetValues(name, m_vFound);
    // On the first step m_vShown is empty, so the rest values stay untouched. Later, with rest 1
    // and 3 left by the last step, finding 5 means other code wrote it, and 5 becomes the new rest
    // value.
    for (size_t i = 0; i < std::min({m_vFound.size(), m_vShown.size(), restValues.size()}); ++i)
        if (m_vFound[i] != m_vShown[i]) restValues[i] = m_vFound[i];

    able.BlendValues(name, restValues, target, factor);
    // Read back instead of computed, so the next comparison is against what the materials really
    // hold.
    able.GetValues(name, m_vShown);
}

void FloatProperty::OnInnerUpdate(AInstanceAble& able, float fFactor) {
    if (std::abs(SrcFloat - DstFloat) <= 0.01f) return able.SetFloat(GetProperty(), fFactor, true, true, -1);
    if (!restValues.empty()) return BlendMaterials(able, DstFloat, fFactor);
    able.SetFloat(
        GetProperty(), BlendProperty(SrcFloat, DstFloat, fFactor), materialBlock, materialShare, materialIndex);
}

void ColorProperty::OnInnerUpdate(AInstanceAble& able, float fFactor) {
    if (!restValues.empty()) return BlendMaterials(able, DstColor, fFactor);
    able.SetColor(
        GetProperty(), BlendProperty(SrcColor, DstColor, fFactor), materialBlock, materialShare, materialIndex);
}

void VectorProperty::OnInnerUpdate(AInstanceAble& able, float fFactor) {
    if (!restValues.empty()) return BlendMaterials(able, DstVec, fFactor);
    able.SetVector(GetProperty(), BlendProperty(SrcVec, DstVec, fFactor), materialBlock, materialShare, materialIndex);
}

void TextureProperty::Clear() {
    ABaseProperty::Clear();
    SrcTexture = DstTexture = nullptr;
}

}
