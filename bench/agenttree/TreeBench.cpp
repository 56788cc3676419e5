#include "agenttree/AgentTreeManager.h"

#include <benchmark/benchmark.h>

using namespace morvane;
using namespace morvane::AT;

// A tick task of `nodes` sums: each reads two numbers and writes a third, none of them shared with another node.
static std::shared_ptr<AgentTreeCoreData> MakeChain(int nodes) {
    auto data = std::make_shared<AgentTreeCoreData>();
    data->bEnable = true;
    data->Locals.varVariableFloat.resize(3 * nodes);
    for (int i = 0; i < 3 * nodes; ++i) data->Locals.varVariableFloat[i].GUID = i + 1;
    data->vNodes.resize(nodes);
    for (int i = 0; i < nodes; ++i) {
        ActionNode& node = data->vNodes[i];
        node.GUID = i + 1;
        node.actionType = static_cast<int>(EActionType::Op_Add);
        node.inArgvs.resize(2);
        node.outArgvs.resize(1);
        node.inArgvs[0].guid = 3 * i + 1;
        node.inArgvs[1].guid = 3 * i + 2;
        node.outArgvs[0].guid = 3 * i + 3;
        node.nextActionsID = {i + 2};
    }
    data->Tasks.resize(1);
    data->Tasks[0].type = ETaskType::Tick;
    data->Tasks[0].EnterNode.ActionGUID = 1;
    return data;
}

// 50 trees of 50 nodes, each run and reset every frame. The argument is the number of distinct assets.
static void TickTrees(benchmark::State& state) {
    auto& manager = AgentTreeManager::getInstance();
    std::vector<std::shared_ptr<AgentTreeCoreData>> assets;
    for (int i = 0; i < state.range(0); ++i) assets.push_back(MakeChain(50));
    for (int i = 0; i < 50; ++i) manager.LoadAT(assets[i % assets.size()]);
    manager.Update(0.02f);
    for (auto _ : state) manager.Update(0.02f);
    manager.Shutdown();
}
BENCHMARK(TickTrees)->Arg(50)->Arg(1)->Unit(benchmark::kMicrosecond);

// The same sums as a plain loop over the same variables.
static void PlainLoop(benchmark::State& state) {
    std::vector<std::shared_ptr<AgentTreeCoreData>> assets;
    for (int i = 0; i < 50; ++i) assets.push_back(MakeChain(50));
    for (auto _ : state)
        for (auto& data : assets) {
            auto& variables = data->Locals.varVariableFloat;
            for (size_t i = 0; i < variables.size(); i += 3)
                variables[i + 2].mValue = variables[i].mValue + variables[i + 1].mValue;
            benchmark::DoNotOptimize(variables.data());
        }
}
BENCHMARK(PlainLoop)->Unit(benchmark::kMicrosecond);

// An event that starts one task of one node.
static void FireEvent(benchmark::State& state) {
    auto& manager = AgentTreeManager::getInstance();
    auto data = MakeChain(1);
    data->Tasks[0].type = ETaskType::Custom;
    data->Tasks[0].EnterNode.EnterType = 200;
    data->Tasks[0].EnterNode.CustomID = 1;
    manager.LoadAT(data);
    manager.Update(0);
    for (auto _ : state) benchmark::DoNotOptimize(AgentTreeManager::Execute(200, 1));
    manager.Shutdown();
}
BENCHMARK(FireEvent);
