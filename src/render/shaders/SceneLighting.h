#pragma once

#include "core/Engine.h"
#include "engine/math/Color.h"

namespace engine {
class Material;
}

namespace morvane {

// The light of the game's scenes, for vertex functions: the baked sky (or _AmbientColor without one), the layer's sun
// and the sphere lights, tinted by _ProjectorColor. Build it once for a draw.
class SceneLighting {
public:
    static constexpr int MostSphereLights = 8; // those with the indices 0 to 7

    explicit SceneLighting(const Material& material);

    Color At(const Vector3& position, const Vector3& normal) const; // alpha is 1

private:
    struct SphereLight {
        Vector3 position, color;
        float radius = 0;
    };

    void ReadSky(const Material& material);
    void ReadSphereLights(const Material& material);
    Vector3 Sky(const Vector3& normal) const;

    std::array<Vector4, 7> sky; // see SHValue
    Vector3 sunDirection, sunColor, tint;
    std::vector<SphereLight> sphereLights;
};

}
