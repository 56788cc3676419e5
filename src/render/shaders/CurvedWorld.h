#pragma once

#include "core/Engine.h"
#include "engine/math/Shapes.h"

namespace engine {
class Material;
}

namespace morvane {

// The curved world's part of a vertex function: bends what lies beyond a pivot, along +z. Build it once for a draw.
//
// Blend: a point d units beyond the pivot moves by axis * d * d / 1000, sideways for the axis's x and upwards for its
// y. The offset's x and y delay each of the two, and the axis's z delays both. CurvePivot: the world turns towards the
// second pivot's side, by up to the angle, and goes on straight. The radius is the pivot's distance from x = 0, but at
// least the minimal radius. It climbs the pivot's y in each quarter turn.
class CurvedWorld {
public:
    CurvedWorld() = default; // straight
    explicit CurvedWorld(const Material& material);
    static CurvedWorld Current(); // by the global values
    bool operator==(const CurvedWorld&) const = default;
    bool IsStraight() const { return !isOn; }

    Vector3 Bend(const Vector3& world) const;
    // Returns a box around what shaders draw of the contents of a box.
    engine::Bounds Bend(const engine::Bounds& box) const;
    static engine::Bounds BendBox(const engine::Bounds& box) { return Current().Bend(box); }

private:
    template<class Values> CurvedWorld(const Values& values, bool isPivotMode);

    Vector3 Blend(const Vector3& world) const;
    Vector3 Turn(const Vector3& world) const;

    bool isPivotMode = false, isOn = false;
    Vector3 pivot, axis, offset, secondPivot;
    float angle = 0, radius = 0; // radians; units
};

}
