/*
 * Keeps one list of components per frame hook, so that a frame visits only those that override the
 * hook. Add enters a component in the lists and queues it for Start, CallStart empties that queue,
 * and Call walks one list while dropping stopped components. The `listed` bits tie these together:
 * they tell which lists still hold a component.
 */
#include "engine/scene/FrameLists.h"

#include "engine/base/Log.h"

#include <bit>

namespace engine {

static auto& Lists() {
    struct State {
        std::vector<Ref<Component>> starting;
        std::vector<Ref<Component>> hooked[std::bit_width<uint32_t>(Component::FrameHooks)]; // indexed by hook bit
    };
    static auto& state = *new State;
    return state;
}

void FrameLists::Add(Component& component) {
    const uint32_t hooks = component.Type().hooks & Component::FrameHooks & ~component.listed;
    // `rest &= rest - 1` clears the lowest set bit: 0b0110 gives index 1, then 0b0100 gives index
    // 2.
    for (uint32_t rest = hooks; rest; rest &= rest - 1) Lists().hooked[std::countr_zero(rest)].push_back(&component);
    // A component that is disabled and enabled again before the next walk keeps its bit and its
    // place, so it is not listed twice.
    component.listed |= hooks;
    if (!component.isStarted) Lists().starting.push_back(&component);
}

void FrameLists::CallStart() {
    auto& starting = Lists().starting;
    for (size_t i = 0; i < starting.size(); ++i) { // components enabled meanwhile start in the same pass
        Component* component = starting[i].Get();
        // Skips destroyed and disabled components, and duplicates from repeated enabling. A
        // disabled one is queued again by its next Add.
        if (!component || !component->isRunning || component->isStarted) continue;
        // Set before the call, so a Start that throws is not repeated.
        component->isStarted = true;
        if (component->Has(Component::StartHook)) CallHook(*component, &Component::Start);
    }
    starting.clear();
}

// Calls a hook and compacts its list. Components added during the walk wait for the next frame.
template<void (Component::*Method)()> void FrameLists::Walk(Component::Hook hook) {
    auto& list = Lists().hooked[std::countr_zero<uint32_t>(hook)];
    const size_t count = list.size();
    size_t kept = 0;
    // By index, because hooks may add components and reallocate the list. If B of A, B, C has
    // stopped and D is added meanwhile, count is 3 and kept is 2; erasing [2, 3) leaves A, C, D.
    for (size_t i = 0; i < count; ++i) {
        Component* component = list[i].Get();
        if (component && component->isRunning) {
            if (kept != i) list[kept] = list[i];
            ++kept;
            if (!component->isStarted) continue;
            try { // as CallHook, which compilers don't inline here: a frame would take a quarter longer
                (component->*Method)();
            } catch (const std::exception& error) { LogHookFailure(*component, error.what()); }
        } else if (component) {
            component->listed &= ~hook; // enabling it adds it again
        }
    }

    if (kept != count)
        list.erase(list.begin() + static_cast<ptrdiff_t>(kept), list.begin() + static_cast<ptrdiff_t>(count));
}

void FrameLists::Call(Component::Hook hook) {
    switch (hook) {
    case Component::FixedUpdateHook: return Walk<&Component::FixedUpdate>(hook);
    case Component::UpdateHook: return Walk<&Component::Update>(hook);
    case Component::AnimateHook: return Walk<&Component::Animate>(hook);
    case Component::LateUpdateHook: return Walk<&Component::LateUpdate>(hook);
    default: return Walk<&Component::OnGUI>(hook);
    }
}

void LogHookFailure(const Component& component, const char* what) {
    log::Error(component.Name() + " (" + component.Type().name + "): " + what);
}

}
