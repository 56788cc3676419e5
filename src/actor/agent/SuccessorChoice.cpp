#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/StateTypeSets.h"
#include "framework/module/AFrameworkModule.h"

// How an ActorAgent chooses its actor's next state in every frame.

namespace morvane {

// One frame's choice. Lying and landing come first, then what follows a state that has ended; a fall replaces both.
class ActorAgent::SuccessorChoice {
public:
    SuccessorChoice(ActorAgent& agent, Actor& actor, ActionStateGraph& graph)
        : agent(agent), actor(actor), graph(&graph), current(actor.GetCurrentActionState()),
          type(current ? current->GetActionStateType() : None) {}

    // OnLand may free the graph.
    void Make(FFloat fTime) {
        if (actor.IsKilled()) agent.m_fLyingDelta = 0; // or the corpse would lie down again, and get up

        if (agent.m_fLyingDelta > 0) Lie(fTime);
        else ChooseByGround();

        if (graph && !(current && current->IsRunning())) ChooseAfterEnd();
        if (graph && !next && actor.IsIdleDue() && actor.CanDoGroundAction()) Choose(actor.GetIdleType());
        if (graph && actor.GetGroundType() == EActorGroundType::Ground) ChooseFall();
        if (graph && next) Start();
    }

private:
    using enum EActionStateType;

    void Choose(EActionStateType single) { next = graph->GetSingleActionState(single, true); }

    void LandIfDue() {
        if (!agent.m_bLandingCheck || actor.GetSpeed().y > 0) return; // a new launch may have come first
        actor.SetGroundType(EActorGroundType::Ground);
        agent.OnLand();
        if (graph) next = graph->GetSucceedActionState(current.Get(), ESucceedActionState::OnLanding);
    }

    // The lying time runs only on the ground.
    void Lie(FFloat fTime) {
        // A lying actor is pressed down, in whole units.
        actor.SetSpeedY(-std::max(actor.GetGraphGravity().ToLong(), actor.GetSpeed().y.ToLong()));
        actor.SetGravity(actor.GetGraphGravity());

        if (actor.GetGroundType() == EActorGroundType::Air) {
            // One that was launched from the ground never rises, so it has no new touch to wait for.
            if (actor.DiffTerrainHeight() < CommonUtility::JUMP_HEIGHT_LOWER) agent.m_bLandingCheck = true;
            if (!IsAirLyingType(type)) Choose(AirLyingStart);
            LandIfDue();
        } else {
            if (!IsLyingType(type)) Choose(LyingStart);
            agent.m_fLyingDelta = FMath::Max(agent.m_fLyingDelta - fTime, 0);
            bool isOver = agent.m_fLyingDelta == 0;
            if (isOver && (type == LyingStart || type == Lying)) Choose(LyingEnd);
            actor.SetGroundType(isOver ? EActorGroundType::Ground : EActorGroundType::Lying);
        }
    }

    void ChooseByGround() {
        if (actor.GetGroundType() == EActorGroundType::Air || actor.GetGroundType() == EActorGroundType::Lying) {
            agent.m_fLyingDelta = 0;
            return LandIfDue();
        }

        switch (type) {
        case JumpStartLoopLeft:
        case JumpEndLoopLeft: return Choose(JumpEndLeft);
        case JumpStartLoopRight:
        case JumpEndLoopRight: return Choose(JumpEndRight);
        case Lying: return Choose(LyingEnd);
        case AirLying: return Choose(AirLyingEnd);
        default: return;
        }
    }

    void ChooseAfterEnd() {
        if (current) graph->SwitchStance(current->GetCore()->switch_stance);
        if (IsDeathType(type) && !actor.IsKilled()) return ChooseRest(); // it was revived: its death does not go on
        if (!next && current) ChooseRelay();
        if (!next) next = graph->GetSucceedActionState(current.Get(), ESucceedActionState::OnEnd);
        if (!next && !actor.IsKilled()) ChooseRest();
    }

