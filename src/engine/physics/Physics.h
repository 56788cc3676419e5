#pragma once

#include "engine/physics/Collider.h"

#include <span>

namespace engine {

// Raycasts and triggers for the colliders of all scenes. `layers` has a bit for each layer to test. Main thread only.
//
//     RaycastHit hit;
//     if (Physics::Raycast({eye, forward}, 100, 1u << Layers::Index("Walls"), hit)) Mark(hit.point, hit.normal);
class Physics {
public:
    // Finds the nearest hit.
    [[nodiscard]] static bool Raycast(const Ray& ray, float length, uint32_t layers, RaycastHit& hit);
    // Fills `hits` with the nearest hits, sorted by distance, and returns their number.
    static size_t Raycast(const Ray& ray, float length, uint32_t layers, std::span<RaycastHit> hits);

    // Sends the trigger events. Runs in every fixed step, after FixedUpdate.
    static void StepTriggers();

    static const std::vector<Collider*>& Colliders() { return colliders; } // in the order they were enabled

private:
    friend class Collider;
    static void Remove(Collider& collider);
    static void EndContact(Collider& trigger, const Ref<Collider>& entry, Collider& visitor);
    static std::vector<Collider*> colliders;
};

}
