#include "engine/physics/PlaneCollider.h"

namespace engine {

REGISTER(PlaneCollider)

bool PlaneCollider::RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const {
    if (ray.direction.y >= 0 || ray.origin.y < 0 || ray.origin.y > -ray.direction.y * distance) return false;
    distance = -ray.origin.y / ray.direction.y;
    normal = Vector3::Up;
    return true;
}

}
