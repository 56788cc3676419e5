/*
 * Builds the buffs and skills of whole teams from table rows. A team buff is filled from its row,
 * given its parts and match conditions, stored, checked and then begun. The row stays attached to
 * the buff, and DoDamage reads the entry damage from it later.
 */
#include "battle/TeamRules.h"

#include "actor/Actor.h"
#include "battle/BattleFramework.h"
#include "battle/tables/Columns.h"
#include "engine/base/FindIn.h"
#include "skill/buff/BuffUtil.h"

namespace morvane {

REGISTER(TeamBuffs)
REGISTER(TeamSkills)

bool TeamBuffs::AddBuff(uint32_t buffId, Actor* trigger, const IBuffParam* param) {
    BattleFramework& battle = *GetFramework<BattleFramework>();
    const TeamBuffRow* row = FindIn(battle.tables.teamBuffs, buffId);
    if (!row || !trigger) return false;

    // The id and the attack group must both match, so the two teams can hold the same buff at
    // once.
    const bool hasIt = std::ranges::any_of(m_Buffs, [&](const Ref<GlobalBufferState>& buff) {
        return buff && buff->id == buffId && buff->attackGroup == trigger->GetAttackGroup();
    });
    if (hasIt) return false;

    GlobalBufferState* buff = BuffUtil::NewGlobalBufferState(&battle);
    buff->id = buffId;
    buff->configData = row;
    buff->attackGroup = trigger->GetAttackGroup();
    buff->maxLayer = row->maxLayer;
    buff->quality = row->quality;
    // Ids without a row in the table of buffs are skipped, and the rest are still added.
    for (uint32_t id : row->buffs)
        if (const BuffRow* part = FindIn(battle.tables.buffs, id))
            buff->AddBuff(part->Create(battle, 1, trigger, param));

    // SetMatch takes parallel lists, so both columns come from the same conditions in the same
    // order: {A, 5} and {B, 7} become {A, B} and {5, 7}.
    std::vector<EGlobalBuffMatchType> types;
    std::vector<int32_t> values;
    TakeColumn(types, row->conditions, &TeamBuffRow::Condition::type);
    TakeColumn(values, row->conditions, &TeamBuffRow::Condition::value);
    buff->SetMatch(types, values);

    m_Buffs.push_back(buff);
    CheckConditionMatch(buff, {}, 0, false);
    buff->Begin(false);
    return true;
}

void TeamBuffs::DoDamage(Actor* actor, GlobalBufferState* buff) {
    actor->GetActorParameter()->DoHpDrop(static_cast<const TeamBuffRow*>(buff->configData)->entryDamage);
}

void TeamSkills::OnAddSkill(uint8_t attackGroup, uint32_t skillLevel, const IContextData* skillData) {
    Skill* skill = MallocSkill();
    // The cast is unchecked: the caller must pass a SkillRow.
    static_cast<const SkillRow*>(skillData)->Fill(*skill, skillLevel);
    m_vSkills[attackGroup].push_back(skill);
}

}
