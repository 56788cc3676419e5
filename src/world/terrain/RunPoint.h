#pragma once

#include "core/EActionStateType.h"
#include "core/FVector.h"

namespace morvane {

// A point of a path. The action and speed apply from this point to the next.
struct RunPoint {
    FVector3 position, rotation;
    EActionStateType actionState = EActionStateType::None;
    FFloat speedScale = 1;

    RunPoint() = default;
    RunPoint(const FVector3& pos, EActionStateType action = EActionStateType::None, float speedScale = 1)
        : position(pos), actionState(action), speedScale(speedScale) {}
};

}
