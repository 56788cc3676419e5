#pragma once

#include "actor/Actor.h"
#include "battle/combat/actors/GameActorAgent.h"
#include "battle/tables/ActorRow.h"

namespace morvane {

const ActorRow& RowOf(const Actor& actor);

// Gives an actor what its row describes: its graph, name, height, attributes and skill book. It takes ownership of the
// agent.
void EquipActor(Actor& actor, ActorAgent* agent);

// Lays the dead and those who are thrown down along the slope below them, instead of into it, and turns them back when
// they get up. Call it in each frame.
void LieOnGround(Actor& actor);

// A kind of actor that is equipped from its row, with an agent of the given class.
template<class Kind, class Agent> class RowActor : public Kind {
public:
    uint32_t GetConfigID() const override { return this->GetContextData() ? RowOf(*this).id : 0; }

protected:
    // The world calls this before InnerCreated, which builds the actor's bounds from its graph.
    void OnContextDataDirty() override {
        if (this->GetContextData()) EquipActor(*this, Create<Agent>());
    }
    void InnerUpdate(FFloat fTime) override {
        LieOnGround(*this);
        Kind::InnerUpdate(fTime);
    }
};

// The sample's plain kind of actor. It uses its skills where it stands.
class Fighter : public RowActor<Actor, GameActorAgent> {
    TYPE(Fighter, Actor)
};

}
