#include "engine/scene/FrameLists.h"

#include "engine/base/Log.h"

namespace engine {

static auto& Lists() {
    struct State {
        std::vector<Ref<Component>> starting, fixedUpdate, update, animate, lateUpdate, gui;
    };
    static auto& state = *new State;
    return state;
}

static std::vector<Ref<Component>>& ListOf(Component::Hook hook) {
    switch (hook) {
    case Component::FixedUpdateHook: return Lists().fixedUpdate;
    case Component::UpdateHook: return Lists().update;
    case Component::AnimateHook: return Lists().animate;
    case Component::LateUpdateHook: return Lists().lateUpdate;
    default: return Lists().gui;
    }
}

void FrameLists::Add(Component& component) {
    for (auto hook : {Component::FixedUpdateHook, Component::UpdateHook, Component::AnimateHook,
             Component::LateUpdateHook, Component::GuiHook})
        if (component.Has(hook) && !(component.listed & hook)) {
            component.listed |= hook;
            ListOf(hook).push_back(&component);
        }
    if (!component.isStarted) Lists().starting.push_back(&component);
}

void FrameLists::CallStart() {
    auto& starting = Lists().starting;
    for (size_t i = 0; i < starting.size(); ++i) { // one that is enabled meanwhile starts in the same pass
        Component* component = starting[i].Get();
        if (!component || !component->isRunning || component->isStarted) continue;
        component->isStarted = true;
        if (component->Has(Component::StartHook)) CallHook(*component, &Component::Start);
    }
    starting.clear();
}

// A failing hook is logged, and the walk goes on behind it.
template<void (Component::*Method)()> void FrameLists::Walk(std::vector<Ref<Component>>& list, Component::Hook hook) {
    size_t i = 0, kept = 0, count = list.size(); // those listed from now on wait for the next frame
    while (i < count) {
        Component* component = nullptr;
        try {
            while (i < count) {
                component = list[i].Get();
                if (component && component->isRunning) {
                    if (kept != i) list[kept] = list[i];
                    ++i, ++kept;
                    if (component->isStarted) (component->*Method)();
                } else {
                    if (component) component->listed &= ~hook; // enabling lists it again
                    ++i;
                }
            }
        } catch (const std::exception& error) { LogHookFailure(*component, error.what()); }
    }
    if (kept != count)
        list.erase(list.begin() + static_cast<ptrdiff_t>(kept), list.begin() + static_cast<ptrdiff_t>(count));
}

void FrameLists::Call(Component::Hook hook) {
    switch (hook) {
    case Component::FixedUpdateHook: return Walk<&Component::FixedUpdate>(ListOf(hook), hook);
    case Component::UpdateHook: return Walk<&Component::Update>(ListOf(hook), hook);
    case Component::AnimateHook: return Walk<&Component::Animate>(ListOf(hook), hook);
    case Component::LateUpdateHook: return Walk<&Component::LateUpdate>(ListOf(hook), hook);
    default: return Walk<&Component::OnGUI>(ListOf(hook), hook);
    }
}

void LogHookFailure(const Component& component, const char* what) {
    log::Error(component.Name() + " (" + component.Type().name + "): " + what);
}

}
