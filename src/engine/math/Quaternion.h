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
    // Points +z along `forward`, with +y as close to `up` as possible. A zero `forward` gives the identity.
    static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::Up);
    // The shortest rotation from one direction to the other.
    static Quaternion FromTo(const Vector3& from, const Vector3& to);

    Vector3 EulerAngles() const; // each in [0, 360)
    Quaternion Inverse() const { return {-x, -y, -z, w}; }
};

// Applies b first, then a.
constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
        a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
constexpr Vector3 operator*(const Quaternion& q, const Vector3& v) {
    Vector3 axis{q.x, q.y, q.z}, twice = Cross(axis, v) * 2.0f;
    return v + twice * q.w + Cross(axis, twice);
}
constexpr float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
Quaternion Normalize(const Quaternion& q); // zero gives the identity

// Lerp and Slerp take the shorter arc, clamp t to 0..1 and normalize. Only Slerp has a constant angular speed.
Quaternion Lerp(const Quaternion& a, const Quaternion& b, float t);
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);
float Angle(const Quaternion& a, const Quaternion& b); // in degrees, 0 to 180
// Interpolates direction and length separately, or linearly if either vector is zero. Clamps t to 0..1.
Vector3 Slerp(const Vector3& a, const Vector3& b, float t);

}
