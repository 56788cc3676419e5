/*
 * A box held as centre and full size in local space. Both setters mark the cached world box stale,
 * as it would otherwise last until the transform changes.
 */
#pragma once

#include "engine/physics/Collider.h"

namespace engine {

class BoxCollider : public Collider {
    TYPE(BoxCollider, Collider)
public:
    const Vector3& Center() const { return center; }
    const Vector3& Size() const { return size; }
    void SetCenter(const Vector3& value) {
        center = value;
        MarkReshaped();
    }
    void SetSize(const Vector3& value) {
        size = value;
        MarkReshaped();
    }

protected:
    /* Bounds takes half sizes. */
    Bounds LocalBounds() const override { return {center, size * 0.5f}; }
    bool RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const override;

private:
    Vector3 center, size = Vector3::One;
    FIELDS(center, size)
};

}
