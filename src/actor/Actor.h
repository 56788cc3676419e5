#pragma once

#include "actionevent/effects/PropertyEffecter.h"
#include "actionstate/StateParam.h"
#include "actor/ActorTurn.h"
#include "actor/attributes/ActorParameter.h"
#include "actor/BuffKinds.h"
#include "actor/GrabLink.h"
#include "actor/MotionKinds.h"
#include "core/EActionStateType.h"
#include "engine/base/Epoch.h"
#include "engine/base/OrderedMap.h"
#include "framework/instance/FollowedTransform.h"
#include "world/AWorldNode.h"

namespace morvane {

class ActionState;
class ActionStateGraph;
class ActorAgent;
class BufferState;
class Skill;
struct ActionStateCore;
struct ActionStatePropertyData;
struct ActorAttackData;
struct BoundFrame;
struct HitFrameActor;
struct IBuffParam;
struct RunPoint;
enum class EBuffType : uint8_t;
enum class EDamageType : uint8_t;
using HitSet = OrderedSet<HitFrameActor>; // see HitRecords.h

// A character of the battle: a world node with attributes, action states and motion. The game derives its kinds of
// actors from it, and equips each one when it gets its row, in this order:
//
//     void Knight::OnContextDataDirty() {
//         SetActorAgent(Create<KnightAgent>());
//         SetActionStateGraph(ActionStateManager::getInstance().CreateActionStateGraph("Knight", GetGameModule()));
//     }
//
// No state starts until the request for its model completes (see AWorldNode), and it moves only with the Logic flag.
// Without an agent or a graph, whatever needs one does nothing and returns false, null or 0.
//
// Actor.cpp has the life cycle and the frame; the other sources are named after the sections below.
class Actor : public AWorldNode {
    TYPE(Actor, AWorldNode)
public:
    // ---- Parts. The actor owns its agent and its graph, and frees the ones that are replaced.

    ActorAgent* GetActorAgent() const { return m_pActorAgent; }
    void SetActorAgent(ActorAgent* pAgent);
    ActionStateGraph* GetActionStateGraph() const { return m_pActionStateGraph; }
    void SetActionStateGraph(ActionStateGraph* pGraph);
    ActorParameter* GetActorParameter() { return &m_ActorParameter; }
    const ActorParameter* GetActorParameter() const { return &m_ActorParameter; }
    SkillInformation* GetSkill() const { return m_ActorParameter.GetSkill(); }
    void EnableSkill(bool bEnable); // creating the actor switches its skills off
    PropertyEffecter& GetPropertyEffecter() { return m_PropertyEffecter; }
    AIAgent* GetAI() const override;

    void ResetFlag();    // a full logical reset that keeps agent, graph and model; clears every flag
    void ResetRuntime(); // the agent's only

    // ---- Identity

    uint32_t GetConfigID() const override { return 0; }
    int64_t GetSvrGuid() const override { return m_ActorParameter.GetRoleGUID(); }
    uint8_t GetClassify() const override { return m_ActorParameter.GetClassify(); }
    uint32_t GetElementFlags() const override { return m_ActorParameter.GetElementFlags(); }
    void SetElementFlags(uint32_t flags) override { m_ActorParameter.SetElementFlag(flags); }
    const IContextData* GetLevelContextData() const { return m_ActorParameter.GetLevelData(); }
    const IContextData* GetQualityContextData() const { return m_ActorParameter.GetQualityData(); }
    virtual int CompareTo(int type, const Actor& other) const; // type 1: by z; otherwise by instance id

    uint32_t GetSummonPositionFlags() const { return m_nSummonPositions; }
    void SetSummonPosition(int index, bool bUsed);

    // These return constants; they exist for scripts that call them on every actor.
    uint32_t GetVisibleMask() const { return 0; }
    bool IsInActivePathRange() const { return true; }
    Actor* GetPetRiding() const { return nullptr; }
    bool IsPetRide() const { return false; }
    void UpdateActorObject(FFloat) {}
    void ClearStateProperty() {}

    // ---- Death. SetKilled starts the Dead state and a countdown, which ends in a revival by buff or in Destroy.

    void SetKillAutoDestroy(bool bAuto) { m_bKillAutoDestory = bAuto; }
    // Only while dead. `bAmount` adds to the countdown; otherwise it becomes the whole seconds of `fDelta`.
    void SetDestrotyDelta(FFloat fDelta, bool bAmount);
    bool AwaitsRevival() const; // whether its countdown will end in a revival

