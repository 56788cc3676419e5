/*
 * Plays the packed sample game from its host scene to its shutdown, and checks that it can be quit
 * at chosen moments and that random touches get through it. WholeGame packs the content once and
 * then runs each play in a forked process, so global state starts fresh each time and a crash is
 * seen as a failed exit status. What a play leaves for the test are that status and the files in
 * the player folder, from which the second test replays a recorded level.
 */
#include "battle/campaign/Campaign.h"
#include "battle/CombatGame.h"
#include "ContentPacker.h"
#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/scene/Engine.h"
#include "framework/module/ModuleManager.h"
#include "Journey.h"
#include "LogoVideo.h"
#include "Playthrough.h"
#include "RandomTouches.h"
#include "SampleGame.h"
#include "SmallGame.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/native/PluginVelmo.h"
#include "TempFolder.h"

#include <doctest/doctest.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace morvane;
using Place = Journey::Place;

namespace {

// The sample game under its own host, offline. The script module is an empty one: the game's classes are linked in.
class WholeGame : public Tracked {
public:
    WholeGame() {
        const std::string content = MergeContent(folder / "game", {"game/content"});
        const std::string stream = content + "/data/StreamingAssets/";
        // Linux offers the path of the running program here; the script module lies beside it.
        const auto programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        WriteFileOrThrow(stream + "HotScripts/MainScripts.dll", ReadFileOrThrow(programs / "TestScripts.dll"));
        WriteFileOrThrow(stream + "Video/studio_logo.mp4", LogoVideo());
        WriteFileOrThrow(content + "/pack.json", R"({"offline": true, "popPrivacy": true})");

        ContentPacker packer;
        // The packer returns an empty text on success.
        REQUIRE(packer.Read(content) == "");
        REQUIRE(packer.WriteData(folder / "data") == "");
    }

    // Returns whether `work` succeeds in a process of its own, which then exits without a crash or a leak.
    template<class Work> static bool RunProcess(Work work) {
        constexpr unsigned Timeout = 200; // seconds

        // Otherwise the child would inherit buffered output and print it a second time when it
        // exits.
        std::fflush(nullptr);
        const pid_t child = fork();
        if (child == 0) {
            alarm(Timeout);
            // Exits without destroying the objects on the stack, so the temporary folder stays
            // with the parent, while exit handlers still run.
            std::exit(work() ? 0 : 1);
        }

        // Stays nonzero if there is no child to wait for. A signal, such as the one from the
        // alarm, or a nonzero exit code also gives a status other than 0.
        int status = -1;
        waitpid(child, &status, 0);
        return status == 0;
    }

    // Starts the game for a new player, calls `play` and shuts down. Fails if `play` does, or if an error is logged.
    template<class Play> bool Run(Play play) {
        std::filesystem::remove_all(folder / "player");
        std::filesystem::create_directories(folder / "player");

        return RunProcess([&] {
            const log::Capture log;
            theFolders = Folders::Of(folder / "data", folder / "player");
            // Must be in place before the host scene loads, because the host's startup triggers
            // it.
            FrameworkStartUp::OnStartupSectionChange.Add(this, &WholeGame::OnSection);
            Scenes::Define("host", *theResources.Text("host"));

            const bool hasPlayed = Scenes::Load("host") && play();
            // Shuts down even if the play failed, and before the log is searched, so that errors
            // during shutdown count too.
            Engine::ShutDown();
            if (hasPlayed && !log.Has("error: ")) return true;

            std::fputs(log.Text().c_str(), stderr);
            return false;
        });
    }

    // Returns false if the condition, which is tested before each frame, does not come true.
    template<class Condition> static bool StepUntil(double frameSeconds, Condition condition) {
        constexpr double Timeout = 600; // seconds of game time

        // The unscaled clock also runs while the game is paused. If the condition already holds,
        // no frame is run.
        for (const double start = theClock.unscaledTime; !condition(); Engine::Step(frameSeconds))
            if (theClock.unscaledTime - start > Timeout) return false;
        return true;
    }

    bool IsAt(Place place) const { return game && game->Get<Journey>()->Where() == place; }

