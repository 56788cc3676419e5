/*
 * Checks the game's tables, the campaign's plan with its level layouts, and the AI graphs before
 * anything is played, and logs each problem with its file and place. CheckCampaign runs the three
 * passes on one object; CheckTables also descends from the actors into their action graphs and
 * models. Report only logs, while Refuse also clears isPlayable, which is what the caller gets
 * back. So a dangling id is logged but the campaign still runs, whereas an actor without an action
 * graph, an empty team or a level without waves stops it. The member file heads the messages, so a
 * pass sets it before it reports.
 */
#include "battle/campaign/CampaignChecks.h"

#include "actionevent/BaseEventParameter.h"
#include "actionstate/ActionStateManager.h"
#include "actor/model/AActionGraphBinder.h"
#include "ai/AIData.h"
#include "ai/AISystem.h"
#include "ai/AIUtil.h"
#include "ai/battle/CommandCall.h"
#include "battle/CombatGame.h"
#include "battle/rules/config/TeamFormationData.h"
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
        for (const auto& [id, row] : tables.actors) {
            CheckActor(id, row);
            CheckReach(id, row);
        }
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
        for (const auto& [id, events] : tables.events)
            if (events) CheckEvents(*events, "events[" + std::to_string(id) + ']');
    }

    // The layouts must run parallel to plan.levels, one string of bytes for each level, as
    // layouts[i] is read without a check of its size.
    void CheckPlan(const CampaignPlan& plan, const std::vector<std::string>& layouts) {
        file = Campaign::PlanFile;
        NeedAll(tables.actors, plan.team, "team");
        if (plan.team.empty()) Refuse("team", "there must be a hero");
        if (std::ssize(plan.team) > TeamFormationData::GetMaxCount())
            Report("team", "Formation.asset has places for", TeamFormationData::GetMaxCount());
        CheckStage(plan.duel, "duel.");
        for (size_t i = 0; i < plan.levels.size(); ++i) {
            const CampaignPlan::Level& level = plan.levels[i];
            const std::string place = "levels[" + std::to_string(i) + "].";
            CheckStage(level, place);
            for (const PassConditionData::ConditionData& condition : level.conditions.passDatas)
                if (condition.conditionType >= static_cast<uint8_t>(EDungonPassBit::Count))
                    Report(place + "conditions", "there is no condition type", condition.conditionType);
            // NewEvent parses the text and gives null if it can't; the event is made only for this
            // test and not kept.
            for (const WorldTriggerParamter& trigger : level.triggers)
                for (const std::string& event : trigger.events)
                    if (!BaseEventParameter::NewEvent(nullptr, event))
                        Report(place + "triggers", "unknown or malformed event", event);
            if (!HasWaves(level.file, layouts[i])) Refuse(place + "file", "the level has no waves");
        }
    }

    void CheckAIGraphs() {
        if (const auto& graphs = game.aiSystem()->aiDatas())
            for (const auto& [guid, graph] : *graphs) {
                file = "AI graph " + std::to_string(guid);
                if (graph->inheritGUID != 0 && !game.aiSystem()->GetAIData(graph->inheritGUID))
                    Report("inheritGUID", "there is no AI graph", graph->inheritGUID);

                // CheckNodes does the work that all kinds of node share and then calls the
                // CheckNode overload for the element type of the list.
                CheckNodes(*graph, graph->vNodes);
                CheckNodes(*graph, graph->vEventNodes);
                CheckNodes(*graph, graph->vTimers);
                CheckNodes(*graph, graph->vOperates);
                CheckNodes(*graph, graph->vExcudes);
                CheckNodes(*graph, graph->vTasks);
            }
    }

    bool IsPlayable() const { return isPlayable; }

