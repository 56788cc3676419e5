/*
 * Fills the record of one hit from the damage parameters and the target's state. It has to run
 * before the value is taken from the target's HP, since the overkill is measured against the HP
 * found here.
 */
#include "battle/combat/BattleDamage.h"

#include "actor/attributes/BodyPartParameter.h"
#include "battle/combat/actors/AMonster.h"
#include "battle/combat/DamageParams.h"

namespace morvane {

void BattleDamage::Set(const BattleFrameDamage& damageParam, Actor* target, Actor* attacker, bool isCritical,
    bool isWeakness, int value, const Vector3& position, BodyPartParameter* pBodyPart) {
    pActor = target;
    pAttacker = attacker;
    finalValue = value;
    hitPosition = position;
    bodyPart = pBodyPart;
    bCril = isCritical;
    bCareerWeaknees = isWeakness;
    bKilled = false;
    damagePostBit = PostAll;
    attackElementType = targetElementType = EElementType::None;

    skillDamage = damageParam.skillDamage;
    damageType = damageParam.damageType;
    damage_id = static_cast<int32_t>(damageParam.damageID);
    damageLevel = damageParam.effectDamageLevel;
    attackSkillType = damageParam.skillType;

    pInstanceAble = target ? target->GetObjectAble() : nullptr;
    bDamageExport = 0;
    if (!target) return;

    actorType = target->GetActorType();
    if (const auto* monster = As<AMonster>(target)) monsterType = monster->GetMonsterType();
    // Widened to 64 bits before subtracting. A value of 120 against 100 HP gives 20, and 80 gives
    // -20; for harmless types the field stays 0.
    if (IsHarmful(damageType))
        bDamageExport = static_cast<float>(int64_t{value} - target->GetActorParameter()->GetRuntimeParam().hp);
}

}
