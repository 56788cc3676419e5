/*
 * Polls keys, touches and the mouse once per frame and turns them into events for UI objects. Keys
 * go to the selected object; each touch and mouse button has a PointerData record that is raycast
 * and then run through Press, Release, Hover and Drag, which keep their state in it between
 * frames. Press chooses the objects that later get the click and the drag, Drag may take the click
 * away again, and Release settles both and clears them. LetGo follows wherever a press or drag
 * ends, so that widgets can reset even if an event was intercepted.
 */
#include "engine/ui/events/InputModule.h"

#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/UIEventReceiver.h"
#include "engine/ui/events/UIRaycast.h"
#include "engine/ui/graphics/Graphic.h"

namespace engine {

REGISTER(InputModule)

bool InputModule::Deliver(SceneObject* target, UIEvent event, EventData& data) {
    return SendEvent(target, event, data);
}

void InputModule::Process(EventSystem& events) {
    ProcessKeys(events);
    ProcessTouches(events);
    ProcessMouse(events);
}

// Each step runs only if the previous one did not consume the keys.
void InputModule::ProcessKeys(EventSystem& events) {
    EventData update;
    Deliver(events.Selected(), UIEvent::UpdateSelected, update);
    if (update.isUsed || !events.sendNavigationEvents) return;

    MoveData move;
    // A weak axis value, such as 0.3, still sends Move, but with direction None, because ReadMove
    // returns true for any nonzero vector.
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
    // A fresh press skips the wait. Otherwise, at the default rate of 10, an action at 2.0 s
    // blocks the next until the clock has passed 2.1 s.
    if (!isHorizontalDown && !isVerticalDown && now <= nextAction) return false;
    nextAction = now + 1 / static_cast<double>(inputActionsPerSecond);

    auto read = [](const std::string& axis, bool isDown) {
        const float value = theInput.Axis(axis);
        // An axis may have barely left zero in the frame of the press. Raising 0.05 to 1 lets the
        // press clear the dead zone at once.
        return isDown && value != 0 ? std::copysign(1.0f, value) : value;
    };
    const Vector2 way{read(horizontalAxis, isHorizontalDown), read(verticalAxis, isVerticalDown)};

    constexpr float DeadZone = 0.6f;
    move.moveVector = way;
    // Compares squares to avoid a root: (0.5, 0.4) gives 0.41, which reaches 0.36, and moves
    // right. The comparison of the axes is strict, so a tie such as (1, 1) counts as vertical and
    // moves up.
    if (SquaredLength(way) >= DeadZone * DeadZone)
        move.direction = std::abs(way.x) > std::abs(way.y) ? (way.x > 0 ? MoveDirection::Right : MoveDirection::Left)
                                                           : (way.y > 0 ? MoveDirection::Up : MoveDirection::Down);
    return way != Vector2();
}

static void FindHit(PointerData& pointer) {
    static auto& hits = *new std::vector<UIHit>;
    RaycastUI(pointer.position, hits);
    // Cleared first, so that a miss leaves no object from an earlier frame.
    pointer.hit = {};
    if (!hits.empty())
        pointer.hit = {&hits[0].graphic->Owner(), hits[0].camera, hits[0].distance, hits[0].worldPosition};
}

// Returns the record of a touch, or a free one.
PointerData* InputModule::FindTouch(int finger) {
    // Skips the mouse buttons' records, whose touchId is NoTouch as well and would pass for free
    // ones.
    const auto found = std::find_if(pointers.begin() + MouseButtons, pointers.end(),
        [finger](const PointerData& pointer) { return pointer.touchId == finger; });
    return found == pointers.end() ? nullptr : &*found;
}

void InputModule::ProcessTouches(EventSystem& events) {
    for (const Touch& touch : theInput.Touches()) {
        // Relies on the order of TouchPhase, in which no phase of a live touch may come after
        // Ended.
        const bool isNew = touch.phase == TouchPhase::Began, isOver = touch.phase >= TouchPhase::Ended;
        PointerData* pointer = FindTouch(isNew ? PointerData::NoTouch : touch.fingerId);
        if (!pointer && !isNew) continue; // it has begun while this module was disabled
        // Growing the vector may move every record, so the pointer is looked up anew for each
        // touch.
        if (!pointer) pointer = &pointers.emplace_back();

        pointer->touchId = touch.fingerId;
        pointer->position = touch.position;
        pointer->delta = touch.deltaPosition;
        if (!isNew && !isOver && !pointer->IsMoving()) continue;

        FindHit(*pointer);
        if (isNew) Press(*pointer, events);
        // Release comes before Hover, so the pressed object gets PointerUp before PointerExit. It
        // also clears the drag target, so the Drag call below does nothing for a finished touch.
        if (isOver) Release(*pointer, events, touch.phase == TouchPhase::Canceled);
        Hover(*pointer, isOver ? nullptr : pointer->hit.object.Get(), false);
        Drag(*pointer, events);
        // Freed last, because Release tells touches from mouse buttons by touchId. The record
        // keeps its last press and click time, so a second tap that gets the same record can count
        // as a double click.
        if (isOver) pointer->touchId = PointerData::NoTouch;
    }
}

void InputModule::ProcessMouse(EventSystem& events) {
    const Mouse& mouse = theInput.RealMouse();
    PointerData& left = pointers[0];
    left.delta = mouse.position - left.position;
    left.position = mouse.position;
    left.scrollDelta = {0, theInput.Axis("Mouse ScrollWheel")};

    bool hasButtons = false;
    for (int button = 0; button < MouseButtons; ++button)
        hasButtons = hasButtons || mouse.IsDown(button) || mouse.IsUp(button);
    // A resting mouse costs no raycast. The hit and the hovered objects therefore stay as they are
    // until it moves, scrolls or uses a button, even if the UI changes under it.
    if (!hasButtons && !left.IsMoving() && !left.IsScrolling()) return;

    FindHit(left);
    const Vector2 delta = left.delta; // saved, because Press resets the left button's delta
    for (int button = 0; button < MouseButtons; ++button) {
        PointerData& pointer = pointers[static_cast<size_t>(button)];
        if (button > 0) { // all buttons share the mouse's position
            pointer.hit = left.hit;
            pointer.position = left.position;
            pointer.delta = delta;
            pointer.scrollDelta = left.scrollDelta;
            // Just a copy for readers of this record: only the left button calls Hover below, so
            // moving the mouse sends exit and enter once, not three times.
            pointer.hovered = left.hovered;
        }

        const bool isUp = mouse.IsUp(button), isHeld = mouse.IsHeld(button);
        // The order depends on whether the button is held now. Up and held means that the old
        // press ends before the new one begins; down and up but not held is a whole click within
        // one frame, pressed first and then released.
        if (isUp && isHeld) Release(pointer, events, false); // released and pressed again within one frame
        if (mouse.IsDown(button)) Press(pointer, events);
        if (isUp && !isHeld) Release(pointer, events, false);
        if (button == 0) Hover(pointer, pointer.hit.object.Get(), false);
        Drag(pointer, events);
    }

    if (left.IsScrolling()) SendEventUpwards(left.hit.object.Get(), UIEvent::Scroll, left);
}

void InputModule::Press(PointerData& pointer, EventSystem& events) {
    SceneObject* target = pointer.hit.object.Get();
    pointer.isEligibleForClick = true;
    pointer.delta = {};
    pointer.usesDragThreshold = true;
    pointer.isDragging = false;
    pointer.scrolled.clear();
    pointer.pressPosition = pointer.position;
    pointer.pressHit = pointer.hit;
    // Runs before PointerDown, so that its handler can select the new object. A press on empty
    // space clears the selection too.
    if (FindEventReceiver(target, UIEvent::Select) != events.Selected()) events.Select(nullptr);

    SceneObject* press = SendEventUpwards(target, UIEvent::PointerDown, pointer);
    // If a child handles PointerDown and only its parent receives PointerClick, the child becomes
    // the press and neither is clicked.
    if (!press) press = FindEventReceiver(target, UIEvent::PointerClick);

    constexpr double DoubleClickTime = 0.3, Rounding = 1e-6;
    const double now = theClock.unscaledTime;
    // Must come before SetPress, which overwrites LastPress. Time runs from press to press:
    // presses of one object at 0, 0.2 and 0.4 s count 1, 2 and 3.
    const bool isAgain = press == pointer.LastPress() && now - pointer.clickTime < DoubleClickTime - Rounding;
    pointer.clickCount = isAgain ? pointer.clickCount + 1 : 1;
    pointer.clickTime = now;
    pointer.SetPress(press);
    pointer.rawPress = target;

    pointer.dragTarget = FindEventReceiver(target, UIEvent::Drag);
    // The handler's chance to clear usesDragThreshold, which was set again above.
    Deliver(pointer.dragTarget.Get(), UIEvent::InitializePotentialDrag, pointer);
}

// Returns whether what a resting finger has pressed has shrunk or moved away from under it. Something that lies over
// the pressed widget now is another matter.
static bool HasSlippedAway(const PointerData& pointer, const EventSystem& events) {
    // This is a squared length. With a threshold of 10, a finger that has moved by (6, 7) gives
    // 85, less than 100, and still counts as resting.
    const float way = SquaredLength(pointer.position - pointer.pressPosition);
    const UIRect* pressed = pointer.rawPress ? pointer.rawPress->Get<UIRect>() : nullptr;
    return way < events.dragThreshold * events.dragThreshold && !pointer.isDragging && pressed &&
        !pressed->ContainsScreenPoint(pointer.position, pointer.pressHit.camera.Get());
}

void InputModule::Release(PointerData& pointer, const EventSystem& events, bool isCanceled) {
    Drag(pointer, events); // the way since the last frame may be all of a quick swipe

    // Measured before PointerUp, whose handler may resize the widget, and before rawPress is
    // cleared.
    const bool hasSlippedAway = HasSlippedAway(pointer, events);
    Deliver(pointer.Press(), UIEvent::PointerUp, pointer);

    const bool isOnPress = pointer.Press() == FindEventReceiver(pointer.hit.object.Get(), UIEvent::PointerClick) ||
        (hasSlippedAway && ReceivesEvent(pointer.Press(), UIEvent::PointerClick));
    if (!isCanceled && pointer.isEligibleForClick && isOnPress)
        Deliver(pointer.Press(), UIEvent::PointerClick, pointer);
    else if (!isCanceled && pointer.dragTarget)
        for (SceneObject* object = pointer.hit.object.Get(); object && !Deliver(object, UIEvent::Drop, pointer);)
            object = object->Parent();

    // Kept for LetGo, because the record is cleared before EndDrag is sent. EndDrag handlers thus
    // find no press, but isDragging is still true.
    const Ref<SceneObject> press = pointer.Press();
    pointer.isEligibleForClick = false;
    pointer.SetPress(nullptr);
    pointer.rawPress = nullptr;

    if (pointer.isDragging) DeliverDrag(UIEvent::EndDrag, pointer);
    LetGo(press.Get(), pointer);
    ForgetDrag(pointer);

    SceneObject* target = pointer.hit.object.Get();
    // A touch leaves its objects right afterwards in ProcessTouches. For the mouse, going through
    // null makes shared ancestors exit and enter as well.
    if (pointer.touchId != PointerData::NoTouch || pointer.Hovered() == target) return;
    Hover(pointer, nullptr, true);
    Hover(pointer, target, true);
}

void InputModule::Drag(PointerData& pointer, const EventSystem& events) {
    // A running drag goes on without its target, since the areas in scrolled may still want it.
    if (!pointer.IsMoving() || (!pointer.isDragging && !pointer.dragTarget)) return;
    if (!pointer.isDragging) {
        const Vector2 way = pointer.position - pointer.pressPosition;
        const float threshold = pointer.usesDragThreshold ? events.dragThreshold : 0;
        if (SquaredLength(way) < threshold * threshold) return;
        // Comes before BeginDrag, so a shared target sees the old drag end before the new one
        // begins.
        TakeDragFromOthers(pointer);

        // A drag begins where the pointer has crossed the threshold. A long frame may hold most of a quick swipe.
        const Vector2 begin = pointer.pressPosition + Normalize(way) * threshold;
        // With a threshold of 10, a press at (100, 100) and a pointer now at (130, 140), BeginDrag
        // sees (106, 108). The Drag event below then sees the real position and covers the rest.
        const Vector2 position = std::exchange(pointer.position, begin);
        Deliver(pointer.dragTarget.Get(), UIEvent::BeginDrag, pointer);
        pointer.position = position;
        pointer.isDragging = true;
    }

    // Dragging a list by one of its buttons cancels the button's press.
    if (pointer.Press() != pointer.dragTarget.Get()) {
        const Ref<SceneObject> press = pointer.Press();
        Deliver(press.Get(), UIEvent::PointerUp, pointer);
        LetGo(press.Get(), pointer);
        pointer.isEligibleForClick = false;
        pointer.SetPress(nullptr);
        pointer.rawPress = nullptr;
    }
    DeliverDrag(UIEvent::Drag, pointer);
}

void InputModule::DeliverDrag(UIEvent event, PointerData& pointer) {
    if (Deliver(pointer.dragTarget.Get(), event, pointer)) return;
    // Goes by index and reads the size each time, because a handler may add areas to the list.
    for (size_t i = 0; i < pointer.scrolled.size(); ++i) Deliver(pointer.scrolled[i].Get(), event, pointer);
}

// An object is dragged by one finger at a time, the last that has begun.
void InputModule::TakeDragFromOthers(const PointerData& pointer) {
    for (size_t i = MouseButtons; i < pointers.size(); ++i) {
        PointerData& other = pointers[i];
        if (&other == &pointer || !other.isDragging || other.dragTarget != pointer.dragTarget) continue;

        // This finger can't click any more, and without a drag target it can't drag again until
        // its next press. Its pressed object still gets PointerUp.
        other.isEligibleForClick = false;
        DeliverDrag(UIEvent::EndDrag, other);
        ForgetDrag(other);
    }
}

void InputModule::ForgetDrag(PointerData& pointer) {
    LetGo(pointer.dragTarget.Get(), pointer);
    for (const Ref<SceneObject>& area : pointer.scrolled) LetGo(area.Get(), pointer);
    pointer.isDragging = false;
    pointer.dragTarget = nullptr;
    pointer.scrolled.clear();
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
    // Counts equal entries from the root end. From icon, button, panel, canvas to label, panel,
    // canvas, two are shared: icon and button exit, label enters.
    size_t common = 0;
    while (common < std::min(hovered.size(), chain.size()) &&
        hovered[hovered.size() - 1 - common] == chain[chain.size() - 1 - common])
        ++common;

    for (size_t i = 0; i + common < hovered.size(); ++i) send(hovered[i].Get(), UIEvent::PointerExit);
    // Swapped between the two loops, so exit handlers still see the old Hovered() and enter
    // handlers the new one.
    std::swap(hovered, chain);
    for (size_t i = 0; i + common < hovered.size(); ++i) send(hovered[i].Get(), UIEvent::PointerEnter);
}

void InputModule::DropPresses(const SceneObject& object) {
    for (PointerData& pointer : pointers) {
        if (!pointer.Press() || !pointer.Press()->IsBelow(object)) continue;

        // The press itself stays in the record, so PointerUp still arrives on release, only
        // without a click.
        pointer.isEligibleForClick = false;
        LetGo(pointer.Press(), pointer);
    }
}

void InputModule::ForgetPointers() {
    // The other two mouse buttons hold copies of this list, and hovering them as well would repeat
    // the exits.
    Hover(pointers[0], nullptr, false);
    for (size_t i = MouseButtons; i < pointers.size(); ++i) Hover(pointers[i], nullptr, false);
    for (PointerData& pointer : pointers) {
        LetGo(pointer.Press(), pointer);
        ForgetDrag(pointer);
        // A finger that is still down loses its touchId and is ignored until it touches again. The
        // mouse's stored position returns to zero, so its next frame normally counts as movement
        // and finds the hovered object anew.
        pointer = PointerData(pointer.button);
    }
}

void InputModule::OnDisable() {
    ForgetPointers();
    auto* events = Owner().Get<EventSystem>();
    // Select would only log an error if a selection handler is what disables this module.
    if (events && !events->IsSelecting()) events->Select(nullptr);
}

}
