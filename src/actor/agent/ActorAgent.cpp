/*
 * Ties an actor to its model, its AI, its path runs and its authored motion, and passes the begin
 * and end of action states on to the skill and the body parts. In a frame, Update times the buffs,
 * UpdatePath advances the run, and UpdatePosition adds what the property motion hands back to the
 * actor's own pose and stops a finished run. StartRun replaces a run; LeaveRun ends one after
 * calling its hook, and EndRun ends it without. Hooks may free the actor or start another run, so
 * m_pActor is tested again after them and m_Run tells whether a run is still the same.
 */
#include "actor/agent/ActorAgent.h"

#include "actionevent/ActionEvent.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateGraph.h"
#include "actionstate/IBodyPart.h"
#include "actor/Actor.h"
#include "actor/model/AActionGraphBinder.h"
#include "actor/StateTypeSets.h"
#include "ai/AIAgent.h"
#include "ai/AISystem.h"
#include "core/Logger.h"
#include "engine/base/Scoped.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CharacterController.h"
#include "framework/module/AFrameworkModule.h"
#include "framework/module/GameTime.h"
#include "skill/SkillInformation.h"

namespace morvane {

REGISTER(ActorAgent)

// ---- Life

ActorAgent::~ActorAgent() { UnloadAI(); }

// The member is set before SetActorAgent is called, so the actor finds the link already made. Null
// only unbinds: the AI loses its trigger and nothing is registered.
void ActorAgent::SetActor(Actor* pActor) {
    m_pActor = pActor;
    if (m_pAIAgent) m_pAIAgent->bindTrigger(pActor);
    if (!pActor) return;

    pActor->SetActorAgent(this);
    if (ActionStateGraph* graph = pActor->GetActionStateGraph()) graph->RegisterCB(this);
}

// Reset comes first, while the actor is still linked, because stopping a run and ending the lying
// state act on it. The AI exits after the link is cut.
void ActorAgent::Destroy() {
    Reset();
    m_pActor = nullptr;
    if (m_pAIAgent) m_pAIAgent->Exit();
    UnloadAI();
}

void ActorAgent::ResetRuntime() {
    // EndRun, not StopRunAlongPathPoint: a reset doesn't call the stop hook.
    if (m_PathRun.IsRunning()) EndRun();
    m_nCollisionFlag = m_nLastCollisionFlag = 0;
    m_bLandingCheck = false;
    // Also puts a lying actor back on the ground.
    SetLyingDuration(0);
    m_bUpdateSucceedActionLogic = true;

    ResetProperty();
    ClearBuffer();
    Enable(false);
    if (m_pAIAgent) m_pAIAgent->Reset();
}

void ActorAgent::Enable(bool bEnable) {
    if (m_pPhysicActorCtrl) m_pPhysicActorCtrl->SetEnabled(bEnable);
}

// ---- AI

void ActorAgent::LoadAI(int aiID) {
    if (aiID == 0) return;
    // The old AI goes before the new one is loaded, so a failed load leaves the agent without any.
    UnloadAI();

    AFrameworkModule* game = m_pActor ? m_pActor->GetGameModule() : nullptr;
    if (game && game->aiSystem()) m_pAIAgent = game->aiSystem()->Load(aiID);
    if (!m_pAIAgent) return;
    // Bound before Enter, so the AI has its actor when it starts.
    m_pAIAgent->bindTrigger(m_pActor);
    m_pAIAgent->Enter();
}

void ActorAgent::UnloadAI() {
    // The member is emptied before Unload runs, so a nested call finds nothing to unload a second
    // time.
    if (AIAgent* ai = std::exchange(m_pAIAgent, nullptr).Get()) ai->Unload();
}

// ---- The model

void ActorAgent::OnLoadComplete() {
    // The controller belonged to the previous model. It is dropped before the early return, so an
    // actor without a model keeps none.
    m_pPhysicActorCtrl = nullptr;
    if (!m_pActor || !m_pActor->IsObjected()) return;

    if (m_pActor->IsPhysicCtl()) FitController();
    if (m_pActor->IsColliderAble()) FitCollider();

    auto* binder = As<AActionGraphBinder>(m_pActor->GetObjectAble());
    // The controller and the collider are fitted by now, but without a binder the graph gets no
    // slots or body parts, and OnInnerLoadComplete isn't called.
    if (!binder) return Logger::Warning(std::to_string(m_pActor->GetConfigID()) + " - 没有绑定 ActionGraphBinder 组件");

    if (ActionStateGraph* graph = m_pActor->GetActionStateGraph()) {
        graph->RegisterCB(this);
        graph->SetSlots(binder->Slots);
        graph->SetBodyParts(binder);
    }
    OnInnerLoadComplete(binder);
}

void ActorAgent::OnUnloadObject() { m_pPhysicActorCtrl = nullptr; }

static float BodyCenterHeight(const Actor& actor) {
    // Half the model's height above its origin: a height of 1.8 gives 0.9.
    return (actor.GetActorParameter()->GetModelHeight() / 2).ToFloat();
}

void ActorAgent::FitController() {
    const AInstanceAble* model = m_pActor ? m_pActor->GetObjectAble() : nullptr;
    m_pPhysicActorCtrl = model ? model->GetComponent<CharacterController>() : nullptr;
    if (!m_pPhysicActorCtrl) return;

    m_pPhysicActorCtrl->stepOffset = 1;
    m_pPhysicActorCtrl->center.y = BodyCenterHeight(*m_pActor);
    m_pPhysicActorCtrl->height = m_pActor->GetActorParameter()->GetModelHeight().ToFloat();
}

void ActorAgent::FitCollider() {
    const AInstanceAble* model = m_pActor ? m_pActor->GetObjectAble() : nullptr;
    auto* box = model ? model->GetComponent<BoxCollider>() : nullptr;
    if (!box) return;

    box->SetSize(static_cast<Vector3>(m_pActor->GetBounds().GetSize()));
    // Only the height of the centre changes; x and z stay as the model has them.
    box->SetCenter({box->Center().x, BodyCenterHeight(*m_pActor), box->Center().z});
}

// Keeps the gap between the model, which the controller may have pushed, and the actor's own
// position. With the model at x = 5.2 and the actor at 5, the offset is 0.2.
void ActorAgent::AdjustPositionOffsetByPhysics(float) {
    if (!m_pActor || !m_pActor->IsPhysicCtl() || !m_pPhysicActorCtrl || !m_pPhysicActorCtrl->IsEnabled()) return;
    if (const AInstanceAble* model = m_pActor->GetObjectAble())
        m_pActor->SetPositionOffset(FVector3(model->GetPosition()) - m_pActor->GetPosition(), true);
}

void ActorAgent::GetEventPosition(const ActionEvent* pEvent, FVector3& eventPos) const {
    // Set first, so the result is defined on every path: the actor's position without an event
    // core, zero without an actor.
    eventPos = m_pActor ? m_pActor->GetPosition() : FVector3::zero;
    if (!m_pActor || !pEvent || !pEvent->m_pCore) return;

    FVector3 offset = pEvent->m_pCore->GetOffset();
    m_pActor->GetReletivePosition(offset, eventPos, pEvent->m_pCore->GetParentSlot());
}

// ---- The frame

void ActorAgent::Update(FFloat fTime) {
    // In a stopped game, buffs would end and act a frame earlier than without the pause.
    if (m_pActor && IsTimeStill(m_pActor->GetGameModule())) return;

    // Buffs also run on a dead actor. They may kill or free it, so the actor is tested after them.
    m_Buffs.Update(fTime);
    if (m_pActor && !m_pActor->IsKilled()) InnerUpdate(fTime);
}

void ActorAgent::UpdatePath(FFloat fTime) {
    if (fTime > 0 && m_PathRun.IsRunning() && m_pActor && !m_pActor->IsKilled())
        m_PathRun.Update(*m_pActor, fTime, m_bLockForward);
}

void ActorAgent::UpdatePosition(FFloat fTime) {
    // Without time passing, a track must not even take its last step back to the actor's own pose. A held actor has the
    // place that its holder gives it.
    if (fTime > 0 && m_pActor && !m_pActor->IsGrabbed()) {
        if (m_PropertyMotion.IsRunning()) TakeOver(m_PropertyMotion.Update(*m_pActor, fTime));
        // A finished run is stopped here rather than in UpdatePath, so a held actor keeps it until
        // it is let go. The stop hook may free the actor, hence the new test below.
        if (m_PathRun.IsOver()) StopRunAlongPathPoint();
    }
    if (m_pActor) InnerUpdatePosition(fTime);
}

// Only an actor that is lying changes its ground type; any other just gets the time.
void ActorAgent::SetLyingDuration(FFloat fDuration) {
    m_fLyingDelta = fDuration;
    if (fDuration <= 0 && m_pActor && m_pActor->GetGroundType() == EActorGroundType::Lying)
        m_pActor->SetGroundType(EActorGroundType::Ground);
}

void ActorAgent::SetCollisionFlag(uint32_t flags) {
    m_nLastCollisionFlag = std::exchange(m_nCollisionFlag, flags);
    // Reacts only to DOWN being raised: from 1 to 5 sets the check, from 5 to 4 doesn't, as DOWN
    // was already there. Losing DOWN doesn't take the check back.
    if (IsCollisionFlag(ECollisionFlag::DOWN) && !IsLastCollisionFlag(ECollisionFlag::DOWN)) m_bLandingCheck = true;
}

void ActorAgent::EnableCollisionFlag(ECollisionFlag flag, bool bEnable, bool bClear) {
    // With bClear the other flags are dropped first. Disabling DOWN on 5 leaves 1; enabling UP
    // with bClear gives 2 whatever was set before.
    uint32_t others = bClear ? 0 : m_nCollisionFlag, bit = static_cast<uint32_t>(flag);
    SetCollisionFlag(bEnable ? others | bit : others & ~bit);
}

// ---- Paths

// Whether an event of an action is being executed, which may also be one that pulls another actor.
static bool IsInEvent(const Actor& actor) {
    const AFrameworkModule* game = actor.GetGameModule();
    return game && game->eventSystem() && game->eventSystem()->GetTriggerActor();
}

template<class Points> FFloat ActorAgent::StartRun(const Points& points, PathRun::Options options) {
    // Makes the marks of the previous run stale, which is how LeaveRun notices that its hook has
    // started this one. The replaced run gets no stop hook.
    m_Run.Next();
    options.bDash = !options.IsSteered() && m_pActor && (m_pActor->IsAttacking() || IsInEvent(*m_pActor));
    m_PathRun.Start(points, options);
    // An ensured run places the actor itself, so its walking speed is cleared. A dash leaves the
    // speed alone.
    if (m_pActor && options.bEnsureSucceed && !options.bDash) m_pActor->SetSpeedXZ(FVector3::zero);
    if (m_pActor && m_PathRun.Duration() > 0) {
        // While the run lasts, the actor's idle state is Run; EndRun sets it back. A run without
        // any duration doesn't touch it.
        m_pActor->SetIdleType(EActionStateType::Run);
        m_pActor->StartIdleWhenFree();
    }
    return m_PathRun.Duration();
}

FFloat ActorAgent::RejectRun() {
    StopRunAlongPathPoint();
    return -1;
}

FFloat ActorAgent::RunAlongPathPoint(const FVector3& srcPos, const FVector3& toPos, FFloat fSpeed, bool bEnsureSucceed,
    bool bUpdateDirection, bool bLocalRun) {
    // Two equal points make no path. The overloads below check only the number of points.
    if ((toPos - srcPos).magnitude() <= 0) return RejectRun();
    // Kept before the hook is called, so the caller gets the duration of this run even if the hook
    // starts another.
    FFloat duration = StartRun(std::array{srcPos, toPos}, {fSpeed, bEnsureSucceed, bUpdateDirection, bLocalRun});
    OnRunAlongPathPoint(srcPos, toPos);
    return duration;
}

FFloat ActorAgent::RunAlongPathPoint(
    const std::vector<FVector3>& vPoints, FFloat fSpeed, bool bEnsureSucceed, bool bUpdateDirection, bool bLocalRun) {
    if (vPoints.size() < 2) return RejectRun();
    FFloat duration = StartRun(vPoints, {fSpeed, bEnsureSucceed, bUpdateDirection, bLocalRun});
    OnRunAlongPathPoint(vPoints);
    return duration;
}

FFloat ActorAgent::RunAlongPathPoint(
    const std::vector<RunPoint>& vPoints, FFloat fSpeed, bool bEnsureSucceed, bool bUpdateDirection, bool bLocalRun) {
    if (vPoints.size() < 2) return RejectRun();
    FFloat duration = StartRun(vPoints, {fSpeed, bEnsureSucceed, bUpdateDirection, bLocalRun});
    OnRunAlongPathPoint(vPoints);
    return duration;
}

void ActorAgent::StopRunAlongPathPoint() {
    // LeaveRun returns false if there was no run or the hook has replaced it, and then no state is
    // started. After a true result the idle type is Idle again.
    if (LeaveRun() && m_pActor && m_pActor->CanDoGroundAction()) m_pActor->StartActionByType(m_pActor->GetIdleType());
}

// Returns whether it has ended the present run. It starts no state.
bool ActorAgent::LeaveRun() {
    // The flag stops recursion: a hook that stops the run itself returns here at once.
    if (!m_PathRun.IsRunning() || m_bStoppingRun) return false;

    // The hook may kill the actor, which stops the run again, or start the next run.
    const Epoch::Mark run = m_Run.Now();
    {
        const Scoped stopping(m_bStoppingRun, true);
        log::Guard(Type().name, [this] { OnStopAlongPathPoint(); });
    }
    // The mark is stale if the hook has ended the run or started another, which must not be
    // cleared.
    if (!run) return false;

    EndRun();
    return true;
}

void ActorAgent::EndRun() {
    m_Run.Next();
    m_PathRun.Clear();
    if (!m_pActor) return;

    m_pActor->SetSpeedXZ(FVector3::zero);
    // Goes back before StartIdleWhenFree is called, undoing what StartRun has set.
    m_pActor->SetIdleType(EActionStateType::Idle);
    m_pActor->StartIdleWhenFree();
}

void ActorAgent::PauseRunAlongPathPoint() {
    // A steered run moves the actor through its speed, so pausing the track alone would let it
    // walk on.
    if (m_pActor && m_PathRun.IsSteering()) m_pActor->SetSpeedXZ(FVector3::zero);
    m_PathRun.SetPlaying(false);
}

// ---- Property motion

void ActorAgent::ApplyActionStateProperty(const ActionStateProperty* pProperty, AWorldNode* pTrigger) {
    if (pProperty) ApplyActionStateProperty(pProperty->propertyData, pTrigger);
}

void ActorAgent::ApplyActionStateProperty(const ActionStatePropertyData& data, AWorldNode* pTrigger) {
    if (!m_pActor || !data.IsValid()) return;
    if (pTrigger && pTrigger != m_pActor && m_pActor->IsHardBody()) return;

    // Without frames the data is applied once, as physics; with frames it becomes a motion that
    // UpdatePosition advances.
    if (!data.bUseFrame) return PropertyMotion::ApplyPhysics(*m_pActor, data, pTrigger);
    // Drops the motion in progress without adding its offset to the actor. ResetProperty is
    // virtual, so the actor is tested again after it.
    if (data.IsFlag(ActionStatePropertyData::FrameReset)) ResetProperty();
    if (m_pActor) TakeOver(m_PropertyMotion.StartFrames(*m_pActor, data));
}

// Both steps are relative to the actor's present pose. The callers test m_pActor; this method
// doesn't.
void ActorAgent::TakeOver(const PropertyMotion::Pose& end) {
    m_pActor->Shift(end.position);
    m_pActor->TurnBy(end.eulerAngle);
}

// ---- Action states

// By index, and asking for the graph each time: a part may free it.
template<class Method> void ActorAgent::NotifyBodyParts(ActionState* pState, Method method) {
    // The Ref ends the loop once a part has freed the state, so the raw pointer isn't passed on
    // after that.
    Ref<ActionState> state = pState;
    for (size_t i = 0; state && m_pActor && m_pActor->GetActionStateGraph(); ++i) {
        const ActionStateGraph::BodyParts& parts = m_pActor->GetActionStateGraph()->GetBodyParts();
        if (i >= parts.Count()) return;
        if (IBodyPart* part = parts.begin()[i].second.Get()) (part->*method)(pState);
    }
}

// It stays where it is shown.
void ActorAgent::EndDash() {
    // Read before the reset clears it. With a motion offset of 1 and a dash offset of 0.5 along x,
    // the actor itself moves by 1.5 and so stays in the same place.
    FVector3 way = m_PropertyMotion.Position();
    ResetProperty();
    if (m_PathRun.IsDash()) {
        way += m_PathRun.LocalPosition();
        // Not StopRunAlongPathPoint, whose idle action could replace the state that is just
        // beginning. A run that isn't a dash goes on.
        LeaveRun();
    }
    if (m_pActor) m_pActor->Shift(way);
}

void ActorAgent::AfterStateBegin(ActionState* pState) {
    const Ref<ActionState> state = pState;
    // Read up front, because BeginMotionOf may free the state before the type is used again.
    const EActionStateType type = pState->GetActionStateType();
    const bool isInMainSlot = !pState->IsDummy() && !pState->IsActionOverride();
    // Dummies, overrides and a state that is already the current one leave the actor's motion as
    // it is.
    if (m_pActor && isInMainSlot && pState != m_pActor->GetCurrentActionState()) {
        m_pActor->BeginMotionOf(type);
        if (IsForcedType(type)) EndDash();
    }
    if (state && m_pActor && m_pActor->GetSkill()) m_pActor->GetSkill()->OnActionStateBegin(pState);
    NotifyBodyParts(state.Get(), &IBodyPart::OnActionStateBegin);
}

void ActorAgent::AfterStateEnd(ActionState* pState, float) {
    // Holds the state across the skill's callback; if that frees it, Get returns null and no part
    // is notified.
    const Ref<ActionState> state = pState;
    if (m_pActor && m_pActor->GetSkill()) m_pActor->GetSkill()->OnActionStateEnd(pState);
    NotifyBodyParts(state.Get(), &IBodyPart::OnActionStateEnd);
}

void ActorAgent::OnStopEvent(ActionState*, ActionEvent* pEvent) {
    const AFramework* framework = m_pActor ? m_pActor->GetGameModule() : nullptr;
    if (framework && framework->eventSystem() && pEvent && pEvent->m_pCore)
        framework->eventSystem()->OnStopEvent(m_pActor, *pEvent->m_pCore);
}

// May pass on null, which the overload ignores.
void ActorAgent::OnActiveProperty(ActionStateProperty* pProperty, AWorldNode* pTrigger) {
    ApplyActionStateProperty(pProperty, pTrigger);
}

}
