#include "engine/ui/events/InputModule.h"

#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/UIEventReceiver.h"
#include "engine/ui/graphics/Graphic.h"

namespace engine {

REGISTER(InputModule)

bool InputModule::Deliver(SceneObject* target, UIEvent event, EventData& data) {
    return SendEvent(target, event, data);
}

void InputModule::Process(EventSystem& events) {
    ProcessKeys(events);
    ProcessPointers(events);
}

// Each step runs only if the previous one did not consume the keys.
void InputModule::ProcessKeys(EventSystem& events) {
    EventData update;
    Deliver(events.Selected(), UIEvent::UpdateSelected, update);
    if (update.isUsed || !events.sendNavigationEvents) return;

    MoveData move;
    if (ReadMove(move)) Deliver(events.Selected(), UIEvent::Move, move);
    if (move.isUsed) return;

    EventData button;
    if (theInput.IsButtonDown(submitButton)) Deliver(events.Selected(), UIEvent::Submit, button);
    if (theInput.IsButtonDown(cancelButton)) Deliver(events.Selected(), UIEvent::Cancel, button);
}

// A key press moves at once; a held key repeats at inputActionsPerSecond.
bool InputModule::ReadMove(MoveData& move) {
    const bool isHorizontalDown = theInput.IsButtonDown(horizontalAxis);
    const bool isVerticalDown = theInput.IsButtonDown(verticalAxis);
    const double now = theClock.unscaledTime;
    if (!isHorizontalDown && !isVerticalDown && now <= nextAction) return false;
    nextAction = now + 1 / static_cast<double>(inputActionsPerSecond);

    auto read = [](const std::string& axis, bool isDown) {
        const float value = theInput.Axis(axis);
        return isDown && value != 0 ? std::copysign(1.0f, value) : value;
    };
    const Vector2 way{read(horizontalAxis, isHorizontalDown), read(verticalAxis, isVerticalDown)};

    constexpr float DeadZone = 0.6f;
    move.moveVector = way;
    if (SquaredLength(way) >= DeadZone * DeadZone)
        move.direction = std::abs(way.x) > std::abs(way.y) ? (way.x > 0 ? MoveDirection::Right : MoveDirection::Left)
                                                           : (way.y > 0 ? MoveDirection::Up : MoveDirection::Down);
    return way != Vector2();
}

void InputModule::ProcessPointers(EventSystem& events) {
    PointerData& left = pointers[0];
    left.delta = theInput.MousePosition() - left.position;
    left.position = theInput.MousePosition();
    left.scrollDelta = {0, theInput.Axis("Mouse ScrollWheel")};

    bool hasButtons = false;
    for (int button = 0; button < 3; ++button)
        hasButtons = hasButtons || theInput.IsMouseButtonDown(button) || theInput.IsMouseButtonUp(button);
    if (!hasButtons && !left.IsMoving() && !left.IsScrolling()) return;

    RaycastUI(left.position, hits);
    left.hit = {};
    if (!hits.empty()) left.hit = {&hits[0].graphic->Owner(), hits[0].camera, hits[0].distance, hits[0].worldPosition};

    const Vector2 delta = left.delta; // saved, because Press resets the left button's delta
    for (size_t i = 0; i < pointers.size(); ++i) {
        PointerData& pointer = pointers[i];
        if (i > 0) { // all buttons share the mouse's position
            pointer.hit = left.hit;
            pointer.position = left.position;
            pointer.delta = delta;
            pointer.scrollDelta = left.scrollDelta;
            pointer.hovered = left.hovered;
        }

        const int button = static_cast<int>(i);
        const bool isUp = theInput.IsMouseButtonUp(button), isHeld = theInput.IsMouseButtonHeld(button);
        if (isUp && isHeld) Release(pointer); // released and pressed again within one frame
        if (theInput.IsMouseButtonDown(button)) Press(pointer, events);
        if (isUp && !isHeld) Release(pointer);
        if (i == 0) Hover(pointer, pointer.hit.object.Get(), false);
        Drag(pointer, events.dragThreshold);
    }

    if (left.IsScrolling()) SendEventUpwards(left.hit.object.Get(), UIEvent::Scroll, left);
}

void InputModule::Press(PointerData& pointer, EventSystem& events) {
    SceneObject* target = pointer.hit.object.Get();
    pointer.isEligibleForClick = true;
    pointer.delta = {};
    pointer.usesDragThreshold = true;
    pointer.isDragging = false;
    pointer.pressPosition = pointer.position;
    pointer.pressHit = pointer.hit;
    if (FindEventReceiver(target, UIEvent::Select) != events.Selected()) events.Select(nullptr);

    SceneObject* press = SendEventUpwards(target, UIEvent::PointerDown, pointer);
    if (!press) press = FindEventReceiver(target, UIEvent::PointerClick);

    constexpr double DoubleClickTime = 0.3, Rounding = 1e-6;
    const double now = theClock.unscaledTime;
    const bool isAgain = press == pointer.LastPress() && now - pointer.clickTime < DoubleClickTime - Rounding;
    pointer.clickCount = isAgain ? pointer.clickCount + 1 : 1;
    pointer.clickTime = now;
    pointer.SetPress(press);
    pointer.rawPress = target;

    pointer.dragTarget = FindEventReceiver(target, UIEvent::Drag);
    Deliver(pointer.dragTarget.Get(), UIEvent::InitializePotentialDrag, pointer);
}

void InputModule::Release(PointerData& pointer) {
    SceneObject* target = pointer.hit.object.Get();
    Deliver(pointer.Press(), UIEvent::PointerUp, pointer);
    if (pointer.isEligibleForClick && pointer.Press() == FindEventReceiver(target, UIEvent::PointerClick))
        Deliver(pointer.Press(), UIEvent::PointerClick, pointer);
    else if (pointer.dragTarget)
        for (SceneObject* object = target; object && !Deliver(object, UIEvent::Drop, pointer);)
            object = object->Parent();

    pointer.isEligibleForClick = false;
    pointer.SetPress(nullptr);
    pointer.rawPress = nullptr;

    if (pointer.isDragging) Deliver(pointer.dragTarget.Get(), UIEvent::EndDrag, pointer);
    pointer.isDragging = false;
    pointer.dragTarget = nullptr;

    if (pointer.Hovered() == target) return;
    Hover(pointer, nullptr, true);
    Hover(pointer, target, true);
}

void InputModule::Drag(PointerData& pointer, float threshold) {
    SceneObject* target = pointer.dragTarget.Get();
    if (!pointer.IsMoving() || !target) return;
    if (!pointer.isDragging) {
        const float way = SquaredLength(pointer.position - pointer.pressPosition);
        if (pointer.usesDragThreshold && way < threshold * threshold) return;
        Deliver(target, UIEvent::BeginDrag, pointer);
        pointer.isDragging = true;
    }

    if (pointer.Press() != target) { // dragging a list by one of its buttons cancels the button's press
        Deliver(pointer.Press(), UIEvent::PointerUp, pointer);
        pointer.isEligibleForClick = false;
        pointer.SetPress(nullptr);
        pointer.rawPress = nullptr;
    }
    Deliver(pointer.dragTarget.Get(), UIEvent::Drag, pointer);
}

// Ancestors shared by the old and the new target get neither exit nor enter.
void InputModule::Hover(PointerData& pointer, SceneObject* target, bool canBeIntercepted) {
    auto& hovered = pointer.hovered;
    if (!hovered.empty() ? hovered.front() == target : !target) return;
    auto send = [&](SceneObject* object, UIEvent event) {
        canBeIntercepted ? Deliver(object, event, pointer) : SendEvent(object, event, pointer);
    };

    chain.clear();
    for (SceneObject* object = target; object; object = object->Parent()) chain.push_back(object);
    size_t common = 0;
    while (common < std::min(hovered.size(), chain.size()) &&
        hovered[hovered.size() - 1 - common] == chain[chain.size() - 1 - common])
        ++common;

    for (size_t i = 0; i + common < hovered.size(); ++i) send(hovered[i].Get(), UIEvent::PointerExit);
    std::swap(hovered, chain);
    for (size_t i = 0; i + common < hovered.size(); ++i) send(hovered[i].Get(), UIEvent::PointerEnter);
}

void InputModule::OnDisable() {
    Hover(pointers[0], nullptr, false);
    for (PointerData& pointer : pointers) pointer = PointerData(pointer.button);
    auto* events = Owner().Get<EventSystem>();
    if (events && !events->IsSelecting()) events->Select(nullptr);
}

}
