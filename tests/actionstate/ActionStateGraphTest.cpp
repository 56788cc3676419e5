/*
 * Tests whole action graphs: which state may cancel another, which one follows, how stances
 * inherit, and how graphs share data, are edited and are freed. The first case generates random
 * rules and compares the graph with RandomKind, a slow model that searches the raw data again for
 * each question. The later cases use small JSON graphs with known answers. StateFixture supplies
 * the manager, the game and the trace; global rules have to be set before a graph is built,
 * because building resolves the rules into links between states.
 */
#include "actionstate/IBodyPart.h"
#include "actionstate/StateFixture.h"
#include "engine/base/Log.h"

#include <map>
#include <random>

using namespace morvane;
using enum EActionStateType;

namespace {

// Random graph data, a template and global rules, with the results that the data alone gives.
struct RandomKind {
    // AttackGround is listed twice, so it comes up in two of six draws; it is one of the two types
    // whose tag matters in Find.
    static constexpr EActionStateType Types[] = {Idle, Run, Dizzy, AttackGround, AttackGround, HurtGroup};
    using Core = const ActionStateCore*;

    std::mt19937 random;
    ActionGraphData data;
    std::shared_ptr<GlobalSucceedAction> globals = std::make_shared<GlobalSucceedAction>();
    // Refers to an element of globals, so globals has to be declared first, and nothing may be
    // added to GraphTemplates later, as growth could move the element.
    GSA_ActionGraphTemplate& shared = globals->GraphTemplates.emplace_back();
    std::vector<std::string> stances; // in the graph's order
    // Runs on across the graph and the template, so the twenty states get the ids 0 to 19 and
    // unique names, by which Successors can tell them apart.
    uint16_t nextID = 0;

    explicit RandomKind(uint32_t seed) : random(seed) {
        shared.strName = data.action_template = "shared";
        Fill(data, {"a", "default", "b"});
        Fill(shared, {"b", "c"});
        stances = {"a", "default", "b", "c"};
        // In about a third of the seeds the template has no successor rules, which also switches
        // off the graph's own cancel rules in MayCancel.
        if (random() % 3 == 0) shared.succeed_action_state.clear();

        globals->Cancels = CancelRules();
        // One rule only: a repeated kind would end the loading of this list, which Successors does
        // not model.
        globals->Succeeds = {SucceedRule()};
        // Init sorts the states by cancel priority, and Find takes the first match, so it must run
        // after filling and before any expectation is worked out.
        data.Init();
    }

    GSA_StateData Kind() { return {Types[random() % std::size(Types)], static_cast<uint32_t>(random() % 3)}; }
    // Packs a kind into the number that successor rules use for their actions: type 31 with tag 1
    // becomes 1031. The type must stay below 1000 for Find to unpack it.
    static uint32_t Key(GSA_StateData kind) { return kind.tag * 1000 + static_cast<uint32_t>(kind.eType); }
    static uint32_t Key(Core core) { return Key(GSA_StateData{core->type, core->tag}); }

    std::vector<GSA_CanceldData> CancelRules() {
        std::vector<GSA_CanceldData> rules;
        // Origins may repeat within the five rules. For the global rules each of them counts, for
        // the graph's own only the first.
        for (int i = 0; i < 5; ++i) rules.push_back({Kind(), std::vector{Kind(), Kind(), Kind()}});
        return rules;
    }
    GSA_SucceedData SucceedRule() {
        // One to five slots, so some rules end before the four slots that the test asks for.
        GSA_SucceedData rule{Kind(), std::vector<GSA_ContinueData>(1 + random() % 5)};
        for (GSA_ContinueData& slot : rule.continues) {
            // Gives -1 to 2. The inner cast keeps the subtraction signed; unsigned, 0 - 1 would
            // wrap.
            slot.loop = static_cast<int16_t>(static_cast<int>(random() % 4) - 1);
            for (auto count = random() % 3; count > 0; --count) slot.items.push_back({Key(Kind())});
        }
        return rule;
    }
    void Fill(IActionGraphData& target, std::vector<std::string> names) {
        const char* parents[] = {"", "a", "b", "c", "default", "unknown"}; // cycles come up by themselves
        for (const std::string& name : names) {
            ActionStateStanceDesc& stance = target.stance_desc.emplace_back();
            stance.stance_name = name;
            // An empty parent ends the chain, and "unknown" names a stance that does not exist,
            // which must end it as well.
            stance.inherit_stance = parents[random() % std::size(parents)];
            for (int i = 0; i < 4; ++i) {
                ActionStateCore& core = stance.stance_action_state_core.emplace_back();
                // A kind may come up twice in one stance, so the order of the states decides which
                // one a lookup finds.
                const GSA_StateData kind = Kind();
                core.id = nextID++;
                core.name = "s" + std::to_string(core.id);
                core.type = kind.eType;
                core.tag = static_cast<uint16_t>(kind.tag);
                core.duration = 1;
                core.cancle_priority = static_cast<int16_t>(random() % 3);
                core.cancle_on_hit = random() % 5 == 0;
                // An end of 0 means no limit; 0.5 is exactly the time that the test sets for a
                // late state.
                core.cancle_end = random() % 3 == 0 ? 0.5f : 0;
            }
        }
        target.action_state_cancle = CancelRules();
        for (int i = 0; i < 6; ++i) target.succeed_action_state.push_back(SucceedRule());
    }

