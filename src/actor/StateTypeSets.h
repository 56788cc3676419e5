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

constexpr bool IsWalkType(EActionStateType type) {
    return IsBetween(type, EActionStateType::Run, EActionStateType::WalkRight);
}

// The actor moves on while it plays these.
constexpr bool IsMovingType(EActionStateType type) {
    using enum EActionStateType;
    return IsWalkType(type) || type == Enter || type == Flee || IsBetween(type, JumpStartLeft, AttackAir) ||
        type == JumpTopLeft || type == JumpTopRight;
}

constexpr bool IsLyingType(EActionStateType type) {
    return IsBetween(type, EActionStateType::LyingStart, EActionStateType::LyingEnd);
}

constexpr bool IsDeathType(EActionStateType type) {
    return type == EActionStateType::Dead || type == EActionStateType::DeadEndLoop;
}

// The actor does these instead of walking or standing.
constexpr bool IsActionType(EActionStateType type) {
    return !IsMovingType(type) && type != EActionStateType::Idle && type != EActionStateType::None;
}

// Blows, death, stuns, holds and the poses of the result: others force these on the actor.
constexpr bool IsForcedType(EActionStateType type) {
    using enum EActionStateType;
    return IsDeathType(type) || IsBetween(type, HurtGroup, Imprison) || IsBetween(type, Fly01Hurt, BackHurt);
}

constexpr bool IsAirLyingType(EActionStateType type) {
    return IsBetween(type, EActionStateType::AirLyingStart, EActionStateType::AirLyingEnd);
}

}
