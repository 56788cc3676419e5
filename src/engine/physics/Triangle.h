#pragma once

#include "engine/math/Shapes.h"

namespace engine {

// Narrows `distance` to where the ray meets the front of a triangle: the side from which its corners run clockwise. A
// ray through an edge that two triangles share always hits one of them: either side computes the same numbers.
inline bool RaycastTriangle(const Ray& ray, Vector3 a, Vector3 b, Vector3 c, float& distance, Vector3& normal) {
    a -= ray.origin, b -= ray.origin, c -= ray.origin;
    if (Dot(ray.direction, Cross(a, b)) > 0 || Dot(ray.direction, Cross(b, c)) > 0 ||
        Dot(ray.direction, Cross(c, a)) > 0)
        return false;
    Vector3 front = Cross(b - a, c - a);
    float speed = Dot(ray.direction, front);
    if (speed >= 0) return false;
    float along = Dot(a, front) / speed;
    if (!(along >= 0 && along <= distance)) return false;
    distance = along;
    normal = front;
    return true;
}

}
