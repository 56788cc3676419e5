#pragma once

#include "core/FFloat.h"
#include "core/LookupTables.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <ranges>
#include <utility>

namespace morvane {

// Math functions for FFloat. Angles are in radians. The functions that take vectors are in core/FVector.h.
namespace FMath {

inline constexpr int64_t LPIQuad = 7853, LPIHalf = 15707, LPI = 31415, LPI2 = 62831, LRad2Deg = 572957, LDeg2Rad = 174;
inline constexpr FFloat PIQuad = FFloat::Raw(LPIQuad), PIHalf = FFloat::Raw(LPIHalf), PI = FFloat::Raw(LPI),
                        PI2 = FFloat::Raw(LPI2), Rad2Deg = FFloat::Raw(LRad2Deg), Deg2Rad = FFloat::Raw(LDeg2Rad);
constexpr FFloat Pi() { return PI; }

// Returns the index into the sine and cosine tables. The angle is truncated to 1/10000 of a turn, then to 1/7200.
constexpr int GetIdx(FFloat radians) {
    int64_t angle = radians._val % LPI2;
    if (angle < 0) angle += LPI2;
    return static_cast<int>(angle * 10000 / LPI2 * LUTSin::COUNT / 10000);
}
inline FFloat Sin(FFloat radians) { return FFloat::Raw(LUTSin::table[GetIdx(radians)]); }
inline FFloat Cos(FFloat radians) { return FFloat::Raw(LUTCos::table[GetIdx(radians)]); }
inline void SinCos(FFloat& s, FFloat& c, FFloat radians) {
    int index = GetIdx(radians);
    s = FFloat::Raw(LUTSin::table[index]);
    c = FFloat::Raw(LUTCos::table[index]);
}

// The argument is clamped to -1..1.
FFloat Asin(FFloat val);
FFloat Acos(FFloat val);

// Returns the angle of the direction (x, y), from -PI to PI. Only the ratio matters, so any two integers will do.
FFloat Atan2(int64_t y, int64_t x);
inline FFloat Atan2(FFloat y, FFloat x) { return Atan2(y._val, x._val); }
FFloat LutATan(FFloat ydx); // for ratios from 1 up to 1000; PI / 2 otherwise

// Square roots, rounded down; 0 for a negative argument. The double-precision root is at most one too high.
inline uint32_t Sqrt32(uint32_t a) { return static_cast<uint32_t>(std::sqrt(static_cast<double>(a))); }
inline uint32_t Sqrt64(uint64_t a) {
    auto root = static_cast<uint64_t>(std::sqrt(static_cast<double>(a)));
    if (root > UINT32_MAX) root = UINT32_MAX;
    return static_cast<uint32_t>(root - (root * root > a));
}
inline int64_t Sqrt(int64_t a) {
    if (a <= 0) return 0;
    auto root = static_cast<int64_t>(std::sqrt(static_cast<double>(a)));
    return root - (root * root > a);
}
inline int Sqrt(int a) { return static_cast<int>(Sqrt(static_cast<int64_t>(a))); }
inline FFloat Sqrt(FFloat a) { return a < 0 ? 0 : FFloat::Raw(Sqrt(WrapMul(a._val, FFloat::Precision))); }
constexpr FFloat Sqr(FFloat a) { return a * a; }

// Returns the smallest power of two that is at least x, or 0 if it does not fit the type.
template<std::unsigned_integral T> constexpr T RoundPowOfTwo(T x) {
    constexpr T highest = T(1) << (std::numeric_limits<T>::digits - 1);
    return x > highest ? 0 : std::bit_ceil(x);
}
constexpr int CeilPowerOfTwo(int x) { return x <= 0 ? 0 : static_cast<int>(std::bit_ceil(static_cast<uint32_t>(x))); }
constexpr bool IsPowerOfTwo(int x) { return (x & WrapSub(x, 1)) == 0; } // true for 0

constexpr FFloat Round(FFloat val) { // halves toward zero
    int64_t rest = val._val % FFloat::Precision;
    return val - FFloat::Raw(rest) + ((rest > FFloat::HalfPrecision) - (rest < -FFloat::HalfPrecision));
}
constexpr int FloorToInt(FFloat a) { return a.Floor(); }

template<std::signed_integral T> constexpr T Abs(T a) { return a < 0 ? WrapSub<T>(0, a) : a; }
constexpr FFloat Abs(FFloat a) { return a < 0 ? -a : a; }
constexpr int Sign(FFloat val) { return val.CompareTo(0); }
constexpr bool SameSign(FFloat a, FFloat b) { return WrapMul(a._val, b._val) > 0; }

constexpr FFloat ToFloat(FFloat a) { return a; } // converts any number implicitly
constexpr int64_t ToRawFloat(float a) { return FFloat::FloatToLong(a); }
template<std::integral T> constexpr void Swap(T& a, T& b) { std::swap(a, b); }

// The lower bound is tested first: if min > max, values below `min` give `min` and all others give `max`.
template<class T> constexpr T Clamp(T value, std::type_identity_t<T> min, std::type_identity_t<T> max) {
    return value < min ? min : value > max ? max : value;
}
constexpr FFloat Clamp01(FFloat a) { return Clamp(a, 0, 1); }

template<std::integral T> constexpr T Min(T a, T b) { return b < a ? b : a; }
template<std::integral T> constexpr T Max(T a, T b) { return a < b ? b : a; }
constexpr FFloat Min(FFloat a, FFloat b) { return b < a ? b : a; }
constexpr FFloat Max(FFloat a, FFloat b) { return a < b ? b : a; }
// The smallest or largest element of a range, or zero if it is empty.
template<std::ranges::forward_range R> constexpr auto Min(const R& values) {
    auto found = std::ranges::min_element(values);
    return found == std::ranges::end(values) ? std::ranges::range_value_t<R>() : *found;
}
template<std::ranges::forward_range R> constexpr auto Max(const R& values) {
    auto found = std::ranges::max_element(values);
    return found == std::ranges::end(values) ? std::ranges::range_value_t<R>() : *found;
}

// Interpolation steps and vector-scalar products are truncated to 32 bits (about +-214,748).
constexpr FFloat CutTo32Bits(FFloat a) { return FFloat::Raw(static_cast<int32_t>(a._val)); }
constexpr FFloat Lerp(FFloat a, FFloat b, FFloat f) { return a + CutTo32Bits((b - a) * f); } // f is not clamped
constexpr FFloat InverseLerp(FFloat a, FFloat b, FFloat value) {
    return a == b ? FFloat() : Clamp01((value - a) / (b - a));
}

}

}
