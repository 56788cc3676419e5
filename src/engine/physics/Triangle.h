#pragma once

#include "engine/math/Shapes.h"

namespace engine {

// If the ray hits the triangle's front (clockwise) face within `distance`, stores the hit and returns true. The test is
// watertight: a ray through a shared edge always hits one of the two triangles.
[[nodiscard]] inline bool RaycastTriangle(
    const Ray& ray, Vector3 a, Vector3 b, Vector3 c, float& distance, Vector3& normal) {
    a -= ray.origin;
    b -= ray.origin;
    c -= ray.origin;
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
