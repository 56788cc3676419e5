/*
 * Checks how the quality tiers set resolution, frame rate, fog and anti-aliasing, and when a slow
 * game is moved to a lower tier. The Tiers fixture loads an asset with three tiers into a
 * temporary folder's settings, and cases load it again to play a restart. Screen, device, clock
 * and fog are globals that the tests write and read directly, so a case sets what it depends on
 * before it loads the asset or calls Init.
 */
#include "config/quality/GameQuality.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/render/Fog.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/Screen.h"
#include "engine/scene/SceneText.h"
#include "SmallGame.h"
#include "startup/host/FpsStat.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace morvane;
using enum EGameQulity;

namespace {

// Keeps one quality asset alive for a test and removes it at the end, because the instance is
// global. The settings folder is set before the first Load, so that a tier saved elsewhere cannot
// be picked up.
struct Tiers {
    Tiers() {
        theFolders.persistent = folder / "player";
        Load();
    }
    ~Tiers() { DestroyNow(GameQuality::Instance()); }

    // A new asset, as at the next start of the program.
    GameQuality& Load() {
        DestroyNow(GameQuality::Instance());
        DataAsset* asset = nullptr;
        REQUIRE(ReadDataAsset(R"({"type": "GameQuality", "Configs": [
            {"TargetFrameRate": 24, "EnableFog": false, "AntiAliasing": 4},
            {"LowerFpsThreshold": 25},
            {"TargetFrameRate": 60, "LowerFpsThreshold": 15, "MSAA": true, "AntiAliasing": 8, "ShadowDistance": 70}]})",
                    asset) == "");
        return *GameQuality::Instance();
    }

    // Four calls of half a second each make one check.
    static void Check(int count, float fps, float threshold = 0) {
        // FpsStat is given the measured rate directly, so a check sees exactly fps.
        theClock.fixedDeltaTime = 0.5f;
        FpsStat::getInstance().fFps = fps;
        for (int i = 0; i < count * 4; ++i) GameQuality::Update(0.03f, threshold);
    }

    TempFolder folder;
    log::Capture log;
};

// Records each tier the framework is told about. The cast is to a reference, so a config of
// another type throws and fails the test.
class QualityListener : public GameFramework {
    TYPE(QualityListener, GameFramework)
public:
    std::vector<std::pair<int, int>> heard; // tier and frame rate
    void OnGameQuality(int level, AConfig* config) override {
        heard.emplace_back(level, dynamic_cast<QualityConfig&>(*config).TargetFrameRate);
    }
};
REGISTER(QualityListener)

Vector2Int ScreenSize() { return {theScreen.width, theScreen.height}; }

// In integers, with scales in hundredths. The long side may differ by a pixel where it lies close to a half.
void CheckResolution(Vector2Int source, Vector2Int percent, bool isPortrait, bool isHigh, bool keepsFullSize) {
    // Rounds halves up without floating point: 150 / 100 becomes (300 + 100) / 200 = 2.
    auto divide = [](int64_t a, int64_t b) { return static_cast<int>((2 * a + b) / (2 * b)); };
    // Landscape sizes are swapped, so that x is the short side from here on.
    Vector2Int expected = source, actual = ScreenSize();
    if (!isPortrait)
        for (Vector2Int* size : {&source, &percent, &expected, &actual}) std::swap(size->x, size->y);

    if (!keepsFullSize) {
        expected = {divide(source.x * percent.x, 100), divide(source.y * percent.y, 100)};
        // High gets a short side of 1080, and the other tiers stay between 720 and 1080. On Low,
        // 2400 x 1080 at 50 percent gives 540, which is raised to 720, and the long side becomes
        // 2400 * 720 / 1080 = 1600.
        const int side = isHigh || expected.x > 1080 ? 1080 : std::max(expected.x, 720);
        if (side != expected.x) expected = {side, divide(int64_t{source.y} * side, source.x)};
    }
    CHECK(actual.x == expected.x);
    CHECK(std::abs(actual.y - expected.y) <= 1);
}

}

