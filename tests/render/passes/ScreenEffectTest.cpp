/*
 * Renders small pictures and compares them with formulas, known colours or lists of blits.
 * WorstGap holds a whole picture against a function of the pixel's centre, while BloomSteps reads
 * the frame log and so needs it switched on before the frame. Effects reach the picture in two
 * ways: as features of the override pipeline, or as components on the camera's object, which draw
 * while no pipeline is set.
 */
#include "engine/render/Light.h"
#include "engine/render/Sky.h"
#include "engine/render/TemporaryTextures.h"
#include "PassGame.h"
#include "render/passes/Bloom.h"
#include "render/passes/CustomPassFeature.h"
#include "render/passes/VignettePassFeature.h"

using namespace morvane;
using namespace morvane::stage;

namespace {
// The largest gap between an image and a formula of the pixel's centre, from (0, 0) to (1, 1).
float WorstGap(const Image& picture, const std::function<Color(float, float)>& formula) {
    float worst = 0;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            worst =
                std::max(worst, Gap(picture(x, y), formula((x + 0.5f) / picture.width, (y + 0.5f) / picture.height)));
    return worst;
}

// Writes a blit as its pass number and the height of its target, so 4:67 is pass 4 into a target
// 67 pixels high. A blit without a target gives the number alone, and blits without a material are
// left out.
std::string BloomSteps() {
    std::string steps;
    for (const RenderCommand& command : theFrameLog.Commands())
        if (command.kind == RenderCommand::Blit && command.material)
            steps += std::to_string(command.pass) +
                (command.target ? ":" + std::to_string(command.target->Height()) + " " : "");
    return steps;
}
}

TEST_CASE("vignette: the pass and the image effect match the formula") {
    PassGame game;
    auto& settings = game.Add<VignettePassFeature>().settings;
    settings.blit = &PassGame::MaterialOf("Lumo/Post/Lumo_Vignette");
    Camera& camera = LookFlat(20, 1);
    // With the height of 20 this gives the aspect of 1.5 that the formula uses for rounded shapes.
    theScreen.width = 30;
    const Color picture = camera.backgroundColor = {1, 0.8f, 0.4f, 1}, ink{0, 0.2f, 0.6f, 1};

    // The component is added while no pipeline is set, since one added under a pipeline starts
    // disabled.
    PipelineAsset::overrideAsset = nullptr;
    auto& effect = camera.Owner().Add<Vignette>();

    const struct {
        float intensity, smoothness, roundness;
        bool rounded;
    } shapes[] = {{0, 0.2f, 1, false}, {0.45f, 0.2f, 1, false}, {0.5f, 0.7f, 1, true}, {0.7f, 0.4f, 0, false}};
    for (const auto& shape : shapes) {
        CAPTURE(shape.intensity);
        auto configure = [&](auto& vignette) {
            vignette.color = ink;
            vignette.center = {0.4f, 0.55f};
            vignette.intensity = shape.intensity;
            vignette.smoothness = shape.smoothness;
            vignette.roundness = shape.roundness;
            vignette.rounded = shape.rounded;
        };
        auto formula = [&](float opacity) {
            return [&, opacity](float u, float v) {
                // Take the second shape at u = 0.9 and v = 0.55: the scale is 1.35 and the power
                // 2, so x is 0.675, y is 0, and 1 - 0.456 = 0.544 is kept, with an exponent of 1.
                // The ink's share is 0.456, or 0.342 at an opacity of 0.75.
                const double power = 2 * (6 - 5 * shape.roundness), scale = 3 * shape.intensity;
                const double x = std::min(std::abs(u - 0.4) * scale * (shape.rounded ? 1.5 : 1), 1.0);
                const double y = std::min(std::abs(v - 0.55) * scale, 1.0);
                const double kept =
                    std::pow(std::max(1 - std::pow(x, power) - std::pow(y, power), 0.0), 5 * shape.smoothness);
                return Lerp(picture, ink, static_cast<float>(1 - kept) * opacity);
            };
        };
        configure(settings);
        configure(effect);
        // Differs from the component's opacity, so a picture painted by the wrong one of the two,
        // or by both, would not fit.
        settings.opacity = 0.75f;

        PipelineAsset::overrideAsset = game.pipeline;
        CHECK(WorstGap(Photograph(), formula(0.75f)) <= 2);
        PipelineAsset::overrideAsset = nullptr;
        CHECK(WorstGap(Photograph(), formula(1)) <= 2);
    }

    effect.mode = VignetteMode::Masked;
    CHECK(Photograph() == Image(30, 20, picture));
    effect.mask = &Keep(Texture2D::Make("mask", Image(1, 1, {0, 0, 0, 51})));
    // The mask's alpha is 51 / 255 = 0.2, which leaves 0.8 for the ink, and half of that is 0.4.
    effect.opacity = 0.5f;
    CHECK(Gap(Photograph()(3, 3), Lerp(picture, ink, 0.4f)) <= 2);
}

