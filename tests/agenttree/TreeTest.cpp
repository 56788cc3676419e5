/*
 * Runs agent trees built from short JSON texts and compares the order of their actions with an
 * expected trace. Read gives each tree the same set of variables, Load hands the data to the
 * manager, and Script receives the actions with codes from 1001 up, writes them down and can run a
 * reaction of the test. Tick moves the clock and the manager together, so a wait of 0.5 s ends in
 * the third tick of 0.2 s. Further tests cover events, nested calls, unloading in the middle of a
 * run, endless loops, random graphs and allocations.
 */
#include "MakeVariable.h"

#include "agenttree/AgentTreeManager.h"
#include "agenttree/AgentTreeUtl.h"
#include "Allocations.h"
#include "engine/base/Log.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Random.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneText.h"

#include <set>

using namespace morvane;
using namespace morvane::AT;

namespace {

AgentTreeManager& manager = AgentTreeManager::getInstance();

// A script module that traces the actions it receives as "1001(5,0.5) ", with "| " before each tick.
class Script : public Tracked, public AgentTreeDoActionCallback {
public:
    Script() { manager.Register(this); }

    std::string trace;
    // Reactions by action code. They run inside OnAction, so they can call back into the task, the
    // tree or the manager while the walk is still going on.
    std::map<int, std::function<void(AgentTreeTask&, ActionNode&)>> does;

    // Writes the action down before it runs the reaction, so actions that the reaction starts come
    // later in the trace. An input without a variable is traced as "none"; one without a string
    // form leaves nothing between the brackets, as in "1001() ".
    bool OnAction(AgentTreeTask* pTask, ActionNode* pNode, int) override {
        trace += std::to_string(pNode->actionType);
        for (size_t i = 0; i < pNode->inArgvs.size(); ++i) {
            Variable* argument = pNode->GetInVariableByIndex(static_cast<int>(i), pTask);
            trace += (i ? "," : "(") + (argument ? ValueText(*argument) : "none");
        }
        trace += pNode->inArgvs.empty() ? " " : ") ";
        if (auto found = does.find(pNode->actionType); found != does.end()) found->second(*pTask, *pNode);
        return true;
    }
    // Marks the tick before anything runs, so what stands before the first "| " happened outside
    // of ticks. The clock goes first, because the update must see the new time. Returns the trace
    // and clears it; with a count of 0 it does only that.
    std::string Tick(int count = 1, float seconds = 0.2f) {
        for (; count > 0; --count) {
            trace += "| ";
            theClock.Advance(seconds);
            manager.Update(seconds);
            DestroyDue();
        }
        return std::exchange(trace, "");
    }
};

// `text` holds the members of the JSON object. All test trees have the same variables.
std::shared_ptr<AgentTreeCoreData> Read(const std::string& text) {
    auto data = std::make_shared<AgentTreeCoreData>();
    // These end with a comma, so `text` must hold at least one member. An integer without a
    // default starts at 0: 10 is 0, 11 is 1, 12 is 2, 14 is 4 and 15 is 5, which is where the
    // numbers in the traces come from. Variable 1 holds the usual wait of 0.5 s.
    std::string locals = R"("bEnable": true, "Locals": {
        "varVariableFloat": [{"GUID": 1, "mValueDef": 0.5}, {"GUID": 2}],
        "varVariableInt": [{"GUID": 10}, {"GUID": 11, "mValueDef": 1}, {"GUID": 12, "mValueDef": 2}, {"GUID": 13, "flags": 4},
            {"GUID": 14, "mValueDef": 4, "flags": 64}, {"GUID": 15, "mValueDef": 5}],
        "varVariableUser": [{"GUID": 20, "hashCode": 1}, {"GUID": 21}],
        "varVariableObject": [{"GUID": 22}],
        "varVariableDelegate": [{"GUID": 23, "Actions": [98, 99]}],
        "varVariableIntList": [{"GUID": 24, "mValueDef": [7, 8]}]}, )";
    REQUIRE_EQ(FromJson("{" + locals + text + "}", *data), "");
    return data;
}
AgentTree* Load(const std::string& text) { return manager.LoadAT(Read(text)); }

// A start task whose first node is 1.
const std::string Start = R"("Tasks": [{"EnterNode": {"ActionGUID": 1}}], )";

}

