#pragma once

#include "actionstate/ActionStateCB.h"
#include "actionstate/StateParam.h"
#include "actor/agent/BuffList.h"
#include "actor/agent/PathRun.h"
#include "actor/agent/PropertyMotion.h"
#include "actor/BuffKinds.h"
#include "actor/MotionKinds.h"
#include "core/UserData.h"
#include "engine/base/Epoch.h"

namespace engine {
class CharacterController;
class Transform;
}

namespace morvane {

class AActionGraphBinder;
class Actor;
class AIAgent;
class AInstanceAble;
class BufferState;
class GlobalBufferState;
class Skill;
struct ActorAttackData;
struct IBuffParam;
struct SlotAvatar;
enum class EBuffType : uint8_t;
enum class EDamageType : uint8_t;
enum class ESlotBindBit : uint8_t;
enum class EVolumeType : uint8_t;

// The companion of one Actor. It listens to the actor's action states, chooses the state that follows each of them,
// runs paths and authored motion, and holds its buffs and its AI. It is also the layer of hooks: this base class
// presents nothing and knows no targets; derived agents fill those in.
//
//     actor.SetActorAgent(Create<ActorAgent>());     // the actor owns it from here on
//
// In each frame the actor updates its states, and then calls UpdateSucceedActionLogic, Update and UpdatePosition. Any
// hook may free the actor; GetActor is null from then on.
class ActorAgent : public IUserData, public ActionStateCB {
    TYPE(ActorAgent, IUserData)
public:
    ~ActorAgent() override;

    // ---- Life

    Actor* GetActor() const { return m_pActor; }
    void SetActor(Actor* pActor); // the same link as Actor::SetActorAgent
    void Destroy() override;
    virtual void Reset() { ResetRuntime(); }
    virtual void ResetRuntime();
    virtual void Enable(bool bEnable); // switches the character controller
    virtual void OnLayerFlagChange(uint32_t /*layerFlag*/) {}

    AIAgent* GetAI() const { return m_pAIAgent.Get(); }
    void LoadAI(int aiID); // 0 keeps the present one

    // ---- The model

    void OnLoadComplete();         // the actor has a new model, or none
    virtual void OnUnloadObject(); // its model is about to be reused: drop every reference into it
    CharacterController* GetPhysicCtl() const { return m_pPhysicActorCtrl.Get(); }
    void FitController(); // takes the model's character controller and centres it on the body
    void FitCollider();   // gives the model's box collider the actor's bounds
    void AdjustPositionOffsetByPhysics(float fTime);
    void GetEventPosition(const ActionEvent* pEvent, FVector3& eventPos) const;

    // ---- The frame

    void UpdateSucceedActionLogic(FFloat fTime); // see SuccessorChoice.cpp
    virtual void Update(FFloat fTime);           // with a time of 0 while the logic is locked
    void UpdatePath(FFloat fTime);               // before the actor moves
    void UpdatePosition(FFloat fTime);
    void UpdateObject(FFloat fTime) { InnerUpdateObject(fTime); }
    void OnJumpMostTop();

    FFloat GetLyingDuration() const { return m_fLyingDelta; }
    void SetLyingDuration(FFloat fDuration); // 0 lets the actor get up

    // Raising DOWN makes an airborne actor land in the next frame.
    void SetCollisionFlag(uint32_t flags);
    void EnableCollisionFlag(ECollisionFlag flag, bool bEnable, bool bClear);
    bool IsCollisionFlag(ECollisionFlag flag) const { return m_nCollisionFlag & static_cast<uint8_t>(flag); }
    bool IsLastCollisionFlag(ECollisionFlag flag) const { return m_nLastCollisionFlag & static_cast<uint8_t>(flag); }

    // ---- Paths. A run waits while the actor is pushed, like every walk, and then goes on from where it is. One that
    // an action's event starts, or that starts during an attack, is a dash unless it steers: the next blow ends it.

