/*
 * Tests the screen fade from two sides: the frames in which its callbacks arrive, and the pixels
 * it leaves on the picture. FadeListener turns the callbacks into a short string, so that a whole
 * run is compared in one check. A fade follows either a curve or a colour with a duration and a
 * speed, and its listeners are dropped when it ends. Time passes through Run with a chosen step,
 * but also through Photograph, which moves the fade on by a frame of 0.02 s.
 */
#include "render/passes/ScreenFadeLogic.h"

#include "PassGame.h"
#include "scene/Presentation.h"

using namespace morvane;
using namespace morvane::stage;

namespace {
// Writes down each state, with the frames since it was made.
struct FadeListener : Tracked, IScreenFadeCallback {
    int start = theClock.frameCount;
    std::string heard;
    std::function<void(EScreenFadeState)> react;

    void OnScreenFadeState(EScreenFadeState state, const UserData&) override {
        // The state's number picks the letter: 0 is B, 1 is F and 2 is E. The entry is written
        // before react runs, so a fade started in there is logged after it.
        heard += "BFE"[static_cast<int>(state)] + std::to_string(theClock.frameCount - start) + " ";
        if (react) react(state);
    }
};

// Up in a quarter of a second, held for as long, and down in half a second.
const AnimationCurve upAndDown{{0, 0, 4, 4}, {0.25f, 1, 4, 0}, {0.5f, 1, 0, -2}, {1, 0, -2, -2}};
// A sixteenth is exact in binary, so the summed frame times meet 0.25 s at frame 4 and 0.5 s at
// frame 8 without rounding.
constexpr double FadeStep = 1 / 16.0;
}

TEST_CASE("fade: the callbacks are the same with the frame log on or off") {
    SUBCASE("on") { theFrameLog.isOn = true; }
    SUBCASE("off") { theFrameLog.isOn = false; }
    PassGame game;
    game.AddScreen();
    LookFlat(4, 1);

    FadeListener first, late, removed;
    for (FadeListener* listener : {&first, &first, &removed}) ScreenFadeLogic::RegisterCallback(listener);
    ScreenFadeLogic::UnRegisterCallback(&removed);
    ScreenFadeLogic::Fade(Color::Clear, &upAndDown, 0.5f);
    Run(6, FadeStep);
    ScreenFadeLogic::RegisterCallback(&late);
    Run(14, FadeStep);
    CHECK(!ScreenFadeLogic::IsFading());

    // A timed colour fade arrives at its end at the latest. The earlier listeners are gone.
    FadeListener timed;
    ScreenFadeLogic::RegisterCallback(&timed);
    ScreenFadeLogic::Fade(Color::Red, 0.5f, 1);
    Run(10, FadeStep);

    // Registered twice, but told once. F comes with the curve's peak at 0.25 s. Frame 16 stands
    // exactly on the last key, and the end follows one frame later.
    CHECK(first.heard == "B0 F4 E17 ");
    // A listener that joins in frame 6 is told at once of the states it has missed.
    CHECK(late.heard == "B6 F6 E17 ");
    CHECK(removed.heard == "");
    CHECK(timed.heard == "B0 F8 E8 ");
}

TEST_CASE("fade: pixels follow the smoothed curve, and the eased colour") {
    PassGame game;
    game.AddScreen();
    LookFlat(4, 1);
    const Color wall{0.2f, 0.6f, 1, 1};
    Show(Flat(wall), {0, 0, -9}); // nearer than the middle of the depth range, where the fade's square lies

    ScreenFadeLogic::Fade({1, 0, 0, 0}, &upAndDown, 0.5f);
    float alpha = 0;
    for (int frame = 1; frame < 50; ++frame) {
        const float time = 0.02f * frame;
        // The first factor is the curve in closed form, and half of the gap to it is closed in a
        // frame: frame 1 aims at 0.08 and shows 0.04, frame 2 aims at 0.16 and shows 0.1. The
        // colour's own alpha of 0 plays no part.
        alpha += (std::min({4 * time, 1.0f, 2 - 2 * time}) - alpha) / 2;
        CHECK(Gap(Photograph()(1, 2), Lerp(wall, Color::Red, alpha)) <= 2);
    }

    ScreenFadeLogic::Clear();
    ScreenFadeLogic::Fade(Color::Green, 0.0f, 5);
    for (int frame = 1; frame < 20; ++frame) {
        const Color overlay =
            Lerp(Color::Green, Color{0.01f, 0.01f, 0.01f, 0}, std::pow(0.9f, static_cast<float>(frame)));
        CHECK(Gap(Photograph()(1, 2), Lerp(wall, overlay, overlay.a)) <= 2);
    }
    Run(200);
    // A duration of 0 sets no end, so the fade still counts as running 4 s later.
    CHECK(ScreenFadeLogic::IsFading());
}

