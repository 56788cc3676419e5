#pragma once

#include "engine/ui/controls/Selectable.h"

namespace engine {

enum class SlideDirection : int { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

// Base of controls with a handle that slides along a track, the handle's parent. Positions are fractions from 0 to 1.
class SlideControl : public Selectable {
    TYPE(SlideControl, Selectable)
public:
    Event<float> valueChanged;

    SlideDirection Direction() const { return direction; }
    void SetDirection(SlideDirection newDirection);
    Axis GetAxis() const { return direction <= SlideDirection::RightToLeft ? Axis::Horizontal : Axis::Vertical; }
    UIRect* Handle() const { return handle.Get(); }
    void SetHandle(UIRect* rect);

    void OnPointerDown(PointerData& pointer) override;
    void OnInitializePotentialDrag(PointerData& pointer) override { pointer.usesDragThreshold = false; }
    void OnDrag(PointerData& pointer) override;
    void OnEnable() override;

protected:
    virtual float Place() const = 0;
    virtual void MoveTo(float place) = 0;                       // called when the player moves the handle
    virtual float HandleLength() const { return 0; }            // as a fraction of the track
    virtual void OnTrackPressed(float place) { MoveTo(place); } // pressed outside the handle
    virtual void ShowPlace();                                   // moves the handle to Place()

    bool IsReversed() const {
        return direction == SlideDirection::RightToLeft || direction == SlideDirection::TopToBottom;
    }
    // Anchors a rectangle to span part of the track.
    void Stretch(UIRect& rect, float from, float to) const;

private:
    std::optional<float> Find(const PointerData& pointer) const; // the pointer's position on the track
    float PlaceOfHandleAt(float middle) const;

    SlideDirection direction = SlideDirection::LeftToRight;
    Ref<UIRect> handle;
    float grip = 0; // the pointer's offset from the handle's centre

    FIELDS(direction, handle)
};

}
