#pragma once

#include "core/FVector.h"
#include "engine/math/Matrix.h"

#include <array>

namespace morvane {

struct FQuaternion;

// Square matrices of fixed-point numbers, stored column by column. Elements are reached by row and column, or by their
// place in memory; a place that does not exist throws std::out_of_range.
template<int Size> struct FMatrix {
    std::array<FFloat, Size * Size> elements;

    constexpr bool operator==(const FMatrix&) const = default;
    constexpr FFloat& operator[](int index) {
        return index >= 0 && index < Size * Size ? elements[index] : throw std::out_of_range("Invalid matrix index!");
    }
    constexpr FFloat operator[](int index) const { return const_cast<FMatrix&>(*this)[index]; }
    constexpr FFloat& operator()(int row, int column) { return (*this)[row + Size * column]; }
    constexpr FFloat operator()(int row, int column) const { return (*this)[row + Size * column]; }

protected:
    static constexpr int Checked(int index, const char* error) {
        return index >= 0 && index < Size ? index : throw std::out_of_range(error);
    }
};

// A rotation.
struct FMatrix3x3 : FMatrix<3> {
    constexpr FMatrix3x3() = default;
    constexpr FMatrix3x3(const FVector3& a, const FVector3& b, const FVector3& c) // the columns
        : FMatrix{a.x, a.y, a.z, b.x, b.y, b.z, c.x, c.y, c.z} {}

    static const FMatrix3x3 zero, identity;

    constexpr FVector3 GetColumn(int index) const {
        const FFloat* column = &elements[3 * Checked(index, "Invalid column index!")];
        return {column[0], column[1], column[2]};
    }
    int GetHashCode() const;
};
inline constexpr FMatrix3x3 FMatrix3x3::zero, FMatrix3x3::identity(FVector3::right, FVector3::up, FVector3::forward);

// Places things in the world: columns 0 to 2 are the x, y and z axes with their scale, column 3 is the position. A
// matrix whose scale lies below about 0.05 has no usable inverse.
struct FMatrix4x4 : FMatrix<4> {
    constexpr FMatrix4x4() = default;
    constexpr FMatrix4x4(const FVector4& a, const FVector4& b, const FVector4& c, const FVector4& d) // the columns
        : FMatrix{a.x, a.y, a.z, a.w, b.x, b.y, b.z, b.w, c.x, c.y, c.z, c.w, d.x, d.y, d.z, d.w} {}
    FMatrix4x4(const Matrix4x4& m);
    explicit operator Matrix4x4() const;

    static const FMatrix4x4 zero, identity;

    // Scales first, then rotates, then moves.
    static FMatrix4x4 TRS(const FVector3& pos, const FQuaternion& q, const FVector3& s);
    void SetTRS(const FVector3& pos, const FQuaternion& q, const FVector3& s) { *this = TRS(pos, q, s); }
    static FMatrix4x4 Scale(const FVector3& vector);
    static FMatrix4x4 Translate(const FVector3& vector);
    static FMatrix4x4 Rotate(const FQuaternion& q);

    // Views look along -z.
    static FMatrix4x4 Ortho(FFloat left, FFloat right, FFloat bottom, FFloat top, FFloat zNear, FFloat zFar);
    static FMatrix4x4 Perspective(FFloat fov, FFloat aspect, FFloat zNear, FFloat zFar); // fov in degrees
    static FMatrix4x4 Frustum(FFloat left, FFloat right, FFloat bottom, FFloat top, FFloat zNear, FFloat zFar);
    static FMatrix4x4 LookAt(const FVector3& from, const FVector3& to, const FVector3& up);

    constexpr FVector4 GetColumn(int index) const {
        const FFloat* column = &elements[4 * Checked(index, "Invalid column index!")];
        return {column[0], column[1], column[2], column[3]};
    }
    constexpr FVector4 GetRow(int index) const {
        const FFloat* row = &elements[Checked(index, "Invalid row index!")];
        return {row[0], row[4], row[8], row[12]};
    }
    constexpr void SetColumn(int index, const FVector4& column) { Set(4 * index, 1, column); }
    constexpr void SetRow(int index, const FVector4& row) { Set(index, 4, row); }

    FQuaternion rotation() const;
    constexpr bool isIdentity() const { return *this == identity; }
    FMatrix4x4 inverse() const; // of a matrix without perspective
    FMatrix4x4 transpose() const;

    constexpr FVector3 MultiplyPoint(const FVector3& point) const { // with division by w, unless that is 0
        FVector3 moved = MultiplyPoint3x4(point);
        FFloat w = (*this)(3, 3) + Row(3, point);
        return w == 1 ? moved : FVector3{moved.x / w, moved.y / w, moved.z / w};
    }
    constexpr FVector3 MultiplyPoint3x4(const FVector3& point) const { return MultiplyVector(point) + GetColumn(3); }
    constexpr FVector3 MultiplyVector(const FVector3& vector) const {
        return {Row(0, vector), Row(1, vector), Row(2, vector)};
    }

    friend constexpr FVector4 operator*(const FMatrix4x4& lhs, const FVector4& vector) {
        auto row = [&](int r) {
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
        return Rescale(
            FullProduct((*this)(r, 0), v.x) + FullProduct((*this)(r, 1), v.y) + FullProduct((*this)(r, 2), v.z));
    }
    constexpr void Set(int first, int step, const FVector4& v) {
        (*this)[first] = v.x;
        (*this)[first + step] = v.y;
        (*this)[first + 2 * step] = v.z;
        (*this)[first + 3 * step] = v.w;
    }
};
inline constexpr FMatrix4x4 FMatrix4x4::zero,
    FMatrix4x4::identity({1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1});

}