    // Finds the first state for a key in a stance, trying the graph before the template and then,
    // if asked, the parent stances. The tag counts for AttackGround and HurtGroup alone: key 2031
    // needs tag 2, while an Idle state is found whatever its tag.
    Core Find(std::string stance, uint32_t key, bool inherits) const {
        const auto type = static_cast<EActionStateType>(key % 1000);
        const bool isTagged = type == AttackGround || type == HurtGroup;
        // Ten hops are more than the four stances can chain without repeating, so the limit ends
        // cycles without cutting a real chain short.
        for (int hops = 0; hops < (inherits ? 10 : 1); ++hops) {
            std::optional<std::string> parent;
            for (const IActionGraphData* source : std::array<const IActionGraphData*, 2>{&data, &shared})
                for (const ActionStateStanceDesc& desc : source->stance_desc) {
                    if (desc.stance_name != stance) continue;
                    // If both sources describe the stance, the graph's parent wins, because the
                    // graph is searched first.
                    if (!parent) parent = desc.inherit_stance;
                    for (const ActionStateCore& core : desc.stance_action_state_core)
                        if (core.type == type && (!isTagged || Key(&core) == key)) return &core;
                }
            stance = parent.value_or("");
        }
        return nullptr;
    }

    bool MayCancel(Core next, Core running, bool hasHit, bool isLate) const {
        // These two conditions of the running state come first, so neither a higher priority nor a
        // rule can override them.
        if ((running->cancle_on_hit && !hasHit) || (running->cancle_end > 0 && isLate)) return false;
        // Strictly lower: states of equal priority need a rule to cancel each other.
        if (running->cancle_priority < next->cancle_priority) return true;

        for (const GSA_CanceldData& rule : globals->Cancels)
            for (GSA_StateData kind : *rule.states)
                if (Key(rule.origin) == Key(next) && Key(kind) == Key(running)) return true;

        // The graph's own first rule for that kind counts in the last stance, once the template has walked the stances.
        if (shared.succeed_action_state.empty()) return false;
        for (const GSA_CanceldData& rule : data.action_state_cancle) {
            if (Key(rule.origin) != Key(next)) continue;
            // Returns at the first rule with this origin, even if a later one would allow the
            // cancel.
            return std::ranges::any_of(*rule.states, [&](GSA_StateData kind) {
                // The rule's kind is resolved to a state first, and that state's key is compared.
                // If the rule names Run with tag 2 but the stance finds Run with tag 0, the rule
                // applies to running states with tag 0.
                Core found = Find(stances.back(), Key(kind), true);
                return found && Key(found) == Key(running);
            });
        }
        return false;
    }

