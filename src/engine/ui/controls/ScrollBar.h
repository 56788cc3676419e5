#pragma once

#include "engine/ui/controls/SlideControl.h"

namespace engine {

// Shows which part of something can be seen, and moves there.
class ScrollBar : public SlideControl {
    TYPE(ScrollBar, SlideControl)
public:
    float Value() const { return value; } // 0 to 1
    void SetValue(float newValue) { Change(newValue, true); }
    void SetValueSilently(float newValue) { Change(newValue, false); }
    float Size() const { return size; } // of the part that can be seen
    void SetSize(float part);

protected:
    float Place() const override { return value; }
    float HandleLength() const override { return size; }
    void MoveTo(float place) override { SetValue(place); }
    void OnTrackPressed(float place) override; // moves on by what can be seen

private:
    void Change(float newValue, bool isTold);

    float value = 0, size = 0.2f;

    FIELDS(value, size)
};

}