TEST_CASE("Trees run their nodes tick by tick") {
    // In "Where repeats", Enter runs the first round and raises variable 10 to 1, the first tick
    // raises it to 2, and in the second tick 2 fails the test against 2, so the next node runs. In
    // the Switch case the first portal compares 2 with 2 and fails, and the second compares 2 with
    // 1 and passes. That portal names action 4 twice, but it runs once, after 5. The third portal
    // is not tried.
    struct {
        // `trace` begins with what Enter runs and has one "| " per tick. Of the built-in codes, 62
        // waits for the seconds in its argument, 31 adds the second argument to the first, and 70
        // to 77 are the branching nodes that the case names describe.
        const char *name, *nodes, *trace;
    } const cases[] = {
        {"A wait ends with the tick that completes it",
            R"({"GUID": 1, "actionType": 62, "inArgvs": [{"guid": 1}], "nextActionsID": [2]}, {"GUID": 2, "actionType": 1002})",
            "| | | 1002 | "},
        {"A wait in a loop waits in each round",
            R"({"GUID": 1, "actionType": 1001, "nextActionsID": [2]},
               {"GUID": 2, "actionType": 62, "inArgvs": [{"guid": 1}], "nextActionsID": [1]})",
            "1001 | | | 1001 | "},
        {"A branch may begin with a wait",
            R"({"GUID": 1, "actionType": 71, "inArgvs": [{"guid": 12}], "nextActionsID": [2], "condition": {"portals": [{"ActionGuid": 3}]}},
               {"GUID": 2, "actionType": 1002}, {"GUID": 3, "actionType": 62, "inArgvs": [{"guid": 1}], "nextActionsID": [4]},
               {"GUID": 4, "actionType": 1004})",
            "1002 | | | 1004 | "},
        {"Where waits with its branch, and then tests again",
            R"({"GUID": 1, "actionType": 72, "inArgvs": [{"guid": 10}], "nextActionsID": [2], "condition": {"portals": [
                   {"opType": 5, "argv": {"guid": 11}, "ActionGuid": 3}]}},
               {"GUID": 2, "actionType": 1002}, {"GUID": 3, "actionType": 62, "inArgvs": [{"guid": 1}], "nextActionsID": [4]},
               {"GUID": 4, "actionType": 31, "inArgvs": [{"guid": 10}, {"guid": 11}], "nextActionsID": [5]},
               {"GUID": 5, "actionType": 1005, "inArgvs": [{"guid": 10}]})",
            "| | | 1005(1) | 1002 "},
        {"If waits until a branch passes",
            R"({"GUID": 1, "actionType": 1001, "nextActionsID": [2, 3]},
               {"GUID": 2, "actionType": 70, "inArgvs": [{"guid": 10}], "condition": {"portals": [
                   {"opType": 8, "argv": {"guid": 12}, "ActionGuid": 5}, {"opType": 8, "argv": {"guid": 11}, "ActionGuid": 6}]}},
               {"GUID": 3, "actionType": 62, "inArgvs": [{"guid": 1}], "nextActionsID": [4]},
               {"GUID": 4, "actionType": 31, "inArgvs": [{"guid": 10}, {"guid": 12}]},
               {"GUID": 5, "actionType": 1005, "inArgvs": [{"guid": 10}]}, {"GUID": 6, "actionType": 1006})",
            "1001 | | | | 1005(2) "},
        {"Switch runs the first branch that passes and goes on",
            R"({"GUID": 1, "actionType": 71, "inArgvs": [{"guid": 12}], "nextActionsID": [2], "condition": {"portals": [
                   {"opType": 4, "argv": {"guid": 12}, "ActionGuid": 3},
                   {"opType": 4, "argv": {"guid": 11}, "ActionGuid": 4, "excudeActions": [5, 4]}, {"ActionGuid": 3}]}},
               {"GUID": 2, "actionType": 1002}, {"GUID": 3, "actionType": 1003}, {"GUID": 4, "actionType": 1004, "nextActionsID": [6]},
               {"GUID": 5, "actionType": 1005}, {"GUID": 6, "actionType": 1006})",
            "1005 1004 1006 1002 | | | | "},
        {"Where repeats while its test passes",
            R"({"GUID": 1, "actionType": 72, "inArgvs": [{"guid": 10}], "nextActionsID": [2], "condition": {"portals": [
                   {"opType": 5, "argv": {"guid": 12}, "excudeActions": [3]}]}},
               {"GUID": 2, "actionType": 1002}, {"GUID": 3, "actionType": 31, "inArgvs": [{"guid": 10}, {"guid": 11}], "nextActionsID": [4]},
               {"GUID": 4, "actionType": 1004, "inArgvs": [{"guid": 10}]})",
            "1004(1) | 1004(2) | 1002 | | "},
        {"Parallel runs every branch that passes",
            R"({"GUID": 1, "actionType": 73, "inArgvs": [{"guid": 12}], "nextActionsID": [2], "condition": {"portals": [
                   {"ActionGuid": 3}, {"opType": 4, "argv": {"guid": 12}, "ActionGuid": 3}, {"ActionGuid": 4}]}},
               {"GUID": 2, "actionType": 1002}, {"GUID": 3, "actionType": 1003}, {"GUID": 4, "actionType": 1004})",
            "1003 1004 1002 | | | | "},
        {"Sync ends once nothing more completes",
            R"({"GUID": 1, "actionType": 74, "inArgvs": [{"guid": 12}], "outArgvs": [{}], "nextActionsID": [2], "condition": {"portals": [
                   {"ActionGuid": 3}, {"opType": 8, "argv": {"guid": 12}, "ActionGuid": 4}]}},
               {"GUID": 2, "actionType": 1002}, {"GUID": 3, "actionType": 1003}, {"GUID": 4, "actionType": 1004})",
            "1003 1004 | 1002 | | | "},
        {"FrameDo repeats for so many seconds",
            R"({"GUID": 1, "actionType": 75, "inArgvs": [{"guid": 1}], "outArgvs": [{"guid": 2}], "nextActionsID": [2],
                   "condition": {"portals": [{"opType": 4, "argv": {"guid": 12}, "ActionGuid": 3}]}},
               {"GUID": 2, "actionType": 1002, "inArgvs": [{"guid": 2}]}, {"GUID": 3, "actionType": 1003})",
            "1003 | 1003 | 1003 | 1002(0) | "},
        {"IfOr waits for one of its inputs and IfAnd for all",
            R"({"GUID": 1, "actionType": 1001, "nextActionsID": [2, 3, 4]},
               {"GUID": 2, "actionType": 76, "inArgvs": [{"guid": 11}, {"guid": 12}], "nextActionsID": [5],
                   "condition": {"portals": [{"opType": 8, "argv": {"guid": 12}}, {"opType": 8, "argv": {"guid": 12}}]}},
               {"GUID": 3, "actionType": 77, "inArgvs": [{"guid": 11}, {"guid": 12}], "nextActionsID": [6],
                   "condition": {"portals": [{"opType": 8, "argv": {"guid": 12}}, {"opType": 8, "argv": {"guid": 12}}]}},
               {"GUID": 4, "actionType": 62, "inArgvs": [{"guid": 1}], "nextActionsID": [7]},
               {"GUID": 5, "actionType": 1005}, {"GUID": 6, "actionType": 1006},
               {"GUID": 7, "actionType": 30, "inArgvs": [{"guid": 11}, {"guid": 12}]})",
            "1001 1005 | | | | 1006 "},
        {"A port follows the node that produced its value",
            R"({"GUID": 1, "actionType": 1001, "inArgvs": [{"guid": 10, "dummys": [{"actionGuid": 2, "varGuid": 12}, {"actionGuid": 3, "varGuid": 14}]}],
                   "nextActionsID": [2]},
               {"GUID": 2, "actionType": 1002, "outArgvs": [{}], "nextActionsID": [4]}, {"GUID": 3, "actionType": 1003, "outArgvs": [{}]},
               {"GUID": 4, "actionType": 1004, "inArgvs": [{"guid": 10, "dummys": [{"actionGuid": 2, "varGuid": 12}, {"actionGuid": 3, "varGuid": 14}]},
                   {"guid": 10, "refPortID": 9}, {"guid": 10, "refPortID": 9, "dummys": [{"actionGuid": 3, "varGuid": 14}]}]})",
            "1001(4) 1002 1004(2,5,5) | | | | "},
        {"Missing nodes and variables are skipped",
            R"({"GUID": 1, "actionType": 10, "inArgvs": [{"guid": 77}], "nextActionsID": [66, 2]}, {"GUID": 2, "actionType": 1002, "inArgvs": [{}]})",
            "1002(none) | | | | "},
    };
    for (auto& one : cases) {
        CAPTURE(std::string(one.name));
        Script script;
        AgentTree* tree =
            Load(Start + R"("RefPorts": [{"id": 9, "varGuid": 15}], "vNodes": [)" + std::string(one.nodes) + "]");
        REQUIRE(tree);
        tree->Enter();
        // Four ticks are one more than a wait of 0.5 s needs, so an action that wrongly runs again
        // after it would show.
        CHECK_EQ(script.Tick(4), one.trace);
        // The manager is shared by all cases. A tree left loaded would be ticked in the next one
        // as well and could add to its trace.
        manager.UnloadAT(tree);
    }
}

