/*
 * Opens short generated videos and checks the events, times, textures and lifetimes of the media
 * players, both directly and through the video controller. The fixture writes the files, starts
 * the controller and records events in a list, which the tests compare as a whole to check their
 * order. A step lasts 0.1 seconds, exactly one video frame, so counting steps gives the playback
 * time. Opening a video is not enough to see it: its first events and texture come with the next
 * step.
 */
#include "../../TempFolder.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/render/TemporaryTextures.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "render/video/VelmoMediaPlayer.h"
#include "render/video/VideoController.h"
#include "VideoWriter.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {
struct Cinema : Tracked {
    Cinema() {
        theFolders = {folder / "data", folder / "stream", folder / "player"};
        // The video is 4 by 2 pixels at 10 frames a second; five frames make 500 ms. a.mp4 and
        // b.mp4 go into the stream folder and own.mp4 into the player folder, so a test can tell
        // which folder was searched.
        VideoWriter video(4, 2, 10);
        for (int i = 0; i < 5; ++i) video.Add(Image(4, 2, {255, 255, 255, 255}));
        for (auto* path : {"stream/a.mp4", "stream/b.mp4", "player/own.mp4"})
            WriteFileOrThrow(folder / path, video.Bytes());
        controller.Init();
    }
    // Runs while events still exists, since a player that closes here can still call the listener
    // that writes to it.
    ~Cinema() {
        controller.Destroy();
        Engine::ShutDown();
    }
    void Watch(IMediaPlayer& player) {
        player.AddListener(
            {this, [this](IMediaPlayer&, MediaPlayerEvent::EventType type, MediaPlayerEvent::ErrorCode code) {
                 events.emplace_back(type, code);
             }});
    }
    // Needs the controller's root object to exist, so it can't be used once the controller is
    // destroyed.
    size_t Players() const { return Scenes::Persistent().Find("VideoSystem")->Children().size(); }
    static void Step(int frames) {
        while (frames--) Engine::Step(0.1);
    }

    using Events = std::vector<std::pair<MediaPlayerEvent::EventType, MediaPlayerEvent::ErrorCode>>;
    TempFolder folder;
    VideoController& controller = VideoController::getInstance();
    Events events;
};
using enum MediaPlayerEvent::EventType;
constexpr auto Fine = MediaPlayerEvent::ErrorCode::None;
}

TEST_CASE("media player: raises its events in order, and is destroyed when the video ends") {
    Cinema cinema;
    IMediaPlayer* player = cinema.controller.PlayVideo("a.mp4");
    REQUIRE(player);
    cinema.Watch(*player);
    // The curve falls from 1 to 0 over 0.4. At 100 ms, seconds give 1 - 0.1 / 0.4 = 0.75;
    // normalized time is 0.1 / 0.5 = 0.2 and gives 1 - 0.2 / 0.4 = 0.5.
    player->SetCurveAlpha(AnimationCurve::Linear(0, 1, 0.4f, 0));
    CHECK(player->GetAlhpa(false) == 1); // Not playing yet.
    CHECK(!player->GetTexture());
    cinema.Step(1);
    CHECK(cinema.events == Cinema::Events{{MetaDataReady, Fine}, {Started, Fine}});
    REQUIRE(player->GetTexture());
    CHECK(player->GetTexture()->Size() == Vector2(4, 2));
    CHECK(player->GetDurationMs() == 500);
    CHECK(player->GetPlaybackRate() == 10);
    cinema.Step(1);
    CHECK(player->GetCurrentTimeMs() == doctest::Approx(100));
    CHECK(player->GetAlhpa(false) == doctest::Approx(0.75f));
    CHECK(player->GetAlhpa(true) == doctest::Approx(0.5f)); // By normalized time.

    CHECK(cinema.controller.PlayVideo("a.mp4") == player); // Already open.
    IMediaPlayer* other = cinema.controller.PlayVideo("b.mp4");
    CHECK(other != player);
    CHECK(cinema.Players() == 2);

    // The first step showed time 0, so the sixth reaches 500 ms, the end. The other video was
    // opened two steps later and is still playing when this one goes.
    cinema.Step(4);
    CHECK(player->IsFinished()); // For one frame.
    // The raw pointer can't be used after the next step. The reference turns null when the player
    // is destroyed, which makes that visible.
    Ref<IMediaPlayer> first = player;
    cinema.Step(1);
    CHECK(cinema.events == Cinema::Events{{MetaDataReady, Fine}, {Started, Fine}, {Closing, Fine}});
    CHECK(!first);
    CHECK(cinema.Players() == 1);
    CHECK(cinema.controller.PlayVideo("a.mp4") != other); // A new player.
}

