#pragma once

#include "engine/physics/Collider.h"

namespace engine {

// An effectively infinite plane through its object's local x and z axes. Rays hit it only from above.
class PlaneCollider : public Collider {
    TYPE(PlaneCollider, Collider)
protected:
    Bounds LocalBounds() const override { return {{}, {Reach, 0, Reach}}; }
    bool RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const override;
    bool VisitLocalParts(const Bounds& region, const PartVisitor& visit) const override;

private:
    static constexpr float Reach = 1e6f;
};

}