namespace {
// Custom tasks on event type 5: a task for id 7, one for the name "door" and one without any key.
const std::string Events = R"("Tasks": [
    {"type": 3, "EnterNode": {"EnterType": 5, "CustomID": 7, "Param": {"guid": 20}, "ActionGUID": 1}},
    {"type": 3, "EnterNode": {"EnterType": 5, "CustomID": 8, "CustomName": "door", "Param": {"guid": 22}, "ActionGUID": 2}},
    {"type": 3, "EnterNode": {"EnterType": 6, "CustomID": 7, "ActionGUID": 1}}],
    "vNodes": [{"GUID": 1, "actionType": 1001, "nextActionsID": [3]}, {"GUID": 2, "actionType": 1002},
               {"GUID": 3, "actionType": 62, "inArgvs": [{"guid": 1}], "nextActionsID": [4]}, {"GUID": 4, "actionType": 1004}])";

struct Hit {
    int damage = 0;
};
}

TEST_CASE("Events start custom tasks by id and name and scene object") {
    Script script;
    SceneObject& door = Scenes::Active().Add("door");
    auto data = Read(Events);
    // The third task gets its scene object here. Its event type is 6, which is why Execute(5,
    // &door) below finds nothing.
    data->Tasks[2].EnterNode.CustomGO = &door;
    AgentTree *tree = manager.LoadAT(data), *disabled = Load(Events);
    // A disabled tree must stay silent. If it answered too, the traces below would show the
    // actions twice.
    disabled->Enable(false);

    CHECK_FALSE(AgentTreeManager::Execute(5, 0));
    CHECK_FALSE(AgentTreeManager::Execute(5, 9));
    CHECK_FALSE(AgentTreeManager::Execute(4, 7));
    CHECK_FALSE(AgentTreeManager::Execute(5, ""));
    CHECK_FALSE(AgentTreeManager::Execute(5, &door));
    CHECK_EQ(script.trace, "");

    CHECK(AgentTreeManager::Execute(5, 7, Hit{3})); // also before the first tick
    auto* parameter = tree->GetVariable<VariableUser>(20);
    REQUIRE(parameter->mValue.Get<Hit>());
    CHECK_EQ(parameter->mValue.Get<Hit>()->damage, 3);
    CHECK(AgentTreeManager::Execute(5, "door", &door));
    CHECK_EQ(tree->GetVariable<VariableObject>(22)->ToObject<SceneObject>(), &door);
    // The wait begins with the event and not with the first tick, so 1004 follows in the third
    // tick, at 0.6 s.
    CHECK_EQ(script.Tick(4), "1001 1002 | | | 1004 | ");
    CHECK(AgentTreeManager::Execute(6, &door));
    CHECK(tree->ExecuteCustom(8));
    CHECK(tree->ExecuteCustom("door"));
    CHECK(tree->ExecuteCustom(&door));
    // The cast picks the overload for event types, which starts both tasks of type 5. A plain int
    // would be taken as an id.
    CHECK(tree->ExecuteCustom(uint16_t(5)));
    CHECK_FALSE(tree->ExecuteCustom(-1));
    CHECK_EQ(script.Tick(), "1001 1002 1002 1001 1001 1002 | ");

    manager.Register(&script);
    AgentTreeManager::Execute(5, "door");
    manager.UnRegister(&script);
    AgentTreeManager::Execute(5, "door");
    CHECK_EQ(script.Tick(0), "1002 1002 1002 "); // a callback is called as often as it is registered

    manager.UnloadAT(tree);
    CHECK_FALSE(AgentTreeManager::Execute(5, 7)); // the tree is gone
    // The waits that were started above ended with the tree, so no 1004 follows.
    CHECK_EQ(script.Tick(4), "| | | | ");
}

