/*
 * Computes the light at a point from the sky, the sun and nearby sphere lights. The constructor
 * reads them out of a material once, and At then sums them for a position and normal and applies
 * the tint. A baked sky and a plain ambient colour fill the same coefficients, so Sky evaluates
 * both alike.
 */
#include "render/shaders/SceneLighting.h"

#include "engine/render/Material.h"
#include "render/lighting/SHValue.h"

namespace morvane {

static Vector3 ReadRgb(const Material& material, ShaderId id) { return Xyz(material.Get<Vector4>(id)); }

SceneLighting::SceneLighting(const Material& material)
    : sunDirection(Xyz(material.Get<Vector4>("_MainLightDirection"))), sunColor(ReadRgb(material, "_MainLightColor")),
      tint(material.HasProperty("_ProjectorColor") ? ReadRgb(material, "_ProjectorColor") : Vector3::One) {
    ReadSky(material);
    ReadSphereLights(material);
}

void SceneLighting::ReadSky(const Material& material) {
    const bool isBaked = material.Get<Vector4>("SHC").w != 0; // a bake always sets it to 1
    if (!isBaked) {
        const Vector3 ambient = ReadRgb(material, "_AmbientColor");
        // The w parts are multiplied by the constant 1 in Sky, so the ambient doesn't depend on
        // the normal.
        sky[0].w = ambient.x;
        sky[1].w = ambient.y;
        sky[2].w = ambient.z;
        return;
    }

    const float exposure = material.Get<float>("environment_exposure");
    for (size_t i = 0; i < sky.size(); ++i) sky[i] = material.Get<Vector4>(SHValue::PropertyNames[i]) * exposure;
}

void SceneLighting::ReadSphereLights(const Material& material) {
    struct Ids {
        ShaderId position, color, radius;
    };
    // Static, so that the names are put together only on the first call and not for each draw.
    static const auto lights = [] {
        std::array<Ids, MostSphereLights> all;
        for (size_t i = 0; i < all.size(); ++i) {
            const std::string name = "_SphereLight" + std::to_string(i);
            all[i] = {name + "Pos", name + "Color", name + "Radius"};
        }
        return all;
    }();

    for (const Ids& ids : lights)
        if (const float radius = material.Get<float>(ids.radius); radius > 0)
            sphereLights.push_back({Xyz(material.Get<Vector4>(ids.position)), ReadRgb(material, ids.color), radius});
}

Vector3 SceneLighting::Sky(const Vector3& n) const {
    // Evaluates second-order spherical harmonics: four linear and four quadratic terms per
    // channel, then one last term whose coefficients share a vector.
    const Vector4 linear{n.x, n.y, n.z, 1}, quadratic{n.x * n.y, n.y * n.z, n.z * n.z, n.x * n.z};
    auto channel = [&](size_t i) { return Dot(sky[i], linear) + Dot(sky[3 + i], quadratic); };
    return Vector3{channel(0), channel(1), channel(2)} + Xyz(sky[6]) * (n.x * n.x - n.y * n.y);
}

Color SceneLighting::At(const Vector3& position, const Vector3& normal) const {
    // The sky's polynomial can dip below zero, so it is clamped before the sun is added. The sun's
    // direction points away from the sun, hence the minus.
    Vector3 light = Max(Sky(normal), Vector3::Zero) + sunColor * std::max(-Dot(normal, sunDirection), 0.0f);

    // A sphere light fades to nothing at its radius, and wraps around to the sides of what it lights.
    for (const SphereLight& sphere : sphereLights) {
        const Vector3 toLight = sphere.position - position;
        const float reach = std::max(1 - Length(toLight) / sphere.radius, 0.0f);
        // At half the radius, reach squared is 0.25. A surface facing the light gets all of that,
        // one side-on half, and one facing away nothing.
        light += sphere.color * (reach * reach * (0.5f + 0.5f * Dot(normal, Normalize(toLight))));
    }

    light = Scale(light, tint);
    return {light.x, light.y, light.z, 1};
}

}
