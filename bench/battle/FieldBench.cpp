/*
 * Times the search for hits on a crowded field and the run of a chain of AI nodes, with the game
 * set up before the clock starts. Skirmish settles the field; FieldHitPass then runs the damager's
 * two checks over it, and FieldHitPassByBruteForce tests such a field pair by pair as a yardstick.
 * RunChain builds a graph by hand, binds it to an actor and fires one event per iteration.
 */
#include "../../tests/battle/Battlefield.h"
#include "../Allocations.h"
#include "ai/AIAgent.h"
#include "ai/AIData.h"
#include "ai/AISystem.h"
#include "ai/AIUtil.h"
#include "ai/AIWrapper.h"
#include "battle/actors/Prop.h"
#include "core/IntersetionUtil.h"
#include "engine/scene/Random.h"
#include "skill/projectile/ProjectileManager.h"

#include <benchmark/benchmark.h>

using namespace morvane;

// ---- The hit pass

namespace {

// 60 actors, 200 barrels and 200 shots, scattered over a field of 40 by 60 units. Whatever touched at first has had
// its hit, so each pass does the same work: it finds that nothing touches any more.
struct Skirmish : Battlefield {
    static constexpr uint32_t Barrel = 302, Stone = 3;
    std::vector<Actor*> actors;
    std::vector<Ref<AWorldNode>> barrels;
    ProjectileManager::Projectiles shots;

    Skirmish() {
        engine::Random random;
        auto anywhere = [&] { return Vector3{random.Range(-20.0f, 20.0f), 0, random.Range(0.0f, 60.0f)}; };
        for (int i = 0; i < 60; ++i) actors.push_back(&Dummy(i % 2, anywhere()));

        // Changed before the first launch, so that no shot starts with the old row. The long life
        // keeps shots from running out while the passes are timed.
        ProjectileData& row = game.tables.projectiles.at(Stone);
        row.speedLows = row.accelerations = {{}};
        row.life_time = 1000;
        // Each round fills both lists, runs the game and drops the entries that have become null.
        // If 12 barrels go, 188 remain and the next round places 12 more. The loop ends only after
        // a round without losses, which is the settled state that the timed passes need.
        while (barrels.size() < 200 || shots.size() < 200) {
            while (barrels.size() < 200) barrels.push_back(game.Place(Barrel, anywhere(), barrels.size() % 2));
            while (shots.size() < 200) Launch(*actors[shots.size() % 2], anywhere() + Vector3::Up);

            Run(5);
            std::erase(barrels, nullptr);
            std::erase(shots, nullptr);
        }
    }

    void Launch(Actor& owner, const FVector3& position) {
        // The launch adds the new shot to `shots`, its last argument. The next statement and the
        // filling loop both rely on that.
        game.GetProjectileManager()->LaunchProjectile(
            Stone, &owner, nullptr, nullptr, 0, position, FVector3::forward, nullptr, 0, 0, nullptr, &shots);
        shots.back()->delta = 0; // or it would wait on its owner
    }
};

bool BoundsTouch(AWorldNode& a, AWorldNode& b) {
    return IntersetionUtil::CU_OBBOBBIntersection(a.GetBounds().GetCenter(false), a.GetBounds().GetHalf(),
        a.GetMatrix(), b.GetBounds().GetCenter(false), b.GetBounds().GetHalf(), b.GetMatrix());
}

}

static void FieldHitPass(benchmark::State& state) {
    Skirmish field;
    const int64_t before = allocations;
    for (auto _ : state) {
        field.damager.CheckAttackFrameIntersection();
        field.damager.CheckProjectileIntersection();
    }
    const int64_t total = allocations - before;
    state.counters["allocations"] = static_cast<double>(total);
}
BENCHMARK(FieldHitPass)->Unit(benchmark::kMicrosecond);

// The reference: one box test for each shot and all that it may hit, and for each actor and barrel.
static void FieldHitPassByBruteForce(benchmark::State& state) {
    Skirmish field;
    for (auto _ : state) {
        int touches = 0;
        for (const Ref<AProjectile>& shot : field.shots) {
            // CanHit comes first, so a pair that may not hit skips the box test. The 200 shots ask
            // it for 60 actors and 200 barrels each, 52,000 times in all; the loop over actors and
            // barrels below adds 12,000 box tests without such a filter.
            for (Actor* actor : field.actors) touches += shot->CanHit(actor) && BoundsTouch(*shot, *actor);
            for (const Ref<AWorldNode>& barrel : field.barrels)
                touches += shot->CanHit(barrel.Get()) && BoundsTouch(*shot, *barrel);
        }
        for (Actor* actor : field.actors)
            for (const Ref<AWorldNode>& barrel : field.barrels) touches += BoundsTouch(*actor, *barrel);
        benchmark::DoNotOptimize(touches);
    }
}
BENCHMARK(FieldHitPassByBruteForce)->Unit(benchmark::kMicrosecond);

// ---- AI commands

// An event runs a chain of 100 equal nodes of an actor's graph, through the sample's rules.
static void RunChain(benchmark::State& state, int type, std::vector<int> inputs) {
    constexpr int Nodes = 100, LaneEvent = 4;
    Battlefield field;
    Actor& actor = field.Dummy(0);
    actor.BeginBuffer(1, 1, &field.Dummy(1, {0, 0, 5}), nullptr);

    auto graph = std::make_shared<AIData>();
    AINode& trigger = graph->vNodes.emplace_back();
    trigger.Guid = 1;
    trigger.type = LaneEvent;
    trigger.nexts = std::vector{2};

    // Fits the inputs to the number of values that the type takes: missing ones become 0 and
    // surplus ones are cut. For a type with three, {0, 2} becomes {0, 2, 0}.
    inputs.resize(AIUtil::GetTypeArgvCount(type, false));
    for (int guid = 2; guid < 2 + Nodes; ++guid) {
        AIExcude& node = graph->vExcudes.emplace_back();
        node.Guid = guid;
        node.type = type;
        // Node 2 leads to 3 and so on. The last one, 101, names 102, which no node has, so the
        // chain ends there.
        node.nexts = std::vector{guid + 1};
        for (int value : inputs) node.Vars.emplace_back().value = value;
    }

    AISystem* system = field.game.aiSystem();
    graph->Init(system);
    AIAgent* agent = system->Load(graph);
    agent->bindTrigger(&actor);
    agent->Enable(true);

    for (auto _ : state) AIWrapper::OnRode(system, nullptr, 1, 2);
    state.SetItemsProcessed(state.iterations() * Nodes);
    // Looks at the last value of the last node. Zero counts as a failure, so a new capture needs a
    // type and inputs that leave something else there.
    if (graph->vExcudes.back().Vars.back().GetValue(agent) == 0) state.SkipWithError("the chain did not run");
}
BENCHMARK_CAPTURE(RunChain, built_in_random, AIExcude::RandomValue, {1, 100})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(RunChain, command_attribute, 102, {0, 0})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(RunChain, command_distance, 55, {0, 2})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(RunChain, command_has_buff, 402, {1})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(RunChain, command_buff_group, 417, {0, 0})->Unit(benchmark::kMicrosecond);