TEST_CASE("A task may be restarted from inside its own event") {
    Script script;
    Load(Events);
    int left = 2;
    script.does[1001] = [&](auto&, auto&) {
        // Two nested events restart the task before its first run has reached the wait. The runs
        // that were cut short must not go on, so three 1001 are followed by a single 1004.
        if (left-- > 0) AgentTreeManager::Execute(5, 7);
    };
    AgentTreeManager::Execute(5, 7);
    CHECK_EQ(script.Tick(5), "1001 1001 1001 | | | 1004 | | ");
}

TEST_CASE("All trees receive an event, though the first one answers it with another event and the second one fails") {
    Script script;
    auto load = [](const std::string& event, const std::string& action) {
        Load(R"("Tasks": [{"type": 3, "EnterNode": {"ActionGUID": 1, "CustomID": 7, "EnterType": )" + event +
            R"(}}], "vNodes": [{"GUID": 1, "actionType": )" + action + "}]");
    };
    for (const char* action : {"2001", "2002", "2003"}) load("50", action);
    load("51", "2009");
    // The nested event is answered at once, so 2009 stands between 2001 and 2002. The exception
    // stops only the tree that threw it: 2003 still runs, and the second event reaches all of them
    // again.
    script.does[2001] = [](auto&, auto&) { AgentTreeManager::Execute(51, 7); };
    script.does[2002] = [](auto&, auto&) { throw std::runtime_error("lost"); };

    log::Capture log;
    for (int i = 0; i < 2; ++i) AgentTreeManager::Execute(50, 7);
    CHECK_EQ(script.trace, "2001 2009 2002 2003 2001 2009 2002 2003 ");
    CHECK(log.Has("Script failed: lost"));
}

TEST_CASE("An event parameter may be the value of a variable that the event resets") {
    Script script;
    AgentTree *first = Load(Events), *second = Load(Events);
    // Refers to the value inside the first tree. Starting that tree's task resets variable 20, and
    // the second tree is served afterwards, so the event has to carry the value past that reset.
    UserData& held = first->GetVariable<VariableUser>(20)->mValue;
    held = Hit{3};
    CHECK(AgentTreeManager::Execute(5, 7, held));
    for (AgentTree* tree : {first, second}) CHECK(tree->GetVariable<VariableUser>(20)->mValue.GetOr<Hit>().damage == 3);

    // Here the same variable is both the source and the target of the parameter.
    CHECK(first->ExecuteCustom(7, held));
    CHECK(held.GetOr<Hit>().damage == 3);
}

TEST_CASE("A bound variable does not carry the value of the last run") {
    // Variable 10 is bound to 11, which each run doubles.
    const std::string doubler = R"({"GUID": 2, "actionType": 31, "inArgvs": [{"guid": 11}, {"guid": 11}]})";
    // One task for Play and one for ExecuteCustom, both beginning at node 1.
    const std::string tasks =
        R"("Tasks": [{"EnterNode": {"ActionGUID": 1}}, {"type": 3, "EnterNode": {"CustomID": 1, "ActionGUID": 1}}], )";
    Script script;
    auto load = [&](const std::string& nodes) {
        auto data = Read(tasks + R"("vNodes": [)" + nodes + "]");
        // The first stored integer is variable 10.
        data->Locals.varVariableInt[0].bindVarGuid = 11;
        return manager.LoadAT(data);
    };

    SUBCASE("an event resets twice, for a source that is reset later") {
        // Variable 10 is stored before 11, so the first pass of the second event copies the 2 that
        // the last run left in 11. Then 11 goes back to 1, and the second pass copies that. With a
        // single pass the second trace would be 1003(2).
        AgentTree* tree = load(
            R"({"GUID": 1, "actionType": 31, "inArgvs": [{"guid": 11}, {"guid": 11}], "nextActionsID": [3]}, {"GUID": 3, "actionType": 1003, "inArgvs": [{"guid": 10}]})");
        tree->ExecuteCustom(1);
        tree->ExecuteCustom(1);
        CHECK_EQ(script.trace, "1003(1) 1003(1) ");
    }
    SUBCASE("branches are reset after the ports of their node") {
        // Variable 11 is a port of the switch, while 10 is used only by node 3 in its branch. If
        // the branch were reset first, 10 would take the 2 that the last run left in 11.
        AgentTree* tree = load(doubler +
            R"(, {"GUID": 1, "actionType": 71, "inArgvs": [{"guid": 11}], "condition": {"portals": [{"excudeActions": [2, 3]}]}}, {"GUID": 3, "actionType": 1003, "inArgvs": [{"guid": 10}]})");
        tree->GetTask(0)->Play();
        tree->GetTask(0)->Play();
        CHECK_EQ(script.trace, "1003(1) 1003(1) ");
    }
}

TEST_CASE("A function id selects the operation whatever the node's own code") {
    AgentTree* tree = Load(Start + R"("vNodes": [{"GUID": 1, "actionType": 1001}])");
    std::string warning;
    AgentTreeUtl::onLog = [&](LogLevel, std::string_view text) { warning = text; };
    // The node has code 1001, but the id that is passed in decides. The lerp finds no arguments
    // and logs that the number of parameters does not match, yet the action counts as handled.
    CHECK(tree->GetTask(0)->ExcudeAction(*tree->GetExcudeNode(1), static_cast<int>(EActionType::Op_LerpVector3)));
    CHECK_EQ(warning, "参数个数不匹配");
    // The callback writes to a local string, so it is removed before that string goes.
    AgentTreeUtl::onLog = nullptr;
}

