/*
 * Checks how agents run their graphs by writing small graphs as JSON, loading them into an Arena
 * and comparing the commands that ran with an exact string or with the numbers of the frames they
 * ran in. Raise delivers an event and Step advances timers and tasks by a frame; both hand over
 * the recorded commands and empty the record. Calls that go straight to the system or an agent
 * leave their commands in the record for the next reader. Where a test must act in the middle of a
 * delivery, it does so from the arena's onNode hook.
 */
#include "Allocations.h"
#include "Arena.h"

using namespace morvane;

namespace {

// Counts the events 7 in a variable and reports the count. A timer and a task report it too.
const char* const Counter = R"({"GUID": 1, "vVariables": [{"GUID": 5}],
    "vNodes": [{"Guid": 1, "type": 7, "nexts": [2, 6]}],
    "vOperates": [{"Guid": 2, "opCase": 1, "times": 3, "nexts": [3], "Vars": [{"type": 8, "cmdType": -2, "nodeGuid": 5, "value": 1}]}],
    "vExcudes": [{"Guid": 3, "Vars": [{"cmdType": -2, "nodeGuid": 5}]}, {"Guid": 7}, {"Guid": 8}],
    "vTimers": [{"Guid": 4, "fTime": 0.5, "nexts": [7]}],
    "vTasks": [{"Guid": 6, "Vars": [{"value": 300}], "nexts": [8]}]})";

// Frames are numbered from 1, so a result of 2 at 0.25 seconds a frame means 0.5 seconds. Commands
// left in the record from before the call would count for frame 1.
std::vector<int> FramesWithCommands(Arena& arena, int frames, float seconds) {
    std::vector<int> found;
    for (int frame = 1; frame <= frames; ++frame)
        if (!arena.Step(seconds).empty()) found.push_back(frame);
    return found;
}

}

TEST_CASE("ai: timers fire in the frames of their closed form") {
    constexpr int Frames = 60, Step = 125; // milliseconds
    // Rounds a span up to whole frames: 0.3125 seconds are 312 ms, and (312 + 124) / 125 gives 3.
    // Pause and period are rounded separately, so 0.3125 and 0.5625 take 3 + 5 = 8 frames,
    // although their sum of 875 ms would fit into 7.
    auto framesFor = [](float seconds) { return (static_cast<int>(seconds * 1000) + Step - 1) / Step; };

    for (float period : {-1.0f, 0.0f, 0.0625f, 0.5f, 0.5625f})
        for (float pause : {0.0f, 0.25f, 0.3125f})
            for (int loop : {0, 1, 3}) {
                std::string timer = R"({"fTime": )" + FormatNumber(period) + R"(, "idleInterval": )" +
                    FormatNumber(pause) + R"(, "loop": )" + std::to_string(loop) + R"(, "nexts": [2]})";
                CAPTURE(timer);
                Arena arena({R"({"GUID": 1, "vExcudes": [{"Guid": 2}], "vTimers": [)" + timer + "]}"});
                arena.Start();

                std::vector<int> expected;
                int cycle = framesFor(pause) + framesFor(period);
                // The loop value counts the firings after the first, and 0 sets no limit. A pause
                // of 0.25 and a period of 0.5 make a cycle of 6, so loop 1 expects frames 6 and
                // 12, and loop 0 goes on to 60. The test of the period also keeps this loop
                // finite, since a period and a pause of 0 give a cycle of 0.
                for (int n = 1; period > 0 && n * cycle <= Frames && (loop == 0 || n <= loop + 1); ++n)
                    expected.push_back(n * cycle);
                CHECK(FramesWithCommands(arena, Frames, Step / 1000.0f) == expected);
            }
}

TEST_CASE("ai: a timer keeps its time at any frame rate") {
    for (int rate : {30, 50, 60, 120, 144}) {
        CAPTURE(rate);
        Arena arena({R"({"GUID": 1, "vExcudes": [{"Guid": 2}], "vTimers": [{"fTime": 10, "nexts": [2]}]})"});
        arena.Start();
        // Most of these frame lengths have no exact float value, so a sum that drifts could fire a
        // frame early or late. The extra second of frames would reveal a late firing.
        CHECK(FramesWithCommands(arena, 11 * rate, 1.0f / static_cast<float>(rate)) == std::vector{10 * rate});
    }
}

