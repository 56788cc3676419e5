/*
 * Tests how a scene theme loads, blends and releases its sky, scenery, fog and lights, and how HUD
 * views and sub-scenes borrow shared render state and give it back. The theme cases write small
 * bundles, hand their paths to the theme, run frames so that loads can finish, and read the result
 * from globals such as theSky and theFog or from a search for live LevelScene objects. The random
 * cases keep a plain model beside the real objects and compare the two as the rounds go on.
 */
#include "../Stage.h"
#include "config/quality/GameQuality.h"
#include "engine/render/Sky.h"
#include "engine/render/TemporaryTextures.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "framework/instance/InstanceOperiaon.h"
#include "framework/instance/InstancePools.h"
#include "Loader.h"
#include "render/camera/CameraLook.h"
#include "render/scene/LevelScene.h"
#include "render/scene/RenderHudManager.h"
#include "scene/GameTheme.h"

#include <random>

using namespace morvane;
using namespace morvane::stage;

namespace {
// Four skies and four backgrounds, each in a bundle of its own. The files numbered 4 are missing.
struct ThemeContent : Loader {
    static std::string SkyFile(size_t i) {
        return "Assets/Sky" + std::to_string(i) + "/sky" + std::to_string(i) + ".mat";
    }
    static std::string FarFile(size_t i) { return "Assets/Far" + std::to_string(i) + "/far.prefab"; }

    ThemeContent() {
        for (size_t i = 0; i < 4; ++i) {
            Write(SkyFile(i), "{}");
            Write(FarFile(i),
                R"({"name": "far)" + std::to_string(i) +
                    R"(", "components": [{"type": "LevelScene", "Mirror": true}]})");
        }
        Start(false);
    }

    // Joins the names of the scenery that is not recycled, each cut to four characters. Two pieces
    // shown at once give a name like far1far2, so a comparison with one expected name also proves
    // that the scenery is alone.
    static std::string ShownScenery() {
        std::string names;
        for (const LevelScene* scenery : Scenes::FindAll<LevelScene>())
            if (!scenery->IsRecyled()) names += scenery->Name().substr(0, 4);
        return names;
    }

    std::unique_ptr<GameTheme> theme{Create<GameTheme>()};
};

GameQuality& UseTier(bool hasFog) {
    auto& quality = Keep(*Create<GameQuality>());
    quality.Configs.resize(3);
    quality.Configs[1].EnableFog = hasFog;
    quality.OnEnable();
    quality.gameQulity = EGameQulity::Middle;
    return quality;
}
}

TEST_CASE(
    "theme: under random themes with late and failed loads, only what is wanted is shown, and all is given back") {
    ThemeContent content;
    GameTheme& theme = *content.theme;
    std::mt19937 random(3);
    std::map<std::string, Ref<Asset>> assets;
    const std::unique_ptr<SceneThemeData> data(Create<SceneThemeData>());
    data->nID = 1;

    size_t sky = 4, far = 4;
    for (int round = 0; round < 400; ++round) {
        CAPTURE(round);
        if (random() % 8 == 0) {
            theme.Clear();
            sky = far = 4;
        } else {
            data->SkyBoxMat = ThemeContent::SkyFile(sky = random() % 5);
            data->FarBGScene = ThemeContent::FarFile(far = random() % 5);
            if (far == 4 && random() % 2) data->FarBGScene.clear();
            REQUIRE(theme.UseTheme(data.get(), random() % 6 == 0, false));
        }

        // Whatever arrives in between, the sky changes only to the wanted one, and stays held.
        const bool settles = random() % 3 == 0;
        // A settled round gets twelve frames, enough for its loads to finish. The others get at
        // most two, so that the next theme or Clear can arrive while loads are still on the way.
        for (int frames = settles ? 12 : static_cast<int>(random() % 3); frames > 0; --frames) {
            // Only a change is judged, because the former sky may stay while the wanted one loads.
            // After Clear the wanted name is sky4, which no file has, so a late load that still
            // set its sky would fail.
            const Material* before = theSky.material.Get();
            content.Run(1, random() % 20 ? 0.1f : 70);
            if (theSky.material && theSky.material.Get() != before)
                REQUIRE(theSky.material->Name() == "sky" + std::to_string(sky));
            const std::string shown = ThemeContent::ShownScenery();
            if (!shown.empty()) REQUIRE(shown == "far" + std::to_string(far));
        }
        if (!settles) continue;

        REQUIRE(ThemeContent::ShownScenery() == (far < 4 ? "far" + std::to_string(far) : ""));
        if (sky == 4) continue;
        REQUIRE(theSky.material);
        REQUIRE(theSky.material->Name() == "sky" + std::to_string(sky));
        for (const std::string& file : {data->SkyBoxMat, ThemeContent::FarFile(far)})
            assets[file] = FileSystemUtil::FindAndLoadAsset(file, false, false, false);
        // The Refs in the map do not add to this count, which must fall to zero at the end while
        // the map still holds them. The one hold left is the theme's.
        REQUIRE(assets[data->SkyBoxMat]->RefCnt() == 1);
    }

    theme.Destroy();
    content.Run(12);
    content.files->GetInstancePool()->ClearAllPreSpawn(0);
    content.Run(4, 70);
    for (size_t i = 0; i < 4; ++i) {
        CAPTURE(i);
        // A lookup with at throws for a file that no settled round has stored, so the rounds must
        // reach all four skies and all four sceneries.
        CHECK(assets.at(ThemeContent::SkyFile(i))->Status == Asset::EStatus::None);
        CHECK(assets.at(ThemeContent::FarFile(i))->RefCnt() == 0);
    }
}

