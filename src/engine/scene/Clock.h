#pragma once

#include <functional>

namespace engine {

// Game time. It advances only in Engine::Step, so the caller of Step decides how fast time runs.
struct Clock {
    double time = 0;         // scaled seconds since start-up
    double unscaledTime = 0; // seconds since start-up, ignoring timeScale
    float deltaTime = 0;     // the length of this frame, or of the step during a fixed step
    float unscaledDeltaTime = 0;
    float timeScale = 1; // takes effect in the next frame; 0 pauses
    float fixedDeltaTime = 0.02f;
    double fixedTime = 0;       // scaled seconds covered by the fixed steps so far
    int frameCount = 0;         // the first frame is 1
    int targetFrameRate = -1;   // a hint for the host's frame pacing; -1 means unlimited
    float captureDeltaTime = 0; // above 0: every frame lasts this long, whatever the step asks for

    // Wall-clock seconds, for time budgets only, never for logic. Tests can override the source by setting `wall`.
    std::function<double()> wall;
    double WallTime() const;

    void Advance(double seconds);
};
extern Clock theClock;

}
