#pragma once

#include "engine/physics/Hull.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Collider;

// Where a ray met a collider; all zero if it met none.
struct RaycastHit {
    Vector3 point, normal; // in the world, the normal of length 1
    float distance = 0;
    Ref<Collider> collider;
};

// The shape of a scene object for rays and triggers: it moves, turns and scales with its object, and counts while it is
// enabled and active. The shapes derive from it.
class Collider : public Component {
    TYPE(Collider, Component)
public:
    // Things pass through it, and so do the rays of Physics. Its object's components are told who comes into the box
    // around it, stays and leaves: see Component::OnTriggerEnter.
    bool isTrigger = false;
    FIELDS(isTrigger)

    const Bounds& WorldBounds() const; // the box around it

    // The first point within `length` where the ray enters it. A ray that starts inside does not hit.
    bool Raycast(const Ray& ray, float length, RaycastHit& hit);

    // Whether the other one reaches into the box around this one.
    bool Touches(const Collider& other) const;

    void OnEnable() override;
    void OnDisable() override;

protected:
    // Both in the collider's own space. The ray's direction is one unit of the world there, whatever its length.
    virtual Bounds LocalBounds() const = 0;
    // `distance`: how far to look, and then where it hit.
    virtual bool RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const = 0;
    virtual bool TouchesLocal(const Hull& box) const { return box.Touches(Hull::Box(LocalBounds(), {})); }

    void MarkReshaped() { placedVersion = 0; } // LocalBounds has changed

private:
    friend class Physics;

    std::vector<Ref<Collider>> visitors; // of a trigger: who touches it
    mutable Bounds worldBounds;
    mutable uint32_t placedVersion = 0; // of the transform, when worldBounds was asked last; never 0 there
};

}
