#pragma once

#include <functional>

namespace engine {

// Time as the game sees it. It only moves when the engine steps, so whoever steps decides how fast time runs.
struct Clock {
    double time = 0;         // since start, in scaled seconds
    double unscaledTime = 0; // likewise, whatever the time scale
    float deltaTime = 0;     // length of this frame; inside a fixed step, the length of that step
    float unscaledDeltaTime = 0;
    float timeScale = 1; // counts from the next frame on; 0 stands still
    float fixedDeltaTime = 0.02f;
    double fixedTime = 0;     // how far the fixed steps have come, in scaled seconds
    int frameCount = 0;       // the first frame is 1
    int targetFrameRate = -1; // a wish to whoever paces the frames; -1: none

    // Real seconds, for time budgets and never for logic. Tests put a clock of their own here.
    std::function<double()> wall;
    double WallTime() const;

    void Advance(double seconds);
};
extern Clock theClock;

}
