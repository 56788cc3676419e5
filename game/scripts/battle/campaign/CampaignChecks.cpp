#include "battle/campaign/CampaignChecks.h"

#include "actionevent/BaseEventParameter.h"
#include "actionstate/ActionStateManager.h"
#include "actor/model/AActionGraphBinder.h"
#include "ai/AIData.h"
#include "ai/AISystem.h"
#include "battle/CombatGame.h"
#include "battle/rules/level/BattleRegionParser.h"
#include "core/BinaryUtil.h"
#include "Loading.h"
#include "scene/GameTheme.h"

#include <set>

namespace morvane {

namespace {

// "actors[101].skills"
std::string PlaceOf(const char* table, uint32_t id, const char* field) {
    return std::string(table) + '[' + std::to_string(id) + "]." + field;
}

class CampaignChecks {
public:
    explicit CampaignChecks(CombatGame& game) : game(game), tables(game.tables) {}

    void CheckTables() {
        file = CombatGame::TablesFile;
        for (const auto& [id, row] : tables.actors) CheckActor(id, row);
        for (const auto& [id, row] : tables.skills)
            Need(tables.damages, row.damageID, PlaceOf("skills", id, "damageID"));
        for (const auto& [id, row] : tables.damages) {
            for (const DamageRow::Buff& buff : row.buffs) Need(tables.buffs, buff.id, PlaceOf("damages", id, "buffs"));
            Need(tables.events, row.event, PlaceOf("damages", id, "event"));
        }
        for (const auto& [id, row] : tables.buffs) {
            Need(tables.damages, row.tickDamageID, PlaceOf("buffs", id, "tickDamageID"));
            NeedAll(tables.events, row.startEvents, PlaceOf("buffs", id, "startEvents"));
            NeedAll(tables.events, row.tickEvents, PlaceOf("buffs", id, "tickEvents"));
            NeedAll(tables.events, row.endEvents, PlaceOf("buffs", id, "endEvents"));
        }
        for (const auto& [id, row] : tables.teamBuffs)
            NeedAll(tables.buffs, row.buffs, PlaceOf("teamBuffs", id, "buffs"));
        for (const auto& [id, row] : tables.props) NeedAll(tables.drops, row.drops, PlaceOf("props", id, "drops"));
    }

    void CheckPlan(const CampaignPlan& plan, const std::vector<std::string>& layouts) {
        file = Campaign::PlanFile;
        NeedAll(tables.actors, plan.team, "team");
        CheckStage(plan.duel, "duel.");
        for (size_t i = 0; i < plan.levels.size(); ++i) {
            const CampaignPlan::Level& level = plan.levels[i];
            const std::string place = "levels[" + std::to_string(i) + "].";
            CheckStage(level, place);
            for (const PassConditionData::ConditionData& condition : level.conditions.passDatas)
                if (condition.conditionType >= static_cast<uint8_t>(EDungonPassBit::Count))
                    Report(place + "conditions", "there is no condition type", condition.conditionType);
            for (const WorldTriggerParamter& trigger : level.triggers)
                for (const std::string& event : trigger.events)
                    if (!BaseEventParameter::NewEvent(nullptr, event))
                        Report(place + "triggers", "unknown or malformed event", event);
            CheckWaves(level.file, layouts[i]);
        }
    }

    void CheckAIGraphs() {
        if (const auto& graphs = game.aiSystem()->aiDatas())
            for (const auto& [guid, graph] : *graphs) {
                file = "AI graph " + std::to_string(guid);
                CheckNodes(*graph, graph->vNodes);
                CheckNodes(*graph, graph->vEventNodes);
                CheckNodes(*graph, graph->vTimers);
                CheckNodes(*graph, graph->vOperates);
                CheckNodes(*graph, graph->vExcudes);
                CheckNodes(*graph, graph->vTasks);
            }
    }

private:
    template<class Value> void Report(const std::string& place, const char* problem, const Value& value) const {
        std::string text;
        if constexpr (std::is_arithmetic_v<Value>) text = std::to_string(value);
        else text = "'" + std::string(value) + "'";
        Logger::Error(file + ": " + place + ": " + problem + ' ' + text);
    }

    // An id of 0 means none.
    template<class Table> void Need(const Table& table, uint32_t id, const std::string& place) const {
        if (id != 0 && !table.contains(id)) Report(place, "there is no row", id);
    }
    template<class Table, class Ids> void NeedAll(const Table& table, const Ids& ids, const std::string& place) const {
        for (const auto id : ids) Need(table, static_cast<uint32_t>(id), place);
    }

    // ---- Actors

