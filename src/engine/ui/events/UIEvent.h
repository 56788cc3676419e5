#pragma once

#include "engine/base/Ref.h"
#include "engine/math/Vector.h"

#include <vector>

namespace engine {

class Camera;
class SceneObject;

// What can happen to an object of the interface.
enum class UIEvent : int {
    PointerEnter, // also for all above it, up to what the pointer was on already
    PointerExit,
    PointerDown,
    PointerUp, // of what was pressed, wherever the pointer is by then
    PointerClick,
    InitializePotentialDrag, // pressed, and ready to be dragged
    BeginDrag,
    Drag,
    EndDrag,
    Drop, // something else was released on it
    Scroll,
    UpdateSelected, // in every frame while it is the selected object
    Select,
    Deselect,
    Move, // by keys, as all below
    Submit,
    Cancel,
};
constexpr int UIEventCount = static_cast<int>(UIEvent::Cancel) + 1;

struct PointerData;
struct MoveData;

// What an event tells those who receive it.
struct EventData {
    bool isUsed = false; // a receiver has made use of the keys: nobody else should

    virtual ~EventData() = default;
    virtual PointerData* AsPointer() { return nullptr; }
    virtual MoveData* AsMove() { return nullptr; }
};

enum class PointerButton : int { Left, Right, Middle };

// What lies under a pointer.
struct PointerHit {
    Ref<SceneObject> object;
    Ref<Camera> camera; // that sees it; null for an overlay
    float distance = 0;
    Vector3 worldPosition;
};

// One button of the mouse, or a finger in place of its left one, and what it has to do with now. Places are pixels from
// the lower left corner of the screen.
struct PointerData : EventData {
    PointerButton button;
    Vector2 position, delta, pressPosition;
    Vector2 scrollDelta; // in steps of the wheel
    PointerHit hit, pressHit;
    bool isEligibleForClick = false;
    bool usesDragThreshold = true; // to be cleared by who wants to be dragged from the first pixel on
    bool isDragging = false;
    int clickCount = 0;
    double clickTime = 0;        // of the last press
    Ref<SceneObject> rawPress;   // what lay under the pointer when it was pressed;
    Ref<SceneObject> dragTarget; // what is, or would be, dragged

    // What has taken the press, or is to be clicked. Setting another one makes it the last one.
    SceneObject* Press() const { return press.Get(); }
    SceneObject* LastPress() const { return lastPress.Get(); }
    void SetPress(SceneObject* object) {
        if (press == object) return;
        lastPress = press;
        press = object;
    }
    // The object it has entered, without those above it.
    SceneObject* Hovered() const { return hovered.empty() ? nullptr : hovered.front().Get(); }
    std::vector<Ref<SceneObject>> hovered; // that object and all above it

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
