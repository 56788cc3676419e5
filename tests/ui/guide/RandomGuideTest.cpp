/*
 * Plays random guide graphs both in the guide system and in a small interpreter written only for
 * this test, and compares the traces after each action. RandomGraph makes a table of nodes, JsonOf
 * writes it for the system to load, and ModelGuide reads the same table directly. Both sides then
 * get the same triggers, clicks and seconds. Node numbers are indexes into the table, and a link
 * to a missing node is allowed, because ending there is part of the behaviour. A change to the
 * rules of the guide system has to be made in ModelGuide too.
 */
#include "GuideScript.h"

#include <random>

using namespace morvane;

namespace {

// A graph as one table of numbers, with no links. The ports 1 and 2 belong to the trigger, node 1.
struct ModelNode {
    // The order matters: RandomGraph draws the kinds 2 to 4 as numbers, and JsonOf uses the kind
    // as the index of its list.
    enum Kind { Missing, Trigger, Step, Execution, Operation } kind = Missing;
    int next = 0;
    std::vector<int> ops;
    bool fireCheck = false, option = false, autoNext = false, selfCheck = false, stayCheck = false;
    int delay = 0, signDelay = 0, autoTime = 0, autoNode = 0, skipTo = 0;
    struct Comparison {
        int type, value;
        std::map<int, int> portOfNode;
    };
    std::vector<Comparison> comparisons;
    // Bit k joins comparisons k and k + 1 by "or".
    int relation = 0;
};
// Nodes 0 and 11 stay Missing: 0 means no node, and 11 is a number that links may name in vain.
constexpr int ModelSize = 12;
using ModelGraph = std::array<ModelNode, ModelSize>;

ModelGraph RandomGraph(std::mt19937& random) {
    // The remainder is used instead of a standard distribution, whose results differ between
    // libraries, so a seed gives the same graphs everywhere.
    auto below = [&](int count) { return static_cast<int>(random() % count); };
    auto sometimes = [&](int count) { return below(3) == 0 ? below(count) : 0; };

    ModelGraph graph;
    graph[1].kind = ModelNode::Trigger;
    for (int i = 2; i < ModelSize - 1; ++i) graph[i].kind = static_cast<ModelNode::Kind>(2 + below(3));

    for (ModelNode& node : graph) {
        node.next = 1 + below(ModelSize - 1);
        // An operation gets in with a chance of 1 in 2, another node with 1 in 12, as such entries
        // must be passed over.
        if (node.kind != ModelNode::Operation && below(3) == 0)
            for (int i = 0; i < ModelSize; ++i)
                if (below(graph[i].kind == ModelNode::Operation ? 2 : 12) == 0) node.ops.push_back(i);
        node.fireCheck = below(2);
        if (node.kind == ModelNode::Step) {
            for (bool* flag : {&node.option, &node.autoNext, &node.selfCheck, &node.stayCheck}) *flag = below(4) == 0;
            for (int* time : {&node.delay, &node.signDelay}) *time = sometimes(3);
            node.autoTime = below(3);
            node.autoNode = below(ModelSize);
            node.skipTo = below(ModelSize);
        }
        node.relation = sometimes(8);
        for (int count = below(4); count > 0; --count) {
            node.comparisons.push_back({below(9), below(3), {}});
            for (int ports = below(4); ports > 0; --ports)
                node.comparisons.back().portOfNode[1 + below(ModelSize - 2)] = 1 + below(2);
        }
    }
    return graph;
}

std::string JsonOf(const ModelGraph& graph) {
    auto join = [](std::string& list, const std::string& item) { list += (list.empty() ? "" : ",") + item; };
    auto number = [](const char* key, int value) { return ", \"" + std::string(key) + "\": " + std::to_string(value); };
    auto flag = [](const char* key, bool value) {
        return ", \"" + std::string(key) + (value ? "\": true" : "\": false");
    };

    // One list for each kind. The list of the missing nodes is filled but not written out.
    std::string lists[5];
    for (int id = 1; id < ModelSize; ++id) {
        const ModelNode& node = graph[id];
        std::string vars;
        for (const auto& comparison : node.comparisons) {
            std::string dummys;
            for (const auto& [owner, port] : comparison.portOfNode) join(dummys, ToJson(std::vector{owner, port}));
            join(vars,
                R"({"dummys": [)" + dummys + "]" + number("type", comparison.type) + number("value", comparison.value) +
                    "}");
        }

        const std::string name = std::to_string(id);
        // Each node carries the keys of all kinds, and its one link goes out both as nextGuid and
        // as NextNode. The events are named after the node, "b5" and "e5", so that the trace tells
        // whose they are.
        join(lists[node.kind],
            R"({"type": 1, "argvGuids": [1, 2], "beginEvents": ["b)" + name + R"("], "endEvents": ["e)" + name +
                R"("], "Vars": [)" + vars + R"(], "Ops": )" + ToJson(node.ops) + number("Guid", id) +
                number("nextGuid", node.next) + number("NextNode", node.next) + number("Relation", node.relation) +
                flag("bFireCheck", node.fireCheck) + flag("bOption", node.option) + flag("bAutoNext", node.autoNext) +
                flag("bAutoSignCheck", node.selfCheck) + flag("bSuccessedListenerBreak", node.stayCheck) +
                number("fDeltaTime", node.delay) + number("fDeltaSignTime", node.signDelay) +
                number("fAutoTime", node.autoTime) + number("autoExcudeNodeGuid", node.autoNode) +
                number("nSuccessedBreakSkipTo", node.skipTo) + "}");
    }
    return R"({"Guid": 1, "vPorts": [{"guid": 1}, {"guid": 2}], "vTriggers": [)" + lists[1] + R"(], "vSteps": [)" +
        lists[2] + R"(], "vExcudes": [)" + lists[3] + R"(], "vOperates": [)" + lists[4] + "]}";
}

