#pragma once

#include "core/Engine.h"
#include "engine/math/Matrix.h"

#include <span>

namespace morvane {

// The block-diagonal matrix that rotates spherical-harmonics coefficients; each band has a block of its own.
class SHRotateMatrix {
public:
    int mDim; // the number of coefficients
    std::vector<std::vector<float>> mMatrix;

    explicit SHRotateMatrix(int dim) : mDim(dim), mMatrix(dim, std::vector<float>(dim)) {}

    static int GetIndexByLM(int l, int m) { return l * (l + 1) + m; }
    float GetValueByBand(int l, int a, int b) const { return mMatrix[GetIndexByLM(l, a)][GetIndexByLM(l, b)]; }
    void SetValueByBand(int l, int a, int b, float value) { SetValue(GetIndexByLM(l, a), GetIndexByLM(l, b), value); }
    void SetValue(int i, int j, float value) { mMatrix[i][j] = value; }

    // The result is as long as `src`; coefficients beyond the last complete band are zero.
    std::vector<Vector3> Transform(std::span<const Vector3> src) const;
};

// A rotation addressed by the orders -1, 0, 1 of band 1, which stand for the axes y, z, x.
struct PermutedMatrix {
    Matrix4x4 mMat44;

    static int permute(int v) { return v == 1 ? 0 : v + 2; }
    float GetByMN(int m, int n) const { return mMat44(permute(m), permute(n)); }
};

// Rotates coefficients with the recursion of Ivanic and Ruedenberg, which builds each band from the one below. It
// assumes a basis without the factor (-1)^m; in the basis of SHFunc, a rotation about y turns the opposite way.
namespace SHRotate {

std::vector<Vector3> Rotate(std::span<const Vector3> src, const Matrix4x4& rot);
SHRotateMatrix transfer(const Matrix4x4& rot, int bands);

// The terms of the recursion, named as in the paper. `lower` must hold band l - 1.
inline float delta(int m, int n) { return m == n ? 1.0f : 0.0f; }
void uvw(int l, int m, int n, float& u, float& v, float& w);
float P(int i, int l, int a, int b, const PermutedMatrix& R, const SHRotateMatrix& lower);
float U(int l, int m, int n, const PermutedMatrix& R, const SHRotateMatrix& lower);
float V(int l, int m, int n, const PermutedMatrix& R, const SHRotateMatrix& lower);
float W(int l, int m, int n, const PermutedMatrix& R, const SHRotateMatrix& lower);
float M(int l, int m, int n, const PermutedMatrix& R, const SHRotateMatrix& lower);

}

}