TEST_CASE("fog: pixels match the linear formula on a floor that runs into the distance") {
    theScreen.width = theScreen.height = 40;
    Camera& camera = Place<Camera>({0, 2, 0});
    camera.fieldOfView = 90;
    const Color grass{0.2f, 0.7f, 0.1f, 1}, mist = camera.backgroundColor = {0.9f, 0.8f, 1, 1};
    Show(Flat(grass), {}, &Keep(Mesh::Make("floor", {{-900, 0, -1}, {900, 0, -1}, {0, 0, 900}}, {0, 1, 2})));

    theFog = {true, mist, 3, 20};
    auto formula = [&](float, float v) {
        // With a view of 90 degrees a ray falls by 1 - 2v per unit of depth, so from a height of 2
        // it meets the floor at 2 / (1 - 2v). At v = 0.25 the depth is 4 and the fog (4 - 3) / 17.
        // None of the 40 rows has its centre at 0.5, so the divisor is never zero.
        return v > 0.5f ? mist : Lerp(grass, mist, Clamp01((2 / (1 - 2 * v) - 3) / 17));
    };
    CHECK(WorstGap(Photograph(), formula) <= 2);

    // An empty range, from 3 to 3, must give no fog, even at this pixel's depth of about 27.
    theFog.end = 3;
    CHECK(Photograph()(20, 18) == Color32(grass));
}

TEST_CASE("sky: it turns with the camera, does not move with it, and hides nothing") {
    theScreen.width = theScreen.height = 9;
    Camera& camera = Place<Camera>({50, -70, 0});
    camera.clear = CameraClear::Sky;
    theSky.material = &PassGame::MaterialOf("Lumo/Environment/Lumo_Sky");
    theSky.material->Set("_SkyColor", Color::Blue);
    theSky.material->Set("_HorizonColor", Color::White);

    CHECK(Gap(Photograph()(0, 4), Color::White) <= 2);
    Show(Flat(Color::Red), {50, -70, 900}).GetTransform().SetLocalScale({100, 100, 1});
    CHECK(Photograph()(4, 4) == Color32(Color::Red));
    camera.GetTransform().SetEulerAngles({-90, 0, 0});
    CHECK(Gap(Photograph()(4, 4), Color::Blue) <= 2);
}

TEST_CASE("painter: adding blend, alpha cutoff, and a camera whose texture has ended") {
    LookFlat(2, 1).backgroundColor = {0.8f, 0.2f, 0, 1};
    Material& glow = Flat({1, 1, 0, 0.4f});
    glow.Set("_DstBlend", Shader::AddingBlend);
    Show(glow);
    // Red is 0.8 + 0.4, held at 1, and green is 0.2 + 0.4. The cutoff set next is above the alpha
    // of 0.4, so the square then vanishes.
    CHECK(Gap(Photograph()(0, 0), {1, 0.6f, 0, 1}) <= 1);

    glow.Set("_Cutoff", 0.5f);
    CHECK(Gap(Photograph()(0, 0), {0.8f, 0.2f, 0, 1}) <= 1);

    Camera::Enabled().front()->targetTexture = &RenderTexture::Make("short-lived", 2, 2);
    DestroyLater(Camera::Enabled().front()->targetTexture.Get());
    CHECK(Photograph() == Image(2, 2));
}

