#pragma once

#include "core/Engine.h"
#include "engine/scene/Transform.h"

namespace morvane {

// A named attachment point on an object.
struct Slot {
    std::string name;
    Ref<Transform> transform;
    Vector3 offset;
    Ref<Transform> centroid;
    FIELDS(name, transform, offset, centroid)

    static const Slot DEFALUE; // the invalid slot

    bool IsValid() const { return !name.empty(); }
};
inline const Slot Slot::DEFALUE;

}
