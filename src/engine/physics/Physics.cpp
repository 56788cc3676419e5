#include "engine/physics/Physics.h"

#include "engine/scene/FrameLists.h"

#include <algorithm>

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

// ---- Triggers

static void Tell(const Collider& trigger, void (Component::*hook)(Collider&), Collider& visitor) {
    const auto& components = trigger.Owner().Components();
    for (size_t i = 0; i < components.size(); ++i) CallHook(*components[i], hook, visitor); // a hook may add more
}

static bool IsVisited(const Collider& trigger, const Collider& other) {
    const SceneObject &own = trigger.Owner(), &its = other.Owner();
    return trigger.Touches(other) && !its.IsBelow(own) && !own.IsBelow(its); // most are far away
}

// Of a visitor that is known there.
void Physics::EndContact(Collider& trigger, Collider& visitor) {
    if (std::erase(trigger.visitors, Ref<Collider>(&visitor))) Tell(trigger, &Component::OnTriggerExit, visitor);
}

void Physics::Remove(Collider& collider) {
    std::erase(colliders, &collider);
    collider.visitors.clear();
    for (size_t i = 0; i < colliders.size(); ++i) EndContact(*colliders[i], collider);
}

void Physics::StepTriggers() {
    static std::vector<Ref<Collider>> triggers, touching;
    triggers.clear();
    for (Collider* collider : colliders)
        if (collider->isTrigger) triggers.push_back(collider);
    for (const Ref<Collider>& trigger : triggers) {
        // A hook may end whatever it likes, this trigger included.
        auto isThere = [](const Ref<Collider>& collider) { return collider && collider->IsActiveAndEnabled(); };
        auto isIn = [](const auto& list, const Ref<Collider>& one) { return std::ranges::count(list, one) > 0; };
        touching.clear();
        for (size_t i = 0; isThere(trigger) && i < colliders.size(); ++i)
            if (IsVisited(*trigger, *colliders[i])) touching.push_back(colliders[i]);
        for (size_t i = 0; isThere(trigger) && i < trigger->visitors.size();)
            if (isIn(touching, trigger->visitors[i])) ++i;
            else EndContact(*trigger, *trigger->visitors[i]);
        for (const Ref<Collider>& visitor : touching) {
            if (!isThere(trigger) || !isThere(visitor)) continue;
            const bool isNew = !isIn(trigger->visitors, visitor);
            if (isNew) trigger->visitors.push_back(visitor);
            Tell(*trigger, isNew ? &Component::OnTriggerEnter : &Component::OnTriggerStay, *visitor);
        }
    }
}

}
