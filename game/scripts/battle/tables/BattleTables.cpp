/*
 * Reads the battle's tables from JSON, then derives what the JSON leaves out: ids from keys,
 * pointers between rows, and the event lists that FindEvents searches.
 */
#include "battle/tables/BattleTables.h"

#include "actionevent/ActionEventCore.h"
#include "core/Logger.h"
#include "engine/base/FindIn.h"
#include "engine/base/Json.h"
#include "Loading.h"

namespace morvane {

bool BattleTables::Read(std::string_view json, const std::string& file) {
    const std::string problem = ReadJson(json, valueType<BattleTables>, this, {}, {file});
    // A problem does not end the method: the rows that are there still get their ids and links,
    // and only the result tells the caller.
    if (!problem.empty()) Logger::Error(file + ": " + problem);

    for (auto& [id, row] : actors) row.id = id;
    for (auto& [id, row] : props) row.id = id;
    for (auto& [id, row] : skills) row.id = id;
    for (auto& [id, row] : damages) {
        row.id = id;
        row.Index();
    }
    for (auto& [id, row] : buffs) {
        row.id = id;
        // This points into the map of damages, so it is looked up anew after each read.
        row.tickDamage = FindIn(damages, row.tickDamageID);
    }
    for (auto& [id, row] : projectiles) row.id = id;

    m_EventLists.clear();
    for (const auto& [id, core] : events) {
        // An id without a core gets no list at all.
        if (!core) continue;
        core->Init();
        core->BuildEvent(m_EventLists[id]);
    }
    return problem.empty();
}

bool BattleTables::Load(const std::string& assetPath) {
    const auto* file = LoadNow<TextAsset>(assetPath);
    return file && Read(file->text, assetPath);
}

const std::vector<BaseEventParameter*>* BattleTables::FindEvents(uint32_t id) const { return FindIn(m_EventLists, id); }

}
