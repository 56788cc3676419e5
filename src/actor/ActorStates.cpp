/*
 * Runs an actor's action states in a main slot, an override slot beside it and a list of dummy
 * states. Starts by type, tag or name all lead to StartActionState, which picks the place, begins
 * the new state and ends the old one. UpdateStates steps all three places and drops finished
 * overrides and dummies, while a finished main state stays in its slot. Each slot has a change
 * counter, read before the callbacks of a start and checked after them. Until the actor is loaded,
 * a request is only stored, for StartPendingState to play.
 */
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/StateTypeSets.h"
#include "world/SvrSyncData.h"

// Starting, stepping and stopping the action states of an Actor. A state's callbacks may free the whole graph, so
// states are held as Refs across every call into one.

namespace morvane {

static bool IsRunningState(const Ref<ActionState>& state) { return state && state->IsRunning(); }

// Takes the Ref by value, so End works on the same state even if a callback empties or refills the
// slot that it came from.
static void EndIfRunning(Ref<ActionState> state, float fadeTime = 0) {
    if (IsRunningState(state)) state->End(fadeTime);
}

static bool FollowsAttackSpeed(const ActionState& state) { return state.IsAttack() && state.GetCore()->attack_speed; }

// Whether a state of rest or walking is in the middle one of its three parts. The AI starts such a state in every
// frame, and its loop must go on.
static bool IsLoopingRest(const ActionState& state) {
    constexpr int LoopPart = 1;
    const EActionStateType type = state.GetActionStateType();
    return state.IsRunning() && state.GetIndex() == LoopPart && (type == EActionStateType::Idle || IsWalkType(type));
}

static FFloat BlendTime(const ActionState& state) {
    float authored = state.GetCore()->blend_animation_time;
    return authored > 0 ? authored : CommonUtility::ACTION_BLEND_TIME;
}

// Where the new animation starts. A state that is cut short may ask for an offset.
static FFloat StartOffset(const ActionState* old, FFloat requested) {
    // A requested offset wins. Otherwise the old state's own setting counts, and only if it was
    // cut short: stopped at 0.4 of 1.0 with an offset of 0.2, it makes the new animation start at
    // 0.2; at 1.0 of 1.0 the start is 0.
    if (requested > 0) return requested;
    return old && old->GetDelta() < old->GetDuration() ? old->GetCore()->blend_offset_time : 0.0f;
}

// ---- Starting

bool Actor::StartActionState(ActionState* pState, FFloat fDeltaTime, FFloat actionSpeed, bool bForceStart,
    bool bAnimatorTrigger, bool bClearOnHitActorSet, FFloat fAnimationOffset, StateParam* param) {
    // The result is true once a main or override state has gone through the whole start, even if a
    // callback has replaced it since. A dummy, a state that goes on in its slot and a request
    // stored during loading all give false.
    if (!pState || !m_pActionStateGraph) return false;
    if (!IsLoadComplete()) {
        if (!CanDoGroundAction()) return false;
        // One request can wait, and a later one replaces it. Speed, offset and flags are not kept;
        // StartPendingState uses speed 1 and forces the start.
        m_PreStandState = pState;
        m_PreStandParam = param;
        return false;
    }
    if (pState->IsOnHitType() && !CanDoHitAction()) return false;

    StateSlot& slot = pState->IsActionOverride() ? m_Override : m_Main;
    // Overrides and dummies leave the flag alone, because they do not take the main slot.
    if (&slot == &m_Main && !pState->IsDummy()) m_bIdleDue = false;
    Ref<ActionState> state = pState, old = slot.state;
    // A finished override counts as none, so starting the same one again is a full start and not a
    // ReBeginIndex.
    if (pState->IsActionOverride() && !IsRunningState(old)) old = nullptr;

    if (state == old && !bForceStart) {
        if (!IsLoopingRest(*pState)) pState->ReBeginIndex(actionSpeed, bClearOnHitActorSet, param);
        return false;
    }

    // Built before any callback runs, so that it describes the state as it was when the start was
    // requested.
    const SvrSyncData started(SvrSyncData::ActionStarted, *pState);
    if (pState->IsDummy()) {
        StartDummyState(*pState, bClearOnHitActorSet, param);
        OutSyncData(started);
        return false;
    }

    // Must be read before the first call into a state. It turns false as soon as a callback
    // changes this slot.
    const Epoch::Mark current = slot.change.Now();
    if (bAnimatorTrigger) {
        // On this path the new state is not begun here. The old one ends without a fade, and the
        // new one is only put in the slot.
        EndIfRunning(old);
    } else {
        // The old state fades out after the new one has begun.
        FFloat blend = BlendTime(*pState);
        pState->Begin(fDeltaTime, StartSpeed(*pState, actionSpeed), blend, StartOffset(old.Get(), fAnimationOffset),
            bClearOnHitActorSet, param);
        // In a forced restart old and new are the same state, and ending it would stop the run
        // that has just begun.
        if (old != state && current) EndIfRunning(old, blend.ToFloat());
    }

    // What a callback has started or stopped meanwhile came later, and so it wins.
    if (!current) {
        // If the callback put this very state in the slot, it has to keep running.
        if (slot.state != state) EndIfRunning(state);
        return true;
    }
    // Filled only after Begin, so callbacks made during Begin still find the old state in the
    // slot.
    slot.Set(state);
    OutSyncData(started);
    return true;
}

// An attack that follows attack speed ignores `actionSpeed`. The global scale comes after the
// clamp and may leave its range: an attack speed of 6 is cut to 4, and a scale of 0.5 makes it 2.
FFloat Actor::StartSpeed(const ActionState& state, FFloat actionSpeed) const {
    constexpr FFloat MinAttackSpeed = 0.05f, MaxAttackSpeed = 4; // an attack must end, however slowed its actor is
    FFloat speed =
        FollowsAttackSpeed(state) ? FMath::Clamp(GetAttackSpeed(), MinAttackSpeed, MaxAttackSpeed) : actionSpeed;
    return speed * m_pActionStateGraph->GetGlobalSpeedScale();
}

// A dummy of at most 0.1 lives entirely within this call: it begins, fires its events and ends
// without entering the list. A longer one is listed and stepped by UpdateStates.
void Actor::StartDummyState(ActionState& dummy, bool bClearOnHitActorSet, StateParam* param) {
    constexpr FFloat LongestInstantDummy = 0.1f;
    Ref<ActionState> state = &dummy;

    if (dummy.GetDuration() <= LongestInstantDummy) {
        // Begin gets no parameter here. It goes to the events instead, and has to be held until
        // Begin's callbacks are over.
        HeldStateParam held = param;
        dummy.Begin(0, 1, 0, 0, true, nullptr);
        if (state) state->TriggerEventAndActionProperty(false, held.Get());
        if (state) state->End(0);
        return;
    }

    bool isListed = std::ranges::find(m_vPlayingDummyActions, state) != m_vPlayingDummyActions.end();
    // A running dummy is left alone. One that has ended but is still listed begins again without a
    // second entry, which would step it twice per frame.
    if (isListed && dummy.IsRunning()) return;
    // Listed before Begin, so that a callback which stops all actions finds it too.
    if (!isListed) m_vPlayingDummyActions.push_back(state);
    dummy.Begin(0, 1, 0, 0, bClearOnHitActorSet, param);
}

// The unnamed speed and animator flag have no effect: the state with tag 0 starts at speed 1.
bool Actor::StartActionByType(EActionStateType pType, FFloat fDeltaTime, FFloat, bool bForceStart, bool,
    bool bClearOnHitActorSet, FFloat fAnimationOffset) {
    return StartActionState(
        FindActionState(pType, 0), fDeltaTime, 1, bForceStart, false, bClearOnHitActorSet, fAnimationOffset);
}

bool Actor::StartActionByTag(
    EActionStateType type, int nTag, FFloat fDeltaTime, FFloat fSpeed, bool bForceStart, StateParam* param) {
    ActionState* state = FindActionState(type, static_cast<uint32_t>(nTag));
    return StartActionState(state, fDeltaTime, fSpeed, bForceStart, false, true, 0, param);
}

bool Actor::StartActionByName(
    const std::string& strName, FFloat fDeltaTime, FFloat fSpeed, bool bForceStart, StateParam* param) {
    ActionState* state = m_pActionStateGraph ? m_pActionStateGraph->FindActionState(strName, true, false) : nullptr;
    return StartActionState(state, fDeltaTime, fSpeed, bForceStart, false, true, 0, param);
}

// To be called once loading is complete, since an earlier start would only be stored again and
// then cleared below. With nothing pending, or when the start returns false, the idle state is
// started.
void Actor::StartPendingState() {
    const HeldStateParam param = std::exchange(m_PreStandParam, {});
    if (!StartActionState(m_PreStandState.Get(), 0, 1, true, false, true, 0, param.Get()))
        StartActionByType(GetIdleType());
    m_PreStandState = nullptr;
}

// ---- Stances

void Actor::SwitchStand(const std::string& stand) {
    if (m_pActionStateGraph && m_pActionStateGraph->SwitchStance(stand)) RestartInStance();
}

void Actor::SwitchDefaultStance() {
    if (m_pActionStateGraph && m_pActionStateGraph->SwitchFisrtStance()) RestartInStance();
}

// Asks the graph again for the type and tag in each slot, so that the new stance supplies the
// state. The start is forced and passes the old parameter on. If the graph returns none, the slot
// keeps what it has.
void Actor::RestartInStance() {
    for (const StateSlot* slot : {&m_Main, &m_Override})
        if (const ActionState* state = slot->state.Get())
            StartActionByTag(state->GetActionStateType(), state->GetCore()->tag, 0, 1, true, state->GetStateParam());
}

// ---- Stepping

// `step` is 0 during a hit-stop. The state that is stuck still gets the whole frame, or the hit-stop would never end.
void Actor::UpdateStates(FFloat step, FFloat frame) {
    // The Ref is a copy because Update may refill a slot or grow the dummy list, which would
    // invalidate a reference into it.
    auto update = [&](Ref<ActionState> state) {
        if (state) state->Update(state->IsStuck() && step == 0 ? frame : step);
    };

    // Keeps the state that was stepped, so the check below does not look at one that a callback
    // has put in the slot.
    Ref<ActionState> main = m_Main.state;
    update(main);
    // A finished main state stays in its slot, so without the flag the actor would turn round
    // again in every frame.
    if (main && !main->IsRunning() && main->GetCore()->revert_direction && !main->m_bRevertComplete) {
        main->m_bRevertComplete = true;
        SetDirection(-GetDirection());
    }

    update(m_Override.state);
    if (!IsRunningState(m_Override.state)) m_Override.state = nullptr;

    // Walks by index because a callback may append a dummy and move the storage. A dummy added
    // this way is stepped in the same pass.
    for (size_t i = 0; i < m_vPlayingDummyActions.size(); ++i) update(m_vPlayingDummyActions[i]);
    std::erase_if(m_vPlayingDummyActions, [](const Ref<ActionState>& state) { return !IsRunningState(state); });
}

bool Actor::IsStuck() const {
    auto isStuck = [](const ActionState* state) { return state && state->IsStuck(); };
    return isStuck(m_Main.state.Get()) || isStuck(m_Override.state.Get());
}

// ---- Stopping

void Actor::StopCurrentActionState() { EndIfRunning(m_Main.state); }

void Actor::StopCurrentOverrideActionState() {
    EndIfRunning(m_Override.state);
    // Checked again after End, whose callbacks may have started another override that must stay.
    if (!IsRunningState(m_Override.state)) m_Override.state = nullptr;
}

void Actor::StopAllPlayingActions() {
    // Also stops a state that is being begun, and is in no slot yet, or that waits for the model.
    m_Main.change.Next();
    m_Override.change.Next();
    m_PreStandState = nullptr;
    m_PreStandParam = {};

    StopCurrentActionState();
    StopCurrentOverrideActionState();

    // The next frame drops them from the list, which may be being iterated right now.
    for (size_t i = 0; i < m_vPlayingDummyActions.size(); ++i) EndIfRunning(m_vPlayingDummyActions[i]);
}

// Drops the references without calling End on any state.
void Actor::ForgetStates() {
    for (StateSlot* slot : {&m_Main, &m_Override}) slot->Set(nullptr);
    m_vPlayingDummyActions.clear();
    m_PreStandState = nullptr;
    m_PreStandParam = {};
    m_bIdleDue = false;
}

// ---- Queries

ActionState* Actor::FindActionState(EActionStateType eState, uint32_t tag) const {
    return m_pActionStateGraph ? m_pActionStateGraph->GetActionState(eState, tag, true) : nullptr;
}

// A running override comes before the main state. A finished state left in the main slot does not
// count.
ActionState* Actor::GetCurrentRuningActionState() const {
    for (ActionState* state : {m_Override.state.Get(), m_Main.state.Get()})
        if (state && state->IsRunning()) return state;
    return nullptr;
}

// During loading the waiting state is reported as if it were already playing.
EActionStateType Actor::GetCurrentActionStateType() const {
    return m_PreStandState && !IsLoadComplete() ? m_PreStandState->GetActionStateType() : MainType();
}

FFloat Actor::GetActionStateDuration(EActionStateType type) const {
    if (m_Main.state && MainType() == type) return m_Main.state->GetDuration();
    const ActionState* state = FindSingleState(type);
    return state ? state->GetDuration() : 0;
}

// Reaches the agent and both slots, but not the playing dummies.
void Actor::SetActionValue(int nParamID, float fValue) {
    if (m_pActorAgent) m_pActorAgent->SetActionValue(nParamID, fValue);
    for (const StateSlot* slot : {&m_Main, &m_Override})
        if (slot->state) slot->state->SetActionValue(nParamID, fValue);
}

void Actor::SetActionValue(const std::string& strParamID, float fValue) {
    if (m_pActorAgent) m_pActorAgent->SetActionValue(strParamID, fValue);
    for (const StateSlot* slot : {&m_Main, &m_Override})
        if (slot->state) slot->state->SetActionValue(strParamID, fValue);
}

}
