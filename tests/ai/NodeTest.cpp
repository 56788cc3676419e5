/*
 * Feeds small AI graphs, written as JSON, to an Arena, raises events and compares what ran with an
 * expected text. RandomGraph generates graphs and also executes them itself, so that the runtime's
 * trace can be held against a second one; the other tests pin down single rules with hand-written
 * graphs. In those, Raise returns the commands that ran, as Guid(arguments). An agent's state
 * carries over from one Raise to the next, so the order of events matters.
 */
#include "Arena.h"

#include <climits>
#include <random>

namespace morvane {
REGISTER(BareFramework)
}
using namespace morvane;

namespace {

// A random acyclic graph over one variable, and an interpreter for it that shares no code with the runtime.
struct RandomGraph {
    enum Kind { Command, Condition, Addition, Repeat };
    struct Node {
        Kind kind;
        // number lies between -3 and 3: the bound of a Condition, the amount of an Addition or the
        // rounds of a Repeat. times is 0, 2 or 4 and limits operations alone, with 0 for no limit.
        int number, times;
        // nullopt leaves the key out of the JSON, which differs from an empty list: an operation
        // without nexts does not run at all, one with empty nexts does.
        std::optional<std::vector<int>> nexts, fallbacks;
        int firings = 0;
    };
    static constexpr int Count = 12;

    std::vector<Node> nodes;
    int variable = 0;
    std::string trace;

    explicit RandomGraph(unsigned seed) {
        std::mt19937 random(seed);
        for (int guid = 0; guid < Count; ++guid) {
            auto links = [&]() -> std::optional<std::vector<int>> {
                if (random() % 6 == 0) return std::nullopt;
                std::vector<int> targets(random() % 4);
                // Links lead forward by 1 to 4, so no cycle can arise and Run's recursion ends.
                // Node 10 may link to 11, the last node, or to 12, 13 and 14, which both sides
                // have to skip.
                for (int& target : targets) target = guid + 1 + static_cast<int>(random() % 4); // some do not exist
                return targets;
            };
            nodes.push_back({Kind(random() % 4), int(random() % 7) - 3, int(random() % 3) * 2, links(), links()});
        }
    }

    std::string Json() const {
        std::string operates, excudes;
        for (int guid = 0; guid < Count; ++guid) {
            const Node& node = nodes[guid];
            bool isOperation = node.kind == Condition || node.kind == Addition;
            std::string& list = isOperation ? operates : excudes;
            list += (list.empty() ? "" : ",") + (R"({"Guid": )" + std::to_string(guid));
            if (node.nexts) list += R"(, "nexts": )" + ToJson(*node.nexts);
            if (node.fallbacks) list += R"(, "fallbacks": )" + ToJson(*node.fallbacks);
            list += R"(, "times": )" + std::to_string(node.times);
            if (node.kind == Repeat) list += R"(, "type": 15, "Vars": [{)";
            if (node.kind == Command) list += R"(, "Vars": [{)";
            // Type 1 holds if the left side is greater than value, and cmdType -2 makes nodeGuid
            // name a graph variable; Run mirrors this by failing at variable <= number.
            if (node.kind == Condition) list += R"(, "Vars": [{"type": 1, "cmdType": -2, "nodeGuid": 1, )";
            if (node.kind == Addition) list += R"(, "opCase": 1, "Vars": [{"type": 8, "cmdType": -2, "nodeGuid": 1, )";
            list += R"("value": )" + std::to_string(node.number) + "}]}";
        }
        return R"({"GUID": 1, "vVariables": [{"GUID": 1}], "vNodes": [{"Guid": 99, "type": 7, "nexts": [0, 1]}],
            "vOperates": [)" +
            operates + R"(], "vExcudes": [)" + excudes + "]}";
    }

    void RunList(const std::optional<std::vector<int>>& guids) {
        for (int guid : guids.value_or(std::vector<int>()))
            if (guid < Count) Run(guid);
    }

    void Run(int guid) {
        Node& node = nodes[guid];
        bool isOperation = node.kind == Condition || node.kind == Addition;
        // Skipped operations are turned away before they leave a trace. With times 2, the third
        // attempt ends here.
        if (isOperation && (!node.nexts || (node.times && node.firings >= node.times))) return;

        trace += " +" + std::to_string(guid);
        bool fails = node.kind == Condition && variable <= node.number;
        // A failed condition without fallbacks starts but does not end: it leaves a " +5" without
        // its " -5" and uses up none of its times.
        if (fails && !node.fallbacks) return;

        ++node.firings;
        if (node.kind == Addition) variable += node.number;
        // A Repeat with a number of 0 or less runs no round, yet still ends normally.
        for (int round = 0; round < (node.kind == Repeat ? node.number : 1); ++round)
            RunList(fails ? node.fallbacks : node.nexts);
        trace += " -" + std::to_string(guid);
    }
};

}

