/*
 * Turns an action state into text by indexing a table with its numeric value, and falls back to
 * decimal digits.
 */
#include "core/EActionStateType.h"

#include <iterator>

namespace morvane {

std::string ToString(EActionStateType type) {
    // The position is the enum value, so empty strings hold the gaps: three of them keep
    // LyingStart at 35 after AttackGround at 31. Removing one would misname every later state.
    static constexpr const char* names[] = {"Idle", "Run", "RunLeft", "RunRight", "FastRun", "FastRunLeft",
        "FastRunRight", "Walk", "WalkLeft", "WalkRight", "Enter", "Dead", "Revive", "Flee", "Amazing", "Show",
        "JumpStartLeft", "JumpStartLoopLeft", "JumpEndLoopLeft", "JumpEndLeft", "JumpStartRight", "JumpStartLoopRight",
        "JumpEndLoopRight", "JumpEndRight", "", "TransferBegin", "Transfering", "TransferEnd", "TurnLeft", "TurnRight",
        "AttackAir", "AttackGround", "", "", "", "LyingStart", "Lying", "LyingEnd", "", "", "AirLyingStart", "AirLying",
        "AirLyingEnd", "", "", "ClampStart", "Clamping", "ClampEnd", "", "LogicGroup", "HurtGroup", "Dizzy", "Stiff",
        "Enwind", "Defeated", "Victory", "Exhaustion", "Imprison", "", "", "Fly01Hurt", "Fly02Hurt", "Fly03Hurt", "",
        "", "BackHurt", "", "", "", "", "GrabBreak", "Grabing", "GrabThrow", "GrabHurt", "JumpTopLeft", "JumpTopRight",
        "DeadEndLoop", "Count"};

    // 255 lies past the table and would otherwise come out as digits.
    if (type == EActionStateType::None) return "None";

    const auto number = static_cast<size_t>(type);
    // The bound is tested before the table is read: 24 finds an empty string and gives "24".
    return number < std::size(names) && *names[number] ? names[number] : std::to_string(number);
}

}
