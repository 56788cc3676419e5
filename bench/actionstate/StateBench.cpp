/*
 * Times stepping, building and reading action graphs that all come from MakeKind. StatesStep
 * begins the states of ten graphs and updates them once per iteration, while a callback counts the
 * events they fire. PlainScanStep makes the window tests on bare arrays of the same times, and the
 * firings counters of the two show whether they did comparable work. BuildGraph and ReadGraph
 * prepare their input before the loop, so only creating or decoding a graph is timed, along with
 * freeing it.
 */
#include "actionstate/ActionGraphDataBinaryUtil.h"
#include "actionstate/ActionNewPool.h"
#include "actionstate/ActionState.h"
#include "actionstate/ActionStateManager.h"
#include "startup/host/GameFramework.h"

#include <benchmark/benchmark.h>

using namespace morvane;

namespace {

constexpr int StatesPerGraph = 100, GraphCount = 10;

// Looping states of about a second, each with 8 events, 3 frames and a property.
ActionGraphData MakeKind() {
    ActionGraphData data;
    data.strName = "kind";
    data.frames.emplace_back().total_volume = {{{}, {1, 1, 1}, 3}};
    ActionStateStanceDesc& stance = data.stance_desc.emplace_back();
    stance.stance_name = "default";

    for (uint16_t i = 0; i < StatesPerGraph; ++i) {
        // This reference is good only within one pass, as the next emplace_back may move the
        // vector's elements.
        ActionStateCore& core = stance.stance_action_state_core.emplace_back();
        core.name = "attack" + std::to_string(i);
        core.type = EActionStateType::AttackGround;
        core.id = core.tag = i;
        core.loop = 0;
        // Durations run from 0.7 for state 0 to 1.393 for state 99, so the states drift apart and
        // do not all wrap in the same step.
        core.duration = 0.7f + static_cast<float>(i) * 0.007f;
        core.action_property_data.emplace_back().fTriggerTime = 0.2f;

        for (int k = 0; k < 8; ++k) {
            EventPtr event = ActionEventCore::NewEvent(k % 2 ? EEventType::Particle : EEventType::Sound);
            // Events lie at eighths of the duration: for state 0 at 0, 0.0875 and so on up to
            // 0.6125. None lies at the end itself, so none is lost between the last window and the
            // wrap.
            event->triggetTime = core.duration * static_cast<float>(k) / 8;
            core.action_event_core.AddEvent(std::move(event));
        }
        for (int k = 0; k < 3; ++k) {
            ActionFrame& frame = core.frame.emplace_back();
            frame.frameID = 0;
            // The frames cover 0 to 0.15, 0.2 to 0.35 and 0.4 to 0.55, all within the shortest
            // duration of 0.7.
            frame.start = 0.2f * static_cast<float>(k);
            frame.duration = 0.15f;
        }
        data.succeed_action_state.push_back({{core.type, i}, {{{{31}}, -1}}});
    }
    return data;
}

// One counter is registered with all the graphs, so firings is their sum.
struct FiringCounter : Tracked, ActionStateCB {
    int64_t firings = 0;
    void OnTriggerEvent(ActionState*, ActionEvent*) override { ++firings; }
};

// The reference: the same windows over the same times, in double, without callbacks.
struct PlainState {
    double time = 0, duration;
    std::vector<double> events, properties;
    std::vector<std::pair<double, double>> frames;
    std::vector<int> active;

    // Copies only the times out of the records; the pointers that BuildEvent fills in are not
    // kept.
    explicit PlainState(const ActionStateCore& core) : duration(core.duration) {
        std::vector<BaseEventParameter*> records;
        core.action_event_core.BuildEvent(records);
        for (const BaseEventParameter* record : records) events.push_back(record->triggetTime);
        for (const ActionStatePropertyData& data : core.action_property_data) properties.push_back(data.fTriggerTime);
        for (const ActionFrame& frame : core.frame) frames.emplace_back(frame.start, frame.start + frame.duration);
    }

