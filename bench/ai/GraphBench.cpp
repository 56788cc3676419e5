/*
 * Measures raising an event on many AI agents that share one graph, beside agent trees that run as
 * many nodes. Squad builds the graph, registers itself as the callback of its own system and loads
 * the agents, so a benchmark has only to raise an event on that system. RunGraphs and UnheardEvent
 * raise two different events. RunAgentTrees uses the shared AgentTreeManager instead and has to
 * empty it at the end.
 */
#include "agenttree/AgentTreeManager.h"
#include "ai/AIData.h"
#include "ai/AIWrapper.h"

#include <benchmark/benchmark.h>

using namespace morvane;

static constexpr int Agents = 70, Nodes = 20;

namespace {

// Agents of one graph: a trigger and a chain of sums, each of which adds one of the event's integers to another.
struct Squad : Tracked, AISystemCallback {
    std::unique_ptr<AISystem> system{Create<AISystem>()};

    explicit Squad(int64_t agents) {
        auto graph = std::make_shared<AIData>();
        AINode& trigger = graph->vNodes.emplace_back();
        trigger.Guid = 1;
        trigger.type = 4;
        // With braces this is a vector that holds the single Guid 2, not a vector of two elements.
        trigger.nexts = std::vector{2};
        // Guids 2 to 20 make 19 sums, which together with the trigger come to the 20 of Nodes.
        for (int guid = 2; guid <= Nodes; ++guid) {
            AIOperate& sum = graph->vOperates.emplace_back();
            sum.Guid = guid;
            // The last sum names 21, a Guid that no node has, so the chain ends there.
            sum.nexts = std::vector{guid + 1};
            sum.opCase = AI::EOpCase::Operator;
            AI::OpPort& port = sum.Vars.emplace_back();
            port.type = AI::EOpType::Add;
            // Both operands come from node 1, the trigger, as its arguments 0 and 1. That is why
            // OnGetAITypeArgvCount has to report at least two.
            port.nodeGuid = port.nodeGuidOp = 1;
            port.nodeArgv = 0;
            port.nodeArgvOp = 1;
        }
        // The graph is complete before Init, and the callback is registered before the first agent
        // is loaded and enabled.
        graph->Init(system.get());

        system->Register(this);
        for (int i = 0; i < agents; ++i) {
            AIAgent* agent = system->Load(graph);
            agent->bindTrigger(system.get());
            agent->Enable(true);
        }
    }

    bool OnExcudeAINode(AAIProcesser*, AIBase*) override { return true; }
    void OnExcudeAINodeEnd(AAIProcesser*, AIBase*) override {}
    bool OnTriggerAIEvent(AAIProcesser*, IUserData*, const UserData&, int) override { return true; }
    void OnAIAgentActived(AIAgent*, bool) override {}
    UserData OnBuildEvent(const std::string&) override { return {}; }
    int OnGetAITypeArgvCount(int, bool) override { return 2; }
};

}

static void RunGraphs(benchmark::State& state) {
    Squad squad(Agents);
    for (auto _ : state) AIWrapper::OnRode(squad.system.get(), nullptr, 1, 2);
    // Items are nodes, 70 * 20 = 1400 per iteration, so the rate can be compared with that of
    // RunAgentTrees.
    state.SetItemsProcessed(state.iterations() * Agents * Nodes);
}
BENCHMARK(RunGraphs)->Unit(benchmark::kMicrosecond);

// The reference: as many agent trees of as many sums.
static void RunAgentTrees(benchmark::State& state) {
    auto data = std::make_shared<AT::AgentTreeCoreData>();
    data->bEnable = true;
    data->Locals.varVariableFloat.resize(2);
    data->Locals.varVariableFloat[0].GUID = 1;
    data->Locals.varVariableFloat[1].GUID = 2;
    data->vNodes.resize(Nodes);
    for (int i = 0; i < Nodes; ++i) {
        AT::ActionNode& node = data->vNodes[i];
        node.GUID = i + 1;
        node.actionType = static_cast<int>(AT::EActionType::Op_Add);
        node.inArgvs.resize(2);
        node.outArgvs.resize(1);
        // The first input is also the output, so each sum adds variable 2 to the result of the sum
        // before it.
        node.inArgvs[0].guid = node.outArgvs[0].guid = 1;
        node.inArgvs[1].guid = 2;
        node.nextActionsID = {i + 2};
    }
    data->Tasks.resize(1);
    data->Tasks[0].type = AT::ETaskType::Tick;
    data->Tasks[0].EnterNode.ActionGUID = 1;

    auto& manager = AT::AgentTreeManager::getInstance();
    for (int i = 0; i < Agents; ++i) manager.LoadAT(data);
    // The first update after loading stays outside the timed loop.
    manager.Update(0.02f);
    for (auto _ : state) manager.Update(0.02f);
    state.SetItemsProcessed(state.iterations() * Agents * Nodes);
    // The manager is a singleton, so trees left in it would also run in later benchmarks.
    manager.Shutdown();
}
BENCHMARK(RunAgentTrees)->Unit(benchmark::kMicrosecond);

// The argument is the number of agents.
static void UnheardEvent(benchmark::State& state) {
    Squad squad(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(AIWrapper::OnSkillDo(squad.system.get(), nullptr, 1, 2, 3));
}
// One agent against 70 shows how the cost of the event grows with their number.
BENCHMARK(UnheardEvent)->Arg(1)->Arg(Agents);
