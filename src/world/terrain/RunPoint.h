#pragma once

#include "core/EActionStateType.h"
#include "core/FVector.h"

namespace morvane {

// A point of a path. Action and speed hold for the stretch from here to the next point.
struct RunPoint {
    FVector3 position, rotation;
    EActionStateType actionState = EActionStateType::None;
    FFloat speedScale = 1;

    RunPoint() = default;
    RunPoint(const FVector3& pos, EActionStateType action = EActionStateType::None, float speedScale = 1)
        : position(pos), actionState(action), speedScale(speedScale) {}
};

}