TEST_CASE("ai: an unconfirmed firing counts, and a disabled agent's timers wait") {
    Arena arena({Counter});
    AIAgent* agent = arena.Start();
    arena.confirms = false;
    // The timer is due, but its node is not confirmed, so command 7 does not follow.
    CHECK(arena.Step(0.5f) == "");

    arena.confirms = true;
    agent->Enable(false);
    CHECK(arena.Step(9) == "");
    agent->Enable(true);
    // The nine seconds would hold eighteen periods, yet none of that time is kept: the next firing
    // takes two full frames of 0.25. It is the only one in ten frames and the timer is gone
    // afterwards, so the unconfirmed firing was counted.
    CHECK(FramesWithCommands(arena, 10, 0.25f) == std::vector{2});
    CHECK(!agent->FindTimer(4));
}

TEST_CASE("ai: a task runs in the first frame after its delay, with the context it was started in") {
    // Node 1 starts task 2 with the event's first argument as the delay and the second as a value
    // for command 3, which also reports variable 5. Node 10 starts task 11, whose delay is
    // variable 6.
    auto graph = [](const char* lock) {
        return R"({"GUID": 1, "vVariables": [{"GUID": 5, "value": 1}, {"GUID": 6, "value": 1000}],
            "vNodes": [{"Guid": 1, "type": 4, "nexts": [2]}, {"Guid": 10, "type": 8, "nexts": [11]}],
            "vExcudes": [{"Guid": 3, "Vars": [{"nodeGuid": 2, "nodeArgv": 1}, {"cmdType": -2, "nodeGuid": 5}]}],
            "vTasks": [{"Guid": 11, "Vars": [{"cmdType": -2, "nodeGuid": 6}], "nexts": [3]},
                {"Guid": 2, "Vars": [{"nodeGuid": 1, "nodeArgv": 0}, {"nodeGuid": 1, "nodeArgv": 1}], "nexts": [3],
                 "lockMemberVar": )" +
            std::string(lock) + "}]}";
    };

    Arena arena({graph("false")});
    AIAgent* agent = arena.Start();
    for (int delay : {-5, 0, 124, 125, 126, 500, 501}) {
        arena.Raise(4, {delay, 0});
        // The time passed has to exceed the delay: 124 ms runs in frame 1, but 125 gives 125 / 125
        // + 1 = 2. A negative delay counts as 0. Eight frames are 1000 ms, so each task is over
        // before the next event.
        CHECK(FramesWithCommands(arena, 8, 0.125f) == std::vector{std::max(delay, 0) / 125 + 1});
    }

    arena.Raise(8); // its delay is a variable, which changes during the wait
    arena.Step(0.125f);
    agent->SetVariableValue(agent->GetVariable(1, 6), 250);
    // One frame of 125 ms has already passed. The next makes 250, which does not exceed the new
    // delay, and the second makes 375. A delay fixed at the start, 1000, would give frame 8 here.
    CHECK(FramesWithCommands(arena, 8, 0.125f) == std::vector{2});

    // With the lock the command sees variable 5 as it was when the task started, 1. Without it,
    // the command sees the value at the time the task runs, 2.
    for (auto [lock, expected] : {std::pair("false", "3(20,2) 3(10,2)"), {"true", "3(20,1) 3(10,1)"}}) {
        Arena locking({graph(lock)});
        agent = locking.Start();
        locking.Raise(4, {200, 10});
        locking.Raise(4, {100, 20});
        agent->SetVariableValue(agent->GetVariable(1, 5), 2);
        // Update leaves its commands in the record, so the Step after it returns those of both
        // frames. The task of 100 ms runs here and the one of 200 ms at 250, which puts 20 before
        // 10 although it was started later.
        locking.system->Update(0.125f);
        CHECK(locking.Step(0.125f) == expected);
    }
}

TEST_CASE("ai: cached data lasts for one event, or travels with a task") {
    Arena arena({R"({"GUID": 1, "vNodes": [{"Guid": 1, "type": 7, "nexts": [2]}],
        "vTasks": [{"Guid": 2, "Vars": [{}], "nexts": []}]})"});
    AIAgent* agent = arena.Start();
    IUserData* target = arena.system;
    IUserData* seenByTask = nullptr;
    arena.onNode = [&](AAIProcesser& running, AIBase& node) {
        if (node.Guid == 1) running.AddCatchData(target, 3);
        else seenByTask = running.GetCatchData(&AISystem::type, 0).GetObject();
    };

    arena.Raise(7);
    CHECK(agent->GetCatchDatas().IsEmpty());
    // The agent's cache is empty by now, so the task can find the object only in what it took
    // along when it was started.
    arena.Step(0.1f);
    CHECK(seenByTask == target);

    agent->AddCatchData(target, 3);
    CHECK(agent->GetCatchData(&AISystem::type, 3).GetObject() == target);
    arena.Raise(12345); // even an event that no agent receives
    CHECK(agent->GetCatchDatas().IsEmpty());

    bool isSeenAfterEvent = false;
    arena.onNode = [&](AAIProcesser& running, AIBase& node) {
        if (node.Guid != 1) return;
        running.AddCatchData(target, 3);
        // The inner event must not clear what the outer one has cached, since later nodes of the
        // outer one may still read it. The data goes when the outer event ends.
        arena.system->OnAI(nullptr, 12345, {});
        isSeenAfterEvent = !running.GetCatchDatas().IsEmpty();
    };
    arena.Raise(7);
    CHECK(isSeenAfterEvent);
    CHECK(agent->GetCatchDatas().IsEmpty());
}

TEST_CASE("ai: a task passes its values on to the task that it starts") {
    Arena arena({R"({"GUID": 1, "vNodes": [{"Guid": 1, "type": 7, "nexts": [2]}],
        "vTasks": [{"Guid": 2, "Vars": [{}, {"nodeGuid": 1, "nodeArgv": 0}], "nexts": [3]},
            {"Guid": 3, "Vars": [{}, {"nodeGuid": 2, "nodeArgv": 1}], "nexts": [4]}],
        "vExcudes": [{"Guid": 4, "Vars": [{"nodeGuid": 3, "nodeArgv": 1}]}]})"});
    arena.Start();
    arena.Raise(7, {42});
    // The 42 goes from the event to task 2, on to task 3 and then to command 4, each reading from
    // the one before. Joining the results of two frames leaves open in which of them the command
    // ran.
    CHECK(arena.Step(0.1f) + arena.Step(0.1f) == "4(42)");
}

TEST_CASE("ai: agents of one graph keep their own values, and a recycled agent is as new") {
    Arena arena({Counter});
    AIAgent* first = arena.Start();
    arena.Raise(7);
    Ref<AIAgent> second = arena.Start(1, arena.system);
    // Without an owner the event reaches both agents, and the first has already counted one. With
    // an owner it reaches the agent bound to it, so both arrive at 3 together. Each agent has its
    // own limit of three firings, after which the event reports nothing.
    CHECK(arena.Raise(7) == "3(2) 3(1)");
    CHECK(arena.Raise(7, {}, arena.system) == "3(2)");
    CHECK(arena.Raise(7) == "3(3) 3(3)");
    CHECK(arena.Raise(7) == "");

    // Leaves the timer halfway and the tasks at 250 of their 300 ms, so that there is something a
    // reused agent could wrongly take over.
    arena.Step(0.25f);
    first->AddShareList(1);
    first->RegisterCallback({&arena, [](AIBase*) { FAIL("an observer of the last owner"); }});
    arena.framework->ResetRuntime(0);
    CHECK(!second);

    AIAgent* reused = arena.Start();
    REQUIRE(reused == first);
    CHECK(reused->GUID() == 3);
    CHECK(reused->GetShareListCount() == 0);
    CHECK(arena.Raise(7) == "3(1)");
    // A timer or task left from the last owner would be due in this frame, after 0.25 + 0.25
    // seconds. The new ones are not due until the next.
    CHECK(arena.Step(0.25f) == "");
    CHECK(arena.Step(0.25f) == "7 8");
}

TEST_CASE("ai: inherited trigger nodes follow the agent's own, the farthest ancestor first") {
    // Graph n inherits from n + 1, and its trigger node runs command n.
    auto graph = [](int guid, int parent, bool overrides) {
        std::string id = std::to_string(guid);
        return R"({"GUID": )" + id + R"(, "inheritGUID": )" + std::to_string(parent) + R"(, "vExcudes": [{"Guid": )" +
            id + R"(}], "vNodes": [{"Guid": 10, "type": 7, "nexts": [)" + id + R"(], "inheritOverride": )" +
            (overrides ? "true" : "false") + "}]}";
    };
    struct Case {
        bool own, parent, grandparent;
        const char* order;
    };
    // The walk runs graph 1, then 3, then 2, and stops after a node that overrides. An override in
    // graph 2 changes nothing, since it comes last, while one in graph 3 keeps 2 from running.
    // Graph 3 names a parent, 77, that is not in the table, and the chain simply ends there.
    for (auto [own, parent, grandparent, order] :
        {Case{true, false, false, "1"}, {false, true, false, "1 3 2"}, {false, false, true, "1 3"}}) {
        Arena arena({graph(1, 2, own), graph(2, 3, parent), graph(3, 77, grandparent)});
        arena.Start();
        CHECK(arena.Raise(7) == order);
    }

    // Each graph counts the firings of its own nodes.
    auto once = [](int guid, int parent, const std::string& command) {
        return R"({"GUID": )" + std::to_string(guid) + R"(, "inheritGUID": )" + std::to_string(parent) +
            R"(, "vNodes": [{"Guid": 1, "type": 7, "nexts": [2], "inheritOverride": false}],
            "vOperates": [{"Guid": 2, "times": 1, "nexts": [)" +
            command + R"(]}], "vExcudes": [{"Guid": )" + command + "}]}";
    };
    // Both graphs use the Guids 1 and 2 for their nodes. With one shared count, the first graph
    // would use up the limit and command 4 would not run.
    Arena limited({once(1, 2, "3"), once(2, 0, "4")});
    const AIAgent* agent = limited.Start();
    CHECK(limited.Raise(7) == "3 4");
    CHECK(limited.Raise(7) == "");
    RuntimeTime firings;
    CHECK(agent->GetTriggerRuntimes(2, firings));
    CHECK(firings.times == 1);

    // Graphs 2 and 3 are each other's parents, so the walk has to stop at a graph it has already
    // met.
    Arena cycle({graph(1, 2, false), graph(2, 3, false), graph(3, 2, false)});
    cycle.Start();
    CHECK(cycle.Raise(7) == "1 3 2");

    // Two trigger nodes of one type in the same graph do not both run: the later one wins.
    Arena twice({R"({"GUID": 1, "vExcudes": [{"Guid": 3}, {"Guid": 4}],
        "vNodes": [{"Guid": 1, "type": 7, "nexts": [3]}, {"Guid": 2, "type": 7, "nexts": [4]}]})"});
    twice.Start();
    CHECK(twice.Raise(7) == "4");
}

TEST_CASE("ai: a variable's change reaches every agent, inside the delivery that caused it") {
    Arena arena({Counter, R"({"GUID": 2, "vNodes": [{"Guid": 1, "type": 1, "nexts": [9]}], "vExcudes": [{"Guid": 9,
        "Vars": [{"nodeGuid": 1, "nodeArgv": 0}, {"nodeGuid": 1, "nodeArgv": 1}, {"nodeGuid": 1, "nodeArgv": 2}]}]})"});
    AIAgent* agent = arena.Start(1);
    arena.Start(2);
    arena.Start(1);
    // The three numbers are the GUID of the changed agent, that of the variable and the new value.
    // The report comes before the changed agent's own command because the event is delivered
    // inside the operation and not queued.
    CHECK(arena.Raise(7) == "9(1,5,1) 3(1) 9(3,5,1) 3(1)");

    // The variable is already 1, and setting the same value raises no event.
    agent->SetVariableValue(agent->GetVariable(1, 5), 1);
    CHECK(arena.commands == "");
}

TEST_CASE("ai: agents share the values of global variables, which start over with the next battle") {
    Arena arena;
    const char* const count = R"({"GUID": 1, "vNodes": [{"Guid": 1, "type": 7, "nexts": [2]}],
        "vOperates": [{"Guid": 2, "opCase": 1, "nexts": [3],
            "Vars": [{"type": 8, "cmdType": -2, "nodeGuid": 40, "value": 1}]}],
        "vExcudes": [{"Guid": 3, "Vars": [{"cmdType": -2, "nodeGuid": 40}]}]})";
    auto graph = std::make_shared<AIData>();
    REQUIRE(ReadJson(count, valueType<AIData>, graph.get()) == "");
    auto table = std::make_shared<AIDataTable>();
    table->Add(1, graph);
    auto score = std::make_shared<AIVariable>();
    score->GUID = 40;
    score->value = 7;
    const AIVariableList globals{score};

    arena.system->Init(table, &globals);
    for (int battle = 0; battle < 2; ++battle) {
        arena.Start();
        arena.Start();
        // Both agents add to one value: 7 + 1, then 8 + 1. The second battle expects the same
        // string without another Init, so the value must return to 7 and not go on to 10.
        CHECK(arena.Raise(7) == "3(8) 3(9)");
        arena.system->Clear();
    }
}

