/*
 * Times a lock search against a plain filter and sort, and battle frames with bare actors against
 * frames with buffs and skills. Each benchmark builds its own Teams, which registers the actor
 * graph, spawns the crowd from a fixed seed and runs one battle update. Measure then warms the
 * step up, times it and reports allocations per iteration.
 */
#include "../Allocations.h"
#include "actor/Actor.h"
#include "AddGraph.h"
#include "battle/BattleFramework.h"
#include "skill/LockSearcher.h"
#include "skill/SkillInformation.h"
#include "SmallGame.h"

#include <benchmark/benchmark.h>

#include <random>

using namespace morvane;

namespace {

constexpr float FrameTime = 1 / 30.0f;
constexpr uint32_t BuffCount = 16, SkillCount = 8;
constexpr int SearchRange = 30, SearchCount = 3;

// Two teams, mixed at random on a square of 40 by 40.
struct Teams {
    // Members are destroyed in reverse order, so the row outlives the game whose battle was given
    // it. The battle reference is taken from game and must stay below it.
    ActorRow row;
    SmallGame game{BattleFramework::type};
    BattleFramework& battle = game.Framework<BattleFramework>();
    std::vector<Actor*> actors;

    explicit Teams(int count) {
        // Registered before the first Spawn, because the row refers to the graph by name.
        AddGraphFromJson("Caster", R"({"collision_type": 0, "collison_box_extrude": [1, 2, 1],
            "stance_desc": [{"stance_name": "default", "stance_action_state_core": [
                {"id": 1, "name": "idle", "duration": 1, "loop": 0},
                {"id": 2, "name": "cast", "type": 31, "tag": 1, "duration": 0.6}]}]})");
        row.graph = "Caster";
        row.attributes.MaxHp = 1000;
        row.attributes.MaxSp = 100;

        std::mt19937 random(1);
        for (int i = 0; i < count; ++i) {
            // Raw values run from 0 to 399999 for a side of 40, so 10,000 of them make one unit:
            // 125000 is 12.5.
            const FVector3 position = FVector3::Raw(random() % 400000, 0, random() % 400000);
            actors.push_back(battle.Spawn(row, position, static_cast<uint8_t>(i % 2)));
            // The drop is at most 899, below the maximum of 1000, and it varies the HP that both
            // searches sort by.
            actors.back()->GetActorParameter()->DoHpDrop(static_cast<int>(random() % 900));
        }
        theClock.deltaTime = theClock.unscaledDeltaTime = FrameTime;
        battle.Update(FrameTime);
    }
};

template<class Step> void Measure(benchmark::State& state, Step step) {
    // Lets buffers grow to their working size before allocations are counted. For a battle step
    // this is 2000 / 30, or about 67 seconds of battle time, longer than the longest casting
    // cooldown of 28.
    for (int warmUp = 0; warmUp < 2000; ++warmUp) step();

    const int64_t before = allocations;
    for (auto _ : state) step();
    state.counters["allocations"] = benchmark::Counter(allocations - before, benchmark::Counter::kAvgIterations);
}

}

// ---- The three enemies with the least HP within a range, among 200 actors

// The reference reads the same actors, but knows nothing of states, buffs, lanes or the other sort keys.
static void PlainFilterAndSort(benchmark::State& state) {
    Teams teams(200);
    // Kept outside the step, so that clear() leaves its capacity for the next search.
    std::vector<std::pair<int, Actor*>> found;
    size_t next = 0;

    Measure(state, [&] {
        const Actor& caller = *teams.actors[next++ % teams.actors.size()];
        const FVector3 position = caller.GetPosition();
        found.clear();
        for (Actor* actor : teams.actors) {
            // The group test also drops the caller itself.
            if (actor->GetAttackGroup() == caller.GetAttackGroup() || actor->IsKilled()) continue;
            // Compares squares to save a root: the limit is 30 * 30 = 900.
            if ((actor->GetPosition() - position).sqrMagnitude() < SearchRange * SearchRange)
                found.emplace_back(actor->GetActorParameter()->GetRuntimeParam().hp, actor);
        }
        // The projection compares HP alone, so actors with equal HP come in no particular order.
        std::ranges::sort(found, {}, &std::pair<int, Actor*>::first);
        found.resize(std::min<size_t>(found.size(), SearchCount));
        benchmark::DoNotOptimize(found.data());
    });
}

static void LockSearch(benchmark::State& state) {
    Teams teams(200);
    const LockParam leastHp{ELockHitCondition::LowerHp, {}};
    LockTargets found;
    size_t next = 0;

    Measure(state, [&] {
        Actor* caller = teams.actors[next++ % teams.actors.size()];
        benchmark::DoNotOptimize(teams.battle.lockSearcher()->LockHitTarget(
            caller, found, ELockHitType::Enemy, SearchRange, {&leastHp, 1}, SearchCount));
    });
}

// ---- A frame of 60 actors

static void BareActors(benchmark::State& state) {
    Teams teams(60);
    Measure(state, [&] { teams.battle.Update(FrameTime); });
}

// Every buff ages, and a quarter of them tick every 2 seconds. Each actor uses a skill about every 3 seconds, on the
// nearest enemy, unless the argument is 0: then all skills only cool down.
static void ActorsWithBuffsAndSkills(benchmark::State& state) {
    Teams teams(60);
    BattleTables& tables = teams.battle.tables;
    for (uint32_t id = 1; id <= BuffCount; ++id) {
        BuffRow& buff = tables.buffs[id];
        buff.id = id;
        // Outlasts the run: 2000 warm-up and 20000 timed frames last about 733 seconds, so the
        // number of buffs stays constant.
        buff.duration = 100000;
        buff.interval = id % 4 == 0 ? 2 : 0;
        // Spreads the 16 buffs over eight consecutive attribute types, two on each. Ids 8 and 16
        // both land on Insight.
        buff.attributes.push_back({static_cast<EBuffAttrType>(IndexOf(EBuffAttrType::Insight) + id % 8), 1});
    }
    for (uint32_t id = 1; id <= SkillCount; ++id) {
        SkillRow& skill = tables.skills[id];
        skill.id = id;
        skill.tag = 1;
        // Cooldowns of 21 to 28 seconds average 24.5, so with eight skills one is due about every
        // 24.5 / 8 = 3 seconds. The other value is longer than the whole run.
        skill.cooldown = state.range(0) ? 20 + static_cast<float>(id) : 100000;
        skill.triggers.emplace_back();
        skill.spGain = 1;
        skill.lockType = ELockHitType::Enemy;
    }

    for (Actor* actor : teams.actors) {
        for (uint32_t id = 1; id <= BuffCount; ++id) actor->BeginBuffer(id, 1, nullptr, nullptr);
        for (uint32_t id = 1; id <= SkillCount; ++id) actor->GetSkill()->AddSkill(id, 1, nullptr);
    }
    Measure(state, [&] { teams.battle.Update(FrameTime); });
}

BENCHMARK(PlainFilterAndSort)->Unit(benchmark::kMicrosecond)->Iterations(50000);
BENCHMARK(LockSearch)->Unit(benchmark::kMicrosecond)->Iterations(50000);
// The fixed count bounds the battle time, which the long durations above depend on.
BENCHMARK(BareActors)->Unit(benchmark::kMicrosecond)->Iterations(20000);
BENCHMARK(ActorsWithBuffsAndSkills)
    ->ArgName("casting")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMicrosecond)
    ->Iterations(20000);
