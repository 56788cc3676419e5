#pragma once

#include "core/Engine.h"
#include "engine/render/LightProbe.h"

namespace morvane {

// Spherical-harmonics lighting, packed into the vectors that shaders read.
struct SHValue {
    // The shader properties that take the seven vectors of a bake. A channel of the light along a normal n is
    // SHA . (n, 1) + SHB . (xy, yz, zz, xz) + SHC * (xx - yy).
    static constexpr std::array<const char*, 7> PropertyNames = {"SHAr", "SHAg", "SHAb", "SHBr", "SHBg", "SHBb", "SHC"};

    std::vector<Vector4> SHParams;
    FIELDS(SHParams)

    // These make nine vectors, for four channels: the night's red, green and blue, and the day's grey.
    SHValue() = default;
    explicit SHValue(float brightness);
    SHValue(const LightProbe& day, const LightProbe& night);
    SHValue(const SHValue& val1, const SHValue& val2, const SHValue& val3, const Vector3& weights);
};

}
