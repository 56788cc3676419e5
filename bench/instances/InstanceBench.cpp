/*
 * Measures the upkeep of many pooled instances: a frame with and without material blends, making
 * and destroying objects, and recycling through the pools. Crowd spawns 2,000 instances and
 * collects them in `ables`, from which the benchmarks pick. Measure runs the work, times it and
 * reports the mean number of allocations per iteration.
 */
#include "../Allocations.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/instance/InstancePools.h"

#include <benchmark/benchmark.h>
#include <cstdlib>

using namespace morvane;

namespace {
constexpr int Count = 2000, Idle = 32;

// Instances of one prefab that share a material.
struct Crowd : Tracked {
    InstancePools pools{nullptr, false, Count};
    SceneObject& original = SceneObject::NewPrefab("toy");
    Material &plain = Material::Make("plain"), &flash = Material::Make("flash");
    std::vector<AInstanceAble*> ables;

    Crowd() {
        original.Add<MeshRenderer>().SetSharedMaterial(&plain);
        flash.Set("_Color", Color::Red);
        Spawn(Count);
        Engine::Step(0.01);
    }
    // The engine shuts down before the prefab and the materials go, since the instances share
    // them. DestroyDue comes last, to carry out what is still waiting.
    ~Crowd() {
        Engine::ShutDown();
        for (EngineObject* object : std::initializer_list<EngineObject*>{&original, &plain, &flash}) DestroyNow(object);
        DestroyDue();
    }

    void Spawn(int count) {
        ables.clear();
        // The callback is attached to the request that Spawn returns, so it must be set before
        // Update serves the requests. OnSpawned then fills `ables`, which callers index straight
        // away.
        for (int i = 0; i < count; ++i) pools.Spawn(&original, false)->OnCallback = {this, &Crowd::OnSpawned};
        pools.Update({theClock.WallTime(), 1000000, false});
    }
    void OnSpawned(InstanceOperiaon& request) { ables.push_back(request.GetAble()); }
};

template<class Work> void Measure(benchmark::State& state, const Work& work) {
    // Runs once outside the count, so that memory taken the first time is left out.
    work();
    const int64_t before = allocations;
    for (auto _ : state) work();
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations);
}
}

// The baseline: the material blends alone.
static void FiftyMaterialsInALoop(benchmark::State& state) {
    Material &from = Material::Make("from"), &to = Material::Make("to");
    to.Set("_Color", Color::Red);
    std::vector<Material*> shown;
    for (int i = 0; i < 50; ++i) shown.push_back(&from.Clone());
    float t = 0;
    Measure(state, [&] {
        // The weight moves on a little each time, so that the blend is not simply repeated.
        t += 1e-6f;
        for (Material* material : shown) material->Lerp(from, to, t);
    });
}
BENCHMARK(FiftyMaterialsInALoop)->Unit(benchmark::kMicrosecond);

// The argument is how many of the 2,000 instances are blending to another material.
static void Frame(benchmark::State& state) {
    Crowd crowd;
    // Steps of 13 spread the blends over the crowd: 50 of them reach index 637. An argument above
    // 154 would run past the 2,000 instances. The huge duration keeps the blends going throughout.
    for (int i = 0; i < state.range(0); ++i)
        crowd.ables[static_cast<size_t>(i * 13)]->LerpToMaterial(&crowd.flash, 1e6f);
    Measure(state, [] { Engine::Step(0.001); });
}
BENCHMARK(Frame)->Arg(0)->Arg(50)->Unit(benchmark::kMicrosecond);

static void MakeAndDestroyObjects(benchmark::State& state) {
    Crowd crowd;
    Measure(state, [&] {
        for (int i = 0; i < Idle; ++i) DestroyLater(&crowd.original.Clone());
        DestroyDue();
    });
    state.SetItemsProcessed(state.iterations() * Idle);
}
BENCHMARK(MakeAndDestroyObjects)->Unit(benchmark::kMicrosecond);

// Recycles and respawns as many instances as a pool keeps.
static void RecycleInstances(benchmark::State& state) {
    Crowd crowd;
    Measure(state, [&] {
        for (int i = 0; i < Idle; ++i) crowd.ables[static_cast<size_t>(i)]->Destroy();
        // Spawn clears `ables` and fills it with the new instances, so the next round destroys
        // exactly these 32.
        crowd.Spawn(Idle);
    });
    state.SetItemsProcessed(state.iterations() * Idle);
}
BENCHMARK(RecycleInstances)->Unit(benchmark::kMicrosecond);
