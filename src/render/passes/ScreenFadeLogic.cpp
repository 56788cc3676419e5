/*
 * Runs one full-screen fade at a time, either along an alpha curve or by easing towards a colour,
 * and tells its listeners of Begin, Fading and End. The static functions forward to the current
 * logic; Update advances the fade and Excude draws its colour with the material of the pass.
 * Listeners may start or clear a fade from within a notification, so m_Fade is advanced at each
 * start and reset, and code that has notified them checks its mark before it touches the state
 * again.
 */
#include "render/passes/ScreenFadeLogic.h"

#include "engine/base/ForEachCopy.h"
#include "render/passes/ScreenPassFeature.h"

#include <algorithm>
#include <utility>

namespace morvane {

REGISTER(ScreenFadeLogic)

static Material* ScreenMaterialOf(const APostRenderPass* pass) {
    // The result is null without a pass, or when the settings of the pass are of another type.
    const auto* settings = pass ? dynamic_cast<const ScreenPassSettings*>(pass->GetSetting()) : nullptr;
    return settings ? settings->blitMat() : nullptr;
}

static void SetOverlayColor(Material& material, const Color& color) {
    static const ShaderId mainColor = "_Color";
    material.Set(mainColor, color);
}

ScreenFadeLogic* ScreenFadeLogic::Current() {
    return URPPostWorker::CastPostPass<ScreenFadeLogic>(EPostPassType::Screen);
}

bool ScreenFadeLogic::IsFading() { return Current() && Current()->m_bFading; }
float ScreenFadeLogic::Cover() { return IsFading() ? Current()->m_Color.a : 0; }

// ---- Listeners

void ScreenFadeLogic::Callback::Notify(EScreenFadeState state) const {
    CallListener(callback, [&](IScreenFadeCallback& listener) { listener.OnScreenFadeState(state, userData); });
}

bool ScreenFadeLogic::Has(const IScreenFadeCallback* callback) const {
    return std::ranges::any_of(m_vCallbacks, [&](const Callback& entry) { return entry.callback.Get() == callback; });
}

void ScreenFadeLogic::RegisterCallback(IScreenFadeCallback* callback, const UserData& userData) {
    ScreenFadeLogic* logic = Current();
    if (!logic || !callback || logic->Has(callback)) return;

    // This local copy stays valid if the listener changes m_vCallbacks while it is being notified.
    const Callback entry{userData, callback};
    logic->m_vCallbacks.push_back(entry);
    if (!logic->m_bFading) return;

    const Epoch::Mark fade = logic->m_Fade.Now();
    callback->OnScreenFadeState(EScreenFadeState::Begin, entry.userData);
    // After Begin the listener may have replaced the fade or unregistered itself; in both cases
    // Fading is no longer meant for it.
    if (fade && logic->m_bFadingThershold && logic->Has(callback))
        callback->OnScreenFadeState(EScreenFadeState::Fading, entry.userData);
}

void ScreenFadeLogic::UnRegisterCallback(IScreenFadeCallback* callback) {
    if (ScreenFadeLogic* logic = Current())
        std::erase_if(logic->m_vCallbacks, [&](const Callback& entry) { return entry.callback.Get() == callback; });
}

// Returns false if a listener has started another fade or dropped this one; the remaining listeners are then skipped.
bool ScreenFadeLogic::Announce(EScreenFadeState state) {
    const Epoch::Mark fade = m_Fade.Now();
    ForEachCopy(m_vCallbacks, [&](const Callback& entry) {
        // The loop runs over a copy, so Has skips an entry that an earlier listener has just
        // unregistered.
        if (entry.callback && fade && Has(entry.callback.Get())) entry.Notify(state);
    });
    return bool(fade);
}

bool ScreenFadeLogic::AnnounceCover() {
    // The first call sets the flag and announces Fading; later calls in the same fade return true
    // without telling anyone.
    return std::exchange(m_bFadingThershold, true) || Announce(EScreenFadeState::Fading);
}

// Resets first, so that a listener can start the next fade and register for it.
void ScreenFadeLogic::Finish() {
    const std::vector<Callback> listeners = std::move(m_vCallbacks);
    ClearReset();
    for (const Callback& entry : listeners)
        if (entry.callback) entry.Notify(EScreenFadeState::End);
}

// ---- Starting and stopping

void ScreenFadeLogic::Fade(const Color& fadeColor, float fLerpTime, float fFactor) {
    if (ScreenFadeLogic* logic = Current()) logic->BeginFade(fadeColor, fLerpTime, fFactor);
}

void ScreenFadeLogic::Fade(const Color& fadeColor, const AnimationCurve* curve, float fLerpTime) {
    if (ScreenFadeLogic* logic = Current()) logic->BeginFade(fadeColor, curve, fLerpTime);
}

void ScreenFadeLogic::Clear() {
    if (ScreenFadeLogic* logic = Current()) logic->ClearReset();
}

// It goes on from the colour that shows.
void ScreenFadeLogic::BeginFade(const Color& fadeColor, float fLerpTime, float fFactor) {
    // Advancing first invalidates the marks of the previous fade, so an Announce still on the
    // stack stops and its caller leaves the new values alone.
    m_Fade.Next();
    m_FadeColor = fadeColor;
    m_FadeCurve.reset();
    m_fFactor = fFactor;
    m_fMaxTime = fLerpTime;
    m_fColorTime = 0;
    m_bFadingThershold = false;
    m_bFading = true;
    Announce(EScreenFadeState::Begin);
}

void ScreenFadeLogic::BeginFade(const Color& fadeColor, const AnimationCurve* curve, float fLerpTime) {
    m_Fade.Next();
    m_FadeCurve = curve ? std::optional(*curve) : std::nullopt;
    m_fMaxTime = curve ? curve->Length() : 0;
    m_fFactor = 0;
    m_Color = m_FadeColor = fadeColor;
    m_fLerpTime = fLerpTime;
    m_bFadingThershold = false;
    // A curve without length starts no fade and sends no Begin; the registered listeners stay for
    // the next one.
    m_bFading = m_fMaxTime > 0;

    // Clears the alpha that the last fade left in the material; Excude sets the real one when it
    // draws.
    if (Material* material = ScreenMaterialOf(GetPass()))
        SetOverlayColor(*material, {fadeColor.r, fadeColor.g, fadeColor.b, 0});
    // Applies the curve at time 0, so a curve that begins at 1 announces Fading within this call.
    // It cannot finish here, as the elapsed time of 0 is not past m_fMaxTime.
    if (m_bFading && Announce(EScreenFadeState::Begin)) Update(0);
}

void ScreenFadeLogic::ClearReset() {
    m_Fade.Next();
    // Assigns just the base part, which leaves m_Fade with its new count; resetting that too could
    // make an old mark match again.
    static_cast<ScreenFadeValues&>(*this) = {};
    m_vCallbacks.clear();
}

void ScreenFadeLogic::Destroy() {
    ClearReset();
    APostLogic::Destroy();
}

// ---- Each frame

void ScreenFadeLogic::Update(float fFrame) {
    if (!m_bFading) return;

    if (m_FadeCurve) UpdateCurve(fFrame);
    else UpdateColor(fFrame);
}

void ScreenFadeLogic::UpdateCurve(float fFrame) {
    constexpr float Covered = 0.99f, CloseEnough = 0.1f;
    // Keeps the time before this frame for the search through the keys below.
    const float before = std::exchange(m_fFactor, m_fFactor + fFrame);
    const float alpha = m_FadeCurve->Evaluate(m_fFactor);
    m_Color.a += (alpha - m_Color.a) * Clamp01(m_fLerpTime);

    // A long frame may jump over the full cover.
    const bool hasCovered = alpha >= Covered || std::ranges::any_of(m_FadeCurve->keys, [&](const auto& key) {
        return key.time > before && key.time <= m_fFactor && key.value >= Covered;
    });
    // On false, the members belong to another fade or are reset, so nothing below may use them.
    if (hasCovered && !AnnounceCover()) return;
    if (std::abs(m_Color.a - alpha) <= CloseEnough && m_fFactor > m_fMaxTime) Finish();
}

void ScreenFadeLogic::UpdateColor(float fFrame) {
    m_fColorTime += fFrame;
    // A limit of 0 or less is never over, so such a fade holds its colour once it has arrived.
    const bool isOver = m_fMaxTime > 0 && m_fColorTime >= m_fMaxTime;
    // At a rate of 5, a frame of 0.02 closes a tenth of the gap. The last step jumps to the
    // target, so the gap is 0 and Fading is announced before End.
    m_Color = isOver ? m_FadeColor : Lerp(m_Color, m_FadeColor, Clamp01(m_fFactor * fFrame));

    constexpr float Tolerance = 0.01f;
    const Color gap = m_Color + m_FadeColor * -1;
    const bool hasArrived = std::max({std::abs(gap.r), std::abs(gap.g), std::abs(gap.b), std::abs(gap.a)}) <= Tolerance;
    if (hasArrived && !AnnounceCover()) return;
    if (isOver) Finish();
}

void ScreenFadeLogic::Excude(
    APostRenderPass& pass, CommandBuffer& cmd, RenderContext&, const RenderingData& renderingData) {
    // Takes the material from the pass being executed, which need not be the one stored in
    // m_RenderPass.
    Material* material = m_bFading ? ScreenMaterialOf(&pass) : nullptr;
    if (!material) return;

    SetOverlayColor(*material, m_Color);
    cmd.DrawFullScreen(*material, renderingData.camera.WorldToCamera(), renderingData.Projection());
}

}
