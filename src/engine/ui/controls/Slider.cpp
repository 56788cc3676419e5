/*
 * Keeps the value within the range and shows it by the handle and an optional fill.
 */
#include "engine/ui/controls/Slider.h"

#include "engine/ui/graphics/UIImage.h"

namespace engine {

REGISTER(Slider)

void Slider::Change(float newValue, bool notifies) {
    // The range may run backwards, but std::clamp needs the lower bound first.
    newValue = std::clamp(newValue, std::min(minValue, maxValue), std::max(minValue, maxValue));
    if (wholeNumbers) newValue = std::round(newValue);
    if (newValue == value) return;
    value = newValue;
    ShowPlace();
    if (notifies) valueChanged.Raise(value);
}

void Slider::SetRange(float min, float max) {
    minValue = min;
    maxValue = max;
    SetValue(value);
    // SetValue redraws only a changed value, but the place also depends on the range: 5 lies at
    // 0.5 in 0..10 and at 0.25 in 0..20.
    ShowPlace();
}

void Slider::SetWholeNumbers(bool areWhole) {
    wholeNumbers = areWhole;
    SetValue(value);
}

void Slider::SetFill(UIRect* rect) {
    fill = rect;
    ShowPlace();
}

void Slider::ShowPlace() {
    Base::ShowPlace();
    if (!fill) return;
    auto* image = fill->Owner().Get<UIImage>();
    if (image && image->GetImageType() == ImageType::Filled) image->SetFillAmount(Place());
    else Stretch(*fill, 0, Place());
}

}
