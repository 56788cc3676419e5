#pragma once

#include "engine/scene/Engine.h"

#include <chrono>
#include <thread>

// Steps frames that take their real time, as servers do, until it is so. False if that takes too long.
template<class Condition> bool StepUntil(Condition isSo, double seconds = 30) {
    constexpr double Frame = 0.005;
    for (double passed = 0; passed < seconds; passed += Frame) {
        engine::Engine::Step(Frame);
        if (isSo()) return true;
        std::this_thread::sleep_for(std::chrono::duration<double>(Frame));
    }
    return false;
}
