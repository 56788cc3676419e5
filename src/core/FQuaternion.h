#pragma once

#include "core/FMatrix.h"

namespace morvane {

// A rotation of the game logic. Euler angles are degrees, applied about z, then x, then y.
//
// Only Lerp, the look rotations and the conversion from matrices renormalize, and every operation loses a little
// precision. Interpolate between two fixed rotations instead of accumulating small ones.
struct FQuaternion {
    FFloat x, y, z, w;

    constexpr FQuaternion() = default;
    constexpr FQuaternion(FFloat x, FFloat y, FFloat z, FFloat w) : x(x), y(y), z(z), w(w) {}
    static constexpr FQuaternion Raw(int64_t x, int64_t y, int64_t z, int64_t w) {
        return {FFloat::Raw(x), FFloat::Raw(y), FFloat::Raw(z), FFloat::Raw(w)};
    }
    constexpr FQuaternion(const Quaternion& q) : x(q.x), y(q.y), z(q.z), w(q.w) {}
    explicit constexpr operator Quaternion() const { return {x.ToFloat(), y.ToFloat(), z.ToFloat(), w.ToFloat()}; }

    static const FQuaternion identity;

    constexpr void Set(FFloat new_x, FFloat new_y, FFloat new_z, FFloat new_w) { *this = {new_x, new_y, new_z, new_w}; }

    constexpr bool operator==(const FQuaternion&) const = default;
    constexpr FFloat& operator[](int index) {
        return index == 0 ? x
            : index == 1  ? y
            : index == 2  ? z
            : index == 3  ? w
                          : throw std::out_of_range("Invalid FQuaternion index!");
    }
    constexpr FFloat operator[](int index) const { return const_cast<FQuaternion&>(*this)[index]; }

    static FQuaternion Euler(FFloat x, FFloat y, FFloat z);
    static FQuaternion Euler(const FVector3& euler) { return Euler(euler.x, euler.y, euler.z); }
    FVector3 eulerAngles() const; // each from 0 to 360
    void eulerAngles(const FVector3& value) { *this = Euler(value); }
    static FQuaternion AngleAxis(FFloat angle, const FVector3& axis); // degrees
    void ToAngleAxis(FFloat& angle, FVector3& axis) const;

    // Rotates +z onto `forward`, with +y as close to `upwards` as possible.
    static FQuaternion LookRotation(const FVector3& forward, const FVector3& upwards = FVector3::up);
    static FMatrix3x3 LookRotationToMatrix(const FVector3& viewVec, const FVector3& upVec);
    void SetLookRotation(const FVector3& view, const FVector3& up = FVector3::up) { *this = LookRotation(view, up); }

    // Not supported in fixed point: both throw std::out_of_range.
    static FQuaternion FromToRotation(const FVector3& fromDirection, const FVector3& toDirection);
    void SetFromToRotation(const FVector3& fromDirection, const FVector3& toDirection) {
        *this = FromToRotation(fromDirection, toDirection);
    }

    static constexpr FFloat Dot(const FQuaternion& a, const FQuaternion& b) {
        return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    }
    static FFloat Angle(
        const FQuaternion& a, const FQuaternion& b); // degrees; rounding can give a few for equal rotations
    static constexpr FQuaternion Inverse(const FQuaternion& rotation) {
        return {-rotation.x, -rotation.y, -rotation.z, rotation.w};
    }

    static FQuaternion Lerp(const FQuaternion& a, const FQuaternion& b, FFloat t); // normalized, along the shorter arc
    static FQuaternion LerpUnclamped(const FQuaternion& a, const FQuaternion& b, FFloat t);
    static FQuaternion Slerp(const FQuaternion& a, const FQuaternion& b, FFloat t); // constant speed, not normalized
    static FQuaternion SlerpUnclamped(const FQuaternion& q1, FQuaternion q2, FFloat t);
    static FQuaternion RotateTowards(const FQuaternion& from, const FQuaternion& to, FFloat maxDegreesDelta);

    static FMatrix3x3 QuaternionToMatrix3x3(const FQuaternion& quat);
    static FMatrix4x4 QuaternionToMatrix4x4(const FQuaternion& q);
    static FQuaternion MatrixToQuaternion(const FMatrix3x3& m);
    static FQuaternion MatrixToQuaternion(const FMatrix4x4& m);
    static FVector3 MatrixToEuler(const FMatrix3x3& m); // radians, each from 0 to a full turn
    static constexpr FFloat RadiansToDegrees = 180 / FMath::PI;

    friend constexpr FQuaternion operator*(const FQuaternion& a, const FQuaternion& b) { // first b, then a
        return {a.w * b.x + b.w * a.x + a.y * b.z - a.z * b.y, b.w * a.y - a.x * b.z + a.w * b.y + a.z * b.x,
            b.w * a.z + a.x * b.y + a.w * b.z - a.y * b.x, a.w * b.w - a.y * b.y - a.z * b.z - a.x * b.x};
    }
    friend FVector3 operator*(const FQuaternion& rotation, const FVector3& point);

    int GetHashCode() const;
    std::string ToString() const; // "(0.000, 0.000, 0.000, 1.000)"
};
inline constexpr FQuaternion FQuaternion::identity(0, 0, 0, 1);

}
