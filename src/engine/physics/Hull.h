#pragma once

#include "engine/math/Shapes.h"

#include <array>

namespace engine {

// A box or a triangle, however it is turned and scaled: what it takes to tell whether two of them touch.
struct Hull {
    std::array<Vector3, 8> corners; // a triangle's come again and again
    std::array<Vector3, 3> edges;   // the directions they have

    static Hull Box(const Bounds& box, const Matrix4x4& place);
    static Hull Triangle(const Vector3& a, const Vector3& b, const Vector3& c);

    Hull Transformed(const Matrix4x4& matrix) const;
    Bounds Around() const;
    bool Touches(const Hull& other) const;
};

}
