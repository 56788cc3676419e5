#pragma once

#include "engine/math/Shapes.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIRect.h"

// An interface to try things on: an overlay canvas where a unit is a pixel, its origin in the middle of the screen.
struct Stage {
    engine::SceneObject& root;
    engine::Canvas& canvas;

    explicit Stage(int width = 400, int height = 300)
        : root((engine::theScreen = {width, height}, engine::Scenes::Active().Add("canvas"))),
          canvas(root.Add<engine::Canvas>()) {}

    template<class T> T& Add(const engine::Rect& place, engine::SceneObject* parent = nullptr) {
        engine::SceneObject& object = (parent ? *parent : root).AddChild(T::type.name, false);
        engine::UIRect& rect = engine::UIRect::Of(object);
        rect.SetAnchoredPosition(place.Center());
        rect.SetSizeDelta(place.Size());
        T& component = object.Add<T>();
        object.SetActive(true);
        return component;
    }
    static void Step() { engine::Engine::Step(0.02); }
};
