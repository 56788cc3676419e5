/*
 * Plays whole battles without a pause and reports how much faster than real time they run and in
 * how many frames anything was allocated. ThousandBattles and SampleLevel feed recorded replays to
 * the campaign through Sample::Play, while SixtyActorsWithProjectiles drives the game itself,
 * frame by frame. Each of them warms up first and then sets the frame counts back to zero, so that
 * the report covers the timed part alone.
 */
#include "../Allocations.h"
#include "actor/ActorWalk.h"
#include "battle/campaign/Campaign.h"
#include "battle/CombatGame.h"
#include "skill/projectile/ProjectileManager.h"
#include "SmallGame.h"

#include <benchmark/benchmark.h>

#include <malloc.h>
#include <sys/resource.h>

// The reference of these benchmarks is real time, at 30 frames a second.

using namespace morvane;

namespace {

struct Sample {
    // The next two members are references obtained through this one, and members are initialised
    // in the order of their declaration, so the three must stay in this order.
    SmallGame game{".run/bench-battles", "game/content", CombatGame::type};
    CombatGame& framework = game.Framework<CombatGame>();
    Campaign& campaign = *framework.RegisterModule<Campaign>();
    int64_t frames = 0, framesThatAllocate = 0;

    Sample() {
        if (!campaign.Load()) std::abort();
    }

    void Step() {
        const int64_t before = allocations;
        game.Run(1);
        // Adds 1 for a frame with any allocation, however many there were.
        framesThatAllocate += allocations != before;
        ++frames;
    }

    // Runs one replay to its end and returns the hash of its outcome, which is read after End. Two
    // plays of the same replay can be compared by it.
    uint64_t Play(const Replay& replay) {
        campaign.Begin(replay);
        while (!campaign.IsFinished()) Step();
        campaign.End();
        return campaign.Hash();
    }

    void Report(benchmark::State& state) const {
        // The frames divided by 30 are seconds of game time, and kIsRate divides them by the time
        // that the run took. 3,000 frames are 100 seconds; played in half a second, they show as
        // 200.
        state.counters["times real time"] = {static_cast<double>(frames) / 30, benchmark::Counter::kIsRate};
        state.counters["frames"] = static_cast<double>(frames);
        state.counters["frames that allocate"] = static_cast<double>(framesThatAllocate);
    }
};

double PeakMegabytes() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    // Linux gives ru_maxrss in KiB. It is the peak of the whole process, so benchmarks that ran
    // earlier count too.
    return static_cast<double>(usage.ru_maxrss) / 1024;
}

}

// Levels and duels in turn. The frames that allocate are those in which actors are created, search a path or grow
// a list for the first time.
static void ThousandBattles(benchmark::State& state) {
    constexpr int WarmUp = 20;
    Sample sample;
    const Replay* replays[] = {&sample.campaign.plan.levels[0].replay, &sample.campaign.plan.duel.replay};
    // The first play of each replay sets the hash that the later ones must reproduce.
    const uint64_t hashes[] = {sample.Play(*replays[0]), sample.Play(*replays[1])};
    for (int i = 0; i < WarmUp; ++i) sample.Play(*replays[i % 2]);

    // Taken after the warm-up, so that lists and pools which have reached their size do not count
    // as growth.
    const auto heap = static_cast<double>(mallinfo2().uordblks);
    sample.frames = sample.framesThatAllocate = 0;
    int battle = 0;
    for (auto _ : state) {
        if (sample.Play(*replays[battle % 2]) != hashes[battle % 2]) state.SkipWithError("a battle went another way");
        ++battle;
    }

    state.counters["heap growth, bytes"] = static_cast<double>(mallinfo2().uordblks) - heap;
    state.counters["peak MB"] = PeakMegabytes();
    sample.Report(state);
}
BENCHMARK(ThousandBattles)->Iterations(1000)->Unit(benchmark::kMillisecond);

static void SampleLevel(benchmark::State& state) {
    Sample sample;
    sample.Play(sample.campaign.plan.levels[0].replay);

    sample.frames = sample.framesThatAllocate = 0;
    for (auto _ : state) sample.Play(sample.campaign.plan.levels[0].replay);
    sample.Report(state);
}
BENCHMARK(SampleLevel)->Iterations(30)->Unit(benchmark::kMillisecond);

// Knights and grunts that do not die fight in pairs, and the knights keep 200 stones in the air. The warm-up keeps
// more, so that the pools have seen their peak.
static void SixtyActorsWithProjectiles(benchmark::State& state) {
    constexpr uint32_t Knight = 1, Grunt = 101, Stone = 3;
    constexpr int Pairs = 30, Columns = 6, Spacing = 7, WarmUpFrames = 3000, SettlingFrames = 300;
    constexpr size_t Shots = 200, WarmUpShots = 230;

    Sample sample;
    CombatGame& game = sample.framework;
    game.BeginBattle(1);
    std::vector<Actor*> knights;
    for (int i = 0; i < Pairs; ++i) {
        // Six pairs to a row: pair 13 stands in column 1 of row 2, at (7, 0, 14), and its grunt
        // two units further along z.
        const FVector3 place(i % Columns * Spacing, 0, i / Columns * Spacing);
        knights.push_back(game.Spawn(Knight, place, 0));
        game.Spawn(Grunt, place + FVector3(0, 0, 2), 1);
    }

    ProjectileManager& manager = *game.GetProjectileManager();
    size_t shots = 0;
    auto step = [&](size_t mostShots) {
        shots = std::min(shots + 1, mostShots); // not in one volley, which would also land all at once
        // Read before the launches, so that what they allocate counts for this frame as well.
        // Sample::Step would miss it, which is why the counting is repeated here.
        const int64_t before = allocations;
        ForEachActor(game.world(), [](Actor& actor) {
            ActorRuntimeParameter& pools = actor.GetActorParameter()->GetRuntimeParam();
            pools.hp = pools.max_hp = 100000;
        });
        // Replaces the shots that have ended. When the limit drops from 230 to 200, nothing is
        // launched until fewer than 200 are left.
        while (manager.GetRunningProjectile().Count() < shots) {
            Actor* knight = knights[game.GetRamdom(0, Pairs)];
            // The lower bound of 1 for z keeps the direction from being zero, which could not be
            // normalized.
            const FVector3 direction(game.GetRamdom(-9, 10), 0, game.GetRamdom(1, 10));
            manager.LaunchProjectile(
                Stone, knight, nullptr, nullptr, 0, knight->GetPosition() + FVector3::up, direction.normalized());
        }
        sample.game.Run(1);
        sample.framesThatAllocate += allocations != before;
        ++sample.frames;
    };

    for (int i = 0; i < WarmUpFrames; ++i) step(WarmUpShots);
    for (int i = 0; i < SettlingFrames; ++i) step(Shots);
    sample.frames = sample.framesThatAllocate = 0;
    for (auto _ : state) step(Shots);
    sample.Report(state);
}
BENCHMARK(SixtyActorsWithProjectiles)->Iterations(1500)->Unit(benchmark::kMicrosecond);
