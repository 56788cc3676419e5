/*
 * Adds the world and the projectile manager to the base framework as modules, and hands the
 * listeners that the base registers on to them and to the drop manager, if there is one.
 */
#include "framework/module/AFramework.h"

#include "battle/rules/level/ADropItemManager.h"
#include "skill/projectile/ProjectileManager.h"
#include "world/World.h"

namespace morvane {

REGISTER(AFramework)

std::unique_ptr<BaseShareFrameParams> AFramework::CreateShareParam() {
    // shareParams() casts without a check, so an override must still create a ShareFrameParams or
    // a class derived from it.
    return std::unique_ptr<BaseShareFrameParams>(Create<ShareFrameParams>());
}

bool AFramework::OnAwake(IFrameworkCore*) {
    m_pWorld = RegisterModule<World>();
    m_pWorld->RegisterCallback(this);
    m_pProjectileManager = RegisterModule<ProjectileManager>();
    return true;
}

void AFramework::OnDestroy() {
    End(m_pProjectileManager);
    m_pProjectileManager = nullptr;

    End(m_pDropManager);
    m_pDropManager = nullptr;

    End(m_pWorld);
    m_pWorld = nullptr;
}

// Also runs while OnAwake registers the modules themselves: the world arrives here before m_pWorld
// is set, so each of the three can still be null.
void AFramework::OnInnerRegisterFunction(IUserData* pointer, int) {
    if (m_pProjectileManager) m_pProjectileManager->RegisterCallBack(As<ProjectileManagerCB>(pointer));
    if (m_pDropManager) m_pDropManager->Register(As<IDropItemManagerCB>(pointer));
    if (world()) world()->RegisterCallback(As<IWorldNodeCallback>(pointer));
}

void AFramework::OnInnerUnRegisterFunction(IUserData* pointer, int) {
    if (m_pProjectileManager) m_pProjectileManager->UnregisterCallBack(As<ProjectileManagerCB>(pointer));
    if (m_pDropManager) m_pDropManager->UnRegister(As<IDropItemManagerCB>(pointer));
    if (world()) world()->UnRegisterCallback(As<IWorldNodeCallback>(pointer));
}

int64_t AFramework::OnAddStaticObstacle(Vector3 position, const std::vector<Vector3>& vVertics) {
    return world() ? world()->AddStaticObstacle(position, vVertics) : 0;
}

void AFramework::OnRemoveStaticObstacle(int64_t key) {
    if (world()) world()->RemoveStaticObstacle(key);
}

}
