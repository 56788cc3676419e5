/*
 * Moves enabled directors through their timelines, once a frame. StepAll calls Step, which
 * advances the time and hands it to a TimelineRun, the owner of the clips' behaviours. The run is
 * begun when first needed, by Play or Evaluate, and lasts through pauses until it is ended. Hooks
 * and event handlers may call back into the director, so its state is set before they run and
 * tested again afterwards.
 */
#include "engine/timeline/Director.h"

#include "engine/base/Assign.h"
#include "engine/base/ForEachCopy.h"
#include "engine/base/Log.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/TimelineRun.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

REGISTER(Director)

static std::vector<Ref<Director>>& EnabledDirectors() {
    // Never freed, so the list still exists while static objects are destroyed at exit.
    static auto& directors = *new std::vector<Ref<Director>>;
    return directors;
}

Director::~Director() { delete run; }

void Director::OnEnable() {
    EnabledDirectors().push_back(this);
    isAutoPlayDue = playOnAwake;
}

void Director::OnDisable() {
    std::erase(EnabledDirectors(), Ref<Director>(this));
    Stop();
}

void Director::OnDestroy() {
    EndRun(); // Evaluate starts a run even while the director is disabled
    for (const auto& track : tracks) log::Guard(track->Type().name, [&] { track->OnDestroy(); });
}

const Timeline::Tracks& Director::Tracks() {
    if (!tracks.empty() || !timeline) return tracks;

    tracks = timeline->CopyTracks();
    for (const auto& track : tracks) ResetBinding(*track);
    return tracks;
}

void Director::ResetBinding(TimelineTrack& track) const {
    track.binding = nullptr;
    // If several bindings name the track, the last one wins; if none does, the track stays
    // unbound.
    for (const Binding& binding : bindings)
        if (track.name == binding.track) track.binding = binding.target;
}

// ---- Commands

void Director::BeginRun() {
    if (run) return;
    run = Create<TimelineRun>();
    run->Begin(*this, Tracks());
}

void Director::EndRun() {
    // Cleared before any hook runs, so a Stop from within End finds no run to end twice.
    TimelineRun* ended = std::exchange(run, nullptr);
    if (!ended) return;

    FreeLater(ended);
    ended->End();
}

void Director::Play() {
    if (IsPlaying() || !IsActiveAndEnabled()) return;
    state = State::Playing;
    isAutoPlayDue = false;
    isFirstStep = true;

    BeginRun();
    if (IsPlaying()) played.Raise(*this);
}

void Director::Restart() {
    // Play does nothing while the state is Playing.
    state = State::Stopped;
    time = 0;
    EndRun();
    Play();
}

void Director::Pause() {
    if (IsPlaying()) state = State::Paused;
}

void Director::Stop() {
    const bool wasStarted = Assign(state, State::Stopped);
    isAutoPlayDue = false;
    time = 0;

    EndRun();
    // A run that only Evaluate began ends without the event.
    if (wasStarted) stopped.Raise(*this);
}

// NaN fails the comparison and gives 0.
void Director::SetTime(double seconds) { time = seconds > 0 ? std::min(seconds, Duration()) : 0; }

void Director::Evaluate() {
    BeginRun();
    if (run) run->Evaluate(time, wrapMode == TimelineWrap::Hold && time >= Duration());
}

// ---- The frame

void Director::StepAll() {
    ForEachCopy(EnabledDirectors(), [](const Ref<Director>& director) {
        if (director) log::Guard("a director", [&] { director->Step(); });
    });
}

void Director::Step() {
    if (isAutoPlayDue) Play();
    if (state == State::Paused && run) run->Hold();
    if (!IsPlaying()) return;

    const double step = useUnscaledTime ? theClock.unscaledDeltaTime : theClock.deltaTime;
    // The first step shows the current time without advancing. `reached` is not clamped, so a loop
    // keeps its overshoot: with duration 2, time 1.9 and step 0.3, it evaluates 2, then fmod(2.2,
    // 2) = 0.2.
    const double reached = std::exchange(isFirstStep, false) ? time : time + step, duration = Duration();
    const Ref<TimelineRun> current = run;
    SetTime(reached);
    Evaluate();

    // A hook may have stopped, restarted, paused or moved the director.
    if (!current || !IsPlaying() || time < duration) return;
    if (wrapMode == TimelineWrap::Loop && duration > 0) {
        time = std::fmod(reached, duration);
        run->Wrap();
        Evaluate();
    } else if (wrapMode == TimelineWrap::None) Stop();
}

}
