#include "actionevent/effects/PropertyEffecter.h"

#include "actionevent/EffectEvents.h"
#include "framework/instance/AInstanceAble.h"

#include <tuple>

namespace morvane {

ABaseProperty* PropertyEffecter::Find(std::string_view strProperty, EPropType type) const {
    if (strProperty.empty() || static_cast<size_t>(type) >= m_vPropertys.size()) return nullptr;

    for (const auto& prop : m_vPropertys[static_cast<size_t>(type)])
        if (prop->GetProperty() == strProperty) return prop.get();
    return nullptr;
}

template<class Kind>
Kind* PropertyEffecter::Start(std::string_view strProperty, EPropType type, const Settings& settings) {
    if (strProperty.empty()) return nullptr;

    Kind* prop = GetProperty<Kind>(strProperty, type);
    if (!prop) {
        prop = Kind::Malloc();
        prop->SetProperty(strProperty);
        m_vPropertys[static_cast<size_t>(type)].emplace_back(prop);
    }

    prop->SetLerpParam(settings.duration, settings.curve);
    prop->SetDelayTime(m_fCreateDelay + settings.delay);
    prop->materialBlock = settings.block;
    prop->materialShare = settings.share;
    prop->materialIndex = settings.materialIndex;
    return prop;
}

static FloatProperty* WithValues(FloatProperty* prop, float source, float target) {
    if (!prop) return nullptr;
    prop->restValues.clear();
    std::tie(prop->SrcFloat, prop->DstFloat) = std::pair(source, target);
    return prop;
}

static VectorProperty* WithValues(VectorProperty* prop, Vector4 source, Vector4 target) {
    if (!prop) return nullptr;
    prop->restValues.clear();
    std::tie(prop->SrcVec, prop->DstVec) = std::pair(source, target);
    return prop;
}

static ColorProperty* WithValues(ColorProperty* prop, Color source, Color target) {
    if (!prop) return nullptr;
    prop->restValues.clear();
    std::tie(prop->SrcColor, prop->DstColor) = std::pair(source, target);
    return prop;
}

FloatProperty* PropertyEffecter::AddFloat(std::string_view strProperty, float fDuration, float srcValue, float dstValue,
    float fDelay, bool bBlock, bool bShare, int materialIndex) {
    return WithValues(Start<FloatProperty>(
                          strProperty, EPropType::Float, {fDuration, nullptr, fDelay, bBlock, bShare, materialIndex}),
        srcValue, dstValue);
}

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

ColorProperty* PropertyEffecter::AddColorByCurve(std::string_view strProperty, const SharedCurve& curve,
    const Color& srcValue, const Color& dstValue, float fDelay, bool bBlock, bool bShare, int materialIndex) {
    return WithValues(
        Start<ColorProperty>(strProperty, EPropType::Color, {0, curve, fDelay, bBlock, bShare, materialIndex}),
        srcValue, dstValue);
}

void PropertyEffecter::Update(AInstanceAble* pAble, float fFrameTime) {
    for (auto& list : m_vPropertys) {
        for (auto& prop : list)
            if (!prop->Update(pAble, fFrameTime)) prop.release()->Destroy();
        std::erase(list, nullptr);
    }
}

void PropertyEffecter::Revert(AInstanceAble& able) {
    for (auto& list : m_vPropertys)
        for (auto& prop : list) prop->Revert(able);
}

void PropertyEffecter::Destroy() {
    for (auto& list : m_vPropertys) {
        for (auto& prop : list) prop.release()->Destroy();
        list.clear();
    }
}

void PropertyEffecter::Reset() {
    m_fCreateDelay = 0;
    Destroy();
}

// Begins an animation in which each material blends from its own value. If the property is still animating, it restarts
// from the resting values, so effects never add up.
template<class Kind, class Begin>
static ABaseProperty* BlendMaterials(PropertyEffecter& effecter, PropertyEffecter::EPropType type,
    std::string_view name, AInstanceAble& able, const Begin& begin) {
    auto* running = effecter.GetProperty<Kind>(name, type);
    decltype(Kind::restValues) restValues;
    if (running) std::swap(restValues, running->restValues);

    Kind* prop = begin(running);
    if (running) std::swap(restValues, running->restValues);
    else if (prop) able.GetValues(name, prop->restValues);
    return prop;
}

void PropertyEffectParameter::ApplayEffect(PropertyEffecter* effector, AInstanceAble* pAble) const {
    if (!effector || !pAble) return;

    using List = PropertyEffecter::EPropType;
    ABaseProperty* prop = nullptr;
    if (valueType == EValueType::Value) {
        prop = BlendMaterials<FloatProperty>(
            *effector, List::Float, propertyName, *pAble, [&](const FloatProperty* running) {
                const float start = running ? running->SrcFloat : pAble->GetFloat(propertyName);
                return effector->AddFloatByCurve(propertyName, lerpCurve, start, valueVector.x);
            });
    } else if (valueType == EValueType::Vector) {
        prop = BlendMaterials<VectorProperty>(
            *effector, List::Vecto4, propertyName, *pAble, [&](const VectorProperty* running) {
                const Vector4 start = running ? running->SrcVec : pAble->GetVector(propertyName);
                return effector->AddVectorByCurve(propertyName, lerpCurve, start, valueVector);
            });
    } else if (valueType == EValueType::Color) {
        const Color target = {valueVector.x, valueVector.y, valueVector.z, valueVector.w};
        prop = BlendMaterials<ColorProperty>(
            *effector, List::Color, propertyName, *pAble, [&](const ColorProperty* running) {
                const Color start = running ? running->SrcColor : pAble->GetColor(propertyName);
                return effector->AddColorByCurve(propertyName, lerpCurve, start, target);
            });
    }

    if (prop) prop->SetLoop(pingpong ? ABaseProperty::ELoopType::Pingpong : ABaseProperty::ELoopType::Loop, 1);
}

}