TEST_CASE("ai: random acyclic graphs run as a reference interpreter does") {
    size_t traced = 0;
    for (unsigned seed = 0; seed < 200; ++seed) {
        CAPTURE(seed);
        RandomGraph reference(seed);
        Arena arena({reference.Json()});
        AIAgent* agent = arena.Start();
        std::string trace;
        arena.onNode = [&](AAIProcesser&, AIBase& node) { trace += " +" + std::to_string(node.Guid); };
        arena.onNodeEnd = [&](AAIProcesser&, AIBase& node) { trace += " -" + std::to_string(node.Guid); };

        // The second event meets the counters and the variable that the first one left, so their
        // carry-over is compared too.
        for (int event = 0; event < 2; ++event) {
            arena.Raise(7);
            reference.trace += " +99";
            reference.RunList({{0, 1}});
            reference.trace += " -99";
        }
        REQUIRE(trace == reference.trace);
        REQUIRE(agent->GetVariableValue(1, 1) == reference.variable);
        traced += trace.size();
    }
    // Guards against graphs that hardly run and so agree for nothing: 20000 characters are 100 for
    // each of the 200 seeds.
    CHECK(traced > 20000);
}

TEST_CASE("ai: a condition is an OR of AND groups") {
    for (int count : {1, 2, 3, 5, 10}) {
        std::string ports; // port i holds if the event's argument i is 1
        for (int i = 0; i < count; ++i)
            ports +=
                (i ? "," : "") + (R"({"type": 5, "value": 1, "nodeGuid": 1, "nodeArgv": )" + std::to_string(i)) + "}";
        Arena arena(
            {R"({"GUID": 1, "vNodes": [{"Guid": 1, "type": 7, "nexts": [2]}], "vExcudes": [{"Guid": 3}, {"Guid": 4}],
            "vOperates": [{"Guid": 2, "nexts": [3], "fallbacks": [4], "Vars": [)" +
                ports + "]}]}"});
        arena.Start();

        // Relation has 8 bits, so 10 ports are tried with the samples 0, 51, 102 up to 255. With
        // fewer ports, the next line stops at the first value that has a bit beyond the last port.
        for (int relation = 0; relation < 256; relation += count < 10 ? 1 : 51) {
            if (relation >> count) break;
            arena.system->GetAIData(1)->GetOperate(2)->Relation = static_cast<uint8_t>(relation);
            for (int truth = 0; truth < 1 << count; ++truth) {
                std::vector<int> argvs;
                bool holds = false;
                for (int i = 0, group = 0; i < count; ++i) {
                    argvs.push_back(truth >> i & 1);
                    group |= 1 << i;
                    // Bit i of Relation closes a group after port i, and the last port closes the
                    // last group whatever its bit. With 3 ports and relation 1 the condition is
                    // port 0 OR (port 1 AND port 2): truth 6 holds through the group 6, truth 2
                    // does not.
                    if (!(relation >> i & 1) && i < count - 1) continue;
                    holds |= (truth & group) == group;
                    group = 0;
                }
                REQUIRE(arena.Raise(7, argvs) == (holds ? "3" : "4"));
            }
        }
    }
}

TEST_CASE("ai: operations compare, and assign with wrap-around") {
    struct Case {
        int type, left, right;
        const char* asCondition; // 3 if it holds, else 4; with the left operand afterwards
    };
    // The rows from type 8 on write to the left operand and count as not holding, hence 4. Results
    // wrap: INT_MAX + 1 gives INT_MIN, and 65536 * 65536 is 2^32, which leaves 0. Division drops
    // the fraction, so -7 / 2 is -3; dividing by zero leaves the 7 as it was.
    const Case cases[] = {{0, 1, 2, "3(1)"}, {1, 2, 2, "4(2)"}, {2, 1, 2, "3(1)"}, {3, 2, 2, "3(2)"}, {4, 3, 2, "4(3)"},
        {6, 2, 2, "4(2)"}, {7, 6, 6, "3(6)"}, {7, 4, 2, "4(4)"}, {8, INT_MAX, 1, "4(-2147483648)"}, {9, 1, 3, "4(-2)"},
        {10, -7, 2, "4(-3)"}, {10, 7, 0, "4(7)"}, {10, INT_MIN, -1, "4(-2147483648)"}, {11, 65536, 65536, "4(0)"},
        {12, 1, 9, "4(9)"}, {13, 1, 1, "4(1)"}};
    Arena arena({R"({"GUID": 1, "vNodes": [{"Guid": 1, "type": 7, "nexts": [2]}],
        "vOperates": [{"Guid": 2, "nexts": [3], "fallbacks": [4],
            "Vars": [{"nodeGuid": 1, "nodeArgv": 0, "nodeGuidOp": 1, "nodeArgvOp": 1}]}],
        "vExcudes": [{"Guid": 3, "Vars": [{"nodeGuid": 1, "nodeArgv": 0}]}, {"Guid": 4, "Vars": [{"nodeGuid": 1, "nodeArgv": 0}]}]})"});
    arena.Start();

    for (const Case& test : cases) {
        CAPTURE(test.type);
        arena.system->GetAIData(1)->GetOperate(2)->Vars[0].type = static_cast<AI::EOpType>(test.type);
        CHECK(arena.Raise(7, {test.left, test.right}) == test.asCondition);
    }
}

TEST_CASE("ai: an operation with an interval is blocked until it has passed, or the agent is reset") {
    Arena arena({R"({"GUID": 1, "vNodes": [{"Guid": 1, "type": 7, "nexts": [2]}],
        "vOperates": [{"Guid": 2, "opInterval": 2, "nexts": [3]}], "vExcudes": [{"Guid": 3}]})"});
    AIAgent* agent = arena.Start();

    // The firing at 500 still blocks the node at 2502 and no longer at 2503. That second firing
    // starts a new block, so 2504 yields nothing.
    for (auto [now, expected] : {std::pair(500, "3"), {501, ""}, {2502, ""}, {2503, "3"}, {2504, ""}}) {
        arena.framework->now = now;
        CHECK(arena.Raise(7) == expected);
    }
    // The clock stays at 2504, within the block, so the firing below is due to Reset alone.
    agent->Reset();
    CHECK(arena.Raise(7) == "3");
}

TEST_CASE("ai: built-in nodes fill and walk the share list, draw numbers and read other agents") {
    Arena arena({R"({"GUID": 1, "vVariables": [{"GUID": 5, "value": 50}],
        "vNodes": [{"Guid": 1, "type": 7, "nexts": [2, 4, 6, 8, 10, 4]}, {"Guid": 20, "type": 8, "nexts": [21, 23]}],
        "vExcudes": [
            {"Guid": 2, "type": 15, "Vars": [{"value": 3}, {}], "nexts": [3]},
            {"Guid": 3, "type": 12, "Vars": [{"nodeGuid": 2, "nodeArgv": 1}]},
            {"Guid": 4, "type": 10, "Vars": [{}], "nexts": [5]},
            {"Guid": 5, "Vars": [{"nodeGuid": 4, "nodeArgv": 0}]},
            {"Guid": 6, "type": 13, "Vars": [{}]},
            {"Guid": 8, "type": 14, "Vars": [{"value": 2}, {}], "nexts": [9]},
            {"Guid": 9, "Vars": [{"nodeGuid": 6, "nodeArgv": 0}, {"nodeGuid": 8, "nodeArgv": 1}]},
            {"Guid": 10, "type": 11},
            {"Guid": 21, "type": 2, "Vars": [{"nodeGuid": 20, "nodeArgv": 0}, {"value": 5}, {}]},
            {"Guid": 23, "type": 9, "Vars": [{"value": 10}, {"value": 1000}, {}], "nexts": [24]},
            {"Guid": 24, "Vars": [{"nodeGuid": 21, "nodeArgv": 2}, {"nodeGuid": 23, "nodeArgv": 2}]}]})"});
    arena.Start();
    // Node 2 runs three rounds, and node 3 puts their numbers 0, 1 and 2 on the list, which node 4
    // walks for command 5. Node 6 gives the length 3. Node 10 empties the list, so the second
    // visit to node 4 adds nothing.
    CHECK(arena.Raise(7) == "5(0) 5(1) 5(2) 9(3,2)");

    AIAgent* other = arena.system->Load(1);
    other->SetVariableValue(other->GetVariable(1, 5), 77);
    // Has to draw the same sequence as node 23, one number for each event 8, so the loop's order
    // matters.
    morvane::Random expected;
    for (auto [agent, value] : {std::pair(0, 50), {other->GUID(), 77}, {999, 0}})
        CHECK(arena.Raise(8, {agent}) ==
            "24(" + std::to_string(value) + "," + std::to_string(expected.Range(10, 1000)) + ")");
}

TEST_CASE("ai: a trigger's arguments are the event's integers, its variables, and the results of its queries") {
    Arena arena({R"({"GUID": 1, "vVariables": [{"GUID": 5, "value": 50}],
        "vNodes": [{"Guid": 1, "type": 4, "variables": [5, 6], "cmdTypes": [{"type": 32, "reqArgvs": [8]}], "nexts": [2]}],
        "vOperates": [{"Guid": 2, "opCase": 1, "nexts": [3, 4, 6], "Vars": [
            {"type": 8, "nodeGuid": 1, "nodeArgv": 2, "cmdTypeOp": 32, "nodeGuidOp": 1, "nodeArgvOp": 1},
            {"type": 12, "nodeGuid": 1, "nodeArgv": 1, "value": -1}]}],
        "vExcudes": [{"Guid": 3, "Vars": [{"nodeGuid": 1, "nodeArgv": 1}, {"nodeGuid": 1, "nodeArgv": 2},
            {"nodeGuid": 1, "nodeArgv": 3}, {"nodeGuid": 1, "cmdType": 32, "nodeArgv": 0}, {"cmdType": -2, "nodeGuid": 5}]}],
        "vEventNodes": [{"Guid": 4, "evtCmd": "roar", "triggerPort": {"nodeGuid": 1, "nodeArgv": 0}}, {"Guid": 6, "evtCmd": "?"}]})"});
    arena.Start();
    arena.onNode = [](AAIProcesser& agent, AIBase& node) {
        if (auto* trigger = node.As<AINode>()) trigger->FillCmdArgvs(&agent, node.GetCmdType(32), std::array{8, 3});
    };

    // Arguments 0 and 1 are the event's 10 and 20, 2 and 3 the variables 5 and 6. The operation
    // adds the query's 3 to argument 2, 50 + 3 = 53, and sets argument 1 to -1. Variable 6 does
    // not exist and reads 0. The last 53 is read from the variable itself, so the write went
    // through, and the next event makes it 56.
    CHECK(arena.Raise(4, {10, 20}) == "3(-1,53,0,8,53) roar:10");
    CHECK(arena.Raise(4, {11, 20}) == "3(-1,56,0,8,56) roar:11");
}

TEST_CASE("ai: a graph that never ends is stopped with one log line, and the other agents go on") {
    // In the fourth graph no node links back: node 2 changes the variable, and trigger 9 answers
    // the change by running node 2 again.
    const char* endless[] = {
        R"("vExcudes": [{"Guid": 2, "type": 11, "nexts": [2, 2]}])",
        R"("vOperates": [{"Guid": 2, "nexts": [], "fallbacks": [2], "Vars": [{"type": 1}]}])",
        R"("vExcudes": [{"Guid": 2, "type": 15, "Vars": [{"value": 2147483647}]}])",
        R"("vOperates": [{"Guid": 2, "opCase": 1, "nexts": [], "Vars": [{"type": 8, "cmdType": -2, "nodeGuid": 1, "value": 1}]}])",
        R"("vTasks": [{"Guid": 2, "Vars": [{"value": 0}], "nexts": [2]}])",
        R"("vTasks": [{"Guid": 2, "Vars": [{"value": 0}], "nexts": [2, 2]}])",
    };
    for (const char* nodes : endless) {
        CAPTURE(nodes);
        Arena arena({R"({"GUID": 1, "vVariables": [{"GUID": 1}],
            "vNodes": [{"Guid": 1, "type": 7, "nexts": [2]}, {"Guid": 9, "type": 1, "nexts": [2]}], )" +
                std::string(nodes) + "}",
            R"({"GUID": 2, "vNodes": [{"Guid": 1, "type": 7, "nexts": [2]}], "vExcudes": [{"Guid": 2}]})"});
        arena.Start(1);
        arena.Start(2);

        log::Capture log;
        CHECK(arena.Raise(7) == "2");
        arena.Step(0.1f);
        CHECK(arena.Raise(7) == "2");
        CHECK(log.Has("AI graph 1 does not end"));
        // Two events and a step have passed by now, so a graph reported anew at each attempt would
        // fail here.
        CHECK(std::ranges::count(log.Text(), '\n') == 1);
    }
}
