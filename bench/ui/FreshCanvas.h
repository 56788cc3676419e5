#pragma once

#include "engine/scene/Scene.h"
#include "engine/ui/core/Canvas.h"

// Returns a canvas that is alone in a new scene.
inline engine::SceneObject& FreshCanvas() {
    engine::Scenes::Define("empty", "[]");
    (void)engine::Scenes::Load("empty");
    engine::SceneObject& canvas = engine::Scenes::Active().Add("canvas");
    canvas.Add<engine::Canvas>();
    return canvas;
}
