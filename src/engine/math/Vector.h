/*
 * Defines small vector types and the arithmetic that they share. Each type supplies only its
 * fields and `Make`; the templates below hand `Make` a lambda that receives a pointer to one
 * member and returns the value for that axis. The IsVector concept selects the types that these
 * templates accept, and ScalarOf gives their component type.
 */
#pragma once

#include "engine/base/Fields.h"
#include "engine/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace engine {

// Float and integer vectors, in a left-handed space: x right, y up, z forward. `Make` builds a vector by calling a
// function for each axis, which lets one template define each operator for all vector types.
struct Vector2 {
    float x = 0, y = 0;
    // The braces call `f` for x first, then y. They also forbid narrowing, so `f` must return a
    // type that fits the component without loss.
    template<class F> static constexpr Vector2 Make(F f) { return {f(&Vector2::x), f(&Vector2::y)}; }
    bool operator==(const Vector2&) const = default;
    FIELDS(x, y)
};

struct Vector3 {
    float x = 0, y = 0, z = 0;
    template<class F> static constexpr Vector3 Make(F f) { return {f(&Vector3::x), f(&Vector3::y), f(&Vector3::z)}; }
    bool operator==(const Vector3&) const = default;
    FIELDS(x, y, z)

    static const Vector3 Zero, One, Right, Up, Forward;
};
// Defined outside the struct because Vector3 is still incomplete inside its own body.
inline constexpr Vector3 Vector3::Zero{}, Vector3::One{1, 1, 1}, Vector3::Right{1, 0, 0}, Vector3::Up{0, 1, 0},
    Vector3::Forward{0, 0, 1};

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;
    template<class F> static constexpr Vector4 Make(F f) {
        return {f(&Vector4::x), f(&Vector4::y), f(&Vector4::z), f(&Vector4::w)};
    }
    bool operator==(const Vector4&) const = default;
    FIELDS(x, y, z, w)
};

struct Vector2Int {
    int x = 0, y = 0;
    template<class F> static constexpr Vector2Int Make(F f) { return {f(&Vector2Int::x), f(&Vector2Int::y)}; }
    auto operator<=>(const Vector2Int&) const = default;
    FIELDS(x, y)
};

struct Vector3Int {
    int x = 0, y = 0, z = 0;
    template<class F> static constexpr Vector3Int Make(F f) {
        return {f(&Vector3Int::x), f(&Vector3Int::y), f(&Vector3Int::z)};
    }
    // Orders by x, then y, then z.
    auto operator<=>(const Vector3Int&) const = default;
    FIELDS(x, y, z)
};

// Keeps the operators below from matching unrelated types. Quaternion has no `Make`, for example,
// so it needs its own operators.
template<class V>
concept IsVector = std::is_class_v<V> && requires {
    V::Make([](auto axis) { return std::declval<V>().*axis; });
};
// Not deduced from the argument, so a scalar is converted to the component type first: a
// Vector2Int {3, 4} times 2.5f is multiplied by 2 and gives {6, 8}.
template<IsVector V> using ScalarOf = decltype(V::x);

template<IsVector V> constexpr V operator+(const V& a, const V& b) {
    return V::Make([&](auto i) { return a.*i + b.*i; });
}
template<IsVector V> constexpr V operator-(const V& a, const V& b) {
    return V::Make([&](auto i) { return a.*i - b.*i; });
}
template<IsVector V> constexpr V operator-(const V& a) {
    return V::Make([&](auto i) { return -(a.*i); });
}
template<IsVector V> constexpr V operator*(const V& a, ScalarOf<V> s) {
    return V::Make([&](auto i) { return a.*i * s; });
}
template<IsVector V> constexpr V operator*(ScalarOf<V> s, const V& a) { return a * s; }
// Integer vectors truncate towards zero: {5, -5} / 2 gives {2, -2}. An integer divisor must not be
// 0.
template<IsVector V> constexpr V operator/(const V& a, ScalarOf<V> s) {
    return V::Make([&](auto i) { return a.*i / s; });
}
template<IsVector V> constexpr V& operator+=(V& a, const V& b) { return a = a + b; }
template<IsVector V> constexpr V& operator-=(V& a, const V& b) { return a = a - b; }
template<IsVector V> constexpr V& operator*=(V& a, ScalarOf<V> s) { return a = a * s; }
template<IsVector V> constexpr V& operator/=(V& a, ScalarOf<V> s) { return a = a / s; }

template<IsVector V> constexpr V Scale(const V& a, const V& b) {
    return V::Make([&](auto i) { return a.*i * b.*i; });
}
template<IsVector V> constexpr V Min(const V& a, const V& b) {
    return V::Make([&](auto i) { return std::min(a.*i, b.*i); });
}
template<IsVector V> constexpr V Max(const V& a, const V& b) {
    return V::Make([&](auto i) { return std::max(a.*i, b.*i); });
}
// Uses `Make` only to visit each axis and drops the vector it returns. For {1, 2, 3} and {4, 5, 6}
// the sum goes 4, 14, 32.
template<IsVector V> constexpr ScalarOf<V> Dot(const V& a, const V& b) {
    ScalarOf<V> sum = 0;
    V::Make([&](auto i) { return sum += a.*i * b.*i; });
    return sum;
}
template<IsVector V> constexpr ScalarOf<V> SquaredLength(const V& a) { return Dot(a, a); }
// For integer vectors the squares are summed as int before the cast, so the length must stay below
// about 46,340.
template<IsVector V> float Length(const V& a) { return std::sqrt(static_cast<float>(SquaredLength(a))); }
template<IsVector V> float Distance(const V& a, const V& b) { return Length(a - b); }
// Returns zero for a vector that is too short to have a direction.
template<IsVector V> V Normalize(const V& a) {
    float length = Length(a);
    return length > 1e-5f ? a / length : V();
}
constexpr Vector3 Xyz(const Vector4& v) { return {v.x, v.y, v.z}; }
constexpr Vector4 Xyz0(const Vector3& v) { return {v.x, v.y, v.z, 0}; }
// Right x Up gives Forward; swapping the arguments flips the sign.
constexpr Vector3 Cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
// Reflects `direction` off a plane with the given unit normal.
constexpr Vector3 Reflect(const Vector3& direction, const Vector3& normal) {
    // {1, -1, 0} off a floor with normal {0, 1, 0}: the dot product is -1, so 2 is added to y,
    // giving {1, 1, 0}.
    return direction - normal * (2 * Dot(direction, normal));
}

// NaN fails both comparisons and is returned unchanged.
constexpr float Clamp01(float t) { return t < 0 ? 0 : t > 1 ? 1 : t; }
// Returns true if the values differ only by rounding error.
inline bool IsNear(float a, float b) {
    // The tolerance grows with the larger value: at 1000 it is 0.001. Next to 0 it is tiny, so 0
    // and 1e-6 are not near.
    return std::abs(a - b) <= std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 1e-38f);
}
// Does not clamp t: from 2 to 4 with t = 1.5 gives 5.
constexpr float Lerp(float a, float b, float t) { return a + (b - a) * t; }
// For float vectors only: with integer ones the lambda returns a float, which `Make` cannot narrow
// to int.
template<IsVector V> constexpr V Lerp(const V& a, const V& b, float t) {
    return V::Make([&](auto i) { return a.*i + (b.*i - a.*i) * t; });
}

inline constexpr float Pi = 3.14159265f;
inline constexpr float ToRadians = Pi / 180, ToDegrees = 180 / Pi;

}