    // Lists the expected names in the order in which the graph collects them: template rules,
    // global rules, then its own. Order and duplicates matter, as the test compares the lists
    // entry by entry.
    std::vector<std::string> Successors(const std::string& stance, const std::string& parent, size_t slot) const {
        std::vector<std::string> names;
        using Rules = const std::vector<GSA_SucceedData>*;
        for (Rules rules :
            std::array<Rules, 3>{&shared.succeed_action_state, &globals->Succeeds, &data.succeed_action_state})
            for (const GSA_SucceedData& rule : *rules) {
                // Only global rules look into parent stances; the others need both the parent
                // state and the successor in the stance itself.
                const bool inherits = rules == &globals->Succeeds;
                Core owner = Find(stance, Key(rule.parent), inherits);
                // The rule counts only for the state that the lookup picks; another state of the
                // same kind in the stance gets nothing from it.
                if (!owner || owner->name != parent || slot >= rule.continues.size()) continue;

                // An action that finds no state is left out, so a slot can end up shorter than its
                // rule.
                for (const GSA_ContinueData::Action& item : rule.continues[slot].items)
                    if (Core next = Find(stance, item.action, inherits)) names.push_back(next->name);
            }
        return names;
    }
};

std::string NameOf(const ActionState* state) { return state ? state->GetCore()->name : "-"; }

}

TEST_CASE_FIXTURE(StateFixture, "action graph: cancels and successors equal a naive reading of random data") {
    int cancels = 0, successors = 0;
    for (uint32_t seed = 0; seed < 60; ++seed) {
        CAPTURE(seed);
        RandomKind kind(seed);
        manager.SetGlobalSucceedAction(kind.globals);
        ActionStateGraph& graph = Build(kind.data);
        CHECK(graph.GetCurrentStance()->_strName == "default");

        for (auto& [name, running] : graph.GetActionStateMap()) {
            const bool hasHit = kind.random() % 2, isLate = kind.random() % 2;
            // 0.5 equals the cancel end, which shows that the limit itself already counts as too
            // late.
            running->SetDelta(isLate ? 0.5f : 0.2f, false);
            // One entry in the Attack layer is enough for the state to count as having hit.
            if (hasHit) running->GetOnHitActorLayerMapArray().Add(EVolumeType::Attack, 0, 1);

            for (auto& [nextName, next] : graph.GetActionStateMap()) {
                const bool expected = kind.MayCancel(next->GetCore(), running->GetCore(), hasHit, isLate);
                // Runs before the stance is switched below; the expectation does not depend on the
                // current stance.
                REQUIRE(graph.CanCancleTargetActionState(next, running) == expected);
                cancels += expected;
            }
        }

        for (const std::string& stance : kind.stances) {
            graph.SwitchStance(stance);
            for (auto& [name, state] : graph.GetActionStateMap()) {
                for (size_t slot = 0; slot < 4; ++slot) {
                    std::vector<std::string> names;
                    // A missing list and an empty one are treated alike, as no names.
                    if (const auto* items = graph.GetSucceedActionStates(state, static_cast<ESucceedActionState>(slot)))
                        for (const SucceedAction::Item& item : *items) names.push_back(NameOf(item.pState));
                    REQUIRE(names == kind.Successors(stance, name, slot));
                    successors += static_cast<int>(names.size());
                }
            }
        }
        ActionNewPool::FreeActionStateGraph(&graph); // the next one is built from its parts
    }
    // Guards against random data so sparse that the comparisons above would pass without testing
    // much.
    CHECK(cancels > 1000);
    CHECK(successors > 500);
}

// The rule lets tag 1 of type 31 be followed by type 0 or by itself, 1031, with two loops. Numbers
// in short brackets fill the fields in order, so [31, 1] is type and tag.
static const char* const Fighter = R"({"stance_desc": [
    {"stance_name": "armed", "inherit_stance": "default", "fast_run_speed": 9, "stance_action_state_core": [
        {"name": "cut", "id": 3, "type": 31, "tag": 1, "cancle_priority": 5},
        {"name": "feint", "id": 4, "type": 31, "tag": 2, "cancle_priority": 9, "bDummy": true}]},
    {"stance_name": "default", "run_speed": 4, "turn_speed": 1, "stance_action_state_core": [
        {"name": "idle", "id": 0, "duration": 1}, {"name": "jab", "id": 1, "type": 31, "tag": 1, "cancle_priority": 3}]}],
    "succeed_action_state": [{"parent": [31, 1], "continues": [{"items": [[0], [1031]], "loop": 2}]}]})";

