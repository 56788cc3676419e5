#include "actor/Actor.h"

#include "actionstate/ActionNewPool.h"
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/agent/ActorAgent.h"
#include "actor/attributes/BodyPartParameter.h"
#include "actor/StateTypeSets.h"
#include "ai/AIAgent.h"
#include "engine/base/Assign.h"
#include "engine/scene/Destroy.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/SkillInformation.h"

// Any call to the agent, a state or a listener may replace the agent or the graph, or clear the world. The actor's own
// memory stays valid until the world's next update, so its members are read again after each such call.

namespace morvane {

REGISTER(Actor)

// ---- Life

void Actor::Construction() {
    AWorldNode::Construction();

    ResetLogic();
    m_ActorParameter.ResetIdentity();
    ForgetStates();
    ResetFlight();
    m_eGroundType = EActorGroundType::Ground;
    m_bKillAutoDestory = true;
    m_bHiddenByAction = false;
}

// What Construction and ResetFlag have in common.
void Actor::ResetLogic() {
    m_ActorParameter.Reset();
    m_PropertyEffecter.Reset();
    SetAttackGroup(0);
    m_fInvincibleDelta = m_fKillDestoryDelta = 0;
    m_nSummonPositions = 0;
    m_Position = m_PositionOffset = m_FoldedPosition = m_Speed = m_Walk = {};
    m_bPushed = false;
    m_Turn.ResetTarget();
    m_FollowTo.Set(nullptr);
    m_IdleType = EActionStateType::Idle;
}

// What Construction and InnerCreated have in common.
void Actor::ResetFlight() {
    ResetMomentum(true);
    ReseGrab();
    m_Turn = {};
    m_bTerrainHit = m_isLockHitRound = true;
    m_bAirMosttop = m_bAlwaysPushing = false;
    m_AirMosttop = 0;
}

void Actor::InnerCreated() {
    ResetFlight();
    if (GetSkill()) GetSkill()->CreateSkill(this);
    if (!m_pActionStateGraph) return;

    auto standBox = [this](const FVector3& size) {
        m_BoundBox.Set({-size.x / 2, 0, -size.z / 2}, {size.x / 2, size.y, size.z / 2});
    };
    FFloat radius = m_pActionStateGraph->GetCapsuleCollisionRadius();
    switch (m_pActionStateGraph->GetCollisionType()) {
    case EActorCollisionType::BOX: return standBox(m_pActionStateGraph->GetBoxCollisionExtrude());
    case EActorCollisionType::CAPSULE: return standBox({radius, radius, radius});
    default: return;
    }
}

static void GiveModelToAgent(const Actor& actor) {
    if (ActorAgent* agent = actor.GetActorAgent()) agent->OnLoadComplete();
    if (ActorAgent* agent = actor.GetActorAgent()) agent->OnPartFill();
    if (ActorAgent* agent = actor.GetActorAgent()) agent->Enable(true);
}

void Actor::OnInnerSpawnObject() {
    GiveModelToAgent(*this);
    if (IsKilled()) { // the model came late, or was changed
        ForceActionType(EActionStateType::Dead);
        return;
    }
    if (m_PreStandState || !IsVisible()) return;

    const bool isIdleDue = m_bIdleDue; // it may have been sent along a path already
    if (!IsActived() || !ForceActionType(EActionStateType::Enter)) ForceActionType(EActionStateType::Idle);
    m_bIdleDue |= isIdleDue;
}

// The model's bones and parts stay alive in the instance pool, and may soon show another actor.
void Actor::OnInnerLoseObject(AInstanceAble& able) {
    m_PropertyEffecter.Revert(able);
    m_PropertyEffecter.Destroy();
    if (m_pActorAgent) m_pActorAgent->OnUnloadObject();
    m_ActorParameter.ClearBodyPart();
    if (!m_pActionStateGraph) return;
    m_pActionStateGraph->SetSlots({});
    m_pActionStateGraph->SetBodyParts(nullptr);
}

void Actor::ResetFlag() {
    EnableAI(false);
    ClearFlags();
    if (AInstanceAble* model = GetObjectAble()) m_PropertyEffecter.Revert(*model);
    ResetLogic();
    StopAllPlayingActions();
    ForgetStates();

    // Resetting the graph drops its callbacks.
    if (m_pActionStateGraph) m_pActionStateGraph->Reset();
    if (m_pActionStateGraph && m_pActorAgent) m_pActionStateGraph->RegisterCB(m_pActorAgent);

    if (m_pActorAgent) m_pActorAgent->OnPartFill();
    ResetRuntime();
}

void Actor::ResetRuntime() {
    if (m_pActorAgent) m_pActorAgent->ResetRuntime();
}

void Actor::OnDestroy() {
    ReleaseGraph();
    ReleaseAgent();
    ReseGrab(); // or the next use of this actor would end its partner's next link
    m_FollowTo.Set(nullptr);
    m_ActorParameter.Reset();
    m_PropertyEffecter.Destroy();
    m_Position = m_PositionOffset = {};
    m_Turn = {};
}

// ---- Parts

void Actor::SetActorAgent(ActorAgent* pAgent) {
    if (pAgent == m_pActorAgent) return;

    ReleaseAgent();
    HoldAgent(pAgent);
    if (pAgent) pAgent->SetActor(this);
    if (IsObjected()) GiveModelToAgent(*this);
}

void Actor::HoldAgent(ActorAgent* agent) {
    m_pActorAgent = agent;
    m_bInnerPosition = agent && agent->Type().hooks;
}

void Actor::ReleaseAgent() {
    Ref<ActorAgent> agent = m_pActorAgent;
    if (agent) agent->Destroy();
    if (!agent) return; // one of its hooks has released it

    HoldAgent(nullptr);
    FreeLater(agent.Get());
}

void Actor::SetActionStateGraph(ActionStateGraph* pGraph) {
    if (pGraph != m_pActionStateGraph) {
        ReleaseGraph();
        m_pActionStateGraph = pGraph;
        m_fGravity = GetGraphGravity();
        if (pGraph && m_pActorAgent) {
            pGraph->RegisterCB(m_pActorAgent);
            m_pActorAgent->LoadAI(pGraph->GetAIID());
            if (GetAI() && IsAIWanted()) GetAI()->Enable(true); // no flag will change to switch the new AI on
            if (IsObjected()) GiveModelToAgent(*this);          // the new graph lacks the model's slots and parts
        }
    }
    if (m_pActionStateGraph) SetScale(FVector3::one * m_pActionStateGraph->GetObjectScale());
}

// Resetting a graph calls back, which may give the actor yet another one.
void Actor::ReleaseGraph() {
    while (ActionStateGraph* graph = std::exchange(m_pActionStateGraph, nullptr)) {
        ForgetStates();
        graph->Destroy();
        ActionNewPool::FreeActionStateGraph(graph);
    }
}

void Actor::EnableSkill(bool bEnable) {
    if (GetSkill()) GetSkill()->EnableSkill(bEnable);
}

AIAgent* Actor::GetAI() const { return m_pActorAgent ? m_pActorAgent->GetAI() : nullptr; }

// ---- The frame

void Actor::InnerUpdate(FFloat fTime) {
    if (m_PreStandState && IsLoadComplete()) StartPendingState();

    // The states and the agent run on the framework's step, everything after them on the world's.
    bool wasStuck = IsStuck();
    FFloat frame = AFrameworkBase::GetFixedFrame(GetGameModule(), true);
    FFloat step = frame * GetTimeSpeed();
    // In a stopped game no state goes on or follows another, or a pause would change the battle. An actor without one
    // still gets its first, so that it does not stand there without a pose.
    if (!IsFreezed() && frame > 0) UpdateStates(step, frame);
    if (!GetWorld()) return;

    if (m_pActorAgent && !wasStuck && (frame > 0 || !m_Main.state)) m_pActorAgent->UpdateSucceedActionLogic(step);
    if (m_pActorAgent) m_pActorAgent->Update(step);

    if (m_fInvincibleDelta > 0) m_fInvincibleDelta = FMath::Max(m_fInvincibleDelta - fTime, 0);
    // Only changes count, so that an actor that the game has hidden stays hidden until it is activated again.
    if (IsActived() && Assign(m_bHiddenByAction, IsInvisibleByAction())) SetVisible(!m_bHiddenByAction);
    if (!GetWorld()) return;

    UpdatePosition(fTime);
    if (!GetWorld()) return;

    // Settling on a slope a second time moves an actor by a rounding error, which a pause must not do.
    if (frame == 0 && m_Position + m_PositionOffset == m_FoldedPosition) WriteTransform();
    else UpdateFinalPosition();

    if (!IsKilled()) m_ActorParameter.Update(fTime);
    if (IsObjected()) m_PropertyEffecter.Update(GetObjectAble(), fTime.ToFloat());
    if (IsKilled() && m_fKillDestoryDelta > 0) UpdateKillCountdown(fTime);
}

// ---- Flags

bool Actor::IsAIWanted() const { return IsActived() && IsEnableAI() && IsLogicEnable(); }

void Actor::OnFlagDirty(EWorldNodeFlag flag, bool bUsed) {
    AWorldNode::OnFlagDirty(flag, bUsed);
    if (flag == EWorldNodeFlag::Active && IsActived()) {
        m_bHiddenByAction = IsInvisibleByAction();
        SetVisible(!m_bHiddenByAction);
    }
    if (flag == EWorldNodeFlag::Logic && bUsed) SetSpeedXZ(m_Walk); // without logic, nothing moves it
    if (!m_pActorAgent || IsFlag(flag) != bUsed) return;            // a listener may have changed the flag back

    switch (flag) {
    case EWorldNodeFlag::Active:
    case EWorldNodeFlag::Logic:
    case EWorldNodeFlag::AI:
        if (AIAgent* ai = GetAI()) ai->Enable(IsAIWanted());
        if (m_pActorAgent) m_pActorAgent->OnAIToggle(bUsed);
        break;
    case EWorldNodeFlag::Killed:
        if (bUsed) Die();
        else Revive();
        break;
    case EWorldNodeFlag::PyhsicCtl:
        if (bUsed) m_pActorAgent->FitController();
        break;
    case EWorldNodeFlag::ColliderAble:
        if (bUsed) m_pActorAgent->FitCollider();
        break;
    default: break;
    }
}

void Actor::OnAttackGroupDirty() {
    if (m_pActorAgent) m_pActorAgent->UpdateGlobalAttr();
}

void Actor::OnFreezed(bool bFreeze) {
    AWorldNode::OnFreezed(bFreeze);
    if (m_pActorAgent) m_pActorAgent->OnFreezed(bFreeze);
}

// ---- Death

void Actor::Die() {
    constexpr FFloat LeastCountdown = 0.1f;

    StopAllPlayingActions();
    ForceActionType(EActionStateType::Dead);
    m_fKillDestoryDelta += LeastCountdown;
    if (m_pActorAgent) m_pActorAgent->OnKilled();
    if (m_Main.state) m_fKillDestoryDelta += m_Main.state->GetDuration();
    if (!IsKilled()) m_fKillDestoryDelta = 0; // revived by one of these calls

    for (const auto& [id, part] : m_ActorParameter.GetBodyParts()) part->UpdateAimPoint({});
}

void Actor::Revive() {
    m_fKillDestoryDelta = 0;
    m_pActorAgent->OnRevived();
    m_ActorParameter.ResetRunTimeParameter(false, true, true);
    if (m_pActorAgent) m_pActorAgent->SetLyingDuration(0);
    if (IsDeathType(MainType())) StopCurrentActionState(); // it may loop; a revival by buff has replaced it already
}

bool Actor::AwaitsRevival() const { return IsKilled() && m_fKillDestoryDelta > 0 && CanReviveByBuff(); }

bool Actor::CanReviveByBuff() const {
    return HasBuffEffect(EBuffEffectBit::Revive) && !HasBuffEffect(EBuffEffectBit::ForbidRevive);
}

void Actor::UpdateKillCountdown(FFloat fTime) {
    m_fKillDestoryDelta -= fTime;
    if (m_fKillDestoryDelta > 0) return;

    if (CanReviveByBuff()) return ReviveByBuff();
    if (!m_bKillAutoDestory) return;
    StopAllPlayingActions();
    AWorldNode::Destroy();
}

void Actor::ReviveByBuff() {
    m_ActorParameter.ResetRunTimeParameter(true, false, true);
    ForceActionType(EActionStateType::Revive);
    if (m_pActorAgent) m_pActorAgent->OnRevived();
    SetKilled(false);

    StopEffectsBuffers(EffectMask(EBuffEffectBit::Revive), 1, true, 0, 0);
    StopEffectsBuffers(EffectMask(EBuffEffectBit::ForbidRevive), 1, true, 0, 0);
}

void Actor::SetDestrotyDelta(FFloat fDelta, bool bAmount) {
    if (IsKilled()) m_fKillDestoryDelta = bAmount ? m_fKillDestoryDelta + fDelta : FFloat(fDelta.ToLong());
}

void Actor::SetInvincibleByDuration(FFloat fDuration, bool bAbs) {
    m_fInvincibleDelta = bAbs ? fDuration : m_fInvincibleDelta + fDuration;
}

// ---- Identity

int Actor::CompareTo(int type, const Actor& other) const {
    if (type == 1) return WrapSub((GetPosition().z * 100).ToInt(), (other.GetPosition().z * 100).ToInt());
    return WrapSub(GetInstanceID(), other.GetInstanceID());
}

void Actor::SetSummonPosition(int index, bool bUsed) {
    if (index < 0) return;
    uint32_t bit = 1u << (index & 31);
    m_nSummonPositions = bUsed ? m_nSummonPositions | bit : m_nSummonPositions & ~bit;
}

}
