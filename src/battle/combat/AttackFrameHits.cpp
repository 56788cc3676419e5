/*
 * Walks the world's actors once per pass and carries contacts from hit test to damage. A test
 * fills the shared hit set, PlayHits turns that set into attack records and starts the reactions,
 * and DealHits then sends the records through the damage steps. The set, the records and the
 * neighbour list are members reused from actor to actor, so a test has to empty the first two
 * before it fills them. A change of battle in the middle stops the walk through the epoch mark.
 */
#include "actionstate/ActionState.h"
#include "actor/ActorWalk.h"
#include "actor/AttackFrameUtil.h"
#include "battle/combat/actors/AObsElement.h"
#include "battle/combat/BattleDamager.h"
#include "engine/base/Assign.h"
#include "framework/module/AFramework.h"

// The hit tests of a BattleDamager for attack frames and grabs. Most actors attack nothing in most frames, so an
// actor's neighbours are searched only when a frame needs them.

namespace morvane {

static bool HasRunningFrame(const Actor& actor, EVolumeType volume) {
    const ActionState* state = actor.GetCurrentRuningActionState();
    return state && state->GetFirstFrameByType(volume);
}

static bool HasObstacles(const World* world) {
    for (const AWorldNode* node = world ? world->GetRootNode() : nullptr; node; node = node->GetNext())
        if (node->Is<AObsElement>()) return true;
    return false;
}

void BattleDamager::CheckAttackFrameIntersection() {
    const World* world = GetFrameWork() ? GetFrameWork()->world() : nullptr;
    const bool hasObstacles = HasObstacles(world);
    const Epoch::Mark battle = m_Battle.Now();
    bool hasEnded = false;

    // The places of the last pass become the earlier ones, and the emptied map takes those of this
    // pass. This happens even when there are no obstacles, so places older than one pass do not
    // linger.
    std::swap(m_vEarlierPlaces, m_vTestedPlaces);
    m_vTestedPlaces.Clear();

    ForEachActor(world, [&](Actor& actor) {
        if (hasEnded || !battle || !actor.IsCanLogic()) return;
        // An actor that fails IsCanLogic is merely skipped, but one without context data ends the
        // pass for all actors after it.
        hasEnded = !actor.GetContextData();
        if (hasEnded) return;

        log::Guard(actor.Type().name, [&] {
            TestAttacks(actor);
            if (hasObstacles) TestObstacles(actor);
            TestGrabs(actor);
        });
    });

    // The key and the list go together. With the key left set, the next pass could take the old
    // list for the same actor, although nodes may have moved or gone since.
    m_pNeighboursOf = nullptr;
    m_vCollectWorldNodes.clear();
}

const std::vector<AWorldNode*>& BattleDamager::NeighboursOf(Actor& actor) {
    constexpr int LeastRange = 20;
    constexpr FFloat RangePerReach = 1.5f;
    // An unchanged key means that the list was already built for this actor in this pass, so its
    // attack and grab tests share one search.
    if (!Assign(m_pNeighboursOf, &actor)) return m_vCollectWorldNodes;

    m_vCollectWorldNodes.clear();
    // A reach of 30 searches 45 units, while a reach of 10 gives 15 and is raised to 20.
    const int range = std::max(LeastRange, (actor.GetMaxAttackDistance() * RangePerReach).ToInt());
    if (World* world = actor.GetWorld()) world->CalcTargets(&actor, range, m_vCollectWorldNodes);
    return m_vCollectWorldNodes;
}

// Before each test, in case an exception has ended the one before.
void BattleDamager::EmptyHits() {
    m_OnHitActirThisFrame.Clear();
    m_AttackDataArray.clear();
}

void BattleDamager::TestAttacks(Actor& actor) {
    const ActionState* state = actor.GetCurrentRuningActionState();
    for (EVolumeType volume : {EVolumeType::Attack, EVolumeType::AttackInvert}) {
        if (!state || !state->GetHittingFrame(volume)) continue;

        EmptyHits();
        actor.CheckOnHitActors(NeighboursOf(actor), m_OnHitActirThisFrame, volume, EVolumeType::Target);
        if (m_OnHitActirThisFrame.IsEmpty()) continue;

        if (volume == EVolumeType::Attack) actor.GetCurrentRuningActionState()->ClampDeltaToFirstFrameByType(volume);
        PlayHits(actor, volume);
        DealHits(actor.GetDoDamageData());
        state = actor.GetCurrentRuningActionState(); // the hits may have ended the attack
    }
}

void BattleDamager::TestGrabs(Actor& actor) {
    if (!actor.IsGrabing() && HasRunningFrame(actor, EVolumeType::GrabAttack)) {
        EmptyHits();
        actor.CheckGrabActor(NeighboursOf(actor), m_OnHitActirThisFrame);
        PlayHits(actor, EVolumeType::GrabAttack); // a grab deals no damage
    }
    // Asked anew instead of in an else branch, so a grab that has taken hold just above can also
    // hit its victim in this call.
    if (!actor.IsGrabing()) return;

    EmptyHits();
    actor.CheckOnHitGrabingActor(m_OnHitActirThisFrame);
    // With no hits this returns early and leaves the records as EmptyHits made them, so DealHits
    // then has nothing to do.
    PlayHits(actor, EVolumeType::AttackGrabingTarget);
    DealHits(actor.GetDoDamageData());
}

// Turns the hits into attack records, and plays all hurt reactions before any damage is dealt.
void BattleDamager::PlayHits(Actor& actor, EVolumeType volume) {
    if (m_OnHitActirThisFrame.IsEmpty()) return;

    AttackFrameUtil::CU_BuildAttackDataArray(&actor, m_OnHitActirThisFrame, m_AttackDataArray, 1);
    m_OnHitActirThisFrame.Clear();
    actor.DoAttackActors(volume, m_AttackDataArray, false);
}

// Without `damageData`, each record brings its own.
void BattleDamager::DealHits(const IContextData* damageData) {
    const Epoch::Mark battle = m_Battle.Now();
    // The mark is tested before each record, so a hit that ends the battle keeps the remaining
    // records from being dealt.
    for (size_t i = 0; i < m_AttackDataArray.size() && battle; ++i) {
        ActorAttackData& attack = m_AttackDataArray[i];
        attack.frame_attack_index = static_cast<int32_t>(i + 1);
        log::Guard(Type().name, [&] {
            if (damageData) DoDamage(damageData, attack, PostAll);
            else DoActorDamage(attack, PostAll);
        });
    }
}

}
