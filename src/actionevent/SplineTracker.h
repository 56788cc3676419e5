#pragma once

#include "core/Engine.h"
#include "core/SortUtility.h"
#include "engine/math/Vector.h"

namespace morvane {

// A path of positions and rotations over time.
class SplineTracker {
public:
    struct KeyFrame {
        float time = 0;
        Vector3 position, eulerAngle;
        Vector3 inTan, outTan; // relative to `position`
        FIELDS(time, position, eulerAngle, inTan, outTan)

        int CompareTo(int, const KeyFrame& other) const { return SortUtility::Order(time, other.time); }
    };
};

}
