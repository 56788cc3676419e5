#pragma once

#include "engine/scene/Component.h"

namespace engine {

// Who overrides which frame hook: a frame calls just these, in the order they were enabled.
class FrameLists {
public:
    static void Add(Component& component); // a component that begins to run
    static void CallStart();
    static void Call(Component::Hook hook); // one of Component::FrameHooks

private:
    template<void (Component::*Method)()> static void Walk(Component::Hook hook);
};

void LogHookFailure(const Component& component, const char* what);

// Calls a hook; an exception that leaves it is logged and ends with it.
template<class Hook, class... Args> void CallHook(Component& component, Hook hook, Args&&... args) {
    try {
        (component.*hook)(std::forward<Args>(args)...);
    } catch (const std::exception& error) { LogHookFailure(component, error.what()); }
}

}
