/*
 * Solves rays directly against the local plane y = 0, and gives visitors a flat patch of it that
 * spans their region.
 */
#include "engine/physics/PlaneCollider.h"

namespace engine {

REGISTER(PlaneCollider)

bool PlaneCollider::RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const {
    // From y = 2 with direction y = -0.5, the ray needs a distance of 4.
    if (ray.direction.y >= 0 || ray.origin.y < 0 || ray.origin.y > -ray.direction.y * distance) return false;
    distance = -ray.origin.y / ray.direction.y;
    normal = Vector3::Up;
    return true;
}

bool PlaneCollider::VisitLocalParts(const Bounds& region, const PartVisitor& visit) const {
    const Bounds part{{region.center.x, 0, region.center.z}, {region.extents.x, 0, region.extents.z}};
    return visit(Hull::Box(part, {}), Vector3::Up);
}

}
