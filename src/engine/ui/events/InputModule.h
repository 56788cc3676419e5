#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/events/UIEvent.h"
#include "engine/ui/events/UIRaycast.h"

namespace engine {

class EventSystem;

// Turns mouse, touch and key input into UI events. Put it on the same object as the EventSystem.
//
// Each frame, the selected object first gets UpdateSelected and the key events. Then each mouse button gets its press
// or release, exit and enter, and drag events; the first finger acts as the left button. A release sends PointerUp,
// then PointerClick or Drop, then EndDrag.
class InputModule : public Component {
    TYPE(InputModule, Component)
public:
    std::string horizontalAxis = "Horizontal", verticalAxis = "Vertical";
    std::string submitButton = "Submit", cancelButton = "Cancel";
    float inputActionsPerSecond = 10; // the repeat rate of Move events while a key is held

    virtual void Process(EventSystem& events);

    const PointerData& Pointer(PointerButton button) const { return pointers[static_cast<size_t>(button)]; }
    void OnDisable() override; // exits hovered objects, and forgets presses and the selection

protected:
    // Sends an event to an object, and returns false if the object does not receive it. Override it to intercept
    // events. PointerDown, Scroll, and the enter and exit events of a moving pointer bypass it.
    virtual bool Deliver(SceneObject* target, UIEvent event, EventData& data);

private:
    void ProcessKeys(EventSystem& events);
    [[nodiscard]] bool ReadMove(MoveData& move);
    void ProcessPointers(EventSystem& events);
    void Press(PointerData& pointer, EventSystem& events);
    void Release(PointerData& pointer);
    void Drag(PointerData& pointer, float threshold);
    void Hover(PointerData& pointer, SceneObject* target, bool canBeIntercepted);

    std::array<PointerData, 3> pointers{
        PointerData(PointerButton::Left), PointerData(PointerButton::Right), PointerData(PointerButton::Middle)};
    std::vector<UIHit> hits;
    std::vector<Ref<SceneObject>> chain; // scratch buffer for Hover
    double nextAction = 0;

    FIELDS(horizontalAxis, verticalAxis, submitButton, cancelButton, inputActionsPerSecond)
};

}
