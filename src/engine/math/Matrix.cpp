#include "engine/math/Matrix.h"

namespace engine {

void Matrix4x4::SetColumn(int i, const Vector4& column) {
    m[i * 4] = column.x;
    m[i * 4 + 1] = column.y;
    m[i * 4 + 2] = column.z;
    m[i * 4 + 3] = column.w;
}

Matrix4x4 Matrix4x4::TRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    Vector3 x = rotation * Vector3{scale.x, 0, 0}, y = rotation * Vector3{0, scale.y, 0},
            z = rotation * Vector3{0, 0, scale.z};
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

Matrix4x4 Matrix4x4::Perspective(float verticalDegrees, float aspect, float near, float far) {
    float scale = 1 / std::tan(verticalDegrees * ToRadians / 2), depth = near - far;
    return {{scale / aspect, 0, 0, 0, 0, scale, 0, 0, 0, 0, (far + near) / depth, -1, 0, 0, 2 * far * near / depth, 0}};
}

Matrix4x4 Matrix4x4::Ortho(float left, float right, float bottom, float top, float near, float far) {
    float width = right - left, height = top - bottom, depth = far - near;
    return {{2 / width, 0, 0, 0, 0, 2 / height, 0, 0, 0, 0, -2 / depth, 0, -(right + left) / width,
        -(top + bottom) / height, -(far + near) / depth, 1}};
}

Vector3 Matrix4x4::MultiplyPoint(const Vector3& p) const {
    float w = m[3] * p.x + m[7] * p.y + m[11] * p.z + m[15];
    return w == 1 ? MultiplyPoint3x4(p) : MultiplyPoint3x4(p) / w;
}

Vector3 Matrix4x4::MultiplyPoint3x4(const Vector3& p) const { return MultiplyVector(p) + Vector3{m[12], m[13], m[14]}; }

Vector3 Matrix4x4::MultiplyVector(const Vector3& v) const {
    return {m[0] * v.x + m[4] * v.y + m[8] * v.z, m[1] * v.x + m[5] * v.y + m[9] * v.z,
        m[2] * v.x + m[6] * v.y + m[10] * v.z};
}

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b) {
    Matrix4x4 product;
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row) {
            float sum = 0;
            for (int i = 0; i < 4; ++i) sum += a(row, i) * b(i, column);
            product(row, column) = sum;
        }
    return product;
}

Vector4 operator*(const Matrix4x4& a, const Vector4& v) {
    return a.Column(0) * v.x + a.Column(1) * v.y + a.Column(2) * v.z + a.Column(3) * v.w;
}

// Uses the 2x2 minors of the upper and lower halves. Computes in double, because the determinant cubes the scale.
Matrix4x4 Matrix4x4::Inverse() const {
    const Matrix4x4& a = *this;
    auto minor = [&](int row, int i, int j) {
        return static_cast<double>(a(row, i)) * a(row + 1, j) - static_cast<double>(a(row, j)) * a(row + 1, i);
    };
    double s0 = minor(0, 0, 1), s1 = minor(0, 0, 2), s2 = minor(0, 0, 3), s3 = minor(0, 1, 2), s4 = minor(0, 1, 3),
           s5 = minor(0, 2, 3);
    double c0 = minor(2, 0, 1), c1 = minor(2, 0, 2), c2 = minor(2, 0, 3), c3 = minor(2, 1, 2), c4 = minor(2, 1, 3),
           c5 = minor(2, 2, 3);
    double determinant = s0 * c5 - s1 * c4 + s2 * c3 + s3 * c2 - s4 * c1 + s5 * c0;
    if (determinant == 0) return {{}};

    Matrix4x4 result;
    double d = 1 / determinant;
    result(0, 0) = (a(1, 1) * c5 - a(1, 2) * c4 + a(1, 3) * c3) * d;
    result(0, 1) = (-a(0, 1) * c5 + a(0, 2) * c4 - a(0, 3) * c3) * d;
    result(0, 2) = (a(3, 1) * s5 - a(3, 2) * s4 + a(3, 3) * s3) * d;
    result(0, 3) = (-a(2, 1) * s5 + a(2, 2) * s4 - a(2, 3) * s3) * d;
    result(1, 0) = (-a(1, 0) * c5 + a(1, 2) * c2 - a(1, 3) * c1) * d;
    result(1, 1) = (a(0, 0) * c5 - a(0, 2) * c2 + a(0, 3) * c1) * d;
    result(1, 2) = (-a(3, 0) * s5 + a(3, 2) * s2 - a(3, 3) * s1) * d;
    result(1, 3) = (a(2, 0) * s5 - a(2, 2) * s2 + a(2, 3) * s1) * d;
    result(2, 0) = (a(1, 0) * c4 - a(1, 1) * c2 + a(1, 3) * c0) * d;
    result(2, 1) = (-a(0, 0) * c4 + a(0, 1) * c2 - a(0, 3) * c0) * d;
    result(2, 2) = (a(3, 0) * s4 - a(3, 1) * s2 + a(3, 3) * s0) * d;
    result(2, 3) = (-a(2, 0) * s4 + a(2, 1) * s2 - a(2, 3) * s0) * d;
    result(3, 0) = (-a(1, 0) * c3 + a(1, 1) * c1 - a(1, 2) * c0) * d;
    result(3, 1) = (a(0, 0) * c3 - a(0, 1) * c1 + a(0, 2) * c0) * d;
    result(3, 2) = (-a(3, 0) * s3 + a(3, 1) * s1 - a(3, 2) * s0) * d;
    result(3, 3) = (a(2, 0) * s3 - a(2, 1) * s1 + a(2, 2) * s0) * d;
    return result;
}

}
