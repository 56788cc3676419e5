#pragma once

#include "engine/net/HttpTask.h"
#include "engine/scene/Engine.h"

// Steps frames until a condition holds, in real time while requests are pending. Returns false on time-out.
template<class Condition> bool StepUntil(Condition condition, double seconds = 60) {
    constexpr double Frame = 0.005;
    for (double passed = 0; passed < seconds; passed += Frame) {
        engine::Engine::Step(Frame);
        if (condition()) return true;
        engine::HttpTask::KeepPace(Frame);
    }
    return false;
}
