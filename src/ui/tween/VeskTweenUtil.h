#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

namespace morvane {

enum class EEaseType : int {
    VESK_LINEAR,
    VESK_SINE,
    VESK_QUINT,
    VESK_QUART,
    VESK_QUAD,
    VESK_EXPO,
    VESK_ELASTIC,
    VESK_CUBIC,
    VESK_CIRC,
    VESK_BOUNCE,
    VESK_BACK,
    VESK_NUM,
};
enum class EQuationType : int { VESK_EASE_IN, VESK_EASE_OUT, VESK_EASE_IN_OUT };

// One family of easings. The arguments are the time into the cycle, the start value, the change and the duration.
struct VeskEasing {
    float (*curve)(float);      // the ease-in from (0, 0) to (1, 1); the ease-out is its mirror image
    float (*inOutCurve)(float); // the same for each half of the in-out form

    float EaseIn(float t, float b, float c, float d) const { return b + c * curve(t / d); }
    float EaseOut(float t, float b, float c, float d) const { return b + c * (1 - curve((d - t) / d)); }
    float EaseInOut(float t, float b, float c, float d) const;
};

extern const VeskEasing VeskLinear, VeskSine, VeskQuint, VeskQuart, VeskQuad, VeskExpo, VeskElastic, VeskCubic,
    VeskCirc, VeskBounce, VeskBack;

namespace VeskTweenUtil {

using EasingTable = std::array<VeskEasing, static_cast<size_t>(EEaseType::VESK_NUM)>;
const EasingTable& Easings(); // indexed by EEaseType

// Returns `c` if the duration is not positive, and `t` for VESK_NUM. An unknown transition is linear.
float runEquation(EEaseType transition, EQuationType equation, float t, float b, float c, float d);

// Truncates toward zero and saturates at the range of a 32-bit integer. NaN gives 0.
inline int64_t Milliseconds(float seconds) {
    constexpr float Limit = 0x1p31f;
    return std::isnan(seconds) ? 0 : static_cast<int64_t>(std::clamp(seconds * 1000, -Limit, Limit));
}

}

}
