/*
 * Compares the battle's hit pass with a brute-force test of all pairs, frame by frame in the same
 * running fight. Volleys builds the fight and splits a frame in two: Step does everything but the
 * hits, and the damager's LateUpdate then does those. The benchmark puts TestAllPairs between the
 * two, times all three parts separately and reports their medians and the allocations.
 */
#include "../../tests/skill/projectile/Melee.h"
#include "../Allocations.h"
#include "actor/AttackFrameUtil.h"
#include "battle/combat/BattleDamager.h"
#include "skill/projectile/ProjectileManager.h"

#include <benchmark/benchmark.h>

#include <chrono>

using namespace morvane;

namespace {

constexpr int Pairs = 30, Spacing = 7, Shots = 200, WarmUpFrames = 1500;

// 60 animated actors fight, and the heroes keep 200 arrows in the air.
class Volleys : public Melee {
public:
    ProjectileManager& manager = *battle.GetProjectileManager();
    BattleDamager& damager = *battle.Battle().GetLogic<BattleDamager>();

    Volleys() : Melee(".run/bench-hits") {
        for (auto& [id, row] : battle.tables.projectiles) row.effect = row.target_effect_hit = "";

        Begin(Pairs, Spacing, 1);
        for (int frame = 0; frame < WarmUpFrames; ++frame) {
            // The warm-up keeps the order of the timed loop, a step and then its hit pass, so the
            // fight is well under way when measuring begins.
            Step();
            damager.LateUpdate(0);
        }
    }

    // All of a frame but its hit pass.
    void Step() {
        Act();
        // Replaces the shots that ended since the last frame. The loop ends only because a
        // launched projectile counts as running at once.
        while (manager.GetRunningProjectile().Count() < Shots) {
            // Heroes have the even indices in the list of actors, hence the factor 2.
            Actor* hero = actors[2 * battle.GetRamdom(0, Pairs)];
            const FVector3 direction(battle.GetRamdom(-9, 10), 0, battle.GetRamdom(-9, 10));
            manager.LaunchProjectile(1, hero, nullptr, nullptr, 0, hero->GetPosition(), direction.normalized());
        }

        // With the damager disabled, the game's own frame leaves out the hit pass, which the
        // caller then runs and times by itself. It must be enabled again before that.
        damager.Enable(false);
        game.Run(1);
        damager.Enable(true);
    }

    // The reference: the same tests for every attacker and every shot against every actor. It applies nothing.
    int TestAllPairs() {
        int hits = 0;
        for (Actor* attacker : actors)
            for (Actor* target : actors) {
                // Filled in by the intersection tests but not needed here; only the number of hits
                // counts.
                uint32_t frameID;
                if (!attacker->CanAttackGroup(target->GetAttackGroup())) continue;
                hits += attacker->IsActionFrameIntersect(EVolumeType::Attack, EVolumeType::Target, target, frameID);
                hits +=
                    attacker->IsActionFrameIntersect(EVolumeType::GrabAttack, EVolumeType::GrabTarget, target, frameID);
            }

        for (const auto& [id, shot] : manager.GetRunningProjectile())
            for (Actor* target : actors)
                if (shot->delta <= 0 && shot->CanHit(target)) hits += Touches(*shot, *target);
        return hits;
    }

private:
    // Tests the shot against the first volume of the target's first frame of that type. An actor
    // without a current state, or without such a frame, cannot be touched.
    static bool Touches(AProjectile& shot, Actor& target) {
        const ActionState* state = target.GetCurrentRuningActionState();
        const BoundFrame* frame = state ? state->GetFirstFrameByType(EVolumeType::Target) : nullptr;
        if (!frame) return false;

        const StateFrame::Volume& box = frame->pFrame->total_volume[0];
        // Turns the corners into centre and half size: min (-1, 0, -1) and max (1, 2, 1) give (0,
        // 1, 0) and (1, 1, 1).
        return shot.IsIntersecition(target.GetEventBindSlot(frame->bind_slot(), frame->bindSlotBit()),
            (box.min + box.max) * 0.5f, (box.max - box.min) * 0.5f);
    }
};

template<class Work> double Microseconds(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
}

// Sorts the caller's vector in place, which must not be empty. With an even count it takes the
// upper of the two middle values: index 500 of 1000.
double Median(std::vector<double>& times) {
    std::ranges::sort(times);
    return times[times.size() / 2];
}

}

// Both passes run on the same frames. The counters are medians, in microseconds.
static void HitPassBesideAllPairs(benchmark::State& state) {
    Volleys fight;
    std::vector<double> steps, passes, allPairs;
    // Reserving room for all rounds keeps the push_backs below from adding to the allocations
    // being counted.
    for (std::vector<double>* times : {&steps, &passes, &allPairs}) times->reserve(state.max_iterations);

    const int64_t before = allocations;
    int framesThatAllocate = 0;
    for (auto _ : state) {
        const int64_t beforeFrame = allocations;
        steps.push_back(Microseconds([&] { fight.Step(); }));
        // Has to run before the hit pass: it changes nothing, while LateUpdate applies the hits
        // and would leave a different frame to test.
        allPairs.push_back(Microseconds([&] { benchmark::DoNotOptimize(fight.TestAllPairs()); }));
        passes.push_back(Microseconds([&] { fight.damager.LateUpdate(0); }));
        // Adds 1 for a frame with allocations, however many it made, so a single burst can be told
        // from a steady trickle.
        framesThatAllocate += allocations != beforeFrame;
    }
    const int64_t total = allocations - before;

    state.counters["allocations"] = static_cast<double>(total);
    state.counters["frames that allocate"] = framesThatAllocate;
    state.counters["rest of frame"] = Median(steps);
    state.counters["hit pass"] = Median(passes);
    state.counters["all pairs"] = Median(allPairs);
    state.counters["times faster"] = Median(allPairs) / Median(passes);
}
// The fixed count makes each run cover the same length of fight and gives the medians 1000
// samples.
BENCHMARK(HitPassBesideAllPairs)->Iterations(1000)->Unit(benchmark::kMicrosecond);
