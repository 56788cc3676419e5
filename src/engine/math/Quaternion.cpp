#include "engine/math/Quaternion.h"

namespace engine {

// The length of the axis must be 1.
static Quaternion Turn(float degrees, const Vector3& axis) {
    float half = degrees * ToRadians / 2;
    Vector3 v = axis * std::sin(half);
    return {v.x, v.y, v.z, std::cos(half)};
}

Quaternion Quaternion::AngleAxis(float degrees, const Vector3& axis) { return Turn(degrees, Normalize(axis)); }

Quaternion Quaternion::Euler(const Vector3& degrees) {
    const Quaternion heading = Turn(degrees.y, Vector3::Up);
    if (degrees.x == 0 && degrees.z == 0) return {0, heading.y + 0.0f, 0, heading.w}; // no -0, as from the products
    return heading * Turn(degrees.x, Vector3::Right) * Turn(degrees.z, Vector3::Forward);
}

// Converts an orthonormal basis to a quaternion.
static Quaternion FromBasis(const Vector3& right, const Vector3& up, const Vector3& forward) {
    float trace = right.x + up.y + forward.z;
    if (trace > 0) {
        float s = std::sqrt(trace + 1) * 2;
        return {(up.z - forward.y) / s, (forward.x - right.z) / s, (right.y - up.x) / s, s / 4};
    }
    if (right.x > up.y && right.x > forward.z) {
        float s = std::sqrt(1 + right.x - up.y - forward.z) * 2;
        return {s / 4, (right.y + up.x) / s, (forward.x + right.z) / s, (up.z - forward.y) / s};
    }
    if (up.y > forward.z) {
        float s = std::sqrt(1 + up.y - right.x - forward.z) * 2;
        return {(right.y + up.x) / s, s / 4, (up.z + forward.y) / s, (forward.x - right.z) / s};
    }
    float s = std::sqrt(1 + forward.z - right.x - up.y) * 2;
    return {(forward.x + right.z) / s, (up.z + forward.y) / s, s / 4, (right.y - up.x) / s};
}

Quaternion Quaternion::LookRotation(const Vector3& forward, const Vector3& up) {
    Vector3 z = Normalize(forward);
    if (z == Vector3::Zero) return {};
    Vector3 x = Normalize(Cross(up, z));
    if (x == Vector3::Zero) return FromTo(Vector3::Forward, z);
    return Normalize(FromBasis(x, Cross(z, x), z));
}

Quaternion Quaternion::FromTo(const Vector3& from, const Vector3& to) {
    Vector3 a = Normalize(from), b = Normalize(to);
    float cosine = Dot(a, b);
    if (cosine < -0.999999f) { // opposite directions: half a turn about any perpendicular axis
        Vector3 axis = Cross(std::abs(a.x) < 0.9f ? Vector3::Right : Vector3::Up, a);
        return AngleAxis(180, axis);
    }

    Vector3 axis = Cross(a, b);
    return Normalize(Quaternion{axis.x, axis.y, axis.z, 1 + cosine});
}

static float Positive(float radians) {
    float degrees = radians * ToDegrees;
    if (degrees < 0) degrees += 360;
    return degrees >= 360 ? 0 : degrees;
}

Vector3 Quaternion::EulerAngles() const {
    // The matrix elements are computed in double, because they nearly cancel when looking straight up or down. The
    // angles are computed in float, whose functions give the same results on every machine.
    double x = this->x, y = this->y, z = this->z, w = this->w;
    auto angle = [](double sine, double cosine) {
        return std::atan2(static_cast<float>(sine), static_cast<float>(cosine));
    };
    double sideways = 2 * (w * y + x * z), ahead = w * w - x * x - y * y + z * z;
    double cosX = std::sqrt(sideways * sideways + ahead * ahead), pitch = angle(2 * (w * x - y * z), cosX);

    if (cosX < 1e-6) // gimbal lock: z and y rotate about the same axis, so y takes it all
        return {Positive(pitch), Positive(2 * angle(y, w)), 0};
    return {Positive(pitch), Positive(angle(sideways, ahead)),
        Positive(angle(2 * (w * z + x * y), w * w - x * x + y * y - z * z))};
}

Quaternion Normalize(const Quaternion& q) {
    float length = std::sqrt(Dot(q, q));
    if (length < 1e-12f) return {};
    return {q.x / length, q.y / length, q.z / length, q.w / length};
}

static Quaternion Blend(const Quaternion& a, float weightA, const Quaternion& b, float weightB) {
    return Normalize(Quaternion{a.x * weightA + b.x * weightB, a.y * weightA + b.y * weightB,
        a.z * weightA + b.z * weightB, a.w * weightA + b.w * weightB});
}

Quaternion Lerp(const Quaternion& a, const Quaternion& b, float t) {
    t = Clamp01(t);
    return Blend(a, 1 - t, b, Dot(a, b) < 0 ? -t : t);
}

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t) {
    t = Clamp01(t);
    float cosine = Dot(a, b), side = cosine < 0 ? -1.0f : 1.0f;
    cosine *= side;
    if (cosine > 0.9995f) return Lerp(a, b, t);

    float angle = std::acos(cosine), sine = std::sin(angle);
    return Blend(a, std::sin((1 - t) * angle) / sine, b, side * std::sin(t * angle) / sine);
}

Vector3 Slerp(const Vector3& a, const Vector3& b, float t) {
    float lengthA = Length(a), lengthB = Length(b);
    t = Clamp01(t);
    if (lengthA == 0 || lengthB == 0) return Lerp(a, b, t);
    return Slerp(Quaternion(), Quaternion::FromTo(a, b), t) * a * (Lerp(lengthA, lengthB, t) / lengthA);
}

float Angle(const Quaternion& a, const Quaternion& b) {
    Quaternion turn = a.Inverse() * b;
    return 2 * std::atan2(Length(Vector3{turn.x, turn.y, turn.z}), std::abs(turn.w)) * ToDegrees;
}

}