// Plays a ModelGraph in whole seconds, and writes the trace that GuideScript should see. Node 0 stands for none.
class ModelGuide {
public:
    explicit ModelGuide(const ModelGraph& graph) : graph(graph) {}
    std::string trace;
    int current = 0;

    // Looks for the first node before the guide is announced. Execution nodes with fireCheck that
    // have a way on are carried out during the search, so their words come before "+1", and they
    // remain even if no start is found.
    void Fire(int first, int second) {
        if (current) return;

        ports = {0, first, second};
        visited.clear();
        int start = 1;
        for (int passed = 0;; ++passed) {
            // After carries the execution node out once more as it passes it. A chain that is
            // still going after 100 rounds counts as no start.
            start = passed < 100 ? After(start) : 0;
            if (!Is(start, ModelNode::Execution)) break;
            Visit(start);
            const ModelNode& node = graph[start];
            const bool goesOn = node.ops.empty() ? Is(node.next, ModelNode::Execution) : HasOperations(node);
            if (!node.fireCheck || !goesOn) break;
            Execute(start);
        }
        if (!start) return;

        trace += "+1 n1 ";
        Enter(start);
    }

    void Click(int widget) {
        if (!current || delay > 0) return;

        // Kept even if it does not match now, since selfCheck compares it again in later seconds.
        lastWidget = widget;
        if (IsSigned()) Leave(current, false);
        else if (graph[current].option) Enter(0);
    }

    void Second(bool mayStay) {
        // With a delay of 2, the first second only counts down. The second one reaches 0, begins
        // the node and goes on below at once.
        if (!current || (delay > 0 && --delay > 0)) return;
        if (!hasBegun) Begin();
        signDelay = std::max(signDelay - 1, 0);

        const ModelNode& node = graph[current];
        if (GoesByItself(current)) {
            if (node.autoTime > 0 && --autoTime > 0) return;
            // Only a node that waited for its time runs the chain from autoNode. Each link is
            // carried out here and again in After, and a cycle is cut after 100.
            int chained = node.autoTime > 0 ? node.autoNode : 0;
            for (int passed = 0; passed < 100 && Is(chained, ModelNode::Execution); ++passed) {
                Execute(chained);
                chained = After(chained);
            }
            return Leave(current, true);
        }

        if (node.selfCheck && IsSigned()) Leave(current, false);
        // The line above may have moved on, so the flag is read from the node that is current now,
        // not from `node`.
        if (!current || !graph[current].stayCheck || mayStay) return;
        const int target = graph[current].skipTo;
        if (Is(target, ModelNode::Missing)) Leave(current, GoesByItself(current));
        else Leave(target, true);
    }

private:
    bool Is(int id, ModelNode::Kind kind) const { return graph[id].kind == kind; }
    // A plain link can't lead to an operation, so that counts as an end. The trigger is a valid
    // goal and can become current.
    int AsSequence(int id) const { return Is(id, ModelNode::Missing) || Is(id, ModelNode::Operation) ? 0 : id; }
    bool GoesByItself(int id) const { return !Is(id, ModelNode::Step) || graph[id].autoNext; }
    bool IsSigned() const { return signDelay == 0 && lastWidget == current; }
    bool HasOperations(const ModelNode& node) const {
        return std::ranges::any_of(node.ops, [&](int id) { return Is(id, ModelNode::Operation); });
    }
    // Keeps the order of the first visits. Coming back to a node does not move it to the end.
    void Visit(int id) {
        if (std::ranges::count(visited, id) == 0) visited.push_back(id);
    }
    void Say(const char* what, int id) {
        const bool isEvent = *what == 'b' || *what == 'e';
        // Triggers have events in the JSON too, but they are not told.
        if (!isEvent || !Is(id, ModelNode::Trigger)) trace += what + std::to_string(id) + " ";
    }
    void Execute(int id) {
        for (const char* what : {"b", "n", "e"}) Say(what, id);
    }

