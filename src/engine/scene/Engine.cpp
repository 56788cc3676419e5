/*
 * Advances the game by one frame per call and delivers application-wide events. Work from other
 * threads enters through a locked queue, which Step empties before the fixed steps, hooks,
 * routines and drawing. Step and ShutDown both call DestroyDue after their hooks have run.
 */
#include "engine/scene/Engine.h"

#include "engine/audio/Mixer.h"
#include "engine/audio/SoundEvents.h"
#include "engine/base/Log.h"
#include "engine/effects/EffectRenderer.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/DebugLines.h"
#include "engine/render/FrameLog.h"
#include "engine/render/pipeline/CameraLoop.h"
#include "engine/render/TemporaryTextures.h"
#include "engine/scene/AsyncOperation.h"
#include "engine/scene/FrameLists.h"
#include "engine/scene/Scene.h"
#include "engine/timeline/Director.h"
#include "engine/ui/core/CanvasPass.h"
#include "engine/ui/events/EventSystem.h"

#include <cmath>
#include <mutex>

namespace engine {

bool Engine::hasQuit = false;
int Engine::exitCode = 0;

void Engine::Quit(int code) {
    // exchange returns the old flag, so Quit(3) followed by Quit(0) leaves the code at 3.
    if (!std::exchange(hasQuit, true)) exitCode = code;
}

static auto& Posted() {
    struct State {
        std::mutex lock;
        std::vector<std::function<void()>> waiting, running;
    };
    static auto& state = *new State;
    return state;
}

void Engine::Post(std::function<void()> work) {
    std::lock_guard guard(Posted().lock);
    Posted().waiting.push_back(std::move(work));
}

static void RunPosted() {
    auto& posted = Posted();
    {
        // The lock covers only the swap. Work can therefore call Post without a deadlock, and what
        // it posts waits for the next frame.
        std::lock_guard guard(posted.lock);
        std::swap(posted.waiting, posted.running);
    }

    for (auto& work : posted.running) log::Guard("work for the main thread", work);
    posted.running.clear();
}

// During a fixed step, deltaTime is the step's length. The step is rounded to microseconds, so that 0.02f gives exactly
// 50 steps per second without drift.
static void RunFixedSteps() {
    float frameTime = theClock.deltaTime;
    while (true) {
        // Read anew in each pass, since a hook may change the step length. For 0.02f, 19999.9996
        // microseconds become 20000.
        double step = std::round(theClock.fixedDeltaTime * 1e6) / 1e6;
        // A step of zero would loop forever. From fixedTime 0 to time 0.05, steps of 0.02 stop at
        // 0.04 and the rest is left for later frames. The 1e-6 absorbs rounding errors in the
        // sums.
        if (step <= 0 || theClock.fixedTime + step > theClock.time + 1e-6) break;

        theClock.fixedTime += step;
        theClock.deltaTime = theClock.fixedDeltaTime;
        FrameLists::Call(Component::FixedUpdateHook);
        Physics::StepTriggers();
        Routines::Step(RoutinePhase::FixedStep);
    }
    theClock.deltaTime = frameTime;
}

void Engine::Step(double seconds) {
    theClock.Advance(seconds);
    theInput.BeginFrame();
    theDebugLines.lines.clear();

    RunPosted();
    AsyncOperation::StepAll();
    RunFixedSteps();

    EventSystem::Process();
    // Must precede the hook walks, which skip components that have not started.
    FrameLists::CallStart();
    FrameLists::Call(Component::UpdateHook);
    Routines::Step(RoutinePhase::Update);
    Director::StepAll();
    FrameLists::CallStart(); // what was made in the meantime is also posed and placed in this frame
    FrameLists::Call(Component::AnimateHook);
    FrameLists::CallStart();
    FrameLists::Call(Component::LateUpdateHook);
    EffectRenderer::StepAll();
    theMixer.Step(seconds);

    CanvasPass::Run();
    CameraLoop::DrawCameras();
    theFrameDraws.Clear();
    TemporaryTextures::Trim();
    FrameLists::Call(Component::GuiHook);
    Routines::Step(RoutinePhase::FrameEnd);

    DestroyDue();
}

void Engine::SendMessage(std::string object, std::string method, std::string text) {
    Post([=] {
        SceneObject* receiver = Scenes::FindActiveObject(object);
        if (receiver)
            for (Component* component : std::vector(receiver->Components()))
                if (component->OnMessage(method, text)) return;
        log::Warning("no component handled the message " + method + " to '" + object + "'");
    });
}

template<class Hook, class... Args> static void NotifyAll(Hook hook, Args... args) {
    // Collected first, because hooks may change the hierarchy and Each forbids that. A component
    // destroyed by an earlier hook reads as null and is skipped.
    std::vector<Ref<Component>> all;
    Scenes::Each<Component>([&](Component& component) { all.push_back(&component); });
    for (auto& component : all)
        if (component) CallHook(*component, hook, args...);
}

void Engine::SetPaused(bool isPaused) { NotifyAll(&Component::OnApplicationPause, isPaused); }

// The quit hooks run before any scene is emptied. exitCode is not reset, so it can still be read
// afterwards.
void Engine::ShutDown() {
    NotifyAll(&Component::OnApplicationQuit);
    Scenes::EndAll();
    SoundEvents::EndAll();
    DestroyDue();

    // For the next game in the process. A finger that was down would take its first taps.
    hasQuit = false;
    theInput = {};
}

}