    bool IsInvincible() const { return m_fInvincibleDelta > 0 || HasBuffEffect(EBuffEffectBit::Invincible); }
    FFloat GetInvincibleDuration() const { return m_fInvincibleDelta; }
    void SetInvincibleByDuration(FFloat fDuration, bool bAbs); // `bAbs` replaces instead of adding

    // ---- States (ActorStates.cpp). One runs in the main slot, one may run in the override slot, dummies run beside
    // them.

    // Returns whether the state took its slot. It does not when it is a dummy, when it is the current state and the
    // start is not forced, and before the model has loaded: it then waits, and starts in the first frame after. With
    // `bAnimatorTrigger` it takes the slot without being begun.
    bool StartActionState(ActionState* pState, FFloat fDeltaTime = 0, FFloat actionSpeed = 1, bool bForceStart = false,
        bool bAnimatorTrigger = false, bool bClearOnHitActorSet = true, FFloat fAnimationOffset = 0,
        StateParam* param = nullptr);
    // `fSpeed` and `bAnimatorTrigger` are not used here.
    bool StartActionByType(EActionStateType pType, FFloat fDeltaTime = 0, FFloat fSpeed = 1, bool bForceStart = false,
        bool bAnimatorTrigger = false, bool bClearOnHitActorSet = true, FFloat fAnimationOffset = 0);
    bool StartActionByTag(EActionStateType type, int nTag, FFloat fDeltaTime = 0, FFloat fSpeed = 1,
        bool bForceStart = false, StateParam* param = nullptr);
    bool StartActionByName(const std::string& strName, FFloat fDeltaTime = 0, FFloat fSpeed = 1,
        bool bForceStart = false, StateParam* param = nullptr);
    void SwitchActionType(EActionStateType eState) { ForceActionType(eState); }

    // These two restart the states of both slots in the new stance.
    void SwitchStand(const std::string& stand);
    void SwitchDefaultStance();

    void StopAllPlayingActions();
    void StopCurrentActionState();
    void StopCurrentOverrideActionState();

    ActionState* FindActionState(EActionStateType eState, uint32_t tag) const;
    ActionState* GetCurrentActionState() const { return m_Main.state.Get(); } // stays there after it has ended
    ActionState* GetCurrentOverrideActionState() const { return m_Override.state.Get(); }
    ActionState* GetCurrentRuningActionState() const; // the override state first
    EActionStateType GetCurrentActionStateType() const;
    FFloat GetActionStateDuration(EActionStateType type) const;
    void SetActionValue(int nParamID, float fValue);
    void SetActionValue(const std::string& strParamID, float fValue);

    // What the actor returns to when a state ends without a successor.
    EActionStateType GetIdleType() const { return IsKilled() ? EActionStateType::None : m_IdleType; }
    void SetIdleType(EActionStateType type) { m_IdleType = type; }
    // Starts that state as soon as the actor is free for it, unless another one is started before.
    void StartIdleWhenFree() { m_bIdleDue = true; }
    bool IsIdleDue() const { return m_bIdleDue; }

    bool IsStuck() const; // in a hit-stop
    FFloat GetTimeSpeed() const override { return IsFreezed() || IsStuck() ? 0 : 1; }

    // ---- Gates (ActorGates.cpp): what may start now

    bool CanCancleState() const; // by the main state's cancel window alone
    bool CanCancelState(EActionStateType toState, uint32_t tag) const;
    bool CanCancelState(const ActionState* toState) const;
    bool CanDoGroundAction(EActionStateType doActionType = EActionStateType::None, uint32_t tag = 0) const;
    bool CanDoAttackAction(const ActionState* pAttackAction) const;
    bool CanDoAttackAction(bool bPower, bool bIncludeSeqEnd) const;
    static bool CheckCanAttackType(EActionStateType type, bool bPowerSkill);
    bool CanDoSlide(bool bIncludeSelf) const;
    bool CanDoJumpAction() const; // only in the air: it gates the jump's animation, not the take-off
    bool CanDoBuffStateAction() const;
    bool CanDoCrouchAction() const;
    bool CanDoLeftRight() const;
    bool CanDoHitAction() const;
    bool IsAICanDoAttacking() const;

    // What the actor is doing.
    bool IsRuning() const;
    bool IsAttacking() const;
    bool IsOnGroundHit() const;
    bool IsOnAirHit() const;
    bool IsOnHit() const;
    bool IsLyingOnGround() const;
    bool IsLyingAction() const;
    bool IsInvisibleByAction() const;

