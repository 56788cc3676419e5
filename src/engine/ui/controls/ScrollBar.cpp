#include "engine/ui/controls/ScrollBar.h"

namespace engine {

REGISTER(ScrollBar)

void ScrollBar::Change(float newValue, bool isTold) {
    newValue = Clamp01(newValue);
    if (newValue == value) return;
    value = newValue;
    ShowPlace();
    if (isTold) valueChanged.Raise(value);
}

void ScrollBar::SetSize(float part) {
    part = Clamp01(part);
    if (part == size) return;
    size = part;
    ShowPlace();
}

void ScrollBar::OnTrackPressed(float place) {
    const float page = size < 1 ? size / (1 - size) : 1;
    SetValue(value + std::clamp(place - value, -page, page));
}

}
