/*
 * Provides 3x3 and 4x4 fixed-point matrices on a shared base that stores and checks the elements.
 * Transforms are made by the static factories as four columns, chained with operator*, and applied
 * to points, directions or four-component vectors. Those applications sum untruncated products and
 * rescale once per component. The Get, static and _Injected variants forward to the same few
 * functions, so a change to one of those reaches every form.
 */
#pragma once

#include "core/FVector.h"
#include "engine/math/Matrix.h"

#include <array>

namespace morvane {

// A declaration is enough here because quaternions are only passed by reference or named as a
// return type. Code that calls rotation() needs the full type.
struct FQuaternion;

// A square fixed-point matrix in column-major order. Index it by (row, column) or by [flat index]; an index out of
// range throws std::out_of_range.
template<int Size> struct FMatrix {
    // Element (row, column) lies at row + Size * column, so the y position of a 4x4 matrix, (1,
    // 3), is element 13.
    std::array<FFloat, Size * Size> elements;

    constexpr bool operator==(const FMatrix&) const = default;
    // In a constant expression, a bad index stops compilation instead of throwing.
    constexpr FFloat& operator[](int index) {
        return index >= 0 && index < Size * Size ? elements[index] : throw std::out_of_range("Invalid matrix index!");
    }
    // The cast only reuses the checked access above. The element is returned by value, so nothing
    // can be written through it.
    constexpr FFloat operator[](int index) const { return const_cast<FMatrix&>(*this)[index]; }
    // The check sees only the flat index, so the caller must keep the row below Size: in a 4x4
    // matrix (4, 0) is the same element as (0, 1).
    constexpr FFloat& operator()(int row, int column) { return (*this)[row + Size * column]; }
    constexpr FFloat operator()(int row, int column) const { return (*this)[row + Size * column]; }

protected:
    // Runs before an element address is formed, so the column and row readers can then use plain
    // offsets.
    static constexpr int Checked(int index, const char* error) {
        return index >= 0 && index < Size ? index : throw std::out_of_range(error);
    }
};

// A rotation matrix.
struct FMatrix3x3 : FMatrix<3> {
    // Gives all zeros, not the identity.
    constexpr FMatrix3x3() = default;
    constexpr FMatrix3x3(const FVector3& a, const FVector3& b, const FVector3& c) // the columns
        : FMatrix{a.x, a.y, a.z, b.x, b.y, b.z, c.x, c.y, c.z} {}
    // From raw values, given row by row.
    static constexpr FMatrix3x3 Raw(int64_t m00, int64_t m01, int64_t m02, int64_t m10, int64_t m11, int64_t m12,
        int64_t m20, int64_t m21, int64_t m22) {
        // The arguments read like a written matrix but storage goes by column, so the first column
        // takes arguments 1, 4 and 7.
        return {FVector3::Raw(m00, m10, m20), FVector3::Raw(m01, m11, m21), FVector3::Raw(m02, m12, m22)};
    }

    // These can only be declared here and are defined after the class, because the type is
    // incomplete until its closing brace.
    static const FMatrix3x3 zero, identity;

    constexpr FVector3 GetColumn(int index) const {
        const FFloat* column = &elements[3 * Checked(index, "Invalid column index!")];
        return {column[0], column[1], column[2]};
    }
    int GetHashCode() const;
};
// Elements default to 0, so zero needs no initializer.
inline constexpr FMatrix3x3 FMatrix3x3::zero, FMatrix3x3::identity(FVector3::right, FVector3::up, FVector3::forward);

// A transform matrix: columns 0 to 2 are the scaled x, y and z axes, and column 3 is the position. A matrix with a
// scale below about 0.05 has no usable inverse.
struct FMatrix4x4 : FMatrix<4> {
    constexpr FMatrix4x4() = default;
    // The w components form the bottom row, which is 0, 0, 0, 1 in an affine transform.
    constexpr FMatrix4x4(const FVector4& a, const FVector4& b, const FVector4& c, const FVector4& d) // the columns
        : FMatrix{a.x, a.y, a.z, a.w, b.x, b.y, b.z, b.w, c.x, c.y, c.z, c.w, d.x, d.y, d.z, d.w} {}
    FMatrix4x4(const Matrix4x4& m);
    explicit operator Matrix4x4() const;

    static const FMatrix4x4 zero, identity;

    // Scales, then rotates, then translates.
    static FMatrix4x4 TRS(const FVector3& pos, const FQuaternion& q, const FVector3& s);
    // The rotation columns must be unit vectors, or their length multiplies into the scale.
    static FMatrix4x4 TRS(const FVector3& pos, const FMatrix3x3& rotation, const FVector3& s);
    void SetTRS(const FVector3& pos, const FQuaternion& q, const FVector3& s) { *this = TRS(pos, q, s); }
    static FMatrix4x4 Scale(const FVector3& vector);
    static FMatrix4x4 Translate(const FVector3& vector);
    static FMatrix4x4 Rotate(const FQuaternion& q);

    // Projections look along -z.
    static FMatrix4x4 Ortho(FFloat left, FFloat right, FFloat bottom, FFloat top, FFloat zNear, FFloat zFar);
    static FMatrix4x4 Perspective(FFloat fov, FFloat aspect, FFloat zNear, FFloat zFar); // fov in degrees
    static FMatrix4x4 Frustum(FFloat left, FFloat right, FFloat bottom, FFloat top, FFloat zNear, FFloat zFar);
    static FMatrix4x4 LookAt(const FVector3& from, const FVector3& to, const FVector3& up);