    // These hold as long as the state is in its slot, running or not.
    bool IsForbidMove() const;
    bool IsForbidJump() const;
    bool IsHardBody() const;
    bool IsFaceFrontBack(FFloat& offsetAngle) const;
    bool CanFaceToTarget() const;

    FFloat GetMinAttackDistance() const;
    FFloat GetMaxAttackDistance() const;
    FFloat GetMaxTargetDistance() const;

    FFloat GetLyingDuration() const;
    void SetLyingDuration(FFloat fDuration); // knocks the actor down for so many seconds on the ground

    // ---- Motion (ActorMotion.cpp). A frame's move is gathered in an offset, and then folded into the position.

    void UpdatePosition(FFloat fTime);
    void UpdateFinalPosition(FFloat fTime = 0);
    void UpdateAir();
    static FFloat APPLY_FRACTION(FFloat speed, FFloat fraction, FFloat time); // friction never reverses the motion

    FVector3 GetPosition() const override;                      // with the agent's logic offset
    FVector3 GetPositionNoAgent(bool bTerrainProjectile) const; // true lifts it out of the ground
    FVector3 GetFinalPosition() const;                          // both
    void SetPosition(const FVector3& vPos) override;            // shown from the next fold on
    void SetFinalPosition(const FVector3& vPos) override;       // at once; ends property motion
    void SetPositionOffset(const FVector3& vPos, bool bAmount); // `bAmount` adds instead of replacing
    void Shift(const FVector3& way); // moves its own position at once, but not out of the playable area
    void SetTransfrom(const FVector3& vPosition, const FVector3& vEulerAngle, const FVector3& vScale) override;
    // The actor copies that transform instead of moving, until it is set to null.
    void SetFollowTo(Transform* pTransform) { m_FollowTo.Set(pTransform); }

    // What begins a motion also ends it. The game, the player or the AI orders a walk: a speed (SetSpeed) or a path
    // (see ActorAgent). It lasts until they order something else, or until the actor stands (its Idle state begins).
    // Actions and blows push the actor. Its walk waits for the end of that, and then goes on: a dash ends with its
    // skill, a slide by friction, a flight by landing. It also waits for a state beside it that forbids moving.

    FVector3 GetSpeed() const override { return m_Speed; } // what moves it now
    void SetSpeed(const FVector3& speed) override;         // its walk; `y` counts at once, as a jump does not wait
    void SetSpeedXZ(const FVector3& vSpeed) override { SetSpeedXZ(vSpeed.x, vSpeed.z); }
    void SetPrefSpeedXZ(const FVector3& vSpeed) { SetSpeedXZ(vSpeed.x, vSpeed.z); }
    void SetSpeedXZ(FFloat x, FFloat z) { Actor::SetSpeed({x, m_Speed.y, z}); }
    void SetSpeedY(FFloat y) { m_Speed.y = y; }
    bool HasSpeedXZ() const;
    bool IsFlying() const; // until it touches the ground
    bool IsWallAhead(const FVector3& step) const;

    void Push(const FVector3& speed, FFloat fFraction = 0); // at once, with this friction
    void EndPush();                                         // lets the walk go on, even during an action
    bool IsPushed() const { return m_bPushed; }             // its walk waits, also for an action that does not move it
    FVector3 GetWalkSpeed() const { return m_Walk; }
    void BeginMotionOf(EActionStateType next); // called when a state begins, before the state's own push

    FFloat GetGravity() const { return m_fGravity; }
    void SetGravity(FFloat gravity) { m_fGravity = gravity; }
    FFloat GetGraphGravity() const; // what ResetMomentum returns to
    void EnableGravity(bool bEnable) { m_bUseGravity = bEnable; }
    FFloat GetFraction() const { return m_fFraction; } // friction, in units per second squared
    void SetFraction(FFloat fraction) { m_fFraction = fraction; }
    void ResetMomentum(bool bProperty); // also ends its walk, unless that waits for a push to end
    void ApplyActionStateProperty(const ActionStatePropertyData& propertyData, AWorldNode* pTrigger);

