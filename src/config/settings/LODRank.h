#pragma once

#include "engine/base/Fields.h"

namespace morvane {

// A level of detail and the distance from which it applies.
struct LODRank {
    int index = 0;
    float distance = 0;
    FIELDS(index, distance)

    int CompareTo(int /*userType*/, const LODRank& other) const { return distance < other.distance ? -1 : 1; }
};

}
