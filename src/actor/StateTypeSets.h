#pragma once

#include "core/EActionStateType.h"

namespace morvane {

// Both ends included, in the order of the types' numbers.
constexpr bool IsBetween(EActionStateType type, EActionStateType first, EActionStateType last) {
    return first <= type && type <= last;
}

// Any ground action may interrupt these.
constexpr bool IsStandType(EActionStateType type) {
    using enum EActionStateType;
    return type == Idle || type == Run || type == FastRun || type == Walk;
}

constexpr bool IsLyingType(EActionStateType type) {
    return IsBetween(type, EActionStateType::LyingStart, EActionStateType::LyingEnd);
}

constexpr bool IsDeathType(EActionStateType type) {
    return type == EActionStateType::Dead || type == EActionStateType::DeadEndLoop;
}

constexpr bool IsAirLyingType(EActionStateType type) {
    return IsBetween(type, EActionStateType::AirLyingStart, EActionStateType::AirLyingEnd);
}

}
