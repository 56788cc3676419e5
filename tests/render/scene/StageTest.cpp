/*
 * Runs the sample game with a scene camera, and checks that showing a battle does not change its
 * outcome and that the theme's music follows its calls. StagedGame adds the camera once the base
 * class has woken. SampleStage declares the folder before the game, so the folder is destroyed
 * after the game that uses it.
 */
#include "battle/Stage.h"
#include "engine/audio/Mixer.h"
#include "engine/render/FrameLog.h"
#include "render/Stage.h"
#include "scene/Presentation.h"
#include "services/ServiceGame.h"
#include "SmallGame.h"
#include "TempFolder.h"

#include <algorithm>

using namespace morvane;

namespace {

class StagedGame : public ServiceGame {
    TYPE(StagedGame, ServiceGame)
protected:
    bool OnAwake(IFrameworkCore* plusSetting) override {
        if (!ServiceGame::OnAwake(plusSetting)) return false;
        m_pCameraController = &stage::SpawnCamera();
        return true;
    }
};
REGISTER(StagedGame)

struct SampleStage {
    TempFolder folder;
    SmallGame game{folder / "game", "game/content", StagedGame::type};
    StagedGame& framework = game.Framework<StagedGame>();
};

}

TEST_CASE_FIXTURE(
    SampleStage, "stage: the duel is shown with its scenery and gear, and has the hash of an unseen one") {
    constexpr int Frames = 200;
    Campaign& campaign = *framework.RegisterModule<Campaign>();
    REQUIRE(campaign.Load());
    campaign.Begin(campaign.plan.duel.replay);
    game.Run(Frames);
    const uint64_t unseen = campaign.Hash();

    framework.StartCoroutine(ShowBattle(&campaign, campaign.plan.duel.replay));
    // Together with the logged frame this makes 200 again; the hashes can be compared only after
    // equally many frames.
    game.Run(Frames - 1);
    theFrameLog.isOn = true;
    game.Run(1);
    CHECK(campaign.Hash() == unseen);

    const std::string frame = theFrameLog.Text();
    for (const char* drawn : {"DuskSky", "Foliage", "grass card", "baked figure", "Stone", "Outline", "PlaneShadow"}) {
        CAPTURE(drawn);
        CHECK(frame.find(drawn) != std::string::npos);
    }
}

TEST_CASE_FIXTURE(SampleStage, "theme: its music fades in, fades out for an empty name, and stops with the theme") {
    // Lets the given frames pass, then returns the largest sample of the next ten. The recording
    // is emptied in between, so that earlier sound does not count.
    auto peakAfter = [&](int frames) {
        game.Run(frames);
        theMixer.recording = {};
        game.Run(10);
        float peak = 0;
        for (float sample : theMixer.recording.samples) peak = std::max(peak, std::abs(sample));
        return peak;
    };
    GameTheme& theme = framework.GetPresentation().Theme();
    theMixer.isRecording = true;

    theme.FadeInMusic("Assets/Sound/Town.wav", 3);
    const float early = peakAfter(5);
    CHECK(early > 0);
    // These ten frames begin 5 + 10 + 75 = 90 frames after the fade did.
    CHECK(peakAfter(75) > 3 * early);
    theme.FadeInMusic("", 5);
    CHECK(peakAfter(35) == 0);

    theme.FadeInMusic("Assets/Sound/Battle.wav", 0.0f);
    CHECK(peakAfter(5) > 0);
    theme.Clear();
    // A single frame is allowed here, so the music must stop at once and not fade.
    CHECK(peakAfter(1) == 0);
}
