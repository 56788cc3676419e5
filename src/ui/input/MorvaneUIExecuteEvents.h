#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"
#include "engine/ui/events/UIEventReceiver.h"

namespace morvane {

// Delivers UI events like the engine does, except that the game's scripts can withhold each delivery.
class MorvaneUIExecuteEvents {
public:
    MorvaneUIExecuteEvents() = delete;

    // Returns true to skip this handler. It stays installed until it is replaced or its owner is destroyed.
    using OnEventExcudeCallback = Callback<UIEventReceiver&, EventData&>;
    static OnEventExcudeCallback OnEventExcude;

    // Returns true if the target has a handler for the event, even if all were skipped.
    static bool Execute(SceneObject* target, UIEvent event, EventData& data);
    // Executes on `root` or its nearest ancestor with a handler, and returns that object or null.
    static SceneObject* ExecuteHierarchy(SceneObject* root, UIEvent event, EventData& data);

    static SceneObject* GetEventHandler(SceneObject* root, UIEvent event) { return FindEventReceiver(root, event); }
    static bool CanHandleEvent(const SceneObject* go, UIEvent event) { return ReceivesEvent(go, event); }
    static bool ShouldSendToComponent(const Component& component, UIEvent event);
    static void GetEventList(const SceneObject* go, UIEvent event, std::vector<UIEventReceiver*>& results); // appends
    static void GetEventChain(const SceneObject* root, std::vector<Transform*>& eventChain); // root, then ancestors

    // Returns the data as a PointerData or MoveData. Throws std::invalid_argument if it is something else.
    template<class T> static T& ValidateEventData(EventData& data) {
        if (T* wanted = dynamic_cast<T*>(&data)) return *wanted;
        T expected;
        ThrowInvalidType(data, expected);
    }

private:
    [[noreturn]] static void ThrowInvalidType(EventData& given, EventData& expected);
};

}
