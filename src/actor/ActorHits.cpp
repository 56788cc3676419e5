/*
 * Finds the targets that an attack frame touches and turns each touch into a hit record.
 * CheckOnHitActors takes the hitting frame of the running state, filters the candidates, tests
 * their boxes and fills the hit set, while DoAttackActors applies attack data for the running
 * frame. The hit memory kept by the running state is shared between these passes and keyed by
 * volume type and layer, which stops one swing from hitting the same target on every update.
 * IsActionFrameIntersect runs the same touch test for a single target and serves grabbing.
 */
#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/AttackFrameUtil.h"
#include "core/IntersetionUtil.h"

// How an Actor's attack frames find their targets.

namespace morvane {

// The frame comes from the running state, so it must be fetched again after anything that may end
// states, as DoGrabActor does after letting go.
const BoundFrame* Actor::GetRunningFrame(EVolumeType type) const {
    const ActionState* state = GetCurrentRuningActionState();
    return state ? state->GetFirstFrameByType(type) : nullptr;
}

// Rounded to single precision and back, which can decide a grazing hit so replays depend on it.
static FMatrix4x4 FrameSpace(Actor& actor, const BoundFrame& frame) {
    return static_cast<Matrix4x4>(actor.GetEventBindSlot(frame.bind_slot(), frame.bindSlotBit()));
}

static PlacedBox PlaceFrameBox(const StateFrame::Volume& volume, const FMatrix4x4& space) {
    // A box is stored as centre and half size: min 2 and max 6 on an axis give centre 4 and half
    // size 2.
    const FVector3 max = volume.max, center = (FVector3(volume.min) + max) * FFloat::half;
    return {center, max - center, space};
}

// Returns the target's frame that the attack touches, or null. The distance excludes most targets, so it comes first.
static const BoundFrame* FindTouchedFrame(Actor& attacker, const BoundFrame& attack, EVolumeType attackType,
    FFloat reach, Actor& target, EVolumeType targetType) {
    FVector3 way = attacker.GetPosition() - target.GetPosition();
    // Height is ignored, and squares are compared to avoid a root. With reach 5, an offset of (3,
    // 10, 4) gives 25, which is not above 25, so the target stays in. A reach of 0 excludes
    // nobody.
    way.y = 0;
    if (reach > 0 && way.sqrMagnitude() > reach * reach) return nullptr;

    const ActionState* state = target.GetCurrentRuningActionState();
    const BoundFrame* frame = state ? state->GetFirstFrameByType(targetType) : nullptr;
    if (!frame) return nullptr;

    // Both spaces hold for all volumes of their frames, so they are built once. The first pair of
    // boxes that meets ends the search.
    const FMatrix4x4 attackSpace = FrameSpace(attacker, attack), targetSpace = FrameSpace(target, *frame);
    for (const StateFrame::Volume* attackVolume : *attack.GetVolumeArrayByType(attackType)) {
        const PlacedBox attackBox = PlaceFrameBox(*attackVolume, attackSpace);
        for (const StateFrame::Volume* targetVolume : *frame->GetVolumeArrayByType(targetType))
            if (IntersetionUtil::TestIntersection(attackBox, PlaceFrameBox(*targetVolume, targetSpace))) return frame;
    }
    return nullptr;
}

// nFrameID is written only on a touch; otherwise the caller's starting value stays, such as
// NoHitId in CheckGrabActor.
bool Actor::IsActionFrameIntersect(EVolumeType eAttacker, EVolumeType eTarget, Actor* pActor, uint32_t& nFrameID) {
    const BoundFrame* attack = pActor ? GetRunningFrame(eAttacker) : nullptr;
    const BoundFrame* touched =
        attack ? FindTouchedFrame(*this, *attack, eAttacker, GetMaxAttackDistance(), *pActor, eTarget) : nullptr;
    if (touched) nFrameID = touched->id();
    return touched;
}

HitFrameActor Actor::MakeHit(const BoundFrame& frame, Actor& target, uint32_t hitFrameID) const {
    // Needs a running state, which callers have ensured by taking the frame from it. The target
    // may have none, and its state parameter is then null.
    ActionState* state = GetCurrentRuningActionState();
    const ActionState* targetState = target.GetCurrentRuningActionState();
    const FVector3 middle = target.GetPosition() + FVector3(0, target.GetModelHeight(), 0);

    HitFrameActor hit(frame.pAction->damage, &target, middle, target.GetDirection(), GetClassify(),
        state->GetStateParam(), targetState ? targetState->GetStateParam() : nullptr, frame.id(), hitFrameID);
    hit.attack_action_state = state;
    return hit;
}

// isOwnSide reverses the side test: false keeps targets that CU_IsAttack accepts, true those it
// rejects. The actor itself is ruled out either way.
bool Actor::CanTouch(const Actor& target, bool isOwnSide) const {
    return &target != this && target.IsCanLogic() && AttackFrameUtil::CU_IsAttack(this, &target) != isOwnSide &&
        !target.IsInvincible();
}

void Actor::CheckOnHitActors(const std::vector<AWorldNode*>& actor_map, HitSet& on_hit_actors_this_frame,
    EVolumeType eAttackVolume, EVolumeType eTargetVolume) {
    ActionState* state = IsActived() ? GetCurrentRuningActionState() : nullptr;
    const BoundFrame* frame = state ? state->GetHittingFrame(eAttackVolume) : nullptr;
    if (!frame) return;

    HitMemory& memory = state->GetOnHitActorLayerMapArray();
    const uint32_t layer = frame->attack_layer_id();
    // Numbering carries on from the targets already remembered for this layer: if the count is 2,
    // the next hits get 2 and 3.
    int hitCount = memory.Count(eAttackVolume, layer);
    const FFloat reach = GetMaxAttackDistance();

    for (AWorldNode* node : actor_map) {
        auto* target = As<Actor>(node);
        // AttackInvert is the one volume type that looks for targets on the actor's own side.
        if (!target || !CanTouch(*target, eAttackVolume == EVolumeType::AttackInvert)) continue;
        if (memory.Has(eAttackVolume, layer, target->GetInstanceID())) continue;

        const BoundFrame* touched = FindTouchedFrame(*this, *frame, eAttackVolume, reach, *target, eTargetVolume);
        if (!touched) continue;

        // Remembered only after a real touch, so a target that was missed can still be hit on a
        // later update.
        memory.Add(eAttackVolume, layer, target->GetInstanceID());
        HitFrameActor hit = MakeHit(*frame, *target, touched->id());
        hit.attacker_target_count = hitCount++;
        // The set is not cleared here, unlike in the grab checks, so several calls can add to the
        // same one.
        on_hit_actors_this_frame.Add(std::move(hit));
    }
}

void Actor::DoAttackActors(
    EVolumeType eAttackVolume, std::vector<ActorAttackData>& attack_data_array, bool bUseAttackData) {
    const BoundFrame* frame = GetRunningFrame(eAttackVolume);
    if (!frame) return;

    const ActionFrame& attack = *frame->pAction;
    // The attacker's own state is held by the attack's stuck time before the hit actions are
    // played.
    GetCurrentRuningActionState()->Stuck(attack.stuck_time_hit, 1);
    AttackFrameUtil::CU_PlayOnHitActorActions(this, 0, &attack, eAttackVolume, attack.hit_rate_base, 0, GetPosition(),
        GetDirection(), attack_data_array, bUseAttackData);
    // The agent is told last, once the hit actions have been handed the same array.
    if (m_pActorAgent) m_pActorAgent->OnAttackActors(attack_data_array, eAttackVolume);
}

}
