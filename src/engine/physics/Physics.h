#pragma once

#include "engine/physics/Collider.h"

#include <span>

namespace engine {

// Rays and triggers among the colliders of all scenes. `layers` has a bit for each layer that counts. Main thread only.
//
//     RaycastHit hit;
//     if (Physics::Raycast({eye, forward}, 100, 1u << Layers::Index("Walls"), hit)) Mark(hit.point, hit.normal);
class Physics {
public:
    // What the ray meets first.
    static bool Raycast(const Ray& ray, float length, uint32_t layers, RaycastHit& hit);
    // The nearest ones, as many as there is room for, in the order the ray meets them; answers how many.
    static size_t Raycast(const Ray& ray, float length, uint32_t layers, std::span<RaycastHit> hits);

    // Tells triggers who touches them: the third part of every fixed step.
    static void StepTriggers();

    static const std::vector<Collider*>& Colliders() { return colliders; } // in the order they were enabled

private:
    friend class Collider;
    static void Remove(Collider& collider);
    static void EndContact(Collider& trigger, Collider& visitor);
    static std::vector<Collider*> colliders;
};

}