    constexpr FVector4 GetColumn(int index) const {
        const FFloat* column = &elements[4 * Checked(index, "Invalid column index!")];
        return {column[0], column[1], column[2], column[3]};
    }
    constexpr FVector4 GetRow(int index) const {
        // Neighbours in a row lie four elements apart: row 1 reads elements 1, 5, 9 and 13.
        const FFloat* row = &elements[Checked(index, "Invalid row index!")];
        return {row[0], row[4], row[8], row[12]};
    }
    constexpr void SetColumn(int index, const FVector4& column) { Set(4 * index, 1, column); }
    constexpr void SetRow(int index, const FVector4& row) { Set(index, 4, row); }

    FQuaternion rotation() const;
    // The comparison is exact, so a product with an inverse that is off by 0.0001 in one element
    // is not the identity.
    constexpr bool isIdentity() const { return *this == identity; }
    FMatrix4x4 inverse() const; // for affine matrices only
    FMatrix4x4 transpose() const;

    // Function forms of the four properties above.
    FQuaternion GetRotation() const;
    constexpr bool IsIdentity() const { return isIdentity(); }
    static FMatrix4x4 Inverse(const FMatrix4x4& m) { return m.inverse(); }
    static FMatrix4x4 Transpose(const FMatrix4x4& m) { return m.transpose(); }

    // Forms that write their result to an argument.
    static bool IsIdentity_Injected(const FMatrix4x4& m) { return m.isIdentity(); }
    // The result is complete before it is assigned, so `m` and `ret` may be the same matrix.
    static void Inverse_Injected(const FMatrix4x4& m, FMatrix4x4& ret) { ret = m.inverse(); }
    static void Transpose_Injected(FMatrix4x4& m) { m = m.transpose(); }
    static void TRS_Injected(const FVector3& pos, const FQuaternion& q, const FVector3& s, FMatrix4x4& ret) {
        ret = TRS(pos, q, s);
    }
    static void Ortho_Injected(
        FFloat left, FFloat right, FFloat bottom, FFloat top, FFloat zNear, FFloat zFar, FMatrix4x4& ret) {
        ret = Ortho(left, right, bottom, top, zNear, zFar);
    }
    static void Perspective_Injected(FFloat fov, FFloat aspect, FFloat zNear, FFloat zFar, FMatrix4x4& ret) {
        ret = Perspective(fov, aspect, zNear, zFar);
    }
    static void Frustum_Injected(
        FFloat left, FFloat right, FFloat bottom, FFloat top, FFloat nearval, FFloat farval, FMatrix4x4& ret) {
        ret = Frustum(left, right, bottom, top, nearval, farval);
    }
    static void LookAt_Injected(const FVector3& from, const FVector3& to, const FVector3& up, FMatrix4x4& ret) {
        ret = LookAt(from, to, up);
    }

    constexpr FVector3 MultiplyPoint(const FVector3& point) const { // divides by w unless it is 0
        FVector3 moved = MultiplyPoint3x4(point);
        // An affine matrix gives exactly 1 here and skips the divisions. A Perspective matrix
        // gives -z, so a point at z = -4 is divided by 4.
        FFloat w = (*this)(3, 3) + Row(3, point);
        return w == 1 ? moved : FVector3{moved.x / w, moved.y / w, moved.z / w};
    }
    // Ignores the bottom row, so it suits affine matrices only. The position is added whole and
    // loses nothing to truncation.
    constexpr FVector3 MultiplyPoint3x4(const FVector3& point) const { return MultiplyVector(point) + GetColumn(3); }
    // Leaves out the position, as directions do not move, but still applies the scale, so a unit
    // vector may not stay one.
    constexpr FVector3 MultiplyVector(const FVector3& vector) const {
        return {Row(0, vector), Row(1, vector), Row(2, vector)};
    }

    friend constexpr FVector4 operator*(const FMatrix4x4& lhs, const FVector4& vector) {
        auto row = [&](int r) {
            // The position column is weighted by w: 1 treats the vector as a point, 0 as a
            // direction.
            return Rescale(FullProduct(lhs(r, 0), vector.x) + FullProduct(lhs(r, 1), vector.y) +
                FullProduct(lhs(r, 2), vector.z) + FullProduct(lhs(r, 3), vector.w));
        };
        return {row(0), row(1), row(2), row(3)};
    }
    friend FMatrix4x4 operator*(const FMatrix4x4& lhs, const FMatrix4x4& rhs);

    int GetHashCode() const;
    std::string ToString() const; // raw values, row by row

private:
    constexpr FFloat Row(int r, const FVector3& v) const {
        // One truncation keeps small parts: two products of 0.5 and 0.0001 add up to 0.0001, while
        // truncating each first would give 0. A partial sum may wrap as long as the total fits 64
        // bits.
        return Rescale(
            FullProduct((*this)(r, 0), v.x) + FullProduct((*this)(r, 1), v.y) + FullProduct((*this)(r, 2), v.z));
    }
    // Serves columns with step 1 and rows with step 4: column 2 fills elements 8 to 11, and row 2
    // fills 2, 6, 10 and 14. The index passed to SetColumn or SetRow must be 0 to 3.
    constexpr void Set(int first, int step, const FVector4& v) {
        (*this)[first] = v.x;
        (*this)[first + step] = v.y;
        (*this)[first + 2 * step] = v.z;
        (*this)[first + 3 * step] = v.w;
    }
};
// inverse() starts from identity and keeps its bottom row, so these values also complete every
// inverse.
inline constexpr FMatrix4x4 FMatrix4x4::zero,
    FMatrix4x4::identity({1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1});

}
