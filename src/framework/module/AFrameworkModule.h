#pragma once

#include "framework/module/AFramework.h"

namespace morvane {

class ABattleWorld;
class ADataManager;
class ASceneMgr;
class ATerrainManager;
class BodyPartParameter;
class CurveFactory;
class GlobalBuff;
class GlobalSkillInfomation;
class IBaseCameraController;
class LineLinkManager;
class LockSearcher;
class ObjScaleController;
struct IBodyPart;
struct IBuffParam;
struct IContextData;
enum class EAttrType : uint8_t;
enum class ELockHitCondition;
enum class ELockHitType;

// A framework that runs battles. It holds the battle modules and the player's state, and receives the battle's
// callbacks.
class AFrameworkModule : public AFramework,
                         public ProjectileManagerCB,
                         public IDropItemManagerCB,
                         public ISkillCallback,
                         public IGlobalBuffCallback,
                         public IElementCallback {
    TYPE(AFrameworkModule, AFramework)
public:
    static constexpr int NoRode = 255;

    AFrameworkModule();
    ~AFrameworkModule() override;

    bool bEditorMode = false;

    IBaseCameraController* cameraController() const { return m_pCameraController.Get(); }
    ABattleWorld* battleWorld() const { return m_pBattleWorld.Get(); }
    ASceneMgr* sceneMgr() const { return m_SceneMgr.Get(); }
    LockSearcher* lockSearcher() const { return m_pLockSearcher.get(); }
    ATerrainManager* terrainManager() const { return m_pTerrainManager.Get(); }
    virtual ADataManager* dataMgr() const { return m_pDataMgr.Get(); }
    virtual GlobalBuff* globalBuff() const { return m_pGlobalBuff.Get(); }
    virtual GlobalSkillInfomation* globalSkillSystem() const { return m_pGlobalSkillInfomation.Get(); }
    virtual ObjScaleController* objScaler() const { return m_pObjScaler.Get(); }
    virtual CurveFactory* curveFactory() const { return m_pCurveFactory.Get(); }
    virtual LineLinkManager* lineLink() const { return m_pLineLink.Get(); }

    void SkillLock(bool bLock) { m_nSkillLock.Lock(bLock); }
    bool IsSkillLock() const { return m_nSkillLock.IsLocked(); }
    int SkillLockCount() const { return m_nSkillLock.count; }
    void SkillLockCount(int value) { m_nSkillLock.count = value; }
    Transform* GetCameraControllerTransform() override;
    void ClearLock() override;

    // Both count logic steps, so that regeneration and other timed rules stand still in a pause.
    int64_t GetRunTime() const override { return (m_fTime * 1000).ToLong(); }
    int64_t GetRunUnScaleTime() const override { return (m_fUnscaledTime * 1000).ToLong(); }
    int64_t GetTimerTime(bool bTimeScale) const override;

    void ResetRuntime(uint32_t nResetFlags) override;

    // With `bAutoClear` the events run in a context of their own, at the player's position; without, in the one that
    // stands. Only the list form rolls each event's trigger rate.
    using AFramework::OnTriggerEvent;
    void OnTriggerEvent(BaseEventParameter* pEvent, IUserData* pBinderData, bool bAutoClear) override;
    void OnTriggerEvent(
        const std::vector<BaseEventParameter*>& vEvent, IUserData* pBinderData, bool bAutoClear) override;

    // ---- The player

    virtual void SyncPlayerPosition(Vector3 pos) { m_PlayerPosition = pos; }
    virtual void SetPlayerPosition(const FVector3& pos, Actor* pActor); // a move picks up drops for `pActor`
    const FVector3& GetPlayerPosition() const { return m_PlayerPosition; }
    void SetPlayerDirection(const FVector3& direction) { m_PlayerDirection = direction; }
    const FVector3& GetPlayerDirection() const { return m_PlayerDirection; }
    void SetCurrentRunSpeed(const FVector3& speed) { m_vCurrentRunSpeed = speed; }
    const FVector3& GetCurrentRunSpeed() const { return m_vCurrentRunSpeed; }

    // Lanes. A game that has lanes overrides the virtual functions to say where they are.
    void SetCurrentRode(int rode);
    int GetCurrentRode() const { return m_nCurrentRode; }
    virtual int CalcInRode(const FVector3& /*pos*/) { return NoRode; }
    virtual int CalcInRode(AWorldNode* /*pNode*/, const FVector3& /*offset*/) { return NoRode; }
    virtual bool RodeToPosX(int rode, FFloat& posX);

    // Sets the current server time, in seconds.
    virtual void SynchronousTime(int64_t lTime);

    // ---- Callbacks from the battle

    virtual void OnFreezeLogic() {}
    virtual void UpdateActorAttr(Actor* /*pActor*/) {}
    virtual void ResetActorRuntimeAttr(Actor* /*pActor*/) {}
    // Returns a filled record from BodyPartParameter::Malloc, which the actor then owns, or null for an ordinary part.
    virtual BodyPartParameter* OnCreateBodyPart(Actor* /*pActor*/, IBodyPart* /*part*/) { return nullptr; }
    virtual void OnBodyPartState(Actor* pActor, BodyPartParameter* part);
    // A change of HP (MaxHp), SP (MaxSp) or Posture, with the amount that was asked for. For ShieldAttr, `fValue` is
    // the total shield before the change.
    virtual void OnActorAttrChange(
        Actor* pActor, EAttrType type, int fValue, int fOriginal, bool bPlus, const UserData& externVarial);
    virtual void OnActorPopText(AWorldNode* /*pNode*/, uint32_t /*nCode*/, const UserData& /*param*/) {}
    virtual void OnChangeElementFlag(AWorldNode* /*pNode*/, uint32_t /*nFlags*/) {}

    // Returns whether a lock-on search may select `pTarget`, which is within its range.
    virtual bool OnLockHitTargetCondition(AWorldNode* /*pTrigger*/, AWorldNode* /*pTarget*/, ELockHitType,
        ELockHitCondition, Vector3Int /*conditionParam*/) {
        return true;
    }

    // Returns a new, filled buff from BuffUtil::NewBufferState, or null for none. If the actor has that buff already
    // and it has not ended, returns `pBuffer`, refreshed as the game likes.
    virtual BufferState* OnCreateBuffer(Actor* pActor, AWorldNode* trigger, BufferState* pBuffer, uint32_t dwBufferID,
        uint32_t nLevel, const IContextData* data, const IBuffParam* param) = 0;
    virtual bool OnCheckAddBuff(Actor* pActor, int buff);
    virtual void OnBeginBuff(Actor* pActor, BufferState* buff);
    virtual void OnEndBuff(Actor* pActor, BufferState* buff);

    // Passed on to the agents of the buff's attack group.
    void OnGlobalBuffBegin(GlobalBufferState* buff, BufferState* buffState) final;
    void OnGlobalBuffTick(GlobalBufferState* buff, BufferState* buffState) final;
    void OnGlobalBuffEnd(GlobalBufferState* buff, BufferState* buffState) final;

    // Both destroy the node.
    void OnStopProjectile(AProjectile* pProjectile) override;
    void OnDelayStopProjectile(AProjectile* pProjectile) override;

    void OnCreateDropItem(DropItem*) override {}
    void OnReadyToPick(DropItem*) override {}
    void OnPickedDrop(DropItem*) override {}
    void OnSkillActionState(Actor*, Skill*, ActionState*, bool) override {}
    void OnSkillInterruptState(Actor*, Skill*, ActionState*, bool) override {}
    void OnSkillTaking(Actor*, ActionState*, bool) {}
    void OnSkillAddAndRemove(Actor*, Skill*, bool) final {}

protected:
    bool OnInitResource(IFrameworkCore* plusSetting) override; // loads the action graphs
    bool OnAwake(IFrameworkCore* plusSetting) override;
    void OnStart(IFrameworkCore* plusSetting) override;
    void OnDestroy() override;
    void AdvanceClocks() override;
    void OnInnerRegisterFunction(IUserData* pointer, int hashCode) override;
    void OnInnerUnRegisterFunction(IUserData* pointer, int hashCode) override;

    Ref<ADataManager> m_pDataMgr;
    Ref<IBaseCameraController> m_pCameraController;
    Ref<ABattleWorld> m_pBattleWorld;
    Ref<GlobalBuff> m_pGlobalBuff;
    Ref<GlobalSkillInfomation> m_pGlobalSkillInfomation;
    Ref<LineLinkManager> m_pLineLink;
    Ref<CurveFactory> m_pCurveFactory;
    Ref<ObjScaleController> m_pObjScaler;
    Ref<ASceneMgr> m_SceneMgr;
    Ref<ATerrainManager> m_pTerrainManager;
    std::unique_ptr<LockSearcher> m_pLockSearcher;

    FFloat m_fTime = 1, m_fUnscaledTime = 1; // seconds; timed rules take a time of 0 for "not started"
    CountLock m_nSkillLock;
    int m_nCurrentRode = NoRode;
    FVector3 m_vCurrentRunSpeed, m_PlayerPosition, m_PlayerDirection = FVector3::forward;

private:
    template<class Fire> void FireEvents(IUserData* pBinderData, bool bAutoClear, Fire fire);

    Listeners<IBuffCallback> m_vBuffCallbacks;
};

}
