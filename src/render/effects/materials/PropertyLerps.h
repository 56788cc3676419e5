#pragma once

#include "actionevent/BaseEventParameter.h"
#include "actionevent/SplineTracker.h"
#include "engine/render/Renderer.h"
#include "framework/instance/AInstanceAble.h"

#include <optional>

namespace morvane {

// Animates one material property of some renderers along curves, for a fixed time. Its owner arms it and updates it:
//
//     auto* lerp = FloatPropertyLerp::Malloc();
//     lerp->renders = renderers;  lerp->propertyName = "_Rim";  lerp->value = curve;  lerp->fDuration = 0.3f;
//     if (!lerp->Update(seconds)) lerp->Destroy();        // every frame
class BasePropertyLerp : public Tracked, public IInstanceAbleCallback {
public:
    float fLerp = 0, fDuration = 0; // seconds: elapsed, and in all
    std::string propertyName;
    bool materialBlock = true, materialShare = true; // see PropertySetter
    int materialIndex = -1;
    std::optional<std::vector<Ref<Renderer>>> renders;

    virtual ~BasePropertyLerp() = default;

    EngineObject* binderObject() const { return m_binderObject.Get(); }
    void binderObject(EngineObject* owner);

    // Writes the value at the new time. Returns false if it is not armed, or has just ended and cleared itself.
    virtual bool Update(float fFrameTime);
    virtual void Clear();       // keeps the renderers and the curves
    virtual void Destroy() = 0; // returns it to its pool

protected:
    virtual bool IsArmed() const { return renders && !propertyName.empty(); }
    virtual void InnerUpdate() = 0;

    Ref<AInstanceAble> m_pAble; // the owner, if it is a pooled instance and has not been recycled since

private:
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

    Ref<EngineObject> m_binderObject;
};

// Gives each kind of lerp a pool of at most 16 idle objects.
template<class Kind> class PooledPropertyLerp : public BasePropertyLerp {
public:
    static Kind* Malloc();
    static void Free(Kind* prop);
    void Destroy() override { Free(static_cast<Kind*>(this)); }
};

class FloatPropertyLerp : public PooledPropertyLerp<FloatPropertyLerp> {
public:
    SharedCurve value; // 0 without keys

protected:
    void InnerUpdate() override;
};

class ColorPropertyLerp : public PooledPropertyLerp<ColorPropertyLerp> {
public:
    SharedCurve r, g, b, a; // 1 without keys

protected:
    void InnerUpdate() override;
};

// Scales its owner, which must be a pooled instance. Like the others, it runs only with renderers and a property name.
class ScalePropertyLerp : public PooledPropertyLerp<ScalePropertyLerp> {
public:
    SharedCurve scale;

protected:
    void InnerUpdate() override;
};

// Writes nothing: it only keeps the time for its key frames.
class ActionStatePropertyLerp : public PooledPropertyLerp<ActionStatePropertyLerp> {
public:
    [[nodiscard]] bool SetFrames(const std::vector<SplineTracker::KeyFrame>& frames);
    void Destroy() override;

protected:
    bool IsArmed() const override { return binderObject() && m_pSplineTracker; }
    void InnerUpdate() override {}

private:
    std::optional<SplineTracker> m_pSplineTracker;
};

}
