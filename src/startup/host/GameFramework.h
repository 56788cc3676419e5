#pragma once

#include "framework/instance/ASceneMgr.h"
#include "framework/module/AFrameworkModule.h"

namespace morvane {

class ALocalizationManager;

// Base of the game's own framework, which the scripts register and name the main one. It brings the content; what else
// the game is made of, its scripts add.
class GameFramework : public AFrameworkModule, public ISceneCallback {
    TYPE(GameFramework, AFrameworkModule)
public:
    ALocalizationManager* localizationMgr() const { return m_pLocalizationMgr.Get(); }

    void OnSceneCallback(SceneParam) override {}
    void OnLaunchProjectile(AProjectile*) override {}
    void OnProjectileHit(AProjectile*, const ActorAttackData&, bool, bool) override {}
    void OnProjectileUpdate(AProjectile*) override {}

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;

    Ref<ALocalizationManager> m_pLocalizationMgr; // set by the derived framework
};

}
