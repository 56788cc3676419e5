/*
 * Computes eased values from ease-in curves over a progress of 0 to 1; the ease-out and in-out
 * forms mirror the same curves. runEquation picks a family by its enum value and fits the curve to
 * the start value, change and duration.
 */
#include "ui/tween/VeskTweenUtil.h"

#include "core/Engine.h"
#include "engine/math/Vector.h"

#include <algorithm>
#include <cmath>

namespace morvane {

namespace curves {

static float Linear(float u) { return u; }
static float Sine(float u) { return 1 - std::cos(u * Pi / 2); }
static float Quad(float u) { return u * u; }
static float Cubic(float u) { return u * u * u; }
static float Quart(float u) { return Quad(Quad(u)); }
static float Quint(float u) { return Quart(u) * u; }
// The formula alone would give about 0.001 at 0, so the start is set exactly.
static float Expo(float u) { return u == 0 ? 0 : std::exp2(10 * (u - 1)); }
static float Circ(float u) { return 1 - std::sqrt(std::max(0.0f, (1 - u) * (1 + u))); }

// A sine wave inside the growing Expo envelope. The shift by a quarter period puts the sine at -1
// when u is 1, so the curve arrives at 1.
static float Spring(float u, float period) {
    if (u == 0 || u == 1) return u;
    return -Expo(u) * std::sin((u - 1 - period / 4) * 2 * Pi / period);
}
static float Elastic(float u) { return Spring(u, 0.3f); }
static float ElasticInOut(float u) { return Spring(u, 0.45f); }

// Negative until u reaches amount / (1 + amount): with 1.70158 it dips to about -0.1 near u =
// 0.42.
static float Overshoot(float u, float amount) { return u * u * (u + amount * (u - 1)); }
static float Back(float u) { return Overshoot(u, 1.70158f); }
static float BackInOut(float u) { return Overshoot(u, 2.5949094f); }

// Four parabolas, counted from the end of the cycle, each a quarter as high as the one before.
static float Bounce(float u) {
    constexpr float Span = 2.75f;
    const float left = 1 - u;
    // For u = 0.5 the second arc applies: 0.25 - 7.5625 * (0.5 - 0.5455)^2, about 0.234.
    auto arc = [left](float peak, float height) { return height - Span * Span * Quad(left - peak / Span); };

    if (left < 1 / Span) return arc(0, 1);
    if (left < 2 / Span) return arc(1.5f, 1 / 4.0f);
    if (left < 2.5f / Span) return arc(2.25f, 1 / 16.0f);
    return arc(2.625f, 1 / 64.0f);
}

}

constexpr VeskEasing VeskLinear{curves::Linear, curves::Linear}, VeskSine{curves::Sine, curves::Sine},
    VeskQuint{curves::Quint, curves::Quint}, VeskQuart{curves::Quart, curves::Quart},
    VeskQuad{curves::Quad, curves::Quad}, VeskExpo{curves::Expo, curves::Expo},
    VeskElastic{curves::Elastic, curves::ElasticInOut}, VeskCubic{curves::Cubic, curves::Cubic},
    VeskCirc{curves::Circ, curves::Circ}, VeskBounce{curves::Bounce, curves::Bounce},
    VeskBack{curves::Back, curves::BackInOut};

float VeskEasing::EaseInOut(float t, float b, float c, float d) const {
    const float half = d / 2;
    // The second half is the first one counted back from the end: for Quad with b = 0, c = 1, d =
    // 2 and t = 1.5 it gives 1 - 0.25 / 2 = 0.875.
    return b + c * (t < half ? inOutCurve(t / half) / 2 : 1 - inOutCurve((d - t) / half) / 2);
}

const VeskTweenUtil::EasingTable& VeskTweenUtil::Easings() {
    // The order must match EEaseType. An enumerator added without an entry here would leave null
    // function pointers at the end of the table.
    static constexpr EasingTable Table{VeskLinear, VeskSine, VeskQuint, VeskQuart, VeskQuad, VeskExpo, VeskElastic,
        VeskCubic, VeskCirc, VeskBounce, VeskBack};
    return Table;
}

float VeskTweenUtil::runEquation(EEaseType transition, EQuationType equation, float t, float b, float c, float d) {
    if (d <= 0) return c;
    if (transition == EEaseType::VESK_NUM) return t;

    // A negative transition becomes a huge index, so the one size test catches it too.
    const auto index = static_cast<size_t>(transition);
    const VeskEasing& easing = index < Easings().size() ? Easings()[index] : VeskLinear;
    if (equation == EQuationType::VESK_EASE_IN) return easing.EaseIn(t, b, c, d);
    if (equation == EQuationType::VESK_EASE_OUT) return easing.EaseOut(t, b, c, d);
    return easing.EaseInOut(t, b, c, d);
}

}
