#pragma once

#include "core/FVector.h"
#include "core/SortUtility.h"

namespace morvane {

class AWorldNode;

// A Bezier path through authored key frames, in the frame of the node that triggers it. Set the frames, then evaluate
// at every step until it returns false.
class SplineTracker {
public:
    struct KeyFrame {
        float time = 0;
        Vector3 position, eulerAngle;
        Vector3 inTan, outTan; // relative to `position`
        FIELDS(time, position, eulerAngle, inTan, outTan)

        int CompareTo(int, const KeyFrame& other) const { return SortUtility::Order(time, other.time); }
    };
    // The same in fixed point.
    struct FKeyFrame {
        FFloat time;
        FVector3 position, eulerAngle, inTan, outTan;

        FKeyFrame() = default;
        FKeyFrame(const KeyFrame& frame);
        explicit operator KeyFrame() const;
        int CompareTo(int, const FKeyFrame& other) const { return SortUtility::Order(time, other.time); }
    };

    // Positions and tangents are turned with the trigger, if there is one; rotations stay as authored. Returns false,
    // and changes nothing, for fewer than two frames.
    bool SetFrames(const std::vector<KeyFrame>& frames, const AWorldNode* pTrigger);
    void AddFrames(const FKeyFrame& frame, const AWorldNode* pTrigger); // appends without sorting
    const std::vector<FKeyFrame>& GetFrames() const { return m_vFrames; }
    float GetMaxTime() const;
    void Offset(const FVector3& offset);
    void Clear() { m_vFrames.clear(); }

    // Returns false without frames. With `bAutoClear`, reaching the last frame clears them.
    bool Evaluate(FFloat fTime, FVector3& retPos, FVector3& retEuler, bool bAutoClear);

private:
    std::vector<FKeyFrame> m_vFrames;
};

}