    bool IsEnableTerrainHit() const { return m_bTerrainHit; }
    void EnableTerrainHit(bool bEnable) { m_bTerrainHit = bEnable; }
    EActorGroundType GetGroundType() const { return m_eGroundType; }
    void SetGroundType(EActorGroundType type) { m_eGroundType = type; }
    void SetMostTop(bool bMostTop) { m_bAirMosttop = bMostTop; } // true: this jump's top is not reported
    void SetAlwaysPushing(bool bPushing) { m_bAlwaysPushing = bPushing; }
    bool IsCollisionFlag(ECollisionFlag flag) const;
    bool IsLastCollisionFlag(ECollisionFlag flag) const;
    void EnableCollisionFlag(ECollisionFlag flag, bool bEnable, bool bClear);

    // The graph's values; the first three include the attributes.
    FFloat GetRunSpeed() const override;
    FFloat GetFastRunSpeed() const override;
    FFloat GetAttackSpeed() const;
    FFloat GetJumpHorizenSpeed() const;
    FFloat GetJumpVerticalSpeed() const;
    FFloat GetFallingSpeed() const;
    FFloat GetMaxJumpHeight() const;
    FFloat GetPhysicRadius() const override;
    virtual FFloat GetPhysicsPushForce() const;
    float GetFootShadowScale() const;

    // ---- Turning. GetDirection follows frame by frame; the "final" values are those at the end of the turn.

    FFloat GetTurnTime() const override;
    void SetDirection(const FVector3& vDir) override { SetDirection(vDir, 0, true); }
    void SetUp(const FVector3& vUp) override { SetUp(vUp, 0, true); }
    // A `turnTime` of 0 means GetTurnTime. Without `replaceTurnTime`, a running turn keeps its timer.
    void SetDirection(const FVector3& vDir, FFloat turnTime, bool replaceTurnTime);
    void SetUp(const FVector3& vUp, FFloat turnTime, bool replaceTurnTime);
    void SetEulerAngle(const FVector3& vEulerAngle) override;
    void TurnBy(const FVector3& eulerAngle); // at once, from its own present rotation
    void SetDirectionImmediately(const FVector3& vDir);
    void SetEulerAngleImmediately(const FVector3& vEulerAngle);

    bool IsTurnning() const { return m_Turn.IsTurning(); }
    FVector3 GetFinalDirection() const { return m_Turn.TargetDirection(); }
    FVector3 GetFinalUp() const { return m_Turn.TargetUp(); }
    FVector3 GetFinalRight() const { return m_Turn.Target() * FVector3::right; }
    FVector3 GetFinalEulerAngle() const { return m_Turn.Target().eulerAngles(); }

    // ---- Slots of the model (ActorSlots.cpp). "Root" is the model itself, "RootTop" the same raised by
    // GetModelHeight.

    FFloat GetModelHeight() const; // half the scaled height: the middle of the body
    Transform* FindBindSlot(std::string_view strSlot) const override;
    Transform* GetEventSlot(std::string_view strSlot, FVector3& offset) const; // `offset` is in world space
    // `bindSlot` holds the ESlotBindBit parts to take from the slot; the others are the actor's own.
    FVector3 PlaceOf(const Transform& bone) const; // also while the model is hidden, and parked elsewhere
    FMatrix4x4 GetEventBindSlot(std::string_view strSlot, int bindSlot);
    // Adds the slot's offset to `vOffset`, and places that along the actor's axes.
    void GetReletivePosition(FVector3& vOffset, FVector3& vPosition, std::string_view strSlot) const;

    // ---- Hits (ActorHits.cpp). The damage pass calls these in the late update, when the bones are posed. Of each
    // running state, only the first current frame of a volume type counts.

    // Adds a record for each candidate that the attack frame touches and has not yet hit on its layer. A frame without
    // `multiple_hit` hits in one pass only. AttackInvert frames hit the actor's own side.
    void CheckOnHitActors(const std::vector<AWorldNode*>& actor_map, HitSet& on_hit_actors_this_frame,
        EVolumeType eAttackVolume, EVolumeType eTargetVolume);
    // False beyond GetMaxAttackDistance, if that is set. `nFrameID` receives the id of the target's frame.
    bool IsActionFrameIntersect(EVolumeType eAttacker, EVolumeType eTarget, Actor* pActor, uint32_t& nFrameID);
    // Plays the hit-stop, the targets' hurt reactions and the hit effects, and completes the records.
    void DoAttackActors(
        EVolumeType eAttackVolume, std::vector<ActorAttackData>& attack_data_array, bool bUseAttackData);

    // ---- Grabs (ActorGrab.cpp). A held actor hangs at its holder's slot and plays the hold state. Its gravity stays 0
    // until its momentum is reset, as the throw event does.

