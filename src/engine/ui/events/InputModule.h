#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/events/UIEvent.h"
#include "engine/ui/events/UIRaycast.h"

namespace engine {

class EventSystem;

// Turns mouse, touches and keys into events. It stands on the object of the event system.
//
// In a frame, the selected object hears first: that it still is, then of the keys. Then each button of the mouse, of
// which the left one is also the first finger: it is pressed or released; the pointer leaves and enters; it drags. A
// release is up, click or drop, end of the drag, in this order.
class InputModule : public Component {
    TYPE(InputModule, Component)
public:
    std::string horizontalAxis = "Horizontal", verticalAxis = "Vertical";
    std::string submitButton = "Submit", cancelButton = "Cancel";
    float inputActionsPerSecond = 10; // how often a key that is held moves on

    virtual void Process(EventSystem& events);

    const PointerData& Pointer(PointerButton button) const { return pointers[static_cast<size_t>(button)]; }
    void OnDisable() override; // whatever was entered or pressed is left

protected:
    // Sends an event to an object; false if that one does not receive it. All events that others may want to intercept
    // come through here. Down, scroll, and what a moving pointer enters and leaves are not among them.
    virtual bool Deliver(SceneObject* target, UIEvent event, EventData& data);

private:
    void ProcessKeys(EventSystem& events);
    bool ReadMove(MoveData& move);
    void ProcessPointers(EventSystem& events);
    void Press(PointerData& pointer, EventSystem& events);
    void Release(PointerData& pointer);
    void Drag(PointerData& pointer, float threshold);
    void Hover(PointerData& pointer, SceneObject* target, bool canBeIntercepted);

    std::array<PointerData, 3> pointers{
        PointerData(PointerButton::Left), PointerData(PointerButton::Right), PointerData(PointerButton::Middle)};
    std::vector<UIHit> hits;
    std::vector<Ref<SceneObject>> chain; // kept for its memory
    double nextAction = 0;

    FIELDS(horizontalAxis, verticalAxis, submitButton, cancelButton, inputActionsPerSecond)
};

}
