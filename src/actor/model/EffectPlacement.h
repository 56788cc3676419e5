#pragma once

#include "core/FVector.h"

#include <string_view>

namespace morvane {

class AInstanceAble;
class AWorldNode;

// A slot name that puts an effect on the middle lane, at world x = 0.
inline constexpr std::string_view CenterRodeSlot = "CenterRode";

Vector3 FacingOf(const AWorldNode& node); // as Euler angles

// Where the anchor of an effect is in this frame, offsets included. The bind bits pick the parts that it follows.
struct EffectPlacement {
    Vector3 position, eulerAngles, anchorScale;

    // `isFirst` sets the position even without the Position bit.
    void ApplyTo(AInstanceAble& able, uint8_t bindBit, float scale, bool isFirst, const AWorldNode& owner) const;
};

}