    // Grabs the first free candidate that the GrabAttack frame touches, and starts Grabing. Both passes clear the set.
    void CheckGrabActor(const std::vector<AWorldNode*>& actor_map, HitSet& on_hit_actors_this_frame);
    void CheckOnHitGrabingActor(HitSet& on_hit_actors_this_frame); // once for each layer, without a box test
    void DoGrabActor(Actor* pActor);                               // needs a current GrabAttack frame
    void GrabThrow(); // starts the GrabThrow state, whose event lets go; without that state it lets go at once
    void Ungrab();
    void ReseGrab(); // ends its links in both directions
    bool CanGrabHoldAction() const;

    Actor* GetGrabingActor() const { return m_Grab.held.Get(); }
    Actor* GetGrabByActor() const { return m_Grab.holder.Get(); }
    bool IsGrabing() const { return GetGrabingActor(); }
    bool IsGrabbed() const { return GetGrabByActor(); }

    // ---- Services of the agent (ActorServices.cpp); see ActorAgent

    bool IsRunAlongPath() const override;
    bool IsLocalRunAlongPath() const override;
    bool IsRunAlongPathPlaying() const override;
    FFloat RunAlongPathPoint(const std::vector<RunPoint>& vPoints, FFloat fSpeed, bool bEnsureSucceed,
        bool bUpdateDirection, bool bLocalRun);
    FFloat RunAlongPathPoint(const std::vector<FVector3>& vPoints, FFloat fSpeed, bool bEnsureSucceed,
        bool bUpdateDirection, bool bLocalRun) override;
    FFloat RunAlongPathPoint(const FVector3& srcPos, const FVector3& toPos, FFloat fSpeed, bool bEnsureSucceed,
        bool bUpdateDirection, bool bLocalRun) override;
    void AppendRunAlongPathByTimeStep(const FVector3& point, FFloat fTime, int nInsertIndex) override;
    void StopRunAlongPathPoint() override;
    void PauseRunAlongPathPoint() override;
    void ResumeRunAlongPathPoint() override;

    // The targets of the skill or buff that a state runs for; without one, the agent's own.
    LockTargets* GetLockTargets();
    bool HasTargets();
    void AddLockTarget(AWorldNode* pNode, bool bClear);
    void ClearLockTargets();
    bool IsLockHitRound() const { return m_isLockHitRound; } // false: homing shots skip the targets behind the actor
    void SetLockHitRound(bool bRound) { m_isLockHitRound = bRound; }

    BufferState* BeginBuffer(uint32_t dwBufferID, uint32_t dwLevel, AWorldNode* trigger, const IBuffParam* param);
    bool EndBuffer(uint32_t dwBufferID, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer);
    bool StopBuffers(EBuffType buffType, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer);
    bool StopBufferByGroup(int buffGroup, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer);
    bool StopEffectsBuffers(uint32_t effectBits, int count, bool bTriggerEvent, uint32_t dispelLevel, int removeLayer);
    bool TranslateBuffer(uint32_t dwBufferId, Actor* pTarget);
    bool OnActiveBuffCondition(EBuffActiveType activeType, const UserData& useData);
    bool OnActiveBuffCondition(BufferState* pBuffer, EBuffActiveType activeType, const UserData& useData);
    BufferState* GetBuffer(uint32_t dwBufferID) const;
    bool HasBuffer(EBuffType buffType) const;
    bool HasBuffGroupType(uint32_t groupType) const;
    bool HasBuffEffect(EBuffEffectBit buffEffect) const override;
    virtual bool IsImprisonHolding() const;

    void OnBeginAttacked(ActionState* pState, Skill* skill);
    virtual void OnAttacked(Actor* pTarget, EDamageType damageType, int finalValue);
    virtual void OnHited(Actor* pAttacker, EDamageType damageType, int finalValue);
    void OnLogicCall(IUserData* takeData) override;
    void SetRenderLayer(int layer) override;

protected:
    void Construction() override;
    void InnerCreated() override;
    void InnerUpdate(FFloat fTime) override;
    void OnInnerSpawnObject() override;
    void OnInnerLoseObject(AInstanceAble& able) override;
    void OnFreezed(bool bFreeze) override;
    void OnFlagDirty(EWorldNodeFlag flag, bool bUsed) override;
    void OnAttackGroupDirty() override;
    void OnDestroy() override;

