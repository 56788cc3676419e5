#pragma once

#include "battle/tables/ActorRow.h"
#include "battle/tables/BuffRow.h"
#include "battle/tables/DamageRow.h"
#include "battle/tables/FieldRows.h"
#include "battle/tables/SkillRow.h"
#include "skill/projectile/ProjectileData.h"

#include <map>

namespace morvane {

struct ActionEventCore;

// The rules of the sample's battles. Each table is a JSON object of rows by id; see Battle.json in the content.
// Actors, skills, buffs and projectiles point at their rows, so the tables must not change during a battle.
struct BattleTables {
    std::map<uint32_t, ActorRow> actors;
    std::map<uint32_t, SkillRow> skills;
    std::map<uint32_t, DamageRow> damages;
    std::map<uint32_t, BuffRow> buffs;
    std::map<uint32_t, TeamBuffRow> teamBuffs;
    ProjectileTable projectiles;
    std::map<uint32_t, PropRow> props;
    std::map<uint32_t, DropRow> drops;
    std::map<uint32_t, std::shared_ptr<ActionEventCore>> events; // what buffs and projectiles fire by number
    FIELDS(actors, skills, damages, buffs, teamBuffs, projectiles, props, drops, events)

    // Both replace the tables that the JSON has. They log an error and return false if it is missing or malformed.
    // `file` names it in messages.
    [[nodiscard]] bool Read(std::string_view json, const std::string& file = "battle tables");
    [[nodiscard]] bool Load(const std::string& assetPath);

    const std::vector<BaseEventParameter*>* FindEvents(uint32_t id) const;

private:
    std::map<uint32_t, std::vector<BaseEventParameter*>> m_EventLists;
};

}
