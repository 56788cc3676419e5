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
    if (captureDeltaTime > 0) seconds = captureDeltaTime;
    ++frameCount;
    unscaledDeltaTime = static_cast<float>(seconds);
    deltaTime = static_cast<float>(seconds * std::max(timeScale, 0.0f));
    unscaledTime += seconds;
    time += seconds * std::max(timeScale, 0.0f);
}

}