TEST_CASE("media player: loops from its second frame, and closes one video to open the next") {
    Cinema cinema;
    auto& player = Scenes::Active().Add("own").Add<VelmoMediaPlayer>();
    cinema.Watch(player);
    player.m_Loop = true;
    // The last argument selects the player folder, where own.mp4 lies; the calls without it look
    // in the stream folder.
    REQUIRE(player.OpenVideoFromFile("own.mp4", true, true));
    // Seven steps run past the five frames. The count is back at 1, and the event list shows that
    // a loop raises neither Closing nor a second Started.
    cinema.Step(7);
    CHECK(player.GetTextureFrameCount() == 1);
    CHECK(player.IsLooping());
    CHECK(cinema.events == Cinema::Events{{MetaDataReady, Fine}, {Started, Fine}});

    const Ref<Texture> screen = player.GetTexture();
    player.Stop();
    player.Play(); // Prepares the video again.
    cinema.Step(1);
    CHECK(player.GetTexture() == screen.Get()); // The texture is reused.

    cinema.events.clear();
    // The old video closes inside this call: its texture is given back and Closing is raised
    // before any step. The false keeps the new one from starting until Play is called.
    REQUIRE(player.OpenVideoFromFile("a.mp4", false));
    CHECK(TemporaryTextures::LentCount() == 0);
    CHECK(cinema.events == Cinema::Events{{Closing, Fine}});
    cinema.Step(1);
    CHECK(!player.IsPlaying());
    player.Play();
    cinema.Step(1);
    CHECK(player.IsPlaying());

    cinema.events.clear();
    // A missing file is accepted here and fails in the next step, with Error and then Closing. A
    // path that leaves the folder is refused at once, and the refusal does not cancel the open
    // that is waiting.
    REQUIRE(player.OpenVideoFromFile("missing.mp4", true));
    CHECK(!player.OpenVideoFromFile("../player/own.mp4", true)); // The path leaves the folder.
    log::Capture log;
    cinema.Step(1);
    CHECK(cinema.events ==
        Cinema::Events{{Closing, Fine}, {Error, MediaPlayerEvent::ErrorCode::LoadFailed}, {Closing, Fine}});
    CHECK(log.Has("error: there is no file"));
}

TEST_CASE("media player: a video that is opened when the last one ends, fails or closes plays") {
    Cinema cinema;
    const std::pair<std::string, MediaPlayerEvent::EventType> cases[] = {{"a.mp4", Closing}, {"missing.mp4", Error}};
    for (const auto& test : cases) {
        CAPTURE(test.first);
        const log::Capture quiet;
        auto& player = Scenes::Active().Add("own").Add<VelmoMediaPlayer>();
        bool isOpened = false;
        // Opens b.mp4 from inside the event, while the player is still busy with the old video.
        // The flag limits this to one time, since later events of the same type would otherwise
        // open it again.
        player.AddListener({&player, [&](IMediaPlayer&, MediaPlayerEvent::EventType type, MediaPlayerEvent::ErrorCode) {
                                if (type == test.second && !std::exchange(isOpened, true))
                                    CHECK(player.OpenVideoFromFile("b.mp4", true));
                            }});
        REQUIRE(player.OpenVideoFromFile(test.first, true));
        // The limit of 20 frames ends the loop even if the awaited event does not come; the video
        // itself has only five.
        for (int frame = 0; frame < 20 && !isOpened; ++frame) cinema.Step(1);
        cinema.Step(1);
        CHECK(player.GetVideoPath() == "b.mp4");
        CHECK(player.IsPlaying());

        // Of two that are opened at once, the one that the script asked for wins.
        isOpened = false;
        cinema.events.clear();
        cinema.Watch(player);
        // In the Closing case this call closes b.mp4, whose event makes the listener ask for b.mp4
        // again before a.mp4 is set up. The outer request must win, with a single Started. In the
        // Error case the listener stays idle.
        REQUIRE(player.OpenVideoFromFile("a.mp4", true));
        cinema.Step(1);
        CHECK(player.GetVideoPath() == "a.mp4");
        CHECK(std::ranges::count(cinema.events, std::pair(Started, Fine)) == 1);

        // Switching the object off ends playback without counting as finished, and switching it on
        // again does not resume it.
        player.Owner().SetActive(false);
        player.Owner().SetActive(true);
        CHECK(!player.IsPlaying());
        CHECK(!player.IsFinished());
        // The listener holds isOpened by reference, so the player must go before that variable
        // does.
        DestroyNow(&player.Owner());
    }
}

TEST_CASE("video controller: preloads, restarts, stops by path or player, and ends with its root") {
    Cinema cinema;
    auto& controller = cinema.controller;
    controller.PreLoadVideo("a.mp4");
    cinema.Step(2);
    // The false asks for the preloaded player without starting it; the call after it uses the
    // default and plays.
    IMediaPlayer* player = controller.PlayVideo("a.mp4", false);
    CHECK(!player->IsPlaying());
    controller.PlayVideo("a.mp4");
    cinema.Step(1);
    CHECK(player->IsPlaying());

    player->Stop();
    CHECK(!player->IsPlaying());
    CHECK(!player->IsFinished());
    // A stopped player is kept and restarted from the beginning: two steps later the time is 100
    // ms, as after a fresh start.
    CHECK(controller.PlayVideo("a.mp4") == player);
    cinema.Step(2);
    CHECK(player->GetCurrentTimeMs() == doctest::Approx(100));
    player->Pause();
    CHECK(!controller.PlayVideo("a.mp4")->IsPaused());

    controller.StopVideo("b.mp4"); // Not open.
    CHECK(cinema.Players() == 1);
    controller.StopVideo("a.mp4");
    // b.mp4 is stopped before its first step, and by player instead of by path. Both players are
    // gone one step later.
    controller.StopVideo(controller.PlayVideo("b.mp4"));
    cinema.Step(1);
    CHECK(cinema.Players() == 0);

    controller.PlayVideo("a.mp4");
    controller.Destroy();
    cinema.Step(1);
    CHECK(!controller.PlayVideo("b.mp4"));
    CHECK(!Scenes::Persistent().Find("VideoSystem"));
    // The controller is a single shared object and the fixture's destructor destroys it again, so
    // it is set up once more here.
    controller.Init();
}
