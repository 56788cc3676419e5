/*
 * Defines the shared default records, the validity test for a hit's terms and the resets of two
 * records.
 */
#include "battle/combat/DamageParams.h"

namespace morvane {

const BattleFrameDamage BattleFrameDamage::DEF;
const CollisonParam CollisonParam::DEFAULT;

bool BattleFrameDamage::isValid() const {
    const size_t count = damageGroups.size();
    // Without terms, a fixed amount of 0 or less makes no hit.
    if (count == 0) return fixedDamage > 0;
    return attrTypes.size() == count && valueTypes.size() == count && propertValues.size() == count;
}

void BattleFrameDamage::Clear() {
    *this = DEF;
    // DEF holds zeros here.
    skillLevel = 1;
    effectDamageLevel = 1;
    damageType = EDamageType::Count;
    damage_fire_rate = CommonUtility::WAN_VALUE;
}

void ElementReactionParam::Clear() {
    effectData = nullptr;
    attacker_element_flags = target_element_flags = weatherType = 0;
    atkBuffLevel = targetBuffLevel = 1;
}

}
