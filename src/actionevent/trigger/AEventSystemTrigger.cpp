/*
 * Runs action-event records one at a time against a context that says who fires, from where and at
 * whom. Begin stacks the current context when firings nest and End puts it back, so a handler can
 * fire further events without losing its own surroundings. OnTriggerEvent limits the depth, takes
 * the record's substitute if there is one and asks CanTrigger; Execute then sets mask and offset,
 * and Dispatch calls the handler for the record's type. Getters such as GetTriggerActor read
 * through the mask, which the callback may narrow for each record.
 */
#include "actionevent/trigger/AEventSystemTrigger.h"

#include "actionevent/ActionEvent.h"
#include "actionevent/ActionEventCore.h"
#include "actionstate/ActionState.h"
#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "engine/base/Scoped.h"
#include "framework/module/AFrameworkModule.h"

namespace morvane {

REGISTER(AEventSystemTrigger)

// ---- The context

void AEventSystemTrigger::OnDestroy() {
    // The outer contexts go first, so that End finds none to restore and resets the context
    // instead.
    m_vOuterContexts.clear();
    m_nOpenContexts = 0;
    End();
}

void AEventSystemTrigger::Begin() {
    // A record can be running although no Begin is open, so the nesting count matters too: its
    // context must be saved before the reset below wipes it. The copy takes the EventContext part,
    // with callback, mask and offset.
    if (m_nOpenContexts > 0 || m_nNesting > 0) m_vOuterContexts.push_back(*this);
    ++m_nOpenContexts;

    ResetContext();
    // ResetContext keeps the target node, but a new firing must not inherit one, so it is dropped
    // here.
    m_pTargetNode = nullptr;
}

void AEventSystemTrigger::End() {
    m_nOpenContexts = std::max(m_nOpenContexts - 1, 0);
    if (m_vOuterContexts.empty()) return ResetContext();

    static_cast<EventContext&>(*this) = m_vOuterContexts.back();
    m_vOuterContexts.pop_back();
}

void AEventSystemTrigger::ResetContext() {
    // Copied out first, because the assignment below clears the whole context, the callback
    // included.
    const FVector3 direction = TriggerActorDir;
    const Ref<AWorldNode> target = m_pTargetNode;

    static_cast<EventContext&>(*this) = {};
    TriggerActorDir = direction;
    m_pTargetNode = target;
}

void AEventSystemTrigger::ATuserData(IUserData* value) {
    m_ATuserData = value;
    // A value that is no Actor leaves an actor from an earlier SetTriggerActor in place, and the
    // state below is then taken from that one.
    if (auto* actor = As<Actor>(value)) m_pTriggerActor = actor;

    if (m_pTriggerActor) {
        TriggerActorActionState = m_pTriggerActor->GetCurrentRuningActionState();
        if (TriggerActorActionState) TriggerActorActionStateParam = TriggerActorActionState->GetStateParam();
    }

    if (const auto* node = As<AWorldNode>(value)) {
        nTriggerActorID = node->GetInstanceID();
        nAttackGroup = node->GetAttackGroup();
        // Every group but the sender's own may be hit: group 3 clears bit 3 and gives 0xFFFFFFF7.
        // The & 31 keeps the shift within 32 bits, so group 35 shares bit 3.
        nAttackGroupFiler = ~(1u << (nAttackGroup & 31));
        TriggerEventPos = TriggerEventRealPos = node->GetPosition();
        TriggerActorDir = node->GetDirection();
    }
}

void AEventSystemTrigger::pActionEvent(ActionEvent* value) {
    m_pActionEvent = value;
    if (auto* spawner = As<IInstanceSpawner>(value)) InstanceSpawner = spawner;
}

void AEventSystemTrigger::pParentNode(AWorldNode* value) { m_pParentNode = value; }
void AEventSystemTrigger::pTargetNode(AWorldNode* value) { m_pTargetNode = value; }
void AEventSystemTrigger::SetTriggerActor(Actor* pActor) { m_pTriggerActor = pActor; }

uint32_t AEventSystemTrigger::TriggerActionTag() const {
    const ActionStateCore* core = TriggerActorActionState ? TriggerActorActionState->GetCore() : nullptr;
    return core ? core->tag : 0xFFFFFFFF;
}

AWorldNode* AEventSystemTrigger::GetTriggerNode() const {
    return m_nUsedFlag & UseActor ? As<AWorldNode>(m_ATuserData) : nullptr;
}

Transform* AEventSystemTrigger::GetTriggerTransform() const {
    const AWorldNode* node = GetTriggerNode();
    // Clearing UseActor hides the node and leads to the trigger instance; clearing UseInstance as
    // well leads to the binder.
    const AInstanceAble* instance = node && node->IsObjected() ? node->GetObjectAble() : GetTriggerInstance();
    if (instance) return instance->GetTransorm();
    return pGameObject ? &pGameObject->GetTransform() : nullptr;
}

const LockTargets* AEventSystemTrigger::GetLockTargets(bool isEmptyReLock) {
    // The state's own targets win over the agent's. The param is not masked, but the actor passed
    // to it is null when UseActor is cleared.
    if (TriggerActorActionStateParam)
        return TriggerActorActionStateParam->GetLockTargets(GetTriggerActor(), isEmptyReLock);

    ActorAgent* agent = GetTriggerAgent();
    return agent ? agent->GetLockTargets(isEmptyReLock) : nullptr;
}

AWorldNode* AEventSystemTrigger::GetFirstLockTarget() {
    if (const LockTargets* targets = GetLockTargets(false))
        for (const Ref<AWorldNode>& target : *targets)
            if (target) return target.Get();
    return nullptr;
}

void AEventSystemTrigger::AddLockTarget(AWorldNode* pNode, bool bClear) {
    Actor* actor = GetTriggerActor();
    if (!actor) return;

    // The target goes into both lists, since GetLockTargets reads the agent's only when there is
    // no state param.
    if (TriggerActorActionStateParam) TriggerActorActionStateParam->AddLockTarget(pNode, bClear);
    if (actor->GetActorAgent()) actor->AddLockTarget(pNode, bClear);
}

ActorAgent* AEventSystemTrigger::GetTriggerAgent() const {
    const Actor* actor = GetTriggerActor();
    return actor ? actor->GetActorAgent() : nullptr;
}

AFrameworkModule* AEventSystemTrigger::GetBattleFramework() const { return As<AFrameworkModule>(m_pFramework); }

// ---- Dispatch

void AEventSystemTrigger::OnTriggerEvent(BaseEventParameter* pEvent) {
    // Once a record is refused for depth, so are all later ones, even at a shallower level, until
    // the outermost call returns. Otherwise events that each fire several others could keep
    // branching below the limit. It also means one log entry for each outermost call.
    if (!pEvent || m_bOverflowed) return;
    if (m_nNesting >= MaxNesting) {
        m_bOverflowed = true;
        Logger::Error(std::string("action events are nested too deeply; refused from ") + pEvent->Type().name + " on");
        return;
    }

    pEvent->BeginEvent();
    BaseEventParameter* substitute = pEvent->GetUserDefine(false);
    // A Ref turns null when its record is destroyed, which a hook or handler may cause. That is
    // why param is tested again after CanTrigger and before EndEvent.
    const Ref<BaseEventParameter> param = substitute ? substitute : pEvent;

    // Taken before the handler runs, because Execute overwrites mask and offset. The context count
    // later shows how many Begin calls a throwing handler left open.
    const uint32_t outerFlag = m_nUsedFlag;
    const FVector3 outerOffset = m_EventOffset;
    const int openContexts = m_nOpenContexts;
    {
        const Scoped deeper(m_nNesting, m_nNesting + 1);
        const bool isDone = log::Guard(param->Type().name, [&] {
            if (CanTrigger(*param) && param) Execute(*param);
        });
        while (!isDone && m_nOpenContexts > openContexts) End(); // the handler has thrown before its own End
    }

    // A handler that fires further records under the same context keeps its own mask and offset.
    if (m_nNesting > 0) {
        m_nUsedFlag = outerFlag;
        m_EventOffset = outerOffset;
    } else m_bOverflowed = false;

    if (param) param->EndEvent();
}

void AEventSystemTrigger::Execute(BaseEventParameter& param) {
    // Starts from the full mask, so that bits cleared for an earlier record do not carry over. The
    // callback gets the mask by reference; if it clears UseActor, GetTriggerActor returns null in
    // the handler.
    m_nUsedFlag = UseAll;
    const OnEventDelegage callback = OnEventCallback; // a nested Begin replaces the member
    callback(param, m_nUsedFlag);
    PrepareEventDatas(param);
    // Comes after the callback and PrepareEventDatas, so that changes they make to the direction
    // or the offset flags count.
    m_EventOffset = CalcEventOffset(param);
    Dispatch(param);
}

FVector3 AEventSystemTrigger::CalcEventOffset(const BaseEventParameter& param) const {
    if (!bUsedEventOffset) return {};

    const Vector3 offset = param.GetOffset();
    if (!bCalcAxisOffset || FVector3(offset).sqrMagnitude() <= 0) return offset;

    // Lays z along the direction and x along the side, then keeps the record's own height whatever
    // the direction's slope. With direction (1, 0, 0) and up (0, 1, 0), side is (0, 0, 1) and
    // offset (2, 1, 3) becomes (3, 1, 2). The direction is not normalised here, so its length
    // scales x and z.
    const FVector3 side = FVector3::Cross(TriggerActorDir, FVector3::up);
    FVector3 turned = TriggerActorDir * offset.z + side * offset.x;
    turned.y = offset.y;
    return turned;
}

template<class Record>
void AEventSystemTrigger::Call(void (AEventSystemTrigger::*handler)(const Record&), const BaseEventParameter& param) {
    // A record whose class does not match its event type is skipped without an error.
    if (const Record* record = As<Record>(&param)) (this->*handler)(*record);
}

void AEventSystemTrigger::Dispatch(const BaseEventParameter& param) {
    using Self = AEventSystemTrigger;
    // Calls through these member pointers are virtual, so overrides in the derived class run. A
    // type without a case still passes the callback and PrepareEventDatas, but then does nothing.
    switch (param.GetEventType()) {
    case EEventType::Particle: return Call(&Self::OnParticle, param);
    case EEventType::Projectile: return Call(&Self::OnProjectile, param);
    case EEventType::Sound: return Call(&Self::OnSound, param);
    case EEventType::CameraShake: return Call(&Self::OnCameraShake, param);
    case EEventType::LockHitTarget: return Call(&Self::OnLockHitTarget, param);
    case EEventType::Buff: return Call(&Self::OnBuff, param);
    case EEventType::Summon: return Call(&Self::OnSummon, param);
    case EEventType::RenderCurve: return Call(&Self::OnRenderCurve, param);
    case EEventType::RunerSpeed: return Call(&Self::OnRunerSpeed, param);
    case EEventType::TakeSoltSkill: return Call(&Self::OnTakeSlotSkill, param);
    case EEventType::SkillCD: return Call(&Self::OnSkillCD, param);
    case EEventType::Invincible: return Call(&Self::OnInvincible, param);
    case EEventType::ActionSwitch: return Call(&Self::OnActionSwitch, param);
    case EEventType::TimeScale: return Call(&Self::OnTimeScale, param);
    case EEventType::ObjScale: return Call(&Self::OnObjScale, param);
    case EEventType::UIEvent: return Call(&Self::OnUIEvent, param);
    case EEventType::Lock: return Call(&Self::OnLockEvent, param);
    case EEventType::Trigger: return Call(&Self::OnTrigger, param);
    case EEventType::CameraToggle: return Call(&Self::OnCameraToggle, param);
    case EEventType::TargetPath: return Call(&Self::OnTargetPath, param);
    case EEventType::SwapTeam: return Call(&Self::OnSwapTeam, param);
    case EEventType::CameraSpline: return Call(&Self::OnCameraSpline, param);
    case EEventType::CameraOffset: return Call(&Self::OnCameraOffset, param);
    case EEventType::GrabThrow: return Call(&Self::OnGrabThrow, param);
    case EEventType::CameraCloseUp: return Call(&Self::OnCameraCloseUp, param);
    case EEventType::CameraEvent: return Call(&Self::OnCameraEvent, param);
    case EEventType::CameraZoomLock: return Call(&Self::OnCameraZoomLockEvent, param);
    case EEventType::Skill: return Call(&Self::OnSkill, param);
    case EEventType::PropertyEffect: return Call(&Self::OnPropertyEffect, param);
    case EEventType::TrackBind: return Call(&Self::OnTrackBind, param);
    case EEventType::RenderBlend: return Call(&Self::OnRenderBlend, param);
    case EEventType::PostRender: return Call(&Self::OnPostRender, param);
    case EEventType::TimerLockHitTarget: return Call(&Self::OnTimerLockHitTarget, param);
    case EEventType::LineLink: return Call(&Self::OnLineLinke, param);
    case EEventType::DamageLink: return Call(&Self::OnDamageLink, param);
    case EEventType::ChangeTargetElement: return Call(&Self::OnChangeTargetElement, param);
    case EEventType::Variable: return Call(&Self::OnVariable, param);
    case EEventType::LevelChange: return Call(&Self::OnLevelChange, param);
    case EEventType::ActionStateProperty: return Call(&Self::OnActionStateProperty, param);
    case EEventType::MoveToTarget: return Call(&Self::OnMoveToTarget, param);
    case EEventType::MoveType: return Call(&Self::OnMoveType, param);
    case EEventType::SpawnSpline: return Call(&Self::OnSpawnSpline, param);
    case EEventType::FolowToTarget: return Call(&Self::OnFollowToTarget, param);
    case EEventType::LockMovePoint: return Call(&Self::OnLockMovePoint, param);
    case EEventType::BornAble: return Call(&Self::OnInstance, param);
    case EEventType::RenderLayer: return Call(&Self::OnRenderLayer, param);
    default: return; // camera curves are read and kept, but have no handler
    }
}

}
