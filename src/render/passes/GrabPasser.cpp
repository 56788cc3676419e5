/*
 * Holds one request to GrabPassFeature per component, made by Take and given back by Release, with
 * m_bPassed making repeated calls harmless. Enabling takes the request and disabling releases it;
 * in between, Update may switch it with the view, then moves the blur along its curve and ends
 * with InnerUpdate. The UI variant uses that hook and OnPassed to show or hide its image.
 */
#include "render/passes/GrabPasser.h"

#include "config/quality/GameQuality.h"
#include "engine/scene/Clock.h"
#include "framework/module/ModuleManager.h"
#include "render/camera/CameraKit.h"
#include "render/passes/GrabPassFeature.h"
#include "ui/UIKits.h"

#include <utility>

namespace morvane {

REGISTER(GrabPasser)
REGISTER(UIGrabPasser)

bool GrabPasser::IsUpdateGrab() const { return bGrabAlways && GameQuality::Qulity() > EGameQulity::Low; }

void GrabPasser::Take() {
    if (std::exchange(m_bPassed, true)) return;

    m_fBlurTime = 0;
    m_bGrabsAlways = IsUpdateGrab();
    GrabPassFeature::ActiveRef(true, renderScale, nCullingMask, m_bGrabsAlways, bAutoBlur, GetPassMaterial());
    GrabPassFeature::SetBlurStrength(HasBlurCurve() ? Clamp01(BlurCurve.Evaluate(0)) : 1);
    OnPassed(true);
}

void GrabPasser::Release() {
    if (!std::exchange(m_bPassed, false)) return;

    m_fBlurTime = 0;
    // Goes by what Take stored, since IsUpdateGrab can give another answer by now if the quality
    // tier changed.
    if (m_bGrabsAlways) GrabPassFeature::EndGrabAlways();
    GrabPassFeature::ActiveRef(false, -1, 0, true, false, nullptr);
    OnPassed(false);
}

void GrabPasser::CheckView() {
    if (theClock.frameCount <= m_nLastFrame) return;
    // Checks every third frame: a check in frame 10 stores 12, so the next one runs in frame 13.
    m_nLastFrame = theClock.frameCount + 2;

    constexpr float ViewMargin = 0.1f;
    const Transform& place = GetTransform();
    if (place.Is<UIRect>() ? UIKits::IsInView(&place) : CameraKit::IsInView(place.Position(), ViewMargin)) Take();
    else Release();
}

void GrabPasser::Update() {
    if (!ModuleManager::mainModule()) return;

    if (bCheckView || ViewCheck()) CheckView();
    if (m_bPassed && HasBlurCurve() && GrabPassFeature::GrabStatMaskFlag() == 0) {
        m_fBlurTime += theClock.fixedDeltaTime;
        GrabPassFeature::SetBlurStrength(Clamp01(BlurCurve.Evaluate(m_fBlurTime)));
    }
    InnerUpdate();
}

void UIGrabPasser::OnPassed(bool) {
    if (showImage) showImage->SetEnabled(IsUpdateGrab());
}

void UIGrabPasser::InnerUpdate() {
    constexpr int FramesBetweenChecks = 10;
    // A one-shot grab leaves the image disabled in OnPassed, so it is polled here until the mask
    // flag is 0.
    if (IsUpdateGrab() || theClock.frameCount < m_nInnerLastFrame) return;

    m_nInnerLastFrame = theClock.frameCount + FramesBetweenChecks;
    if (showImage) showImage->SetEnabled(GrabPassFeature::GrabStatMaskFlag() == 0);
}

}
