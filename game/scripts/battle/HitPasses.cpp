/*
 * Finds what attack frames, grabs and projectiles touch, and passes the hits on. LateUpdate tests
 * the actors first and the projectiles after them, so shots meet the state that the actors'
 * attacks have left. All tests share the same buffers: FindNeighbours empties its list before each
 * search, but m_Hits and m_vAttacks must be cleared by whoever has used them, or old hits would
 * count again in the next test.
 */
#include "battle/HitPasses.h"

#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "actor/AttackFrameUtil.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/projectile/ProjectileManager.h"
#include "world/World.h"

namespace morvane {

REGISTER(HitPasses)

// The most that a volume sticks out from its node's position, with one step of a fast shot.
constexpr FFloat VolumeReach = 5;

void HitPasses::LateUpdate(FFloat) {
    const World* world = GetFramework<AFramework>()->world();

    for (AWorldNode* node = world->GetRootNode(); node; node = node->GetNext())
        if (auto* actor = As<Actor>(node); actor && actor->IsCanLogic()) TestActor(*actor);

    for (AWorldNode* node = world->GetRootNode(); node; node = node->GetNext())
        if (auto* shot = As<AProjectile>(node); shot && shot->IsCanLogic()) TestProjectile(*shot);
}

void HitPasses::FindNeighbours(const AWorldNode& node, FFloat range) {
    m_vNeighbours.clear();
    node.GetWorld()->CalcNeighbors(&node, range, m_vNeighbours);
}

// ---- Attack frames and grabs

void HitPasses::TestActor(Actor& actor) {
    using enum EVolumeType;

    // Most actors attack nothing in most frames, and need no neighbours.
    const ActionState* state = actor.GetCurrentRuningActionState();
    auto has = [state](EVolumeType volume) { return state && state->GetFirstFrameByType(volume); };
    // A missing state counts as having no volumes. An actor that holds another goes on even
    // without an attack frame, because the held one is tested further down.
    if (!has(Attack) && !has(AttackInvert) && !has(GrabAttack) && !actor.IsGrabing()) return;
    FindNeighbours(actor, actor.GetMaxAttackDistance() + VolumeReach);

    for (EVolumeType volume : {Attack, AttackInvert}) {
        // Each volume is struck before the next is tested, so that DoAttackActors gets only the
        // hits that belong to the volume it is told.
        actor.CheckOnHitActors(m_vNeighbours, m_Hits, volume, Target);
        Strike(actor, volume);
    }

    // An actor that already holds someone seizes nobody else; m_Hits is then empty and Strike
    // returns at once.
    if (!actor.IsGrabing()) actor.CheckGrabActor(m_vNeighbours, m_Hits);
    Strike(actor, GrabAttack);

    actor.CheckOnHitGrabingActor(m_Hits);
    Strike(actor, AttackGrabingTarget);
}

void HitPasses::Strike(Actor& actor, EVolumeType volume) {
    if (m_Hits.IsEmpty()) return;

    AttackFrameUtil::CU_BuildAttackDataArray(&actor, m_Hits, m_vAttacks, 1);
    actor.DoAttackActors(volume, m_vAttacks, false);
    if (volume != EVolumeType::GrabAttack) // taking hold does no harm
        for (const ActorAttackData& attack : m_vAttacks) hit.Raise(attack);

    m_Hits.Clear();
    m_vAttacks.clear();
}

// ---- Projectiles

void HitPasses::TestProjectile(AProjectile& shot) {
    if (shot.delta > 0 || shot.hit_step_delta > 0 || shot.remain_hit_count <= 0) return;

    // A shot that is aimed at a body part hits only the volumes of parts.
    const EVolumeType volume = shot.track_body_part == NoHitId ? EVolumeType::Target : EVolumeType::PartTarget;
    // The smaller limit counts: 3 hits per frame with 2 remaining allow 2. The check above ensures
    // that the remaining count is positive.
    const auto maxHits = static_cast<size_t>(std::min(shot.max_oneframe_hit, shot.remain_hit_count));
    bool isBlocked = false;

    FindNeighbours(shot, VolumeReach);
    for (AWorldNode* node : m_vNeighbours) {
        auto* target = As<Actor>(node);
        if (!target || !shot.CanHit(target) || shot.IsHited(target->GetInstanceID(), !shot.projectile->penetrable))
            continue;

        AttackFrameUtil::CU_ProjectileAttackFrameInsector(
            &shot, target, target->GetCurrentRuningActionState(), volume, m_Hits, isBlocked);
        if (m_Hits.Count() >= maxHits) break;
    }

    // The ground counts only if no actor was hit, so a shot that reaches both in one frame hits
    // the actor.
    const bool hitsGround = m_Hits.IsEmpty() && shot.CanSceneTest() && shot.IsTerrainBelow();
    if (m_Hits.IsEmpty() && !hitsGround) return;

    AttackFrameUtil::CU_BuildAttackDataArray(shot.owner_actor.Get(), m_Hits, m_vAttacks, 1);
    for (ActorAttackData& attack : m_vAttacks) {
        // The owner is the attacker, so the shot is recorded separately, before listeners see the
        // attack.
        attack.attacker_parent_ptr = &shot;
        hit.Raise(attack);
    }
    // A shot with 3 hits left passes 3 here if it was blocked, and otherwise 1.
    shot.GetGameModule()->GetProjectileManager()->DoProjectileHit(
        &shot, shot.owner_actor.Get(), 0, m_vAttacks, false, hitsGround, isBlocked ? shot.remain_hit_count : 1, false);

    m_Hits.Clear();
    m_vAttacks.clear();
}

}
