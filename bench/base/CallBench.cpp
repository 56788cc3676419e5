/*
 * The three call benchmarks each deliver 1000 calls per iteration, by a loop, by lambdas in an
 * event and by a method pointer in an event. Follow instead increments a field through whichever
 * pointer type it is given. Items are single calls or visits, so the rates compare directly.
 */
#include "engine/base/Event.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <memory>
#include <random>

using namespace engine;

// Measures raising an event and dereferencing a Ref. The references are a plain loop and raw pointers.
namespace {
struct Target : Tracked {
    int64_t sum = 0;
    virtual ~Target() = default;
    // All three call benchmarks end in this virtual call and differ only in how they reach it.
    virtual void Receive(int value) { sum += value; }
};

struct Targets {
    // Each target has its own allocation, so its address stays valid while the vector grows.
    std::vector<std::unique_ptr<Target>> all;
    explicit Targets(int64_t count) {
        while (count--) all.push_back(std::make_unique<Target>());
    }
};

void CallsInALoop(benchmark::State& state) {
    Targets targets(1000);
    for (auto _ : state)
        for (auto& target : targets.all) target->Receive(1);
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(CallsInALoop);

void CallsByEvent(benchmark::State& state) {
    Targets targets(1000);
    // Declared after the targets, so it is destroyed before them.
    Event<int> event;
    for (auto& target : targets.all)
        event.Add(target.get(), [target = target.get()](int value) { target->Receive(value); });
    for (auto _ : state) event.Raise(1);
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(CallsByEvent);

void CallsOfMethodsByEvent(benchmark::State& state) {
    Targets targets(1000);
    Event<int> event;
    for (auto& target : targets.all) event.Add(target.get(), &Target::Receive);
    for (auto _ : state) event.Raise(1);
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(CallsOfMethodsByEvent);

// The argument is the number of objects, which are visited in random order.
template<class Pointer> void Follow(benchmark::State& state) {
    Targets targets(state.range(0));
    std::vector<Pointer> pointers;
    for (auto& target : targets.all) pointers.push_back(target.get());
    // The fixed seed gives both pointer types the same visiting order for the same count.
    std::shuffle(pointers.begin(), pointers.end(), std::mt19937(1));
    for (auto _ : state)
        for (auto& pointer : pointers) ++pointer->sum;
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(Follow<Target*>)->Name("RawPointer")->Arg(10'000)->Arg(1'000'000);
BENCHMARK(Follow<Ref<Target>>)->Name("Ref")->Arg(10'000)->Arg(1'000'000);
}