TEST_CASE("fade: one that interrupts another goes on from what shows, up to its own full cover") {
    PassGame game;
    game.AddScreen();
    LookFlat(4, 1).backgroundColor = Color::White;
    ScreenFadeLogic::Fade(Color::White, &upAndDown, 1);
    Run(6, FadeStep);

    FadeListener cover;
    ScreenFadeLogic::Fade(Color::Black, 0.0f, 3);
    ScreenFadeLogic::RegisterCallback(&cover);
    Run(2, FadeStep);
    int shown = Photograph()(1, 2).r;
    // At speed 3, two long frames and the photograph's short one leave about 0.81 * 0.81 * 0.94 =
    // 0.62 of the white, or about 158.
    CHECK(shown > 100);
    Run(60, FadeStep);
    CHECK(cover.heard.substr(0, 4) == "B0 F");
    CHECK(Photograph()(1, 2).r < 5);

    // Back to the image, and half way to black again.
    shown = 0;
    for (const Color& target : {Color{0, 0, 0, 0}, Color::Black}) {
        ScreenFadeLogic::Fade(target, 0.0f, 3);
        for (int frame = 0; frame < 10; ++frame) {
            const int next = Photograph()(1, 2).r;
            // A photograph's frame closes 6% of the gap, at most about 15 of 255, so a jump to
            // either end would exceed 30.
            CHECK(std::abs(next - shown) < 30);
            shown = next;
        }
    }
}

TEST_CASE("fade: the sample's fade does not let the scene flash up when it interrupts another") {
    PassGame game;
    game.AddScreen();
    LookFlat(4, 1).backgroundColor = Color::White;
    Presentation::Fade(1);
    Run(13, FadeStep);

    int shown = Photograph()(1, 2).r;
    // If the picture were dark already, the loop below would prove nothing.
    REQUIRE(shown > 30);
    Presentation::Fade(1);
    for (int frame = 0; frame < 20; ++frame) {
        const int next = Photograph()(1, 2).r;
        CHECK(next <= shown);
        shown = next;
    }
    CHECK(shown == 0);
}

TEST_CASE("fade: a long frame does not swallow the full cover") {
    PassGame game;
    game.AddScreen();
    const AnimationCurve peak{{0, 0}, {0.4f, 1}, {0.8f, 0}};
    // The long frame starts at 0.1875 s. With 0.5 s it passes the peak but not the last key at 0.8
    // s, so E comes two frames later. With 5 s it passes both, and F must still be told before E
    // in that frame.
    for (const auto& [longFrame, expected] : {std::pair(0.5, "B0 F4 E6 "), {5.0, "B0 F4 E4 "}}) {
        FadeListener listener;
        ScreenFadeLogic::RegisterCallback(&listener);
        ScreenFadeLogic::Fade(Color::Clear, &peak, 1);
        Run(3, FadeStep);
        Run(1, longFrame);
        Run(20, FadeStep);
        CHECK(listener.heard == expected);
    }
}

TEST_CASE("fade: a listener can start the next fade, or drop this one") {
    PassGame game;
    game.AddScreen();
    FadeListener chain, other;
    int fadesLeft = 1;
    chain.react = [&](EScreenFadeState state) {
        // The counter allows one restart. The listener has to register again because the ended
        // fade has dropped it, and the second run repeats the first 17 frames later.
        if (state == EScreenFadeState::End && fadesLeft-- > 0) {
            ScreenFadeLogic::Fade(Color::Clear, &upAndDown, 1);
            ScreenFadeLogic::RegisterCallback(&chain);
        }
    };
    ScreenFadeLogic::RegisterCallback(&chain);
    ScreenFadeLogic::Fade(Color::Clear, &upAndDown, 1);
    Run(40, FadeStep);
    CHECK(chain.heard == "B0 F4 E17 B17 F21 E34 ");

    chain.react = [](EScreenFadeState state) {
        if (state == EScreenFadeState::Fading) ScreenFadeLogic::Clear();
    };
    ScreenFadeLogic::RegisterCallback(&chain);
    ScreenFadeLogic::RegisterCallback(&other);
    ScreenFadeLogic::Fade(Color::Clear, &upAndDown, 1);
    Run(20, FadeStep);
    // chain is called first and clears the fade at its full cover, so other hears neither F nor E.
    CHECK(other.heard == "B40 ");

    const AnimationCurve noKeys;
    ScreenFadeLogic::Fade(Color::Clear, &noKeys, 1);
    // A curve without keys starts no fade.
    CHECK(!ScreenFadeLogic::IsFading());
}
