#pragma once

#include "engine/math/Quaternion.h"

namespace engine {

// A column-major matrix that multiplies column vectors. Clip space is -1..1 on all three axes, and view space looks
// along -z.
struct Matrix4x4 {
    std::array<float, 16> m = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    bool operator==(const Matrix4x4&) const = default;
    FIELDS(m)

    float& operator()(int row, int column) { return m[column * 4 + row]; }
    float operator()(int row, int column) const { return m[column * 4 + row]; }
    Vector4 Column(int i) const { return {m[i * 4], m[i * 4 + 1], m[i * 4 + 2], m[i * 4 + 3]}; }
    Vector4 Row(int i) const { return {m[i], m[4 + i], m[8 + i], m[12 + i]}; }
    void SetColumn(int i, const Vector4& column);

    static Matrix4x4 TRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
    static Matrix4x4 Translate(const Vector3& offset) { return TRS(offset, {}, Vector3::One); }
    static Matrix4x4 Perspective(float verticalDegrees, float aspect, float near, float far);
    static Matrix4x4 Ortho(float left, float right, float bottom, float top, float near, float far);

    Vector3 MultiplyPoint(const Vector3& point) const;      // divides by w
    Vector3 MultiplyPoint3x4(const Vector3& point) const;   // for matrices without perspective
    Vector3 MultiplyVector(const Vector3& direction) const; // ignores the translation
    Matrix4x4 Inverse() const;                              // all zeros if the matrix is singular
};
Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b);
Vector4 operator*(const Matrix4x4& a, const Vector4& v);

}
