/*
 * Builds, combines and inverts fixed-point transform and projection matrices. The factories list
 * their results column by column, so each braced group is a column and not a written row.
 * Quaternions are first turned into matrices, and the rest works on columns. Each intermediate
 * result is truncated to four decimals, so the grouping and order of operations can change the
 * last digit.
 */
#include "core/FMatrix.h"
#include "core/FQuaternion.h"

namespace morvane {

// The shifts make the hash depend on column order: 1, 2, 4 gives 1 ^ 8 ^ 1 = 8, but 2, 1, 4 gives
// 7.
static int CombineHashes(int a, int b, int c) { return a ^ static_cast<int>(static_cast<uint32_t>(b) << 2) ^ c >> 2; }

int FMatrix3x3::GetHashCode() const {
    return CombineHashes(GetColumn(0).GetHashCode(), GetColumn(1).GetHashCode(), GetColumn(2).GetHashCode());
}

FMatrix4x4::FMatrix4x4(const Matrix4x4& m) { std::ranges::copy(m.m, elements.begin()); }

FMatrix4x4::operator Matrix4x4() const {
    Matrix4x4 result;
    std::ranges::transform(elements, result.m.begin(), &FFloat::ToFloat);
    return result;
}

FMatrix4x4 FMatrix4x4::TRS(const FVector3& pos, const FQuaternion& q, const FVector3& s) {
    return TRS(pos, FQuaternion::QuaternionToMatrix3x3(q), s);
}

FMatrix4x4 FMatrix4x4::TRS(const FVector3& pos, const FMatrix3x3& rotation, const FVector3& s) {
    // Scaling the rotated axes directly equals multiplying translation, rotation and scale
    // matrices, without the truncation of two full products. The w of 0 keeps the position from
    // moving directions.
    auto axis = [&](int column, FFloat scale) {
        const FVector3 unit = rotation.GetColumn(column);
        return FVector4(unit.x * scale, unit.y * scale, unit.z * scale, 0);
    };
    return {axis(0, s.x), axis(1, s.y), axis(2, s.z), {pos.x, pos.y, pos.z, 1}};
}

FMatrix4x4 FMatrix4x4::Scale(const FVector3& vector) {
    return {{vector.x, 0, 0, 0}, {0, vector.y, 0, 0}, {0, 0, vector.z, 0}, {0, 0, 0, 1}};
}

FMatrix4x4 FMatrix4x4::Translate(const FVector3& vector) {
    return {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {vector.x, vector.y, vector.z, 1}};
}

FMatrix4x4 FMatrix4x4::Rotate(const FQuaternion& q) { return FQuaternion::QuaternionToMatrix4x4(q); }

FMatrix4x4 FMatrix4x4::Ortho(FFloat left, FFloat right, FFloat bottom, FFloat top, FFloat zNear, FFloat zFar) {
    FFloat width = right - left, height = top - bottom, depth = zFar - zNear;
    // Maps each range to -1..1: for left -4 and right 4 the x scale is 0.25, so x = 4 lands on 1.
    // A width above 20,000 truncates the scale to 0.
    return {{2 / width, 0, 0, 0}, {0, 2 / height, 0, 0}, {0, 0, -2 / depth, 0},
        {-(right + left) / width, -(top + bottom) / height, -(zFar + zNear) / depth, 1}};
}

FMatrix4x4 FMatrix4x4::Perspective(FFloat fov, FFloat aspect, FFloat zNear, FFloat zFar) {
    FFloat angle = FMath::Deg2Rad * (fov / 2), depth = zNear - zFar;
    FFloat cot = FMath::Cos(angle) / FMath::Sin(angle);
    // The -1 puts -z into w, so the later division shrinks distant points. With zNear 1 and zFar 3
    // the z terms are -2 and -3: z = -1 gives -1 / 1 = -1, and z = -3 gives 3 / 3 = 1.
    return {{cot / aspect, 0, 0, 0}, {0, cot, 0, 0}, {0, 0, (zNear + zFar) / depth, -1},
        {0, 0, Rescale(FullProduct(zNear, zFar) * 2) / depth, 0}};
}

FMatrix4x4 FMatrix4x4::Frustum(FFloat left, FFloat right, FFloat bottom, FFloat top, FFloat zNear, FFloat zFar) {
    FFloat width = right - left, height = top - bottom, depth = zFar - zNear;
    // The sides are measured on the near plane. The x and y terms in the third column recentre an
    // asymmetric view and vanish for a symmetric one.
    return {{zNear * 2 / width, 0, 0, 0}, {0, zNear * 2 / height, 0, 0},
        {(right + left) / width, (top + bottom) / height, -(zFar + zNear) / depth, -1},
        {0, 0, -Rescale(FullProduct(zNear, zFar) * 2) / depth, 0}};
}

FMatrix4x4 FMatrix4x4::LookAt(const FVector3& from, const FVector3& to, const FVector3& up) {
    FVector3 forward = (to - from).normalized();
    FVector3 right = FVector3::Cross(up, forward).normalized();
    FVector3 newUp = FVector3::Cross(forward, right).normalized();
    // The transpose of perpendicular unit axes is their inverse, so it turns world directions into
    // view directions and puts the target on +z. `up` must not be parallel to the view direction,
    // or `right` has no direction.
    FMatrix4x4 turned = FMatrix4x4(right, newUp, forward, FVector4(0, 0, 0, 1)).transpose();
    return turned * Translate(-from);
}

FQuaternion FMatrix4x4::rotation() const { return FQuaternion::MatrixToQuaternion(*this); }
FQuaternion FMatrix4x4::GetRotation() const { return rotation(); }

FMatrix4x4 FMatrix4x4::inverse() const {
    const FMatrix4x4& m = *this;
    FMatrix4x4 result = identity;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) { // the adjugate; cyclic indices give the signs
            int r1 = (column + 1) % 3, r2 = (column + 2) % 3, c1 = (row + 1) % 3, c2 = (row + 2) % 3;
            result(row, column) = m(r1, c1) * m(r2, c2) - m(r1, c2) * m(r2, c1);
        }

