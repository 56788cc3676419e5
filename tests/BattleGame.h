/*
 * Gives tests a framework module they can create without a real game. Code run on it must cope
 * with a null camera transform and with OnCreateBuffer returning null for each buff.
 */
#pragma once

#include "framework/module/AFrameworkModule.h"

namespace morvane {

// A framework that can run battles, with empty game callbacks.
class BattleGame : public AFrameworkModule {
    TYPE(BattleGame, AFrameworkModule)
public:
    Transform* GetCameraControllerTransform() override { return nullptr; }
    void OnLaunchProjectile(AProjectile*) override {}
    void OnProjectileHit(AProjectile*, const ActorAttackData&, bool, bool) override {}
    void OnProjectileUpdate(AProjectile*) override {}
    BufferState* OnCreateBuffer(
        Actor*, AWorldNode*, BufferState*, uint32_t, uint32_t, const IContextData*, const IBuffParam*) override {
        return nullptr;
    }
};

}