    void PlaceAt(const FVector3& position); // like SetPosition, but also under physics control; drops the offset

private:
    struct StateSlot {
        Ref<ActionState> state;
        Epoch change; // detects a change that a callback makes during a start

        void Set(Ref<ActionState> newState) {
            state = std::move(newState);
            change.Next();
        }
    };

    // Actor.cpp
    void ResetLogic();
    void ResetFlight();
    void HoldAgent(ActorAgent* agent);
    void ReleaseAgent();
    void ReleaseGraph();
    bool IsAIWanted() const;
    void Die();
    void Revive();
    void UpdateKillCountdown(FFloat fTime);
    bool CanReviveByBuff() const;
    void ReviveByBuff();

    // ActorStates.cpp
    bool ForceActionType(EActionStateType type) { return StartActionByType(type, 0, 1, true); }
    void StartDummyState(ActionState& state, bool bClearOnHitActorSet, StateParam* param);
    FFloat StartSpeed(const ActionState& state, FFloat actionSpeed) const;
    void RestartInStance();
    void StartPendingState();
    void UpdateStates(FFloat step, FFloat frame);
    void ForgetStates();

    // ActorGates.cpp
    EActionStateType MainType() const;
    bool IsMainRunning() const;
    bool IsAnyCore(bool ActionStateCore::*flag) const;
    template<auto OfSkill, auto OfBook, auto OfGraph> FFloat GetSkillDistance() const;

    // ActorMotion.cpp
    bool IsCarried() const;
    bool IsPushOver() const;
    void MoveFreely(FFloat fTime, const FVector3& lastSpeed);
    FVector3 AvoidOthers(const FVector3& lastSpeed);
    void StopAtWall(FFloat fTime);
    void MoveByController();
    void CopyTransform(const Transform& followed);
    void KeepInZones();
    FFloat GroundReach() const;
    void FollowTerrain();
    void WriteTransform();
    FVector3 GetLogicOffset() const;
    FFloat AddQuickness(FFloat base, EBuffAttrType speedAttr, int32_t coefficient) const;

    // ActorHits.cpp
    const BoundFrame* GetRunningFrame(EVolumeType type) const;
    bool CanTouch(const Actor& target, bool isOwnSide) const;
    HitFrameActor MakeHit(const BoundFrame& frame, Actor& target, uint32_t hitFrameID) const;

    // ActorGrab.cpp
    ActionState* FindSingleState(EActionStateType type) const;
    void UpdateHeld(FFloat fTime);
    void EndHold();
    FVector3 GetGripOffset() const;

    // ActorServices.cpp
    StateParam* TargetOwner() const;

    // Queries read the position and the state of every actor, so these are stored together.
    ActorAgent* m_pActorAgent = nullptr;
    bool m_bInnerPosition = false;         // the agent's class overrides GetInnerPosition; others are not asked
    FVector3 m_Position, m_PositionOffset; // of the feet
    StateSlot m_Main, m_Override;

    ActionStateGraph* m_pActionStateGraph = nullptr;
    FVector3 m_Speed, m_Walk; // what moves it, and the horizontal speed that was ordered; see SetSpeed
    bool m_bPushed = false;

    FFloat m_fGravity = CommonUtility::GTRAVITY_VALUE, m_fFraction;
    bool m_bUseGravity = true, m_bTerrainHit = true, m_bAlwaysPushing = false;
    EActorGroundType m_eGroundType = EActorGroundType::Ground;
    bool m_bAirMosttop = false; // the top of this jump has been reported
    FFloat m_AirMosttop;        // the greatest height of this jump so far
    FVector3 m_FoldedPosition;  // where the last fold left it
    ActorTurn m_Turn;
    FollowedTransform m_FollowTo;
    GrabLink m_Grab;

    std::vector<Ref<ActionState>> m_vPlayingDummyActions;
    Ref<ActionState> m_PreStandState; // waits for the model
    HeldStateParam m_PreStandParam;
    EActionStateType m_IdleType = EActionStateType::Idle;
    bool m_bIdleDue = false;

    bool m_isLockHitRound = true, m_bKillAutoDestory = true;
    bool m_bHiddenByAction = false; // as of the last active frame
    uint32_t m_nSummonPositions = 0;
    FFloat m_fInvincibleDelta, m_fKillDestoryDelta; // seconds left

    ActorParameter m_ActorParameter{this};
    PropertyEffecter m_PropertyEffecter;
};

}
