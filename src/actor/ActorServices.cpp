/*
 * Passes calls on an Actor through to its agent and gives false, 0 or nullptr while it has none,
 * so callers need no test of their own. Lock targets take a longer way: they belong to the
 * parameters of a running state if one has them, and to the agent otherwise, and reading, adding
 * and clearing find the owner in the same order. News of a dealt or taken hit goes to the agent
 * first and then to the current skill.
 */
#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "skill/SkillInformation.h"

// What an Actor passes on to its agent.

namespace morvane {

// ---- Paths

bool Actor::IsRunAlongPath() const { return m_pActorAgent && m_pActorAgent->IsRunningAlongPathPoint(); }
bool Actor::IsLocalRunAlongPath() const { return m_pActorAgent && m_pActorAgent->IsLocalRunAlongPath(); }
// While this holds, the motion code leaves out its wall tests and does not cap the pace at
// GetRunSpeed when it steers around neighbours. Without an agent it is false, so those limits
// apply.
bool Actor::IsRunAlongPathPlaying() const { return m_pActorAgent && m_pActorAgent->IsRunningAlongPathPlaying(); }

// Without an agent no run begins and the result is 0. With one, its result comes back unchanged,
// as in the two overloads below.
FFloat Actor::RunAlongPathPoint(
    const std::vector<RunPoint>& vPoints, FFloat fSpeed, bool bEnsureSucceed, bool bUpdateDirection, bool bLocalRun) {
    if (!m_pActorAgent) return 0;
    return m_pActorAgent->RunAlongPathPoint(vPoints, fSpeed, bEnsureSucceed, bUpdateDirection, bLocalRun);
}

FFloat Actor::RunAlongPathPoint(
    const std::vector<FVector3>& vPoints, FFloat fSpeed, bool bEnsureSucceed, bool bUpdateDirection, bool bLocalRun) {
    if (!m_pActorAgent) return 0;
    return m_pActorAgent->RunAlongPathPoint(vPoints, fSpeed, bEnsureSucceed, bUpdateDirection, bLocalRun);
}

FFloat Actor::RunAlongPathPoint(const FVector3& srcPos, const FVector3& toPos, FFloat fSpeed, bool bEnsureSucceed,
    bool bUpdateDirection, bool bLocalRun) {
    if (!m_pActorAgent) return 0;
    return m_pActorAgent->RunAlongPathPoint(srcPos, toPos, fSpeed, bEnsureSucceed, bUpdateDirection, bLocalRun);
}

void Actor::AppendRunAlongPathByTimeStep(const FVector3& point, FFloat fTime, int nInsertIndex) {
    if (m_pActorAgent) m_pActorAgent->AppendRunAlongPathByTimeStep(point, fTime, nInsertIndex);
}

void Actor::StopRunAlongPathPoint() {
    if (m_pActorAgent) m_pActorAgent->StopRunAlongPathPoint();
}

void Actor::PauseRunAlongPathPoint() {
    if (m_pActorAgent) m_pActorAgent->PauseRunAlongPathPoint();
}

void Actor::ResumeRunAlongPathPoint() {
    if (m_pActorAgent) m_pActorAgent->ResumeRunAlongPathPoint();
}

// ---- Contacts and property motion

bool Actor::IsCollisionFlag(ECollisionFlag flag) const { return m_pActorAgent && m_pActorAgent->IsCollisionFlag(flag); }

bool Actor::IsLastCollisionFlag(ECollisionFlag flag) const {
    return m_pActorAgent && m_pActorAgent->IsLastCollisionFlag(flag);
}

// The flags live in the agent, so without one a flag set here still reads as false.
// UpdateFinalPosition sets DOWN through this call, and UpdateAir reads it to turn an actor from
// Air to Ground.
void Actor::EnableCollisionFlag(ECollisionFlag flag, bool bEnable, bool bClear) {
    if (m_pActorAgent) m_pActorAgent->EnableCollisionFlag(flag, bEnable, bClear);
}

void Actor::ApplyActionStateProperty(const ActionStatePropertyData& propertyData, AWorldNode* pTrigger) {
    if (m_pActorAgent) m_pActorAgent->ApplyActionStateProperty(propertyData, pTrigger);
}

// ---- Lock targets

StateParam* Actor::TargetOwner() const {
    // The override state is asked before the main one, the reverse of GetTurnTime. A state without
    // parameters is passed over: if the override has none and the main state has some, the main
    // state's are taken.
    for (const ActionState* state : {m_Override.state.Get(), m_Main.state.Get()})
        if (state && state->GetStateParam()) return state->GetStateParam();
    // Null sends the callers below to the agent's own list.
    return nullptr;
}

// The caller must expect both null and an empty list: a state's list is tested for being empty,
// the agent's is handed on as it is.
LockTargets* Actor::GetLockTargets() {
    StateParam* owner = TargetOwner();
    if (!owner) return m_pActorAgent ? m_pActorAgent->GetLockTargets(true) : nullptr;

    LockTargets* targets = owner->GetLockTargets(this, false);
    // An empty list of a state counts as no targets. It does not fall back on the agent's list, so
    // the agent's targets stay out of sight while a state has parameters.
    return targets && !targets->empty() ? targets : nullptr;
}

bool Actor::HasTargets() {
    const LockTargets* targets = GetLockTargets();
    // A list with entries may still lead to nobody, since each reference can yield null. Two
    // entries that both yield null give false, one live entry among them gives true.
    return targets && std::ranges::any_of(*targets, [](const Ref<AWorldNode>& target) { return target.Get(); });
}

// The owner is chosen at the moment of the call. A later GetLockTargets finds the target only
// while the same owner is still the first in line; nothing here moves targets over when the states
// change.
void Actor::AddLockTarget(AWorldNode* pNode, bool bClear) {
    if (StateParam* owner = TargetOwner()) owner->AddLockTarget(pNode, bClear);
    else if (m_pActorAgent) m_pActorAgent->AddLockTarget(pNode, bClear, true);
}

void Actor::ClearLockTargets() {
    // Only the list in use is cleared. Targets that the agent holds are not reached from here
    // while a state has parameters.
    if (StateParam* owner = TargetOwner()) owner->ClearLockTargets();
    else if (m_pActorAgent) m_pActorAgent->ClearLockTargets();
}

// ---- Buffs

BufferState* Actor::BeginBuffer(uint32_t dwBufferID, uint32_t dwLevel, AWorldNode* trigger, const IBuffParam* param) {
    // A buff without a trigger counts as set off by the actor itself, so the agent is given a node
    // in either case.
    return m_pActorAgent ? m_pActorAgent->BeginBuffer(dwBufferID, dwLevel, trigger ? trigger : this, param) : nullptr;
}

// This and the three Stop methods below differ only in how they pick the buffs: by ID, type, group
// or effect bits. False can also mean that there is no agent.
bool Actor::EndBuffer(uint32_t dwBufferID, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) {
    return m_pActorAgent && m_pActorAgent->EndBufferByID(dwBufferID, count, bTriggerEvent, dispelLevel, removeLayer);
}

bool Actor::StopBuffers(EBuffType buffType, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) {
    return m_pActorAgent && m_pActorAgent->EndBufferByType(buffType, count, bTriggerEvent, dispelLevel, removeLayer);
}

bool Actor::StopBufferByGroup(int buffGroup, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) {
    return m_pActorAgent && m_pActorAgent->EndBufferByGroup(buffGroup, count, bTriggerEvent, dispelLevel, removeLayer);
}

bool Actor::StopEffectsBuffers(
    uint32_t effectBits, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer) {
    return m_pActorAgent &&
        m_pActorAgent->EndBufferByEffectType(effectBits, count, bTriggerEvent, dispelLevel, removeLayer);
}

bool Actor::TranslateBuffer(uint32_t dwBufferId, Actor* pTarget) {
    return m_pActorAgent && m_pActorAgent->TranslateBuffer(dwBufferId, pTarget);
}

bool Actor::OnActiveBuffCondition(EBuffActiveType activeType, const UserData& useData) {
    return m_pActorAgent && m_pActorAgent->OnActiveBuffCondition(activeType, useData);
}

bool Actor::OnActiveBuffCondition(BufferState* pBuffer, EBuffActiveType activeType, const UserData& useData) {
    return m_pActorAgent && m_pActorAgent->OnActiveBuffCondition(pBuffer, activeType, useData);
}

BufferState* Actor::GetBuffer(uint32_t dwBufferID) const {
    return m_pActorAgent ? m_pActorAgent->GetBuffer(dwBufferID) : nullptr;
}

bool Actor::HasBuffer(EBuffType buffType) const { return m_pActorAgent && m_pActorAgent->HasBuff(buffType); }

bool Actor::HasBuffGroupType(uint32_t groupType) const {
    return m_pActorAgent && m_pActorAgent->HasBuffGroupType(groupType);
}

bool Actor::HasBuffEffect(EBuffEffectBit buffEffect) const {
    return m_pActorAgent && m_pActorAgent->IsBuffEffect(buffEffect);
}

bool Actor::IsImprisonHolding() const { return m_pActorAgent && m_pActorAgent->IsImprisonHolding(); }

// ---- Notifications

void Actor::OnBeginAttacked(ActionState* pState, Skill* skill) {
    if (m_pActorAgent) m_pActorAgent->OnBeginAttacked(pState, skill);
}

void Actor::OnAttacked(Actor* pTarget, EDamageType damageType, int finalValue) {
    if (m_pActorAgent) m_pActorAgent->OnAttacked(pTarget, damageType, finalValue);
    // The skill hears of the blow even if the actor has no agent, unlike in OnHited. It is looked
    // up after the agent's call, so a change of skill made in there would count.
    if (GetSkill()) GetSkill()->OnActorAttack(pTarget, damageType, finalValue);
}

void Actor::OnHited(Actor* pAttacker, EDamageType damageType, int finalValue) {
    // Without an agent a hit has no effect here at all: the skill is not told and the combo goes
    // on.
    if (!m_pActorAgent) return;
    m_pActorAgent->OnHited(pAttacker, damageType, finalValue);
    if (GetSkill()) GetSkill()->OnHited(pAttacker, damageType, finalValue);
    // The combo is reset last, so that the agent and the skill can still read the count that the
    // hit ends.
    m_ActorParameter.GetRuntimeParam().combo = 0;
}

void Actor::OnLogicCall(IUserData* takeData) {
    AWorldNode::OnLogicCall(takeData);
    if (m_pActorAgent) m_pActorAgent->OnLogicCall(takeData);
}

void Actor::SetRenderLayer(int layer) {
    // The node takes the layer before the agent hears of it, so the agent's handler runs after the
    // base class has done its part.
    AWorldNode::SetRenderLayer(layer);
    if (m_pActorAgent) m_pActorAgent->OnRenderLayer(layer);
}

}
