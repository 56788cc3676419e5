#pragma once

#include "core/Engine.h"
#include "engine/scene/Transform.h"

namespace morvane {

// A named place on an object where others are attached.
struct Slot {
    std::string name;
    Ref<Transform> transform;
    Vector3 offset;
    Ref<Transform> centroid;
    FIELDS(name, transform, offset, centroid)

    static const Slot DEFALUE; // has no name

    bool IsValid() const { return !name.empty(); }
};
inline const Slot Slot::DEFALUE;

}
