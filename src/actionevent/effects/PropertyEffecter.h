#pragma once

#include "actionevent/effects/ABaseProperty.h"

#include <memory>
#include <vector>

namespace morvane {

struct PropertyEffectParameter;

// The running material animations of one instance, at most one for each property. Every actor has one.
//
//     effecter.AddColor("_Color", 0.2f, Color::White, Color::Red)->SetLoop(ABaseProperty::ELoopType::Pingpong, 1);
//     effecter.Update(instance, seconds);        // every frame
//
// An animation that ends leaves its last value on the material.
class PropertyEffecter {
public:
    enum class EPropType { Float = 0, Color = 1, Vecto4 = 2, Texture = 3, Count = 4 };

    void SetCreateDelay(float fDelay) { m_fCreateDelay = fDelay; } // added to the delay of later animations

    // Each adds an animation, or restarts the running one of that name with its loop settings. Returns null for an
    // empty name.
    FloatProperty* AddFloat(std::string_view strProperty, float fDuration, float srcValue, float dstValue,
        float fDelay = 0, bool bBlock = true, bool bShare = true, int materialIndex = -1);
    FloatProperty* AddFloatByCurve(std::string_view strProperty, const SharedCurve& curve, float srcValue,
        float dstValue, float fDelay = 0, bool bBlock = true, bool bShare = true, int materialIndex = -1);
    VectorProperty* AddVector(std::string_view strProperty, float fDuration, const Vector4& srcValue,
        const Vector4& dstValue, float fDelay = 0, bool bBlock = true, bool bShare = true, int materialIndex = -1);
    VectorProperty* AddVectorByCurve(std::string_view strProperty, const SharedCurve& curve, const Vector4& srcValue,
        const Vector4& dstValue, float fDelay = 0, bool bBlock = true, bool bShare = true, int materialIndex = -1);
    ColorProperty* AddColor(std::string_view strProperty, float fDuration, const Color& srcValue, const Color& dstValue,
        float fDelay = 0, bool bBlock = true, bool bShare = true, int materialIndex = -1);
    ColorProperty* AddColorByCurve(std::string_view strProperty, const SharedCurve& curve, const Color& srcValue,
        const Color& dstValue, float fDelay = 0, bool bBlock = true, bool bShare = true, int materialIndex = -1);

    void Add(const PropertyEffectParameter& effect, AInstanceAble& able); // as an event describes it

    template<class T> T* GetProperty(std::string_view strProperty, EPropType type) const {
        return dynamic_cast<T*>(Find(strProperty, type));
    }

    void Update(AInstanceAble* pAble, float fFrameTime);
    void Revert(AInstanceAble& able); // undoes the there-and-back animations; call it before dropping them early
    void Destroy();                   // drops all animations
    void Reset();                     // and the create delay

private:
    struct Settings {
        float duration = 0;
        SharedCurve curve;
        float delay = 0;
        bool block = true, share = true;
        int materialIndex = -1;
    };

    struct Animation {
        EPropType type;
        std::unique_ptr<ABaseProperty> prop;
    };

    ABaseProperty* Find(std::string_view strProperty, EPropType type) const;
    template<class Kind> Kind* Start(std::string_view strProperty, EPropType type, const Settings& settings);
    template<class Kind, class Value>
    ABaseProperty* BlendMaterials(const PropertyEffectParameter& effect, EPropType type, AInstanceAble& able,
        Value (AInstanceAble::*read)(std::string_view, int), const Value& target);

    std::vector<Animation> m_vPropertys; // by type, oldest first
    float m_fCreateDelay = 0;
};

}