TEST_CASE("A tree may be unloaded by its own node") {
    Script script;
    AAgentTreeData* asset = Create<AgentTreeData>();
    asset->Data = Read(R"("Tasks": [{"type": 1, "EnterNode": {"ActionGUID": 1}}, {"EnterNode": {"ActionGUID": 1}}],
        "vNodes": [{"GUID": 1, "actionType": 71, "inArgvs": [{"guid": 10}], "nextActionsID": [4],
                "condition": {"portals": [{"excudeActions": [2, 3]}]}},
            {"GUID": 2, "actionType": 1002}, {"GUID": 3, "actionType": 1003}, {"GUID": 4, "actionType": 1004}])");
    Ref<AgentTree> tree = manager.LoadAT(asset);
    REQUIRE(tree);
    CHECK_EQ(tree->Guid, 100);
    script.does[1002] = [&](AgentTreeTask& task, ActionNode&) {
        manager.UnloadAT(task.pAT());
        // Unloading twice within one walk must do no more than unloading once.
        manager.UnloadAT(task.pAT());
        DestroyNow(asset); // the data stays while the walk is inside it
        DestroyDue();
    };
    // Neither 1003 in the same branch nor 1004 after the switch runs once the tree is unloaded.
    CHECK_EQ(script.Tick(), "| 1002 ");
    // The unloaded tree can still be found until the next tick, because the walk was inside it.
    // After that both the Ref and the lookup give null.
    CHECK_EQ(manager.GetAT(100), tree.Get());
    CHECK_EQ(script.Tick(), "| ");
    CHECK_FALSE(tree);
    CHECK_EQ(manager.GetAT(100), nullptr);
    // Tree numbers count up from 100, and the number of a tree that is gone is not given out
    // again.
    CHECK_EQ(Load(Events)->Guid, 101);
}

TEST_CASE("Trees of one asset share its variables and are not disturbed when one is unloaded") {
    Script script;
    auto data = Read(Events);
    AgentTree* first = manager.LoadAT(data);
    auto* number = first->GetVariable<VariableInt>(10);
    number->mValue = 5;
    AgentTreeManager::Execute(5, 7);
    CHECK_EQ(script.Tick(2), "1001 | | ");
    AgentTree* second = manager.LoadAT(data);
    // The same data means the same variables: loading it again neither makes new ones nor resets
    // the 5.
    CHECK_EQ(second->GetVariable<VariableInt>(10), number);
    CHECK_EQ(number->mValue, 5);
    manager.UnloadAT(second);
    CHECK_EQ(script.Tick(), "| 1004 "); // its wait continued

    auto copy = std::make_shared<AgentTreeCoreData>(*data); // for a tree of its own
    AgentTree* third = manager.LoadAT(copy);
    // The copy starts from the default 0 and not from the 5 of the first tree, and its nodes are
    // found in its own vNodes.
    CHECK_EQ(third->GetVariable<VariableInt>(10)->mValue, 0);
    CHECK_EQ(third->GetExcudeNode(1), &copy->vNodes[0]);
    // The contents of lists are copied as well, so an entry added in the first tree must not
    // appear in the third.
    first->GetVariable(24)->AddToList(number);
    CHECK_EQ(ValueText(*third->GetVariable(24)), "[7,8]");
}

TEST_CASE("A delegate calls back into its task without restarting a wait") {
    Script script;
    AgentTree* tree = Load(Start + R"("RefPorts": [{"id": 9, "varGuid": 23}], "vNodes": [
        {"GUID": 1, "actionType": 1001, "inArgvs": [{"refPortID": 9}]},
        {"GUID": 99, "actionType": 5, "outArgvs": [{"guid": 20}, {}, {"guid": 21}], "nextActionsID": [2]},
        {"GUID": 2, "actionType": 62, "inArgvs": [{"guid": 1}], "nextActionsID": [3]}, {"GUID": 3, "actionType": 1003}])");
    Ref<VariableDelegate> ask;
    script.does[1001] = [&](AgentTreeTask& task, ActionNode& node) {
        // Found through reference port 9, which stands for variable 23. Of the two actions of that
        // delegate, 98 does not exist and 99 is the node that receives the call.
        ask = node.GetInVariableByIndex<VariableDelegate>(0, &task);
    };
    tree->Enter();
    CHECK_EQ(script.Tick(2), "1001() | | "); // the task has finished but can still be called back
    ask->mValue = Hit{1};
    ask->param1 = Hit{7};
    ask->DoCall();
    CHECK_EQ(script.Tick(2), "| | ");
    // Node 99 passes the delegate's value on through its first output and param1 through its
    // third.
    CHECK_EQ(tree->GetVariable<VariableUser>(20)->mValue.Get<Hit>()->damage, 1);
    CHECK_EQ(tree->GetVariable<VariableUser>(21)->mValue.Get<Hit>()->damage, 7);

    ask->DoCall(); // during the wait
    // A wait of 0.5 s takes at least three ticks of 0.2 s. That 1003 comes within two shows that
    // the second call left the first wait running.
    CHECK_EQ(script.Tick(2), "| | 1003 ");

    tree->Exit();
    // The delegate outlives Exit, but calling it then must start nothing.
    ask->DoCall();
    CHECK_EQ(script.Tick(5), "| | | | | ");
}

