#pragma once

#include "engine/scene/Component.h"

namespace engine {

// For each per-frame hook, the components that override it, in the order they were enabled.
class FrameLists {
public:
    static void Add(Component& component); // call when the component becomes active and enabled
    static void CallStart();
    static void Call(Component::Hook hook); // one of Component::FrameHooks

private:
    template<void (Component::*Method)()> static void Walk(Component::Hook hook);
};

void LogHookFailure(const Component& component, const char* what);

// Calls a hook. An exception from the hook is logged and not propagated.
template<class Hook, class... Args> void CallHook(Component& component, Hook hook, Args&&... args) {
    try {
        (component.*hook)(std::forward<Args>(args)...);
    } catch (const std::exception& error) { LogHookFailure(component, error.what()); }
}

}
