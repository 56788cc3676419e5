#pragma once

#include "actionevent/BaseEventParameter.h"
#include "core/SortUtility.h"

namespace morvane {

// The flight of a freshly spawned node.
struct SpawnSplineData {
    struct KeyFrame {
        float time = 0;
        Vector3 position, eulerAngle, scale;
        Vector3 inTan, outTan; // relative to `position`
        FIELDS(time, position, eulerAngle, scale, inTan, outTan)

        int CompareTo(int, const KeyFrame& other) const { return SortUtility::Order(time, other.time); }
    };

    std::vector<KeyFrame> Frames;
    SharedCurve speedCurve;
    std::string startAction, loopAction, endAction;
    FIELDS(Frames, speedCurve, startAction, loopAction, endAction)

    // False without frames.
    bool Evaluate(float fTime, Vector3& retPos, Vector3& retEuler, Vector3& retScale) const;
    bool GetLastFrame(Vector3& retPos, Vector3& retEuler, Vector3& retScale) const;
    float GetDuration() const; // the latest time of its frames, 0 at least

    // Keeps its own frames if the other has none.
    void Copy(const SpawnSplineData& oth);
    // The bytes inside event records. A record without frames is a count of 0 and nothing more; reading it changes
    // nothing and answers false.
    bool Read(BinaryUtil& reader);
    void Write(BinaryUtil& writer) const;
};

}
