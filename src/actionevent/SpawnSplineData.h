#pragma once

#include "actionevent/BaseEventParameter.h"
#include "core/SortUtility.h"

namespace morvane {

// The path on which a newly spawned node flies in.
struct SpawnSplineData {
    struct KeyFrame {
        float time = 0;
        Vector3 position, eulerAngle, scale{1, 1, 1};
        Vector3 inTan, outTan; // relative to `position`
        FIELDS(time, position, eulerAngle, scale, inTan, outTan)

        int CompareTo(int, const KeyFrame& other) const { return SortUtility::Order(time, other.time); }
    };

    std::vector<KeyFrame> Frames;
    SharedCurve speedCurve;
    std::string startAction, loopAction, endAction;
    FIELDS(Frames, speedCurve, startAction, loopAction, endAction)

    // Both return false without frames.
    bool Evaluate(float fTime, Vector3& retPos, Vector3& retEuler, Vector3& retScale) const;
    bool GetLastFrame(Vector3& retPos, Vector3& retEuler, Vector3& retScale) const;
    float GetDuration() const; // the greatest frame time, at least 0

    // Keeps its own frames if the other has none.
    void Copy(const SpawnSplineData& oth);
    // The binary form used inside event records. Without frames it is only a count of 0; reading that changes nothing
    // and returns false.
    bool Read(BinaryUtil& reader);
    void Write(BinaryUtil& writer) const;
};

}
