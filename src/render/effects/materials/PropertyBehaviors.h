#pragma once

#include "actionevent/effects/ABaseProperty.h"
#include "engine/math/AnimationCurve.h"
#include "engine/render/Renderer.h"
#include "framework/instance/BorrowedValues.h"

namespace morvane {

// Animates one shader property of all renderers under its object. The curve gives the factor between a start and an end
// value, and its last key ends a pass. It starts when it wakes, and at each further use of a pooled instance. What it
// has written into shared materials is set back when its instance is recycled, or it is destroyed.
class PropertyBehavior : public Component {
    TYPE(PropertyBehavior, Component)
public:
    std::string strPropertyName;
    AnimationCurve curve;
    bool bUseBlock = false, materialShare = true; // see PropertySetter
    int materialIndex = -1;
    ABaseProperty::ELoopType loopType = ABaseProperty::ELoopType::Loop; // a ping-pong pass goes there and back
    int loopCount = 1;     // the passes after the first; 0 or less is endless
    bool autoAwake = true; // if false, the owner calls DoUpdate
    FIELDS(strPropertyName, curve, bUseBlock, materialShare, materialIndex, loopType, loopCount, autoAwake)

    virtual void Reset(float fPlayTime); // collects the renderers again, and restarts at that time
    virtual void DoUpdate(float fFrameTime);
    virtual void DoExcude(float /*fFactor*/) {} // writes the value for a factor

    void Awake() override { Reset(0); }
    void OnReuse() override { Reset(0); }
    void OnPooled() override { m_Borrowed.Return(); }
    void OnDestroy() override { m_Borrowed.Return(); }
    void Update() override;

protected:
    template<class T> void Write(const T& start, const T& end, float factor);

    std::vector<Ref<Renderer>> m_pRenders;
    int m_nPropertyNameID = 0; // 0: there is nothing to animate
    BorrowedValues m_Borrowed;

private:
    int m_nLoopCnt = 0;
    bool m_bForward = true;
    float m_fRunning = 0, m_fDuration = 0;
};

class PropertyColorBehavior : public PropertyBehavior {
    TYPE(PropertyColorBehavior, PropertyBehavior)
public:
    Color start, end;
    void DoExcude(float fFactor) override;
    FIELDS(start, end)
};

class PropertyFloatBehavior : public PropertyBehavior {
    TYPE(PropertyFloatBehavior, PropertyBehavior)
public:
    float start = 0, end = 0;
    void DoExcude(float fFactor) override;
    FIELDS(start, end)
};

class PropertyVector4Behavior : public PropertyBehavior {
    TYPE(PropertyVector4Behavior, PropertyBehavior)
public:
    Vector4 start, end;
    void DoExcude(float fFactor) override;
    FIELDS(start, end)
};

// Without a property name, each renderer gets its own blend of the two materials. With one, the renderers get both
// materials, and the factor is written to that property of `end` itself, which all of its users show.
class PropertyMaterialBehavior : public PropertyBehavior {
    TYPE(PropertyMaterialBehavior, PropertyBehavior)
public:
    Ref<Material> start, end;
    void Reset(float fPlayTime) override;
    void DoExcude(float fFactor) override;
    FIELDS(start, end)
};

}
