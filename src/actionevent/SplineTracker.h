#pragma once

#include "core/FVector.h"
#include "core/SortUtility.h"

namespace morvane {

class AWorldNode;

// Moves a node along a curve of authored key frames, as seen by whoever triggers it. Set the frames, evaluate them at
// every step with the time that has passed, and stop when the answer is false.
class SplineTracker {
public:
    struct KeyFrame {
        float time = 0;
        Vector3 position, eulerAngle;
        Vector3 inTan, outTan; // relative to `position`
        FIELDS(time, position, eulerAngle, inTan, outTan)

        int CompareTo(int, const KeyFrame& other) const { return SortUtility::Order(time, other.time); }
    };
    // The same for the game logic.
    struct FKeyFrame {
        FFloat time;
        FVector3 position, eulerAngle, inTan, outTan;

        FKeyFrame() = default;
        FKeyFrame(const KeyFrame& frame);
        explicit operator KeyFrame() const;
        int CompareTo(int, const FKeyFrame& other) const { return SortUtility::Order(time, other.time); }
    };

    // Positions and tangents turn with the trigger, if there is one; rotations stay as authored. False, and nothing
    // happens, if there are fewer than two frames.
    bool SetFrames(const std::vector<KeyFrame>& frames, const AWorldNode* pTrigger);
    void AddFrames(const FKeyFrame& frame, const AWorldNode* pTrigger); // at the end
    const std::vector<FKeyFrame>& GetFrames() const { return m_vFrames; }
    float GetMaxTime() const;
    void Offset(const FVector3& offset);
    void Clear() { m_vFrames.clear(); }

    // False without frames. `bAutoClear`: the last frame is given once, and then they are gone.
    bool Evaluate(FFloat fTime, FVector3& retPos, FVector3& retEuler, bool bAutoClear);

private:
    std::vector<FKeyFrame> m_vFrames;
};

}
