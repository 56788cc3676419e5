#pragma once

#include "engine/base/Fields.h"

namespace engine {

enum class WrapMode : int { Default = 0, Once = 1, Loop = 2, PingPong = 4, ClampForever = 8 };
enum class WeightedMode : uint8_t { None = 0, In = 1, Out = 2, Both = 3 };

// A key of a curve. Tangents are slopes; an infinite tangent makes a step. A weight is the length of the Bezier handle
// as a fraction of the time to the neighbouring key; 1/3 equals an unweighted key.
struct Keyframe {
    float time = 0, value = 0, inTangent = 0, outTangent = 0, inWeight = 1 / 3.0f, outWeight = 1 / 3.0f;
    WeightedMode weightedMode = WeightedMode::None;
    bool operator==(const Keyframe&) const = default;
    FIELDS(time, value, inTangent, outTangent, inWeight, outWeight, weightedMode)
};

// A value that varies over time, interpolated between keys. The wrap modes apply before the first key and after the
// last; Default, Once and ClampForever hold the end value.
class AnimationCurve {
public:
    std::vector<Keyframe> keys; // sorted by time
    WrapMode preWrapMode = WrapMode::ClampForever, postWrapMode = WrapMode::ClampForever;
    FIELDS(keys, preWrapMode, postWrapMode)

    AnimationCurve() = default;
    AnimationCurve(std::initializer_list<Keyframe> keys) : keys(keys) {}
    static AnimationCurve Linear(float startTime, float startValue, float endTime, float endValue);

    // Inserts the key in time order, after any keys at the same time, and returns its index.
    int AddKey(const Keyframe& key);
    int AddKey(float time, float value) { return AddKey(Keyframe{time, value}); }

    float Evaluate(float time) const; // 0 without keys
    float Length() const { return keys.empty() ? 0 : keys.back().time; }
    bool operator==(const AnimationCurve&) const = default;
};

}
