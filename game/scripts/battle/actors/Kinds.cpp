#include "battle/actors/Kinds.h"

namespace morvane {

REGISTER(Hero)
REGISTER(Monster)
REGISTER(Summon)
REGISTER(Mecha)

static FFloat BaseAttackOf(const Actor& actor) { return actor.GetActorParameter()->GetBaseAttr(EAttrType::Attack); }

void Summon::OnInheritFollowAttr(Actor* pFollow) {
    GetActorParameter()->AddpendBaseAttr(EAttrType::Attack, BaseAttackOf(*pFollow) / 4);
}

void Mecha::InheritActors(const std::vector<Ref<Actor>>& vPlayers) {
    FFloat sum;
    int heroes = 0;
    for (const Ref<Actor>& player : vPlayers) {
        if (!As<Hero>(player)) continue;
        sum += BaseAttackOf(*player);
        ++heroes;
    }
    if (heroes > 0) GetActorParameter()->SetBasseAttr(EAttrType::Attack, sum / heroes);
}

}
