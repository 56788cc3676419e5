#include "engine/math/AnimationCurve.h"

#include <algorithm>
#include <cmath>

namespace engine {

AnimationCurve AnimationCurve::Linear(float startTime, float startValue, float endTime, float endValue) {
    float slope = endTime == startTime ? 0 : (endValue - startValue) / (endTime - startTime);
    return {{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}};
}

int AnimationCurve::AddKey(const Keyframe& key) {
    auto place = std::ranges::upper_bound(keys, key.time, {}, &Keyframe::time);
    place = keys.insert(place, key);
    return static_cast<int>(place - keys.begin());
}

static float Wrap(float time, float start, float end, WrapMode mode) {
    float length = end - start;
    if (length <= 0) return start;

    if (mode == WrapMode::Loop) {
        float offset = std::fmod(time - start, length);
        return start + (offset < 0 ? offset + length : offset);
    }
    if (mode == WrapMode::PingPong) {
        float offset = std::fmod(std::abs(time - start), 2 * length);
        return start + (offset > length ? 2 * length - offset : offset);
    }
    return std::clamp(time, start, end);
}

static float Bezier(float a, float b, float c, float d, float t) {
    float s = 1 - t;
    return s * s * s * a + 3 * s * s * t * b + 3 * s * t * t * c + t * t * t * d;
}

static float Between(const Keyframe& a, const Keyframe& b, float time) {
    if (!std::isfinite(a.outTangent) || !std::isfinite(b.inTangent)) return time < b.time ? a.value : b.value;

    float length = b.time - a.time, t = (time - a.time) / length;
    bool isWeighted = (static_cast<int>(a.weightedMode) & 2) || (static_cast<int>(b.weightedMode) & 1);
    float out = (static_cast<int>(a.weightedMode) & 2) ? a.outWeight : 1 / 3.0f;
    float in = (static_cast<int>(b.weightedMode) & 1) ? b.inWeight : 1 / 3.0f;
    if (isWeighted) { // bisect for the Bezier parameter; time is monotonic along the curve
        float low = 0, high = 1, wanted = t;
        for (int i = 0; i < 24; ++i) {
            t = (low + high) / 2;
            (Bezier(0, out, 1 - in, 1, t) < wanted ? low : high) = t;
        }
    }

    return Bezier(a.value, a.value + a.outTangent * out * length, b.value - b.inTangent * in * length, b.value, t);
}

float AnimationCurve::Evaluate(float time) const {
    if (keys.empty()) return 0;

    const Keyframe &first = keys.front(), &last = keys.back();
    if (time < first.time) time = Wrap(time, first.time, last.time, preWrapMode);
    else if (time > last.time) time = Wrap(time, first.time, last.time, postWrapMode);

    auto next =
        std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Keyframe& key) { return t < key.time; });
    if (next == keys.begin()) return first.value;
    if (next == keys.end()) return last.value;
    return Between(next[-1], *next, time);
}

}
