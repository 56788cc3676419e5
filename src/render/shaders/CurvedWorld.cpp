/*
 * Moves points that lie beyond a pivot, in one of two modes. Construction copies the settings out
 * of a material or the global values, so later changes to those don't reach an existing object.
 * Bending a point returns it unchanged when the effect is off, and otherwise goes through Blend or
 * Turn. Bending a box sends sampled points of it through the same path.
 */
#include "render/shaders/CurvedWorld.h"

#include "engine/render/Material.h"
#include "render/lighting/CurvedWorldIds.h"

namespace morvane {

template<class Values> CurvedWorld::CurvedWorld(const Values& values, bool isPivotMode) : isPivotMode(isPivotMode) {
    const CurvedWorldIds& ids = CurvedWorldIds::Get();
    auto vector = [&](ShaderId id) { return Xyz(values.template Get<Vector4>(id)); };

    isOn = values.template Get<float>(ids.curve) != 0;
    pivot = vector(ids.pivot);
    axis = vector(ids.bendAxis);
    offset = vector(ids.bendOffset);
    secondPivot = vector(ids.secondPivot);
    angle = vector(ids.angle).y * ToRadians;
    radius = std::max(std::abs(secondPivot.x), vector(ids.minimalRadius).y);
}

CurvedWorld::CurvedWorld(const Material& material)
    : CurvedWorld(material, material.HasKeyword(CurvedWorldIds::Get().pivotModeKeyword)) {}

CurvedWorld CurvedWorld::Current() {
    return {theShaderGlobals.properties, theShaderGlobals.keywords.Has(CurvedWorldIds::Get().pivotModeKeyword)};
}

engine::Bounds CurvedWorld::Bend(const engine::Bounds& box) const {
    const Vector3 low = box.Min(), high = box.Max();
    if (Bend(high) == high) return box; // nothing of it lies beyond the pivot

    constexpr int Slices = 8; // a long box bends into an arc
    // Starts at a bent corner without any size, because a default box could take in the origin
    // too.
    engine::Bounds bent{Bend(low), {}};
    for (int slice = 0; slice <= Slices; ++slice) {
        const float z = Lerp(low.z, high.z, static_cast<float>(slice) / Slices);
        for (const float x : {low.x, high.x})
            for (const float y : {low.y, high.y}) bent.Encapsulate(Bend(Vector3{x, y, z}));
    }
    return bent;
}

Vector3 CurvedWorld::Bend(const Vector3& world) const {
    if (!isOn) return world;
    return isPivotMode ? Turn(world) : Blend(world);
}

Vector3 CurvedWorld::Blend(const Vector3& world) const {
    constexpr float Scale = 0.001f;
    auto shift = [&](float strength, float delay) {
        // The clamp leaves points before the pivot in place. With a strength of 2 and no delays, a
        // point 50 units beyond it shifts by 2 * 0.001 * 2500 = 5.
        const float beyond = std::max(world.z - pivot.z - axis.z - delay, 0.0f);
        return strength * Scale * beyond * beyond;
    };
    return world + Vector3{shift(axis.x, offset.x), shift(axis.y, offset.y), 0};
}

Vector3 CurvedWorld::Turn(const Vector3& world) const {
    const float beyond = world.z - secondPivot.z;
    // A radius of zero must not get past here, because it is a divisor below.
    if (!(beyond > 0 && angle > 0 && radius > 0)) return world;

    const float side = secondPivot.x < 0 ? -1 : 1;
    // Splits the way into an arc and a straight rest. For a radius of 10 and an angle of 90
    // degrees, 20 units give an arc of 15.7 and a rest of 4.3.
    const float turned = std::min(beyond / radius, angle), straight = beyond - turned * radius;
    // Multiplying by the side mirrors left turns into right ones; the result is mirrored back.
    const float toCentre = radius - side * world.x;
    const float sine = std::sin(turned), cosine = std::cos(turned);
    return {side * (radius - toCentre * cosine + straight * sine), world.y + secondPivot.y * turned / (Pi / 2),
        secondPivot.z + toCentre * sine + straight * cosine};
}

}
