/*
 * Checks AnimationCurve::Evaluate against formulas computed here in double, then the wrap modes,
 * and then editing, steps and JSON. Random segments are compared with the Hermite form, and
 * weighted ones with a Bezier curve that is evaluated at its own parameter. The seed is fixed, so
 * a failure can be repeated.
 */
#include "engine/math/AnimationCurve.h"

#include "engine/base/Json.h"

#include <cmath>
#include <doctest/doctest.h>
#include <random>

using namespace engine;

namespace {
// Scales the 32-bit output to low..high. The sequence of mt19937 is fixed by the standard, unlike
// the results of the standard distributions. Rounding to float can reach high itself.
float Roll(std::mt19937& random, float low, float high) {
    return low + (high - low) * static_cast<float>(random()) / 4294967296.0f;
}
}

TEST_CASE("curves: segments are Hermite curves, or Bezier curves when weighted") {
    std::mt19937 random(1);
    for (int i = 0; i < 2000; ++i) {
        Keyframe a{Roll(random, -5, 5), Roll(random, -5, 5)}, b{a.time + Roll(random, 0.1f, 5), Roll(random, -5, 5)};
        a.outTangent = Roll(random, -9, 9);
        b.inTangent = Roll(random, -9, 9);
        double length = b.time - a.time, t = Roll(random, 0, 1), t2 = t * t, t3 = t2 * t;
        float time = static_cast<float>(a.time + t * length);
        // Tangents are slopes per unit of time, so they are multiplied by the length of the
        // segment.
        double hermite = (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.outTangent +
            (3 * t2 - 2 * t3) * b.value + (t3 - t2) * length * b.inTangent;
        REQUIRE(AnimationCurve{a, b}.Evaluate(time) == doctest::Approx(hermite).epsilon(1e-4));
        a.weightedMode = WeightedMode::Both; // the default weight of 1/3 gives the Hermite curve
        REQUIRE(AnimationCurve{a, b}.Evaluate(time) == doctest::Approx(hermite).epsilon(1e-4));

        // Evaluate the cubic Bezier curve directly, with the weights that each mode selects.
        a.outWeight = Roll(random, 0, 1);
        b.inWeight = Roll(random, 0, 1);
        // Bit 2 weights the outgoing side of a and bit 1 the incoming side of b, so i runs through
        // all four combinations. For i % 4 == 3 both weights count, for 0 neither does and both
        // sides use 1/3.
        a.weightedMode = static_cast<WeightedMode>(i & 2);
        b.weightedMode = static_cast<WeightedMode>(i & 1);
        double out = i & 2 ? a.outWeight : 1 / 3.0, in = i & 1 ? b.inWeight : 1 / 3.0, s = 1 - t;
        // The control points have times as well as values. The point at parameter t is (x, y), and
        // Evaluate gets only the time x, so it has to find the parameter by itself.
        double times[] = {0, out, 1 - in, 1}, x = 0, y = 0;
        double values[] = {
            a.value, a.value + a.outTangent * out * length, b.value - b.inTangent * in * length, b.value};
        double parts[] = {s * s * s, 3 * s * s * t, 3 * s * t2, t3};
        for (int k = 0; k < 4; ++k) {
            x += times[k] * parts[k];
            y += values[k] * parts[k];
        }
        time = static_cast<float>(a.time + x * length);
        float before = AnimationCurve{a, b}.Evaluate(time - 1e-5f), after = AnimationCurve{a, b}.Evaluate(time + 1e-5f);
        float slack = 1e-3f + std::abs(after - before); // on steep slopes, rounding the time changes the value
        REQUIRE(std::abs(AnimationCurve{a, b}.Evaluate(time) - y) < slack);
    }
}

TEST_CASE("curves: the wrap modes apply outside the keys") {
    AnimationCurve line = AnimationCurve::Linear(1, 10, 3, 30);
    struct Case {
        WrapMode mode;
        float time, value;
    };
    // The keys span 1..3, so Loop has a period of 2 and PingPong one of 4. Loop at 3.5 maps to 1.5
    // and gives 15; PingPong at 3.5 runs back to 2.5 and gives 25. Loop at exactly 3 stays on the
    // last key and gives 30. An unknown mode clamps.
    for (auto& [mode, time, value] :
        {Case{WrapMode::Default, 0, 10}, {WrapMode::Once, 9, 30}, {WrapMode::ClampForever, -9, 10},
            {WrapMode::Loop, 3.5f, 15}, {WrapMode::Loop, 0.5f, 25}, {WrapMode::Loop, 3, 30}, {WrapMode::Loop, -101, 10},
            {WrapMode::PingPong, 3.5f, 25}, {WrapMode::PingPong, 5.5f, 15}, {WrapMode::PingPong, 0.5f, 15},
            {WrapMode::PingPong, -2.5f, 15}, {static_cast<WrapMode>(77), 4, 30}}) {
        line.preWrapMode = line.postWrapMode = mode;
        CHECK(line.Evaluate(time) == doctest::Approx(value));
    }
}

TEST_CASE("curves: empty curves, single keys and steps") {
    CHECK(AnimationCurve().Evaluate(5) == 0);
    AnimationCurve curve;
    CHECK(curve.AddKey(2, 7) == 0);
    // A single key spans no time, so looping must not divide by that length.
    curve.preWrapMode = curve.postWrapMode = WrapMode::Loop;
    CHECK(curve.Evaluate(-3) == 7);
    CHECK(curve.Evaluate(3) == 7);
    CHECK(curve.AddKey(5, 1) == 1);
    // The infinite outgoing tangent makes a step: the value 4 holds until the key at 5.
    CHECK(curve.AddKey(Keyframe{2, 4, 0, INFINITY}) == 1); // after the key at the same time
    CHECK(curve.keys.size() == 3);
    // The length is the time of the last key, not the span of 3 between the keys.
    CHECK(curve.Length() == 5);
    CHECK(curve.Evaluate(4.999f) == 4);
    CHECK(curve.Evaluate(5) == 1);

    AnimationCurve read; // infinite tangents survive JSON
    CHECK(FromJson(ToJson(curve), read) == "");
    CHECK(read == curve);
}