TEST_CASE("ai: an event inside an event leaves the outer one its arguments, results and loops") {
    struct Case {
        const char *name, *nodes, *commands;
    };
    // Setting variable 5 to 33 raises the outer event with the arguments 1, 5 and 33. A node then
    // changes variable 6, which raises the inner event with 1, 6 and 1 in the same graph. The
    // nesting stops there: either a condition lets only variable 5 through, or variable 6 is
    // already 1 and setting it again is no change.
    const Case cases[] = {
        {"the arguments of its trigger",
            R"("vNodes": [{"Guid": 1, "type": 1, "nexts": [2, 4]}],
            "vOperates": [{"Guid": 2, "nexts": [3], "Vars": [{"type": 5, "nodeGuid": 1, "nodeArgv": 1, "value": 5}]},
                {"Guid": 3, "opCase": 1, "nexts": [], "Vars": [{"type": 12, "cmdType": -2, "nodeGuid": 6, "value": 1}]}],
            "vExcudes": [{"Guid": 4, "Vars": [{"nodeGuid": 1, "nodeArgv": 1}, {"nodeGuid": 1, "nodeArgv": 2}]}])",
            "4(6,1) 4(5,33)"},
        {"the round of a loop",
            R"("vNodes": [{"Guid": 1, "type": 1, "nexts": [2]}],
            "vExcudes": [{"Guid": 2, "type": 15, "Vars": [{"value": 3}, {}], "nexts": [3, 4]},
                {"Guid": 4, "Vars": [{"nodeGuid": 2, "nodeArgv": 1}]}],
            "vOperates": [{"Guid": 3, "opCase": 1, "nexts": [],
                "Vars": [{"type": 12, "cmdType": -2, "nodeGuid": 6, "value": 1}]}])",
            "4(0) 4(1) 4(2) 4(0) 4(1) 4(2)"},
        {"the result of a node",
            R"("vNodes": [{"Guid": 1, "type": 1, "nexts": [2, 3, 4]}],
            "vExcudes": [{"Guid": 2, "type": 2, "Vars": [{}, {"nodeGuid": 1, "nodeArgv": 1}, {}]},
                {"Guid": 4, "Vars": [{"nodeGuid": 2, "nodeArgv": 2}]}],
            "vOperates": [{"Guid": 3, "opCase": 1, "nexts": [],
                "Vars": [{"type": 12, "cmdType": -2, "nodeGuid": 6, "value": 1}]}])",
            "4(1) 4(33)"},
        {"but it sees the results of nodes that have run only in the inner one",
            R"("vNodes": [{"Guid": 1, "type": 1, "nexts": [2]}],
            "vExcudes": [{"Guid": 5, "type": 2, "Vars": [{}, {"value": 6}, {}]},
                {"Guid": 4, "Vars": [{"nodeGuid": 5, "nodeArgv": 2}]}],
            "vOperates": [{"Guid": 2, "nexts": [3, 4], "fallbacks": [5],
                    "Vars": [{"type": 5, "nodeGuid": 1, "nodeArgv": 1, "value": 5}]},
                {"Guid": 3, "opCase": 1, "nexts": [], "Vars": [{"type": 8, "cmdType": -2, "nodeGuid": 6, "value": 1}]}])",
            "4(1)"},
    };
    for (const Case& each : cases) {
        CAPTURE(each.name);
        Arena arena({std::string(R"({"GUID": 1, "vVariables": [{"GUID": 5}, {"GUID": 6}], )") + each.nodes + "}"});
        AIAgent* agent = arena.Start();
        agent->SetVariableValue(agent->GetVariable(1, 5), 33);
        // In the loop case the inner event runs its three rounds during the outer round 0, and the
        // outer loop still reports 0, 1 and 2. In the last case node 5 runs only as the inner
        // event's fallback, and the outer command 4 reads its result, 1.
        CHECK(std::exchange(arena.commands, {}) == each.commands);
    }
}

