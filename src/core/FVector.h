/*
 * Gives the fixed-point vectors their arithmetic, conversions and constants. The base template
 * receives the concrete vector as V and works through V::Each, so FVector2 and FVector3 share
 * sums, scaling, dot products and lengths and add what differs between them, such as cross
 * products and division. FVector4 and FVector3Int stand apart and hold data with comparison, hash
 * and text. The free functions at the end forward to the vectors or build on their operators.
 */
#pragma once

#include "core/FMath.h"
#include "engine/math/Vector.h"

#include <stdexcept>
#include <string>
#include <vector>

namespace morvane {

// The operations shared by the fixed-point vectors. Sums are exact. Products with a scalar are truncated to 32 bits per
// component (about +-214,748). Dot products and lengths are rescaled only once, after summing. `V::Each(f)` builds a
// vector by calling f with a pointer to each component.
template<class V> struct FVectorOperations {
    // The vectors default their own ==, which compares the base as well, so this empty base needs
    // one.
    bool operator==(const FVectorOperations&) const = default;

    friend constexpr V operator+(const V& a, const V& b) {
        return V::Each([&](auto i) { return a.*i + b.*i; });
    }
    friend constexpr V operator-(const V& a, const V& b) {
        return V::Each([&](auto i) { return a.*i - b.*i; });
    }
    friend constexpr V operator-(const V& a) {
        return V::Each([&](auto i) { return -(a.*i); });
    }
    friend constexpr V operator*(const V& a, FFloat s) {
        return V::Each([&](auto i) { return FMath::CutTo32Bits(a.*i * s); });
    }
    friend constexpr V operator*(FFloat s, const V& a) { return a * s; }

    friend constexpr V& operator+=(V& a, const V& b) { return a = a + b; }
    friend constexpr V& operator-=(V& a, const V& b) { return a = a - b; }
    // S is left open so that the operator * of V decides: a scalar, an integer for FVector2, or
    // another FVector3 component by component.
    template<class S> friend constexpr V& operator*=(V& a, const S& s) { return a = a * s; }
    template<class S> friend constexpr V& operator/=(V& a, const S& s) { return a = a / s; }

    static constexpr FFloat Dot(const V& a, const V& b) { return Rescale(FullDot(a, b)); }
    static constexpr uint64_t FullDot(const V& a, const V& b) { // not yet rescaled
        // Unsigned addition wraps without undefined behaviour, so a partial sum may overflow as
        // long as the total fits. Callers that need the sign convert the result to int64_t.
        uint64_t sum = 0;
        // Each serves as a loop here; the lambda returns a dummy because Each builds a vector from
        // the results.
        V::Each([&](auto i) {
            sum += FullProduct(a.*i, b.*i);
            return FFloat();
        });
        return sum;
    }
    constexpr FFloat sqrMagnitude() const { return Dot(Self(), Self()); }
    static constexpr FFloat SqrMagnitude(const V& vec) { return vec.sqrMagnitude(); }
    constexpr int64_t RawSqrMagnitude() const { return static_cast<int64_t>(FullDot(Self(), Self())); }
    // The sum carries the square of FFloat::Precision, so its root already is a raw value. (3, 4)
    // gives 25 times that square and a length of 5.
    FFloat magnitude() const { return FFloat::Raw(FMath::Sqrt(RawSqrMagnitude())); }

    // A zero vector stays unchanged, and so does a vector so long that its squared length wraps.
    V normalized() const {
        V copy = Self();
        return copy.Normalize();
    }
    V Normalize(FFloat newMagn = 1) { // in place; returns the result, or zero if there is no direction
        int64_t length = magnitude()._val;
        if (length == 0) return V();
        // Multiplying first keeps digits that a rounded quotient would lose: (3, 4) set to length
        // 10 gives 3 * 10 / 5 = 6 and 4 * 10 / 5 = 8. Dividing by the raw length takes out the
        // second scale factor.
        return static_cast<V&>(*this) =
                   V::Each([&](auto i) { return FFloat::Raw(WrapMul((Self().*i)._val, newMagn._val) / length); });
    }
    // Works on a copy, and returns zero where normalized() returns a too long vector unchanged.
    static V Normalize(V hs) { return hs.Normalize(); }

    static constexpr V Lerp(const V& a, const V& b, FFloat f) { // f is clamped to 0..1
        f = FMath::Clamp01(f);
        return V::Each([&](auto i) { return FMath::Lerp(a.*i, b.*i, f); });
    }
    static constexpr V Min(const V& a, const V& b) {
        return V::Each([&](auto i) { return FMath::Min(a.*i, b.*i); });
    }
    static constexpr V Max(const V& a, const V& b) {
        return V::Each([&](auto i) { return FMath::Max(a.*i, b.*i); });
    }

private:
    // The cast is valid only while V derives from the base made for V itself.
    constexpr const V& Self() const { return static_cast<const V&>(*this); }
};

// FVector2 refers to FVector3 before its definition, so the conversions between them are defined
// further down.
struct FVector3;

// Returns the exception instead of throwing it, so that the throw can stand inside the conditional
// expressions of the index operators.
std::out_of_range BadVectorIndex(int index);

// A point in the ground plane or on the screen.
struct FVector2 : FVectorOperations<FVector2> {
    FFloat x, y;