TEST_CASE_FIXTURE(StateFixture, "action graph: lookups and speeds inherit") {
    ActionStateGraph& graph = BuildJson(Fighter);
    CHECK(graph.GetCurrentStance()->_strName == "default"); // although it is stored last
    CHECK_FALSE(graph.SwitchStance("default"));
    REQUIRE(graph.SwitchStance("armed"));

    // The armed stance has no Idle state, so this comes from its parent; the tag 5 is ignored for
    // this type.
    CHECK(NameOf(graph.GetActionState(Idle, 5, true)) == "idle");
    CHECK(NameOf(graph.GetSingleActionState(Idle, false)) == "-");
    CHECK(NameOf(graph.FindActionState("idle", true, false)) == "idle");
    // With the same flags the name above reaches the parent stance, but the id 0 of the same state
    // does not.
    CHECK(NameOf(graph.FindActionState(0u, true, false)) == "-");
    CHECK(graph.GetRunSpeed() == 4);
    CHECK(graph.GetFastRunSpeed() == 9);
    CHECK(graph.GetTurnTime() == 0);

    bool hasTag = false;
    // Picks the lowest priority strictly above the given one, parents included: above -1 that is
    // jab with 3, above 3 it is cut with 5, and above 5 there is nothing.
    CHECK(NameOf(graph.GetTypeActionTagPriority(AttackGround, 1, -1, hasTag)) == "jab");
    CHECK(NameOf(graph.GetTypeActionTagPriority(AttackGround, 1, 3, hasTag)) == "cut");
    CHECK(NameOf(graph.GetTypeActionTagPriority(AttackGround, 1, 5, hasTag)) == "-");
    CHECK(hasTag);
    // The dummy is returned although its priority 9 is below 99, and hasTag turns false to tell
    // the caller so.
    CHECK(NameOf(graph.GetTypeActionTagPriority(AttackGround, 2, 99, hasTag)) == "feint");
    CHECK_FALSE(hasTag);

    graph.ReNameStance("default", "bare");
    // The armed stance has no run speed, so this also shows that its link to the parent followed
    // the new name.
    CHECK(graph.GetRunSpeed() == 4);
    graph.FindStance("bare")->_strInheritStance = "armed";
    CHECK(graph.GetJumpVerticalSpeed() == 0); // the cycle ends
}

TEST_CASE_FIXTURE(
    StateFixture, "action graph: the battle's seed decides the successor, which takes the rule's loop count") {
    ActionStateGraph& graph = BuildJson(Fighter);
    // Seeds the game anew and draws twenty successors of jab, id 1. With two candidates for each
    // draw, equal strings for different seeds are very unlikely.
    auto draw = [&](uint32_t seed) {
        game->SetRandomSeed(seed);
        std::string names;
        for (int i = 0; i < 20; ++i)
            names += NameOf(
                graph.GetSucceedActionState(graph.FindActionState(1u, false, false), ESucceedActionState::OnEnd));
        return names;
    };
    CHECK(draw(7) == draw(7));
    CHECK(draw(7) != draw(8));

    ActionState& idle = *graph.FindActionState("idle", false, false);
    Begin(idle);
    // The state sets no loop count of its own; the 2 was put there when a draw picked it. The two
    // differing strings imply that idle was picked at least once.
    CHECK(idle.GetLoop() == 2);
}

TEST_CASE_FIXTURE(StateFixture, "action graph: kinds that share a template keep their own hit boxes, across a reload") {
    SetGlobals(R"({"Events": [{"eType": 0, "eventCore": {"Triggers": [{"idValue": 8}]}}],
        "GraphTemplates": [{"strName": "t", "stance_desc": [{"stance_name": "default", "stance_action_state_core": [
            {"name": "idle", "duration": 1, "frame": [{"frameID": 1, "duration": 1}, {"frameID": 2, "duration": 1}]}]}]}]})");
    // Both kinds take their state from template "t" and differ only in their frames.
    auto idleOf = [&](const std::string& frames) -> ActionState& {
        return *BuildJson(R"({"action_template": "t", "frames": )" + frames + "}").GetSingleActionState(Idle, false);
    };
    auto firstFrame = [](ActionState& state) {
        std::vector<const BoundFrame*> active;
        // The frame with the higher body part priority comes first, so wolf gives frame 1 and crab
        // frame 2. Bindings shared through the template would give both the same frame.
        state.GetCurrentFrameArray(active);
        return active.at(0)->pFrame->name;
    };

    ActionState& wolf = idleOf(R"([{"id": 1, "name": "snout", "bodyPartPriority": 1}, {"id": 2}])");
    Begin(wolf);
    ActionState& crab = idleOf(R"([{"id": 1}, {"id": 2, "name": "claw", "bodyPartPriority": 1}])");
    Begin(crab);
    // The manager drops its data while both states are active, so they must keep alive whatever
    // they still use, including the global event that fires as fire8 below.
    manager.Destroy();

    Run(wolf, 1);
    CHECK(firstFrame(wolf) == "snout");
    CHECK(firstFrame(crab) == "claw");
    CHECK(trace.Take() == "begin begin fire8");
}

