#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/events/UIEvent.h"

namespace engine {

class InputModule;

// Routes input to UI objects through the InputModule on the same object, and tracks the selected object, which receives
// keys and typed text. A scene needs one for its UI to react to input.
class EventSystem : public Component {
    TYPE(EventSystem, Component)
public:
    Ref<SceneObject> firstSelected;   // selected in the first frame, unless something else already is
    bool sendNavigationEvents = true; // move, submit and cancel
    float dragThreshold = 10;         // pixels that a pressed pointer may move before a drag starts

    static EventSystem* Current(); // the first enabled event system, or null
    static void Process();         // runs once per frame, before Start and Update

    SceneObject* Selected() const; // null while the selected object is inactive
    // Sends Deselect to the old object and Select to the new one, which may be null. The handlers of these events
    // cannot change the selection.
    void Select(SceneObject* object);
    bool IsSelecting() const { return isSelecting; }
    // Clears the selection if `object` is selected.
    static void Deselect(const SceneObject& object);
    // The presses of this object and of those below it no longer show, and end without a click. Pools call it for a
    // widget that another user may get.
    static void DropPresses(const SceneObject& object);

    bool IsPointerOver() const;                   // true if the mouse is over a raycast target
    static bool IsTaken(const Vector2& position); // true if a raycast target covers this screen position

    void OnEnable() override;
    void OnDisable() override;

private:
    InputModule* ActiveModule() const; // the first enabled one, or null

    Ref<SceneObject> selected;
    bool isSelecting = false, hasBegun = false;

    FIELDS(firstSelected, sendNavigationEvents, dragThreshold)
};

}
