#pragma once

#include "engine/ui/controls/SlideControl.h"

namespace engine {

// Shows which part of some content is visible, and lets the player scroll it.
class ScrollBar : public SlideControl {
    TYPE(ScrollBar, SlideControl)
public:
    float Value() const { return Clamp01(value); }
    void SetValue(float newValue) { Change(newValue, true); }
    void SetValueSilently(float newValue) { Change(newValue, false); }
    float Size() const { return Clamp01(size); } // the visible fraction of the content
    void SetSize(float part);

protected:
    float Place() const override { return Value(); }
    float HandleLength() const override { return Size(); }
    void MoveTo(float place) override { SetValue(place); }
    void OnTrackPressed(float place) override; // scrolls by at most one page

private:
    void Change(float newValue, bool notifies);

    float value = 0, size = 0.2f;

    FIELDS(value, size)
};

}
