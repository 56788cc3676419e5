/*
 * Raycasts go through all enabled colliders and keep the nearest hits in order. StepTriggers
 * compares what touches each trigger now with the visitors it remembers, and tells the components
 * on the trigger's object about the difference. Disabling a collider goes through Remove, which
 * ends its visits at once. Hooks can change the lists at any point, so the loops check again after
 * each call.
 */
#include "engine/physics/Physics.h"

#include "engine/base/ForEachCopy.h"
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
        // Once the list is full, only a hit as near as the last one kept can matter.
        if (!collider->Raycast(ray, isFull ? hits.back().distance : length, hit)) continue;
        if (isFull && hit.distance == hits.back().distance) continue; // on a tie, the earlier collider wins

        // With 2, 5 and 9 in a full list, a hit at 4 drops the 9 and moves the 5, giving 2, 4, 5.
        // Equal distances keep the order of the colliders.
        size_t place = isFull ? count - 1 : count++;
        for (; place > 0 && hit.distance < hits[place - 1].distance; --place) hits[place] = hits[place - 1];
        hits[place] = hit;
    }
    return count;
}

// ---- Triggers

static void Notify(const Collider& trigger, void (Component::*hook)(Collider&), Collider& visitor) {
    const auto& components = trigger.Owner().Components();
    ForEachCopy(components, [&](Component* component) {
        // An earlier hook may have removed this component.
        if (std::ranges::count(components, component)) CallHook(*component, hook, visitor);
    });
}

static bool IsVisited(const Collider& trigger, const Collider& other) {
    const SceneObject &own = trigger.Owner(), &its = other.Owner();
    return trigger.Touches(other) && !its.IsBelow(own) && !own.IsBelow(its); // Touches rejects most pairs quickly
}

// `entry` refers to the visitor, and finds it in the list even if a listener has destroyed it.
void Physics::EndContact(Collider& trigger, const Ref<Collider>& entry, Collider& visitor) {
    // The entry goes before the hooks run, so a hook that disables the visitor causes no second
    // exit.
    if (std::erase(trigger.visitors, entry)) Notify(trigger, &Component::OnTriggerExit, visitor);
}

void Physics::Remove(Collider& collider) {
    std::erase(colliders, &collider);
    // A trigger that is disabled forgets its visitors without sending exits for them.
    collider.visitors.clear();
    const Ref<Collider> entry = &collider;
    ForEachCopy(colliders, [&](Collider* trigger) { EndContact(*trigger, entry, collider); });
}

void Physics::StepTriggers() {
    static std::vector<Ref<Collider>> triggers, touching;
    triggers.clear();
    for (Collider* collider : colliders)
        if (collider->isTrigger) triggers.push_back(collider);

    for (const Ref<Collider>& trigger : triggers) {
        // A hook may disable or destroy any collider, including this trigger.
        auto isThere = [](const Ref<Collider>& collider) { return collider && collider->IsActiveAndEnabled(); };
        auto isIn = [](const auto& list, const Ref<Collider>& one) { return std::ranges::count(list, one) > 0; };

        // If A and B touch now and the visitors are B and C, then C gets an exit, A an enter and B
        // a stay.
        touching.clear();
        for (size_t i = 0; isThere(trigger) && i < colliders.size(); ++i)
            if (IsVisited(*trigger, *colliders[i])) touching.push_back(colliders[i]);

        // EndContact erases the entry, so i stays for the one that moves up. It gets a copy, as a
        // reference would point into the list being changed.
        for (size_t i = 0; isThere(trigger) && i < trigger->visitors.size();)
            if (isIn(touching, trigger->visitors[i])) ++i;
            else EndContact(*trigger, Ref(trigger->visitors[i]), *trigger->visitors[i]);

        for (const Ref<Collider>& visitor : touching) {
            if (!isThere(trigger) || !isThere(visitor)) continue;
            const bool isNew = !isIn(trigger->visitors, visitor);
            // Recorded before the hooks run, so that a visitor disabled by one of them still gets
            // its exit.
            if (isNew) trigger->visitors.push_back(visitor);
            Notify(*trigger, isNew ? &Component::OnTriggerEnter : &Component::OnTriggerStay, *visitor);
        }
    }
}

}
