#include "engine/scene/Clock.h"

#include <algorithm>
#include <chrono>

namespace engine {

Clock theClock;

double Clock::WallTime() const {
    if (wall) return wall();
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void Clock::Advance(double seconds) {
    // Events set the scale from authored data; without a limit, one frame could owe billions of fixed steps.
    constexpr float MaxTimeScale = 100;
    const float scale = std::clamp(timeScale, 0.0f, MaxTimeScale);

    if (captureDeltaTime > 0) seconds = captureDeltaTime;
    ++frameCount;
    unscaledDeltaTime = static_cast<float>(seconds);
    deltaTime = static_cast<float>(seconds * scale);
    unscaledTime += seconds;
    time += seconds * scale;
}

}
