#pragma once

#include "actionevent/trigger/EventContext.h"
#include "framework/module/AModule.h"

#include <set>

namespace morvane {

class ActorAgent;
class AFrameworkModule;
class AProjectile;
class IBaseCameraController;
class IPathSearcher;
struct ActionStatePropertyEventParameter;
struct ActionSwitchEventParameter;
struct BuffEventParameter;
struct CameraCloseUpEventParameter;
struct CameraEventParameter;
struct CameraOffsetEventParameter;
struct CameraShakeParameter;
struct CameraSplineEventParameter;
struct CameraToggleEventParameter;
struct CameraZoomLockEventParameter;
struct ChangeTargetElementEventParameter;
struct DamageLinkEventParameter;
struct FollowToTargetEventParameter;
struct GrabThrowEventParameter;
struct InstanceEventParameter;
struct InvincibleEventParameter;
struct LevelChangeEventParameter;
struct LineLinkEventParameter;
struct LockEventParameter;
struct LockHitTargetEventParameter;
struct LockMovePointEventParameter;
struct MoveToTargetEventParameter;
struct MoveTypeEventParameter;
struct ObjScaleEventParameter;
struct ParticleEventParameter;
struct PostRenderEventParameter;
struct ProjectileEventParameter;
struct PropertyEffectParameter;
struct RenderBlendEventParameter;
struct RenderCurveEventParameter;
struct RenderLayerEventParameter;
struct RunerSpeedEventParameter;
struct SkillCDEventParameter;
struct SkillEventParameter;
struct SoundEventParameter;
struct SpawnSplineEventParameter;
struct SummonEventParameter;
struct SwapTeamEventParameter;
struct TakeSlotSkillEventParameter;
struct TargetPathEventParameter;
struct TimeScaleEventParamenter;
struct TimerLockHitTargetEventParameter;
struct TrackBindEventParameter;
struct TriggerEventParameter;
struct UIEventParameter;
struct VariableEventParameter;

// The module that executes action events: it calls the one handler that belongs to a record's type, under the context
// that the caller has filled. The game derives from it, supplies the abstract handlers and names it in its framework.
//
//     trigger.Begin();
//     trigger.ATuserData(actor);              // first, since it sets position, direction and groups
//     trigger.pTargetNode(enemy);
//     trigger.OnTriggerEvent(record);         // once for each record
//     trigger.End();
//
// Firings may nest, as when an event starts an action or a buff: the inner End restores the outer context. Trigger
// rates, counts and layers are the caller's business.
class AEventSystemTrigger : public AModule, public EventContext {
    TYPE(AEventSystemTrigger, AModule)
public:
    static constexpr int MaxNesting = 32; // beyond this, records are refused until the outermost one returns

    void Awake() override {}
    void OnDestroy() override;

    // Both keep TriggerActorDir. The outermost End also keeps the target node.
    virtual void Begin();
    virtual void End();
    void OnTriggerEvent(BaseEventParameter* pEvent);

    // ---- The context

    IUserData* ATuserData() const { return m_ATuserData.Get(); }
    void ATuserData(IUserData* value);
    ActionEvent* pActionEvent() const { return m_pActionEvent.Get(); }
    void pActionEvent(ActionEvent* value);
    AWorldNode* pParentNode() const { return m_pParentNode.Get(); }
    void pParentNode(AWorldNode* value);
    AWorldNode* pTargetNode() const { return m_pTargetNode.Get(); }
    void pTargetNode(AWorldNode* value);
    void SetTriggerActor(Actor* pActor); // changes nothing else
    uint32_t TriggerActionTag() const;   // 0xFFFFFFFF without a state

    // These respect the used-flag mask.
    Actor* GetTriggerActor() const { return m_nUsedFlag & UseActor ? m_pTriggerActor.Get() : nullptr; }
    AWorldNode* GetTriggerNode() const;
    AInstanceAble* GetTriggerInstance() const { return m_nUsedFlag & UseInstance ? pInstnaceAble.Get() : nullptr; }
    Transform* GetTriggerTransform() const; // of the node's instance, else the trigger instance, else the binder

    // The targets of the state parameter, else those of the actor's agent; may be null. Nested events may change the
    // list.
    const std::vector<Ref<AWorldNode>>* GetLockTargets(bool isEmptyReLock);
    void AddLockTarget(AWorldNode* pNode, bool bClear);

    // ---- Hooks

    virtual bool CanTrigger(const BaseEventParameter& /*param*/) { return true; }
    virtual void PrepareEventDatas(const BaseEventParameter& /*param*/) {} // before each handler
    virtual void OnStopEvent(AWorldNode* /*pTrigger*/, const BaseEventParameter& /*param*/) {}
    virtual void CollectPreload(const BaseEventParameter& /*param*/, std::vector<std::string>& /*vFiles*/,
        std::set<std::string>& /*vAssets*/) {}
    static void LogTo(const BaseEventParameter&, Actor*) {} // a place for a breakpoint

    // ---- Handlers. Each family that does something here has its own On...Events.cpp.

    // Effects and sound
    virtual void OnParticle(const ParticleEventParameter& param);
    virtual void OnSound(const SoundEventParameter& param) = 0;
    virtual void OnLineLinke(const LineLinkEventParameter& param);
    virtual void OnPropertyEffect(const PropertyEffectParameter& param);
    virtual void OnInstance(const InstanceEventParameter& param) = 0;