    // These return the seconds that the run takes, or -1 for a path that is too short, which stops the present run.
    //   bEnsureSucceed    places the actor on the path; otherwise it steers after it, and may be held up
    //   bUpdateDirection  turns the actor along the path
    //   bLocalRun         the points are offsets from the actor, whose own position stays
    FFloat RunAlongPathPoint(const FVector3& srcPos, const FVector3& toPos, FFloat fSpeed, bool bEnsureSucceed,
        bool bUpdateDirection, bool bLocalRun);
    FFloat RunAlongPathPoint(const std::vector<FVector3>& vPoints, FFloat fSpeed, bool bEnsureSucceed,
        bool bUpdateDirection, bool bLocalRun);
    FFloat RunAlongPathPoint(const std::vector<RunPoint>& vPoints, FFloat fSpeed, bool bEnsureSucceed,
        bool bUpdateDirection, bool bLocalRun);
    // Makes the run `fTime` longer. A negative index adds the point at the end.
    void AppendRunAlongPathByTimeStep(const FVector3& point, FFloat fTime, int nInsertIndex) {
        m_PathRun.Append(point, fTime, nInsertIndex);
    }
    void StopRunAlongPathPoint();
    void PauseRunAlongPathPoint();
    void ResumeRunAlongPathPoint() { m_PathRun.SetPlaying(true); }
    void SetForword(bool bLockForward) { m_bLockForward = bLockForward; } // runs turn the actor only to +x or -x

    bool IsRunningAlongPathPoint() const { return m_PathRun.IsRunning(); }
    bool IsRunningAlongPathPlaying() const {
        return m_PathRun.IsPlaying() && !(m_pActor && m_PathRun.MustWait(*m_pActor));
    }
    bool IsLocalRunAlongPath() const { return m_PathRun.IsLocal(); }
    Vector3Track& GetRuningPath() { return m_PathRun.Track(); }

    // ---- Property motion. A hard-bodied actor ignores the properties of other triggers.

    void ApplyActionStateProperty(const ActionStateProperty* pProperty, AWorldNode* pTrigger);
    void ApplyActionStateProperty(const ActionStatePropertyData& data, AWorldNode* pTrigger);
    virtual void ResetProperty() { m_PropertyMotion.Reset(); }
    void EndDash(); // ends the authored motion of an action, and its path run
    SplineTracker& GetPropertyTrack() { return m_PropertyMotion.Track(); }

    // What the agent adds to the actor's own pose.
    FVector3 GetLogicPosition() const { return GetMotionPosition() + GetInnerPosition(); }
    FVector3 GetLogicEulerAngle() const { return m_PropertyMotion.EulerAngle(); }
    FVector3 GetMotionPosition() const { return m_PropertyMotion.Position() + m_PathRun.LocalPosition(); }
    virtual FVector3 GetInnerPosition() const { return {}; }

    // For Type().hooks: returns whether T overrides GetInnerPosition. An override that is private or overloaded can't
    // be named here.
    template<class T> static constexpr uint32_t HooksOf() {
        if constexpr (requires { typename std::type_identity_t<decltype(&T::GetInnerPosition)>; })
            return !std::is_same_v<decltype(&T::GetInnerPosition), FVector3 (ActorAgent::*)() const>;
        else return true;
    }

    // ---- Action states

    void AfterStateBegin(ActionState* pState) override;
    void AfterStateEnd(ActionState* pState, float fadeEndTime) override;
    void OnActiveProperty(ActionStateProperty* pProperty, AWorldNode* pTrigger) override;
    void OnStopEvent(ActionState* pState, ActionEvent* pEvent) override; // notifies the event trigger

    virtual FFloat GetActionPlayTime(const ActionState* /*pState*/) const { return 0; }
    virtual void SetSyncLogicToAnimTime(bool /*bSync*/) {}
    virtual void SetSyncAnimToLogicTime(bool /*bSync*/) {}
    virtual void SetActionValue(int /*nParameID*/, float /*value*/) {}
    virtual void SetActionValue(const std::string& /*ParameID*/, float /*value*/) {}
    virtual void OnInstanceAbleStop(AInstanceAble* /*pAble*/) {}
    virtual void OnSoundChannelStop(uint32_t /*nChannel*/) {}

    // ---- What happens to the actor

    virtual void OnKilled();
    virtual void OnRevived() { UpdateBuffAttr(); }
    virtual void OnAIToggle(bool /*bEnable*/) {}
    virtual void OnPartFill() {}
    virtual void OnFreezed(bool /*bFreeze*/) {}
    virtual void OnLogicCall(IUserData* /*takeData*/) {}
    virtual void OnRenderLayer(int /*layer*/) {}
    virtual void OnBeginAttacked(ActionState* /*pState*/, Skill* /*skill*/) {}
    virtual void OnAttacked(Actor* pTarget, EDamageType damageType, int poolAble);
    virtual void OnHited(Actor* pAttacer, EDamageType damageType, int poolAble);
    virtual void OnAttackActors(const std::vector<ActorAttackData>& /*vAttacks*/, EVolumeType /*eVolume*/) {}

