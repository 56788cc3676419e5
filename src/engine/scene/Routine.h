#pragma once

#include "engine/base/Ref.h"
#include "engine/scene/Clock.h"

#include <coroutine>
#include <utility>

namespace engine {

class Wait;
struct EndOf;

enum class RoutinePhase { Update, FixedStep, FrameEnd };

// A coroutine that runs over many frames. Start it on a component, and take all parameters by value:
//
//     Routine Boss::Attack(int times) {            // RoutineRef run = StartRoutine(Attack(3));
//         while (times--) {
//             co_await Seconds(0.5);               // or NextFrame, EndOfFrame, FixedStep, Until, EndOf(run) ...
//             co_await Charge(target);             // runs another routine to its end
//         }
//     }
//
// Use `co_await` only as a statement or right after `=`, with its arguments in named variables. Otherwise g++ destroys
// temporaries at the wrong time.
class [[nodiscard]] Routine {
public:
    // Stored in the coroutine frame. The outermost routine of a call chain, the root, holds the state of the chain.
    struct promise_type : Tracked {
        promise_type* root = this;
        promise_type* caller = nullptr; // the routine that awaits this one
        promise_type* current = this;   // root only: the innermost routine, to be resumed next
        Wait* wait = nullptr;           // root only: what `current` waits for
        EndOf* waiting = nullptr;       // root only: list of the waits for this routine's end
        bool isRunning = false, isStopped = false;

        Routine get_return_object() { return Routine(this); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { // ends the whole chain; the exception propagates out of Step
            root->current = nullptr;
            root->isRunning = false;
            throw;
        }

        auto Handle() { return std::coroutine_handle<promise_type>::from_promise(*this); }
        // Root only: resumes the routine if its wait is over. Returns false once it has ended.
        bool Step(RoutinePhase phase);
    };

    Routine() = default;
    Routine(Routine&& other) noexcept : frame(std::exchange(other.frame, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(frame, other.frame);
        return *this;
    }
    ~Routine() { Free(); }
    void Free();
    promise_type* Frame() const { return frame; }

    // Supports `co_await Other()`, which runs Other to its end within the caller's chain.
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<promise_type> caller) {
        frame->caller = &caller.promise();
        frame->root = caller.promise().root;
        frame->root->current = frame;
    }
    void await_resume() const {}

private:
    explicit Routine(promise_type* frame) : frame(frame) {}
    promise_type* frame = nullptr;
};

// Refers to a started routine. Becomes null when the routine ends or is stopped.
using RoutineRef = Ref<Routine::promise_type>;
void StopRoutine(const RoutineRef& routine);

// Base of everything a routine can wait for. It is stored in the waiting routine's frame and polled in its phase.
class Wait {
public:
    explicit Wait(RoutinePhase phase = RoutinePhase::Update) : phase(phase) {}
    virtual ~Wait() = default;
    Wait(const Wait&) = delete;
    virtual bool IsDone() = 0;
    const RoutinePhase phase;

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<Routine::promise_type> routine) { routine.promise().root->wait = this; }
    void await_resume() const {}
};

struct NextFrame : Wait {
    bool IsDone() override { return theClock.frameCount != frame; }
    int frame = theClock.frameCount;
};
struct EndOfFrame : Wait {
    EndOfFrame() : Wait(RoutinePhase::FrameEnd) {}
    bool IsDone() override { return true; }
};
struct FixedStep : Wait {
    FixedStep() : Wait(RoutinePhase::FixedStep) {}
    bool IsDone() override { return true; }
};
struct Seconds : Wait { // scaled time
    explicit Seconds(double seconds) : end(theClock.time + seconds) {}
    bool IsDone() override { return theClock.time >= end; }
    double end;
};
struct RealSeconds : Wait { // unscaled time
    explicit RealSeconds(double seconds) : end(theClock.unscaledTime + seconds) {}
    bool IsDone() override { return theClock.unscaledTime >= end; }
    double end;
};
template<class Condition> struct Until : Wait {
    explicit Until(Condition condition) : condition(std::move(condition)) {}
    bool IsDone() override { return condition(); }
    Condition condition;
};
// Waits until another started routine ends. If that routine is stopped instead, the wait never finishes.
struct EndOf : Wait {
    explicit EndOf(const RoutineRef& routine);
    ~EndOf() override;
    bool IsDone() override { return hasEnded; }

    RoutineRef routine;
    EndOf* next = nullptr; // the next wait for the same routine
    bool hasEnded;
};

class Component;

// The running routines, stepped in the order they were started.
class Routines {
public:
    static RoutineRef Start(Component& host, Routine routine);
    static void Step(RoutinePhase phase);
    static void StopAllOf(const Component& host);
};

}
