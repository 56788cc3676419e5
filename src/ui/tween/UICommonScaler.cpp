/*
 * Plays the shared press feedback by running two tweens from 0 to 1 and turning their progress
 * into a scale factor and a colour, shown as effects over the widget's own values. Starting a
 * feedback ends the previous one of its kind, records the widget and hands the tween to
 * VeskTweenerManager, which then calls the two delegates. A feedback that ends at the widget's own
 * look is withdrawn on completion; one that ends elsewhere stays visible until a later call ends
 * it.
 */
#include "ui/tween/UICommonScaler.h"

#include "engine/ui/graphics/Graphic.h"
#include "ui/tween/VeskTweenerManager.h"

namespace morvane {

namespace {

// The tweens run from 0 to 1 and only tell the feedback how far it is. It is shown on top of the widget's own scale and
// colour, which it never changes.
struct PressFeedback : Tracked, EffectSource, Singleton<PressFeedback> {
    PressFeedback() {
        scaleTween.to = colorTween.to = {1};
        // This curve dips below 0 and rises above 1 on its way, so the progress passed to
        // ShowScale is not confined to that range.
        scaleTween.transition = EEaseType::VESK_BACK;
        scaleTween.equation = EQuationType::VESK_EASE_IN_OUT;
        scaleTween.listerner.Add({this, &UICommonScaler::OnScaleTweenerDelegate});
        colorTween.listerner.Add({this, &UICommonScaler::OnColorTweenerDelegate});
    }

    void ShowScale(float progress) {
        if (scaled) scaled->ShowEffect(EffectKind::Scale, *this, ToVector4(Vector3::One * Lerp(from, to, progress)));
    }

    void ShowColor(float progress) {
        if (!tinted) return;

        // An end of the fade that equals the colour given at the start stands for the widget's own
        // colour and is read afresh each time, so a colour set by ReplaceOriginalHightLight in
        // mid-fade is followed.
        auto current = [this](const Color& color) { return color == ownColor ? tinted->GetColor() : color; };
        tinted->ShowEffect(EffectKind::Color, *this, ToVector4(Lerp(current(fromColor), current(toColor), progress)));
    }

    void EndScale() {
        // The tween is removed before Reset, which clears the id that the manager finds it by.
        VeskTweenerManager::getInstance().removeTween(scaleTween);
        scaleTween.Reset();
        // The reference is emptied first, so anything that EndEffect leads to already finds no
        // scaled widget.
        if (Transform* transform = std::exchange(scaled, nullptr).Get()) transform->EndEffect(EffectKind::Scale, *this);
    }

    void EndColor() {
        VeskTweenerManager::getInstance().removeTween(colorTween);
        colorTween.Reset();
        if (Graphic* graphic = std::exchange(tinted, nullptr).Get()) graphic->EndEffect(EffectKind::Color, *this);
    }

    VeskTweenerParam scaleTween, colorTween;
    Ref<Transform> scaled;
    float from = 1, to = 1;
    Ref<Graphic> tinted;
    // ownColor keeps the colour from the start of the feedback and serves ShowColor only as a
    // marker to compare with.
    Color ownColor, fromColor, toColor;
};

}

bool UICommonScaler::IsIngoreSet(std::string_view name) {
    constexpr std::string_view Names[] = {"bg", "BG", "mask", "Mask", "MaskBG", "Mask_bg", "mask_bg"};
    return std::ranges::find(Names, name) != std::end(Names);
}

void UICommonScaler::AddScaler(Transform* pTrans, const Vector3& originalScale, float from, float to, float fTime) {
    auto& feedback = PressFeedback::getInstance();
    if (feedback.scaled.Get() != pTrans) feedback.EndColor(); // the new widget may have no tint of its own
    // This comes before the null test, so a null transform simply ends the running feedback.
    feedback.EndScale();
    if (!pTrans) return;

    pTrans->SetLocalScale(originalScale);
    feedback.scaled = pTrans;
    feedback.from = from;
    feedback.to = to;
    feedback.ShowScale(0);
    feedback.scaleTween.pController = pTrans;
    feedback.scaleTween.time = fTime;
    VeskTweenerManager::getInstance().addTween(feedback.scaleTween, 0);
}

void UICommonScaler::AddHightLight(
    Graphic* uiGraphic, const Color& originalColor, const Color& from, const Color& to, float fTime) {
    const Color original = originalColor, start = from, end = to; // each may be the widget's own colour
    auto& feedback = PressFeedback::getInstance();
    feedback.EndColor();
    if (!uiGraphic) return;

    uiGraphic->SetColor(original);
    feedback.tinted = uiGraphic;
    feedback.ownColor = original;
    feedback.fromColor = start;
    feedback.toColor = end;
    feedback.colorTween.pController = uiGraphic;
    feedback.colorTween.time = fTime;
    VeskTweenerManager::getInstance().addTween(feedback.colorTween, 0);
    feedback.ShowColor(0);
}

void UICommonScaler::ReplaceOriginalScaler(Transform* pTrans, const Vector3& originalScale) {
    // Without the null test, a null argument would equal the empty reference and be dereferenced.
    if (pTrans && pTrans == PressFeedback::getInstance().scaled.Get()) pTrans->SetLocalScale(originalScale);
}

void UICommonScaler::ReplaceOriginalHightLight(Graphic* uiGraphic, const Color& originalColor) {
    if (uiGraphic && uiGraphic == PressFeedback::getInstance().tinted.Get()) uiGraphic->SetColor(originalColor);
}

void UICommonScaler::OnScaleTweenerDelegate(const VeskTweenerParam& param, ETweenStatus status) {
    auto& feedback = PressFeedback::getInstance();
    feedback.ShowScale(param.tweeningValue.property1);
    if (status != ETweenStatus::Complete) return;

    feedback.scaleTween.Reset();
    // A press from 1 to 0.9 keeps its effect while held; the release from 0.9 to 1 ends at the
    // widget's own scale and needs none.
    if (feedback.to == 1) feedback.EndScale();
}

void UICommonScaler::OnColorTweenerDelegate(const VeskTweenerParam& param, ETweenStatus status) {
    auto& feedback = PressFeedback::getInstance();
    feedback.ShowColor(param.tweeningValue.property1);
    if (status != ETweenStatus::Complete) return;

    feedback.colorTween.Reset();
    if (feedback.toColor == feedback.ownColor) feedback.EndColor();
}

void UICommonScaler::Clear() {
    PressFeedback::getInstance().EndScale();
    PressFeedback::getInstance().EndColor();
}

void UICommonScaler::OnDestroy(const Transform* pTrans) {
    if (pTrans && pTrans == PressFeedback::getInstance().scaled.Get()) Clear();
}

}