TEST_CASE("Functions take arguments and may belong to other trees") {
    Script script;
    std::string function =
        R"("vATApis": [{"GUID": 50, "inArgvs": [{"guid": 10}, {"guid": 12}], "nextActionsID": [51]}],)";
    std::string body = R"({"GUID": 51, "actionType": 1051, "inArgvs": [{"guid": 10}, {"guid": 12}]})";
    auto library = Read(function + R"("vNodes": [)" + body + "]");
    // An input flagged Override takes the caller's argument. Both trees pass 5 twice. In the
    // library only variable 10 is flagged, so its function sees (5,2), while the function in the
    // unflagged tree keeps (0,2).
    library->Locals.varVariableInt[0].flags = static_cast<uint16_t>(EFlag::Override);
    AgentTree* owner = manager.LoadAT(library);
    // The loaded tree has to keep its data alive without this pointer.
    library = nullptr;
    // Packs the function's GUID 50 into the upper 32 bits and the number of the tree that owns it
    // into the lower ones, where 0 stands for the caller's own tree. The shift by 32 needs the
    // 64-bit type.
    auto call = [](int owner) {
        return R"({"GUID": 1, "actionType": 4, "inArgvs": [{"guid": 15}, {"guid": 15}], "nextActionsID": [2], "custumeValue": )" +
            std::to_string((int64_t(50) << 32) + owner) + R"(}, {"GUID": 2, "actionType": 1002})";
    };
    AgentTree* own = Load(Start + function + R"("vNodes": [)" + call(0) + ", " + body + "]");
    own->Enter();
    // The caller's next node runs before the body of the function, and both run within Enter.
    CHECK_EQ(script.Tick(), "1002 1051(0,2) | ");
    AgentTree* other = Load(Start + R"("vNodes": [)" + call(owner->Guid) + "]");
    other->Enter();
    CHECK_EQ(script.Tick(), "1002 1051(5,2) | ");
    manager.UnloadAT(owner); // the function is gone, so the caller keeps waiting
    script.Tick();
    other->Exit();
    script.Tick();
    // Even a fresh run stops at the call: without the function, 1002 does not follow.
    other->Enter();
    CHECK_EQ(script.Tick(2), "| | ");
}

TEST_CASE("Invalid data and endless loops log exactly one line") {
    struct {
        const char *tree, *line;
    } const cases[] = {
        {R"("vNodes": [{"GUID": 3}, {"GUID": 3}])", "there are two nodes 3"},
        {R"("vNodes": [{"GUID": 3}], "vATApis": [{"GUID": 3}])", "there are two nodes 3"},
        {R"("RefPorts": [{"id": 3}, {"id": 3}])", "there are two reference ports 3"},
        {R"("StructDatas": [{"structName": "a"}, {"structName": "a"}])", "there are two structures a"},
        // A loop without a wait, through links and through branches, and one with a branch that doubles it.
        {R"("vNodes": [{"GUID": 1, "actionType": 1001, "nextActionsID": [2]}, {"GUID": 2, "strName": "turn", "nextActionsID": [1]}])",
            "is part of a loop without a wait"},
        {R"("vNodes": [{"GUID": 1, "actionType": 71, "inArgvs": [{"guid": 10}], "condition": {"portals": [{"excudeActions": [1]}]}}])",
            "runs inside itself without end"},
        {R"("vNodes": [{"GUID": 1, "actionType": 73, "inArgvs": [{"guid": 10}], "condition": {"portals": [{"excudeActions": [1]}, {"excudeActions": [1]}]}}])",
            "runs inside itself without end"},
        // Two tasks that start each other, at once or after waits shorter than a frame.
        {R"("vNodes": [{"GUID": 1, "actionType": 1009}])", "runs inside itself without end"},
        {R"("vNodes": [{"GUID": 1, "actionType": 62, "inArgvs": [{"guid": 1}], "nextActionsID": [2]}, {"GUID": 2, "actionType": 1010}])",
            "tasks start each other without end"},
    };
    for (auto& one : cases) {
        CAPTURE(std::string(one.tree));
        log::Capture log;
        Script script;
        // Starts the other custom task: 2 starts 1, and 1 starts 2. The start task has no id and
        // also starts 2.
        script.does[1009] = [](AgentTreeTask& task, ActionNode&) {
            task.pAT()->ExecuteCustom(task.taskData()->EnterNode.CustomID == 2 ? 1 : 2);
        };
        script.does[1010] = [&](AgentTreeTask& task, ActionNode& node) {
            task.pAT()->Exit();
            script.does[1009](task, node);
        };
        AgentTree* tree = Load(std::string(R"("Tasks": [{"EnterNode": {"ActionGUID": 1}},
            {"type": 3, "EnterNode": {"CustomID": 1, "ActionGUID": 1}}, {"type": 3, "EnterNode": {"CustomID": 2, "ActionGUID": 1}}], )") +
            one.tree);
        // Duplicates are refused on loading, so tree is null for them. The endless trees do load
        // and are stopped while they run.
        CHECK_EQ(tree == nullptr, std::string(one.line).starts_with("there are"));
        if (tree) tree->Enter();
        // Ticks of 1 s are longer than the wait of 0.5 s, so no wait outlasts a frame. Twenty of
        // them show that the message is not repeated.
        script.Tick(20, 1);
        std::string text = log.Text();
        CHECK(text.find(one.line) != text.npos);
        CHECK_EQ(std::count(text.begin(), text.end(), '\n'), 1);
        // For the refused data this passes null.
        manager.UnloadAT(tree);
    }
}

