#include "framework/module/AFrameworkModule.h"

#include "actionstate/ActionStateManager.h"
#include "framework/data/ADataManager.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/instance/ASceneMgr.h"
#include "framework/instance/CurveFactory.h"
#include "framework/module/IBaseCameraController.h"
#include "framework/module/TimeHelper.h"
#include "framework/module/TimerManager.h"
#include "world/terrain/ATerrainManager.h"

namespace morvane {

REGISTER(AFrameworkModule)

Transform* AFrameworkModule::GetCameraControllerTransform() {
    return m_pCameraController ? m_pCameraController->GetTransform() : nullptr;
}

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

bool AFrameworkModule::OnInitResource(IFrameworkCore*) {
    ActionStateManager::getInstance().Init(this);
    return true;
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

template<class Module> static void DestroyModule(Ref<Module>& module) {
    if (module) module->Destroy();
    module = nullptr;
}

// The file system and terrain manager references are kept for scene objects that are destroyed later.
void AFrameworkModule::OnDestroy() {
    m_vBuffCallbacks.Clear();
    if (m_pTerrainManager) m_pTerrainManager->Destroy();
    DestroyModule(m_pCurveFactory);
    if (m_pFileSystem) m_pFileSystem->Destroy();
    m_pCameraController = nullptr;
    DestroyModule(m_SceneMgr);
    DestroyModule(m_pDataMgr);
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

void AFrameworkModule::OnInnerRegisterFunction(IUserData* pointer, int hashCode) {
    if (auto* callback = As<IBuffCallback>(pointer)) m_vBuffCallbacks.Add(callback);
    AFramework::OnInnerRegisterFunction(pointer, hashCode);
}

void AFrameworkModule::OnInnerUnRegisterFunction(IUserData* pointer, int hashCode) {
    m_vBuffCallbacks.Remove(As<IBuffCallback>(pointer));
    AFramework::OnInnerUnRegisterFunction(pointer, hashCode);
}

}