    void CheckActor(uint32_t id, const ActorRow& row) {
        using enum EActorType;
        constexpr EActorType Kinds[] = {Player, Monster, Summon, Mecha};
        if (!std::ranges::count(Kinds, row.kind))
            Report(PlaceOf("actors", id, "kind"), "no actor can have the kind", static_cast<int>(row.kind));
        NeedAll(tables.skills, row.skills, PlaceOf("actors", id, "skills"));
        NeedAll(tables.drops, row.drops, PlaceOf("actors", id, "drops"));

        const auto graph = ActionStateManager::getInstance().FindActionGraph(row.graph);
        if (!graph) return Report(PlaceOf("actors", id, "graph"), "there is no action graph", row.graph);

        if (graph->action_template.empty()) CheckSkillStates(id, row, *graph);
        CheckClips(id, row, *graph);
        if (checkedGraphs.insert(row.graph).second) CheckGraph(row.graph, *graph);
    }

    void CheckSkillStates(uint32_t id, const ActorRow& row, const ActionGraphData& graph) const {
        for (const uint32_t skillID : row.skills) {
            const auto skill = tables.skills.find(skillID);
            if (skill == tables.skills.end()) continue;

            auto performs = [&](const ActionStateCore& state) {
                return state.type == EActionStateType::AttackGround && state.tag == skill->second.tag;
            };
            auto has = [&](const auto& stance) {
                return std::ranges::any_of(stance.stance_action_state_core, performs);
            };
            if (!std::ranges::any_of(graph.stance_desc, has))
                Report(PlaceOf("actors", id, "skills"),
                    ("the graph " + row.graph + " has no state of type 31 with the tag of skill").c_str(), skillID);
        }
    }

    void CheckClips(uint32_t id, const ActorRow& row, const ActionGraphData& graph) const {
        const auto* model = row.model.empty() ? nullptr : LoadNow<SceneObject>(row.model);
        const auto* binder = model ? model->Get<AActionGraphBinder>() : nullptr;
        if (!binder || !binder->usePlayableGraph) return;

        std::set<std::string_view> missing;
        for (const ActionStateStanceDesc& stance : graph.stance_desc)
            for (const ActionStateCore& state : stance.stance_action_state_core)
                for (const AnimationSeq& part : state.animations)
                    if (!std::ranges::count(binder->playables, part.animation, &PlayableState::name))
                        missing.insert(part.animation);
        for (const std::string_view clip : missing)
            Report(PlaceOf("actors", id, "model"), ("the graph " + row.graph + " needs the playable").c_str(), clip);
    }

    void CheckGraph(const std::string& name, const ActionGraphData& graph) const {
        const std::string place = "the action graph " + name;
        if (graph.ai_id != 0 && !game.aiSystem()->GetAIData(graph.ai_id))
            Report(place, "there is no AI graph with the GUID", graph.ai_id);

        for (const ActionStateStanceDesc& stance : graph.stance_desc) {
            std::set<uint16_t> ids;
            for (const ActionStateCore& state : stance.stance_action_state_core)
                if (!ids.insert(state.id).second) Report(place, "two states have the id", state.id);
        }
    }

    // ---- Levels

    void CheckStage(const CampaignPlan::Battle& battle, const std::string& place) const {
        if (!LoadNow<SceneObject>(battle.scenery)) Report(place + "scenery", "this needs the prefab", battle.scenery);
        if (ThemeTable::Instance() && !ThemeTable::Find(battle.theme))
            Report(place + "theme", "Themes.asset has no theme", battle.theme);
    }

    void CheckWaves(const std::string& name, const std::string& layout) {
        BinaryUtil bytes(layout);
        const uint8_t version = bytes.ToByte();
        BattleRegionParser level;
        level.LoadRegion(bytes, 0, version);

        file = name;
        for (size_t i = 0; i < level.vRegions.size(); ++i)
            for (const SpawnActor& actor : level.vRegions[i].actors)
                if (!tables.actors.contains(actor.configID))
                    Report("regions[" + std::to_string(i) + "]", "there is no actor", actor.configID);
        file = Campaign::PlanFile;
    }

    // ---- AI graphs

    template<class Node> void CheckNodes(const AIData& graph, const std::vector<Node>& nodes) const {
        for (const Node& node : nodes)
            if (node.nexts)
                for (const int next : *node.nexts)
                    if (!graph.GetBase(next))
                        Report("node " + std::to_string(node.Guid), "there is no next node", next);
    }

    CombatGame& game;
    const BattleTables& tables;
    std::string file;
    std::set<std::string> checkedGraphs;
};

}

void CheckCampaign(CombatGame& game, const CampaignPlan& plan, const std::vector<std::string>& layouts) {
    CampaignChecks checks(game);
    checks.CheckTables();
    checks.CheckPlan(plan, layouts);
    checks.CheckAIGraphs();
}

}
