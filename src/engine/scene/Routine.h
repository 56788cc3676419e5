#pragma once

#include "engine/base/Ref.h"
#include "engine/scene/Clock.h"

#include <coroutine>
#include <utility>

namespace engine {

class Wait;
struct EndOf;

enum class RoutinePhase { Update, FixedStep, FrameEnd };

// A function that runs over many frames. It is started on a component, and parameters are taken by value:
//
//     Routine Boss::Attack(int times) {            // RoutineRef run = StartRoutine(Attack(3));
//         while (times--) {
//             co_await Seconds(0.5);               // or NextFrame, EndOfFrame, FixedStep, Until, EndOf(run) ...
//             co_await Charge(target);             // another routine, as a part of this one
//         }
//     }
//
// `co_await` stands alone or right after `=`, with its arguments named before it: the compiler gets the lifetime of
// temporaries wrong otherwise.
class [[nodiscard]] Routine {
public:
    // Lives in the coroutine's frame. The outermost routine of a chain of calls, the root, keeps the state of the
    // chain.
    struct promise_type : Tracked {
        promise_type* root = this;
        promise_type* caller = nullptr; // the routine that awaits this one
        promise_type* current = this;   // of a root: the innermost call, to be resumed next
        Wait* wait = nullptr;           // of a root: what `current` waits for
        EndOf* waiting = nullptr;       // of a root: who waits for its end
        bool isRunning = false, isStopped = false;

        Routine get_return_object() { return Routine(this); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { // ends the whole chain and leaves through Step
            root->current = nullptr;
            root->isRunning = false;
            throw;
        }

        auto Handle() { return std::coroutine_handle<promise_type>::from_promise(*this); }
        // Of a root: goes on if its wait is over; false once it has ended.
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

    // co_await Other(): runs Other to its end, as a part of the caller.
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

// A started routine; null once it has ended or was stopped.
using RoutineRef = Ref<Routine::promise_type>;
void StopRoutine(const RoutineRef& routine);

// Whatever a routine can wait for. It is asked once per frame, and lives in the waiting routine's frame.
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
struct Seconds : Wait { // scaled
    explicit Seconds(double seconds) : end(theClock.time + seconds) {}
    bool IsDone() override { return theClock.time >= end; }
    double end;
};
struct RealSeconds : Wait { // whatever the time scale
    explicit RealSeconds(double seconds) : end(theClock.unscaledTime + seconds) {}
    bool IsDone() override { return theClock.unscaledTime >= end; }
    double end;
};
template<class Condition> struct Until : Wait {
    explicit Until(Condition condition) : condition(std::move(condition)) {}
    bool IsDone() override { return condition(); }
    Condition condition;
};
// Another started routine has come to its end. If that one is stopped, this wait is never over.
struct EndOf : Wait {
    explicit EndOf(const RoutineRef& routine);
    ~EndOf() override;
    bool IsDone() override { return hasEnded; }

    RoutineRef routine;
    EndOf* next = nullptr; // who else waits for it
    bool hasEnded;
};

class Component;

// All routines now running, stepped in the order they were started.
class Routines {
public:
    static RoutineRef Start(Component& host, Routine routine);
    static void Step(RoutinePhase phase);
    static void StopAllOf(const Component& host);
};

}
