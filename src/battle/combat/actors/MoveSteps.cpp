/*
 * Works out lane shifts, waits and places without moving anything: the callers apply the results.
 * The two timers share runtimeParam.x, which counts down for wandering and up for fleeing.
 */
#include "battle/combat/actors/MoveSteps.h"

#include "framework/module/AFrameworkModule.h"

namespace morvane::MoveSteps {

std::optional<FFloat> StepToLane(const MoveData& move, AFrameworkModule* game, FFloat x, FFloat step) {
    FFloat laneX;
    if (!move.IsValidRoad() || !game || !game->RodeToPosX(move.finalRoad, laneX)) return std::nullopt;
    // Without a speed, it jumps to the lane at once.
    if (move.roadRandom.y <= 0) return laneX;

    // A share of the gap that is left: 250 with a step of 0.04 s gives 0.1, so it slows down as it
    // nears the lane.
    const float share = static_cast<float>(move.roadRandom.y) * 0.01f * step.ToFloat();
    return Lerp(x.ToFloat(), laneX.ToFloat(), Clamp01(share));
}

bool IsWanderDue(MoveData& move, FFloat step) {
    move.runtimeParam.x = WrapSub(move.runtimeParam.x, (step * 1000).ToInt());
    return move.runtimeParam.x <= 0;
}

bool IsFleeDue(MoveData& move, FFloat step) {
    // Returns before counting, so the counter stands still while fleeing is off.
    if (move.userData.z <= 0) return false;

    move.runtimeParam.x = WrapAdd(move.runtimeParam.x, (step * 1000).ToInt());
    return static_cast<float>(move.runtimeParam.x) >= move.userData.z;
}

FVector3 GetStandoffPlace(const MoveData& move, const AFrameworkModule& game, FFloat groundHeight) {
    FVector3 place = game.GetPlayerPosition();
    if (move.userData.y <= 0) place.y = groundHeight;
    place.z += move.userData.x;
    return place;
}

bool IsPlayerWithin(const AFrameworkModule& game, const FVector3& position, FFloat radius) {
    FVector3 offset = position - game.GetPlayerPosition();
    offset.y = 0;
    return offset.sqrMagnitude() <= radius * radius;
}

}
