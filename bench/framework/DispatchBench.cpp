/*
 * Measures what the framework adds when it updates 80 listeners, by comparing one Update of a
 * small game with two plain loops over the same kind of objects. Each listener only adds up the
 * time, so the calls themselves make up most of the loops' work.
 */
#include "SmallGame.h"

#include <benchmark/benchmark.h>

using namespace morvane;

namespace {
// Listens to both kinds of update. The overloads differ only in the type of the time, float or
// FFloat.
class Counter : public Object, public IUpdate, public IFUpdate {
    TYPE(Counter, Object)
public:
    float time = 0;
    FFloat logicTime;
    void Update(float fFrame) override { time += fFrame; }
    void Update(FFloat fFrame) override { logicTime += fFrame; }
};
REGISTER(Counter)

constexpr int Count = 80;
std::vector<std::unique_ptr<Counter>> NewCounters() {
    std::vector<std::unique_ptr<Counter>> counters;
    for (int i = 0; i < Count; ++i) counters.emplace_back(Create<Counter>());
    return counters;
}
}

static void PlainLoopOver80Listeners(benchmark::State& state) {
    auto counters = NewCounters();
    std::vector<IUpdate*> updates;
    std::vector<IFUpdate*> logicUpdates;
    for (auto& counter : counters) {
        updates.push_back(counter.get());
        logicUpdates.push_back(counter.get());
    }
    for (auto _ : state) {
        for (IUpdate* listener : updates) listener->Update(0.01f);
        for (IFUpdate* listener : logicUpdates) listener->Update(FFloat(0.01f));
    }
}
BENCHMARK(PlainLoopOver80Listeners);

static void FrameworkWith80Listeners(benchmark::State& state) {
    // Declared before the framework, so the counters outlive it. It is given plain pointers, and
    // the vector keeps the ownership.
    auto counters = NewCounters();
    std::unique_ptr<SmallFramework> game(Create<SmallFramework>());
    for (auto& counter : counters) game->RegisterFunction(counter.get());
    for (auto _ : state) game->Update(0.01f);
}
BENCHMARK(FrameworkWith80Listeners);
