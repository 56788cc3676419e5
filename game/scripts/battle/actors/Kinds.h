#pragma once

#include "battle/actors/Fighter.h"
#include "battle/combat/actors/AMecha.h"
#include "battle/combat/actors/AMonster.h"
#include "battle/combat/actors/APlayer.h"
#include "battle/combat/actors/ASummon.h"
#include "battle/combat/actors/AutoAgents.h"

// The kinds of actors of the sample's battles. The world pools nodes by EActorType, so there is one class for each
// type, and an actor's row says who it is.

namespace morvane {

class Hero : public RowActor<APlayer, RunerAgent> {
    TYPE(Hero, APlayer)
public:
    bool IsFrontRow() const override { return GetActorParameter()->GetTeamRow() == 0; }
};

class Monster : public RowActor<AMonster, MonsterAgent> {
    TYPE(Monster, AMonster)
public:
    EMonsterType GetMonsterType() const override {
        return GetContextData() ? RowOf(*this).monsterType : EMonsterType::Normal;
    }
};

class Summon : public RowActor<ASummon, SummonAgent> {
    TYPE(Summon, ASummon)
protected:
    void OnInheritFollowAttr(Actor* pFollow) override; // it gains a quarter of its master's attack
    void InnerUpdate(FFloat fTime) override;
};

class Mecha : public RowActor<AMecha, MechaAgent> {
    TYPE(Mecha, AMecha)
public:
    void InheritActors(const std::vector<Ref<Actor>>& vPlayers) override; // it takes the heroes' mean attack
};

}