    constexpr FVector2() = default;
    constexpr FVector2(FFloat x, FFloat y) : x(x), y(y) {}
    static constexpr FVector2 Raw(int64_t x, int64_t y) { return {FFloat::Raw(x), FFloat::Raw(y)}; }
    template<class F> static constexpr FVector2 Each(F f) { return {f(&FVector2::x), f(&FVector2::y)}; }
    // Takes x and y, so it does not undo ToInt3: (1, 2) becomes (1, 0, 2) and returns as (1, 0).
    constexpr FVector2(const FVector3& v); // drops z
    constexpr FVector3 ToInt3() const;     // maps to the ground plane: (x, 0, y)
    constexpr int64_t rawSqrMagnitude() const { return RawSqrMagnitude(); }

    // The type is still incomplete here, so constants of it can only be declared; their constexpr
    // definitions follow once both structs are complete.
    static const FVector2 zero, one, half, up, down, right, left;

    constexpr bool operator==(const FVector2&) const = default;
    constexpr FFloat& operator[](int index) { return index == 0 ? x : index == 1 ? y : throw BadVectorIndex(index); }
    constexpr FFloat operator[](int index) const { return const_cast<FVector2&>(*this)[index]; }

    // Whole-number factors skip the cut to 32 bits that FFloat factors get.
    template<std::integral T> friend constexpr FVector2 operator*(const FVector2& a, T n) { return {a.x * n, a.y * n}; }
    template<std::integral T> friend constexpr FVector2 operator*(T n, const FVector2& a) { return a * n; }
    template<std::integral T> friend constexpr FVector2 operator/(const FVector2& a, T n) { return {a.x / n, a.y / n}; }
    friend constexpr FVector2 operator/(const FVector2& a, FFloat s) { // zero for s = 0, unlike FVector3
        if (s == 0) return {};
        return {FMath::CutTo32Bits(a.x / s), FMath::CutTo32Bits(a.y / s)};
    }

    // Positive when b lies counter-clockwise from a: right and up give 1. Subtracting before the
    // rescale rounds once.
    static constexpr FFloat Cross(const FVector2& a, const FVector2& b) {
        return Rescale(FullProduct(a.x, b.y) - FullProduct(a.y, b.x));
    }
    using FVectorOperations::Max;
    using FVectorOperations::Min;
    // A member of the same name hides the static function of the base, hence the using
    // declarations above.
    constexpr void Min(const FVector2& r) { *this = Min(*this, r); }
    constexpr void Max(const FVector2& r) { *this = Max(*this, r); }

    static constexpr int ROTATE_CW_90 = 1, ROTATE_CW_180 = 2, ROTATE_CW_270 = 3, ROTATE_CW_360 = 4;
    static FVector2 Rotate(const FVector2& v, int r); // clockwise by quarter turns, exactly
    FVector2 Rotate(FFloat deg) const;                // counter-clockwise

    int GetHashCode() const;
    std::string ToString() const; // "(1.5,2)"
};

// Positions, directions and speeds of the game logic.
struct FVector3 : FVectorOperations<FVector3> {
    FFloat x, y, z;

