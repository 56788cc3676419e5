/*
 * Evaluates real spherical harmonics from a Legendre polynomial, a normalization factor and a sine
 * or cosine of the longitude.
 */
#include "render/lighting/SHFunc.h"

#include <cmath>
#include <cstdint>

namespace morvane::SHFunc {

std::array<int, 32> LM16;

void Init() {
    for (int k = 0; k < 16; ++k) tranferK(k, LM16[k], LM16[16 + k]);
}

void tranferK(int k, int& l, int& m) {
    // Index 6 gives l = 2, the root rounded down, and m = 6 - 2 * 3 = 0.
    l = k > 0 ? static_cast<int>(std::sqrt(k)) : 0;
    m = k - l * (l + 1);
}

float P(int l, int m, float x) {
    float current = 1;
    for (int i = 1; i <= m; ++i) current *= -(2 * i - 1) * std::sqrt(1 - x * x);

    float previous = 0;
    // Climbs from band m to band l, each step using the two bands before it. For l = 2 and m = 0
    // this yields x, then (3xx - 1) / 2. It needs l >= m.
    for (int j = m + 1; j <= l; ++j) {
        const float next = (x * (2 * j - 1) * current - (j + m - 1) * previous) / (j - m);
        previous = current;
        current = next;
    }
    return current;
}

float K(int l, int m) {
    constexpr float FourPi = 12.566371f;

    // (l + m)! / (l - m)! as one product, because the factorials themselves overflow from band 7 on.
    float product = 1;
    for (int i = l - m + 1; i <= l + m; ++i) product *= i;
    return std::sqrt((2 * l + 1) / (FourPi * product));
}

int Factorial(int n) {
    // Unsigned, because overflow then wraps instead of being undefined.
    uint32_t product = 1;
    for (int i = n; i > 1; --i) product *= static_cast<uint32_t>(i);
    return static_cast<int>(product);
}

float SH(int l, int m, float theta, float phi) {
    constexpr float RootOfTwo = 1.4142135f;
    if (m == 0) return K(l, 0) * P(l, 0, std::cos(theta));

    const int order = std::abs(m);
    const float around = m > 0 ? std::cos(order * phi) : std::sin(order * phi);
    return RootOfTwo * K(l, order) * around * P(l, order, std::cos(theta));
}

}