    TempFolder folder;
    Ref<SampleGame> game; // null until the scripts have started

private:
    void OnSection(EStartUpSection section) {
        if (section != EStartUpSection::AppStartUp) return;

        auto& manager = ModuleManager::getInstance();
        game = manager.RegisterModule<SampleGame>();
        // The game becomes the main framework before it is woken and started up.
        ModuleManager::mainFramework(game.Get());
        IFrameworkCore* host = FrameworkStartUp::GetFrameworkMain();
        // The logged error is enough to make Run return false.
        if (!manager.Awake(host) || !manager.StartUp(host)) log::Error("the game did not start");
    }
};

}

TEST_CASE("game: quitting at any moment ends without a crash, a leak or an error") {
    constexpr double Frame = 0.1;
    WholeGame whole;
    const Ref<SampleGame>& game = whole.game;

    // The game quits the given number of frames after the condition first holds.
    struct Moment {
        std::string name;
        std::function<bool()> hasCome;
        int framesLater;
    };
    const Moment moments[] = {
        {"the logo", [] { return true; }, 5},
        {"the consent, while the title loads", [] { return !PluginVelmo::dialogs.empty(); }, 0},
        {"the tutorial", [&] { return game && game->ui.tutor->Target(); }, 1},
        {"the fade into the level", [&] { return whole.IsAt(Place::Battle); }, 0},
        {"the boss's entrance", [] { return ModuleManager::isFrameworkHeld; }, 10},
    };

    for (const Moment& moment : moments) {
        const auto play = [&] {
            // The first two moments can come before the scripts have started, so this waits for
            // whichever is first.
            if (!whole.StepUntil(Frame, [&] { return game || moment.hasCome(); })) return false;
            // The automatic player is needed only for moments that lie further on. If the moment
            // is already there, the game may still be null and must not be touched.
            const RoutineRef player = moment.hasCome() ? nullptr : game->StartCoroutine(PlayThrough(game));
            if (!whole.StepUntil(Frame, moment.hasCome)) return false;

            // A finger is still dragging when the game quits: in a battle, on the joystick.
            StopRoutine(player);
            // The player may have been stopped in the middle of a touch, so finger 0 is lifted
            // before it presses anew.
            theInput.ReleaseTouch(0);
            theInput.PressTouch(0, {200, 100});
            for (int frame = 0; frame < moment.framesLater; ++frame) {
                Engine::Step(Frame);
                theInput.MoveTouch(0, {200, 100 + 20.0f * static_cast<float>(frame)});
            }
            return true;
        };
        CHECK_MESSAGE(whole.Run(play), moment.name);
    }
}

TEST_CASE("game: random touches get through tutorial and level, and the level replays without screens") {
    constexpr float Frame = 0.1f;
    WholeGame whole;
    RandomTouches touches(1);

    const auto touchUntil = [&](auto condition) {
        return whole.StepUntil(Frame, [&] {
            // The list is emptied before the answers are given, so a dialog opened by an answer
            // would wait for the next frame.
            for (const PluginVelmo::AlertDialog& dialog : std::exchange(PluginVelmo::dialogs, {})) dialog.Answer(true);
            // The condition is tested before each frame, which is when the touches have to take
            // their step.
            touches.Step();
            return condition();
        });
    };

    // The game quits in a pause of the second battle.
    const auto play = [&] {
        // Reaching the result means that the level was played to its end, so a later pause belongs
        // to another battle.
        return touchUntil([&] { return whole.IsAt(Place::Result); }) &&
            touchUntil([&] { return whole.game->Battle().IsPause(); });
    };
    REQUIRE(whole.Run(play));

    Recording recording;
    // The file was written by the child process; its objects in memory are gone.
    REQUIRE(FromJson(ReadFileOrThrow(whole.folder / "player/level.replay"), recording) == "");
    // Makes sure that the random touches did steer, so the replay has movement to reproduce.
    CHECK(std::ranges::count(recording.replay.commands, PlayerCommand::Steer, &PlayerCommand::skill) > 0);

    SmallGame bare(whole.folder / "bare", "game/content", CombatGame::type);
    Campaign& campaign = *bare.Framework<CombatGame>().RegisterModule<Campaign>();
    REQUIRE(campaign.Load());
    campaign.Begin(recording.replay);
    // Uses the frame time of the recorded run and stops after 1000 frames, which are 100 seconds.
    for (int frame = 0; frame < 1000 && !campaign.IsFinished(); ++frame) bare.Run(1, Frame);
    // Equal hashes mean that the battle came out the same without any screens.
    CHECK(campaign.Record().hash == recording.hash);
}
