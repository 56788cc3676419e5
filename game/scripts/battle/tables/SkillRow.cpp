/*
 * Sets up a Skill from its table row, to which the skill keeps a pointer.
 */
#include "battle/tables/SkillRow.h"

#include "battle/tables/Columns.h"

namespace morvane {

void SkillRow::Fill(Skill& skill, uint32_t level) const {
    skill.bLearned = true;
    skill.nGuid = skill.configId = id;
    skill.skillLevel = static_cast<uint16_t>(level);
    skill.skillData = this;
    skill.skillType = skillType;
    skill.Tag = tag;
    skill.skillDamageID = damageID;

    skill.cd = cooldown;
    skill.init_cd = skill.init_config_cd = initialCooldown;
    skill.triggerTimes = uses;
    skill.abnormalLimit = blockedBy;
    for (const Trigger& trigger : triggers) {
        // Types add up in the mask, but parameters are stored by type: of two triggers of one
        // type, the later sets the chance and value.
        skill.nTriggerBit |= TriggerMask(trigger.type);
        skill.nTriggerParam[trigger.type] = {trigger.chance, trigger.value};
    }

    TakeColumn(skill.costType, costs, &Cost::type);
    TakeColumn(skill.costValue, costs, &Cost::value);
    // This appends, whereas TakeColumn clears first, so Fill expects a new skill; a second call
    // would enter the gain twice.
    skill.gainSpType.push_back(ESpGainType::Value);
    skill.gainSpValue.push_back(spGain);

    skill.SetLockHitType(lockType, lockDistance, lockCount);
    for (const LockParam& lock : lockConditions) skill.AddLockCondition(lock.condition, lock.param, lock.lockRode);
}

}
