/*
 * Steps a single tween from the component's own update. Restart backs up the object and shows the
 * first value, Update adds up the time, and Show turns the time after the delay into a value and
 * ends the tween. `elapsed` includes the delay, so a jump to a time has to add it.
 */
#include "ui/tween/TweenAnimation.h"

#include "engine/scene/Clock.h"

#include <cmath>

namespace morvane {

REGISTER(TweenAnimation)

void TweenAnimation::CreateTween() { animated.BackUp(GetTarget()); }

void TweenAnimation::Start() {
    if (autoPlay && state == State::New) Restart();
}

void TweenAnimation::OnPooled() {
    animated.Forget(); // the whole instance is put back
    DropOutside(*this, completed);
}

// It plays in the next update, before which the new user places the object.
void TweenAnimation::OnReuse() {
    Rewind();
    isReused = true;
}

void TweenAnimation::Play() {
    if (state == State::New) Restart();
    else if (state == State::Paused) state = State::Playing;
}

void TweenAnimation::Restart() {
    CreateTween();
    // This comes before Apply, since GetTarget tells from `elapsed` whether the tween still waits.
    elapsed = 0;
    state = State::Playing;
    animated.Apply(GetTarget(), from);
}

void TweenAnimation::Rewind() {
    // Recover needs the effect that Forget drops.
    animated.Recover();
    animated.Forget();
    state = State::New;
}

void TweenAnimation::Goto(float seconds) {
    CreateTween();
    const float played = std::max(seconds, 0.0f);
    elapsed = double{played} + (delay > 0 ? delay : 0);
    // This is set before Show, which changes it to completed if the time is at or past the end.
    // The event is not raised then.
    state = State::Paused;
    Show(played);
}

float TweenAnimation::FullDuration() const { return duration * static_cast<float>(std::max(loops, 1)); }

void TweenAnimation::Update() {
    if (std::exchange(isReused, false)) Start();
    if (state != State::Playing) return;

    elapsed += isUnscaled ? theClock.unscaledDeltaTime : theClock.deltaTime;
    const double played = delay > 0 ? elapsed - delay : elapsed;
    if (played < 0) return;

    if (Show(played)) completed.Raise();
}

bool TweenAnimation::Show(double played) {
    // A tween without duration completes in its first update.
    const int lastLoop = std::max(loops, 1);
    const bool isOver = !(duration > 0) || (loops != 0 && played >= double{duration} * lastLoop);
    const double cycles = isOver ? lastLoop : played / duration;
    const double loop = isOver ? lastLoop - 1 : std::floor(cycles);
    // Example: with duration 2, two loops and pingpong, 2.5 seconds give 1.25 cycles, loop 1 and
    // phase 0.75. At the end, 2 cycles in loop 1 give phase 0, which is `from`, as GetTarget says.
    const auto phase = static_cast<float>(pingpong && std::fmod(loop, 2) == 1 ? 1 - (cycles - loop) : cycles - loop);

    if (isOver) state = State::Completed;
    animated.Apply(GetTarget(), from.Toward(to, VeskTweenUtil::runEquation(transition, equation, phase, 0, 1, 1)));
    if (isOver) animated.Keep();
    return isOver;
}

}
