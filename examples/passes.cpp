// Render passes and themes: fog rolls in, a menu shows a figure over the frozen, blurred world, the vignette closes,
// and a fade leads to night. There the pipeline is taken away, and the lanterns bloom.
#include "Common.h"
#include "engine/base/Paths.h"
#include "engine/render/Screen.h"
#include "engine/render/TemporaryTextures.h"
#include "engine/scene/Scene.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "FrameSheet.h"
#include "render/lighting/CustomLight.h"
#include "render/passes/Bloom.h"
#include "render/passes/VignettePassFeature.h"
#include "render/scene/RenderHudManager.h"
#include "scene/GameCamera.h"
#include "scene/Presentation.h"
#include "services/ServiceGame.h"
#include "SmallGame.h"
#include "ui/Screens.h"

#include <cstdio>
#include <sstream>

using namespace morvane;

static const std::string folder = ".run/passes";
constexpr int Width = 480, Height = 270;
constexpr uint32_t Day = 1, Mist = 2, Night = 3; // rows of the sample game's Themes.asset
constexpr int Menu = 1;                          // the panel of examples/passes

static SceneObject& Place(const std::string& prefab, const Vector3& position, float turn = 0) {
    SceneObject& object = Load<SceneObject>(prefab + ".prefab").Clone();
    object.GetTransform().SetPosition(position);
    object.GetTransform().SetEulerAngles({0, turn, 0});
    return object;
}

// The prefab's UIGrabPasser asks for one blurred grab. The figure stands far from the world, where a HUD camera
// renders it.
class MenuPanel : public Panel {
    TYPE(MenuPanel, Panel)
protected:
    void OnShown() override {
        constexpr Vector3 Studio{0, 500, 0};
        figure = &Place("Battle/Figures/Archer", Studio, 150);
        RenderHudManager::SetModelUI3DLayer(figure.Get());

        auto* portrait = View()->Owner().Find("portrait")->Get<UIRawImage>();
        RenderHudManager::getInstance().CreateRenderHud(this, portrait, Studio + Vector3{0, 1, -4.5f}, 256, 256, 30);
    }
    void OnHidden() override {
        RenderHudManager::getInstance().OnClearCallback(this);
        DestroyLater(figure.Get());
    }

private:
    Ref<SceneObject> figure;
};
REGISTER(MenuPanel)

// ServiceGame brings the post worker, the themes and the quality tiers, each with its pipeline.
class PassesGame : public ServiceGame {
    TYPE(PassesGame, ServiceGame)
public:
    Screens* screens = nullptr;

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override {
        if (!ServiceGame::OnAwake(plusSetting)) return false;

        m_UIFramework = screens = RegisterModule<Screens>();
        screens->Define<MenuPanel>(Menu);
        m_pCameraController = GameCamera::Spawn(*BuiltIn<SceneObject>("CameraSystem"));
        BuiltIn<SceneObject>("LightRig")->Clone();
        return true;
    }
};
REGISTER(PassesGame)

static void BuildVillage() {
    // Lanterns light by vertex, so the ground near them is made of small squares.
    Mesh& ground = Mesh::Make("ground", {}, {});
    for (float z = -4; z < 150; z += z < 40 ? 1 : 10)
        for (float x = -60; x < 60; x += x < -10 || x >= 10 ? 10 : 1) {
            const float depth = z < 40 ? 1 : 10, width = x < -10 || x >= 10 ? 10 : 1;
            const Color color = x >= -2 && x < 2 ? Color{0.72f, 0.66f, 0.58f} : Color{0.36f, 0.52f, 0.28f};
            for (const Vector2& corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 1}, {1, 0}, {0, 0}}) {
                ground.subMeshes[0].indices.push_back(static_cast<uint32_t>(ground.vertices.size()));
                ground.vertices.push_back({x + corner.x * width, 0, z + corner.y * depth});
                ground.colors.push_back(color);
            }
        }
    ground.RecalculateBounds();
    SceneObject& floor = Scenes::Active().Add("ground");
    floor.Add<MeshFilter>().sharedMesh = &ground;
    floor.Add<MeshRenderer>().SetSharedMaterial(&Load<Material>("Colors/White.mat"));

    for (float z = 14; z < 80; z += 12)
        for (float side : {-1.0f, 1.0f}) Place("Village/House", {side * 8, 0, z + side * 2});
    for (int i = 0; i < 4; ++i)
        Place("Village/Lantern", {i % 2 ? 3.0f : -3.0f, 0, 6.0f + 5 * i}).GetInChildren<CustomLight>()->LightIndex = i;

    // The pipeline gives what is on this layer an outline and a shadow.
    RenderHudManager::SetModelForeLayer(&Place("Battle/Figures/Knight", {0.4f, 0, 4}, 200));
}

