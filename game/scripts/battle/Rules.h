#pragma once

#include "battle/combat/DamageParams.h"
#include "framework/module/AModule.h"

namespace morvane {

// The sample's side of damage: it finds each hit's row in the table of damages, and rolls the buffs that the row gives.
class Rules : public AModule, public IBattleDamagerCallback {
    TYPE(Rules, AModule)
public:
    void Awake() override {}
    void OnDestroy() override {}

    bool OnBattleDoActorDamageCheck(ActorAttackData& attackData) override;
    bool OnBattleFillFrameDamage(
        BattleFrameDamage& damageParam, const IContextData* pData, ActorAttackData& attackData) override;
    bool OnBattleApplayDamageBuff(Actor* pAttacker, Actor* pTarget, std::span<const uint32_t> buffs,
        std::span<const uint32_t> buffProbability, uint32_t buffLevel, int fAdjustRate) override;
};

}
