/*
 * Keeps the settings of a move apart from its running state: Set replaces the settings together,
 * and RandomRoad picks a lane from them each time its countdown runs out.
 */
#include "battle/combat/actors/MoveData.h"

#include "actor/ConfigUtil.h"
#include "framework/module/AFramework.h"

#include <bit>

namespace morvane {

// The counters, the countdown and the chosen lane stay as they were.
void MoveData::Set(
    float speed, const Vector3& offset, const Vector4& data, const Vector3Int& lanes, const Vector3& spawn) {
    fSpeedScale = speed;
    targetOffestPos = offset;
    userData = data;
    roadRandom = lanes;
    spawnPos = spawn;
}

bool MoveData::IsValidRoad() const { return finalRoad < ConfigUtil::RoadCount; }

// Each allowed lane in turn is taken with a chance of one half, and the last one if none was.
void MoveData::RandomRoad(AFramework* pFramework, FFloat fFrameTime) {
    constexpr int LaneWeight = 100;
    const int laneCount = ConfigUtil::RoadCount;
    if (roadRandom.x == 0 || !pFramework || laneCount <= 0) {
        finalRoad = NoRoad;
        return;
    }

    randomDelta -= fFrameTime;
    if (randomDelta > 0) return;

    // Bits beyond the last lane are dropped: 5 lanes give the mask 31. A shift by 32 would be
    // undefined, hence the other branch.
    const uint32_t allowed = static_cast<uint32_t>(roadRandom.x) & (laneCount < 32 ? (1u << laneCount) - 1 : ~0u);
    const int weight = std::popcount(allowed) * LaneWeight;
    const bool hasChoice = weight > LaneWeight;

    finalRoad = NoRoad;
    for (uint32_t left = allowed; left != 0; left &= left - 1) {
        // With 5 lanes, bit 0 becomes -2 and bit 4 becomes 2.
        finalRoad = static_cast<int16_t>(std::countr_zero(left) - laneCount / 2);
        if (hasChoice && pFramework->CheckerRandom(weight / 2, 0, weight)) break;
    }
    if (hasChoice) randomDelta = static_cast<float>(roadRandom.z) * 0.001f;
}

}
