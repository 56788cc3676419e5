/*
 * Reorders the nine coefficients of two probes into the layout shaders read, so that one channel's
 * values sit together in a vector, and blends three finished packs by weight.
 */
#include "render/lighting/SHValue.h"

namespace morvane {

static constexpr size_t ProbeVectorCount = 9;

SHValue::SHValue(float brightness) : SHParams(ProbeVectorCount, {brightness, brightness, brightness, brightness}) {}

SHValue::SHValue(const LightProbe& day, const LightProbe& night) {
    constexpr Vector3 GreyWeights{0.3f, 0.59f, 0.11f};
    std::array<Vector4, ProbeVectorCount> e;
    for (size_t i = 0; i < e.size(); ++i) {
        const Vector3& color = night.coefficients[i];
        e[i] = {color.x, color.y, color.z, Dot(day.coefficients[i], GreyWeights)};
    }

    constexpr std::array channels{&Vector4::x, &Vector4::y, &Vector4::z, &Vector4::w};
    // The zz term is coefficient 6 times (3zz - 1): the next loop stores the factor 3, and the
    // constant here absorbs the -1. With e[0] = 1 and e[6] = 0.2, the last component is 0.8.
    for (auto c : channels) SHParams.push_back({e[3].*c, e[1].*c, e[2].*c, e[0].*c - e[6].*c});
    for (auto c : channels) SHParams.push_back({e[4].*c, e[5].*c, 3 * e[6].*c, e[7].*c});
    SHParams.push_back(e[8]);
}

// Vectors that a value lacks count as zero.
SHValue::SHValue(const SHValue& val1, const SHValue& val2, const SHValue& val3, const Vector3& weights)
    : SHParams(ProbeVectorCount) {
    auto add = [this](const SHValue& value, float weight) {
        // A default-constructed value has no vectors, so it adds nothing, and the other weights
        // are not rescaled to make up for it.
        for (size_t i = 0; i < std::min(SHParams.size(), value.SHParams.size()); ++i)
            SHParams[i] += value.SHParams[i] * weight;
    };
    add(val1, weights.x);
    add(val2, weights.y);
    add(val3, weights.z);
}

}
