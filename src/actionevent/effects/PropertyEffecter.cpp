/*
 * Owns the running property animations of an instance and drives them. The Add methods go through
 * Start, which reuses the animation of the same name and type or takes one from the pool of its
 * kind, and then fill in its values. Update steps them all and hands finished ones back to their
 * pool. The list stays sorted by type, which the insertion in Start relies on.
 */
#include "actionevent/effects/PropertyEffecter.h"

#include "actionevent/EffectEvents.h"
#include "framework/instance/AInstanceAble.h"

namespace morvane {

// Name and type must both match, so a float and a color animation may share a property name. An
// empty name finds nothing.
ABaseProperty* PropertyEffecter::Find(std::string_view strProperty, EPropType type) const {
    if (strProperty.empty()) return nullptr;

    for (const Animation& running : m_vPropertys)
        if (running.type == type && running.prop->GetProperty() == strProperty) return running.prop.get();
    return nullptr;
}

template<class Kind>
Kind* PropertyEffecter::Start(std::string_view strProperty, EPropType type, const Settings& settings) {
    if (strProperty.empty()) return nullptr;

    Kind* prop = GetProperty<Kind>(strProperty, type);
    if (!prop) {
        prop = Kind::Malloc();
        prop->SetProperty(strProperty);
        // The place after the last entry of the same type: in a list of types 0, 0, 2, a new 0
        // goes to index 2. This keeps the list sorted and entries of one type in the order they
        // were started.
        const auto place = std::ranges::upper_bound(m_vPropertys, type, {}, &Animation::type);
        m_vPropertys.insert(place, {type, std::unique_ptr<ABaseProperty>(prop)});
    }

    // Has to come before the delay is set, because it resets the delay to 0.
    prop->SetLerpParam(settings.duration, settings.curve);
    // The effecter's own delay is added on top: 0.5 here and 0.2 in the settings wait for 0.7.
    prop->SetDelayTime(m_fCreateDelay + settings.delay);
    prop->materialBlock = settings.block;
    prop->materialShare = settings.share;
    prop->materialIndex = settings.materialIndex;
    // The loop settings are not touched: a new animation has one cycle, a reused one keeps the
    // cycles it has left.
    return prop;
}

template<class Kind, class Value> static Kind* WithValues(Kind* prop, const Value& source, const Value& target) {
    if (!prop) return nullptr;
    // A reused animation may still hold rest values, which would take precedence over the source
    // given here.
    prop->restValues.clear();
    prop->*Kind::Source = source;
    prop->*Kind::Target = target;
    return prop;
}

FloatProperty* PropertyEffecter::AddFloat(std::string_view strProperty, float fDuration, float srcValue, float dstValue,
    float fDelay, bool bBlock, bool bShare, int materialIndex) {
    return WithValues(Start<FloatProperty>(
                          strProperty, EPropType::Float, {fDuration, nullptr, fDelay, bBlock, bShare, materialIndex}),
        srcValue, dstValue);
}

// The duration is passed as 0 because the curve supplies it. With a null curve it stays 0, and the
// first Update ends the animation without writing a value.
FloatProperty* PropertyEffecter::AddFloatByCurve(std::string_view strProperty, const SharedCurve& curve, float srcValue,
    float dstValue, float fDelay, bool bBlock, bool bShare, int materialIndex) {
    return WithValues(
        Start<FloatProperty>(strProperty, EPropType::Float, {0, curve, fDelay, bBlock, bShare, materialIndex}),
        srcValue, dstValue);
}

VectorProperty* PropertyEffecter::AddVector(std::string_view strProperty, float fDuration, const Vector4& srcValue,
    const Vector4& dstValue, float fDelay, bool bBlock, bool bShare, int materialIndex) {
    return WithValues(Start<VectorProperty>(
                          strProperty, EPropType::Vecto4, {fDuration, nullptr, fDelay, bBlock, bShare, materialIndex}),
        srcValue, dstValue);
}

// As with floats, the length comes from the curve, and a null curve ends the animation at its
// first update.
VectorProperty* PropertyEffecter::AddVectorByCurve(std::string_view strProperty, const SharedCurve& curve,
    const Vector4& srcValue, const Vector4& dstValue, float fDelay, bool bBlock, bool bShare, int materialIndex) {
    return WithValues(
        Start<VectorProperty>(strProperty, EPropType::Vecto4, {0, curve, fDelay, bBlock, bShare, materialIndex}),
        srcValue, dstValue);
}

ColorProperty* PropertyEffecter::AddColor(std::string_view strProperty, float fDuration, const Color& srcValue,
    const Color& dstValue, float fDelay, bool bBlock, bool bShare, int materialIndex) {
    return WithValues(Start<ColorProperty>(
                          strProperty, EPropType::Color, {fDuration, nullptr, fDelay, bBlock, bShare, materialIndex}),
        srcValue, dstValue);
}

// The target is reached only where the curve gives 1; a curve that ends at 0 leaves the source
// color.
ColorProperty* PropertyEffecter::AddColorByCurve(std::string_view strProperty, const SharedCurve& curve,
    const Color& srcValue, const Color& dstValue, float fDelay, bool bBlock, bool bShare, int materialIndex) {
    return WithValues(
        Start<ColorProperty>(strProperty, EPropType::Color, {0, curve, fDelay, bBlock, bShare, materialIndex}),
        srcValue, dstValue);
}

// Without an instance, each animation reports its end, so a single call with null empties the
// list.
void PropertyEffecter::Update(AInstanceAble* pAble, float fFrameTime) {
    if (m_vPropertys.empty()) return;

    std::erase_if(m_vPropertys, [&](Animation& running) {
        if (running.prop->Update(pAble, fFrameTime)) return false;
        // The object belongs to a pool, so the pointer must let go of it first; otherwise erasing
        // the entry would delete it.
        running.prop.release()->Destroy();
        return true;
    });
}

// Writes values but removes nothing. It has to run before Destroy, which takes away the animations
// that know their source.
void PropertyEffecter::Revert(AInstanceAble& able) {
    for (const Animation& running : m_vPropertys) running.prop->Revert(able);
}

void PropertyEffecter::Destroy() {
    // After the release the entries hold null, so clearing the list frees nothing a second time.
    for (Animation& running : m_vPropertys) running.prop.release()->Destroy();
    m_vPropertys.clear();
}

void PropertyEffecter::Reset() {
    // Destroy alone keeps the create delay for animations started later.
    m_fCreateDelay = 0;
    Destroy();
}

// Each material blends from its own value. If the property is still animating, it restarts from the resting values, so
// effects never add up.
template<class Kind, class Value>
ABaseProperty* PropertyEffecter::BlendMaterials(const PropertyEffectParameter& effect, EPropType type,
    AInstanceAble& able, Value (AInstanceAble::*read)(std::string_view, int), const Value& target) {
    const std::string& name = effect.propertyName;
    // Asked before Start, which creates the animation and would make the answer true in any case.
    const bool isRunning = GetProperty<Kind>(name, type) != nullptr;
    Kind* prop = Start<Kind>(name, type, {.curve = effect.lerpCurve});
    if (!prop) return nullptr;

    // While it runs, the materials hold blended values. With rest 1 and target 3, reading halfway
    // would take 2 for the rest value, and repeated effects would drift away from 1.
    if (!isRunning) {
        // The value of material 0 serves as the common source if GetValues finds no values to rest
        // on.
        prop->*Kind::Source = (able.*read)(name, 0);
        able.GetValues(name, prop->restValues);
    }
    prop->*Kind::Target = target;
    return prop;
}

void PropertyEffecter::Add(const PropertyEffectParameter& effect, AInstanceAble& able) {
    using Kind = PropertyEffectParameter::EValueType;
    const Vector4& target = effect.valueVector;
    // Stays null for other value types and for an empty property name, and then nothing is
    // started.
    ABaseProperty* prop = nullptr;
    if (effect.valueType == Kind::Value)
        prop = BlendMaterials<FloatProperty>(effect, EPropType::Float, able, &AInstanceAble::GetFloat, target.x);
    if (effect.valueType == Kind::Vector)
        prop = BlendMaterials<VectorProperty>(effect, EPropType::Vecto4, able, &AInstanceAble::GetVector, target);
    if (effect.valueType == Kind::Color)
        prop = BlendMaterials<ColorProperty>(
            effect, EPropType::Color, able, &AInstanceAble::GetColor, Color{target.x, target.y, target.z, target.w});

    // One cycle either way: Pingpong goes to the target and back, Loop stops at the end of the
    // curve. Set again on a reused animation, this also restores a used-up count.
    if (prop) prop->SetLoop(effect.pingpong ? ABaseProperty::ELoopType::Pingpong : ABaseProperty::ELoopType::Loop, 1);
}

void PropertyEffectParameter::ApplayEffect(PropertyEffecter* effector, AInstanceAble* pAble) const {
    if (effector && pAble) effector->Add(*this, *pAble);
}

}