    constexpr FVector3() = default;
    constexpr FVector3(FFloat x, FFloat y, FFloat z) : x(x), y(y), z(z) {}
    static constexpr FVector3 Raw(int64_t x, int64_t y, int64_t z) {
        return {FFloat::Raw(x), FFloat::Raw(y), FFloat::Raw(z)};
    }
    template<class F> static constexpr FVector3 Each(F f) {
        return {f(&FVector3::x), f(&FVector3::y), f(&FVector3::z)};
    }
    // Leaves z at zero, so (1, 2) becomes (1, 2, 0); ToInt3 puts y into z instead.
    constexpr FVector3(const FVector2& v) : x(v.x), y(v.y) {}
    // Unlike a single float, the components of an engine vector are truncated without a bias: -1.0f is exactly -1.
    constexpr FVector3(const Vector3& v) : FVector3(Raw(Cut(v.x), Cut(v.y), Cut(v.z))) {}
    explicit constexpr operator Vector3() const { return {x.ToFloat(), y.ToFloat(), z.ToFloat()}; }

    static const FVector3 zero, one, negOne, half, infinity, max, min, zZero;
    static const FVector3 forward, up, right, back, down, left;

    constexpr bool operator==(const FVector3&) const = default;
    constexpr FFloat& operator[](int index) {
        return index == 0 ? x : index == 1 ? y : index == 2 ? z : throw BadVectorIndex(index);
    }
    constexpr FFloat operator[](int index) const { return const_cast<FVector3&>(*this)[index]; }

    friend constexpr FVector3 operator*(const FVector3& a, const FVector3& b) {
        return Each([&](auto i) { return FMath::CutTo32Bits(a.*i * b.*i); });
    }
    friend constexpr FVector3 operator/(const FVector3& a, FFloat s) { // by zero: unchanged
        return s == 0 ? a : Each([&](auto i) { return FMath::CutTo32Bits(a.*i / s); });
    }
    constexpr FVector3 abs() const {
        return Each([&](auto i) { return FMath::Abs(this->*i); });
    }

    // The order of the operands sets the sign: up with forward gives right, forward with up gives
    // left.
    static constexpr FVector3 Cross(const FVector3& l, const FVector3& r) {
        return {Rescale(FullProduct(l.y, r.z) - FullProduct(l.z, r.y)),
            Rescale(FullProduct(l.z, r.x) - FullProduct(l.x, r.z)),
            Rescale(FullProduct(l.x, r.y) - FullProduct(l.y, r.x))};
    }
    // onNormal needs no unit length, since its square is divided out: (3, 4, 0) onto (2, 0, 0) has
    // along = 6 and squared = 4, so x = 2 * 6 / 4 = 3. A nearly zero onNormal gives zero.
    static constexpr FVector3 Project(const FVector3& vector, const FVector3& onNormal) {
        FFloat squared = onNormal.sqrMagnitude(), along = Dot(vector, onNormal);
        if (squared < FFloat::EPSILON) return {};
        return Each([&](auto i) { return onNormal.*i * along / squared; });
    }

    int GetHashCode() const;
    std::string ToString() const;                                                // "(1.00,2.00,3.00)"
    [[nodiscard]] static bool TryParse(std::string_view intPut, FVector3& outV); // "1,2,3"
    [[nodiscard]] static bool TryParse(const std::vector<std::string>& vDatas, int offset, FVector3& outV);

private:
    static constexpr int64_t Cut(float value) { return ToInteger<int64_t>(value * FFloat::Precision); }
};

inline constexpr FVector3 FVector3::zero,
    FVector3::one(1, 1, 1), FVector3::negOne(-1, -1, -1), FVector3::half(0.5f, 0.5f, 0.5f);
// infinity is an ordinary finite value equal to max. max has to be defined first, because the
// other two are computed from it.
inline constexpr FVector3 FVector3::max = Raw(1566804069, 1566804069, 1566804069), // MaxValue cut to 32 bits
    FVector3::infinity = max, FVector3::min = -max;
// As a factor, zZero clears the height: (3, 5, 7) becomes (3, 0, 7).
inline constexpr FVector3 FVector3::forward(0, 0, 1), FVector3::up(0, 1, 0), FVector3::right(1, 0, 0),
    FVector3::back(0, 0, -1), FVector3::down(0, -1, 0), FVector3::left(-1, 0, 0), FVector3::zZero(1, 0, 1);

constexpr FVector2::FVector2(const FVector3& v) : x(v.x), y(v.y) {}
constexpr FVector3 FVector2::ToInt3() const { return {x, 0, y}; }
inline constexpr FVector2 FVector2::zero, FVector2::one(1, 1), FVector2::half(0.5f, 0.5f), FVector2::up(0, 1),
    FVector2::down(0, -1), FVector2::right(1, 0), FVector2::left(-1, 0);

// A row or column of a matrix.
struct FVector4 {
    FFloat x, y, z, w;

