/*
 * Maps a value between two ends to the base class's place from 0 to 1 and back. Place feeds the
 * drawing, and MoveTo turns the player's input into SetValue, which raises the event if the value
 * changed.
 */
#pragma once

#include "engine/ui/controls/SlideControl.h"

namespace engine {

// Lets the player choose a number within a range.
class Slider : public SlideControl {
    TYPE(Slider, SlideControl)
public:
    float Value() const { return value; }
    void SetValue(float newValue) { Change(newValue, true); }
    void SetValueSilently(float newValue) { Change(newValue, false); }
    float MinValue() const { return minValue; }
    float MaxValue() const { return maxValue; }
    void SetRange(float min, float max);
    bool HasWholeNumbers() const { return wholeNumbers; }
    void SetWholeNumbers(bool areWhole);
    float NormalizedValue() const { return Place(); }

    UIRect* Fill() const { return fill.Get(); } // spans the track up to the handle
    void SetFill(UIRect* rect);

protected:
    // Works for a range that runs backwards: with ends 10 and 0, value 7.5 lies at 0.25. Equal
    // ends would divide by zero.
    float Place() const override { return maxValue == minValue ? 0 : (value - minValue) / (maxValue - minValue); }
    void MoveTo(float place) override { SetValue(Lerp(minValue, maxValue, place)); }
    void ShowPlace() override;

private:
    void Change(float newValue, bool notifies);

    float minValue = 0, maxValue = 1, value = 0;
    bool wholeNumbers = false;
    Ref<UIRect> fill;

    FIELDS(minValue, maxValue, wholeNumbers, value, fill)
};

}
