/*
 * Plays the sample's battles twice, plain and with random stops, and compares a hash of the game's
 * state frame by frame. Play picks a replay by seed, and Pause halts the battle between two hashed
 * frames without recording the halted ones, so both runs line up.
 */
#include "battle/campaign/BattleHash.h"
#include "battle/campaign/Campaign.h"
#include "battle/CombatGame.h"
#include "SmallGame.h"
#include "Stories.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

#include <random>

using namespace morvane;

namespace {

struct SampleBattles {
    static constexpr int Frames = 900;

    TempFolder folder;
    SmallGame small{folder / "game", "game/content", CombatGame::type};
    CombatGame& game = small.Framework<CombatGame>();
    Campaign& campaign = *game.RegisterModule<Campaign>();

    SampleBattles() { REQUIRE(campaign.Load()); }

    // Stops the battle for up to eight frames, in one of a game's two ways.
    void Pause(std::mt19937& random) {
        const int frames = 1 + static_cast<int>(random() % 8);
        const bool isLock = random() % 2;
        if (isLock) game.LogicLock(true);
        else game.Pause();
        small.Run(frames);
        if (isLock) game.LogicLock(false);
        else game.Resume();
    }

    // Returns the hash of each frame.
    std::vector<uint64_t> Play(int seed, bool isPausing) {
        // Seeds take turns: 0 plays the duel, 1 and 2 the first two levels, 3 the duel again.
        Replay replay = seed % 3 == 0 ? campaign.plan.duel.replay : campaign.plan.levels[seed % 3 - 1].replay;
        replay.seed = static_cast<uint32_t>(seed);
        campaign.Begin(replay);
        small.Run(1);

        std::mt19937 random(seed);
        std::vector<uint64_t> hashes;
        while (hashes.size() < Frames) {
            if (isPausing && random() % 20 == 0) Pause(random);
            small.Run(1);
            hashes.push_back(BattleHash::Add(BattleHash::Empty, game));
        }
        return hashes;
    }
};

}

TEST_CASE("battle: random pauses and the battles before it change no frame") {
    const int battles = StoryCount(3);
    SampleBattles sample;
    std::vector<std::vector<uint64_t>> plain;
    for (int seed = 0; seed < battles; ++seed) plain.push_back(sample.Play(seed, false));

    // Backwards, so that a battle follows another one than before: seed 1 comes after 2 instead of
    // 0.
    for (int seed = battles - 1; seed >= 0; --seed) {
        CAPTURE(seed);
        const std::vector<uint64_t> paused = sample.Play(seed, true);
        // The index of the first differing frame, or 900 when all agree.
        CHECK(std::ranges::mismatch(paused, plain[seed]).in1 - paused.begin() == SampleBattles::Frames);
    }
}
