#pragma once

#include "skill/buff/GlobalBuff.h"
#include "skill/GlobalSkillInfomation.h"

namespace morvane {

// The sample's buffs of whole teams, from BattleTables::teamBuffs.
class TeamBuffs : public GlobalBuff {
    TYPE(TeamBuffs, GlobalBuff)
public:
    // Adds the buff to the team of `trigger`. Returns false if the buff is unknown, or exists already.
    bool AddBuff(uint32_t buffId, Actor* trigger, const IBuffParam* param) override;
    void DoDamage(Actor* actor, GlobalBufferState* buff) override;
};

// The sample's skills of whole teams. The data of one is its SkillRow.
class TeamSkills : public GlobalSkillInfomation {
    TYPE(TeamSkills, GlobalSkillInfomation)
protected:
    void OnAddSkill(uint8_t attackGroup, uint32_t skillLevel, const IContextData* skillData) override;
};

}
