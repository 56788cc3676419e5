/*
 * Checks the configuration assets: what their getters return without an asset, which one counts
 * when several are enabled, and how records are looked up. Enabled assets are global, so each case
 * destroys its own and often checks that the fallbacks are back.
 */
#include "config/settings/DebugConfig.h"
#include "config/settings/GlobalDefaultResources.h"
#include "config/settings/GlobalSetting.h"
#include "config/settings/MatConfig.h"
#include "config/settings/TextureCliperAssets.h"
#include "core/Logger.h"
#include "engine/scene/SceneText.h"

#include <doctest/doctest.h>

using namespace morvane;

// Reading the text also enables the asset. The caller has to destroy it, or it would still be in
// force for the next case.
static DataAsset& Enable(const std::string& text) {
    DataAsset* asset = nullptr;
    REQUIRE(ReadDataAsset(text, asset) == "");
    return *asset;
}

// Collects the values in a fixed order as doubles, so that one comparison covers them all.
// Expected fractions are written as floats, such as 0.1f, because 0.1 as a double would not be
// equal.
static std::vector<double> Readings() {
    using Setting = GlobalSetting;
    using Debug = DebugConfig;
    return {Setting::TouchUISensitivity(), Setting::MagentDuration(), Setting::HookDiffDistance(),
        double(Debug::logLevel()), double(Debug::bIsShowAdventureAnimation()), double(Debug::bEnableGuideSkip()),
        double(Debug::bEnableModuleLock()), Debug::fRunPointRecordPrecision(), Setting::FollowSpeed(),
        Setting::CityCameraViewParam().z, double(Debug::bEnableGuide())};
}

TEST_CASE("settings: use fallbacks without an asset, and otherwise the asset enabled last") {
    const std::vector<double> without = {0.1f, 1, 100, 4294967295.0, 1, 1, 0, 1, 12, 20, 1};
    CHECK(Readings() == without);
    CHECK(GlobalSetting::MagentCurveSpeed() == nullptr);
    DataAsset& tuning = Enable(R"({"type": "GlobalSetting"})");
    DataAsset& debug = Enable(R"({"type": "DebugConfig"})");
    // The first eight values differ from the fallbacks, which shows that an asset's defaults are
    // separate from those used without one. The last three are the same in both.
    CHECK(Readings() == std::vector<double>{0.01f, 0.2f, 400, 0x0FFFFFFF, 0, 0, 1, 0.95f, 12, 20, 1});
    CHECK(GlobalSetting::MagentCurveSpeed());
    Enable(R"({"type": "DebugConfig", "m_fRunPointRecordPrecision": 1.5, "m_LogLevel": 4})");
    DestroyNow(&debug);
    // The value 1.5 is limited to 1. That is also the fallback, so it is the log level of 4 below
    // that proves the later asset survived the removal of the earlier one.
    CHECK(DebugConfig::fRunPointRecordPrecision() == 1);
    DebugConfig::Update();
    CHECK(Logger::getInstance().GetFlag() == 4);
    DestroyNow(DebugConfig::Instance());
    DestroyNow(&tuning);
    CHECK(Readings() == without);
}

TEST_CASE("settings: the first of two records for a camera mode wins") {
    // Without an asset the lookup returns an empty record instead of failing.
    CHECK(GlobalSetting::GetLookFocusScatter(3).LookFocusScatterIntensity == 0);
    DataAsset& tuning = Enable(R"({"type": "GlobalSetting", "Lods": [{"index": 2, "distance": 9}],
        "LookFocusScatters": [{"lableID": 3, "LookFocusScatterIntensity": 1},
                              {"lableID": 3, "LookFocusScatterIntensity": 2}]})");
    CHECK(GlobalSetting::GetLookFocusScatter(3).LookFocusScatterIntensity == 1);
    // The prepare records are a list of their own, so the entries for 3 above are not found there.
    CHECK(GlobalSetting::GetPrepareLookFocusScatter(3).lableID == 0);
    CHECK(GlobalSetting::LODS()[0].distance == 9);
    DestroyNow(&tuning);
    CHECK(GlobalSetting::LODS().empty());
}

TEST_CASE("default resources: are created once") {
    Sprite* sprite = GlobalDefaultResources::TransparencySprite();
    CHECK(sprite == GlobalDefaultResources::TransparencySprite());
    CHECK(sprite->texture == GlobalDefaultResources::TransparencyTexture());
    CHECK(sprite->rect == Rect{0, 0, 2, 2});
    CHECK(GlobalDefaultResources::TransparencyTexture()->image == Image(2, 2, {0, 0, 0, 0}));
    CHECK(GlobalDefaultResources::GrayTexture()->image == Image(2, 2, {0, 0, 0, 242}));

    CHECK(!GlobalDefaultResources::GetDefaultMaterial(0));
    Material& material = Material::Make("plain");
    GlobalDefaultResources::DefaultMaterials({&material});
    CHECK(GlobalDefaultResources::GetDefaultMaterial(0) == &material);
    // An index on either side of the list gives null, as does the slot of a destroyed material
    // below.
    for (int index : {-1, 1}) CHECK(!GlobalDefaultResources::GetDefaultMaterial(index));
    DestroyNow(&material);
    CHECK(!GlobalDefaultResources::GetDefaultMaterial(0));
}

TEST_CASE("shader colours: are applied only after Init") {
    MatConfig config;
    config.actorColor = Color::Red;
    config.Apply();
    // Apply before Init must leave the global untouched and not create it with some default.
    CHECK(!theShaderGlobals.properties.Find("game_actor_color"));
    config.Init();
    config.Apply();
    CHECK(theShaderGlobals.properties.Get<Vector4>("game_actor_color") == Vector4{1, 0, 0, 1});
}

TEST_CASE("texture clips: are found in every group that shares an id") {
    CHECK(!TextureCliperAssets::GetClipAsset(1, "coin"));
    DataAsset& asset = Enable(R"({"type": "TextureCliperAssets", "groups": [
        {"clipId": 1, "name": "items", "path": "Items.png", "clips": [{"asset": "coin", "source": [0, 0, 8, 8]}]},
        {"clipId": 1, "name": "more", "path": "More.png", "clips": [{"asset": "gem"}, {"asset": "coin"}]},
        {"clipId": 2, "name": "lost", "path": "", "clips": [{"asset": "star"}]}]})");
    const auto* gem = TextureCliperAssets::GetClipAsset(1, "gem");
    REQUIRE(gem);
    CHECK(gem->group->path == "More.png");
    // Both groups with id 1 hold a coin, and the later one wins. The camera records above follow
    // the opposite rule.
    CHECK(TextureCliperAssets::GetClipAsset(1, "coin")->group == gem->group);
    for (const char* name : {"star", ""}) CHECK(!TextureCliperAssets::GetClipAsset(2, name));
    // The star is listed under id 2 only, so the search does not leave the groups of the given id.
    CHECK(!TextureCliperAssets::GetClipAsset(1, "star"));
    DestroyNow(&asset);
    CHECK(!TextureCliperAssets::GetClipAsset(1, "gem"));
}
