#pragma once

#include "actionevent/BaseEventParameter.h"
#include "engine/base/Pool.h"
#include "engine/math/Color.h"

namespace engine {
class Texture;
}

namespace morvane {

class AInstanceAble;

// The animation of one material property from a source to a target value. A PropertyEffecter makes and runs them.
class ABaseProperty {
public:
    enum class ELoopType : int32_t { Loop = 0, Pingpong = 1 };

    virtual ~ABaseProperty() = default;

    // Handed to the instance's material setters.
    bool materialBlock = true, materialShare = true;
    int materialIndex = -1;

    const std::string& GetProperty() const { return m_strProperty; }
    void SetProperty(std::string_view strProperty) { m_strProperty = strProperty; }
    void SetLoop(ELoopType type, int count); // 0 or less is endless; a Loop does not rewind its time
    void SetRuntimeTime(float fTime) { m_fTime = fTime; }
    void SetDelayTime(float fDleta) { m_fDelay = fDleta; }
    // Restarts it. A curve gives the factor and replaces the duration; without one the factor grows linearly.
    void SetLerpParam(float fDuration, const SharedCurve& curve);

    // Advances and writes the value. Returns false when the animation has ended.
    bool Update(AInstanceAble* able, float fFrame);
    void Revert(AInstanceAble& able); // writes the source value, if the animation would have returned to it

    virtual void Clear();
    virtual void Destroy() = 0; // returns it to the pool of its kind

protected:
    virtual void OnInnerUpdate(AInstanceAble& able, float fFactor) = 0;

private:
    bool EndCycle();

    std::string m_strProperty;
    float m_fTime = 0, m_fDuration = 0, m_fDelay = 0;
    bool m_bForward = true;
    SharedCurve m_ByCurve;
    int m_nLoopCount = 1; // cycles left; -1 is endless
    ELoopType m_eLoopType = ELoopType::Loop;
};

// Gives each kind of animation its pool.
template<class Kind> class PooledProperty : public ABaseProperty {
public:
    static Kind* Malloc() { return &GetPool().Take(); }
    static void Free(Kind* prop) {
        prop->Clear();
        GetPool().Return(*prop);
    }
    void Destroy() final { Free(static_cast<Kind*>(this)); }

private:
    static Pool<Kind>& GetPool() {
        static Pool<Kind> pool(16);
        return pool;
    }
};

// Each kind names its own source and target values.
template<class Kind, class Value> class BlendedProperty : public PooledProperty<Kind> {
public:
    std::vector<Value> restValues; // if there are any, each material blends from its own one instead of the source

    void Clear() override {
        ABaseProperty::Clear();
        restValues.clear();
        m_vShown.clear();
    }

protected:
    // Blends each material from its own value. One that has changed since the last step has a new one.
    void BlendMaterials(AInstanceAble& able, const Value& target, float factor);

private:
    std::vector<Value> m_vShown; // what the last step has left on each material
    std::vector<Value> m_vFound; // a member only so that its allocation is reused
};

class FloatProperty : public BlendedProperty<FloatProperty, float> {
public:
    float SrcFloat = 0, DstFloat = 0; // if they are within 0.01 of each other, the factor itself is written
    static constexpr auto Source = &FloatProperty::SrcFloat, Target = &FloatProperty::DstFloat;

protected:
    void OnInnerUpdate(AInstanceAble& able, float fFactor) override;
};

class ColorProperty : public BlendedProperty<ColorProperty, Color> {
public:
    Color SrcColor = Color::White, DstColor = Color::White;
    static constexpr auto Source = &ColorProperty::SrcColor, Target = &ColorProperty::DstColor;

protected:
    void OnInnerUpdate(AInstanceAble& able, float fFactor) override;
};

class VectorProperty : public BlendedProperty<VectorProperty, Vector4> {
public:
    Vector4 SrcVec, DstVec;
    static constexpr auto Source = &VectorProperty::SrcVec, Target = &VectorProperty::DstVec;

protected:
    void OnInnerUpdate(AInstanceAble& able, float fFactor) override;
};

// Textures cannot be blended, so this kind writes nothing.
class TextureProperty : public PooledProperty<TextureProperty> {
public:
    Ref<Texture> SrcTexture, DstTexture;

    void Clear() override;

protected:
    void OnInnerUpdate(AInstanceAble&, float) override {}
};

}
