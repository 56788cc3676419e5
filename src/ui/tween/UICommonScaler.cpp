#include "ui/tween/UICommonScaler.h"

#include "engine/ui/graphics/Graphic.h"
#include "ui/tween/VeskTweenerManager.h"

namespace morvane {

namespace {

// The tweens run from 0 to 1 and only tell the feedback how far it is.
struct PressFeedback : Tracked, Singleton<PressFeedback> {
    PressFeedback() {
        scaleTween.to = colorTween.to = {1};
        scaleTween.transition = EEaseType::VESK_BACK;
        scaleTween.equation = EQuationType::VESK_EASE_IN_OUT;
        scaleTween.listerner.Add({this, &UICommonScaler::OnScaleTweenerDelegate});
        colorTween.listerner.Add({this, &UICommonScaler::OnColorTweenerDelegate});
    }

    void ShowScale(float progress) {
        Transform* transform = scaled.Get();
        if (!transform) return;

        restScale = ScaleBeneath(*transform);
        shownScale = restScale * Lerp(fromFactor, toFactor, progress);
        transform->SetLocalScale(shownScale);
    }

    void ShowColor(float progress) {
        Graphic* graphic = tinted.Get();
        if (!graphic) return;

        SetRestColor(ColorBeneath(*graphic));
        shownColor = Lerp(fromColor, toColor, progress);
        graphic->SetColor(shownColor);
    }

    void SetRestColor(const Color& color) {
        if (fromColor == restColor) fromColor = color;
        if (toColor == restColor) toColor = color;
        restColor = color;
    }

    void EndScale() {
        VeskTweenerManager::getInstance().removeTween(scaleTween);
        scaleTween.Reset();
        if (Transform* transform = scaled.Get()) transform->SetLocalScale(ScaleBeneath(*transform));
        scaled = nullptr;
    }

    void EndColor() {
        VeskTweenerManager::getInstance().removeTween(colorTween);
        colorTween.Reset();
        Graphic* graphic = tinted.Get();
        const Color color = graphic ? ColorBeneath(*graphic) : restColor;
        tinted = nullptr;
        if (graphic) graphic->SetColor(color);
    }

    const Vector3& ScaleBeneath(const Transform& transform) const {
        const bool isShown = scaled.Get() == &transform && transform.LocalScale() == shownScale;
        return isShown ? restScale : transform.LocalScale();
    }

    Color ColorBeneath(const Graphic& graphic) const {
        const bool isShown = tinted.Get() == &graphic && graphic.GetColor() == shownColor;
        return isShown ? restColor : graphic.GetColor();
    }

    VeskTweenerParam scaleTween, colorTween;
    Ref<Transform> scaled;
    Vector3 restScale, shownScale;
    float fromFactor = 1, toFactor = 1;
    Ref<Graphic> tinted;
    Color restColor, shownColor, fromColor, toColor;
};

}

bool UICommonScaler::IsIngoreSet(std::string_view name) {
    constexpr std::string_view Names[] = {"bg", "BG", "mask", "Mask", "MaskBG", "Mask_bg", "mask_bg"};
    return std::ranges::find(Names, name) != std::end(Names);
}

void UICommonScaler::AddScaler(Transform* pTrans, const Vector3& originalScale, float from, float to, float fTime) {
    const Vector3 scale = originalScale; // the argument may be the scale that EndScale restores
    auto& feedback = PressFeedback::getInstance();
    if (feedback.scaled.Get() != pTrans) feedback.EndColor(); // the new widget may have no tint of its own
    feedback.EndScale();
    if (!pTrans) return;

    feedback.scaled = pTrans;
    feedback.restScale = scale;
    feedback.shownScale = pTrans->LocalScale();
    feedback.fromFactor = from;
    feedback.toFactor = to;
    feedback.ShowScale(0);
    feedback.scaleTween.pController = pTrans;
    feedback.scaleTween.time = fTime;
    VeskTweenerManager::getInstance().addTween(feedback.scaleTween, 0);
}

void UICommonScaler::AddHightLight(
    Graphic* uiGraphic, const Color& originalColor, const Color& from, const Color& to, float fTime) {
    const Color original = originalColor, start = from, end = to; // each may be the colour that EndColor restores
    auto& feedback = PressFeedback::getInstance();
    feedback.EndColor();
    if (!uiGraphic) return;

    feedback.tinted = uiGraphic;
    feedback.restColor = original;
    feedback.shownColor = uiGraphic->GetColor();
    feedback.fromColor = start;
    feedback.toColor = end;
    feedback.colorTween.pController = uiGraphic;
    feedback.colorTween.time = fTime;
    VeskTweenerManager::getInstance().addTween(feedback.colorTween, 0);
    feedback.ShowColor(0);
}

void UICommonScaler::ReplaceOriginalScaler(const Transform* pTrans, const Vector3& originalScale) {
    auto& feedback = PressFeedback::getInstance();
    if (!pTrans || pTrans != feedback.scaled.Get()) return;

    feedback.restScale = originalScale;
    feedback.shownScale = pTrans->LocalScale();
}

void UICommonScaler::ReplaceOriginalHightLight(const Graphic* uiGraphic, const Color& originalColor) {
    auto& feedback = PressFeedback::getInstance();
    if (!uiGraphic || uiGraphic != feedback.tinted.Get()) return;

    feedback.SetRestColor(originalColor);
    feedback.shownColor = uiGraphic->GetColor();
}

const Vector3& UICommonScaler::ScaleBeneath(const Transform& transform) {
    return PressFeedback::getInstance().ScaleBeneath(transform);
}

Color UICommonScaler::ColorBeneath(const Graphic& graphic) {
    return PressFeedback::getInstance().ColorBeneath(graphic);
}

// A widget that is back at its own scale or colour is forgotten, so that a later press cannot undo what is set since.
void UICommonScaler::OnScaleTweenerDelegate(const VeskTweenerParam& param, ETweenStatus status) {
    auto& feedback = PressFeedback::getInstance();
    feedback.ShowScale(param.tweeningValue.property1);
    if (status != ETweenStatus::Complete) return;

    feedback.scaleTween.Reset();
    if (feedback.toFactor == 1) feedback.scaled = nullptr;
}

void UICommonScaler::OnColorTweenerDelegate(const VeskTweenerParam& param, ETweenStatus status) {
    auto& feedback = PressFeedback::getInstance();
    feedback.ShowColor(param.tweeningValue.property1);
    if (status != ETweenStatus::Complete) return;

    feedback.colorTween.Reset();
    if (feedback.toColor == feedback.restColor) feedback.tinted = nullptr;
}

void UICommonScaler::Clear() {
    PressFeedback::getInstance().EndScale();
    PressFeedback::getInstance().EndColor();
}

void UICommonScaler::OnDestroy(const Transform* pTrans) {
    if (pTrans && pTrans == PressFeedback::getInstance().scaled.Get()) Clear();
}

}