TEST_CASE_FIXTURE(Tiers, "quality: the resolution follows screen, scaler, tier and orientation") {
    for (Vector2Int screen : {Vector2Int{2400, 1080}, {1334, 750}, {3200, 1440}, {960, 540}, {2048, 1536}})
        for (int orientation = 1; orientation <= 4; ++orientation) {
            const bool isPortrait = orientation <= 2;
            const Vector2Int source = isPortrait ? Vector2Int{screen.y, screen.x} : screen;
            // The old asset goes before the screen is set and the new one comes after, so no size
            // is carried over from the previous round.
            DestroyNow(GameQuality::Instance());
            theScreen = {source.x, source.y, static_cast<ScreenOrientation>(orientation)};
            GameQuality& asset = Load();

            for (Vector2Int authored :
                {Vector2Int{100, 100}, {150, 120}, {50, 50}, {80, 80}, {0, -30}, {100, 60}, {70, 90}})
                for (EGameQulity tier : {Low, Middle, High}) {
                    INFO(source.x, " x ", source.y, " by ", authored.x, ", ", authored.y, " on tier ", int(tier));
                    // A scale of zero or less counts as 80 percent, separately for each side.
                    const Vector2Int percent{authored.x > 0 ? authored.x : 80, authored.y > 0 ? authored.y : 80};
                    asset.Configs[int(tier)].ResolutionScaler = {authored.x / 100.0f, authored.y / 100.0f};
                    asset.gameQulity = tier;

                    // One factor applies to both sides here, and even 100 percent does not keep
                    // the full size. Resuming then returns to the tier's own two scales, which
                    // keep it if neither is below 100.
                    GameQuality::DemotionResolution(percent.x / 100.0f);
                    CheckResolution(source, {percent.x, percent.x}, isPortrait, tier == High, false);
                    GameQuality::OnAppResume();
                    CheckResolution(source, percent, isPortrait, tier == High, percent.x >= 100 && percent.y >= 100);
                }
        }
}

TEST_CASE_FIXTURE(Tiers, "quality: a phone that is turned after the start keeps its format in every tier") {
    DestroyNow(GameQuality::Instance());
    theScreen = {2400, 1080};
    Load();
    theScreen = {1080, 2400, ScreenOrientation::Portrait};
    for (EGameQulity tier : {High, Low, Middle}) {
        GameQuality::SetQuality(tier);
        // The turned screen has a ratio of 2400 / 1080, about 2.2, so any tier that kept the
        // landscape format would fail this.
        CHECK(theScreen.height > 2 * theScreen.width);
    }
}

TEST_CASE_FIXTURE(Tiers, "quality: the log names the factor used, and a screen without a size is left alone") {
    DestroyNow(GameQuality::Instance());
    theScreen = {2400, 1440};
    for (int game = 0; game < 2; ++game) { // The second game in the process starts from the full size, too.
        log.Clear();
        Load().Configs[1].ResolutionScaler = {0.3f, 0.3f};
        GameQuality::SetQuality(Middle);
        // A scale of 0.3 would make the short side 432. It is raised to 720, so the factor really
        // used is 720 / 1440 = 0.5.
        CHECK(log.Has("降屏:0.5  分辨率:1200,720"));
    }

    // The exact halves 500.5 and 501.5 become 500 and 502, so halves go to the even number. The
    // minimum of 720 does not apply to this direct call.
    QualityConfig::DEFAULT.OnResetResolution(Low, {1001, 1003}, 0.5f);
    CHECK(ScreenSize() == Vector2Int{500, 502});
    GameQuality::Config().OnResetResolution(High, {0, 0}, -1);
    CHECK(ScreenSize() == Vector2Int{500, 502});
}

