#pragma once

#include "core/SortUtility.h"
#include "world/terrain/RunPoint.h"

#include <vector>

namespace morvane {

// Keyed positions, rotations and actions for running along a path. Add a key for each point, and evaluate the track at
// every step until it returns false:
//
//     track.AddKeyPoint(arrival, point);
//     ...
//     if (!track.Evaluate(time += step, position, rotation, action)) Stop();
class PosRotTrack {
public:
    struct KeyPoint {
        FFloat time; // in seconds from the start
        FVector3 position, rotation;
        EActionStateType actionState = EActionStateType::None; // holds until shortly before the next key

        int CompareTo(int, const KeyPoint& other) const { return SortUtility::Order(time, other.time); }
    };

    void AddKeyPoint(FFloat fTime, const FVector3& pos, const FVector3& rot, EActionStateType actionType, bool bSort);
    void AddKeyPoint(FFloat fTime, const RunPoint& runPoint) {
        AddKeyPoint(fTime, runPoint.position, runPoint.rotation, runPoint.actionState, true);
    }
    // The new key takes the time of the key at `index`, which is delayed by `fTime` with all later ones. Past the last
    // key, it adds a key at `fTime`.
    void InsertKeyPoint(int index, FFloat fTime, const FVector3& pos, const FVector3& rot, EActionStateType actionType);
    void DelKeyPoint(FFloat fTime); // removes the first key within a millisecond of that time
    void Clear() { m_Keys.clear(); }
    void Offset(const FVector3& offset);

    // Reaching the last key empties the track. Returns false if it is empty.
    bool Evaluate(FFloat fTime, FVector3& retPos, FVector3& retRotation, EActionStateType& actionType);

private:
    std::vector<KeyPoint> m_Keys;
};

}
