/*
 * Declares a component that holds camera presets and hands out copies of them by index.
 */
#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace morvane {

// A list of camera presets.
class ACameraSlots : public Component {
    TYPE(ACameraSlots, Component)
public:
    // A default slot has a fov of 0 and so fails IsValid, which is how callers recognise a failed
    // lookup.
    struct Slot {
        Vector3 position, eulerAngle;
        float fov = 0, shadowDistance = 0;
        FIELDS(position, eulerAngle, fov, shadowDistance)

        bool IsValid() const { return fov > 0; }
    };

    int defaultIndex = 0;
    float slotLerp = 0;
    std::vector<Slot> slots;
    FIELDS(defaultIndex, slotLerp, slots)

    Slot GetSlot(int index) const; // an invalid slot if out of range
    Slot GetDefault() const { return GetSlot(defaultIndex); }
};

}