TEST_CASE("plane shadow: it lies at the height that the figure's own material names") {
    PassGame game;
    auto& shadows = game.Add<PlaneShadowDraw>();
    shadows.layerMask = 1;
    shadows.overrideMaterial = &PassGame::MaterialOf("Lumo/Role/Lumo_PlaneShadow");
    shadows.overrideMaterial->Set("_ShadowColor", Color::Blue);

    // Seen from above: a level square at height 4, and a sun that shines at 45 degrees along +x.
    Camera& camera = LookFlat(12, 6);
    camera.GetTransform().SetPosition({0, 10, 0});
    camera.GetTransform().SetEulerAngles({90, 0, 0});
    Place<Light>().GetTransform().SetEulerAngles({45, 90, 0});
    Material& figure = Flat(Color::Red);
    // The square hangs 3 above this ground, so at 45 degrees its shadow lies 3 further along +x:
    // the span from -1 to 1 becomes 2 to 4, which is pixels 8 and 9.
    figure.Set("_GroundHeight", 1.0f);
    Show(figure, {0, 4, 0}).GetTransform().SetEulerAngles({90, 0, 0});

    const Image picture = Photograph();
    std::string row;
    for (int x = 0; x < 12; ++x) row += picture(x, 6).r ? 'F' : picture(x, 6).b ? 's' : '.';
    CHECK(row == ".....FF.ss..");
}

TEST_CASE("bloom: the pyramid's passes and sizes") {
    LookFlat(1080, 1);
    theScreen.width = 8;
    auto& bloom = Camera::Enabled().front()->Owner().Add<Bloom>();
    theFrameLog.isOn = true;

    Run(1);
    // Heights halve and round down, as from 135 to 67, then climb back. The last blit has no
    // target.
    CHECK(BloomSteps() == "1:1080 3:540 4:270 4:135 4:67 6:135 6:270 6:540 8");
    bloom.highQuality(false);
    bloom.antiFlicker(false);
    Run(1);
    CHECK(BloomSteps() == "0:270 2:135 4:67 5:135 7");
    CHECK(TemporaryTextures::LentCount() == 0);
    CHECK(!theFrameLog.FillsLastingTexture());
}

TEST_CASE("bloom: leaves a dark image unchanged, spreads a bright spot evenly, and runs at any size") {
    Camera& camera = LookFlat(32, 8);
    Material& spot = Flat({0.4f, 0.3f, 0.2f, 1});
    Show(spot);
    const Image dark = Photograph();
    auto& bloom = camera.Owner().Add<Bloom>();
    bloom.radius(6);
    CHECK(Photograph() == dark);

    spot.Set("_Color", Color::White);
    const Image glow = Photograph();
    CHECK(glow(21, 16).r > 5);
    for (int x = 18; x < 31; ++x) CHECK(glow(x, 16).r >= glow(x + 1, 16).r);
    // Holds pixel (x, y) against pixel (31 - y, x).
    auto mirrored = [&](float u, float v) {
        return Color(glow(31 - static_cast<int>(v * 32), static_cast<int>(u * 32)));
    };
    CHECK(WorstGap(glow, mirrored) <= 2); // a quarter turn

    // The sizes are odd, so the middle pixel looks at the centre of the white square, which added
    // glow cannot make brighter. The radii include a negative one, a huge one and one that is not
    // a number.
    for (Vector2Int size : {Vector2Int{1, 1}, {3, 1}, {1, 5}, {7, 3}})
        for (float radius : {-100.0f, 2.5f, 1e30f, std::nanf("")}) {
            theScreen.width = size.x;
            theScreen.height = size.y;
            bloom.radius(radius);
            bloom.highQuality(!bloom.highQuality());
            CHECK(Photograph()(size.x / 2, size.y / 2) == Color32(Color::White));
        }
    CHECK(TemporaryTextures::LentCount() == 0);
}

TEST_CASE("image effects: the fade draws without a pipeline, and with one they stay off") {
    SceneObject& camera = LookFlat(2, 1).Owner();
    auto& fade = camera.Add<ScreenFade>();
    const AnimationCurve full = AnimationCurve::Linear(0, 1, 0.1f, 1);
    fade.BeginFade({1, 1, 1, 0}, &full);
    CHECK(Gap(Photograph()(0, 0), Color::Gray) <= 2);
    Run(5);
    CHECK(Photograph()(0, 0) == Color32(Color::Black));

    PassGame::NewPipeline();
    auto& late = camera.Add<Vignette>();
    late.intensity = 1;
    CHECK(!late.IsEnabled());
    late.SetEnabled(true);
    CHECK(!late.IsEnabledAndSupported());
}