TEST_CASE("theme: scenery follows the camera along z, and is let go when it is recycled elsewhere") {
    ThemeContent content;
    CameraKit::getMainCameraPosition = [] { return Vector3{7, 8, 100}; };
    CameraKit::getMainCameraDirection = [] { return Vector3{0, 3, -4}; };
    CameraKit::getMainCameraEulerAngle = [] { return Vector3{0, 20, 0}; };
    // The direction (0, 3, -4) has length 5, so a distance of 50 moves the scenery by -40 along z:
    // 100 - 40 + 3 = 63. For x and y only the offset counts, not the camera's 7 and 8. The yaw is
    // the camera's 20 plus the 10 given here.
    content.theme->SetFarDistance(50, {1, 2, 3}, {0, 10, 0});
    content.theme->UpdateBG(ThemeContent::FarFile(0));
    content.Run(12);

    LevelScene& level = *Scenes::FindAll<LevelScene>().at(0);
    CHECK(Length(level.GetPosition() - Vector3{1, 2, 63}) < 0.001f);
    CHECK(level.GetEulerAngle().y == doctest::Approx(30));
    CHECK(level.GetScale().z == -1);

    // Its next user gets it mirrored again, and the theme leaves it alone.
    level.RecyleDestroy();
    FileSystemUtil::SpawnInstance(ThemeContent::FarFile(0), true);
    content.Run(3);
    // If the theme still held the object, this update would place it by the camera, and Clear
    // would recycle it.
    content.theme->Update(0);
    content.theme->Clear();
    CHECK(!level.IsRecyled());
    CHECK(level.GetPosition() == Vector3::Zero);
    CHECK(level.GetScale().z == -1);
}

TEST_CASE("theme: the near effect keeps its own angles, and goes with the theme") {
    ThemeContent content;
    CameraKit::getMainCameraPosition = [] { return Vector3{7, 8, 100}; };
    CameraKit::getMainCameraDirection = [] { return Vector3{0, 3, 4}; };
    CameraKit::getMainCameraEulerAngle = [] { return Vector3{0, 20, 0}; };
    content.theme->SetNearDistance(5, {1, 2, 3}, {0, 10, 0});
    content.theme->UpdateNearEffect(ThemeContent::FarFile(1));
    content.Run(12);

    const LevelScene& effect = *Scenes::FindAll<LevelScene>().at(0);
    CHECK(Length(effect.GetPosition() - Vector3{1, 2, 107}) < 0.001f);
    CHECK(effect.GetEulerAngle().y == doctest::Approx(10));
    content.theme->Clear();
    CHECK(effect.IsRecyled());
}

TEST_CASE("theme: fog and ambient light ease, and requests to switch the fog off are counted") {
    GameQuality& quality = UseTier(true);
    const std::unique_ptr<GameTheme> theme(Create<GameTheme>());
    theme->Clear();
    theme->UpdateFog(true, Color::Black, 20, 100, 1, 0.5f);
    theme->SetEnvironmentColor(Color::Black, 2);
    theme->Update(0.1f);
    // The values fit an ease by step times speed, here 0.1 * 0.5 = 0.05. From the state after
    // Clear, the start goes from 40 towards 20 and reaches 39, the end from 300 towards 100 and
    // reaches 290, and white falls to 0.95. The ambient light has speed 2 and covers 0.2 of its
    // way.
    CHECK(theFog.start == doctest::Approx(39));
    CHECK(theFog.end == doctest::Approx(290));
    CHECK(theFog.color.g == doctest::Approx(0.95));
    CHECK(Sky::AmbientColor().r == doctest::Approx(0.8));

    std::string switches;
    // Two requests to switch off need two to switch on, so the fog returns with the fourth call.
    // The fifth has nothing to cancel and must not be saved up, or the next false would leave the
    // fog on and the sixth digit would be 1.
    for (bool enable : {false, false, true, true, true, false, true}) {
        theme->EnableFog(enable);
        switches += theFog.isOn ? '1' : '0';
    }
    CHECK(switches == "0001101");

    // A theme that is chosen on a tier without fog shows its own fog after the player has raised the quality.
    quality.Configs[1].EnableFog = false;
    theme->UpdateFog(true, Color::Red, 1, 2, 1, 0);
    CHECK(!theFog.isOn);
    quality.Configs[1].EnableFog = true;
    theme->Update(0);
    CHECK(theFog.isOn);
    CHECK(theFog.color == Color::Red);

    theme->Clear();
    theme->SetEnvironmentColor(Color::Blue, 0);
    CHECK(Sky::AmbientColor() == Color::Blue); // also in the frame of the change
}

