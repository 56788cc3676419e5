#pragma once

#include "engine/physics/Collider.h"

namespace engine {

// Flat ground without end: solid below its object's own x and z axes.
class PlaneCollider : public Collider {
    TYPE(PlaneCollider, Collider)
protected:
    Bounds LocalBounds() const override { return {{}, {Reach, 0, Reach}}; }
    bool RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const override;

private:
    static constexpr float Reach = 1e6f;
};

}
