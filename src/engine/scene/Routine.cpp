/*
 * Runs coroutines over many frames. Start runs a routine up to its first wait, and Step later
 * polls that wait in its phase and resumes the innermost routine of the chain. Entries are emptied
 * at once when a routine ends, but erased only when no walk is in progress, so indices stay valid.
 */
#include "engine/scene/Routine.h"

#include "engine/base/Log.h"
#include "engine/scene/Component.h"

#include <vector>

namespace engine {

bool Routine::promise_type::Step(RoutinePhase phase) {
    // A routine that is already running is not entered again, and a wait for another phase is left
    // alone.
    if (isRunning || (wait && wait->phase != phase)) return true;

    isRunning = true; // also while it asks the wait, whose condition may stop this routine
    if (wait && !wait->IsDone()) {
        isRunning = false;
        return !isStopped;
    }

    // Cleared before resuming, because the wait lives in the routine's frame and the next co_await
    // sets a new one.
    wait = nullptr;
    while (current && !wait && !isStopped) { // until the innermost routine waits or the chain ends
        current->Handle().resume();
        // Awaiting another routine changes `current` without setting a wait, so the loop enters it
        // at once. When it is done, its caller continues in the same step.
        if (current->Handle().done()) current = current->caller;
    }
    isRunning = false;
    return current && !isStopped;
}

void Routine::Free() {
    if (!frame) return;
    // Cuts the waits off from the frame, so that their destructors do not touch its list. hasEnded
    // stays as it was.
    for (EndOf* waiter = frame->waiting; waiter; waiter = waiter->next) waiter->routine = nullptr;
    frame->Expire();
    std::exchange(frame, nullptr)->Handle().destroy();
}

// A null reference counts as a routine that has already ended, so the wait finishes at the first
// poll.
EndOf::EndOf(const RoutineRef& routine) : routine(routine), hasEnded(!routine) {
    if (!routine) return;
    next = routine->waiting;
    routine->waiting = this;
}

EndOf::~EndOf() {
    if (!routine) return;
    EndOf** link = &routine->waiting;
    while (*link != this) link = &(*link)->next;
    *link = next;
}

// Never destroyed, because static components may stop their routines during program exit.
static auto& Running() {
    struct State {
        std::vector<std::pair<Routine, Ref<Component>>> entries;
        int walks = 0;
    };
    static auto& state = *new State;
    return state;
}

static void StepRoutine(size_t index, RoutinePhase phase) {
    auto* frame = Running().entries[index].first.Frame();
    if (!frame) return;

    // Stays false if Step throws, so the routine is freed and its waits finish, as after a normal
    // end.
    bool goesOn = false;
    const Component* host = Running().entries[index].second.Get(); // stays in memory if the routine destroys it
    try {
        goesOn = frame->Step(phase);
    } catch (const std::exception& error) {
        log::Error("a routine of " + ClassName(host) + " ended with an exception: " + error.what());
    }
    if (goesOn) return;

    if (!frame->isStopped)
        for (EndOf* waiter = frame->waiting; waiter; waiter = waiter->next) waiter->hasEnded = true;
    Running().entries[index].first.Free();
}

RoutineRef Routines::Start(Component& host, Routine routine) {
    auto& running = Running();
    RoutineRef ref = routine.Frame();
    running.entries.emplace_back(std::move(routine), &host);
    // Keeps a nested Step from erasing entries while this one is running.
    ++running.walks;
    StepRoutine(running.entries.size() - 1, RoutinePhase::Update);
    --running.walks;
    return ref;
}

void Routines::Step(RoutinePhase phase) {
    auto& running = Running();
    ++running.walks;
    size_t count = running.entries.size(); // routines started during this step have already run
    for (size_t i = 0; i < count; ++i) StepRoutine(i, phase);
    if (--running.walks == 0) std::erase_if(running.entries, [](auto& entry) { return !entry.first.Frame(); });
}

static void StopEntry(Routine& routine) {
    // A coroutine must not be destroyed while it runs.
    if (routine.Frame()->isRunning) routine.Frame()->isStopped = true; // freed when it next suspends
    else routine.Free();
}

void StopRoutine(const RoutineRef& routine) {
    if (!routine) return;
    for (auto& [running, host] : Running().entries)
        if (running.Frame() == routine.Get()) return StopEntry(running);
}

void Routines::StopAllOf(const Component& host) {
    auto& entries = Running().entries;
    // By index, as destructors in a freed frame may start routines and grow the list.
    for (size_t i = 0; i < entries.size(); ++i)
        if (entries[i].first.Frame() && entries[i].second.Get() == &host) StopEntry(entries[i].first);
}

}
