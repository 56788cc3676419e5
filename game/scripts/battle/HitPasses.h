#pragma once

#include "actor/HitRecords.h"
#include "engine/base/Event.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

class Actor;
class AProjectile;
enum class EVolumeType : uint8_t;

// Finds the hits of attack frames, grabs and projectiles on actors, for a game that deals damage by rules of its own.
// It runs in the late update, when the bones are posed.
//
//     battle.RegisterModule<HitPasses>()->hit.Add(this, &Rules::TakeHp);
class HitPasses : public AModule, public IFLateUpdate {
    TYPE(HitPasses, AModule)
public:
    Event<const ActorAttackData&> hit; // a listener may kill, but must not clear the world

    void Awake() override {}
    void OnDestroy() override {}
    void LateUpdate(FFloat fFrame) override;

private:
    void TestActor(Actor& actor);
    void Strike(Actor& actor, EVolumeType volume);
    void TestProjectile(AProjectile& shot);
    void FindNeighbours(const AWorldNode& node, FFloat range);

    std::vector<AWorldNode*> m_vNeighbours;
    HitSet m_Hits;
    std::vector<ActorAttackData> m_vAttacks;
};

}