TEST_CASE_FIXTURE(StateFixture, "action graph: a successor keeps its own loop count unless the rule has one") {
    ActionStateGraph& graph = BuildJson(R"({"stance_desc": [{"stance_name": "default", "stance_action_state_core": [
        {"id": 1, "name": "hurt", "type": 65, "duration": 0.5}, {"id": 2, "name": "rise", "type": 37, "duration": 0.5}]}],
        "succeed_action_state": [{"parent": {"eType": 65}, "continues": [{"items": [{"action": 37}]}]}]})");
    // The rule gives no loop count, and this lookup must not write a default over the one in rise.
    ActionState& rise = *graph.GetSucceedActionState(
        graph.GetSingleActionState(EActionStateType::BackHurt, true), ESucceedActionState::OnEnd);
    Begin(rise);
    // Long enough for one pass of 0.5; with an endless loop the state would still be running.
    Run(rise, 6);
    CHECK_FALSE(rise.IsRunning());
}

TEST_CASE_FIXTURE(StateFixture, "action graph: a repeated global successor rule ends only that list") {
    // Has to exist before the globals are loaded, as the message is logged during loading.
    log::Capture log;
    SetGlobals(R"({"Succeeds": [{"parent": [31, 1], "continues": [{}]}, {"parent": [31, 1], "continues": [{}]},
        {"parent": [1], "continues": [{}]}], "Cancels": [{"origin": [1], "states": [[0]]}]})");

    CHECK(log.Has("has common succeed action state[type=AttackGround]"));
    CHECK(manager.IsGolbalSucceed(AttackGround, 1));
    // This rule stands behind the repeated one and is lost with the rest of the list, while the
    // cancel rules still load.
    CHECK_FALSE(manager.IsGolbalSucceed(EActionStateType::Run, 0));
    CHECK(manager.GlobalCancelStates().Count() == 1);
}

TEST_CASE_FIXTURE(StateFixture, "action graph: editing one graph leaves the others of its kind alone") {
    manager.AddActionGraph("fighter", std::make_shared<ActionGraphData>(Parse<ActionGraphData>(Fighter)));
    // Both graphs come from the same registered data, so an edit that reached the shared data
    // would show in the other one.
    for (int i = 0; i < 2; ++i) graphs.push_back(manager.CreateActionStateGraph("fighter", game.get()));
    ActionStateGraph &edited = *graphs[0], &other = *graphs[1];

    ActionState& jab = *edited.FindActionState("jab", true, true);
    // A name already in use is refused, and the state keeps its old one.
    CHECK_FALSE(manager.ChangeActionStateName(edited, jab, "idle"));
    CHECK(manager.ChangeActionStateName(edited, jab, "poke"));
    CHECK(manager.ChangeActionStateID(edited, jab, 7));
    CHECK(NameOf(edited.FindActionState(7u, false, false)) == "poke");
    CHECK(NameOf(other.FindActionState(1u, false, false)) == "jab");

    // The ids 0, 3, 4 and 7 are taken now that jab has moved from 1 to 7, so 1 is the lowest free
    // one.
    CHECK(manager.GetAvailableActionStateIDInGraph(edited) == 1);
    CHECK(manager.CreateActionStateInGraph(edited, "cut", 1, true) == nullptr);
    ActionState* kick = manager.CreateActionStateInGraph(edited, "kick", 1, true);
    CHECK(edited.FindActionState("kick", true, false) == kick);
    // Frees the id as well; kick must not be used after this.
    manager.DeleteActionStateFromGraph(edited, *kick);
    CHECK(manager.ActionStateIDAvailable(edited, 1));
}

