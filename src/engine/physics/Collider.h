#pragma once

#include "engine/physics/Hull.h"
#include "engine/scene/SceneObject.h"

#include <functional>

namespace engine {

class Collider;

// The result of a raycast. All zero if nothing was hit.
struct RaycastHit {
    Vector3 point, normal; // in world space; the normal has length 1
    float distance = 0;
    Ref<Collider> collider;
};

// Base of the shapes for raycasts and triggers. A collider follows its object's transform, and takes part only while it
// is active and enabled.
class Collider : public Component {
    TYPE(Collider, Component)
public:
    // A trigger blocks neither movement nor Physics::Raycast. Instead, the components on its object get OnTriggerEnter,
    // OnTriggerStay and OnTriggerExit for colliders that overlap its box.
    bool isTrigger = false;
    FIELDS(isTrigger)

    const Bounds& WorldBounds() const; // axis-aligned

    // Finds where the ray first enters the collider within `length`. A ray that starts inside does not hit.
    [[nodiscard]] bool Raycast(const Ray& ray, float length, RaycastHit& hit);

    // Returns true if the other collider overlaps this collider's oriented bounding box.
    bool Touches(const Collider& other) const;

    // A convex part of the shape. `face` points out of a surface that blocks only from that side; it is zero for a
    // solid. The call returns true to end the visit.
    using PartVisitor = std::function<bool(const Hull& part, const Vector3& face)>;
    void VisitParts(const Bounds& region, const PartVisitor& visit) const; // those near `region`, in world space

    void OnEnable() override;
    void OnDisable() override;

protected:
    // These work in local space. The ray's direction is not normalized there, so that distances stay in world units.
    virtual Bounds LocalBounds() const = 0;
    // `distance` is the maximum distance on input, and the hit distance on output.
    [[nodiscard]] virtual bool RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const = 0;
    // Returns true if a call of `visit` did.
    virtual bool VisitLocalParts(const Bounds& /*region*/, const PartVisitor& visit) const {
        return visit(Hull::Box(LocalBounds(), {}), {});
    }

    void MarkReshaped() { placedVersion = 0; } // call when LocalBounds changes

private:
    friend class Physics;

    std::vector<Ref<Collider>> visitors; // for a trigger: the colliders that overlap it
    mutable Bounds worldBounds;
    mutable uint32_t placedVersion = 0; // the transform version that worldBounds is valid for; 0 if stale
};

}
