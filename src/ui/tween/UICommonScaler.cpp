#include "ui/tween/UICommonScaler.h"

#include "engine/ui/graphics/Graphic.h"
#include "ui/tween/VeskTweenerManager.h"

namespace morvane {

namespace {

struct PressFeedback : Tracked, Singleton<PressFeedback> {
    PressFeedback() {
        scaleTween.property = ETweenPropertyType::Scale;
        scaleTween.transition = EEaseType::VESK_BACK;
        scaleTween.equation = EQuationType::VESK_EASE_IN_OUT;
        scaleTween.listerner.Add({this, &UICommonScaler::OnScaleTweenerDelegate});

        colorTween.property = ETweenPropertyType::Color;
        colorTween.listerner.Add({this, &UICommonScaler::OnColorTweenerDelegate});
    }

    void EndScale() {
        VeskTweenerManager::getInstance().removeTween(scaleTween);
        scaleTween.Reset();
        if (Transform* transform = std::exchange(scaled, nullptr).Get()) transform->SetLocalScale(originalScale);
    }

    void EndColor() {
        VeskTweenerManager::getInstance().removeTween(colorTween);
        colorTween.Reset();
        if (Graphic* graphic = std::exchange(tinted, nullptr).Get()) graphic->SetColor(originalColor);
    }

    void SetOriginalScale(const Vector3& scale) {
        originalScale = scale;
        scaleTween.from.setVector3(scale * fromFactor);
        scaleTween.to.setVector3(scale * toFactor);
    }

    VeskTweenerParam scaleTween, colorTween;
    Ref<Transform> scaled;
    Vector3 originalScale = Vector3::One;
    float fromFactor = 1, toFactor = 1;
    Ref<Graphic> tinted;
    Color originalColor = Color::White;
};

}

bool UICommonScaler::IsIngoreSet(std::string_view name) {
    constexpr std::string_view Names[] = {"bg", "BG", "mask", "Mask", "MaskBG", "Mask_bg", "mask_bg"};
    return std::ranges::find(Names, name) != std::end(Names);
}

void UICommonScaler::AddScaler(Transform* pTrans, const Vector3& originalScale, float from, float to, float fTime) {
    const Vector3 scale = originalScale; // the argument may be the scale that EndScale restores
    auto& feedback = PressFeedback::getInstance();
    feedback.EndScale();

    feedback.scaled = pTrans;
    feedback.fromFactor = from;
    feedback.toFactor = to;
    feedback.SetOriginalScale(scale);
    feedback.scaleTween.pController = pTrans;
    feedback.scaleTween.time = fTime;
    VeskTweenerManager::getInstance().addTween(feedback.scaleTween, 0);
}

void UICommonScaler::AddHightLight(
    Graphic* uiGraphic, const Color& originalColor, const Color& from, const Color& to, float fTime) {
    const Color original = originalColor, start = from, end = to; // each may be the colour that EndColor restores
    auto& feedback = PressFeedback::getInstance();
    feedback.EndColor();

    feedback.tinted = uiGraphic;
    feedback.originalColor = original;
    feedback.colorTween.from.setColor(start);
    feedback.colorTween.to.setColor(end);
    feedback.colorTween.pController = uiGraphic;
    feedback.colorTween.time = fTime;
    VeskTweenerManager::getInstance().addTween(feedback.colorTween, 0);
}

void UICommonScaler::ReplaceOriginalScaler(const Transform* pTrans, const Vector3& originalScale) {
    auto& feedback = PressFeedback::getInstance();
    if (pTrans != feedback.scaled.Get() || feedback.scaleTween.tweenerID <= 0) return;

    feedback.SetOriginalScale(originalScale);
    VeskTweenerManager::getInstance().UpdateTween(feedback.scaleTween);
}

void UICommonScaler::ReplaceOriginalHightLight(const Graphic* uiGraphic, const Color& originalColor) {
    auto& feedback = PressFeedback::getInstance();
    if (uiGraphic != feedback.tinted.Get() || feedback.colorTween.tweenerID <= 0) return;

    feedback.originalColor = originalColor;
    feedback.colorTween.to.setColor(originalColor);
    VeskTweenerManager::getInstance().UpdateTween(feedback.colorTween);
}

// A widget that is back at its own scale or colour is forgotten, so that a later press cannot undo what is set since.
void UICommonScaler::OnScaleTweenerDelegate(const VeskTweenerParam&, ETweenStatus status) {
    if (status != ETweenStatus::Complete) return;

    auto& feedback = PressFeedback::getInstance();
    feedback.scaleTween.Reset();
    if (feedback.toFactor == 1) feedback.scaled = nullptr;
}

void UICommonScaler::OnColorTweenerDelegate(const VeskTweenerParam&, ETweenStatus status) {
    if (status != ETweenStatus::Complete) return;

    auto& feedback = PressFeedback::getInstance();
    feedback.colorTween.Reset();
    if (feedback.colorTween.to.toColor() == feedback.originalColor) feedback.tinted = nullptr;
}

void UICommonScaler::Clear() {
    PressFeedback::getInstance().EndScale();
    PressFeedback::getInstance().EndColor();
}

void UICommonScaler::OnDestroy(const Transform* pTrans) {
    if (pTrans && pTrans == PressFeedback::getInstance().scaled.Get()) Clear();
}

}
