#pragma once

#include "engine/math/Shapes.h"

#include <array>

namespace engine {

// A transformed box or triangle, for separating-axis tests.
struct Hull {
    std::array<Vector3, 8> corners; // a triangle repeats its corners
    std::array<Vector3, 3> edges;   // the edge directions

    static Hull Box(const Bounds& box, const Matrix4x4& place);
    static Hull Triangle(const Vector3& a, const Vector3& b, const Vector3& c);

    Vector3 Front() const { return Cross(corners[1] - corners[0], corners[2] - corners[0]); } // of a triangle

    Hull Transformed(const Matrix4x4& matrix) const;
    Bounds Around() const;
    bool Touches(const Hull& other) const;
};

}