    constexpr FVector4() = default;
    constexpr FVector4(FFloat x, FFloat y, FFloat z, FFloat w) : x(x), y(y), z(z), w(w) {}
    // w stays zero, and the way back drops w without dividing by it.
    constexpr FVector4(const FVector3& v) : x(v.x), y(v.y), z(v.z) {}
    constexpr operator FVector3() const { return {x, y, z}; }

    static const FVector4 zero, one, half, positiveInfinity, negativeInfinity;

    constexpr bool operator==(const FVector4&) const = default;
    int GetHashCode() const;
    std::string ToString() const; // "(1.0, 2.0, 3.0, 4.0)"
};
// The infinities take the full FFloat range, not the 32-bit cut of FVector3::infinity.
inline constexpr FVector4 FVector4::zero, FVector4::one(1, 1, 1, 1), FVector4::half(0.5f, 0.5f, 0.5f, 0.5f),
    FVector4::positiveInfinity(FFloat::MaxValue, FFloat::MaxValue, FFloat::MaxValue, FFloat::MaxValue),
    FVector4::negativeInfinity(FFloat::MinValue, FFloat::MinValue, FFloat::MinValue, FFloat::MinValue);

// Integer grid coordinates.
struct FVector3Int {
    int x = 0, y = 0, z = 0;

    static const FVector3Int zero;

    constexpr bool operator==(const FVector3Int&) const = default;
    int GetHashCode() const;
    std::string ToString() const; // "(1, 2, 3)"
};
inline constexpr FVector3Int FVector3Int::zero{};

namespace FMath {

// Unlike the vectors' own Lerp, these two do not clamp f.
constexpr FVector2 Lerp(const FVector2& a, const FVector2& b, FFloat f) { return a + (b - a) * f; }
// Going from 1 to 3 with f = 2 gives 5. The product with f is cut to 32 bits before a is added.
constexpr FVector3 Lerp(const FVector3& a, const FVector3& b, FFloat f) { return a + (b - a) * f; }

constexpr FFloat Dot(const FVector2& u, const FVector2& v) { return FVector2::Dot(u, v); }
constexpr FFloat Dot(const FVector3& lhs, const FVector3& rhs) { return FVector3::Dot(lhs, rhs); }
constexpr FFloat Dot2D(const FVector2& u, const FVector2& v) { return FVector2::Dot(u, v); }
constexpr FFloat Cross2D(const FVector2& u, const FVector2& v) { return FVector2::Cross(u, v); }
constexpr FVector3 Cross(const FVector3& lhs, const FVector3& rhs) { return FVector3::Cross(lhs, rhs); }

FFloat AngleInt(const FVector3& lhs, const FVector3& rhs);                 // between unit vectors
FVector3 MoveTowards(const FVector3& from, const FVector3& to, FFloat dt); // by at most dt

// Transforms a local point by three axes (or by `forward` and the world's up) and a translation.
constexpr FVector3 Transform(const FVector3& point, const FVector3& axis_x, const FVector3& axis_y,
    const FVector3& axis_z, const FVector3& trans) {
    // Adds up the axes weighted by the components of the point, rescaling once per result. Axes of
    // other than unit length scale the point.
    return trans + FVector3::Each([&](auto i) {
        return Rescale(
            FullProduct(point.x, axis_x.*i) + FullProduct(point.y, axis_y.*i) + FullProduct(point.z, axis_z.*i));
    });
}
// The x axis is up crossed with forward, so forward should be level and of unit length. With
// forward (1, 0, 0) it is (0, 0, -1), and the point (2, 0, 3) gives the offset (3, 0, -2).
constexpr FVector3 Transform(const FVector3& point, const FVector3& forward, const FVector3& trans) {
    return Transform(point, {forward.z, 0, -forward.x}, FVector3::up, forward, trans);
}
// These overloads scale the point first, and truncate the offset from `trans` to 32 bits.
FVector3 Transform(const FVector3& point, const FVector3& axis_x, const FVector3& axis_y, const FVector3& axis_z,
    const FVector3& trans, const FVector3& scale);
FVector3 Transform(const FVector3& point, const FVector3& forward, const FVector3& trans, const FVector3& scale);

}

}
