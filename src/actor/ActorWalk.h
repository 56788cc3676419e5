#pragma once

#include "actor/Actor.h"
#include "world/World.h"

namespace morvane {

// Calls `visit` for each node of a world, in the order of creation. A visit may create nodes or clear the world.
template<class Visit> void ForEachNode(const World* world, Visit visit) {
    for (Ref<AWorldNode> next = world ? world->GetRootNode() : nullptr; next;)
        visit(*std::exchange(next, next->GetNext()));
}

// The same for its actors.
template<class Visit> void ForEachActor(const World* world, Visit visit) {
    ForEachNode(world, [&](AWorldNode& node) {
        if (auto* actor = As<Actor>(&node)) visit(*actor);
    });
}

// The same for the other actors of `self`'s attack group, for those of other groups, or for both.
template<class Visit> void ForEachOtherActor(const Actor& self, bool friends, bool enemies, Visit visit) {
    if (!friends && !enemies) return;

    ForEachActor(self.GetWorld(), [&](Actor& actor) {
        const bool isFriend = actor.GetAttackGroup() == self.GetAttackGroup();
        if (&actor != &self && (isFriend ? friends : enemies)) visit(actor);
    });
}

}
