/*
 * Animates the logo scene on a square screen and returns it as the bytes of a video. Each pass of
 * the loop poses the title and the line, steps the engine, then paints and adds the image.
 */
#include "LogoVideo.h"

#include "engine/base/Paths.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/UIRect.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "engine/ui/text/UIText.h"
#include "VideoWriter.h"

using namespace morvane;

std::string LogoVideo() {
    constexpr int Size = 512, FrameRate = 15, Frames = 36; // a square covers wide and narrow screens
    constexpr std::string_view Name = "MORVANE";
    theScreen.width = theScreen.height = Size;

    std::string scene = ReadFileOrThrow("game/logo.json");
    Scenes::Define("logo", scene);
    Scenes::Load("logo");

    auto* title = Scenes::Active().Find("logo/title")->Get<UIText>();
    UIRect& line = UIRect::Of(*Scenes::Active().Find("logo/line"));
    // Read before the loop, because the loop overwrites the size that it scales.
    const Vector2 lineSize = line.Size();

    VideoWriter video(Size, Size, FrameRate);
    Image image(Size, Size);
    for (int frame = 0; frame < Frames; ++frame) {
        const float part = Clamp01(frame / (Frames * 0.5f));
        title->SetText(std::string(Name.substr(0, static_cast<size_t>(part * static_cast<float>(Name.size())))));
        line.SetSizeDelta({lineSize.x * part, lineSize.y});
        // A fixed step ties the scene's time to the video's frame rate, however long the painting
        // takes.
        Engine::Step(1.0 / FrameRate);
        CanvasPainter().Paint(image);
        video.Add(image);
    }

    Engine::ShutDown();
    return video.Bytes();
}
