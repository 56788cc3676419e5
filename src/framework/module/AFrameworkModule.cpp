#include "framework/module/AFrameworkModule.h"

#include "framework/instance/ASceneMgr.h"
#include "framework/instance/CurveFactory.h"
#include "framework/module/TimeHelper.h"
#include "framework/module/TimerManager.h"

namespace morvane {

REGISTER(AFrameworkModule)

void AFrameworkModule::ClearLock() {
    AFramework::ClearLock();
    m_nSkillLock = {};
}

void AFrameworkModule::ResetRuntime(uint32_t) {
    ClearLock();
    m_PlayerPosition = m_vCurrentRunSpeed = {};
    m_PlayerDirection = FVector3::forward;
    AFramework::ResetRuntime(~0u);
}

bool AFrameworkModule::OnAwake(IFrameworkCore* plusSetting) {
    if (!AFramework::OnAwake(plusSetting)) return false;
    m_pCurveFactory = RegisterModule<CurveFactory>();
    return true;
}

void AFrameworkModule::OnStart(IFrameworkCore*) {
    timerManager()->GameStart(TimeHelper::ClientNow());
    ClearLock();
}

void AFrameworkModule::OnDestroy() {
    m_vBuffCallbacks.Clear();
    if (m_pCurveFactory) m_pCurveFactory->Destroy();
    if (m_SceneMgr) m_SceneMgr->Destroy();
    m_pCurveFactory = nullptr;
    m_SceneMgr = nullptr;
    ClearLock();
    AFramework::OnDestroy();
}

bool AFrameworkModule::RodeToPosX(int, FFloat& posX) {
    posX = 0;
    return false;
}

void AFrameworkModule::SynchronousTime(int64_t lTime) {
    if (timerManager()) timerManager()->SynchronousTime(lTime, GetRunTime());
}

bool AFrameworkModule::OnCheckAddBuff(Actor* pActor, int buff) {
    bool isWelcome = true;
    m_vBuffCallbacks.Each(
        [&](IBuffCallback& callback) { isWelcome = isWelcome && callback.OnCheckAddBuff(pActor, buff); });
    return isWelcome;
}
void AFrameworkModule::OnBeginBuff(Actor* pActor, BufferState* buff) {
    m_vBuffCallbacks.Call(&IBuffCallback::OnBeginBuff, pActor, buff);
}
void AFrameworkModule::OnEndBuff(Actor* pActor, BufferState* buff) {
    m_vBuffCallbacks.Call(&IBuffCallback::OnEndBuff, pActor, buff);
}

void AFrameworkModule::OnInnerRegisterFunction(IUserData* pointer, int hashCode) {
    if (auto* callback = As<IBuffCallback>(pointer)) m_vBuffCallbacks.Add(callback);
    AFramework::OnInnerRegisterFunction(pointer, hashCode);
}
void AFrameworkModule::OnInnerUnRegisterFunction(IUserData* pointer, int hashCode) {
    m_vBuffCallbacks.Remove(As<IBuffCallback>(pointer));
    AFramework::OnInnerUnRegisterFunction(pointer, hashCode);
}

}
