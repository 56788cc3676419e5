/*
 * Checks the decoding of uncompressed videos held in memory, then their playback through the
 * engine. The playback tests write a small grey video to a temporary folder, step the engine by
 * one frame duration at a time and read the player's events from a string. As each frame has its
 * own shade, a single pixel tells which one is on the screen. The last test loads a clip through
 * the asset loader instead.
 */
#include "../../TempFolder.h"
#include "engine/base/Paths.h"
#include "engine/render/Texture.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/video/VideoPlayer.h"
#include "Loader.h"
#include "VideoWriter.h"

#include <doctest/doctest.h>
#include <random>

using namespace engine;

namespace {
// Conversion between YUV and RGB rounds, so each channel may be off a little. Alpha is not
// compared.
bool IsNear(const Color32& a, const Color32& b, int off = 2) {
    return std::abs(a.r - b.r) <= off && std::abs(a.g - b.g) <= off && std::abs(a.b - b.b) <= off;
}

// Returns a video of grey frames, each lighter than the last.
std::string GreyVideo(int frames, int frameRate) {
    // A mono frame of 2 by 2 pixels is four luma bytes without chroma. Luma runs from 16 for black
    // to 235 for white, so up to 22 frames get distinct shades.
    std::string video = "YUV4MPEG2 W2 H2 F" + std::to_string(frameRate) + ":1 Cmono\n";
    for (int i = 0; i < frames; ++i) video += "FRAME\n" + std::string(4, static_cast<char>(16 + i * 10));
    return video;
}

// A player that shows its frames on a 2 by 2 texture and appends a word for each event, in the
// order in which they arrive.
struct Screening {
    Screening() {
        // Playback must wait for the test, which first sets the url.
        player.playOnAwake = false;
        player.targetTexture = &texture;
        player.prepareCompleted.Add(&texture, [this] { events += "prepared "; });
        player.started.Add(&texture, [this] { events += "started "; });
        player.loopPointReached.Add(&texture, [this] { events += "end "; });
        player.errorReceived.Add(&texture, [this](const std::string& error) { events += error + " "; });
    }
    // The engine goes first, since the player still refers to the texture. The event string and
    // the folder are members, so they outlive both.
    ~Screening() {
        Engine::ShutDown();
        DestroyNow(&texture);
    }
    // All pixels of a frame are equal, so one is enough.
    int Grey() const { return texture.image.pixels[0].r; }

    TempFolder folder;
    RenderTexture& texture = RenderTexture::Make("screen", 2, 2);
    VideoPlayer& player = Scenes::Active().Add("player").Add<VideoPlayer>();
    std::string events;
};
}

TEST_CASE("videos: colours are decoded in every chroma format") {
    // Luma, blue and red as the standard gives them for pure colours.
    struct {
        uint8_t luma, blue, red;
        Color32 color;
    } colors[] = {{16, 128, 128, {0, 0, 0, 255}}, {235, 128, 128, {255, 255, 255, 255}},
        {81, 90, 240, {255, 0, 0, 255}}, {145, 54, 34, {0, 255, 0, 255}}, {41, 240, 110, {0, 0, 255, 255}},
        {210, 16, 146, {255, 255, 0, 255}}};
    struct {
        const char* name;
        // Bytes in each chroma plane of a 3 by 3 image. Halving rounds up, so 4:2:0 has 2 * 2 = 4,
        // 4:2:2 has 2 * 3 = 6 and 4:4:4 has 9.
        size_t chroma;
    } formats[] = {{"420jpeg", 4}, {"422", 6}, {"444", 9}};
    for (auto& format : formats)
        for (auto& one : colors) {
            CAPTURE(format.name);
            CAPTURE(int(one.luma));
            auto plane = [](size_t size, uint8_t value) { return std::string(size, static_cast<char>(value)); };
            VideoFile video;
            // With an odd size, the last chroma sample covers fewer pixels.
            REQUIRE(video.FromBytes("YUV4MPEG2 W3 H3 F30000:1001 Ip C" + std::string(format.name) + "\nFRAME Ip\n" +
                        plane(9, one.luma) + plane(format.chroma, one.blue) + plane(format.chroma, one.red)) == "");
            // The rate is a fraction: 30000 / 1001 is about 29.97.
            CHECK(video.FrameRate() == doctest::Approx(29.97).epsilon(1e-4));
            Image image;
            video.Draw(0, image);
            REQUIRE(image.pixels.size() == 9);
            for (auto& pixel : image.pixels) CHECK(IsNear(pixel, one.color));
        }
}

TEST_CASE("videos: written frames are read back the right way up") {
    Image image(4, 4, {40, 80, 160, 255});
    // Two rows of each colour, so that an upside-down image would not match. The border falls
    // between blocks of 2 by 2 pixels, where shared chroma does not mix the colours.
    for (int x = 0; x < 4; ++x)
        for (int y = 2; y < 4; ++y) image(x, y) = {200, 120, 30, 255};
    morvane::VideoWriter writer(4, 4, 10);
    writer.Add(image);
    VideoFile video;
    REQUIRE(video.FromBytes(writer.Bytes()) == "");
    Image shown;
    video.Draw(0, shown);
    // The tolerance is wider here because the colours are converted twice, once in each direction.
    for (size_t i = 0; i < 16; ++i) CHECK(IsNear(shown.pixels[i], image.pixels[i], 4));
}

