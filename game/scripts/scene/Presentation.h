#pragma once

#include "render/passes/ScreenFadeLogic.h"
#include "scene/GameTheme.h"

namespace morvane {

// Drives what the system leaves to the game's scripts: the scene's theme and the timed end of HUD views. It also
// changes the theme behind a fade.
class Presentation : public AModule, public IUpdate, public IScreenFadeCallback {
    TYPE(Presentation, AModule)
public:
    GameTheme& Theme() const { return *theme; }

    static void Fade(float seconds); // to black and back, drawn by the UI camera
    // Changes the theme behind a fade. Without a pipeline the theme changes at once.
    void FadeToTheme(uint32_t id, float seconds);

    void Awake() override {}
    void OnDestroy() override;
    void Update(float fFrame) override;
    void OnScreenFadeState(EScreenFadeState state, const UserData& userData) override;

private:
    std::unique_ptr<GameTheme> theme{Create<GameTheme>()};
    uint32_t nextTheme = 0; // 0: none
};

// Add it to a camera's object: it draws the shapes that were queued in GameDelegate::visualizer().
class DebugShapes : public Component, public IPostRender {
    TYPE(DebugShapes, Component)
public:
    void OnPostRender(RenderContext& context, const RenderingData& renderingData) override;
};

}