    // ---- Buffs (AgentBuffs.cpp). This class keeps and times them; a derived agent begins and applies them.

    virtual BufferState* BeginBuffer(
        uint32_t /*dwBufferID*/, uint32_t /*dwLevel*/, AWorldNode* /*trigger*/, const IBuffParam* /*param*/) {
        return nullptr;
    }
    void BufferTick(BufferState* buff);
    bool TranslateBuffer(uint32_t dwBufferId, Actor* pTarget); // moves it there, with the time that it has left
    void AdjustBuffLifeTime(FFloat fRate) { m_Buffs.AdjustLifeTime(fRate); } // all last 1 + fRate times as long
    void ClearBuffer() { m_Buffs.Clear(); }

    // Reports a condition to the buffs that wait for it. Returns whether one became active.
    bool OnActiveBuffCondition(EBuffActiveType activeType, const UserData& useData) {
        return m_Buffs.Activate(activeType, useData);
    }
    bool OnActiveBuffCondition(BufferState* pBuffer, EBuffActiveType activeType, const UserData& useData);
    void OnBufferActive(BufferState* buff);

    // These mark buffs as ended, and return whether they reached one. The next Update removes them.
    //   count        the most buffs to reach; 0 for all
    //   dispelLevel  above 0, spares the buffs of a higher level
    //   removeLayer  above 0, takes only so many layers off; a buff ends with its last
    bool EndBuffer(BufferState* buff, bool bDeleteOnly, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer);
    bool EndBufferByID(uint32_t buffId, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer);
    bool EndBufferByType(EBuffType type, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer);
    bool EndBufferByGroup(int buffGroup, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer);
    virtual bool EndBufferByEffectType(
        uint32_t /*bits*/, int /*count*/, bool /*bTriggerEvent*/, uint32_t /*dispelLevel*/, int /*removeLayer*/) {
        return false;
    }

    // These also see the buffs that wait or have ended.
    const BuffList::Map& GetBufferData() const { return m_Buffs.GetAll(); }
    BufferState* GetBuffer(uint32_t dwBufferID) const { return m_Buffs.Find(dwBufferID); }
    bool HasBuff(EBuffType type) const;
    int GetBuffLayerByType(EBuffType type) const;
    BufferState* GetBuffGroupType(uint32_t groupType) const { return m_Buffs.FindByGroup(groupType); }
    bool HasBuffGroupType(uint32_t groupType) const { return GetBuffGroupType(groupType) != nullptr; }

    virtual void OnBeginBuffer(BufferState* buff);
    virtual void OnEndBuffer(BufferState* buff, bool bDeleteOnly); // it has left GetBufferData already
    virtual void UpdateBuffAttr() {}
    virtual void UpdateGlobalAttr() {} // the same for the global buffs that match the actor
    virtual void OnBuffUpdate(BufferState* /*buff*/) {}
    virtual void OnBufferTick(BufferState* /*buff*/) {}
    virtual void OnGlobalBuffBegin(GlobalBufferState* /*buff*/, BufferState* /*buffState*/) {}
    virtual void OnGlobalBuffTick(GlobalBufferState* /*buff*/, BufferState* /*buffState*/) {}
    virtual void OnGlobalBuffEnd(GlobalBufferState* /*buff*/, BufferState* /*buffState*/) {}

    virtual uint32_t GetBuffElementFlags() const { return 0; }
    virtual bool IsBuffEffect(EBuffEffectBit /*effect*/) const { return false; }
    virtual bool IsBuffEffect(uint32_t /*bits*/) const { return false; }
    virtual int GetBuffLayerByEffect(EBuffEffectBit /*effect*/) const { return 0; }
    virtual int GetBuffLayerByEffect(uint32_t /*bits*/) const { return 0; }
    virtual void UnBuffEffect(EBuffEffectBit /*effect*/) {}
    virtual void UnBuffEffect(uint32_t /*bits*/) {}
    virtual bool IsImprisonHolding() const { return false; }
    virtual bool IsCooldownSkill(uint8_t /*skillType*/) const { return false; }
    virtual bool IsForbidSkill(uint8_t /*skillType*/) const { return false; }
    virtual bool IsAICanDoAttacking() const { return true; }

    // ---- Targets

