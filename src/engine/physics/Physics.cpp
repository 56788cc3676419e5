#include "engine/physics/Physics.h"

namespace engine {

std::vector<Collider*> Physics::colliders;

bool Physics::Raycast(const Ray& ray, float length, uint32_t layers, RaycastHit& hit) {
    hit = {};
    return Raycast(ray, length, layers, std::span(&hit, 1)) == 1;
}

size_t Physics::Raycast(const Ray& ray, float length, uint32_t layers, std::span<RaycastHit> hits) {
    size_t count = 0;
    for (Collider* collider : colliders) {
        if (collider->isTrigger || !(layers >> collider->Owner().layer & 1)) continue;
        bool isFull = count == hits.size();
        RaycastHit hit;
        if (!collider->Raycast(ray, isFull ? hits.back().distance : length, hit)) continue;
        if (isFull && hit.distance == hits.back().distance) continue; // of equals, the first stays

        size_t place = isFull ? count - 1 : count++;
        for (; place > 0 && hit.distance < hits[place - 1].distance; --place) hits[place] = hits[place - 1];
        hits[place] = hit;
    }
    return count;
}

}
