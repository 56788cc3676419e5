/*
 * Gives summons and mechas their attack from other actors, and limits how fast a summon follows
 * its master.
 */
#include "battle/actors/Kinds.h"

namespace morvane {

REGISTER(Hero)
REGISTER(Monster)
REGISTER(Summon)
REGISTER(Mecha)

static FFloat BaseAttackOf(const Actor& actor) { return actor.GetActorParameter()->GetBaseAttr(EAttrType::Attack); }

void Summon::OnInheritFollowAttr(Actor* pFollow) {
    // Added to the summon's own base attack: a master with 100 adds 25.
    GetActorParameter()->AddpendBaseAttr(EAttrType::Attack, BaseAttackOf(*pFollow) / 4);
}

// Its agent covers a share of the way to the master in a second. From afar, that would be faster than it can run.
void Summon::InnerUpdate(FFloat fTime) {
    constexpr FFloat FollowRate = 2;
    Actor* master = GetFollow();
    if (master && GetActorAgent()->GetFollowTarget() == master) {
        const FVector3 offset = m_FollowOffset;
        const FFloat distance = (master->GetPosition() + offset - GetPosition()).magnitude();
        // With a run speed of 6, a distance of 12 gives a rate of 0.5, and a distance of 2 gives
        // the cap of 2. The minimum of 1 prevents a division by zero at the goal.
        const FFloat rate = FMath::Min(FollowRate, GetFastRunSpeed() / FMath::Max(distance, 1));
        GetActorAgent()->FollowTarget(master, rate, offset, m_FollowEulerOffset);
    }
    RowActor::InnerUpdate(fTime);
}

void Mecha::InheritActors(const std::vector<Ref<Actor>>& vPlayers) {
    FFloat sum;
    int heroes = 0;
    for (const Ref<Actor>& player : vPlayers) {
        if (!As<Hero>(player)) continue;
        sum += BaseAttackOf(*player);
        ++heroes;
    }
    // Actors that are not heroes count in neither the sum nor the divisor: heroes with 100 and 200
    // give 150. Without heroes, the attack stays unchanged.
    if (heroes > 0) GetActorParameter()->SetBasseAttr(EAttrType::Attack, sum / heroes);
}

}