// Prints the frame's log without its values, and each run of draws as one line.
static void PrintFrame() {
    std::istringstream lines(theFrameLog.Text());
    int draws = 0;
    auto printDraws = [&] {
        if (draws > 0) std::printf("      %d %s\n", draws, draws == 1 ? "mesh" : "meshes");
        draws = 0;
    };
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with("  look")) continue;
        if (line.starts_with("  draw") && !line.starts_with("  draw 'full screen'")) {
            ++draws;
            continue;
        }
        printDraws();
        std::printf("    %s\n", line.substr(0, std::min(line.find(" at ("), line.find(", _"))).c_str());
    }
    printDraws();
}

// Steps the game, and collects captioned frames in rows of three.
class Strip {
public:
    explicit Strip(SmallGame& game) : game(game) {}

    // A frame that grabs the screen is painted too, or the grab would have no pixels.
    void Run(int frames) {
        for (; frames > 0; --frames) {
            game.Run(1);
            if (theFrameLog.FillsLastingTexture()) PaintFrame(Width, Height);
        }
    }

    void After(int frames, const std::string& caption) {
        Run(frames);
        Tell(caption);
        sheet.Add(PaintFrame(Width, Height), caption);
    }
    void Save(const std::string& file) const { sheet.Save(file); }

private:
    SmallGame& game;
    FrameSheet sheet{3, 3, Width, Height};
};

int main() {
    LogOnlyProblems();
    SmallGame game(
        folder, MergeContent(folder, {"game/content", "examples/lighting", "examples/passes"}), PassesGame::type);
    auto& framework = game.Framework<PassesGame>();
    Presentation& presentation = framework.GetPresentation();
    framework.screens->StartUp();

    theScreen = {Width, Height};
    theFrameLog.isOn = true;
    BuildVillage();
    CameraKit::SetCameraSlot({.position = {0, 2.4f, -1.5f}, .eulerAngle = {6, 0, 0}, .fov = 50}, 0);

    // A theme sets sky, sun, ambient light and fog, at once or gradually.
    Strip strip(game);
    presentation.Theme().UseTheme(Day, true, false);
    strip.After(10, "day: sky, outline and plane shadow");
    presentation.Theme().UseTheme(Mist, false, true);
    strip.After(25, "fog rolls in");
    strip.Run(50);
    strip.After(0, "and settles, " + std::to_string(std::lround(theFog.end)) + " units deep");

    // The menu grabs the screen once. The log of that frame shows every camera with its passes.
    framework.screens->ShowUI(Menu);
    do strip.Run(1);
    while (!theFrameLog.FillsLastingTexture());
    std::puts("         the frame that grabs:");
    PrintFrame();
    if (!WriteFile(folder + "/frame.txt", theFrameLog.Text())) return 1;

    presentation.Theme().UseTheme(Day, false, false); // behind the menu, so the frozen picture does not show it
    strip.After(12, "a menu over the frozen, blurred world");
    framework.screens->HideUI(Menu);

    // The vignette's settings are read in every frame.
    VignettePassSettings& vignette = PipelineAsset::Current()->GetFeature<VignettePassFeature>()->settings;
    vignette.rounded = true;
    vignette.smoothness = 0.4f;
    for (int step = 1; step <= 15; ++step) {
        vignette.intensity = 0.03f * step;
        strip.Run(1);
    }
    strip.After(1, "the fog lifted meanwhile; the vignette closes");

    // The theme changes when the fade covers the picture.
    presentation.FadeToTheme(Night, 2);
    strip.After(10, "a fade to black");
    strip.Run(10);
    vignette.intensity = 0;
    strip.After(33, "opens on the night");
    strip.After(15, "night, with the pipeline");

    // Image effects work only without a pipeline. The last camera of the stack has the whole picture.
    CameraKit::SetURPAsset(nullptr);
    auto& bloom = CameraKit::cameraController->GetCamera(ECameraType::Effect)->Owner().Add<Bloom>();
    bloom.thresholdGamma(0.85f);
    bloom.softKnee(0.1f);
    bloom.radius(5.5f);
    bloom.intensity(1.2f);
    strip.After(1, "without the pipeline: the lanterns bloom");

    std::printf("temporary textures still in use: %d\n", TemporaryTextures::LentCount());
    strip.Save(folder + "/strip.png");
    std::printf("written: %s/strip.png, %s/frame.txt\n", folder.c_str(), folder.c_str());
}
