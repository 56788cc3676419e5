#pragma once

#include <cmath>

namespace engine {

// Convert one channel between the sRGB encoding and linear light.
inline float GammaToLinear(float value) {
    return value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f);
}
inline float LinearToGamma(float value) {
    return value <= 0.0031308f ? value * 12.92f : 1.055f * std::pow(value, 1 / 2.4f) - 0.055f;
}

}
