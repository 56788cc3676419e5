#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/AttackFrameUtil.h"
#include "core/IntersetionUtil.h"

// How an Actor's attack frames find their targets.

namespace morvane {

const BoundFrame* Actor::GetRunningFrame(EVolumeType type) const {
    const ActionState* state = GetCurrentRuningActionState();
    return state ? state->GetFirstFrameByType(type) : nullptr;
}

// Rounded to single precision and back, which can decide a grazing hit so replays depend on it.
static FMatrix4x4 FrameSpace(Actor& actor, const BoundFrame& frame) {
    return static_cast<Matrix4x4>(actor.GetEventBindSlot(frame.bind_slot(), frame.bindSlotBit()));
}

static PlacedBox PlaceFrameBox(const StateFrame::Volume& volume, const FMatrix4x4& space) {
    const FVector3 max = volume.max, center = (FVector3(volume.min) + max) * FFloat::half;
    return {center, max - center, space};
}

bool Actor::IsActionFrameIntersect(EVolumeType eAttacker, EVolumeType eTarget, Actor* pActor, uint32_t& nFrameID) {
    const BoundFrame* attack = pActor ? GetRunningFrame(eAttacker) : nullptr;
    const BoundFrame* target = attack ? pActor->GetRunningFrame(eTarget) : nullptr;
    if (!target) return false;

    FVector3 way = GetPosition() - pActor->GetPosition();
    way.y = 0;
    const FFloat reach = GetMaxAttackDistance();
    if (reach > 0 && way.sqrMagnitude() > reach * reach) return false;

    const FMatrix4x4 attackSpace = FrameSpace(*this, *attack), targetSpace = FrameSpace(*pActor, *target);
    for (const StateFrame::Volume* attackVolume : *attack->GetVolumeArrayByType(eAttacker)) {
        const PlacedBox attackBox = PlaceFrameBox(*attackVolume, attackSpace);
        for (const StateFrame::Volume* targetVolume : *target->GetVolumeArrayByType(eTarget)) {
            if (!IntersetionUtil::TestIntersection(attackBox, PlaceFrameBox(*targetVolume, targetSpace))) continue;

            nFrameID = target->id();
            return true;
        }
    }
    return false;
}

HitFrameActor Actor::MakeHit(const BoundFrame& frame, Actor& target, uint32_t hitFrameID) const {
    ActionState* state = GetCurrentRuningActionState();
    const ActionState* targetState = target.GetCurrentRuningActionState();
    const FVector3 middle = target.GetPosition() + FVector3(0, target.GetModelHeight(), 0);

    HitFrameActor hit(frame.pAction->damage, &target, middle, target.GetDirection(), GetClassify(),
        state->GetStateParam(), targetState ? targetState->GetStateParam() : nullptr, frame.id(), hitFrameID);
    hit.attack_action_state = state;
    return hit;
}

bool Actor::CanTouch(const Actor& target, bool isOwnSide) const {
    return &target != this && target.IsCanLogic() && CanAttackGroup(target.GetAttackGroup()) != isOwnSide &&
        !target.IsInvincible();
}

void Actor::CheckOnHitActors(const std::vector<AWorldNode*>& actor_map, HitSet& on_hit_actors_this_frame,
    EVolumeType eAttackVolume, EVolumeType eTargetVolume) {
    const BoundFrame* frame = IsActived() ? GetRunningFrame(eAttackVolume) : nullptr;
    if (!frame) return;

    HitMemory& memory = GetCurrentRuningActionState()->GetOnHitActorLayerMapArray();
    const uint32_t layer = frame->attack_layer_id();
    int hitCount = memory.Count(eAttackVolume, layer);
    if (hitCount > 0 && !frame->multiple_hit()) return;

    for (AWorldNode* node : actor_map) {
        auto* target = As<Actor>(node);
        if (!target || !CanTouch(*target, eAttackVolume == EVolumeType::AttackInvert)) continue;
        if (memory.Has(eAttackVolume, layer, target->GetInstanceID())) continue;

        uint32_t hitFrameID = NoHitId;
        if (!IsActionFrameIntersect(eAttackVolume, eTargetVolume, target, hitFrameID)) continue;

        memory.Add(eAttackVolume, layer, target->GetInstanceID());
        HitFrameActor hit = MakeHit(*frame, *target, hitFrameID);
        hit.attacker_target_count = hitCount++;
        on_hit_actors_this_frame.Add(std::move(hit));
    }
}

void Actor::DoAttackActors(
    EVolumeType eAttackVolume, std::vector<ActorAttackData>& attack_data_array, bool bUseAttackData) {
    const BoundFrame* frame = GetRunningFrame(eAttackVolume);
    if (!frame) return;

    const ActionFrame& attack = *frame->pAction;
    GetCurrentRuningActionState()->Stuck(attack.stuck_time_hit, 1);
    AttackFrameUtil::CU_PlayOnHitActorActions(this, 0, &attack, eAttackVolume, attack.hit_rate_base, 0, GetPosition(),
        GetDirection(), attack_data_array, bUseAttackData);
    if (m_pActorAgent) m_pActorAgent->OnAttackActors(attack_data_array, eAttackVolume);
}

}
