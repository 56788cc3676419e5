#pragma once

#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"
#include "engine/render/Material.h"
#include "engine/ui/graphics/Graphic.h"

namespace morvane {

// Requests the screen grab while it is enabled; see GrabPassFeature.
class GrabPasser : public Component {
    TYPE(GrabPasser, Component)
public:
    bool bAutoBlur = false;
    bool bGrabAlways = true;  // false: grabs once, and the image stays frozen
    AnimationCurve BlurCurve; // the blur's strength over time, with bGrabAlways; full strength without keys
    int nCullingMask = 0;     // the layers of the cameras to grab; 0 or less: those of the feature
    Ref<Material> passMaterial;
    float renderScale = -1;  // negative: that of the feature
    bool bCheckView = false; // holds the request only while the object is in view
    FIELDS(bAutoBlur, bGrabAlways, BlurCurve, nCullingMask, passMaterial, renderScale, bCheckView)

    bool IsUpdateGrab() const; // on the lowest quality tier every grab is one-shot
    bool isPassed() const { return m_bPassed; }

    void OnEnable() override { Take(); }
    void OnDisable() override { Release(); }
    void Update() override;

protected:
    virtual Material* GetPassMaterial() { return passMaterial.Get(); }
    virtual void InnerUpdate() {}
    virtual void OnPassed(bool /*bPassed*/) {}
    virtual bool ViewCheck() { return false; }

private:
    void Take();
    void Release();
    void CheckView();
    bool HasBlurCurve() const { return bGrabAlways && !BlurCurve.keys.empty(); }

    bool m_bPassed = false;
    bool m_bGrabsAlways = false; // the request was made for every frame
    int m_nLastFrame = 0;
    float m_fBlurTime = 0;
};

// A GrabPasser for a panel, whose image is shown only once there is a grab to show.
class UIGrabPasser : public GrabPasser {
    TYPE(UIGrabPasser, GrabPasser)
public:
    Ref<Graphic> showImage;
    FIELDS(showImage)

protected:
    void InnerUpdate() override;
    void OnPassed(bool bPassed) override;
    bool ViewCheck() override { return true; }

private:
    int m_nInnerLastFrame = 0;
};

}