TEST_CASE("theme: a soft change starts with the sun and the sky of the theme before") {
    const std::unique_ptr<GameTheme> theme(Create<GameTheme>());
    Material &day = Keep(Material::Make("day", Shader::Colored())), &night = Keep(day.Clone());
    night.Set("_Color", Color::Black);
    theme->SetSkybox(&day);
    const std::unique_ptr<SceneThemeData> data(Create<SceneThemeData>());
    data->nID = 1;
    data->fLerp = 2;
    SceneThemeData::DirLightData& sun = data->lightDatas.emplace_back();
    sun.lightName = "sun";
    sun.intensity = 1;
    REQUIRE(theme->UseTheme(data.get(), true, false));

    sun.intensity = 0.5f;
    sun.eulerAngle.y = 40;
    // The same data object was changed in place, so the old intensity and angle must come from the
    // theme's own state, not from the data.
    REQUIRE(theme->UseTheme(data.get(), false, true));
    theme->SetSkybox(&night);
    const Light& shown = *Scenes::FindAll<Light>().at(0);
    CHECK(shown.intensity == 1);
    CHECK(theSky.material->Get<Color>("_Color") == Color::White);
    // A step of 0.25 at speed 2 is half the way: from 1 to 0.5 for the intensity, from 0 to 40 for
    // the angle, and from white to black for the sky.
    theme->Update(0.25f);
    CHECK(shown.intensity == doctest::Approx(0.75));
    CHECK(theSky.material->Get<Color>("_Color").g == doctest::Approx(0.5));
    CHECK(shown.GetTransform().EulerAngles().y == doctest::Approx(20));

    // A new theme's sun shines alone from its first frame on.
    REQUIRE(theme->UseTheme(data.get(), true, false));
    CHECK(Scenes::FindAll<Light>().size() == 1);
    theme->Clear();
    CHECK(theSky.material == &night);
}

TEST_CASE("HUD views: a view shows its model, and a reused camera starts afresh") {
    RenderHudManager& huds = RenderHudManager::getInstance();
    auto& image = Place<UIRawImage>();
    Material& red = Keep(Material::Make("red", Shader::Colored()));
    red.Set("_Color", Color::Red);
    Show(Keep(Material::Make("world")), {0, 0, -1});
    RenderHudManager::SetModelUI3DLayer(&Show(red).Owner());

    HudCamera* first = huds.CreateRenderHud(nullptr, &image, {}, 2048, 512, 30);
    CHECK(image.GetTexture()->Size() == Vector2(1024, 512));
    first->SetEulerAngle({0, 180, 0});
    first->SetProjectionOrthographic(100);
    // The immediate Destroy ends the view between two delayed ones. Neither delay may end the next
    // view, although that one reuses the same camera and ten frames pass.
    huds.Destroy(first, 0.1f);
    huds.Destroy(first);
    huds.Destroy(first, 0.1f);

    // A turn of 180 degrees left from the first view would point this camera away from the model,
    // so the red centre at (4, 4) of the 9 by 9 texture also proves the reset.
    CHECK(huds.CreateRenderHud(nullptr, &image, {0, 0, -3}, 9, 9, 90) == first);
    Run(10);
    huds.Update(0);
    CHECK(Photograph() == Image(theScreen.width, theScreen.height));
    CHECK(image.GetTexture()->GetImage()(4, 4) == Color32(Color::Red));
    CHECK(image.GetTexture()->GetImage()(0, 0).a == 0);
}

