#pragma once

#include "core/SortUtility.h"
#include "world/terrain/RunPoint.h"

#include <vector>

namespace morvane {

// Positions and rotations over time, and what to do meanwhile. Whoever runs along a path gives it a key for each point,
// evaluates it at every step with the time that has passed, and has arrived when it answers false:
//
//     track.AddKeyPoint(arrival, point);
//     ...
//     if (!track.Evaluate(time += step, position, rotation, action)) Stop();
class PosRotTrack {
public:
    struct KeyPoint {
        FFloat time; // in seconds from the start
        FVector3 position, rotation;
        EActionStateType actionState = EActionStateType::None; // until shortly before the next key

        int CompareTo(int, const KeyPoint& other) const { return SortUtility::Order(time, other.time); }
    };

    void AddKeyPoint(FFloat fTime, const FVector3& pos, const FVector3& rot, EActionStateType actionType, bool bSort);
    void AddKeyPoint(FFloat fTime, const RunPoint& runPoint) {
        AddKeyPoint(fTime, runPoint.position, runPoint.rotation, runPoint.actionState, true);
    }
    // Takes the time of the key that stands there, which with all after it comes `fTime` later. Behind the last key:
    // just a key at `fTime`.
    void InsertKeyPoint(int index, FFloat fTime, const FVector3& pos, const FVector3& rot, EActionStateType actionType);
    void DelKeyPoint(FFloat fTime); // the first within a thousandth of a second
    void Clear() { m_Keys.clear(); }
    void Offset(const FVector3& offset);

    // The last key empties the track. False if it is empty.
    bool Evaluate(FFloat fTime, FVector3& retPos, FVector3& retRotation, EActionStateType& actionType);

private:
    std::vector<KeyPoint> m_Keys;
};

}