TEST_CASE("ai: any node may unload, reset or replace any agent, and the rest are still served") {
    enum Action { UnloadSelf, UnloadNext, Exit, Rebuild, ClearAll };
    for (int guid : {1, 2, 3, 4, 7, 6, 8}) // the event's nodes, the timer's and the task's
        for (Action action : {UnloadSelf, UnloadNext, Exit, Rebuild, ClearAll}) {
            CAPTURE(guid);
            CAPTURE(action);
            Arena arena({Counter});
            Ref<AIAgent> agents[] = {arena.Start(), arena.Start(), arena.Start()};
            Ref<AIAgent> newcomer;
            std::string ofLast, ofNewcomer;
            bool hasActed = false;
            arena.onNode = [&](AAIProcesser& running, AIBase& node) {
                // A Ref is empty once its agent is gone. The object may then serve another agent,
                // so the address alone would not tell whose node is running.
                if (agents[2] && running.GetMain() == agents[2].Get()) ofLast += std::to_string(node.Guid);
                if (newcomer && running.GetMain() == newcomer.Get()) ofNewcomer += std::to_string(node.Guid);
                // The exchange comes after the comparison, so other nodes do not set the flag, and
                // only the first visit to the chosen node acts.
                if (node.Guid != guid || std::exchange(hasActed, true)) return;

                if (action == UnloadSelf) agents[0]->Unload();
                if (action == UnloadNext) agents[1]->Unload();
                if (action == Exit) agents[0]->Exit();
                if (action == Rebuild) agents[0]->Init(nullptr);
                if (action == ClearAll) arena.system->Clear();
                newcomer = arena.system->Load(1); // stays off: no node may run for it
            };

            arena.Raise(7);
            arena.Step(0.5f);
            CHECK(hasActed);
            CHECK(ofNewcomer == "");
            // After ClearAll only the newcomer is left. Otherwise the third agent must have run
            // everything: 1, 2 and 3 for the event, 4, 4 and 7 for the timer, 6 and 8 for the
            // task.
            if (action == ClearAll) CHECK(arena.system->GetAgents().Count() == 1);
            else CHECK(ofLast == "12344768");
        }
}

TEST_CASE("ai: events, timers and tasks allocate nothing once they have run") {
    Arena arena({Counter});
    // Recording must not allocate either. The reserved buffer survives clear, whereas Raise and
    // Step would move it out of the arena, so the round calls the wrapper and Update directly.
    arena.commands.reserve(1000);
    std::vector<AIAgent*> agents = {arena.Start(), arena.Start()};
    auto round = [&] {
        for (AIAgent* agent : agents) agent->Enter();
        AIWrapper::OnStand(arena.system, nullptr);
        arena.system->Update(0.5f);
        arena.commands.clear();
    };
    round();
    round(); // the pools have now had records back
    CHECK(CountAllocations(round) == 0);
}