private:
    // Turns the value into text and hands over to the overload below: numbers as digits, even a
    // uint8_t, and anything else in quotes. The place "actors[101].skills", the problem "there is
    // no row" and the value 7 give "actors[101].skills: there is no row 7" after the file.
    template<class Value> void Report(const std::string& place, const char* problem, const Value& value) const {
        std::string text;
        if constexpr (std::is_arithmetic_v<Value>) text = std::to_string(value);
        else text = "'" + std::string(value) + "'";
        Report(place, std::string(problem) + ' ' + text);
    }
    void Report(const std::string& place, const std::string& problem) const {
        Logger::Error(file + ": " + place + ": " + problem);
    }

    // Only this clears isPlayable and nothing sets it again, so one refusal decides the outcome
    // while the other checks go on.
    void Refuse(const std::string& place, const std::string& problem) {
        Report(place, problem);
        isPlayable = false;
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
        if (!graph) return Refuse(PlaceOf("actors", id, "graph"), "there is no action graph '" + row.graph + "'");

        if (graph->action_template.empty()) CheckSkillStates(id, row, *graph);
        CheckClips(id, row, *graph);
        // Actors can share a graph. The insertion succeeds only for a new name, so a graph's own
        // problems are logged once, while CheckClips runs for each actor, as it also depends on
        // the model.
        if (checkedGraphs.insert(row.graph).second) CheckGraph(row.graph, *graph);
    }

    static float RadiusOf(const ActionGraphData& graph) {
        // A scale of 1 leaves the radius as it is. Any other multiplies it by the length of the
        // vector (scale, scale, scale), which is the scale times the root of 3: a radius of 50 at
        // scale 2 gives about 173.
        const float scale = graph.object_scale;
        return graph.physics_radius * (scale == 1 ? 1 : Length(Vector3::One * scale));
    }

    // Bodies keep apart, so a fighter gets no nearer to an enemy than both radii.
    void CheckReach(uint32_t id, const ActorRow& row) const {
        const ActionStateManager& graphs = ActionStateManager::getInstance();
        const auto graph = graphs.FindActionGraph(row.graph);
        // A graph with no attack distance isn't measured, and a missing one was already refused by
        // CheckActor.
        if (!graph || graph->max_attack_distance <= 0) return;

        float widest = 0;
        for (const auto& [otherID, other] : tables.actors) {
            // Two actors are enemies if exactly one of them is a Monster, so two heroes are not
            // measured against each other.
            const bool isEnemy = (other.kind == EActorType::Monster) != (row.kind == EActorType::Monster);
            const auto body = isEnemy ? graphs.FindActionGraph(other.graph) : nullptr;
            if (body) widest = std::max(widest, RadiusOf(*body));
        }
        // With a radius of 50 and a widest enemy of 120, the distance has to be at least 170: 150
        // is reported, 170 passes. With no enemy in the table only the fighter's own radius
        // counts.
        if (const float nearest = RadiusOf(*graph) + widest; graph->max_attack_distance < nearest)
            Report(PlaceOf("actors", id, "graph"), "to hit the largest enemy, max_attack_distance must be", nearest);
    }

    void CheckSkillStates(uint32_t id, const ActorRow& row, const ActionGraphData& graph) const {
        for (const uint32_t skillID : row.skills) {
            const auto skill = tables.skills.find(skillID);
            // NeedAll in CheckActor has already reported an id without a row.
            if (skill == tables.skills.end()) continue;

            // A skill is matched to its state by tag, and only among attack states, on the ground
            // or in the air; one match in any stance is enough.
            auto performs = [&](const ActionStateCore& state) {
                using enum EActionStateType;
                return (state.type == AttackGround || state.type == AttackAir) && state.tag == skill->second.tag;
            };
            auto has = [&](const auto& stance) {
                return std::ranges::any_of(stance.stance_action_state_core, performs);
            };
            if (!std::ranges::any_of(graph.stance_desc, has))
                Report(PlaceOf("actors", id, "skills"),
                    ("the graph " + row.graph + " has no attack state with the tag of skill").c_str(), skillID);
        }
    }

    void CheckClips(uint32_t id, const ActorRow& row, const ActionGraphData& graph) const {
        const auto* model = row.model.empty() ? nullptr : LoadNow<SceneObject>(row.model);
        const auto* binder = model ? model->Get<AActionGraphBinder>() : nullptr;
        // Clips are checked only for a model whose binder uses the playable graph; any other
        // actor, also one without a model, is left out.
        if (!binder || !binder->usePlayableGraph) return;

        // This is a set so that a clip which several states need is logged once. The views point
        // into the graph, which outlives them.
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
            // The set is made anew for each stance, so two stances may use the same state id and
            // only a repeat within one is reported.
            std::set<uint16_t> ids;
            for (const ActionStateCore& state : stance.stance_action_state_core) {
                if (!ids.insert(state.id).second) Report(place, "two states have the id", state.id);
                CheckFrames(graph, state, place + ", state '" + state.name + "'");
                CheckEvents(state.action_event_core, place + ", state '" + state.name + "'");
            }
        }
    }

    void CheckFrames(const ActionGraphData& graph, const ActionStateCore& state, const std::string& place) const {
        // A frameID of 255 means that the entry refers to no frame.
        constexpr uint8_t None = 255;
        for (const ActionFrame& frame : state.frame)
            if (frame.frameID != None && !std::ranges::count(graph.frames, frame.frameID, &StateFrame::id))
                Report(place, "the graph has no frame", frame.frameID);
    }

    // This serves both the events of a state and the rows of the events table. The lists may hold
    // nulls, and ids of 0 pass through Need as none.
    void CheckEvents(const ActionEventCore& events, const std::string& place) const {
        for (const auto& event : events.Projectiles)
            if (event) Need(tables.projectiles, event->projectileID, place + ", projectileID");
        for (const auto& event : events.Buffs)
            if (event) Need(tables.buffs, event->buffId, place + ", buffId");
        for (const auto& event : events.Summons) {
            if (!event) continue;
            // The same valueID names a prop or an actor, depending on idType, so it has to be
            // looked up in the matching table.
            if (event->idType == SummonEventParameter::EIDType::BattleObject)
                Need(tables.props, event->valueID, place + ", valueID");
            else Need(tables.actors, event->valueID, place + ", valueID");
        }
    }

    // ---- Levels

    void CheckStage(const CampaignPlan::Battle& battle, const std::string& place) const {
        if (!LoadNow<SceneObject>(battle.scenery)) Report(place + "scenery", "this needs the prefab", battle.scenery);
        // The theme can be checked only once the table is there; without an instance it passes.
        if (ThemeTable::Instance() && !ThemeTable::Find(battle.theme))
            Report(place + "theme", "Themes.asset has no theme", battle.theme);
    }

    bool HasWaves(const std::string& name, const std::string& layout) {
        // Reads the bytes in the same way as Campaign::BeginLevel: one byte of version, then the
        // regions. A change to one must be made to the other.
        BinaryUtil bytes(layout);
        const uint8_t version = bytes.ToByte();
        BattleRegionParser level;
        level.LoadRegion(bytes, 0, version);

        // Problems found inside the layout are logged under its own name. Afterwards file must go
        // back to the plan, as CheckPlan goes on reporting with it.
        file = name;
        for (size_t i = 0; i < level.vRegions.size(); ++i)
            for (const SpawnActor& actor : level.vRegions[i].actors)
                if (!tables.actors.contains(actor.configID))
                    Report("regions[" + std::to_string(i) + "]", "there is no actor", actor.configID);
        file = Campaign::PlanFile;
        // One region with an actor is enough, even if the actor's id is unknown; if no region has
        // one, CheckPlan refuses the level.
        return std::ranges::any_of(level.vRegions, [](const Region& wave) { return !wave.actors.empty(); });
    }

    // ---- AI graphs

    template<class Node> void CheckNodes(const AIData& graph, const std::vector<Node>& nodes) const {
        for (const Node& node : nodes) {
            // Triggers and timers that no other node names need no Guid.
            if (node.Guid != 0 && graph.GetBase(node.Guid) != &node)
                Report(NodePlace(node), "another node has the Guid", node.Guid);
            CheckLinks(graph, node, node.nexts, "there is no next node");
            CheckNode(graph, node);
        }
    }

    void CheckLinks(const AIData& graph, const AIBase& node, const AIBase::Guids& guids, const char* problem) const {
        if (!guids) return;
        for (const int guid : *guids)
            if (!graph.GetBase(guid)) Report(NodePlace(node), problem, guid);
    }

    void CheckNode(const AIData& graph, const AINode& node) const {
        CheckQueries(node);
        // The first node with the type may keep it, and each later one is reported. The search
        // can't fail, because node is itself an element of vNodes; it must be passed by reference,
        // since the test compares addresses.
        if (&node != &*std::ranges::find(graph.vNodes, node.type, &AINode::type))
            Report(NodePlace(node), "another trigger node has the type", node.type);
    }

    void CheckNode(const AIData&, const AITimer& node) const { CheckQueries(node); }

    void CheckNode(const AIData& graph, const AIEvent& node) const {
        if (node.triggerPort) CheckSource(graph, node, node.triggerPort->nodeGuid, node.triggerPort->cmdType);
    }

    void CheckNode(const AIData& graph, const AIOperate& node) const {
        // A null nexts and an empty list differ here: a node that has ports and an empty list
        // passes.
        if (!node.nexts && !node.Vars.empty())
            Report(NodePlace(node), "without nexts it does nothing; an empty list will do");
        CheckLinks(graph, node, node.fallbacks, "there is no fallback node");
        for (const AI::OpPort& port : node.Vars) {
            CheckSource(graph, node, port.nodeGuid, port.cmdType);
            CheckSource(graph, node, port.nodeGuidOp, port.cmdTypeOp);
        }
    }

    void CheckNode(const AIData& graph, const AIExcude& node) const {
        CheckCommand(node);
        CheckPorts(graph, node);
    }

    void CheckNode(const AIData& graph, const AITask& node) const {
        if (node.Vars.empty()) Report(NodePlace(node), "it never runs without a port for its delay");
        CheckPorts(graph, node);
    }

    void CheckPorts(const AIData& graph, const AIPortNode& node) const {
        for (const AI::DummyPort& port : node.Vars) CheckSource(graph, node, port.nodeGuid, port.cmdType);
    }

    // What a port reads or writes: a variable, or an argument of another node.
    void CheckSource(const AIData& graph, const AIBase& node, int guid, int cmdType) const {
        if (guid == AI::NoSource) return;

        // The cmdType says how guid is to be read: as a variable, of this graph or else a global
        // one, or as a node, which must also have the query cmdType if that is above 0.
        if (cmdType == AI::VariableSource) {
            if (!graph.GetVariable(guid) && !game.aiSystem()->GetGlobalVariable(guid))
                Report(NodePlace(node), "there is no variable", guid);
        } else if (AIBase* source = graph.GetBase(guid); !source) {
            Report(NodePlace(node), "there is no source node", guid);
        } else if (cmdType > 0 && !HasQuery(*source, cmdType)) {
            Report(NodePlace(node), (NodePlace(*source) + " has no query").c_str(), cmdType);
        }
    }

    // Only triggers and timers have queries; the ports of other nodes are read whatever the port's cmdType is. A
    // trigger also takes its event's own type.
    static bool HasQuery(AIBase& source, int cmdType) {
        const auto* trigger = source.As<AINode>();
        return !source.As<AIQueryNode>() || source.GetCmdType(cmdType) || (trigger && trigger->type == cmdType);
    }

    static std::string NodePlace(const AIBase& node) { return "node " + std::to_string(node.Guid); }

    // A query with another number of values is not evaluated, and the node does not run.
    void CheckQueries(const AIQueryNode& node) const {
        if (!node.cmdTypes) return;
        for (const CmdArgv& query : *node.cmdTypes) {
            const BattleCommand* known = BattleCommand::Find(query.type);
            const int needed = AIUtil::GetTypeArgvCount(query.type, true);
            const std::string name = "query " + std::to_string(query.type);
            // An unknown type is reported first, because the number of values means nothing for
            // it. A missing list is reported even when the number needed is 0.
            if (!known || !(known->use & BattleCommand::Query))
                Report(NodePlace(node), "there is no query", query.type);
            else if (!query.reqArgvs || std::ssize(*query.reqArgvs) != needed)
                Report(NodePlace(node) + ", " + name, "the number of values in reqArgvs must be", needed);
        }
    }

    // A command with another number of ports does nothing.
    void CheckCommand(const AIExcude& node) const {
        // These commands are valid even if BattleCommand doesn't know them. The range test depends
        // on the numeric order of the constants from RandomValue to Loop.
        const bool isBuiltIn =
            node.type == AIExcude::ReadVariable || (node.type >= AIExcude::RandomValue && node.type <= AIExcude::Loop);
        const BattleCommand* known = BattleCommand::Find(node.type);
        if (!isBuiltIn && (!known || !(known->use & BattleCommand::Node)))
            return Report(NodePlace(node), "there is no command", node.type);

        const int ports = AIUtil::GetTypeArgvCount(node.type, false), count = static_cast<int>(node.Vars.size());
        // A Loop may leave out one port: if the full number is 3, then 2 and 3 pass, while 1 and 4
        // are reported.
        const bool isOptional = node.type == AIExcude::Loop && count == ports - 1;
        if (count != ports && !isOptional)
            Report(NodePlace(node),
                ("the number of ports of command " + std::to_string(node.type) + " must be").c_str(), ports);
    }

    CombatGame& game;
    const BattleTables& tables;
    std::string file;
    std::set<std::string> checkedGraphs;
    bool isPlayable = true;
};

}

bool CheckCampaign(CombatGame& game, const CampaignPlan& plan, const std::vector<std::string>& layouts) {
    // All three passes run whatever the earlier ones found, so a single load logs the problems of
    // all of them.
    CampaignChecks checks(game);
    checks.CheckTables();
    checks.CheckPlan(plan, layouts);
    checks.CheckAIGraphs();
    return checks.IsPlayable();
}

}