    // Camera
    virtual void OnCameraShake(const CameraShakeParameter& param);
    virtual void OnCameraCloseUp(const CameraCloseUpEventParameter& param);
    virtual void OnCameraZoomLockEvent(const CameraZoomLockEventParameter& param);
    virtual void OnCameraEvent(const CameraEventParameter&) {}
    virtual void OnCameraToggle(const CameraToggleEventParameter&) {}
    virtual void OnCameraSpline(const CameraSplineEventParameter& param) = 0;
    virtual void OnCameraOffset(const CameraOffsetEventParameter& param) = 0;

    // Rendering
    virtual void OnRenderLayer(const RenderLayerEventParameter& param);
    virtual void OnPostRender(const PostRenderEventParameter&) {}
    virtual void OnRenderCurve(const RenderCurveEventParameter& param) = 0;
    virtual void OnRenderBlend(const RenderBlendEventParameter& param) = 0;

    // Actions and time
    virtual void OnActionSwitch(const ActionSwitchEventParameter& param);
    virtual void OnActionStateProperty(const ActionStatePropertyEventParameter& param);
    virtual void OnTimeScale(const TimeScaleEventParamenter& param);
    virtual void OnObjScale(const ObjScaleEventParameter&) {}

    // Movement
    virtual void OnMoveToTarget(const MoveToTargetEventParameter& param);
    virtual void OnFollowToTarget(const FollowToTargetEventParameter& param);
    virtual void OnLockMovePoint(const LockMovePointEventParameter& param);
    virtual void OnGrabThrow(const GrabThrowEventParameter& param);
    virtual void OnTargetPath(const TargetPathEventParameter&) {}
    virtual void OnMoveType(const MoveTypeEventParameter&) {}
    virtual void OnSpawnSpline(const SpawnSplineEventParameter&) {}
    virtual void OnRunerSpeed(const RunerSpeedEventParameter& param) = 0;

    // Requests to the game
    virtual void OnTrigger(const TriggerEventParameter& param);
    virtual void OnVariable(const VariableEventParameter& param);
    virtual void OnLevelChange(const LevelChangeEventParameter&) {}
    virtual void OnTrackBind(const TrackBindEventParameter&) {}
    virtual void OnUIEvent(const UIEventParameter& param) = 0;

    // Locks, buffs, skills and projectiles
    virtual void OnLockEvent(const LockEventParameter& param);
    virtual void OnLockHitTarget(const LockHitTargetEventParameter& param);
    virtual void OnTimerLockHitTarget(const TimerLockHitTargetEventParameter& param);
    virtual void OnBuff(const BuffEventParameter& param);
    virtual void OnInvincible(const InvincibleEventParameter& param);
    virtual void OnChangeTargetElement(const ChangeTargetElementEventParameter& param);
    virtual void OnDamageLink(const DamageLinkEventParameter&) {}
    virtual void OnSkill(const SkillEventParameter& param);
    virtual void OnSkillCD(const SkillCDEventParameter&) {}
    virtual void OnTakeSlotSkill(const TakeSlotSkillEventParameter&) {}
    virtual void OnSummon(const SummonEventParameter&) {}
    virtual void OnSwapTeam(const SwapTeamEventParameter&) {}
    virtual void OnProjectile(const ProjectileEventParameter& projParam);

    // Runs an actor along a found path. The searcher's user data are the Actor and its MoveToTargetEventParameter.
    void OnPathSearchCallback(IPathSearcher* searcher);

protected:
    ActorAgent* GetTriggerAgent() const;
    AWorldNode* GetFirstLockTarget();             // the first that is alive, without searching again
    AFrameworkModule* GetBattleFramework() const; // null if the framework is of another kind
    // Calls `visit` for each lock target that is alive, over a copy of the list.
    template<class Visit> void ForEachLockTarget(bool isEmptyReLock, Visit visit) {
        const size_t first = m_vVisitedTargets.size();
        if (const auto* targets = GetLockTargets(isEmptyReLock))
            m_vVisitedTargets.insert(m_vVisitedTargets.end(), targets->begin(), targets->end());

        for (size_t i = first; i < m_vVisitedTargets.size(); ++i)
            if (AWorldNode* target = m_vVisitedTargets[i].Get()) log::Guard(Type().name, [&] { visit(*target); });
        m_vVisitedTargets.resize(first);
    }

private:
    void ResetContext();
    void Execute(BaseEventParameter& param);
    FVector3 CalcEventOffset(const BaseEventParameter& param) const;
    void Dispatch(const BaseEventParameter& param);
    template<class Record>
    void Call(void (AEventSystemTrigger::*handler)(const Record&), const BaseEventParameter& param);

    IBaseCameraController* GetCameraController() const;
    void SpawnFreeParticle(const ParticleEventParameter& param);
    bool CanLockTargets(int maxCount) const;
    void BeginBuffs(Actor& self, const BuffEventParameter& param);

    std::vector<EventContext> m_vOuterContexts;
    std::vector<Ref<AWorldNode>> m_vVisitedTargets; // a stack, shared by nested walks
    std::vector<Ref<AProjectile>> m_vLaunched;      // kept for its capacity
    int m_nOpenContexts = 0;
    int m_nNesting = 0; // records now being executed
    bool m_bOverflowed = false;
};

}