TEST_CASE_FIXTURE(Tiers, "quality: six low checks in a row lower one tier, and the tier survives a restart") {
    GameQuality::Init();
    Check(5, 19.2f);
    // One check above 20 breaks the row, so the five low ones before it no longer count.
    Check(1, 20.5f);
    Check(5, 19.2f); // the tier's threshold of 15 counts as 20
    // With so small a first argument nothing is counted: these calls would otherwise make 25 low
    // checks. The five before them stay valid, and the next low check is the sixth.
    for (int i = 0; i < 100; ++i) GameQuality::Update(0.0005f);
    CHECK(GameQuality::Qulity() == High);
    Check(1, 19.2f);
    CHECK(GameQuality::Qulity() == Middle);

    theFolders.persistent = folder / "elsewhere"; // makes the settings forget what they have read
    theDevice.graphics = GraphicsInterface::OpenGLES2;
    Load();
    GameQuality::Init();
    // Nothing is saved in this folder, so the tier is chosen by the device. Back in the first
    // folder the saved tier wins over the same device.
    CHECK(GameQuality::Qulity() == Low);

    theFolders.persistent = folder / "player";
    Load();
    GameQuality::Init();
    CHECK(GameQuality::Qulity() == Middle);

    Check(12, 24, 10); // the caller's threshold wins
    // Middle has a threshold of 25, so 24 is low now, but five checks are one too few.
    Check(5, 24);
    CHECK(GameQuality::Qulity() == Middle);
    Check(30, 24);
    CHECK(GameQuality::Qulity() == Low);
}

TEST_CASE_FIXTURE(Tiers, "quality: a tier reaches the engine and the framework once") {
    SmallGame game(QualityListener::type);
    GameQuality::Init();
    GameQuality::SetQuality(High);
    CHECK(theClock.targetFrameRate == 60);
    CHECK(theFog.isOn);
    CHECK(theDevice.quality.antiAliasing == 8);
    CHECK(theDevice.quality.graphicsTier == 2);

    theDevice.renderFormats = {TextureFormat::RGBAHalf};
    GameQuality::DemotionQuality();
    CHECK(GameQuality::Config().Tier == 1);
    GameQuality::DemotionQuality();
    CHECK(!theFog.isOn);
    // The lowest tier asks for 4 samples but does not switch MSAA on, so none are used.
    CHECK(theDevice.quality.antiAliasing == 0);
    CHECK(theDevice.quality.graphicsTier == 0);

    // With a pipeline, shadows and anti-aliasing are the pipeline asset's business.
    auto* pipeline = Create<PipelineAsset>();
    PipelineAsset::defaultAsset = GameQuality::Instance()->Configs[2].urpAsset = pipeline;
    GameQuality::SetQuality(High);
    CHECK(theDevice.quality.antiAliasing == 0);
    CHECK(GameQuality::GetCurrentURPAsset() == pipeline);
    CHECK(GameQuality::ShadowDistance() == pipeline->shadowDistance);
    DestroyNow(pipeline);

    // A tier out of range is not reported: the list ends with the switch to High before it. The 30
    // for tier 1 is the default, since the asset gives no rate there.
    GameQuality::SetQuality(static_cast<EGameQulity>(-7));
    CHECK(game.Framework<QualityListener>().heard ==
        std::vector<std::pair<int, int>>{{2, 60}, {1, 30}, {0, 24}, {2, 60}});
}

TEST_CASE_FIXTURE(Tiers, "quality: without the asset Init reports, and getters have fallbacks of their own") {
    DestroyNow(GameQuality::Instance());
    GameQuality::Init();
    GameQuality::DemotionQuality();
    GameQuality::DemotionResolution(0.1f);

    // The whole log is compared, so the two demotions must stay silent without an asset.
    CHECK(log.Text() == "error: 游戏品质参数数据未加载...\n");
    CHECK(GameQuality::Qulity() == Middle);
    CHECK(!GameQuality::enableFog());
    CHECK(GameQuality::nMaxParticleCount() == 0);
    CHECK(GameQuality::ShadowDistance() == 18);
    CHECK(ScreenSize() == GameQuality::DefaultResolution());
}