TEST_CASE("A loop that grows a string or list stays bounded and logs one line") {
    struct {
        // Each case applies action to target and operand in a node that links to itself: a string
        // that doubles, a string that grows by 2000 characters, an integer list combined with
        // itself, and a string list that gains entries of 2000 characters.
        int action, target, operand;
    } const cases[] = {{31, 30, 30}, {31, 30, 31}, {51, 24, 24}, {57, 32, 31}};
    for (auto& one : cases) {
        CAPTURE(one.action);
        CAPTURE(one.operand);
        auto data = Read(Start + R"("vNodes": [{"GUID": 1, "nextActionsID": [1], "actionType": )" +
            std::to_string(one.action) + R"(, "inArgvs": [{"guid": )" + std::to_string(one.target) + R"(}, {"guid": )" +
            std::to_string(one.operand) + "}]}]");
        for (int guid : {30, 31}) {
            auto& text = data->Locals.varVariableString.emplace_back();
            text.GUID = guid;
            // Doubling one character reaches the bound of 1 << 20 after 20 rounds. Adding 2000 at
            // a time takes 524 rounds, as 1 + 524 * 2000 = 1048001 still fits below 1048576.
            text.mValueDef = std::string(guid == 30 ? 1 : 2000, 'x');
        }
        data->Locals.varVariableStringList.emplace_back().GUID = 32;

        log::Capture log;
        Script script;
        AgentTree* tree = manager.LoadAT(data);
        tree->Enter();
        script.Tick(50);
        std::string text = log.Text();
        CHECK_EQ(std::count(text.begin(), text.end(), '\n'), 1);
        CHECK(tree->GetVariable<VariableString>(30)->mValue->size() <= 1 << 20);
        CHECK(tree->GetVariable(32)->GetList().count * 2000 <= 1 << 20);
        manager.UnloadAT(tree);
    }
}

// With any links, codes and operands, nothing hangs, crashes or reads freed memory, and other trees keep running.
TEST_CASE("Random graphs neither hang nor crash") {
    log::Capture silence;
    // With a fixed seed, a graph that fails comes back in the next run.
    Random random(7);
    Script script;
    script.does[1002] = [&](AgentTreeTask& task, ActionNode&) {
        // Range leaves out its high end. One time in eight the tree is unloaded from inside its
        // own walk; otherwise an event goes to one of the ids 1 to 3, which may restart the very
        // task that is running.
        if (random.Range(0, 8) == 0) manager.UnloadAT(task.pAT());
        else AgentTreeManager::Execute(5, random.Range(1, 4));
    };
    script.does[1003] = [&](AgentTreeTask& task, ActionNode&) {
        if (auto* delegate = task.GetVariable<VariableDelegate>(23)) delegate->DoCall();
    };
    // The tree that must not be disturbed. Each round adds 2 to variable 13, so the final value
    // tells whether a round was lost or run twice.
    AgentTree* healthy = Load(Start + R"("vNodes": [{"GUID": 1, "actionType": 72, "inArgvs": [{"guid": 13}],
        "condition": {"portals": [{"opType": 9, "argv": {"guid": 11}, "ActionGuid": 2}]}},
        {"GUID": 2, "actionType": 31, "inArgvs": [{"guid": 13}, {"guid": 12}]}])");
    healthy->Enter();
    // No variable 0 is declared, so some ports stay without one.
    const int variables[] = {0, 1, 2, 10, 11, 12, 13, 14, 15, 20, 21, 22, 23, 24};
    int ticks = 0;
    for (int run = 0; run < 80; ++run) {
        auto data = Read(R"("Tasks": [])");
        auto ports = [&](std::vector<Port>& ports, int count) {
            ports.resize(count);
            for (Port& port : ports) {
                port.guid = variables[random.Range(0, static_cast<int>(std::size(variables)))];
                // One port in four also names nodes that may or may not have run before it, which
                // makes the choice of its variable depend on the walk.
                if (random.Range(0, 4) == 0) port.dummys = {{random.Range(1, 20), 12}, {random.Range(1, 20), 14}};
            }
        };
        data->vNodes.resize(20);
        for (int i = 0; i < 20; ++i) {
            ActionNode& node = data->vNodes[i];
            node.GUID = i + 1;
            // A third of the nodes reach the script with 1001 to 1003; the others draw a code from
            // 0 to 78.
            node.actionType = random.Range(0, 3) == 0 ? random.Range(1001, 1004) : random.Range(0, 79);
            ports(node.inArgvs, random.Range(0, 4));
            ports(node.outArgvs, random.Range(0, 2));
            // Targets go up to 21 but the nodes end at 20, so some links lead nowhere. Links back
            // to the same or an earlier node make loops.
            for (int links = random.Range(0, 3); links > 0; --links) node.nextActionsID.push_back(random.Range(1, 22));
            // Only the branching codes 70 to 77 are given a condition, with 0 to 3 portals.
            if (node.actionType < 70 || node.actionType > 77) continue;
            node.condition.emplace().portals.resize(random.Range(0, 4));
            for (PortalNode& portal : node.condition->portals) {
                portal.opType = static_cast<ECondOpType>(random.Range(0, 11));
                portal.argv.guid = variables[random.Range(0, static_cast<int>(std::size(variables)))];
                portal.excudeActions = {random.Range(1, 21), random.Range(1, 21)};
            }
        }
        data->Tasks.resize(5);
        for (int i = 0; i < 5; ++i) {
            data->Tasks[i].type = static_cast<ETaskType>(std::min(i, 3));
            data->Tasks[i].EnterNode.EnterType = 5;
            data->Tasks[i].EnterNode.CustomID = i;
            data->Tasks[i].EnterNode.ActionGUID = random.Range(1, 21);
        }
        // Held by a Ref, because the tree may unload itself in Enter or in a tick and is null
        // afterwards.
        Ref<AgentTree> tree = manager.LoadAT(std::move(data));
        tree->Enter();
        script.Tick(4);
        ticks += 4;
        if (tree) tree->Exit();
        manager.UnloadAT(tree.Get());
    }
    // One round runs in Enter and one in each of the 80 * 4 = 320 ticks, which makes 2 * 321 =
    // 642.
    CHECK_EQ(healthy->GetVariable<VariableInt>(13)->mValue, 2 * (ticks + 1));
}

