#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/HitRecords.h"
#include "actor/StateTypeSets.h"

// How an Actor grabs, holds and releases another, and how it is held.

namespace morvane {

// ---- The holder

void Actor::CheckGrabActor(const std::vector<AWorldNode*>& actor_map, HitSet& on_hit_actors_this_frame) {
    on_hit_actors_this_frame.Clear();
    const BoundFrame* frame = GetRunningFrame(EVolumeType::GrabAttack);
    if (!frame) return;

    for (AWorldNode* node : actor_map) {
        auto* target = As<Actor>(node);
        if (!target || target->IsGrabbed() || target->IsGrabing() || !CanTouch(*target, false)) continue;

        uint32_t hitFrameID = NoHitId;
        if (!IsActionFrameIntersect(EVolumeType::GrabAttack, EVolumeType::GrabTarget, target, hitFrameID)) continue;

        on_hit_actors_this_frame.Add(MakeHit(*frame, *target, hitFrameID));
        DoGrabActor(target);
        ForceActionType(EActionStateType::Grabing);
        return;
    }
}

void Actor::DoGrabActor(Actor* pActor) {
    if (!GetRunningFrame(EVolumeType::GrabAttack) || !pActor || pActor == this) return;

    // An actor has one holder and holds one other. Letting go may end states.
    Ungrab();
    if (Actor* holder = pActor->GetGrabByActor()) holder->Ungrab();
    const BoundFrame* frame = GetRunningFrame(EVolumeType::GrabAttack);
    if (!frame) return;

    const StateFrame& grip = *frame->pFrame;
    GrabLink& link = pActor->m_Grab;
    link.holderSlot = grip.grab_slot;
    link.ownSlot = grip.target_grab_slot;
    link.holderOffset = grip.grab_offset;
    link.ownOffset = grip.target_grab_offset;
    link.usesSlotDirection = grip.use_grab_slot_direction;
    link.holdAction = grip.grab_hold_action;
    link.approachRate = grip.grab_lerp_time;
    link.holder = this;
    m_Grab.held = pActor;

    pActor->Push({});
    pActor->SetGravity(0);
    if (ActorAgent* agent = pActor->GetActorAgent()) agent->EndDash();
}

void Actor::CheckOnHitGrabingActor(HitSet& on_hit_actors_this_frame) {
    constexpr EVolumeType Volume = EVolumeType::AttackGrabingTarget;

    on_hit_actors_this_frame.Clear();
    Actor* held = GetGrabingActor();
    const BoundFrame* frame = held && IsCanLogic() ? GetRunningFrame(Volume) : nullptr;
    if (!frame) return;

    HitMemory& memory = GetCurrentRuningActionState()->GetOnHitActorLayerMapArray();
    if (memory.Count(Volume, frame->attack_layer_id()) > 0) return;

    memory.Add(Volume, frame->attack_layer_id(), held->GetInstanceID());
    on_hit_actors_this_frame.Add(MakeHit(*frame, *held, NoHitId));
}

void Actor::GrabThrow() {
    if (ActionState* state = FindSingleState(EActionStateType::GrabThrow)) StartActionState(state, 0, 1, true);
    else Ungrab();
}

void Actor::Ungrab() {
    Actor* held = std::exchange(m_Grab.held, nullptr).Get();
    if (!held) return;
    held->m_Grab.holder = nullptr;
    if (held->m_fGravity == 0) held->m_fGravity = held->GetGraphGravity(); // or it would hang in the air

    // It turns upright again, as it looks for the ground along its own up axis.
    const FVector3 up = held->GetTerrainUp(), facing = held->GetDirection();
    const FVector3 level = (facing - up * FVector3::Dot(facing, up)).normalized();
    FQuaternion rotation;
    CommonUtility::CU_GetQuaternionFromDirection(level == FVector3::zero ? GetDirection() : level, up, rotation);
    held->m_Turn.TurnTo(rotation, held->GetTurnTime(), true);

    // An airborne actor may be let go on the ground, and must notice that it touches it.
    held->EnableCollisionFlag(ECollisionFlag::DOWN, false, false);
    held->EndHold();
}

// An endless hold state ends with the hold. One with an end plays on, as the pose of a thrown actor.
void Actor::EndHold() {
    const ActionState* state = m_Main.state.Get();
    const bool isHold = state && state->GetActionStateType() == m_Grab.holdAction && m_Grab.holdAction != m_IdleType;
    if (isHold && state->GetCore()->loop == 0) StopCurrentActionState();
}

void Actor::ReseGrab() {
    Ungrab();
    if (m_Grab.holder) m_Grab.holder->Ungrab();
    m_Grab = {};
}

ActionState* Actor::FindSingleState(EActionStateType type) const {
    return m_pActionStateGraph ? m_pActionStateGraph->GetSingleActionState(type, true) : nullptr;
}

// ---- The held actor

bool Actor::CanGrabHoldAction() const {
    using enum EActionStateType;
    if (!IsGrabbed()) return false;

    const ActionState* state = m_Main.state ? m_Main.state.Get() : m_PreStandState.Get();
    if (!state || !state->IsRunning()) return true;

    const EActionStateType type = state->GetActionStateType();
    return !IsBetween(type, HurtGroup, Exhaustion) && !IsBetween(type, Fly01Hurt, Fly03Hurt) && type != BackHurt &&
        type != GrabHurt;
}

void Actor::UpdateHeld(FFloat fTime) {
    if (!m_Grab.holder->IsAlive() || m_Grab.holder->IsOnHit()) return m_Grab.holder->Ungrab();

    // A dead actor keeps its Dead state. The hold state's events may end the grab.
    if (CanGrabHoldAction() && !IsKilled()) StartActionState(FindSingleState(m_Grab.holdAction));
    const Actor* holder = GetGrabByActor();
    if (!holder || !holder->IsLoadComplete()) return;

    FVector3 slotOffset;
    const Transform* slot = holder->GetEventSlot(m_Grab.holderSlot, slotOffset);
    if (!slot) slot = holder->FindBindSlot("Root");
    if (!slot) return;

    Push({});
    m_Turn.TurnTo(slot->Rotation(), 0, true);

    const FVector3 goal = holder->PlaceOf(*slot) + slotOffset - GetGripOffset() + m_Grab.holderOffset;
    FVector3 position = goal;
    if (m_Grab.approachRate > 0) {
        position = FVector3::Lerp(m_Position, goal, fTime * m_Grab.approachRate);
        if ((position - goal).sqrMagnitude() <= 1) m_Grab.approachRate = 0;
    }

    PlaceAt(position);
    if (m_Grab.usesSlotDirection) SetEulerAngle(slot->EulerAngles());
}

// From the feet to the point by which the actor hangs: its own slot of the same name as the holder's. A frame that
// names a slot for the held actor holds it by the feet.
FVector3 Actor::GetGripOffset() const {
    FVector3 slotOffset;
    const Transform* slot = m_Grab.ownSlot.empty() ? GetEventSlot(m_Grab.holderSlot, slotOffset) : nullptr;
    if (!slot) return {};
    return FVector3(slot->Position() - m_pObjectAble->GetTransorm()->Position()) + slotOffset + m_Grab.ownOffset;
}

}
