#pragma once

#include <cstdint>
#include <string>

namespace morvane {

// The types of action states. The values are stored in data, so they and their gaps must not change.
enum class EActionStateType : uint8_t {
    Idle = 0,
    Run = 1,
    RunLeft = 2,
    RunRight = 3,
    FastRun = 4,
    FastRunLeft = 5,
    FastRunRight = 6,
    Walk = 7,
    WalkLeft = 8,
    WalkRight = 9,
    Enter = 10,
    Dead = 11,
    Revive = 12,
    Flee = 13,
    Amazing = 14,
    Show = 15,
    JumpStartLeft = 16,
    JumpStartLoopLeft = 17,
    JumpEndLoopLeft = 18,
    JumpEndLeft = 19,
    JumpStartRight = 20,
    JumpStartLoopRight = 21,
    JumpEndLoopRight = 22,
    JumpEndRight = 23,
    TransferBegin = 25,
    Transfering = 26,
    TransferEnd = 27,
    TurnLeft = 28,
    TurnRight = 29,
    AttackAir = 30,
    AttackGround = 31,
    LyingStart = 35,
    Lying = 36,
    LyingEnd = 37,
    AirLyingStart = 40,
    AirLying = 41,
    AirLyingEnd = 42,
    ClampStart = 45,
    Clamping = 46,
    ClampEnd = 47,
    LogicGroup = 49,
    HurtGroup = 50,
    Dizzy = 51,
    Stiff = 52,
    Enwind = 53,
    Defeated = 54,
    Victory = 55,
    Exhaustion = 56,
    Imprison = 57,
    Fly01Hurt = 60,
    Fly02Hurt = 61,
    Fly03Hurt = 62,
    BackHurt = 65,
    GrabBreak = 70,
    Grabing = 71,
    GrabThrow = 72,
    GrabHurt = 73,
    JumpTopLeft = 74,
    JumpTopRight = 75,
    DeadEndLoop = 76,
    Count = 77,
    None = 255, // no state
};

std::string ToString(EActionStateType type); // the name, or the number if it has none

}
