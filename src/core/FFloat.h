#pragma once

#include "core/Engine.h"
#include "core/Wrapping.h"
#include "engine/base/Numbers.h"

#include <compare>

namespace morvane {

// The number type of all game logic: a fixed-point number with four decimal places, stored as an integer count of
// ten-thousandths, so that a battle is bit-identical on every machine.
//
//     FFloat speed = 2.5f;
//     position += speed * 3 / 4;                 // integers and floats convert implicitly
//     float shown = speed.ToFloat();             // converting back is explicit
//
// Nothing saturates or traps: results wrap in 64 bits, and quotients are truncated toward zero. Division by zero gives
// the dividend if both operands are FFloat, and zero if one is a built-in number. A product does not overflow while its
// operands stay within about 300,000.
struct FFloat {
    static constexpr int64_t Precision = 10000, HalfPrecision = 5000;
    static constexpr float PrecisionFactor = 0.0001f, PrecisionFactorRound = 0.00005f;

    int64_t _val = 0;

    constexpr FFloat() = default;
    template<std::integral T> constexpr FFloat(T whole) : _val(WrapMul(static_cast<int64_t>(whole), Precision)) {}
    template<std::floating_point T> constexpr FFloat(T value) : _val(FloatToLong(value)) {}
    static constexpr FFloat Raw(int64_t val) {
        FFloat result;
        result._val = val;
        return result;
    }

    static const FFloat zero, one, negOne, half;
    static const FFloat MaxValue, MinValue; // FLT_MAX and FLT_MIN are macros of the C library
    static const FFloat EPSILON, INTERVAL_EPSI_LON;
    static const FFloat FRAMEFPS30, FRAMEFPS45, FRAMEFPS60; // frame durations in seconds

    // Rounds positive numbers to the nearest step and truncates negative ones toward zero: -1.0f becomes -0.9999.
    template<std::floating_point T> static constexpr int64_t FloatToLong(T value) {
        constexpr T infinity = std::numeric_limits<T>::infinity();
        T scaled = (value + static_cast<T>(PrecisionFactorRound)) * static_cast<T>(Precision);
        return scaled == infinity ? std::numeric_limits<int64_t>::min() : ToInteger<int64_t>(scaled);
    }
    static constexpr int64_t DoubleToLong(double f) { return FloatToLong(f); }

    constexpr int64_t ToLong() const { return _val / Precision; }
    constexpr int ToInt() const { return static_cast<int>(ToLong()); }
    constexpr int Floor() const { return static_cast<int>(ToLong() - (_val % Precision < 0)); }
    constexpr int Ceil() const { return static_cast<int>(ToLong() + (_val % Precision > 0)); }
    constexpr float ToFloat() const { return static_cast<float>(_val) * PrecisionFactor; }
    constexpr double ToDouble() const { return ToFloat(); }
    explicit constexpr operator int() const { return ToInt(); }
    explicit constexpr operator short() const { return static_cast<short>(ToLong()); }
    explicit constexpr operator float() const { return ToFloat(); }
    explicit constexpr operator double() const { return static_cast<double>(_val) * PrecisionFactor; } // full precision

    friend constexpr bool operator==(FFloat a, FFloat b) = default;
    friend constexpr auto operator<=>(FFloat a, FFloat b) = default;
    constexpr int CompareTo(FFloat other) const { return (_val > other._val) - (_val < other._val); }

    friend constexpr FFloat operator+(FFloat a, FFloat b) { return Raw(WrapAdd(a._val, b._val)); }
    friend constexpr FFloat operator-(FFloat a, FFloat b) { return Raw(WrapSub(a._val, b._val)); }
    friend constexpr FFloat operator-(FFloat a) { return 0 - a; }
    friend constexpr FFloat operator*(FFloat a, FFloat b) { return Raw(WrapMul(a._val, b._val) / Precision); }
    friend constexpr FFloat operator/(FFloat a, FFloat b) { return b._val == 0 ? a : Quotient(a, b); }
    friend constexpr FFloat operator%(FFloat a, FFloat b) {
        if (b._val == 0) return a;
        return b._val == -1 ? FFloat() : Raw(a._val % b._val);
    }

    template<std::integral T> friend constexpr FFloat operator*(FFloat a, T n) { return Raw(WrapMul(a._val, n)); }
    template<std::integral T> friend constexpr FFloat operator*(T n, FFloat a) { return a * n; }
    template<std::integral T> friend constexpr FFloat operator/(FFloat a, T n) {
        return n == 0 ? FFloat() : Raw(WrapDiv(a._val, n));
    }
    template<std::floating_point T> friend constexpr FFloat operator/(FFloat a, T value) {
        FFloat divisor = value;
        return divisor._val == 0 ? FFloat() : Quotient(a, divisor);
    }
    template<class T>
        requires std::is_arithmetic_v<T>
    friend constexpr FFloat operator/(T n, FFloat a) { return a._val == 0 ? FFloat() : Quotient(n, a); }

    template<class T> constexpr FFloat& operator+=(T other) { return *this = *this + other; }
    template<class T> constexpr FFloat& operator-=(T other) { return *this = *this - other; }
    template<class T> constexpr FFloat& operator*=(T other) { return *this = *this * other; }
    template<class T> constexpr FFloat& operator/=(T other) { return *this = *this / other; }
    constexpr FFloat& operator%=(FFloat other) { return *this = *this % other; }

    constexpr int GetHashCode() const { return static_cast<int>(_val); }
    std::string ToString() const; // three decimals
    [[nodiscard]] static bool TryParse(std::string_view intPut, FFloat& outV);

private:
    static constexpr FFloat Quotient(FFloat a, FFloat b) { return Raw(WrapDiv(WrapMul(a._val, Precision), b._val)); }
};

inline constexpr FFloat FFloat::zero, FFloat::one = 1, FFloat::negOne = -1, FFloat::half = Raw(HalfPrecision);
inline constexpr FFloat FFloat::MaxValue = Raw(std::numeric_limits<int64_t>::max());
inline constexpr FFloat FFloat::MinValue = Raw(std::numeric_limits<int64_t>::min());
inline constexpr FFloat FFloat::EPSILON = Raw(1), FFloat::INTERVAL_EPSI_LON = Raw(1);
inline constexpr FFloat FFloat::FRAMEFPS30 = 0.033333f, FFloat::FRAMEFPS45 = 0.022222f, FFloat::FRAMEFPS60 = 0.016666f;

// To truncate a sum of products only once, add the full products and rescale the sum. They are unsigned so they can
// wrap.
//     FFloat dot = Rescale(FullProduct(a.x, b.x) + FullProduct(a.y, b.y));
constexpr uint64_t FullProduct(FFloat a, FFloat b) {
    return static_cast<uint64_t>(a._val) * static_cast<uint64_t>(b._val);
}
constexpr FFloat Rescale(uint64_t products) { return FFloat::Raw(static_cast<int64_t>(products) / FFloat::Precision); }

}
