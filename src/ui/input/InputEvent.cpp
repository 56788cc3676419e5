/*
 * Recognises clicks, long presses, rotating drags and horizontal swipes from the timing and path
 * of a press. Pointer down stamps the unscaled clock; Update measures the long press from that
 * stamp, and CheckRotate measures the hold when a drag begins. CheckRotate may set m_IsRotation,
 * which decides whether drag moves are reported and whether the end of the drag closes a rotation
 * or is tested as a swipe.
 */
#include "ui/input/InputEvent.h"

#include "config/settings/GlobalSetting.h"
#include "core/Logger.h"
#include "engine/base/Numbers.h"
#include "engine/scene/Clock.h"
#include "framework/instance/PooledPart.h"

#include <cmath>

namespace morvane {

REGISTER(InputEvent)

void InputEvent::OnPointerDown(PointerData&) { m_PointDownTime = theClock.unscaledTime; }

void InputEvent::EndPress() {
    m_PointDownTime = 0;
    isLongTimePress = false;
}

void InputEvent::OnPointerGone(const PointerData& pointer) {
    EndPress();
    // Only the loss of a dragging pointer cancels the rotation, and it does so without raising
    // OnRotationEnd.
    if (pointer.isDragging) m_IsRotation = false;
}

// A hidden view receives neither the release nor the end of its drag.
void InputEvent::OnDisable() {
    EndPress();
    m_IsRotation = false;
}

void InputEvent::OnPooled() {
    DropOutside(*this, OnSwapLeft, OnSwapRight, OnRotationBegin, OnRotationEnd, OnClick, OnRotation, OnLongTimePress);
    m_args = {};
}

void InputEvent::Update() {
    // The flag limits the event to one per press: pressed at 10.0 with a LongPressTime of 0.5, it
    // is raised in the first frame at 10.5 or later.
    if (m_PointDownTime > 0 && !isLongTimePress && theClock.unscaledTime - m_PointDownTime >= LongPressTime) {
        isLongTimePress = true;
        OnLongTimePress.Raise(UserData(m_args));
    }
}

void InputEvent::OnPointerClick(PointerData& pointer) {
    if (!pointer.isDragging) OnClick.Raise();
}

void InputEvent::CheckRotate(const PointerData&) {
    const auto held = static_cast<float>(theClock.unscaledTime - m_PointDownTime);
    Logger::Info("时间:" + FormatNumber(held));

    const GlobalSetting* setting = GlobalSetting::Instance();
    if (setting && held >= setting->HeroDetailDragRotateTime) OnRotateBegin();
}

void InputEvent::OnRotateBegin() {
    if (!std::exchange(m_IsRotation, true)) OnRotationBegin.Raise();
}

void InputEvent::OnDrag(PointerData& pointer) {
    if (m_IsRotation) OnRotation.Raise(pointer.delta.x);
}

void InputEvent::OnEndDrag(PointerData& pointer) {
    if (std::exchange(m_IsRotation, false)) OnRotationEnd.Raise();
    else OnSwitch(pointer);
}

void InputEvent::OnSwitch(const PointerData& pointer) {
    // Points from the end back to the press: a finger going from x 300 to 100 gives 200, which is
    // positive and raises OnSwapRight.
    const Vector2 back = pointer.pressPosition - pointer.position;
    const float distance = std::abs(back.x);
    Logger::Info("拖拽距离:" + FormatNumber(distance));

    const GlobalSetting* setting = GlobalSetting::Instance();
    // The strict comparison rules out an exact diagonal.
    if (setting && distance > std::abs(back.y) && distance >= setting->HeroDetailDragEndTriggerSwitchDistance)
        (back.x > 0 ? OnSwapRight : OnSwapLeft).Raise();
}

}
