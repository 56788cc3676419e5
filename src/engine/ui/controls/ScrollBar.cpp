/*
 * Clamps the value and the size to 0..1 and redraws the handle only when one of them changes.
 */
#include "engine/ui/controls/ScrollBar.h"

namespace engine {

REGISTER(ScrollBar)

void ScrollBar::Change(float newValue, bool notifies) {
    newValue = Clamp01(newValue);
    if (newValue == value) return;
    value = newValue;
    ShowPlace();
    if (notifies) valueChanged.Raise(value);
}

void ScrollBar::SetSize(float part) {
    part = Clamp01(part);
    if (part == size) return;
    size = part;
    ShowPlace();
}

void ScrollBar::OnTrackPressed(float place) {
    // A page is the visible part relative to the hidden rest: size 0.2 gives 0.2 / 0.8 = 0.25.
    const float page = Size() < 1 ? Size() / (1 - Size()) : 1;
    SetValue(Value() + std::clamp(place - Value(), -page, page));
}

}