    // Events fire in the half-open window from <= at < to. One that lies exactly at the end waits
    // for the next window, which starts there, and so fires once. Frames count as active if they
    // touch the window at either end. The property tests are done for their cost alone, and
    // DoNotOptimize keeps them from being dropped.
    int Scan(double from, double to) {
        active.clear();
        for (size_t i = 0; i < frames.size(); ++i)
            if (frames[i].second >= from && frames[i].first <= to) active.push_back(static_cast<int>(i));

        int firings = 0;
        for (double at : events) firings += from <= at && at < to;
        for (double at : properties) benchmark::DoNotOptimize(from <= at && at < to);
        return firings;
    }
    // Scans up to the new time and, once that reaches the duration, wraps and scans the start of
    // the next round. With a duration of 0.7, time 0.6993 and a step of 0.0333, time becomes
    // 0.7326 and then 0.0326, and the second scan fires the event at 0. Only one duration is
    // subtracted, so a step must not be longer than the state.
    int Step(double seconds) {
        int firings = Scan(time, time + seconds);
        time += seconds;
        if (time < duration) return firings;

        time -= duration;
        return firings + Scan(0, time);
    }
};

void StatesStep(benchmark::State& bench) {
    const std::unique_ptr<GameFramework> framework(Create<GameFramework>());
    const auto data = std::make_shared<ActionGraphData>(MakeKind());
    FiringCounter counter;
    std::vector<ActionStateGraph*> graphs;
    std::vector<ActionState*> states;
    for (int i = 0; i < GraphCount; ++i) {
        graphs.push_back(ActionStateManager::getInstance().CreateActionStateGraph(data, framework.get()));
        graphs.back()->RegisterCB(&counter);
        for (auto& [name, state] : graphs.back()->GetActionStateMap()) states.push_back(state);
    }
    for (ActionState* state : states) state->Begin(0, 1, 0, 0, true, nullptr);

    for (auto _ : bench)
        for (ActionState* state : states) state->Update(FFloat::FRAMEFPS30);

    bench.counters["firings"] = {static_cast<double>(counter.firings), benchmark::Counter::kAvgIterations};
    // The graphs are freed by hand while the framework and the counter, declared before them,
    // still exist.
    for (ActionStateGraph* graph : graphs) ActionNewPool::FreeActionStateGraph(graph);
}
BENCHMARK(StatesStep)->Unit(benchmark::kMicrosecond);

void PlainScanStep(benchmark::State& bench) {
    const ActionGraphData data = MakeKind();
    std::vector<PlainState> states;
    for (int i = 0; i < GraphCount; ++i)
        for (const ActionStateCore& core : data.stance_desc[0].stance_action_state_core) states.emplace_back(core);

    int64_t firings = 0;
    for (auto _ : bench)
        for (PlainState& state : states) firings += state.Step(0.0333);
    bench.counters["firings"] = {static_cast<double>(firings), benchmark::Counter::kAvgIterations};
}
BENCHMARK(PlainScanStep)->Unit(benchmark::kMicrosecond);

// This and its reference both include freeing the result.
void BuildGraph(benchmark::State& bench) {
    const std::unique_ptr<GameFramework> framework(Create<GameFramework>());
    const auto data = std::make_shared<ActionGraphData>(MakeKind());
    for (auto _ : bench)
        ActionNewPool::FreeActionStateGraph(
            ActionStateManager::getInstance().CreateActionStateGraph(data, framework.get()));
}
BENCHMARK(BuildGraph)->Unit(benchmark::kMicrosecond);

void ReadGraph(benchmark::State& bench) {
    const std::string bytes = ActionGraphDataBinaryUtil::WriteGraphs({MakeKind()});
    for (auto _ : bench) {
        std::vector<ActionGraphData> graphs;
        if (!ActionGraphDataBinaryUtil::ReadGraphs(bytes, graphs)) bench.SkipWithError("damaged");
    }
}
BENCHMARK(ReadGraph)->Unit(benchmark::kMicrosecond);

}
