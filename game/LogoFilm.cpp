/*
 * Loads the logo scene, then builds its film frame by frame: it sets the title and the line, steps
 * the engine by one film frame, paints the canvas into a reused picture and adds that to the
 * writer. The result is the writer's bytes.
 */
#include "LogoFilm.h"

#include "engine/base/Paths.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/UIRect.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "engine/ui/text/UIText.h"
#include "FilmWriter.h"

using namespace morvane;

std::string LogoFilm() {
    constexpr int Width = 640, Height = 360, FrameRate = 15, Frames = 36;
    constexpr std::string_view Name = "MORVANE";
    theScreen.width = Width;
    theScreen.height = Height;
    std::string scene;
    ReadFile("game/logo.json", scene);
    Scenes::Define("logo", scene);
    Scenes::Load("logo");
    auto* title = Scenes::Active().Find("logo/title")->Get<UIText>();
    UIRect& line = UIRect::Of(*Scenes::Active().Find("logo/line"));
    const Vector2 lineSize = line.Size();

    FilmWriter film(Width, Height, FrameRate);
    Image picture(Width, Height);
    for (int frame = 0; frame < Frames; ++frame) {
        // Reaches 1 at frame 18 of 36, so the finished logo stands for the second half. Frame 9
        // gives 0.5, and its 3.5 letters are cut to 3: MOR.
        const float part = Clamp01(frame / (Frames * 0.5f));
        title->SetText(std::string(Name.substr(0, static_cast<size_t>(part * static_cast<float>(Name.size())))));
        line.SetSizeDelta({lineSize.x * part, lineSize.y});
        Engine::Step(1.0 / FrameRate);
        CanvasPainter().Paint(picture);
        film.Add(picture);
    }
    Engine::ShutDown();
    return film.Bytes();
}
