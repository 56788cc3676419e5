/*
 * Tests projectiles against a target, copies collected hits into attack records, answers who is
 * friend or foe, and draws volumes for debugging. The projectile test and the drawing borrow the
 * same frame list from the actor: each fills it, walks it and clears it, so neither may start on
 * an actor whose list is still being walked. Volumes lie in the space of their frame's bind slot.
 */
#include "actor/AttackFrameUtil.h"

#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "framework/module/ShareFrameParams.h"
#include "skill/projectile/AProjectile.h"

// The hurt reaction is in HurtReaction.cpp.

namespace morvane {

namespace {

struct LocalBox {
    FVector3 center, half;

    // Corners (0,0,0) and (2,4,2) give center (1,2,1) and half (1,2,1). `half` reads `center`, so
    // `center` must stay declared first.
    explicit LocalBox(const StateFrame::Volume& volume)
        : center((volume.min + volume.max) * 0.5f), half(FVector3(volume.max) - center) {}
};

}

// ---- Projectiles

static bool TouchesFrame(AProjectile& projectile, Actor& target, const BoundFrame& frame, EVolumeType type) {
    const FMatrix4x4 slot = target.GetEventBindSlot(frame.bind_slot(), frame.bindSlotBit());
    // Stops at the first volume that touches, so a frame yields one hit however many of its
    // volumes overlap.
    return std::ranges::any_of(*frame.GetVolumeArrayByType(type), [&](const StateFrame::Volume* volume) {
        const LocalBox box(*volume);
        return projectile.IsIntersecition(slot, box.center, box.half);
    });
}

static void AddProjectileHit(
    AProjectile& projectile, Actor& target, StateParam* targetParam, uint32_t frameID, HitSet& hits) {
    constexpr float RehitDelay = 0.1f;

    HitFrameActor hit(projectile.GetDamageID(), &target, projectile.GetFrameHitPosition(&target), projectile.direction,
        projectile.GetClassify(), projectile.state_param.Get(), targetParam, NoHitId, frameID);
    projectile.CompleteHit(hit);
    // Counts the targets before this one, so it is read before the hit is added: 3 recorded
    // earlier and 2 in the set give 5.
    hit.attacker_target_count = projectile.GetTargetHitCount() + static_cast<int>(hits.Count());

    hits.Add(std::move(hit));
    projectile.RecodeHit(target.GetInstanceID(), RehitDelay);
}

void AttackFrameUtil::CU_ProjectileAttackFrameInsector(AProjectile* pProjectile, Actor* pTarget, ActionState* pState,
    EVolumeType volumeType, HitSet& vHitFrames, bool& bPenetrableHit) {
    ShareFrameParams* scratch = pTarget ? pTarget->GetShareFrameParams() : nullptr;
    // A null target has no scratch list either, so this check covers both.
    if (!pProjectile || !scratch) return;

    if (!pState) {
        // Without a state there is no frame to name, so the hit carries NoHitId and
        // `bPenetrableHit` stays as it was.
        const WorldBoundBox& bounds = pTarget->GetBounds();
        if (pProjectile->IsIntersecition(pTarget->GetMatrix(), bounds.GetCenter(false), bounds.GetHalf()))
            AddProjectileHit(*pProjectile, *pTarget, nullptr, NoHitId, vHitFrames);
        return;
    }

    pState->GetCurrentFrameByTypeArray(volumeType, scratch->catchActionFrames);
    for (const BoundFrame* frame : scratch->catchActionFrames) {
        if (TouchesFrame(*pProjectile, *pTarget, *frame, volumeType)) {
            AddProjectileHit(*pProjectile, *pTarget, pState->GetStateParam(), frame->id(), vHitFrames);
            if (!frame->penetrable()) bPenetrableHit = true;
        }
        // The limit applies to the whole set, including hits on earlier targets. With a limit of 3
        // and two hits already there, the first frame touched ends the loop. It breaks instead of
        // returning so that the list is still cleared.
        if (static_cast<int>(vHitFrames.Count()) >= pProjectile->max_oneframe_hit) break;
    }
    scratch->catchActionFrames.clear();
}

// ---- Attack records

void AttackFrameUtil::CU_BuildAttackDataArray(AWorldNode* pAttacker, const HitSet& on_hit_actors,
    std::vector<ActorAttackData>& attack_data_array, int mul_hit_cnt) {
    for (const HitFrameActor& hit : on_hit_actors) {
        ActorAttackData& attack = attack_data_array.emplace_back();
        // Copies the part that both types share. The lines below fill what the record stores under
        // other names or types.
        static_cast<HitDetails&>(attack) = hit;
        attack.target_ptr = hit.actor_ptr;
        attack.target_id = static_cast<int32_t>(hit.target_id);
        attack.target_config_id = static_cast<int32_t>(hit.target_config_id);
        attack.hit_part_body = hit.hit_body_part;
        attack.mul_hit_cnt = mul_hit_cnt;
        // Without an attacker the record is still appended, and its attacker fields stay as
        // constructed.
        if (!pAttacker) continue;

        attack.attacker_ptr = pAttacker;
        attack.attacker_id = pAttacker->GetInstanceID();
        attack.attacker_config_id = static_cast<int32_t>(pAttacker->GetConfigID());
        attack.attacker_type = pAttacker->GetActorType();
        attack.attacker_element_flags = pAttacker->GetElementFlags();
    }
}

// ---- Camp rules

bool AttackFrameUtil::CU_IsFriend(const AWorldNode* pAttacker, const AWorldNode* pActor) {
    // Identity is tested first, so even a charmed node is its own friend. Two null pointers also
    // count as friends.
    if (pAttacker == pActor) return true;
    if (!pAttacker || !pActor) return false;
    return !pAttacker->CanAttackGroup(pActor->GetAttackGroup()) && !pAttacker->HasBuffEffect(EBuffEffectBit::Charm);
}

// Not the opposite of CU_IsFriend: for a charmed attacker and an enemy that is not charmed, both
// return false.
bool AttackFrameUtil::CU_IsAttack(const AWorldNode* pAttacker, const AWorldNode* pActor) {
    if (pAttacker == pActor || !pAttacker || !pActor) return false;

    const bool isHostile = pAttacker->CanAttackGroup(pActor->GetAttackGroup());
    if (!pAttacker->HasBuffEffect(EBuffEffectBit::Charm)) return isHostile;
    return !isHostile || pActor->HasBuffEffect(EBuffEffectBit::Charm);
}

// ---- Debug drawing

void AttackFrameUtil::DrawDebugActionFrame(Actor* pActor, const ActionState* pState) {
    ShareFrameParams* scratch = pActor ? pActor->GetShareFrameParams() : nullptr;
    if (!pState || !scratch) return;

    pState->GetCurrentFrameArray(scratch->catchActionFrames);
    for (const BoundFrame* frame : scratch->catchActionFrames) {
        const auto slot = static_cast<Matrix4x4>(pActor->GetEventBindSlot(frame->bind_slot(), frame->bindSlotBit()));
        // The index is the volume type, which selects the color.
        for (size_t type = 0; type < frame->volume.size(); ++type) {
            const Color color = CommonUtility::GetVolumeToColor(static_cast<EVolumeType>(type));
            for (const StateFrame::Volume* volume : frame->volume[type]) {
                const LocalBox box(*volume);
                CommonUtility::DrawBoundingBox(Vector3(box.center), Vector3(box.half), slot, color);
            }
        }
    }
    scratch->catchActionFrames.clear();
}

}
