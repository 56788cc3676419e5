/*
 * Measures the engine's overhead per component rather than any real work. Fill makes 10,000
 * objects whose Spinner does a single addition per update; one benchmark calls these updates from
 * a bare loop, the other through a full engine step, and the gap between them is the cost of the
 * frame. The last benchmark times cloning and destroying objects instead.
 */
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"

#include <benchmark/benchmark.h>

using namespace engine;

namespace {
class Spinner : public Component {
    TYPE(Spinner, Component)
public:
    float angle = 0;
    void Update() override { angle += theClock.deltaTime; }
};
REGISTER(Spinner)
class Idler : public Component {
    TYPE(Idler, Component)
};
REGISTER(Idler)

constexpr int Count = 10000;
std::vector<Component*> Fill(int idlers) {
    std::vector<Component*> spinners;
    for (int i = 0; i < Count; ++i) {
        SceneObject& object = Scenes::Active().Add("object");
        for (int j = 0; j < idlers; ++j) object.Add<Idler>();
        spinners.push_back(&object.Add<Spinner>());
    }
    // A frame of zero length, so that first-frame work is done before timing starts.
    Engine::Step(0);
    return spinners;
}
}

static void PlainLoopOverVirtualCalls(benchmark::State& state) {
    auto spinners = Fill(0);
    for (auto _ : state)
        for (Component* spinner : spinners) spinner->Update();
    Engine::ShutDown();
}
BENCHMARK(PlainLoopOverVirtualCalls)->Unit(benchmark::kMicrosecond);

// The argument is the number of extra components without hooks on each object.
static void Frame(benchmark::State& state) {
    Fill(static_cast<int>(state.range(0)));
    for (auto _ : state) Engine::Step(0.001);
    Engine::ShutDown();
}
// With 5 idlers there are 60,000 components instead of 10,000 but still as many updates, so extra
// time comes from components that have nothing to do.
BENCHMARK(Frame)->Arg(0)->Arg(5)->Unit(benchmark::kMicrosecond);

static void CloneAndDestroy(benchmark::State& state) {
    SceneObject& object = SceneObject::NewPrefab("object");
    object.Add<Spinner>();
    object.Add<Idler>();
    for (auto _ : state) {
        // Destruction is only queued here. DestroyDue carries it out inside the timed round, so
        // the clones do not pile up between rounds.
        for (int i = 0; i < 1000; ++i) DestroyLater(&object.Clone());
        DestroyDue();
    }
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(CloneAndDestroy)->Unit(benchmark::kMicrosecond);
