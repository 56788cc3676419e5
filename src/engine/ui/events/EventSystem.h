#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/events/UIEvent.h"

namespace engine {

// Leads input to the objects of the interface, by the input module on its own object, and knows which of them is
// selected: the one that keys and typed text go to. A scene that wants to be touched has one.
class EventSystem : public Component {
    TYPE(EventSystem, Component)
public:
    Ref<SceneObject> firstSelected;   // as long as the player has not chosen
    bool sendNavigationEvents = true; // move, submit and cancel
    float dragThreshold = 10;         // how many pixels a pointer may move without dragging what it has pressed

    static EventSystem* Current(); // the first one that is enabled; null if there is none
    static void Process();         // the step of a frame: before anything else is updated

    SceneObject* Selected() const; // null, too, while that object is inactive
    // Deselects the old one, then selects the new one, which may be none. Their receivers can't select others
    // meanwhile.
    void Select(SceneObject* object);
    bool IsSelecting() const { return isSelecting; }
    // Takes the selection from an object that can't have it any more.
    static void Deselect(const SceneObject& object);

    bool IsPointerOver() const;                   // the mouse is over something that takes pointers
    static bool IsTaken(const Vector2& position); // this pixel of the screen is

    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<SceneObject> selected;
    bool isSelecting = false, hasBegun = false;

    FIELDS(firstSelected, sendNavigationEvents, dragThreshold)
};

}