    virtual bool HasTargets() const { return false; }
    virtual LockTargets* GetLockTargets(bool /*isEmptyReLock*/) { return nullptr; }
    virtual void ClearLockTargets() {}
    virtual void AddLockTarget(AWorldNode* /*pLocker*/, bool /*bClear*/, bool /*bLogic*/) {}
    virtual LockTargets* GetLastAttackHits() { return nullptr; }
    virtual void FollowTarget(AWorldNode* /*pNode*/, FFloat /*fFollowSpeed*/, const FVector3& /*offsetPos*/,
        const FVector3& /*offsetRotate*/) {}
    virtual AWorldNode* GetFollowTarget() const { return nullptr; }

    // ---- Presentation. The creators return an id, 0 for none.

    virtual int CreateParticle(const std::string& /*strParticle*/, const Vector3& /*offset*/,
        const Vector3& /*rotateOffset*/, float /*fScale*/, const std::string& /*strSlot*/, ESlotBindBit /*bit*/,
        float /*lifeTime*/, float /*fParticleSpeed*/, bool /*bVisibleSyncOwner*/) {
        return 0;
    }
    virtual int CreateParticleExplicit(const std::string& /*strParticle*/, const Vector3& /*offset*/,
        const Vector3& /*rotateOffset*/, Transform* /*pSlot*/, float /*fScale*/, ESlotBindBit /*bit*/,
        float /*lifeTime*/, float /*fParticleSpeed*/, bool /*bVisibleSyncOwner*/) {
        return 0;
    }
    virtual void StopParticle(int /*nId*/) {}
    virtual void OnRefreshAvatarParticleParameter(uint32_t /*dwPart*/, const std::string& /*strParticleParam*/) {}
    virtual void CreateSlotAvatars(const std::vector<SlotAvatar>* /*vAvatars*/) {}
    virtual void CreateSlotAvatar(const SlotAvatar& /*avatar*/, int /*slotGuid*/) {}
    virtual void UpdateSlotAvatar(int /*nId*/, const SlotAvatar& /*avatar*/) {}
    virtual void UpdateSotAvatars() {}
    virtual void EnableAvatar(int /*nId*/, bool /*bEnable*/) {}
    virtual void DestroyAvatar(int /*nId*/) {}
    virtual void DestroyAvatarByBind(int /*nBindID*/) {}
    virtual void SyncPositionFromActor() {}

protected:
    virtual void OnInnerLoadComplete(AActionGraphBinder* /*binder*/) {}
    virtual void InnerUpdate(FFloat /*fFrame*/) {} // not while the actor is dead
    virtual void InnerUpdatePosition(FFloat /*fFrame*/) {}
    virtual void InnerUpdateObject(FFloat /*fFrame*/) {}
    virtual void OnLand() {}
    virtual void OnRunAlongPathPoint(const FVector3& /*srcPos*/, const FVector3& /*toPos*/) {}
    virtual void OnRunAlongPathPoint(const std::vector<FVector3>& /*vPoints*/) {}
    virtual void OnRunAlongPathPoint(const std::vector<RunPoint>& /*vPoints*/) {}
    virtual void OnStopAlongPathPoint() {} // the run is still active, and may be replaced by another one

    using BuffTest = bool (*)(const BufferState& buff, uint32_t key);
    bool EndBuffersWhere(
        BuffTest test, uint32_t key, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer);

    void SetRunSpeed(FFloat speed) { m_PathRun.SetSpeed(speed); } // of the present path run

    // A path run that the agent has started itself. Events may run its actor along other paths meanwhile.
    using OwnRun = std::optional<Epoch::Mark>;
    static bool IsCurrent(const OwnRun& run) { return run && *run; }

    Actor* m_pActor = nullptr;
    Epoch m_Run; // ends with every path run
    BuffList m_Buffs{*this};
    bool m_bUpdateSucceedActionLogic = true; // false leaves the choice of states to the derived agent

private:
    class SuccessorChoice;

    template<class Points> FFloat StartRun(const Points& points, PathRun::Options options);
    FFloat RejectRun();
    bool LeaveRun();
    void TakeOver(const PropertyMotion::Pose& end);
    void EndRun();
    void UnloadAI();
    template<class Method> void NotifyBodyParts(ActionState* pState, Method method);

    bool m_bLockForward = false, m_bStoppingRun = false;
    bool m_bLandingCheck = false; // DOWN was raised since the last successor choice
    uint32_t m_nCollisionFlag = 0, m_nLastCollisionFlag = 0;
    FFloat m_fLyingDelta; // seconds left
    PathRun m_PathRun;
    PropertyMotion m_PropertyMotion;
    Ref<CharacterController> m_pPhysicActorCtrl;
    Ref<AIAgent> m_pAIAgent;
};

}