    // The next state of a running relay, or a random first one of a new relay.
    void ChooseRelay() {
        next = current->PopRelaySucceed();
        isForced = next == current;
        relayQueue = current->GetRelaySucceeds();
        if (next) return;

        const SucceedAction::Items* items = graph->GetSucceedActionStates(current.Get(), ESucceedActionState::OnRelay);
        if (!items) return;
        if (items->size() > 1) {
            relayItems = items;
            relayIndex = actor.GetGameModule()->GetRamdom(0, static_cast<int>(items->size()));
        }
        next = (*items)[relayIndex].pState;
        current->ClearRelaySucceeds();
    }

    void ChooseRest() {
        switch (actor.GetGroundType()) {
        case EActorGroundType::Lying:
            if (agent.m_fLyingDelta <= 0) {
                Choose(actor.GetIdleType());
                actor.SetGroundType(EActorGroundType::Ground);
            } else if (type == LyingStart) {
                Choose(Lying);
            } else if (type == AirLyingStart) {
                Choose(AirLying);
            }
            return;
        case EActorGroundType::Air: return CommonUtility::IsJumpState(type) ? LandIfDue() : Choose(actor.GetIdleType());
        case EActorGroundType::Ground: return Choose(actor.GetIdleType());
        case EActorGroundType::Crouch: return;
        }
    }

    // An actor that finds itself above the ground is airborne; from high enough, it plays a jump without the apex
    // state.
    void ChooseFall() {
        FFloat height = actor.DiffTerrainHeight();
        if (height < CommonUtility::JUMP_HEIGHT_LOWER) return;
        actor.SetGroundType(EActorGroundType::Air);

        bool isHigh = height >= CommonUtility::AUTO_JUMP_HEIGHT_LOWER;
        bool jumps = isHigh ? type != TransferBegin && type != Transfering
                            : type == TransferEnd && current && !current->IsRunning();
        if (!jumps) return;
        actor.SetMostTop(true);
        if (!actor.CanDoJumpAction()) return;

        EActionStateType now = actor.GetCurrentActionStateType();
        if (CommonUtility::IsJumpState(now) && now != JumpEndLeft && now != JumpEndRight) return;
        Choose(now > JumpEndLeft ? JumpStartRight : JumpStartLeft);
        isForced = false;
    }

    void Start() {
        // Before the model is there, the choice would only replace the state that waits for it, or keep Enter from
        // playing.
        if (!actor.IsLoadComplete()) return;

        StateParam* param = current ? current->GetStateParam() : nullptr;
        if (!actor.StartActionState(next.Get(), 0, 1, isForced, false, true, 0, param) || !next) return;

        if (relayQueue && !relayQueue->empty()) next->SetRelaySucceeds(relayQueue);
        else if (relayItems) next->SetRelaySucceeds(relayItems, true, relayIndex);
    }

    ActorAgent& agent;
    Actor& actor;
    const Ref<ActionStateGraph> graph;
    const Ref<ActionState> current;
    const EActionStateType type;

    Ref<ActionState> next;
    bool isForced = false;
    ActionState::RelayQueue relayQueue;               // what is left of the running relay
    const SucceedAction::Items* relayItems = nullptr; // a new relay, begun with the item at `relayIndex`
    int relayIndex = 0;
};

void ActorAgent::UpdateSucceedActionLogic(FFloat fTime) {
    if (!m_bUpdateSucceedActionLogic || !m_pActor || !m_pActor->GetActionStateGraph()) return;

    SuccessorChoice(*this, *m_pActor, *m_pActor->GetActionStateGraph()).Make(fTime);
    m_bLandingCheck = false;
}

void ActorAgent::OnJumpMostTop() {
    using enum EActionStateType;
    if (!m_bUpdateSucceedActionLogic || !m_pActor || !m_pActor->GetActionStateGraph()) return;
    const ActionState* current = m_pActor->GetCurrentActionState();
    if (m_fLyingDelta > 0 || m_pActor->GetGroundType() != EActorGroundType::Air || !current) return;
    if (m_pActor->IsKilled()) return; // the jump's states would replace the death

    bool isLeft = IsBetween(current->GetActionStateType(), JumpStartLeft, JumpEndLeft);
    ActionState* top = m_pActor->GetActionStateGraph()->GetSingleActionState(isLeft ? JumpTopLeft : JumpTopRight, true);
    m_pActor->StartActionState(top, 0, 1, true);
}

}
