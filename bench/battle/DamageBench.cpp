#include "../../tests/battle/Battlefield.h"
#include "../Allocations.h"
#include "actionstate/ActionState.h"

#include <benchmark/benchmark.h>

using namespace morvane;

// From the attack record to the statistics: the sample's row, dodge, block, critical hit and spread, and the reports.
static void OneWholeHit(benchmark::State& state) {
    Battlefield field;
    ConfigUtil::HitCoefficient = {10000};
    ConfigUtil::BlockCoefficient = {0, 10000, 10000, 0, 5000};
    ConfigUtil::PhysicThornCoefficient = {100};
    ConfigUtil::ConstDef1 = 0.95f;

    Actor &knight = *field.game.Spawn(Battlefield::Knight, {}, 0), &grunt = field.Dummy(1, {0, 0, 1});
    Sheet(grunt).SetBasseAttr(EAttrType::Dodge, 0.001f);
    Sheet(grunt).SetBasseAttr(EAttrType::Block, 0.2f);
    ActorAttackData attack = Battlefield::Attack(&knight, grunt);
    attack.attack_state_param = knight.GetSkill()->GetSkill(1);
    attack.damage_id = Battlefield::Grunt; // a row without buffs

    auto hit = [&] {
        Pools(grunt).hp = Pools(grunt).max_hp;
        return field.damager.DoActorDamage(attack, PostAll);
    };
    for (int i = 0; i < 10; ++i) hit();

    const int64_t before = allocations;
    int64_t damage = 0;
    for (auto _ : state) damage += hit();
    const int64_t total = allocations - before;

    state.counters["allocations"] = static_cast<double>(total);
    state.counters["damage"] = benchmark::Counter(static_cast<double>(damage), benchmark::Counter::kAvgIterations);
}
BENCHMARK(OneWholeHit);

namespace {

// 35 pairs stand face to face on a field of 42 by 30 units, and ten actors are in the middle of a blow.
struct Crowd : Battlefield {
    std::vector<Actor*> actors, strikers;

    Crowd() {
        for (int pair = 0; pair < 35; ++pair) {
            const FVector3 place(pair % 7 * 6, 0, pair / 7 * 6);
            actors.push_back(&Dummy(0, place));
            if (pair % 7 < 2) strikers.push_back(actors.back());
            actors.push_back(&Dummy(1, place + FVector3(0, 0, 1.5f)));
        }

        Run(1);
        for (Actor* striker : strikers) striker->StartActionByTag(EActionStateType::AttackGround, 1);
        Run(11);
    }
};

}

// Each blow finds its target again and plays its reaction, but has no damage row.
static void HitPassOfTheDamager(benchmark::State& state) {
    Crowd crowd;
    const int64_t before = allocations;
    int hits = 0;
    for (auto _ : state) {
        for (Actor* striker : crowd.strikers) striker->GetCurrentActionState()->GetOnHitActorLayerMapArray().Clear();
        crowd.damager.CheckAttackFrameIntersection();
    }
    const int64_t total = allocations - before;

    for (Actor* striker : crowd.strikers)
        hits += striker->GetCurrentActionState()->GetOnHitActorLayerMapArray().Count(EVolumeType::Attack, 0);
    state.counters["allocations"] = static_cast<double>(total);
    state.counters["hits"] = hits;
}
BENCHMARK(HitPassOfTheDamager)->Unit(benchmark::kMicrosecond);

// The reference: the same three tests for every pair of actors that may touch. It applies nothing.
static void HitPassByBruteForce(benchmark::State& state) {
    using enum EVolumeType;
    Crowd crowd;
    int hits = 0;
    for (auto _ : state) {
        hits = 0;
        for (Actor* attacker : crowd.actors)
            for (Actor* target : crowd.actors) {
                uint32_t frameID;
                if (attacker->CanAttackGroup(target->GetAttackGroup())) {
                    hits += attacker->IsActionFrameIntersect(Attack, Target, target, frameID);
                    hits += attacker->IsActionFrameIntersect(GrabAttack, GrabTarget, target, frameID);
                } else if (target != attacker) {
                    hits += attacker->IsActionFrameIntersect(AttackInvert, Target, target, frameID);
                }
            }
    }
    state.counters["hits"] = hits;
}
BENCHMARK(HitPassByBruteForce)->Unit(benchmark::kMicrosecond);