    // Whether an operation's condition is met. Without comparisons it is, since 0 passes equal a
    // size of 0.
    bool Holds(int id) const {
        const auto& comparisons = graph[id].comparisons;
        size_t passes = 0;
        bool hasOr = false;
        for (size_t k = 0; k < comparisons.size(); ++k) {
            const auto& [type, c, portOfNode] = comparisons[k];
            // A single entry applies even if its node was not visited. Otherwise the latest
            // visited node in the map decides: with {3: 1, 5: 2} and the visits 1, 3, 5 it is port
            // 2. If no port is found, the comparison passes.
            int port = portOfNode.size() == 1 ? portOfNode.begin()->second : 0;
            for (const int seen : visited)
                if (portOfNode.contains(seen)) port = portOfNode.at(seen);

            const int v = ports[port];
            const bool results[] = {true, (v > c), (v < c), v >= c, v <= c, v == c, v != c, (v & c) != 0, false};
            passes += !port || results[type];
            // One "or" makes a single pass enough for the whole condition. Relation 2 does so for
            // three comparisons, but not for two, where bit 1 has no pair to join.
            hasOr = hasOr || (k + 1 < comparisons.size() && graph[id].relation >> k & 1);
        }
        return hasOr ? passes > 0 : passes == comparisons.size();
    }

    // Finds the node that follows `id`, or 0 at an end, and carries out an execution node on the
    // way. `passed` cuts cycles of operations.
    int After(int id, int passed = 0) {
        if (passed == 100 || Is(id, ModelNode::Missing)) return 0;

        Visit(id);
        const ModelNode& node = graph[id];
        if (node.kind == ModelNode::Operation) return Holds(id) ? After(node.next, passed + 1) : 0;
        if (node.kind == ModelNode::Execution) Execute(id);
        if (node.ops.empty()) return AsSequence(node.next);

        // The first operation that holds decides, even if its own target leads nowhere. Later ones
        // are not tried then.
        for (const int op : node.ops)
            if (const int target = graph[op].next; Is(op, ModelNode::Operation) && Holds(op))
                return Is(target, ModelNode::Operation) ? After(target, passed + 1) : AsSequence(target);
        return 0;
    }

    void Begin() {
        hasBegun = true;
        Say("b", current);
        Say("n", current);
    }
    void Enter(int id) {
        current = id;
        if (!id) return Say("-", 1);

        Visit(id);
        delay = graph[id].delay;
        signDelay = graph[id].signDelay;
        autoTime = graph[id].autoTime;
        hasBegun = false;
        if (delay == 0) Begin();
    }
    // Goes on behind `behind`, which differs from the current node after a skip. The words of the
    // current node must come first, because After may add those of an execution node.
    void Leave(int behind, bool isByItself) {
        if (isByItself || GoesByItself(current)) Say("a", current);
        Say("e", current);
        Enter(After(behind));
    }

    // Only a reference, so the graph must outlive the model.
    const ModelGraph& graph;
    std::vector<int> visited;
    std::array<int, 3> ports{};
    int delay = 0, signDelay = 0, autoTime = 0, lastWidget = 0;
    bool hasBegun = false;
};

}

TEST_CASE("guide: random graphs give the trace of an independent interpreter") {
    std::mt19937 random(11);
    int activeActions = 0;
    for (int round = 0; round < 200; ++round) {
        const ModelGraph graph = RandomGraph(random);
        const std::string json = JsonOf(graph);
        CAPTURE(json);
        GuideScript script;
        script.Load(json);
        ModelGuide model(graph);

        for (int action = 0; action < 40; ++action) {
            const int choice = random() % 8, first = random() % 3, second = random() % 3;
            // When no guide runs, only a trigger can do anything, so the action is always one.
            if (choice == 0 || !model.current) {
                script.Fire(1, {first, second});
                model.Fire(first, second);
            } else if (choice < 4) {
                // Two clicks in three hit the current node, as blind ones would seldom get far
                // into a graph.
                const int widget = first ? model.current : 1 + static_cast<int>(random() % ModelSize);
                script.Click(widget);
                model.Click(widget);
            } else {
                script.mayStay = first;
                script.guides.Update(1);
                model.Second(first);
            }

            activeActions += !model.trace.empty();
            // Stops at the first difference, since the two sides would be in different states from
            // then on.
            REQUIRE(script.Taken() == std::exchange(model.trace, ""));
        }
    }
    // Of the 8000 actions, enough must have left a trace, or the comparison would mostly be of
    // empty strings.
    CHECK(activeActions > 2500);
}
