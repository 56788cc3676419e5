#pragma once

#include "engine/base/Event.h"
#include "engine/ui/events/UIEventReceiver.h"
#include "ui/panel/UIParams.h"

namespace morvane {

// Tells the game's code what the player does to a widget:
//
//     EventTriggerListener::Get(image)->onClick.Add(this, [this](SceneObject* object, const UIRuntimeParamArgvs&)
//     {...});
class EventTriggerListener : public UIEventReceiver {
    TYPE(EventTriggerListener, UIEventReceiver)
public:
    // With the widget, or what its author names in its place, and with its parameters.
    using VoidDelegate = Event<SceneObject*, const UIRuntimeParamArgvs&>;
    using VoidEventDelegate = Event<SceneObject*, EventData&, const UIRuntimeParamArgvs&>;

    UIParamArgv paramArgvs;         // as authored,
    UIRuntimeParamArgvs param;      // and as they are now
    VoidEventDelegate onClickEvent; // comes first
    VoidDelegate onClick;

    // That of an object, which is given one if it has none. None for no object.
    static EventTriggerListener* Get(SceneObject* go);
    static EventTriggerListener* Get(const Component* go) { return go ? Get(&go->Owner()) : nullptr; }

    void CheckParam() { param.FillParam(paramArgvs); } // puts the authored ones into free places again
    SceneObject* GetTriggerObject() const;
    static bool CanFire(const Vector2& Delta); // a finger that has moved so far can still click

    void Awake() override { CheckParam(); }
    void OnPointerClick(PointerData& pointer) override;

private:
    FIELDS(paramArgvs)
};

}
