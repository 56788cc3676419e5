/*
 * Builds, measures and blends fixed-point rotations. Euler angles and axis turns become
 * quaternions through the sine and cosine of half the angle, while Euler output, look rotations
 * and the turning of points go through a 3x3 matrix whose columns are the turned axes. The clamped
 * blends limit t and hand over to the unclamped ones, and RotateTowards turns a step in degrees
 * into such a t. Inputs are taken to have unit length, since the matrix and angle formulas do not
 * divide by it.
 */
#include "core/FQuaternion.h"

namespace morvane {

static FQuaternion Normalized(const FQuaternion& q) {
    FFloat length = FMath::Sqrt(FQuaternion::Dot(q, q));
    return {q.x / length, q.y / length, q.z / length, q.w / length};
}

FQuaternion FQuaternion::Euler(FFloat x, FFloat y, FFloat z) {
    auto about = [](FFloat FQuaternion::*axis, FFloat degrees) {
        // Degrees * pi / 360 is the half angle in radians: 90 gives pi / 4. Multiplying before the
        // single division keeps the digits.
        int64_t halfAngle = WrapMul(degrees._val, FMath::LPI) / (360 * FFloat::Precision);
        FQuaternion turn;
        FMath::SinCos(turn.*axis, turn.w, FFloat::Raw(halfAngle));
        return turn;
    };

    // Factors added on the right act earlier, so y must come first here to be applied last. A zero
    // x or z is skipped, which spares the rounding of a product.
    FQuaternion rotation = about(&FQuaternion::y, y);
    if (x != 0) rotation = rotation * about(&FQuaternion::x, x);
    if (z != 0) rotation = rotation * about(&FQuaternion::z, z);
    return rotation;
}

FVector3 FQuaternion::eulerAngles() const { return MatrixToEuler(QuaternionToMatrix3x3(*this)) * RadiansToDegrees; }

FVector3 FQuaternion::MatrixToEuler(const FMatrix3x3& m) {
    FVector3 angles;
    // At x = -90 or 90 degrees, y and z turn about the same line and cannot be told apart, so z is
    // set to 0 and y takes the whole turn.
    if (m(1, 2) >= 1) angles = {-FMath::PIHalf, FMath::Atan2(-m(0, 1), m(0, 0)), 0};
    else if (m(1, 2) <= -1) angles = {FMath::PIHalf, FMath::Atan2(m(0, 1), m(0, 0)), 0};
    else angles = {FMath::Asin(-m(1, 2)), FMath::Atan2(m(0, 2), m(2, 2)), FMath::Atan2(m(1, 0), m(1, 1))};

    for (FFloat* angle : {&angles.x, &angles.y, &angles.z})
        if (*angle < 0) *angle += FMath::PI2;
    return angles;
}

FQuaternion FQuaternion::AngleAxis(FFloat angle, const FVector3& axis) {
    FVector3 unit = axis.normalized();
    FFloat s, c;
    FMath::SinCos(s, c, FFloat::half * (angle * FMath::Deg2Rad));
    return {s * unit.x, s * unit.y, s * unit.z, c};
}

void FQuaternion::ToAngleAxis(FFloat& angle, FVector3& axis) const {
    FFloat radians = FMath::Acos(w) * 2;
    angle = radians * 180 / FMath::PI;
    FFloat factor = 1 / FMath::Sqrt(1 - w * w);
    axis = radians == 0 ? FVector3::right : FVector3(x * factor, y * factor, z * factor);
}

FQuaternion FQuaternion::LookRotation(const FVector3& forward, const FVector3& upwards) {
    return MatrixToQuaternion(LookRotationToMatrix(forward, upwards));
}

FMatrix3x3 FQuaternion::LookRotationToMatrix(const FVector3& viewVec, const FVector3& upVec) {
    FVector3 view = viewVec / viewVec.magnitude();
    // upVec may have any length but must not be parallel to view, or right stays zero. view and
    // right are perpendicular unit vectors, so their cross product needs no scaling.
    FVector3 right = FVector3::Cross(upVec, view);
    right /= right.magnitude();
    return {right, FVector3::Cross(view, right), view};
}

FQuaternion FQuaternion::FromToRotation(const FVector3&, const FVector3&) { throw std::out_of_range("Not Available!"); }

FFloat FQuaternion::Angle(const FQuaternion& a, const FQuaternion& b) {
    // q and -q are the same rotation, hence the absolute value; the cap keeps rounding from
    // leaving the range of Acos. A dot product of 0.7071 gives 45 degrees here and 90 in the
    // result.
    FFloat half = FMath::Acos(FMath::Min(FMath::Abs(Dot(a, b)), 1));
    return Rescale(FullProduct(half, RadiansToDegrees) * 2);
}

FQuaternion FQuaternion::Lerp(const FQuaternion& a, const FQuaternion& b, FFloat t) {
    return LerpUnclamped(a, b, FMath::Clamp01(t));
}

FQuaternion FQuaternion::LerpUnclamped(const FQuaternion& a, const FQuaternion& b, FFloat t) {
    int sign = Dot(a, b) < 0 ? -1 : 1;
    auto mix = [&](FFloat from, FFloat to) { return from + (sign * to - from) * t; };
    return Normalized({mix(a.x, b.x), mix(a.y, b.y), mix(a.z, b.z), mix(a.w, b.w)});
}

FQuaternion FQuaternion::Slerp(const FQuaternion& a, const FQuaternion& b, FFloat t) {
    return SlerpUnclamped(a, b, FMath::Clamp01(t));
}

FQuaternion FQuaternion::SlerpUnclamped(const FQuaternion& q1, FQuaternion q2, FFloat t) {
    FFloat dot = Dot(q1, q2);
    if (dot < 0) {
        dot = -dot;
        q2 = {-q2.x, -q2.y, -q2.z, -q2.w};
    }
    // Acos and the division by the sine need a dot product below 1. Lerp clamps t, so this path
    // does not extrapolate.
    if (dot >= 1) return Lerp(q1, q2, t);

    FFloat angle = FMath::Acos(dot);
    FFloat factor = 1 / FMath::Sin(angle), share1 = FMath::Sin(angle * (1 - t)), share2 = FMath::Sin(t * angle);
    auto mix = [&](FFloat a, FFloat b) { return (b * share2 + share1 * a) * factor; };
    return {mix(q1.x, q2.x), mix(q1.y, q2.y), mix(q1.z, q2.z), mix(q1.w, q2.w)};
}

FQuaternion FQuaternion::RotateTowards(const FQuaternion& from, const FQuaternion& to, FFloat maxDegreesDelta) {
    FFloat angle = Angle(from, to);
    // With 90 degrees to go and a limit of 30, t is 1/3; the cap at 1 keeps a large step from
    // passing `to`.
    return angle == 0 ? to : SlerpUnclamped(from, to, FMath::Min(1, maxDegreesDelta / angle));
}

FMatrix3x3 FQuaternion::QuaternionToMatrix3x3(const FQuaternion& quat) {
    auto [x, y, z, w] = quat;
    auto twice = [](FFloat a, FFloat b) { return Rescale(FullProduct(a, b) * 2); };
    FFloat xx = twice(x, x), yy = twice(y, y), zz = twice(z, z), xy = twice(x, y), xz = twice(x, z), yz = twice(y, z),
           wx = twice(w, x), wy = twice(w, y), wz = twice(w, z);
    // Each braced group is a column. A quarter turn about y has y = w = 0.7071, so yy and wy are 1
    // and the last column is (1, 0, 0): +z turns to +x.
    return {{1 - yy - zz, xy + wz, xz - wy}, {xy - wz, 1 - xx - zz, yz + wx}, {xz + wy, yz - wx, 1 - xx - yy}};
}

FMatrix4x4 FQuaternion::QuaternionToMatrix4x4(const FQuaternion& q) {
    FMatrix3x3 m = QuaternionToMatrix3x3(q);
    return {m.GetColumn(0), m.GetColumn(1), m.GetColumn(2), {0, 0, 0, 1}};
}

FQuaternion FQuaternion::MatrixToQuaternion(const FMatrix3x3& m) {
    FQuaternion q;
    FFloat trace = m(0, 0) + m(1, 1) + m(2, 2);
    if (trace > 0) {
        // For a unit rotation trace + 1 is 4 * w * w, so root is 2 * w. The identity has trace 3,
        // root 2 and w = 1.
        FFloat root = FMath::Sqrt(trace + 1), factor = FFloat::half / root;
        q = {factor * (m(2, 1) - m(1, 2)), factor * (m(0, 2) - m(2, 0)), factor * (m(1, 0) - m(0, 1)),
            root * FFloat::half};
    } else { // start from the largest component, so that nothing is divided by a small number
        int i = m(1, 1) > m(0, 0) ? 1 : 0;
        if (m(2, 2) > m(i, i)) i = 2;
        // The cyclic order keeps the sign of w right. A half turn about y has the diagonal -1, 1,
        // -1, so i = 1, root = 2 and q.y = 1.
        int j = (i + 1) % 3, k = (i + 2) % 3;
        FFloat root = FMath::Sqrt(m(i, i) - m(j, j) - m(k, k) + 1), factor = FFloat::half / root;
        q[i] = root * FFloat::half;
        q[j] = factor * (m(j, i) + m(i, j));
        q[k] = factor * (m(k, i) + m(i, k));
        q.w = factor * (m(k, j) - m(j, k));
    }
    return Normalized(q);
}

FQuaternion FQuaternion::MatrixToQuaternion(const FMatrix4x4& m) {
    return MatrixToQuaternion({m.GetColumn(0), m.GetColumn(1), m.GetColumn(2)});
}

FVector3 operator*(const FQuaternion& rotation, const FVector3& point) {
    FMatrix3x3 m = FQuaternion::QuaternionToMatrix3x3(rotation);
    auto row = [&](int r) { return m(r, 0) * point.x + m(r, 1) * point.y + m(r, 2) * point.z; };
    return {row(0), row(1), row(2)};
}

int FQuaternion::GetHashCode() const { return FVector4(x, y, z, w).GetHashCode(); }

std::string FQuaternion::ToString() const {
    return "(" + x.ToString() + ", " + y.ToString() + ", " + z.ToString() + ", " + w.ToString() + ")";
}

}
