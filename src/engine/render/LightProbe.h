#pragma once

#include "engine/math/Vector.h"

namespace engine {

// The light that arrives at a point, as the nine spherical-harmonics coefficients of bands 0 to 2.
struct LightProbe {
    std::array<Vector3, 9> coefficients; // red, green, blue
};

}
