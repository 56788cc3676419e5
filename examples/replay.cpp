// Records a duel, replays it to equal hashes, then moves one command and finds the first frame that differs.
// A replay is only a seed and the players' commands with their server frames: everything else follows from those.
// Given files, such as .run/game/player/level.replay, it checks those recordings of the sample game instead.

#include "battle/campaign/Story.h"
#include "battle/CombatGame.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "SmallGame.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>

using namespace morvane;

using Hashes = std::vector<uint64_t>; // one for each frame

static Hashes Play(SmallGame& game, Campaign& campaign, const Replay& replay) {
    constexpr size_t MaxFrames = 120 * 30;

    Hashes hashes;
    campaign.Begin(replay);
    while (!campaign.IsFinished() && hashes.size() < MaxFrames) {
        game.Run(1);
        hashes.push_back(campaign.Hash());
    }
    campaign.End();
    return hashes;
}

static void Print(const char* what, const Hashes& hashes) {
    std::printf("%-28s %4zu frames, hash %016" PRIx64 "\n", what, hashes.size(), hashes.back());
}

// Plays a recording of the sample game without its screens, sound and camera. Returns whether the hash is the same.
static bool Verify(SmallGame& game, Campaign& campaign, const char* file) {
    std::string text;
    Recording recording;
    const bool isRead = ReadFile(file, text);
    if (!isRead || !FromJson(text, recording).empty()) {
        std::printf(isRead ? "%s is not a recording\n" : "%s can't be read\n", file);
        return false;
    }

    Play(game, campaign, recording.replay);
    const std::string hash = campaign.Record().hash;
    std::printf("%s: recorded %s, replayed %s\n", file, recording.hash.c_str(), hash.c_str());
    return hash == recording.hash;
}

int main(int count, char** arguments) {
    SmallGame game(".run/replay", "game/content", CombatGame::type);
    auto& framework = game.Framework<CombatGame>();
    Campaign& campaign = *framework.RegisterModule<Campaign>();
    if (!campaign.Load()) return 1;

    if (count > 1) {
        const auto isOther = [&](const char* file) { return !Verify(game, campaign, file); };
        return std::count_if(arguments + 1, arguments + count, isOther) == 0 ? 0 : 1; // verifies all of them
    }

    // Record the duel, and tell its story.
    framework.RegisterModule<Story>();
    const Hashes recorded = Play(game, campaign, campaign.plan.duel.replay);
    const std::string file = ToJson(campaign.Record().replay);
    std::printf("\nThe whole recording: %s\n", file.c_str());

    // What happens in between does not matter.
    const Hashes level = Play(game, campaign, campaign.plan.levels[0].replay);
    framework.UnRegisterModule(Story::type);
    game.Run(7);

    std::puts("");
    Print("the level", level);
    Print("the duel", recorded);

    Replay replay;
    if (!FromJson(file, replay).empty() || replay.commands.empty()) return 1;
    const Hashes replayed = Play(game, campaign, replay);
    Print("the duel, replayed", replayed);

    // One player is a fifth of a second slower.
    constexpr int Delay = 10;
    const int sentAt = replay.commands.back().frameTime;
    replay.commands.back().frameTime += Delay;
    const Hashes changed = Play(game, campaign, replay);
    Print("with one command moved", changed);

    const auto frame = std::ranges::mismatch(recorded, changed).in1 - recorded.begin() + 1;
    std::printf("\nThe replay is %s in every frame.\n", replayed == recorded ? "equal" : "NOT equal");
    std::printf("The last command was sent in server frame %d (%.2f s). Sent in %d, the duel first differs in frame "
                "%td (%.2f s).\n",
        sentAt, sentAt / 50.0, sentAt + Delay, frame, static_cast<double>(frame) / 30);
    return replayed == recorded && changed != recorded ? 0 : 1;
}
