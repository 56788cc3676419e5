/*
 * Connects the battle modules to one another, passes the battle's callbacks on, and keeps the
 * player's state. OnAwake builds on what the base class has set up, and OnDestroy ends the modules
 * before the base class does its own teardown. Buff callbacks go to the objects in
 * m_vBuffCallbacks, which the two OnInner functions fill and empty as objects register; global
 * buff callbacks go to the agents of one attack group instead. Both forms of OnTriggerEvent share
 * the context handling in FireEvents.
 */
#include "framework/module/AFrameworkModule.h"

#include "actionevent/effects/LineLinkManager.h"
#include "actionevent/effects/ObjScaleController.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "actionstate/ActionStateManager.h"
#include "actor/Actor.h"
#include "actor/ActorWalk.h"
#include "actor/agent/ActorAgent.h"
#include "actor/attributes/BodyPartParameter.h"
#include "actor/ConfigUtil.h"
#include "battle/rules/level/ADropItemManager.h"
#include "engine/base/Assign.h"
#include "framework/data/ADataManager.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/instance/ASceneMgr.h"
#include "framework/instance/CurveFactory.h"
#include "framework/module/ABattleWorld.h"
#include "framework/module/IBaseCameraController.h"
#include "framework/module/TimeHelper.h"
#include "framework/module/TimerManager.h"
#include "skill/buff/GlobalBuff.h"
#include "skill/GlobalSkillInfomation.h"
#include "skill/LockSearcher.h"
#include "skill/projectile/ProjectileManager.h"
#include "world/terrain/ATerrainManager.h"

