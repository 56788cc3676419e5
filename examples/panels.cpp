// Panels and tweens: a shop slides in, a dialog bounces over it, the camera flies, and a show interrupts a hide.
#include "Common.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "FrameSheet.h"
#include "partial/ScreensFramework.h"
#include "render/camera/CameraKit.h"
#include "Sketch.h"
#include "SmallGame.h"
#include "ui/animation/UIAnimatorFactory.h"
#include "ui/UIKits.h"

#include <cstdio>

using namespace morvane;

// The panel types of examples/panels/Assets/Datas/Config/UIConfig.asset, and an animation of UI/Animations.asset.
constexpr int Shop = 1, Dialog = 2, CameraFlight = 3;

// A camera that looks at three stalls.
static Camera& BuildMarket() {
    Mesh& tent = Mesh::Make(
        "tent", {{-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1}, {0, 2.4f, 0}}, {0, 4, 1, 1, 4, 2, 2, 4, 3, 3, 4, 0});
    const Color colors[] = {{0.9f, 0.3f, 0.25f}, {0.95f, 0.8f, 0.3f}, {0.3f, 0.75f, 0.45f}};
    for (int i = 0; i < 3; ++i) {
        Material& cloth = Material::Make("cloth");
        cloth.Set("_Color", colors[i]);

        SceneObject& stall = Scenes::Active().Add("stall");
        stall.GetTransform().SetPosition({static_cast<float>(i - 1) * 2.6f, 0, static_cast<float>(i % 2) * 2});
        stall.Add<MeshFilter>().sharedMesh = &tent;
        stall.Add<MeshRenderer>().SetSharedMaterials({&cloth});
    }
    AddSun({40, -35, 0});

    Camera& camera = Scenes::Active().Add("camera").Add<Camera>();
    camera.GetTransform().SetPosition({0, 3, -10});
    camera.GetTransform().LookAt({0, 1, 0});
    camera.fieldOfView = 50;
    return camera;
}

// Steps the game, and collects captioned frames in rows of four.
class Strip {
public:
    explicit Strip(SmallGame& game) : game(game) {}

    void After(int frames, const std::string& caption) {
        game.Run(frames);
        Tell(caption);

        Image frame = PaintFrame();
        CanvasPainter().Paint(frame);
        sheet.Add(frame, caption);
    }
    void Save(const std::string& file) const { sheet.Save(file); }

    static constexpr int Width = 320, Height = 180;

private:
    SmallGame& game;
    FrameSheet sheet{4, 3, Width, Height};
};

static void DrawEasings(const std::string& file) {
    constexpr const char* Names[] = {
        "linear", "sine", "quint", "quart", "quad", "expo", "elastic", "cubic", "circ", "bounce", "back"};
    constexpr Color32 Colors[] = {Sketch::Red, Sketch::Blue, Sketch::Green};
    constexpr int Steps = 160;
    constexpr Vector2 Size{160, 100};

    Sketch sheet(800, 600);
    for (int family = 0; family < std::ssize(Names); ++family) {
        const Vector2 origin{static_cast<float>(20 + family % 4 * 200), static_cast<float>(440 - family / 4 * 190)};
        sheet.Box(origin, origin + Size, {232, 228, 220, 255});

        for (int form = 0; form < 3; ++form) {
            auto point = [&](float t) {
                return origin +
                    Vector2{t, VeskTweenUtil::runEquation(EEaseType{family}, EQuationType{form}, t, 0, Size.y, Steps)};
            };
            for (float t = 0; t < Steps; ++t) sheet.Line(point(t), point(t + 1), Colors[form], 1.5f);
        }
        sheet.Text(origin + Vector2{4, Size.y + 8}, Names[family]);
    }
    sheet.Legend({610, 100}, {{"in", Colors[0]}, {"out", Colors[1]}, {"in-out", Colors[2]}});
    sheet.Save(file);
}

int main() {
    // The sample game's Screens module is the UI framework. It reads the panel table and drives the tween clocks.
    const std::string folder = ".run/panels";
    SmallGame game(folder, MergeContent(folder, {"game/content", "examples/panels"}), ScreensFramework::type);
    Screens& screens = game.Framework<ScreensFramework>().screens();
    screens.StartUp();

    theScreen = {Strip::Width, Strip::Height};
    theFrameLog.isOn = true;
    Camera& camera = BuildMarket();
    CameraKit::getMainCamera = [&camera] { return &camera; };

    // Load both panels ahead, so that their effects begin in the frame that asks for them.
    Panel& shop = *screens.CreateUI(Shop);
    Panel& dialog = *screens.CreateUI(Dialog);
    while (shop.IsLoading() || dialog.IsLoading()) game.Run(1);
    auto alphaOf = [](Panel& panel) {
        return std::to_string(std::lround(panel.View()->Owner().Get<AlphaGroup>()->ShownAlpha() * 100)) + " % opaque";
    };

    // The shop's effects are groups of its TweenerGroup.
    Strip strip(game);
    UIKits::ShowUI(Shop);
    strip.After(2, "the shop slides in");
    strip.After(7, "overshoots");
    strip.After(8, "and rests");

    // The dialog's effects are UI animations.
    UIKits::ShowUI(Dialog);
    strip.After(4, "a dialog grows over it");
    strip.After(6, "bounces");
    strip.After(10, "and rests");
    UIKits::HideUI(Dialog);
    game.Run(5);
    strip.After(0, "the dialog fades: " + alphaOf(dialog));

    // A UI animation can also move the game's camera through key frames.
    UIAnimatorFactory::getInstance().CreatePlayAble(CameraFlight, &camera)->Start(true);
    strip.After(15, "the camera flies along its track");
    strip.After(17, "and arrives, zoomed in");

    // A show stops the hide that is still playing.
    UIKits::HideUI(Shop);
    game.Run(10);
    strip.After(0, "the shop fades: " + alphaOf(shop));
    UIKits::ShowUI(Shop);
    strip.After(2, "a show interrupts the hide");
    game.Run(30);
    strip.After(0, "the shop stays: " + alphaOf(shop));

    strip.Save(folder + "/strip.png");
    DrawEasings(folder + "/easings.png");
    std::printf("drawn: %s/strip.png, %s/easings.png\n", folder.c_str(), folder.c_str());
}
