#pragma once

#include "actionevent/EMoveType.h"
#include "core/FVector.h"

namespace morvane {

class AFramework;

// The settings and the state of the way that a monster or an obstacle moves; see EMoveType.
struct MoveData {
    static constexpr int16_t NoRoad = 255;

    float fSpeedScale = 1;
    Vector3 targetOffestPos;
    Vector4 userData; // each move type has its own meaning for it
    // x: a bit for each lane that it may use; y: how fast it moves to its lane, in hundredths per second;
    // z: the milliseconds between two choices of a lane.
    Vector3Int roadRandom;
    Vector3 spawnPos;

    FVector3Int runtimeParam;   // the counters of the move type
    FFloat randomDelta;         // seconds until the next choice
    int16_t finalRoad = NoRoad; // relative to the middle lane

    void Set(float speed, const Vector3& offset, const Vector4& data, const Vector3Int& lanes, const Vector3& spawn);
    void Clear() { *this = {}; }
    bool IsValidRoad() const;
    void RandomRoad(AFramework* pFramework, FFloat fFrameTime); // chooses a lane when that is due
};

}
