// Cut scenes: the sample's level is played up to its last wave, where the boss makes his entrance. He lands in slow
// motion and the ground shakes; then the view narrows, and the camera returns to the team. The cut scene is content
// (game/content/Assets/Battle/Entrance), started by BossEntrance.cpp of the sample; this program only watches.
#include "battle/stage/Stage.h"
#include "Common.h"
#include "engine/scene/Scene.h"
#include "FrameSheet.h"
#include "render/timeline/TimelineController.h"
#include "scene/GameCamera.h"
#include "services/ServiceGame.h"
#include "SmallGame.h"

#include <cstdio>

using namespace morvane;

static constexpr int Width = 480, Height = 270, FrameRate = 30, MaxFrames = 90 * FrameRate;

// Prints a row for each clip, with a character for each tenth of a second.
static void PrintTracks(Director& director) {
    auto column = [](double seconds) { return static_cast<size_t>(seconds * 10 + 0.5); };
    std::printf("%-25s0 s       1 s       2 s       3 s\n", "");

    for (const auto& track : director.Tracks()) {
        for (const auto& clip : track->Clips()) {
            const std::string bar =
                std::string(column(clip->start), ' ').append(column(clip->End()) - column(clip->start), '=');
            std::printf("%-8s %-15s %s\n", track->name.c_str(), clip->name.c_str(), bar.c_str());
        }
        for (const auto& marker : track->Markers())
            std::printf(
                "%-8s %-15s %s^\n", track->name.c_str(), "a marker", std::string(column(marker->time), ' ').c_str());
    }
}

int main() {
    LogOnlyProblems();
    SmallGame game(".run/cutscene", "game/content", ServiceGame::type);
    auto& framework = game.Framework<ServiceGame>();
    Campaign& campaign = *framework.RegisterModule<Campaign>();
    GameCamera* camera = GameCamera::Spawn(*BuiltIn<SceneObject>("CameraSystem"));
    if (!campaign.Load() || !camera) return 1;

    // A cut scene publishes its camera while it has taken over.
    framework.StartCoroutine(ShowBattle(&campaign, campaign.plan.levels[0].replay));
    for (int frame = 0; !CatchMainCameraUtil::MainCamera && frame < MaxFrames; ++frame) game.Run(1);
    const Ref<Camera> sceneCamera = CatchMainCameraUtil::MainCamera;
    if (!sceneCamera) return 1;

    const TimelineController& scene = *Scenes::FindAll<TimelineController>().front();
    Director& director = *scene.playableDirector;
    PrintTracks(director);

    FrameSheet storyboard(3, 3, Width, Height);
    int frame = 0;
    auto step = [&] {
        game.Run(1);
        ++frame;
    };
    auto show = [&](const char* caption) {
        storyboard.Add(camera->CaptureScreenTexture(Width, Height, TextureFormat::RGB24)->GetImage(), caption);
        const float fov = director.IsPlaying() ? sceneCamera->fieldOfView : camera->GetFov();
        std::printf(
            "%4.1f s  speed %.2f  view %2.0f degrees  %s\n", 1.0 * frame / FrameRate, theClock.timeScale, fov, caption);
    };

    const std::pair<double, const char*> shots[] = {{0.2, "The battle stands still, and the boss falls"},
        {0.65, "Slow motion"}, {0.9, "He lands"}, {1.15, "The ground shakes"}, {1.7, "The view begins to narrow"},
        {2.5, "He roars"}};
    std::puts("");
    for (const auto& [time, caption] : shots) {
        while (director.IsPlaying() && director.Time() < time) step();
        show(caption);
    }

    while (director.IsPlaying()) step();
    show("The game camera takes over, from the same pose");
    for (const char* caption : {"It returns to the team, and the battle goes on", "The game's view again"}) {
        for (int i = 0; i < FrameRate / 2; ++i) step();
        show(caption);
    }

    storyboard.Save(".run/cutscene/storyboard.png");
    std::puts("\n.run/cutscene/storyboard.png");
}
