/*
 * Compares a crowd of bare walkers with one of full actors, in time and in allocations per frame.
 * Each benchmark keeps a goal for every walker, draws a new one from Goals when the walker comes
 * near, and passes one frame of this to Measure as a step. Measure runs warm-up steps first and
 * then takes the difference of the global allocation counter around the timed loop.
 */
#include "../../tests/world/Crowd.h"
#include "../Allocations.h"
#include "actionstate/ActionStateManager.h"
#include "actor/Actor.h"
#include "battle/BattleFramework.h"
#include "SmallGame.h"

#include <benchmark/benchmark.h>

using namespace morvane;

REGISTER(Element)
REGISTER(Walker)

namespace {

constexpr int CrowdSize = 200, WalkSpeed = 4, Frames = 900;
constexpr float FrameTime = 1 / 30.0f;

// Both crowds walk between the same random points of a square, with one walker to eight square units.
class Goals {
public:
    FVector3 Next() { return {Coordinate(), 0, Coordinate()}; }

private:
    // 400000 raw steps are 40 units, so the square has 1600 square units for 200 walkers.
    FFloat Coordinate() { return FFloat::Raw(random() % 400000); }
    // The fixed seed gives both crowds the same starts and first goals, provided that both draw
    // the start before the goal.
    std::mt19937 random{1};
};

bool HasReached(const AWorldNode& node, const FVector3& goal) { return (goal - node.GetPosition()).sqrMagnitude() < 4; }

template<class Step> void Measure(benchmark::State& state, Step step) {
    // 900 frames of 1/30 are 30 simulated seconds, which keeps the start-up out of the time and
    // the allocation count.
    for (int frame = 0; frame < Frames; ++frame) step();

    int64_t before = allocations;
    for (auto _ : state) step();
    state.counters["allocations"] = benchmark::Counter(allocations - before, benchmark::Counter::kAvgIterations);
}

std::shared_ptr<ActionGraphData> WalkerGraph() {
    auto data = std::make_shared<ActionGraphData>();
    data->physics_push_force = 1;
    ActionStateStanceDesc& stance = data->stance_desc.emplace_back();
    stance.stance_name = "default";
    stance.run_speed = WalkSpeed;
    stance.turn_speed = 0.1f;

    ActionStateCore& run = stance.stance_action_state_core.emplace_back();
    run.name = "run";
    run.type = EActionStateType::Run;
    run.duration = 0.6f;
    run.loop = 0;
    return data;
}

}

// The reference: world nodes that do nothing but avoid each other.
static void BareNodes(benchmark::State& state) {
    Crowd crowd;
    Goals goals;
    std::vector<Walker*> walkers;
    for (int i = 0; i < CrowdSize; ++i) {
        // Drawn in a statement of its own, because the order in which two arguments of one call
        // are evaluated is not fixed.
        FVector3 start = goals.Next();
        walkers.push_back(&crowd.Add(start, goals.Next()));
    }

    Measure(state, [&] {
        for (Walker* walker : walkers)
            if (HasReached(*walker, walker->goal)) walker->goal = goals.Next();
        crowd.Step(FrameTime);
    });
}

// Actors also play a state, fall onto the ground, turn towards each new goal and tick their attributes.
static void Actors(benchmark::State& state) {
    // Declared before the game, so that it outlives the actors spawned from it.
    ActorRow walkerRow;
    walkerRow.graph = "Walker";
    walkerRow.attributes.MaxHp = 100;
    walkerRow.attributes.HpRec = 1;
    SmallGame game(BattleFramework::type);
    auto& battle = game.Framework<BattleFramework>();
    // The graph is added under the row's name before the first actor is spawned from that row.
    ActionStateManager::getInstance().AddActionGraph(walkerRow.graph, WalkerGraph());

    Goals goals;
    std::vector<std::pair<Actor*, FVector3>> walkers;
    for (int i = 0; i < CrowdSize; ++i) {
        Actor* actor = battle.Spawn(walkerRow, goals.Next());
        // Run is the only state that WalkerGraph defines.
        actor->SetIdleType(EActionStateType::Run);
        walkers.emplace_back(actor, goals.Next());
    }

    theClock.deltaTime = theClock.unscaledDeltaTime = FrameTime;
    Measure(state, [&] {
        for (auto& [actor, goal] : walkers) {
            if (HasReached(*actor, goal)) {
                goal = goals.Next();
                actor->SetDirection(goal - actor->GetPosition());
            }
            // Aimed anew every frame, so an actor pushed off its line still heads for its goal.
            actor->SetSpeedXZ((goal - actor->GetPosition()).normalized() * WalkSpeed);
        }
        battle.Update(FrameTime);
    });
}

// A fixed count makes both benchmarks cover the same 100 simulated seconds, however fast each of
// them runs.
BENCHMARK(BareNodes)->Unit(benchmark::kMicrosecond)->Iterations(3000);
BENCHMARK(Actors)->Unit(benchmark::kMicrosecond)->Iterations(3000);
