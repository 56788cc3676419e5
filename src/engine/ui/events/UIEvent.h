#pragma once

#include "engine/base/Ref.h"
#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {

class Camera;

// The events that a UI object can receive.
enum class UIEvent : int {
    PointerEnter, // also sent to the ancestors that were not hovered yet
    PointerExit,
    PointerDown,
    PointerUp, // sent to the pressed object, wherever the pointer is now
    PointerClick,
    InitializePotentialDrag, // sent on a press to the object that would be dragged
    BeginDrag,
    Drag,
    EndDrag,
    Drop, // a dragged object was released over this one
    Scroll,
    UpdateSelected, // sent to the selected object every frame
    Select,
    Deselect,
    Move, // Move, Submit and Cancel come from keys
    Submit,
    Cancel,
};
constexpr int UIEventCount = static_cast<int>(UIEvent::Cancel) + 1;

struct PointerData;
struct MoveData;

// Base of the data that is passed to event handlers.
struct EventData {
    bool isUsed = false; // set by a handler to consume this frame's keys

    virtual ~EventData() = default;
    virtual PointerData* AsPointer() { return nullptr; }
    virtual MoveData* AsMove() { return nullptr; }
};

enum class PointerButton : int { Left, Right, Middle };

// What a pointer's raycast hit.
struct PointerHit {
    Ref<SceneObject> object;
    Ref<Camera> camera; // null for an overlay canvas
    float distance = 0;
    Vector3 worldPosition;
};

// The state of one mouse button or one touch. Positions are in pixels from the lower left corner of the screen.
struct PointerData : EventData {
    static constexpr int NoTouch = -1;

    PointerButton button;  // a touch acts as the left one
    int touchId = NoTouch; // the finger's id
    Vector2 position, delta, pressPosition;
    Vector2 scrollDelta; // in wheel steps
    PointerHit hit, pressHit;
    bool isEligibleForClick = false;
    bool usesDragThreshold = true; // clear it to start dragging at the first pixel
    bool isDragging = false;
    int clickCount = 0;
    double clickTime = 0;        // when the last press happened
    Ref<SceneObject> rawPress;   // the object under the pointer at the press
    Ref<SceneObject> dragTarget; // the object that is or would be dragged
    // What scrolls with this drag, perhaps only because the drag target relays it. It gets the rest of the drag itself
    // if the target disappears, like a list entry that returns to its pool.
    std::vector<Ref<SceneObject>> scrolled;

    // Press is the object that handled the press or will get the click. SetPress moves the previous one to LastPress.
    SceneObject* Press() const { return press.Get(); }
    SceneObject* LastPress() const { return lastPress.Get(); }
    void SetPress(SceneObject* object) {
        if (press == object) return;
        lastPress = press;
        press = object;
    }
    // Returns the innermost hovered object.
    SceneObject* Hovered() const { return hovered.empty() ? nullptr : hovered.front().Get(); }
    std::vector<Ref<SceneObject>> hovered; // the innermost hovered object, then its ancestors

    explicit PointerData(PointerButton button = PointerButton::Left) : button(button) {}
    bool IsMoving() const { return SquaredLength(delta) > 0; }
    bool IsScrolling() const { return SquaredLength(scrollDelta) > 0; }
    PointerData* AsPointer() override { return this; }

private:
    Ref<SceneObject> press, lastPress;
};

enum class MoveDirection : int { Left, Up, Right, Down, None };

struct MoveData : EventData {
    Vector2 moveVector;
    MoveDirection direction = MoveDirection::None;

    MoveData* AsMove() override { return this; }
};

}
