#pragma once

#include "core/UserData.h"
#include "engine/base/Event.h"
#include "engine/ui/events/UIEventReceiver.h"

namespace morvane {

// Turns touches on the view of a 3D model into gestures. A drag that begins after a short hold rotates; a quicker one
// is a swipe. The thresholds come from the GlobalSetting asset; without it there is neither.
class InputEvent : public UIEventReceiver {
    TYPE(InputEvent, UIEventReceiver)
public:
    Event<> OnSwapLeft, OnSwapRight; // Named after the neighbour that comes in: a finger moving left swaps right.
    Event<> OnRotationBegin, OnRotationEnd, OnClick;
    Event<float> OnRotation;                // The pixels moved to the right.
    Event<const UserData&> OnLongTimePress; // Once a press, with the value given to SetArgs.
    float LongPressTime = 0.5f;             // In unscaled seconds.
    bool isLongTimePress = false;

    void SetArgs(const UserData& args) { m_args = args; }
    void OnRotateBegin();
    void CheckRotate(const PointerData& pointer);
    void OnSwitch(const PointerData& pointer);

    void Update() override;
    void OnDisable() override;
    void OnPooled() override;
    void OnPointerDown(PointerData& pointer) override;
    void OnPointerUp(PointerData&) override { EndPress(); }
    void OnPointerClick(PointerData& pointer) override;
    void OnBeginDrag(PointerData& pointer) override { CheckRotate(pointer); }
    void OnDrag(PointerData& pointer) override;
    void OnEndDrag(PointerData& pointer) override;
    void OnPointerGone(const PointerData& pointer) override;

private:
    void EndPress();

    double m_PointDownTime = 0; // 0 while it is not pressed.
    bool m_IsRotation = false;
    UserData m_args;

    FIELDS(LongPressTime)
};

}
