#pragma once

#include "battle/combat/actors/MoveData.h"
#include "core/Wrapping.h"

#include <optional>

namespace morvane {

class AFrameworkModule;

// The steps that the move types of monsters and obstacles have in common. `userData` means:
//
//     Wander    x, y: the radii around the spawn point and around its offset; z, w: the least and most ms between picks
//     Standoff  x: the distance ahead of the player; y above 0: at the player's height; z above 0: ms until it flees
namespace MoveSteps {

// Returns `x` moved toward the middle of the lane, or nothing without a lane.
std::optional<FFloat> StepToLane(const MoveData& move, AFrameworkModule* game, FFloat x, FFloat step);

// Both count the step, and return whether the time has come.
bool IsWanderDue(MoveData& move, FFloat step);
bool IsFleeDue(MoveData& move, FFloat step);

// Draws the next wait and returns the next goal, around the two centres in turn. `draw(min, max)` returns a float.
template<class Draw> FVector3 PickWanderGoal(MoveData& move, Draw draw) {
    move.runtimeParam.x = ToInteger<int>(draw(move.userData.z, move.userData.w));

    const bool isHome = move.runtimeParam.y % 2 != 0;
    move.runtimeParam.y = WrapAdd(move.runtimeParam.y, 1);

    const float radius = isHome ? move.userData.x : move.userData.y;
    const float x = draw(-radius, radius);
    const float z = draw(-radius, radius);
    return (isHome ? move.spawnPos : move.spawnPos + move.targetOffestPos) + Vector3(x, 0, z);
}

FVector3 GetStandoffPlace(const MoveData& move, const AFrameworkModule& game, FFloat groundHeight);
bool IsPlayerWithin(const AFrameworkModule& game, const FVector3& position, FFloat radius); // at any height

}

}
