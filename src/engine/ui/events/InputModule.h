#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/events/UIEvent.h"

namespace engine {

class EventSystem;

// Turns mouse, touch and key input into UI events. Put it on the same object as the EventSystem.
//
// Each frame, the selected object first gets UpdateSelected and the key events. Then each touch and each mouse button
// gets its press or release, exit and enter, and drag events. A release sends the last Drag, PointerUp, then
// PointerClick or Drop, then EndDrag. A touch that the system cancels neither clicks nor drops.
class InputModule : public Component {
    TYPE(InputModule, Component)
public:
    std::string horizontalAxis = "Horizontal", verticalAxis = "Vertical";
    std::string submitButton = "Submit", cancelButton = "Cancel";
    float inputActionsPerSecond = 10; // the repeat rate of Move events while a key is held

    virtual void Process(EventSystem& events);

    const PointerData& Pointer(PointerButton button) const { return pointers[static_cast<size_t>(button)]; }
    void DropPresses(const SceneObject& object); // see EventSystem
    void ForgetPointers();     // exits hovered objects, and ends presses and drags without their events
    void OnDisable() override; // forgets the pointers and the selection

protected:
    // Sends an event to an object, and returns false if the object does not receive it. Override it to intercept
    // events. PointerDown, Scroll, and the enter and exit events of a moving pointer bypass it.
    virtual bool Deliver(SceneObject* target, UIEvent event, EventData& data);

private:
    void ProcessKeys(EventSystem& events);
    [[nodiscard]] bool ReadMove(MoveData& move);
    void ProcessTouches(EventSystem& events);
    void ProcessMouse(EventSystem& events);
    PointerData* FindTouch(int finger);
    void Press(PointerData& pointer, EventSystem& events);
    void Release(PointerData& pointer, const EventSystem& events, bool isCanceled);
    void Drag(PointerData& pointer, const EventSystem& events);
    void DeliverDrag(UIEvent event, PointerData& pointer);
    void TakeDragFromOthers(const PointerData& pointer);
    void ForgetDrag(PointerData& pointer);
    void Hover(PointerData& pointer, SceneObject* target, bool canBeIntercepted);

    static constexpr int MouseButtons = 3;

    // One for each mouse button, then those of touches, which are used again.
    std::vector<PointerData> pointers{
        PointerData(PointerButton::Left), PointerData(PointerButton::Right), PointerData(PointerButton::Middle)};
    std::vector<Ref<SceneObject>> chain; // scratch buffer for Hover
    double nextAction = 0;

    FIELDS(horizontalAxis, verticalAxis, submitButton, cancelButton, inputActionsPerSecond)
};

}