namespace {
// One object plays both the model that lists its body parts and the single part in that list. It
// records the frame it is given and counts how often it is broken; the remaining methods are stubs
// that the interface demands.
struct Limb : Tracked, IBodyPart, IBodyPartBinder {
    std::string name = "tail";
    const StateFrame* frame = nullptr;
    int breaks = 0;

    int GetBodyPartsCount() const override { return 2; }
    // Index 0 is null although the count is 2, so binding has to skip empty places.
    IBodyPart* GetBodyParts(int index) const override { return index == 1 ? const_cast<Limb*>(this) : nullptr; }

    const std::string& GetName() const override { return name; }
    void SetStateFrame(const StateFrame* value) override { frame = value; }
    const StateFrame* GetStateFrame() const override { return frame; }
    void Brocken() override { ++breaks; }

    uint32_t GetBodyID() const override { return 0; }
    uint32_t GetFrameID() const override { return 0; }
    void Reset(bool) override {}
    void OnHit() override {}
    Vector3 GetPosition() const override { return {}; }
    Vector3 GetEulerAngle() const override { return {}; }
    void SetCentroid(Transform*) override {}
    Transform* GetTransform() const override { return nullptr; }
    AInstanceAble* GetAmiPoint() const override { return nullptr; }
    void UpdateAmiPoint(const std::string&) override {}
    void ApplayEffect(const std::string&, float, const SharedCurve&, const SharedCurve&, const SharedCurve&,
        const SharedCurve&) override {}
    void ApplayRimEffect(const std::string&, float, const SharedCurve&) override {}
    void SetPropertyColor(const std::string&, const Color&) override {}
    void SetPropertyFloat(const std::string&, float) override {}
    EBodyPartState GetState() const override { return {}; }
    void OnActionStateBegin(ActionState*) override {}
    void OnActionStateEnd(ActionState*) override {}
};
}

TEST_CASE_FIXTURE(StateFixture, "action graph: body parts bind to the frames that name them") {
    ActionStateGraph& graph = BuildJson(R"({"frames": [{"id": 1, "bind_slot": "tail", "bodyPartID": 4},
        {"id": 2, "bind_slot": "tail", "bodyPartID": 268435455}, {"id": 3, "bind_slot": "head", "bodyPartID": 5}]})");
    {
        Limb tail;
        graph.SetBodyParts(&tail);
        // Frames 1 and 2 both name this slot, and the part must end up with frame 1.
        CHECK(tail.frame == graph.GetStateFrame(1));
        CHECK(graph.GetBodyPartFrameBySlot("tail") == &tail);

        // Id 5 belongs to the frame for "head", which has no part, so this call must leave the
        // tail alone.
        graph.BorenBodyByID(5);
        graph.BorenBodyByID(4);
        CHECK(tail.breaks == 1);
    }
    CHECK(graph.GetBodyPartFrameByBodyID(4) == nullptr); // the model has gone
}

TEST_CASE_FIXTURE(StateFixture, "action graph: a callback may free the graph that is being reset") {
    // The reference turns null when the graph is freed, which a plain pointer would not show.
    const Ref<ActionStateGraph> graph = &BuildJson(R"({"stance_desc": [{"stance_name": "default",
        "stance_action_state_core": [{"name": "a", "duration": 1}, {"name": "b", "id": 1, "duration": 1}]}]})");
    // Two states are started, so one may still be waiting for its reset when the graph disappears.
    for (auto& [name, state] : graph->GetActionStateMap()) {
        Begin(*state);
        state->Stuck(0.5f, 0);
    }

    bool isFreed = false;
    // Installed after the states have begun, so that only words from the reset can free the graph.
    trace.onWord = [&](const std::string&, ActionState&) {
        // The flag is set before the graph is freed, so words traced while freeing do not free it
        // a second time.
        if (!std::exchange(isFreed, true)) ActionNewPool::FreeActionStateGraph(graph.Get());
    };
    graph->Reset();
    CHECK(graph.Get() == nullptr);
}
