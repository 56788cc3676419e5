#pragma once

#include "actionstate/StateParam.h"
#include "core/FVector.h"
#include "engine/base/OrderedMap.h"
#include "framework/module/AModule.h"
#include "framework/module/BattleCallbacks.h"
#include "skill/LockParam.h"

namespace morvane {

// The sample's side of projectiles. It plays their effects and sounds, and finds the next target of
// a bounce chain. As a module, it is registered with the projectile manager by the framework.
class Projectiles : public AModule, public ProjectileManagerCB {
    TYPE(Projectiles, AModule)
public:
    void Awake() override {}
    void OnDestroy() override {}

    void OnLaunchProjectile(AProjectile* pProjectile) override;
    void OnProjectileHit(AProjectile* pProjectile, const ActorAttackData& hit, bool bHitScene, bool bExplode) override;
    void OnStopProjectile(AProjectile*) override {}
    void OnDelayStopProjectile(AProjectile*) override {}
    void OnProjectileUpdate(AProjectile*) override {}

private:
    void ShowEffect(const std::string& file, const FVector3& position);
    void Bounce(AProjectile& shot, AWorldNode& hitNode);
    AWorldNode* FindNextTarget(AProjectile& shot, const AWorldNode& hitNode);

    // The lists of FindNextTarget, kept for their capacity.
    std::vector<LockParam> m_vConditions;
    OrderedSet<int> m_vIgnored;
    LockTargets m_vFound;
};

}
