#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/Stage.h"
#include "partial/ScreensFramework.h"
#include "SmallGame.h"
#include "ui/input/MorvaneUIInputMode.h"
#include "ui/UISystem.h"

// A Stage with the sample's UI modules and the game's input module. The designed resolution is the screen's.
struct InputStage {
    morvane::SmallGame game;
    Stage stage{400, 300};
    ::Player player;

    explicit InputStage(const engine::TypeInfo& framework = morvane::ScreensFramework::type) : game(framework) {
        engine::SceneObject& events = player.events.Owner();
        engine::DestroyNow(events.Get<engine::InputModule>());
        events.Add<morvane::MorvaneUIInputMode>();

        auto& scaler = stage.root.Add<engine::CanvasScaler>();
        scaler.referenceResolution = {400, 300};
        auto& system = stage.root.Add<morvane::UISystem>();
        system.rootCanvas = &stage.canvas;
        system.contentScaler = &scaler;
        system.Root = &stage.canvas.GetRect();
        ui().screens->Use(&system);
    }
    ~InputStage() { // The input outlives the test.
        engine::theInput.SetMouseButton(0, false);
        Stage::Step();
    }

    const morvane::GameUI& ui() const { return game.Framework<morvane::ScreensFramework>().ui; }

    // An image with a T beside it.
    template<class T> T& Add(const engine::Rect& place, engine::SceneObject* parent = nullptr) {
        return stage.Add<engine::UIImage>(place, parent).Owner().template Add<T>();
    }
    static void Wait(int frames) {
        while (frames-- > 0) Stage::Step();
    }
};
