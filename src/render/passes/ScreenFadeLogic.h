#pragma once

#include "engine/base/Epoch.h"
#include "engine/math/AnimationCurve.h"
#include "render/passes/URPPostWorker.h"

#include <optional>

namespace morvane {

enum class EScreenFadeState : int {
    Begin,
    Fading, // the image is fully covered, or the colour has arrived
    End,
};

// Implemented by a Tracked object.
struct IScreenFadeCallback {
    virtual void OnScreenFadeState(EScreenFadeState state, const UserData& userData) = 0;
};

// The plain values of a ScreenFadeLogic, as ClearReset leaves them.
struct ScreenFadeValues {
    static constexpr Color IdleColor{0.01f, 0.01f, 0.01f, 0};

    Color m_Color = IdleColor, m_FadeColor = IdleColor;
    float m_fLerpTime = 0.5f;
    std::optional<AnimationCurve> m_FadeCurve;
    bool m_bFadingThershold = false; // Fading has been announced
    bool m_bFading = false;
    float m_fFactor = 0; // of a curve fade, the elapsed time; of a colour fade, its rate
    float m_fMaxTime = 0;
    float m_fColorTime = 0; // the elapsed time of a colour fade
};

// Fades the image to a colour and back, on the framework's logic time. The static functions do nothing until a
// pipeline with a ScreenPassFeature has come into use under a URPPostWorker.
//
//     ScreenFadeLogic::RegisterCallback(this, nextLevel);      // change the scene at EScreenFadeState::Fading
//     ScreenFadeLogic::Fade(Color::Clear, &upAndDown, 0.5f);
class ScreenFadeLogic : public APostLogic, ScreenFadeValues {
    TYPE(ScreenFadeLogic, APostLogic)
public:
    static bool IsFading();
    static float Cover(); // the alpha of the colour that shows; 0 without a fade

    // A listener is kept for one fade. If that is already running, it is notified at once of the states that it missed.
    static void RegisterCallback(IScreenFadeCallback* callback, const UserData& userData = {});
    static void UnRegisterCallback(IScreenFadeCallback* callback);

    // Eases at the rate `fFactor` from the colour that shows. It ends after `fLerpTime` seconds; for 0 or less it
    // stays until Clear or the next fade.
    static void Fade(const Color& fadeColor, float fLerpTime, float fFactor);
    // The alpha starts at that of `fadeColor` and follows the curve, closing the fraction `fLerpTime` of the gap in
    // each frame. To go on from a running fade, begin the curve at its Cover.
    static void Fade(const Color& fadeColor, const AnimationCurve* curve, float fLerpTime);
    static void Clear(); // stops the fade and drops the listeners, without telling them

    void Destroy() override;
    void ClearReset() override;
    void Update(float fFrame) override;
    void Excude(APostRenderPass& pass, CommandBuffer& cmd, RenderContext&, const RenderingData& renderingData) override;

private:
    struct Callback {
        UserData userData;
        Ref<IScreenFadeCallback> callback;
        void Notify(EScreenFadeState state) const;
    };

    static ScreenFadeLogic* Current();
    void BeginFade(const Color& fadeColor, float fLerpTime, float fFactor);
    void BeginFade(const Color& fadeColor, const AnimationCurve* curve, float fLerpTime);
    void UpdateCurve(float fFrame);
    void UpdateColor(float fFrame);
    bool Has(const IScreenFadeCallback* callback) const;
    bool Announce(EScreenFadeState state);
    bool AnnounceCover();
    void Finish();

    Epoch m_Fade; // a fade has started, or was dropped
    std::vector<Callback> m_vCallbacks;
};

}
