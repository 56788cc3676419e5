#include "actionstate/ActionGraphDataBinaryUtil.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"

#include <benchmark/benchmark.h>
#include <climits>
#include <malloc.h>

using namespace morvane;

// Keeps freed memory in the process: getting it back from the system in each round would take longer than loading.
[[maybe_unused]] static const bool keepsMemory = mallopt(M_TRIM_THRESHOLD, INT_MAX) && mallopt(M_MMAP_MAX, 0);

// 100 graphs of 60 states each, made from the example's fighter.
static const std::vector<ActionGraphData>& Graphs() {
    static const std::vector<ActionGraphData> graphs = [] {
        std::string text;
        ActionGraphData graph;
        text = ReadFileOrThrow("examples/records.json");
        if (!FromJson(text, graph).empty()) std::abort();
        auto& states = graph.stance_desc[0].stance_action_state_core;
        while (states.size() < 60) states.push_back(ActionStateCore(states[states.size() - 3]));
        return std::vector<ActionGraphData>(100, graph);
    }();
    return graphs;
}

// Measures loading only: each round's graphs are freed with the timer paused.
template<class Load> static void Measure(benchmark::State& state, size_t bytes, Load load) {
    for (auto _ : state) {
        std::vector<ActionGraphData> graphs;
        if (!load(graphs)) state.SkipWithError("damaged");
        state.PauseTiming();
        graphs.clear();
        state.ResumeTiming();
    }
    state.counters["bytes"] = static_cast<double>(bytes);
}

static void GraphsFromContainer(benchmark::State& state) {
    std::string bytes = ActionGraphDataBinaryUtil::WriteGraphs(Graphs());
    Measure(state, bytes.size(), [&](auto& graphs) { return ActionGraphDataBinaryUtil::ReadGraphs(bytes, graphs); });
}
BENCHMARK(GraphsFromContainer)->Unit(benchmark::kMillisecond);

// `isBrief` leaves out the fields that have their default, as hand-written files do.
static void GraphsFromJson(benchmark::State& state) {
    std::vector<std::string> texts;
    for (auto& graph : Graphs()) texts.push_back(ToJson(graph, false, state.range(0)));
    Measure(state, texts[0].size() * texts.size(), [&](auto& graphs) {
        graphs.resize(texts.size());
        for (size_t i = 0; i < texts.size(); ++i)
            if (!FromJson(texts[i], graphs[i]).empty()) return false;
        return true;
    });
}
BENCHMARK(GraphsFromJson)->ArgName("isBrief")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
