#pragma once

#include "engine/base/Event.h"
#include "engine/ui/events/UIEventReceiver.h"
#include "ui/panel/UIParams.h"

namespace morvane {

// Raises events for the player's input on a widget:
//
//     EventTriggerListener::Get(image)->onClick.Add(this, &Shop::OnBuy);
class EventTriggerListener : public UIEventReceiver {
    TYPE(EventTriggerListener, UIEventReceiver)
public:
    // Listeners receive the trigger object (see GetTriggerObject) and the widget's parameters.
    using VoidDelegate = Event<SceneObject*, const UIRuntimeParamArgvs&>;
    using VoidEventDelegate = Event<SceneObject*, EventData&, const UIRuntimeParamArgvs&>;

    UIParamArgv paramArgvs;         // The authored parameters.
    UIRuntimeParamArgvs param;      // The current parameters, which code may change.
    VoidEventDelegate onClickEvent; // Raised before onClick.
    VoidDelegate onClick;

    // Returns the object's listener, adding one if it has none. Returns null for a null object.
    static EventTriggerListener* Get(SceneObject* go);
    static EventTriggerListener* Get(const Component* go) { return go ? Get(&go->Owner()) : nullptr; }

    void CheckParam() { param.FillParam(paramArgvs); } // Copies the authored parameters into the free slots.
    SceneObject* GetTriggerObject() const;     // Returns the authored agentTrigger, or else the widget's own object.
    static bool CanFire(const Vector2& Delta); // Returns whether a drag this short still counts as a click.

    void Awake() override { CheckParam(); }
    void OnPointerClick(PointerData& pointer) override;

private:
    FIELDS(paramArgvs)
};

}
