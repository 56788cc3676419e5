#pragma once

#include "actor/Actor.h"
#include "battle/ActorRow.h"

namespace morvane {

const ActorRow& RowOf(const Actor& actor);

// Gives an actor what its row describes: its graph, name, height, attributes and skill book. It takes ownership of the
// agent.
void EquipActor(Actor& actor, ActorAgent* agent);

// The sample's plain kind of actor.
class Fighter : public Actor {
    TYPE(Fighter, Actor)
public:
    uint32_t GetConfigID() const override { return GetContextData() ? RowOf(*this).id : 0; }

protected:
    // The world calls this before InnerCreated, which builds the actor's bounds from its graph.
    void OnContextDataDirty() override;
};

}
