/*
 * Tests boxes, rectangles and planes for overlaps and ray hits, and merges or transforms boxes.
 * Box tests work axis by axis with half sizes around the centre. Ray hits are distances along the
 * direction, which Ray's constructors normalize.
 */
#include "engine/math/Shapes.h"

namespace engine {

Rect Rect::Intersection(const Rect& other) const {
    // The upper corner is raised to at least `min`, so the size is never negative: spans 0..2 and
    // 5..6 give 5..5, width 0.
    Vector2 min = engine::Max(Min(), other.Min());
    return FromCorners(min, engine::Max(min, engine::Min(Max(), other.Max())));
}

void Bounds::Encapsulate(const Bounds& other) {
    *this = FromCorners(engine::Min(Min(), other.Min()), engine::Max(Max(), other.Max()));
}

bool Bounds::Contains(const Vector3& point) const {
    Vector3 off = point - center;
    return std::abs(off.x) <= extents.x && std::abs(off.y) <= extents.y && std::abs(off.z) <= extents.z;
}

bool Bounds::Intersects(const Bounds& other) const {
    Vector3 off = other.center - center, reach = extents + other.extents;
    return std::abs(off.x) <= reach.x && std::abs(off.y) <= reach.y && std::abs(off.z) <= reach.z;
}

std::optional<float> Bounds::Raycast(const Ray& ray) const {
    float enter = 0, leave = INFINITY;
    for (float Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        float half = std::abs(extents.*axis); // extents are negative if the corners were swapped
        float off = center.*axis - ray.origin.*axis, speed = ray.direction.*axis;
        // Parallel to these faces: the ray is between them for its whole length or not at all, and
        // dividing by 0 is avoided.
        if (speed == 0) {
            if (std::abs(off) > half) return {};
            continue;
        }
        // A negative speed makes `near` the larger value, hence the min and max below. The ray is
        // inside the box only where the spans of all axes overlap.
        float near = (off - half) / speed, far = (off + half) / speed;
        enter = std::max(enter, std::min(near, far));
        leave = std::min(leave, std::max(near, far));
    }

    if (enter > leave) return {};
    return enter;
}

Bounds Bounds::Transformed(const Matrix4x4& matrix) const {
    Vector3 reach;
    for (int i = 0; i < 3; ++i) {
        Vector4 column = matrix.Column(i);
        float half = i == 0 ? extents.x : i == 1 ? extents.y : extents.z;
        // Adding absolute values picks, for each world axis, the corner that reaches farthest.
        reach += Vector3{std::abs(column.x), std::abs(column.y), std::abs(column.z)} * half;
    }
    return {matrix.MultiplyPoint3x4(center), reach};
}

std::optional<float> Plane::Raycast(const Ray& ray) const {
    float speed = Dot(ray.direction, normal);
    if (std::abs(speed) < 1e-7f) return {};
    // From 3 above the plane with a speed of -0.5, this gives 6.
    float along = -DistanceTo(ray.origin) / speed;
    if (along < 0) return {};
    return along;
}

}
