/*
 * Clips the ray against the box one axis at a time, and reports where the remaining interval
 * starts.
 */
#include "engine/physics/BoxCollider.h"

namespace engine {

REGISTER(BoxCollider)

// Slab test: the ray is inside the box where it is between all three pairs of faces.
bool BoxCollider::RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const {
    float enter = -INFINITY, leave = distance;
    for (float Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        float off = center.*axis - ray.origin.*axis, half = std::abs(size.*axis) / 2, speed = ray.direction.*axis;
        // A parallel ray crosses neither face, so it only has to start between them.
        if (speed == 0) {
            if (std::abs(off) > half) return false;
            continue;
        }

        float side = speed > 0 ? 1 : -1;
        // With off = 5, half = 1 and speed = 1, the ray enters at 4 and leaves at 6.
        float near = (off - side * half) / speed;
        if (near > enter) {
            enter = near;
            normal = {};
            normal.*axis = -side;
        }
        leave = std::min(leave, (off + side * half) / speed);
    }

    if (enter < 0 || enter > leave) return false;
    distance = enter;
    return true;
}

}
