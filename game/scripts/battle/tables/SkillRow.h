#pragma once

#include "skill/Skill.h"

namespace morvane {

// One skill, as the game's table describes it. Times are seconds.
struct SkillRow : IContextData {
    struct Trigger {
        ESkillTriggerType type = ESkillTriggerType::Immediately;
        int32_t value = 0;    // a threshold, or a range in ten-thousandths
        uint8_t chance = 100; // percent
        FIELDS(type, value, chance)
    };
    struct Cost {
        ESkillCostType type = ESkillCostType::Sp;
        uint32_t value = 0;
        FIELDS(type, value)
    };

    uint32_t id = 0; // set from its key in the table
    std::string name;
    ESkillType skillType = ESkillType::Skill;
    uint32_t tag = 0; // of the attack state that performs it
    float cooldown = 0, initialCooldown = 0;
    int32_t uses = -1; // negative: no limit
    std::vector<Trigger> triggers;
    std::vector<Cost> costs;
    int32_t spGain = 0;
    uint32_t blockedBy = 0; // a set of EBuffEffectBit
    uint32_t damageID = 0;

    ELockHitType lockType = ELockHitType::None;
    float lockDistance = 0;
    int16_t lockCount = 1;
    std::vector<LockParam> lockConditions{LockParam()}; // the first that finds a target counts
    FIELDS(name, skillType, tag, cooldown, initialCooldown, uses, triggers, costs, spGain, blockedBy, damageID,
        lockType, lockDistance, lockCount, lockConditions)

    void Fill(Skill& skill, uint32_t level) const;
};

}