TEST_CASE("videos: damaged files are rejected or end early") {
    const std::string good = GreyVideo(3, 10);
    for (size_t size = 0; size < good.size(); ++size) {
        VideoFile video;
        // A frame takes 10 bytes: 6 for "FRAME" with its line feed and 4 for luma. A file cut
        // after the first whole frame is accepted, and the partial frame at its end is dropped.
        const bool hasFrame = size >= good.find("FRAME") + 10;
        CHECK((video.FromBytes(good.substr(0, size)) == "") == hasFrame);
    }
    std::minstd_rand random(5);
    // Nothing is expected of the outcome, as the changed bytes may leave a valid video. Whatever
    // is accepted must be drawable without a crash, up to its last frame.
    for (int round = 0; round < 2000; ++round) {
        std::string bytes = good;
        for (int i = 0; i < 3; ++i) bytes[random() % bytes.size()] = static_cast<char>(random());
        VideoFile video;
        Image image;
        if (video.FromBytes(bytes).empty()) video.Draw(video.FrameCount() - 1, image);
    }
    CHECK(VideoFile().FromBytes("YUV4MPEG2 W2 H2 F25:1 C420p10\n") == "unknown video colour format 420p10");
    CHECK(VideoFile().FromBytes("YUV4MPEG2 W99999 H2 F25:1\n") == "the video's size is invalid");
}

TEST_CASE("video player: prepares, starts, shows each frame on time and ends") {
    Screening screening;
    VideoPlayer& player = screening.player;
    player.url = screening.folder / "video";
    // Five frames at 10 per second last 0.5 seconds.
    WriteFileOrThrow(player.url, GreyVideo(5, 10));
    theClock.timeScale = 0.5f; // Videos ignore the time scale.
    player.Play();
    // Play only makes a request; the events come with the next step.
    CHECK(screening.events == "");
    // This step prepares and starts the video but does not advance it, so the loop begins at frame
    // 0.
    Engine::Step(0.1);
    CHECK(screening.events == "prepared started ");
    for (int frame = 0; frame < 5; ++frame) {
        CHECK(player.Frame() == frame);
        // Each frame adds 10 to luma, which is 10 * 255 / 219, or about 11.6, in RGB.
        CHECK(std::abs(screening.Grey() - frame * 11.6) < 1);
        Engine::Step(0.1);
    }
    CHECK(player.Time() == player.Length()); // The end is observable for one frame.
    CHECK(screening.events == "prepared started ");
    Engine::Step(0.1);
    CHECK(screening.events == "prepared started end ");
    CHECK(!player.IsPlaying());

    player.Play(); // Replay.
    Engine::Step(0.1);
    CHECK(player.Frame() == 0);
    // Without the pause, the next step would show frame 1.
    player.Pause();
    Engine::Step(0.1);
    CHECK(player.Frame() == 0);
    player.Play();
    player.SetTime(0.3);
    // A seek takes effect without a step: 0.3 seconds at 10 frames per second is frame 3.
    CHECK(player.Frame() == 3);
    // The clock is global, so later tests would inherit the slow time scale.
    theClock.timeScale = 1;
}

TEST_CASE("video player: a video that is moved on as soon as it is prepared starts there") {
    Screening screening;
    VideoPlayer& player = screening.player;
    player.url = screening.folder / "video";
    WriteFileOrThrow(player.url, GreyVideo(5, 10));
    // The handler runs between preparation and start. The start must keep the new time, 0.2
    // seconds or frame 2, instead of rewinding to 0.
    player.prepareCompleted.Add(&screening.player, [&] { player.SetTime(0.2); });
    player.Play();
    Engine::Step(0.1);
    CHECK(screening.events == "prepared started ");
    CHECK(player.Frame() == 2);
    Engine::Step(0.1);
    CHECK(player.Frame() == 3);
}

TEST_CASE("video player: reports a missing file, and loops") {
    Screening screening;
    VideoPlayer& player = screening.player;
    player.url = screening.folder / "video";
    player.Play();
    Engine::Step(0.1);
    // The failure arrives as an event, with neither "prepared" nor "started". The player stays
    // usable, and the same url works once the file exists.
    CHECK(screening.events == "there is no file " + player.url + " ");
    CHECK(!player.IsPlaying());

    screening.events.clear();
    WriteFileOrThrow(player.url, GreyVideo(2, 10));
    player.isLooping = true;
    player.Play();
    // The video lasts 0.2 seconds, so eight steps reach its end twice. Each pass reports "end",
    // but "started" is not repeated.
    for (int i = 0; i < 8; ++i) Engine::Step(0.1);
    CHECK(screening.events == "prepared started end end ");
    CHECK(player.IsPlaying());
}

TEST_CASE("videos: a packed clip loads by its path") {
    morvane::Loader loader;
    // The file has to be written before the loader starts.
    loader.Write("Assets/Videos/Intro.y4m", GreyVideo(3, 25));
    loader.Start(true);

    morvane::Asset* asset = loader.files->FindAndLoadAsset("Assets/Videos/Intro.y4m", false, true, false);
    REQUIRE(asset);
    const auto* clip = asset->GetOrigin<VideoClip>();
    REQUIRE(clip);
    // The clip's name is the file name without folder and extension.
    CHECK(clip->Name() == "Intro");
    CHECK(clip->video->FrameRate() == 25);
}
