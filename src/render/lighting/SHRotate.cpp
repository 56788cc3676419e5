/*
 * Rotates spherical-harmonics coefficients band by band, since a rotation never mixes bands. The
 * function transfer builds one square block per band: band 1 comes straight from the rotation
 * matrix, and each higher band is computed by M from band 1 and the band just below. Transform
 * then multiplies the coefficients by these blocks.
 */
#include "render/lighting/SHRotate.h"

namespace morvane {

// Band l ends at coefficient (l + 1) squared, so 10 coefficients hold 3 complete bands. Transform
// leaves the rest at zero.
static int CompleteBands(size_t coefficients) { return static_cast<int>(std::sqrt(static_cast<double>(coefficients))); }

std::vector<Vector3> SHRotateMatrix::Transform(std::span<const Vector3> src) const {
    std::vector<Vector3> result(src.size());
    const int bands = CompleteBands(std::min(mMatrix.size(), src.size()));
    for (int l = 0; l < bands; ++l)
        for (int m = -l; m <= l; ++m)
            for (int n = -l; n <= l; ++n)
                result[GetIndexByLM(l, m)] += src[GetIndexByLM(l, n)] * GetValueByBand(l, m, n);
    return result;
}

namespace SHRotate {

std::vector<Vector3> Rotate(std::span<const Vector3> src, const Matrix4x4& rot) {
    return transfer(rot, CompleteBands(src.size())).Transform(src);
}

SHRotateMatrix transfer(const Matrix4x4& rot, int bands) {
    const PermutedMatrix R{rot};
    SHRotateMatrix result(bands * bands);
    if (bands > 0) result.SetValue(0, 0, 1);

    // Bands must be filled in ascending order, because M reads the finished band l - 1 from the
    // same result.
    for (int l = 1; l < bands; ++l)
        for (int m = -l; m <= l; ++m)
            for (int n = -l; n <= l; ++n)
                result.SetValueByBand(l, m, n, l == 1 ? R.GetByMN(m, n) : M(l, m, n, R, result));
    return result;
}

void uvw(int l, int m, int n, float& u, float& v, float& w) {
    const float d = delta(m, 0);
    const int order = std::abs(m);
    // At the outer columns the general product (l + n) * (l - n) would be zero, hence the other
    // divisor.
    const auto divisor = static_cast<float>(std::abs(n) == l ? 2 * l * (2 * l - 1) : (l + n) * (l - n));

    // For l = 2 and m = n = 0 the divisor is 4, which gives u = 1, v = -0.707 and w = 0.
    u = std::sqrt((l + m) * (l - m) / divisor);
    v = 0.5f * std::sqrt((1 + d) * (l + order - 1) * (l + order) / divisor) * (1 - 2 * d);
    w = -0.5f * std::sqrt((l - order - 1) * (l - order) / divisor) * (1 - d);
}

// Combines row i of band 1 with row a of band l - 1. That band has no column l or -l, so the outer
// columns are formed from its edge columns l - 1 and 1 - l.
float P(int i, int l, int a, int b, const PermutedMatrix& R, const SHRotateMatrix& lower) {
    auto below = [&](int column) { return lower.GetValueByBand(l - 1, a, column); };
    if (b == l) return R.GetByMN(i, 1) * below(l - 1) - R.GetByMN(i, -1) * below(1 - l);
    if (b == -l) return R.GetByMN(i, 1) * below(1 - l) + R.GetByMN(i, -1) * below(l - 1);
    return R.GetByMN(i, 0) * below(b);
}

float U(int l, int m, int n, const PermutedMatrix& R, const SHRotateMatrix& lower) { return P(0, l, m, n, R, lower); }

float V(int l, int m, int n, const PermutedMatrix& R, const SHRotateMatrix& lower) {
    auto p = [&](int i, int a) { return P(i, l, a, n, R, lower); };
    if (m == 0) return p(1, 1) + p(-1, -1);

    const float d = delta(std::abs(m), 1);
    if (m > 0) return p(1, m - 1) * std::sqrt(1 + d) - p(-1, 1 - m) * (1 - d);
    return p(1, m + 1) * (1 - d) + p(-1, -m - 1) * std::sqrt(1 + d);
}

// Reads rows |m| + 1 of the band below, which exist only up to |m| = l - 2. Beyond that, uvw makes
// w zero and M skips the call.
float W(int l, int m, int n, const PermutedMatrix& R, const SHRotateMatrix& lower) {
    auto p = [&](int i, int a) { return P(i, l, a, n, R, lower); };
    if (m == 0) return 0;
    return m > 0 ? p(1, m + 1) + p(-1, -m - 1) : p(1, m - 1) - p(-1, 1 - m);
}

float M(int l, int m, int n, const PermutedMatrix& R, const SHRotateMatrix& lower) {
    float u, v, w;
    uvw(l, m, n, u, v, w);

    // A term with a zero factor would read outside the band below.
    float sum = 0;
    if (u != 0) sum += u * U(l, m, n, R, lower);
    if (v != 0) sum += v * V(l, m, n, R, lower);
    if (w != 0) sum += w * W(l, m, n, R, lower);
    return sum;
}

}

}
