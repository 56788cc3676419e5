#pragma once

#include "engine/base/Fields.h"

namespace engine {

enum class WrapMode : int { Default = 0, Once = 1, Loop = 2, PingPong = 4, ClampForever = 8 };
enum class WeightedMode : uint8_t { None = 0, In = 1, Out = 2, Both = 3 };

// A point of a curve. Tangents are slopes; an infinite one makes a step. A weighted side reaches that part of the way
// to the neighbour as a Bezier handle; a weight of 1/3 is the same as none.
struct Keyframe {
    float time = 0, value = 0, inTangent = 0, outTangent = 0, inWeight = 1 / 3.0f, outWeight = 1 / 3.0f;
    WeightedMode weightedMode = WeightedMode::None;
    bool operator==(const Keyframe&) const = default;
    FIELDS(time, value, inTangent, outTangent, inWeight, outWeight, weightedMode)
};

// A value over time, smooth between its keys. Before the first and after the last key the wrap modes decide; Default,
// Once and ClampForever hold the end value.
class AnimationCurve {
public:
    std::vector<Keyframe> keys; // in order of time
    WrapMode preWrapMode = WrapMode::ClampForever, postWrapMode = WrapMode::ClampForever;
    FIELDS(keys, preWrapMode, postWrapMode)

    AnimationCurve() = default;
    AnimationCurve(std::initializer_list<Keyframe> keys) : keys(keys) {}
    static AnimationCurve Linear(float startTime, float startValue, float endTime, float endValue);

    // Keeps the keys in order; a key at the same time is replaced. Answers its index.
    int AddKey(const Keyframe& key);
    int AddKey(float time, float value) { return AddKey(Keyframe{time, value}); }

    float Evaluate(float time) const; // 0 without keys
    float Length() const { return keys.empty() ? 0 : keys.back().time; }
    bool operator==(const AnimationCurve&) const = default;
};

}