namespace morvane {

REGISTER(AFrameworkModule)

AFrameworkModule::AFrameworkModule() : m_pLockSearcher(std::make_unique<LockSearcher>()) {}
// Defined here, where LockSearcher is a complete type: the header only declares it, and unique_ptr
// needs the full type to delete it.
AFrameworkModule::~AFrameworkModule() = default;

Transform* AFrameworkModule::GetCameraControllerTransform() {
    return m_pCameraController ? m_pCameraController->GetTransform() : nullptr;
}

void AFrameworkModule::ClearLock() {
    AFramework::ClearLock();
    // Replaces the whole count, so locks taken by several callers are dropped together, without
    // matching SkillLock(false) calls.
    m_nSkillLock = {};
}

// The caller's flags are ignored: the base class gets ~0u, which has all 32 bits set. The two
// clocks and the current rode are not reset here.
void AFrameworkModule::ResetRuntime(uint32_t) {
    ClearLock();
    m_PlayerPosition = m_vCurrentRunSpeed = {};
    m_PlayerDirection = FVector3::forward;
    AFramework::ResetRuntime(~0u);
}

bool AFrameworkModule::OnInitResource(IFrameworkCore*) {
    std::ignore = ActionStateManager::getInstance().Init(this); // a game may have no action graphs
    return true;
}

bool AFrameworkModule::OnAwake(IFrameworkCore* plusSetting) {
    // The lines below use the projectile manager and the world without a null test, so the base
    // class has to succeed first.
    if (!AFramework::OnAwake(plusSetting)) return false;

    m_pProjectileManager->Init(true, this);
    m_pProjectileManager->RegisterCallBack(this);

    // A derived framework may have registered its own classes for these two.
    if (!m_pGlobalBuff) m_pGlobalBuff = RegisterModule<GlobalBuff>();
    m_pGlobalBuff->RegisterCallback(this);
    m_pWorld->RegisterCallback(m_pGlobalBuff.Get());
    if (!m_pGlobalSkillInfomation) m_pGlobalSkillInfomation = RegisterModule<GlobalSkillInfomation>();

    m_pObjScaler = RegisterModule<ObjScaleController>();
    m_pCurveFactory = RegisterModule<CurveFactory>();
    m_pLineLink = RegisterModule<LineLinkManager>();
    return true;
}

void AFrameworkModule::OnStart(IFrameworkCore*) {
    // The timer starts on the client's clock; SynchronousTime can hand it the server's time later.
    timerManager()->GameStart(TimeHelper::ClientNow());
    ClearLock();
    ConfigUtil::Init();
}

// The file system and terrain manager references are kept for scene objects that are destroyed later.
void AFrameworkModule::OnDestroy() {
    // End gets the module while the reference still points to it. The null afterwards makes the
    // accessors return null, lets late attribute and rode changes skip m_pGlobalBuff, and makes
    // another OnAwake register a new one.
    auto drop = [](auto& module) {
        End(module);
        module = nullptr;
    };
    End(m_pEventTrigger);
    drop(m_pGlobalBuff);
    drop(m_pGlobalSkillInfomation);
    m_vBuffCallbacks.Clear();
    End(m_pTerrainManager);
    drop(m_pObjScaler);
    drop(m_pCurveFactory);
    drop(m_pLineLink);
    End(m_pFileSystem);
    // Only lets go of the reference; the camera controller is not ended here.
    m_pCameraController = nullptr;
    drop(m_SceneMgr);
    drop(m_pDataMgr);
    ClearLock();
    AFramework::OnDestroy();
}

// Adds one logic step to each clock. A step of 0.5 takes m_fTime from its initial 1 to 1.5, so
// GetRunTime goes from 1000 to 1500.
void AFrameworkModule::AdvanceClocks() {
    m_fTime += GetFixedFrame(this, true);
    m_fUnscaledTime += GetFixedFrame(this, false);
}

int64_t AFrameworkModule::GetTimerTime(bool bTimeScale) const {
    // The qualified names bypass this class's overrides, so timers read the base class's clocks
    // and not the step counts in m_fTime and m_fUnscaledTime.
    return bTimeScale ? AFrameworkBase::GetRunTime() : AFrameworkBase::GetRunUnScaleTime();
}

template<class Fire> void AFrameworkModule::FireEvents(IUserData* pBinderData, bool bAutoClear, Fire fire) {
    AEventSystemTrigger* trigger = eventSystem();
    if (!trigger) return;
    // On this path pBinderData is not used, and the context that stands keeps its user data and
    // positions.
    if (!bAutoClear) return fire(*trigger);

    trigger->Begin();
    // The user data and positions must be set after Begin, so that they land in the new context,
    // and before the events fire.
    trigger->ATuserData(pBinderData);
    trigger->TriggerEventPos = trigger->TriggerEventRealPos = m_PlayerPosition;
    fire(*trigger);
    trigger->End();
}

void AFrameworkModule::OnTriggerEvent(BaseEventParameter* pEvent, IUserData* pBinderData, bool bAutoClear) {
    FireEvents(pBinderData, bAutoClear, [&](AEventSystemTrigger& trigger) { trigger.OnTriggerEvent(pEvent); });
}

void AFrameworkModule::OnTriggerEvent(
    const std::vector<BaseEventParameter*>& vEvent, IUserData* pBinderData, bool bAutoClear) {
    FireEvents(pBinderData, bAutoClear, [&](AEventSystemTrigger& trigger) {
        // The index and the size test on each turn keep the loop valid if an event changes the
        // list while it runs. Null entries are skipped without a roll, and an event that fails its
        // roll does not stop the ones after it.
        for (size_t i = 0; i < vEvent.size(); ++i)
            if (vEvent[i] && CheckerRandom(vEvent[i]->triggerRate)) trigger.OnTriggerEvent(vEvent[i]);
    });
}

void AFrameworkModule::SetPlayerPosition(const FVector3& pos, Actor* pActor) {
    if (!Assign(m_PlayerPosition, pos)) return;
    // Reached only if Assign returns true. SyncPlayerPosition, by contrast, stores a position
    // without telling the drop manager.
    if (m_pDropManager) m_pDropManager->UpdatePlayerPosition(static_cast<Vector3>(pos), pActor);
}

void AFrameworkModule::SetCurrentRode(int rode) {
    // The buff module is told before the field changes. On a move from 1 to 2, OnChangeRode gets 2
    // while GetCurrentRode still returns 1. Setting the same value again tells nobody.
    if (rode != m_nCurrentRode && m_pGlobalBuff) m_pGlobalBuff->OnChangeRode(rode);
    m_nCurrentRode = rode;
}

bool AFrameworkModule::RodeToPosX(int, FFloat& posX) {
    // Set despite the false result, so that a caller who ignores the result reads 0 and not an
    // unset value.
    posX = 0;
    return false;
}

void AFrameworkModule::SynchronousTime(int64_t lTime) {
    if (timerManager()) timerManager()->SynchronousTime(lTime, GetTimerTime(true));
}

void AFrameworkModule::OnBodyPartState(Actor* pActor, BodyPartParameter* part) {
    ActionStateGraph* graph = pActor ? pActor->GetActionStateGraph() : nullptr;
    if (graph && part && part->IsBroken()) graph->BorenBodyByID(part->body_id);
}

void AFrameworkModule::OnActorAttrChange(
    Actor* pActor, EAttrType type, int fValue, int fOriginal, bool bPlus, const UserData& externVarial) {
    // The buff module hears of the change before the battle world, and as floats, which hold whole
    // numbers exactly up to 16777216. The battle world gets the integers unchanged.
    if (m_pGlobalBuff)
        m_pGlobalBuff->OnActorAttrChange(
            pActor, type, static_cast<float>(fValue), static_cast<float>(fOriginal), bPlus, externVarial);
    if (m_pBattleWorld) m_pBattleWorld->OnActorAttrChange(pActor, type, fValue, fOriginal, bPlus, externVarial);
}

void AFrameworkModule::OnStopProjectile(AProjectile* pProjectile) {
    if (pProjectile) pProjectile->Destroy();
}

void AFrameworkModule::OnDelayStopProjectile(AProjectile* pProjectile) {
    if (pProjectile) pProjectile->Destroy();
}

bool AFrameworkModule::OnCheckAddBuff(Actor* pActor, int buff) {
    bool isAllowed = true;
    m_vBuffCallbacks.Each(
        [&](IBuffCallback& callback) { isAllowed = isAllowed && callback.OnCheckAddBuff(pActor, buff); });
    return isAllowed;
}

void AFrameworkModule::OnBeginBuff(Actor* pActor, BufferState* buff) {
    m_vBuffCallbacks.Call(&IBuffCallback::OnBeginBuff, pActor, buff);
}

void AFrameworkModule::OnEndBuff(Actor* pActor, BufferState* buff) {
    m_vBuffCallbacks.Call(&IBuffCallback::OnEndBuff, pActor, buff);
}

// The three global buff callbacks differ only in the agent method, so it comes in as a member
// pointer. A call through it still reaches an override if the method is virtual.
static void NotifyAgentsOfGroup(const World* world, void (ActorAgent::*method)(GlobalBufferState*, BufferState*),
    GlobalBufferState* buff, BufferState* buffState) {
    if (!buff) return;

    const uint8_t attackGroup = buff->attackGroup; // an agent's events may remove the buff, which resets it
    ForEachActor(world, [&](Actor& actor) {
        if (actor.GetAttackGroup() == attackGroup && actor.GetActorAgent())
            (actor.GetActorAgent()->*method)(buff, buffState);
    });
}

void AFrameworkModule::OnGlobalBuffBegin(GlobalBufferState* buff, BufferState* buffState) {
    NotifyAgentsOfGroup(world(), &ActorAgent::OnGlobalBuffBegin, buff, buffState);
}

void AFrameworkModule::OnGlobalBuffTick(GlobalBufferState* buff, BufferState* buffState) {
    NotifyAgentsOfGroup(world(), &ActorAgent::OnGlobalBuffTick, buff, buffState);
}

void AFrameworkModule::OnGlobalBuffEnd(GlobalBufferState* buff, BufferState* buffState) {
    NotifyAgentsOfGroup(world(), &ActorAgent::OnGlobalBuffEnd, buff, buffState);
}

void AFrameworkModule::OnInnerRegisterFunction(IUserData* pointer, int hashCode) {
    // Registering with the framework is enough to receive buff callbacks. Objects of other kinds
    // skip the list, but the base class still sees them.
    if (auto* callback = As<IBuffCallback>(pointer)) m_vBuffCallbacks.Add(callback);
    AFramework::OnInnerRegisterFunction(pointer, hashCode);
}

void AFrameworkModule::OnInnerUnRegisterFunction(IUserData* pointer, int hashCode) {
    m_vBuffCallbacks.Remove(As<IBuffCallback>(pointer));
    AFramework::OnInnerUnRegisterFunction(pointer, hashCode);
}

}