    // Truncation limits small scales: a uniform 0.05 gives 0.0001 here, not 0.000125, so the
    // inverse scale becomes 25 instead of 20. At 0.04 the determinant is already 0.
    FFloat determinant = m(0, 0) * result(0, 0) + m(0, 1) * result(1, 0) + m(0, 2) * result(2, 0);
    FFloat factor = FFloat::one / determinant; // 1 if there is no inverse
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) result(row, column) *= factor;
        // Needs the finished row of the inverse axes. With scale 2 and x position 6, the axis
        // entry is 0.5 and the new position -3.
        result(row, 3) = -(m(0, 3) * result(row, 0) + m(1, 3) * result(row, 1) + m(2, 3) * result(row, 2));
    }
    return result;
}

FMatrix4x4 FMatrix4x4::transpose() const { return {GetRow(0), GetRow(1), GetRow(2), GetRow(3)}; }

// Each result column is lhs applied to a column of rhs, so rhs acts on a vector first.
FMatrix4x4 operator*(const FMatrix4x4& lhs, const FMatrix4x4& rhs) {
    return {lhs * rhs.GetColumn(0), lhs * rhs.GetColumn(1), lhs * rhs.GetColumn(2), lhs * rhs.GetColumn(3)};
}

int FMatrix4x4::GetHashCode() const {
    return CombineHashes(GetColumn(0).GetHashCode(), GetColumn(1).GetHashCode(), GetColumn(2).GetHashCode()) ^
        GetColumn(3).GetHashCode() >> 1;
}

std::string FMatrix4x4::ToString() const {
    std::string text;
    // The decimals are fixed text after the raw value: 1.5 prints as 15000.00000.
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            text += std::to_string((*this)(row, column)._val) + ".00000" + (column < 3 ? '\t' : '\n');
    return text;
}

}
