#pragma once

#include "engine/math/Vector.h"

namespace engine {

// A rotation. Euler angles are degrees, applied about z, then x, then y.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;
    bool operator==(const Quaternion&) const = default;
    FIELDS(x, y, z, w)

    static Quaternion Euler(const Vector3& degrees);
    static Quaternion Euler(float x, float y, float z) { return Euler(Vector3{x, y, z}); }
    static Quaternion AngleAxis(float degrees, const Vector3& axis);
    // Turns +z towards `forward` and +y as near to `up` as that allows; a zero `forward` gives no rotation.
    static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::Up);
    // The shortest rotation from one direction to the other.
    static Quaternion FromTo(const Vector3& from, const Vector3& to);

    Vector3 EulerAngles() const; // each in [0, 360)
    Quaternion Inverse() const { return {-x, -y, -z, w}; }
};

// First b, then a.
constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
        a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
constexpr Vector3 operator*(const Quaternion& q, const Vector3& v) {
    Vector3 axis{q.x, q.y, q.z}, twice = Cross(axis, v) * 2.0f;
    return v + twice * q.w + Cross(axis, twice);
}
constexpr float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
Quaternion Normalize(const Quaternion& q);                           // no rotation if it is zero
Quaternion Lerp(const Quaternion& a, const Quaternion& b, float t);  // normalised, the shorter way, t clamped to 0..1
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t); // likewise, at an even speed
float Angle(const Quaternion& a, const Quaternion& b);               // degrees between them, 0 to 180
// The direction turns and the length changes, both at an even speed; linear from or to zero. t is clamped to 0..1.
Vector3 Slerp(const Vector3& a, const Vector3& b, float t);

// Stored column by column; a point is a column to the right of the matrix. Clip space is -1..1 in all three axes and
// view space looks along -z.
struct Matrix4x4 {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    bool operator==(const Matrix4x4&) const = default;

    float& operator()(int row, int column) { return m[column * 4 + row]; }
    float operator()(int row, int column) const { return m[column * 4 + row]; }
    Vector4 Column(int i) const { return {m[i * 4], m[i * 4 + 1], m[i * 4 + 2], m[i * 4 + 3]}; }
    Vector4 Row(int i) const { return {m[i], m[4 + i], m[8 + i], m[12 + i]}; }
    void SetColumn(int i, const Vector4& column);

    static Matrix4x4 TRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
    static Matrix4x4 Translate(const Vector3& offset) { return TRS(offset, {}, Vector3::One); }
    static Matrix4x4 Perspective(float verticalDegrees, float aspect, float near, float far);
    static Matrix4x4 Ortho(float left, float right, float bottom, float top, float near, float far);

    Vector3 MultiplyPoint(const Vector3& point) const;      // with division by w
    Vector3 MultiplyPoint3x4(const Vector3& point) const;   // for matrices without perspective
    Vector3 MultiplyVector(const Vector3& direction) const; // no translation
    Matrix4x4 Inverse() const;                              // all zero if there is none
};
Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b);
Vector4 operator*(const Matrix4x4& a, const Vector4& v);

}
