/*
 * Holds the state of a self-moving fighter and ties it into the actor's frame. InnerUpdate runs
 * the base, then the links, then the AI, and stops early when the actor is dead or gone. Targets
 * live in two lists: the AI's own, whose first entry the actor may turn to when an attack begins,
 * and the running state's, which is emptied before and after a state. Hits come in through
 * OnHited, which remembers the attacker, tells the AI and passes harm on to the linked nodes.
 */
#include "battle/combat/actors/RunerAgent.h"

#include "actionevent/ActionEvent.h"
#include "actionevent/SkillEvents.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "framework/module/AFrameworkModule.h"
#include "skill/SkillInformation.h"
#include "world/terrain/IPathSearcher.h"

namespace morvane {

REGISTER(RunerAgent)

// ---- Life

void RunerAgent::Reset() {
    Base::Reset();

    m_bAITypeLogic = true;
    m_bCanAttacker = false;
    m_nAITypeLogic = EAILogicType::None;
    m_nAITypeFlags = ~0u;
    m_OwnWalk.reset();
    m_pCurrentGoToTarget = nullptr;
    // A search may still be under way, so it is destroyed and not just let go.
    if (m_pPathSearcher) m_pPathSearcher->Destroy();
    m_pPathSearcher = nullptr;

    m_vLockTargets.clear();
    m_vLogicLockTargets.clear();
    m_vLastAttackerHits.clear();
    m_vLastAttackerHits.reserve(MaxLastAttackers);

    m_pFollowTarget = nullptr;
    m_fFollowPositionOffset = m_fFollowRotateOffset = {};
    m_fFollowSpeed = 0;
    ClearLinks();
}

void RunerAgent::InnerUpdate(FFloat fTime) {
    Base::InnerUpdate(fTime);
    if (!m_pActor || m_pActor->IsKilled()) return;

    UpdateLinks(fTime.ToFloat());
    // Updating the links can start another state and may cost the agent its actor, hence the
    // second test.
    if (m_pActor) UpdateAI(fTime);
}

void RunerAgent::EnableAIType(EAILogicType aiType, bool bEnable) {
    if (aiType == EAILogicType::None) return;
    m_nAITypeFlags = bEnable ? m_nAITypeFlags | BitOf(aiType) : m_nAITypeFlags & ~BitOf(aiType);
}

bool RunerAgent::IsAICanDoAttacking() const {
    return m_bCanAttacker || (!m_bAITypeLogic && m_pActor && m_pActor->IsEnableAI());
}

// ---- Targets

static bool IsListed(const LockTargets& nodes, AWorldNode* node) {
    return std::ranges::count(nodes, Ref<AWorldNode>(node)) > 0;
}

void RunerAgent::AddLockTarget(AWorldNode* pActor, bool bClear, bool bLogic) {
    LockTargets& targets = bLogic ? m_vLogicLockTargets : m_vLockTargets;
    if (bClear) targets.clear();
    if (pActor && !IsListed(targets, pActor)) targets.push_back(pActor);
}

void RunerAgent::ClearLockTargets() {
    Base::ClearLockTargets();
    m_vLockTargets.clear();
    m_vLogicLockTargets.clear();
}

LockTargets* RunerAgent::GetLastAttackHits() {
    std::erase_if(m_vLastAttackerHits, [](const Ref<AWorldNode>& node) { return !node || !node->IsAlive(); });
    return &m_vLastAttackerHits;
}

void RunerAgent::FollowTarget(
    AWorldNode* pNode, FFloat fFollowSpeed, const FVector3& offsetPos, const FVector3& offsetRotate) {
    // Must come before the new target is stored: only an actor that was following until now is
    // sent to idle, and only if it can do a ground action.
    if (!pNode && m_pFollowTarget && m_pActor && m_pActor->CanDoGroundAction())
        m_pActor->StartActionByType(EActionStateType::Idle);

    m_pFollowTarget = pNode;
    m_fFollowSpeed = fFollowSpeed;
    m_fFollowPositionOffset = offsetPos;
    m_fFollowRotateOffset = offsetRotate;
}

// ---- States and their events

bool RunerAgent::BeforeStateBegin(ActionState* pState) {
    m_vLogicLockTargets.clear();
    // The hold is itself an Imprison state, started by UpdateHold, so that one must leave the
    // links alone. A different state ends the hold.
    if (IsImprisonHolding() && pState && pState->GetActionStateType() != EActionStateType::Imprison)
        m_pImprisonActors.Clear();
    return Base::BeforeStateBegin(pState);
}

void RunerAgent::AfterStateEnd(ActionState* pState, float fadeEndTime) {
    Base::AfterStateEnd(pState, fadeEndTime);
    m_vLogicLockTargets.clear();
}

void RunerAgent::PrepareEvent(ActionState& state, ActionEvent& event) {
    const BaseEventParameter& record = *event.m_pCore;
    if (record.Is<TakeSlotSkillEventParameter>()) event.bSkip = true;
    // Overrides a skip that was set earlier: buff events run, except in a dummy state, where the
    // flag stays as it was.
    if (record.Is<BuffEventParameter>() && !state.IsDummy()) event.bSkip = false;
    if (record.Is<SkillCDEventParameter>()) RecordCooldown(state, event);
}

// The cooldown counts from the start of the state.
void RunerAgent::RecordCooldown(const ActionState& state, ActionEvent& event) {
    const auto& record = *As<SkillCDEventParameter>(event.m_pCore);
    Skill* skill = m_pActor->GetSkill() ? m_pActor->GetSkill()->GetSkillByTag(state.GetCore()->tag) : nullptr;
    if (skill && record.ctlType == SkillCDEventParameter::ECtlType::Record) {
        event.bSkip = true;
        // With a cooldown of 8 and the event at 0.5, 7.5 is left. The event is skipped because its
        // work is done here.
        skill->runingCD = skill->cd - event.GetTriggerTime();
        skill->isPaid = false;
    }
    AEventSystemTrigger::LogTo(record, m_pActor);
}

// ---- Attacks and hits

void RunerAgent::OnBeginAttacked(ActionState* pState, Skill* skill) {
    const bool facesTarget = skill && skill->canFaceToTarget;
    Base::OnBeginAttacked(pState, skill);

    if (facesTarget && m_pActor && !m_vLockTargets.empty() && m_vLockTargets.front())
        m_pActor->SetDirection(FlatWayTo(*m_vLockTargets.front()));
}

void RunerAgent::OnHited(Actor* pAttacker, EDamageType type, int finalValue) {
    Base::OnHited(pAttacker, type, finalValue);

    if (pAttacker && !IsListed(m_vLastAttackerHits, pAttacker)) {
        // Makes room by dropping the oldest, so the list never exceeds MaxLastAttackers. An
        // attacker that is already listed keeps its place and does not move to the end.
        if (m_vLastAttackerHits.size() >= MaxLastAttackers) m_vLastAttackerHits.erase(m_vLastAttackerHits.begin());
        m_vLastAttackerHits.push_back(pAttacker);
    }
    if (m_bAITypeLogic) m_nAITypeLogic = EAILogicType::Hited;
    if (IsHarmful(type)) PassHitOn(pAttacker, finalValue);
}

}
