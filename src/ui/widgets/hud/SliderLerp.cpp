/*
 * Shows a value change on two images, one jumping to the new value while a routine moves the other
 * after it in steps. SetValue stops the running transition, stores the new value and picks the
 * image to follow by comparing the old and new values. ShowFront and ShowBack remember what each
 * image shows, so an interrupted transition continues from there. SetValue also measures the front
 * image's width, on which the sliced back image and the shield depend.
 */
#include "ui/widgets/hud/SliderLerp.h"

#include "core/Logger.h"

#include <algorithm>

namespace morvane {

REGISTER(SliderLerp)

void SliderLerp::SetValue(float newValue, float oldValue, bool setDefault) {
    newValue = Clamp01(newValue);
    StopFollowing();
    if (!BackSlider || !FrontSlider) {
        const auto nameOf = [](const Ref<UIImage>& image) { return image ? image->Name() : std::string(); };
        return Logger::Error(
            "UI组件缺少,不进行过渡;BackSlider:" + nameOf(BackSlider) + ",FrontSlider:" + nameOf(FrontSlider));
    }

    m_BackImageType = BackSlider->GetImageType();
    m_MaxWidth = FrontSlider->GetRect().Size().x;
    m_SliderValue = newValue;
    m_IsActive = true;
    if (setDefault) SetDefaultValue(newValue, oldValue);
    if (!Owner().IsActiveInHierarchy()) return;

    if (oldValue > newValue) {
        ShowFront(newValue);
        // Starts from the shown value, not from `oldValue`: after a quick second hit the back
        // image may still be above it.
        m_LerpCoroutine = StartRoutine(Follow(&SliderLerp::ShowBack, m_CurBackValue, newValue));
    } else if (oldValue < newValue) {
        ShowBack(newValue);
        m_LerpCoroutine = StartRoutine(Follow(&SliderLerp::ShowFront, m_CurFrontValue, newValue));
    } else {
        SetDefaultValue(newValue, newValue);
    }
}

void SliderLerp::StopFollowing() {
    // A stopped routine does not reach its own last line, so the flag is reset here.
    StopRoutine(m_LerpCoroutine);
    m_IsFollowing = false;
}

// Hiding the bar ends its transition, which must not leave a value between the two.
void SliderLerp::OnDisable() {
    if (!Owner().IsActiveInHierarchy() && std::exchange(m_IsFollowing, false))
        SetDefaultValue(m_SliderValue, m_SliderValue);
}

// The wait is a double: a float just above the length of a frame would last two. A frame may be longer than several
// steps; it shows the one that is due.
Routine SliderLerp::Follow(void (SliderLerp::*show)(float), float from, float to) {
    // At least one step avoids a division by zero; with exactly one, the loop is skipped and the
    // end value shows at once.
    const int steps = std::max(LerpCount, 1);
    const double wait = static_cast<double>(LerpSpeed) / steps, start = theClock.time;

    m_IsFollowing = true;
    for (int step = 1; step < steps;) {
        (this->*show)(Lerp(from, to, static_cast<float>(step) / static_cast<float>(steps)));
        co_await Seconds(wait);
        const double passed = theClock.time - start;
        // With 30 steps in one second, a first frame of 0.11 seconds continues at step 4. The max
        // makes each pass advance, and once the time is up the loop ends. A LerpSpeed of 0 never
        // reaches the division.
        step = passed < LerpSpeed ? std::max(step, static_cast<int>(passed / wait)) + 1 : steps;
    }
    (this->*show)(to);
    m_IsFollowing = false;
}

void SliderLerp::ShowFront(float value) {
    m_CurFrontValue = value;
    SetFrontSliderValue(value);
}

void SliderLerp::ShowBack(float value) {
    m_CurBackValue = value;
    SetBackSliderValue(value);
}

void SliderLerp::SetDefaultValue(float, float oldValue) {
    ShowFront(oldValue);
    ShowBack(oldValue);
}

void SliderLerp::SetFrontSliderValue(float value) {
    if (FrontSlider) FrontSlider->SetFillAmount(value);
    if (IsColorChange) ChangeHpColor(value);
}

void SliderLerp::SetBackSliderValue(float value) {
    constexpr float Space = 2;
    if (!BackSlider) return;

    if (m_BackImageType == ImageType::Filled) BackSlider->SetFillAmount(value);
    else SetSlicedValue(m_MaxWidth, Clamp01(value), BackSlider.Get(), Space);
}

void SliderLerp::SetSlicedValue(float max, float cur, UIImage* image, float space) {
    // A width of 200 at 0.5 with a space of 2 gives 98.
    if (max != 0 && image) image->GetRect().SetSizeWithCurrentAnchors(Axis::Horizontal, max * cur - space);
}

void SliderLerp::ChangeHpColor(float value) {
    if (!FrontSlider) return;
    // The limits are inclusive and tested from the top, so ChangeValue1 must be above ChangeValue2
    // for the middle colour to appear.
    FrontSlider->SetColor(value >= ChangeValue1 ? ColorValue1 : value >= ChangeValue2 ? ColorValue2 : ColorValue3);
}

void SliderLerp::SetShieldValue(float fraction, bool isFull) {
    if (!ShieldSlider) return;

    UIRect& shield = ShieldSlider->GetRect();
    // On a bar 200 wide at 0.5, a fraction of 0.25 gives a width of 50, placed at 100, or at 150
    // with `isFull`.
    const float width = fraction > 0 ? m_MaxWidth * fraction : 0;
    shield.SetSizeWithCurrentAnchors(Axis::Horizontal, width);
    if (fraction > 0)
        shield.SetAnchoredPosition(
            {isFull ? m_MaxWidth - width : m_SliderValue * m_MaxWidth, shield.AnchoredPosition().y});
}

void SliderLerp::Clear() {
    StopFollowing();
    SetDefaultValue(1, 1);
    m_SliderValue = LerpSpeed = 1;
    m_IsActive = false;
}

void SliderLerp::OnPooled() {
    StopFollowing();
    SetDefaultValue(1, 1);
    // Unlike Clear, pooling collapses the shield and keeps LerpSpeed.
    SetShieldValue(0, false);
    m_SliderValue = 1;
    m_IsActive = false;
}

void SliderLerp::OnDestroy() {
    Clear();
    BackSlider = FrontSlider = ShieldSlider = nullptr;
}

}