TEST_CASE("HUD views: random views live as long as a simple model says, and give their textures back") {
    RenderHudManager& huds = RenderHudManager::getInstance();
    struct View {
        Ref<HudCamera> camera;
        Object* owner;
        double due;
    };
    std::vector<View> views;
    Object* owners[] = {&Place<Light>(), &Place<Light>(), &Place<Light>()};
    std::mt19937 random(5);

    for (int round = 0; round < 600; ++round) {
        Object* owner = owners[random() % 3];
        const auto choice = random() % 8;
        if (choice < 3 || views.empty()) {
            views.push_back(
                {huds.CreateRenderHud(owner, nullptr, {}, static_cast<int>(random() % 4), 2, 60), owner, 1e9});
        } else if (choice < 7) {
            View& view = views[random() % views.size()];
            const float delay = static_cast<float>(random() % 4) * 0.25f;
            huds.Destroy(view.camera.Get(), delay);
            // The latest request counts, even if it ends the view later than the one before.
            view.due = theClock.time + delay;
        } else {
            huds.OnClearCallback(owner);
            std::erase_if(views, [&](const View& view) { return view.owner == owner; });
        }

        // Steps of 0.125 and delays in quarters are exact in binary, so no rounding shifts the
        // frame in which a view ends.
        Run(1, 0.125);
        huds.Update(0.125f);
        std::erase_if(views, [](const View& view) { return view.due <= theClock.time; });
        REQUIRE(TemporaryTextures::LentCount() == std::ssize(views));
        REQUIRE(Camera::Enabled().size() == views.size());
        REQUIRE(Scenes::FindAll<HudCamera>().size() <= views.size() + 2);
        for (const View& view : views) REQUIRE(view.camera->GetCamera()->targetTexture);
    }

    huds.Shutdown();
    CHECK(TemporaryTextures::LentCount() == 0);
    CHECK(Scenes::FindAll<HudCamera>().empty());
}

TEST_CASE("sub-scene: switches profile and pipeline, and gives the shadow distance back") {
    QualityConfig& tier = UseTier(true).Configs[1];
    tier.urpAsset = &Keep(*Create<PipelineAsset>());
    tier.postProcess = &Keep(*Create<VolumeProfile>());
    GameCamera& camera = SpawnCamera();

    auto& cave = Place<SubScene>({}, false);
    cave.ToggleEnableAndDisable = true;
    cave.shadowDistance = 12;
    const Ref<PipelineAsset> shared = cave.urpAsset = &Keep(*Create<PipelineAsset>());
    cave.Owner().SetActive(true);
    CHECK(DyncmicTransformCollects::FindTransformByName("object") == &cave.GetTransform());
    CHECK(shared->shadowDistance == 50); // no profile, no change

    cave.volumeProfile = &Keep(*Create<VolumeProfile>());
    cave.UseProfile();
    // The second call must not take 12 for the distance to give back, or the 50 expected after
    // disabling would not return.
    cave.UseProfile();
    CHECK(PipelineAsset::Current() == shared.Get());
    CHECK(Volume::ActiveProfile() == cave.volumeProfile.Get());
    CHECK(shared->shadowDistance == 12);

    cave.SetEnabled(false);
    CHECK(PipelineAsset::Current() == tier.urpAsset.Get());
    CHECK(Volume::ActiveProfile() == tier.postProcess.Get());
    CHECK(shared->shadowDistance == 50);

    cave.SetEnabled(true);
    // The yard has a profile but no pipeline asset. When the cave goes off, the profile therefore
    // stays the yard's while the pipeline falls back to the tier's.
    auto& yard = Place<SubScene>({}, false);
    yard.ToggleEnableAndDisable = true;
    yard.volumeProfile = &Keep(*Create<VolumeProfile>());
    yard.Owner().SetActive(true);
    cave.SetEnabled(false);
    CHECK(Volume::ActiveProfile() == yard.volumeProfile.Get());
    CHECK(PipelineAsset::Current() == tier.urpAsset.Get());
    cave.SetEnabled(true);
    cave.SetEnabled(false);
    CHECK(Volume::ActiveProfile() == yard.volumeProfile.Get());
    CameraKit::SetPostProcess(nullptr);
    CameraLook::Refresh();
    CHECK(Volume::ActiveProfile() == yard.volumeProfile.Get());
    DestroyNow(&yard.Owner());
    CHECK(Volume::ActiveProfile() == tier.postProcess.Get());
    CHECK(DyncmicTransformCollects::FindTransformByName("object") == nullptr);

    cave.SetEnabled(true);
    // The camera goes first, so the cave must give the distance back without one.
    DestroyNow(&camera.Owner());
    DestroyNow(&cave.Owner());
    CHECK(shared->shadowDistance == 50);
    CHECK(!DyncmicTransformCollects::FindTransformByName("object"));
}