TEST_CASE("Ticks and events allocate nothing") {
    Script script;
    std::string nodes = R"("vNodes": [
        {"GUID": 1, "actionType": 71, "inArgvs": [{"guid": 10}], "nextActionsID": [3], "condition": {"portals": [{"ActionGuid": 2}]}},
        {"GUID": 2, "actionType": 10, "inArgvs": [{"guid": 10}, {"guid": 11}], "outArgvs": [{"guid": 12}]},
        {"GUID": 3, "actionType": 58, "inArgvs": [{"guid": 24}, {"guid": 11}], "outArgvs": [{"guid": 10}], "nextActionsID": [4]},
        {"GUID": 4, "actionType": 40, "outArgvs": [{}], "nextActionsID": [5],
            "inArgvs": [{"guid": 10, "dummys": [{"actionGuid": 3, "varGuid": 12}]}, {"guid": 11}]},
        {"GUID": 5, "actionType": 72, "inArgvs": [{"guid": 10}],
            "condition": {"portals": [{"opType": 9, "argv": {"guid": 11}, "ActionGuid": 6}]}},
        {"GUID": 6, "actionType": 1, "outArgvs": [{}], "nextActionsID": [7]}, {"GUID": 7, "actionType": 1, "outArgvs": [{}]}], )";
    // Two trees, so that passing one event on to several receivers is measured too.
    for (int i = 0; i < 2; ++i)
        Load(nodes + R"("Tasks": [{"type": 1, "EnterNode": {"ActionGUID": 1}},
            {"type": 3, "EnterNode": {"EnterType": 5, "CustomName": "a long name for an event", "Param": {"guid": 20}, "ActionGUID": 1}}])");
    auto frame = [&] {
        // The name has 24 characters, too many for the small buffer of the common std::string
        // implementations, so copying it into a string would count as an allocation.
        AgentTreeManager::Execute(5, "a long name for an event", Hit{1});
        manager.Update(0.1f);
    };
    // Pools and buffers may grow during these frames. Only the frames after them have to do
    // without allocations.
    for (int i = 0; i < 100; ++i) frame();
    CHECK_EQ(CountAllocations([&] {
        for (int i = 0; i < 1000; ++i) frame();
    }),
        0);
}

TEST_CASE("A distance test measures in x and y, and passes if its operands do not fit") {
    // The points lie 3 apart in x and 4 in y, so their distance is 5, and a z of 100 changes
    // nothing. In the last two rows a point of another kind and a limit of type Int do not fit, so
    // the test passes although 5 is more than 1.
    const struct {
        const char *point, *other, *limit;
        bool passes;
    } cases[] = {
        {"Vector2 [1, 1]", "Vector2 [4, 5]", "Float 5", true},
        {"Vector2 [1, 1]", "Vector2 [4, 5]", "Float 4.9", false},
        {"Vector3 [1, 1, 0]", "Vector3 [4, 5, 100]", "Float 5", true},
        {"Vector3 [1, 1, 0]", "Vector3 [4, 5, 0]", "Float 4.9", false},
        {"Vector3 [1, 1, 0]", "Vector2 [4, 5]", "Float 1", true},
        {"Vector2 [1, 1]", "Vector2 [4, 5]", "Int 1", true},
    };
    Script script;
    // Excude needs a task, so the table is checked from inside an action.
    script.does[1001] = [&](AgentTreeTask& task, ActionNode&) {
        for (const auto& row : cases) {
            // Both are kept in locals so that they live until Excude has read them through the
            // ports.
            const auto other = MakeVariable(row.other), limit = MakeVariable(row.limit);
            PortalNode portal;
            portal.opType = ECondOpType::PositionDistance;
            portal.argv = Port(other.get());
            portal.compare = Port(limit.get());
            CHECK(portal.Excude(*MakeVariable(row.point), task) == row.passes);
        }
    };

    Load(Start + R"("vNodes": [{"GUID": 1, "actionType": 1001}])")->Enter();
    // Shows that the action did run. Otherwise the checks inside it would be skipped without
    // notice.
    CHECK(script.Tick() == "1001 | ");
}

TEST_CASE_TEMPLATE(
    "A copied node has every stored field of its source, and its GUID on request", T, EnterNode, APINode) {
    // Every field is given a value, so that one that Copy leaves out makes the JSON texts below
    // differ.
    const std::string fields = std::is_same_v<T, APINode>
        ? R"("excudeType": 7)"
        : R"("EnterType": 2, "CustomID": 3, "CustomName": "go", "Param": {"guid": 4}, "ActionGUID": 5, "rect": [1, 2, 3, 4])";
    T source, copy;
    REQUIRE_EQ(FromJson(R"({"GUID": 9, "strName": "node", )" + fields + "}", source), "");

    copy.Copy(source, false);
    CHECK(copy.GUID != 9);
    // With true the GUID comes along as well, so the copy must now equal its source in full.
    copy.Copy(source, true);
    CHECK(ToJson(copy) == ToJson(source));
}

TEST_CASE("A random node draws every integer from its low end to below its high end") {
    Script script;
    const auto data = Read(Start + R"("vNodes": [
        {"GUID": 1, "actionType": 63, "inArgvs": [{"guid": 12}, {"guid": 15}], "outArgvs": [{"guid": 10}], "nextActionsID": [2]},
        {"GUID": 2, "actionType": 1002, "inArgvs": [{"guid": 10}]}])");

    std::set<std::string> traces;
    // The inputs are 2 and 5, so the draws are 2, 3 or 4. If these are equally likely, the chance
    // that 100 draws miss a given one is (2/3)^100, which is small enough to ignore.
    for (int i = 0; i < 100; ++i) {
        AgentTree* tree = manager.LoadAT(data);
        tree->Enter();
        traces.insert(script.Tick());
        manager.UnloadAT(tree);
    }
    CHECK(traces == std::set<std::string>{"1002(2) | ", "1002(3) | ", "1002(4) | "});
}
