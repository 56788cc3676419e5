#pragma once

#include "engine/net/HttpTask.h"
#include "engine/scene/Engine.h"

// Steps frames until it is so, at the pace of the servers that are asked meanwhile. False if that takes too long.
template<class Condition> bool StepUntil(Condition isSo, double seconds = 60) {
    constexpr double Frame = 0.005;
    for (double passed = 0; passed < seconds; passed += Frame) {
        engine::Engine::Step(Frame);
        if (isSo()) return true;
        engine::HttpTask::KeepPace(Frame);
    }
    return false;
}
