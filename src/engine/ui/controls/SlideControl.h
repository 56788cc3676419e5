#pragma once

#include "engine/ui/controls/Selectable.h"

namespace engine {

enum class SlideDirection : int { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

// Base of controls whose value is the place of a handle in the rectangle around it. Places are fractions of the way.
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
    virtual void MoveTo(float place) = 0;                       // by the player
    virtual float HandleLength() const { return 0; }            // of the whole way
    virtual void OnTrackPressed(float place) { MoveTo(place); } // beside the handle, which would be there
    virtual void ShowPlace();                                   // puts the handle where it belongs

    bool IsReversed() const {
        return direction == SlideDirection::RightToLeft || direction == SlideDirection::TopToBottom;
    }
    // Stretches a rectangle over a part of the way.
    void Stretch(UIRect& rect, float from, float to) const;

private:
    std::optional<float> Find(const PointerData& pointer) const; // how far along the way the pointer is
    float PlaceOfHandleAt(float middle) const;

    SlideDirection direction = SlideDirection::LeftToRight;
    Ref<UIRect> handle;
    float grip = 0; // how far from the middle of the handle the pointer holds it

    FIELDS(direction, handle)
};

}
