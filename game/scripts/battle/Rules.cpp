#include "battle/Rules.h"

#include "actor/Actor.h"
#include "battle/BattleFramework.h"
#include "engine/base/FindIn.h"

namespace morvane {

REGISTER(Rules)

// A hit has the damage id of its attack frame or projectile, or else that of its skill.
bool Rules::OnBattleDoActorDamageCheck(ActorAttackData& attackData) {
    const DamageRow* row = FindIn(GetFramework<BattleFramework>()->tables.damages, attackData.damage_id);
    if (row) attackData.skill_damage_data = row;
    return row != nullptr;
}

bool Rules::OnBattleFillFrameDamage(BattleFrameDamage& damageParam, const IContextData* pData, ActorAttackData&) {
    const auto* row = dynamic_cast<const DamageRow*>(pData);
    if (row) row->Fill(damageParam);
    return row != nullptr;
}

bool Rules::OnBattleApplayDamageBuff(Actor* pAttacker, Actor* pTarget, std::span<const uint32_t> buffs,
    std::span<const uint32_t> buffProbability, uint32_t buffLevel, int fAdjustRate) {
    for (size_t i = 0; i < std::min(buffs.size(), buffProbability.size()); ++i) {
        const int chance = WrapAdd(static_cast<int>(buffProbability[i]), fAdjustRate);
        if (GetFramework()->CheckerRandom(chance, 0, CommonUtility::WAN_VALUE))
            pTarget->BeginBuffer(buffs[i], buffLevel, pAttacker, nullptr);
    }
    return true;
}

}
