/*
 * Decides whether an actor may begin an attack, slide, jump, buff or crouch, and reports its
 * facing rules and skill distances. The answers come from the state in m_Main, the one in
 * m_Override, the ground type and the action graph. A typical gate refuses first, for a killed
 * actor or a main state that cannot be cancelled, then accepts a cancel that the graph permits,
 * and last falls back on the type of the running main state. Each early return settles the answer,
 * so moving a line changes which rule wins. Apart from SetLyingDuration, which writes through the
 * agent, nothing here changes the actor.
 */
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/StateTypeSets.h"
#include "skill/SkillInformation.h"

// What an Actor may start now, and what it is doing. The order of the tests in each gate is part of the rules.

namespace morvane {

// Standing, walking, running and jumping.
static bool IsLocomotionType(EActionStateType type) {
    // The first test relies on enum order: a type inserted before WalkRight would count as
    // locomotion too.
    return type <= EActionStateType::WalkRight || CommonUtility::IsJumpState(type);
}

EActionStateType Actor::MainType() const {
    return m_Main.state ? m_Main.state->GetActionStateType() : EActionStateType::None;
}

bool Actor::IsMainRunning() const { return m_Main.state && m_Main.state->IsRunning(); }

// Reads one bool member from the cores of both states. A state counts here even when it is no
// longer running, unlike in IsAttacking.
bool Actor::IsAnyCore(bool ActionStateCore::*flag) const {
    auto has = [flag](const ActionState* state) { return state && state->GetCore()->*flag; };
    return has(m_Main.state.Get()) || has(m_Override.state.Get());
}

// ---- Cancelling

bool Actor::CanCancleState() const { return !m_Main.state || m_Main.state->CanCancle(); }

bool Actor::CanCancelState(EActionStateType toState, uint32_t tag) const {
    return CanCancelState(FindActionState(toState, tag));
}

// The new state competes only with the state in the slot it would take, so an override is weighed
// against m_Override and leaves the main state out of it. An empty slot accepts any state that was
// found.
bool Actor::CanCancelState(const ActionState* toState) const {
    if (!toState) return false;
    const ActionState* current = (toState->IsActionOverride() ? m_Override : m_Main).state.Get();
    return !current || m_pActionStateGraph->CanCancleTargetActionState(toState, current);
}

// ---- Gates

bool Actor::CanDoGroundAction(EActionStateType doActionType, uint32_t tag) const {
    if (IsKilled() || IsStuck()) return false;
    // While a pre-stand state is set, its type alone decides; neither the cancel rules nor the
    // ground type are looked at.
    if (m_PreStandState) return IsStandType(m_PreStandState->GetActionStateType());
    if (!CanCancleState()) return false;
    // A permitted cancel wins before the ground test, so such an action can start off the ground.
    // With None this step is skipped and the actor must be on Ground.
    if (doActionType != EActionStateType::None && CanCancelState(doActionType, tag)) return true;
    if (m_eGroundType != EActorGroundType::Ground) return false;
    return !IsMainRunning() || IsStandType(MainType());
}

bool Actor::CanDoAttackAction(const ActionState* pAttackAction) const {
    if (!pAttackAction || !pAttackAction->IsAttack()) return false;
    if (pAttackAction->IsDummy()) return true;
    // Comes before the cancel test, so remaining lying time blocks even an attack that the graph
    // would let through.
    if (GetLyingDuration() > 0) return false;
    if (CanCancelState(pAttackAction)) return true;
    if (pAttackAction->GetActionStateType() == EActionStateType::AttackAir)
        return m_eGroundType == EActorGroundType::Air;
    // The Lying test is needed although the ground gate asks for Ground, because that gate can
    // return true from a pre-stand state or a cancel before it reads the ground type.
    return m_eGroundType != EActorGroundType::Lying && CanDoGroundAction();
}

// Judges by the type of the current state instead of by a concrete attack, so the graph's cancel
// table is not asked. The unnamed parameter has no effect.
bool Actor::CanDoAttackAction(bool bPower, bool) const {
    if (IsKilled()) return false;
    if (m_PreStandState) return CheckCanAttackType(m_PreStandState->GetActionStateType(), bPower);
    if (!CanCancleState()) return false;
    // Returning here means that a running override blocks the attack only while the main state
    // runs as well.
    if (!IsMainRunning()) return true;
    return CheckCanAttackType(MainType(), bPower) && !(m_Override.state && m_Override.state->IsRunning());
}

// A power skill gets the narrow list, up to WalkRight. Other attacks may also start from jumps,
// from the transfer and turn range and from lying.
bool Actor::CheckCanAttackType(EActionStateType type, bool bPowerSkill) {
    using enum EActionStateType;
    if (bPowerSkill) return type <= WalkRight;
    return IsLocomotionType(type) || IsBetween(type, TransferBegin, TurnRight) || IsLyingType(type) ||
        IsAirLyingType(type);
}

bool Actor::CanDoSlide(bool bIncludeSelf) const {
    using enum EActionStateType;
    if (IsKilled() || !m_pActionStateGraph || !CanCancleState() || GetLyingDuration() > 0) return false;
    // The slide is tried as the state that fits the ground type: AirLyingStart in the air,
    // LyingStart otherwise.
    if (CanCancelState(m_eGroundType == EActorGroundType::Air ? AirLyingStart : LyingStart, 0)) return true;
    // A main state without an animation does not hold up a slide even while it runs. The state
    // pointer is valid on the right side because IsMainRunning has just been true.
    if (!IsMainRunning() || m_Main.state->GetCore()->isNullAnimation()) return true;

    EActionStateType type = MainType();
    // With bIncludeSelf, a slide may start again out of a lying state.
    return IsLocomotionType(type) || type == LyingEnd || type == AirLyingEnd || (bIncludeSelf && IsLyingType(type));
}

bool Actor::CanDoJumpAction() const {
    using enum EActionStateType;
    if (IsKilled() || !CanCancleState() || m_eGroundType != EActorGroundType::Air) return false;
    if (CanCancelState(JumpStartLeft, 0) || CanCancelState(JumpStartRight, 0)) return true;
    return !IsMainRunning() || IsLocomotionType(MainType()) || IsLyingAction();
}

bool Actor::CanDoBuffStateAction() const {
    if (IsKilled() || !CanCancleState()) return false;
    // Only the exact type HurtGroup blocks a buff; other running states have had their say in
    // CanCancleState.
    return !IsMainRunning() || MainType() != EActionStateType::HurtGroup;
}

bool Actor::CanDoCrouchAction() const {
    return !IsKilled() && CanCancleState() && m_eGroundType == EActorGroundType::Crouch && !IsMainRunning();
}

// Goes by the type of the state in the slot, running or not. The range ends at RunRight, whereas
// IsRuning goes on to FastRunRight.
bool Actor::CanDoLeftRight() const {
    using enum EActionStateType;
    EActionStateType type = MainType();
    return !m_Main.state || IsBetween(type, Run, RunRight) || type == JumpEndLeft || type == JumpEndRight ||
        type == TransferEnd || IsLyingAction();
}

bool Actor::CanDoHitAction() const { return !m_ActorParameter.IsShielded() && !IsHardBody(); }

// Without an agent there is nothing to object, so the answer is true.
bool Actor::IsAICanDoAttacking() const { return !m_pActorAgent || m_pActorAgent->IsAICanDoAttacking(); }

// ---- Queries

bool Actor::IsRuning() const { return IsBetween(MainType(), EActionStateType::Run, EActionStateType::FastRunRight); }
bool Actor::IsOnGroundHit() const { return m_Main.state && m_Main.state->IsGroundOnHitType(); }
bool Actor::IsOnAirHit() const { return m_Main.state && m_Main.state->IsAirOnHitType(); }
bool Actor::IsOnHit() const { return m_Main.state && m_Main.state->IsOnHitType(); }
bool Actor::IsLyingOnGround() const { return IsLyingType(MainType()); }
bool Actor::IsLyingAction() const { return IsLyingOnGround() || MainType() == EActionStateType::AirLyingEnd; }
bool Actor::IsForbidMove() const { return IsAnyCore(&ActionStateCore::forbidMove); }
bool Actor::IsForbidJump() const { return IsAnyCore(&ActionStateCore::forbidJump); }

bool Actor::IsAttacking() const {
    auto attacks = [](const ActionState* state) { return state && state->IsRunning() && state->IsAttack(); };
    return attacks(m_Main.state.Get()) || attacks(m_Override.state.Get());
}

bool Actor::IsInvisibleByAction() const {
    auto hides = [](const ActionState* state) { return state && state->IsRunning() && state->IsInvisibleByAction(); };
    return hides(m_Main.state.Get()) || hides(m_Override.state.Get());
}

// Any one source is enough: a state's core, the graph or a buff. Without a graph the answer is
// false before the other two are asked.
bool Actor::IsHardBody() const {
    if (!m_pActionStateGraph) return false;
    return IsAnyCore(&ActionStateCore::hard_body) || m_pActionStateGraph->IsHardBody() ||
        HasBuffEffect(EBuffEffectBit::HardBody);
}

// The angle is 0 whenever the result is false. The override is looked at first, so if it has an
// angle of 30 and the main state one of 90, the caller gets 30.
bool Actor::IsFaceFrontBack(FFloat& offsetAngle) const {
    offsetAngle = 0;
    if (m_pActionStateGraph && m_pActionStateGraph->IsFixRotation()) return false;

    for (const ActionState* state : {m_Override.state.Get(), m_Main.state.Get()}) {
        if (!state || !state->GetCore()->face_front_back) continue;
        offsetAngle = state->GetCore()->face_front_back_angle;
        return true;
    }
    return false;
}

// The graph and the current skill can each veto; after that, one of the two states must still ask
// for it.
bool Actor::CanFaceToTarget() const {
    if (m_pActionStateGraph && m_pActionStateGraph->IsFixRotation()) return false;
    if (GetSkill() && !GetSkill()->GetCanFaceToTarget()) return false;
    return IsAnyCore(&ActionStateCore::face_target);
}

// The first value above 0: of the running attack's skill, of the skill book, or of the graph.
template<auto OfSkill, auto OfBook, auto OfGraph> FFloat Actor::GetSkillDistance() const {
    auto skillOf = [](const ActionState* state) {
        return state && state->IsAttack() ? As<Skill>(state->GetStateParam()) : nullptr;
    };
    const Skill* skill = skillOf(m_Main.state.Get());
    // The override's skill is used only if the main state gives none. If the main skill has a
    // distance of 0 and the override's has 5, the 5 is ignored and the skill book is asked next.
    if (!skill) skill = skillOf(m_Override.state.Get());
    if (skill && skill->*OfSkill > 0) return skill->*OfSkill;

    if (const FFloat distance = GetSkill() ? (GetSkill()->*OfBook)() : FFloat::zero; distance > 0) return distance;
    return m_pActionStateGraph ? (m_pActionStateGraph->*OfGraph)() : FFloat::zero;
}

FFloat Actor::GetMinAttackDistance() const {
    return GetSkillDistance<&Skill::minAttack, &SkillInformation::GetOverrideMinAttack,
        &ActionStateGraph::GetMinAttackDistance>();
}

// ActorHits uses this as the reach of an attack, where a result of 0 switches the distance test
// off.
FFloat Actor::GetMaxAttackDistance() const {
    return GetSkillDistance<&Skill::maxAttack, &SkillInformation::GetOverrideMaxAttack,
        &ActionStateGraph::GetMaxAttackDistance>();
}

FFloat Actor::GetMaxTargetDistance() const {
    return GetSkillDistance<&Skill::maxTarget, &SkillInformation::GetOverrideMaxTarget,
        &ActionStateGraph::GetMaxTargetDistance>();
}

// An actor without an agent reports 0, so the gates that test for lying time let it pass, and a
// value given to the setter is dropped.
FFloat Actor::GetLyingDuration() const { return m_pActorAgent ? m_pActorAgent->GetLyingDuration() : 0; }

void Actor::SetLyingDuration(FFloat fDuration) {
    if (m_pActorAgent) m_pActorAgent->SetLyingDuration(fDuration);
}

}
