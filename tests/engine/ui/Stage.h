/*
 * Builds a throwaway UI scene and drives it frame by frame. A Stage must come before a Player is
 * used, since it sets the global screen size with which the player shifts its coordinates. Each
 * player action changes the global input state and then steps the engine, so the scene has reacted
 * by the time the call returns. Both remove their scene objects when they go out of scope.
 */
#pragma once

#include "engine/input/Input.h"
#include "engine/math/Shapes.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/core/UIRect.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/InputModule.h"

// Tests append a word for each call that they observe.
inline std::string trace;
// Empties the trace as it is read, so that each check sees just the calls since the last one.
inline std::string Taken() { return std::exchange(trace, ""); }

// A test UI: an overlay canvas where one unit is one pixel, with its origin at the centre of the screen.
struct Stage {
    engine::SceneObject& root;
    engine::Canvas& canvas;

    // The root is declared before the canvas, which is added to it, and AddRoot sets the screen
    // size before either exists.
    explicit Stage(int width = 400, int height = 300)
        : root(AddRoot(width, height)), canvas(root.Add<engine::Canvas>()) {}
    ~Stage() { engine::DestroyNow(&root); }

    // The rectangle is relative to the parent: {-50, -50, 100, 100} becomes position (0, 0) and
    // size (100, 100).
    template<class T> T& Add(const engine::Rect& place, engine::SceneObject* parent = nullptr) {
        engine::SceneObject& object = (parent ? *parent : root).AddChild(T::type.name, false);
        engine::UIRect& rect = engine::UIRect::Of(object);
        rect.SetAnchoredPosition(place.Center());
        rect.SetSizeDelta(place.Size());
        T& component = object.Add<T>();
        // Activation waits until the rectangle and the component are complete.
        object.SetActive(true);
        return component;
    }
    static void Step() { engine::Engine::Step(0.02); }

private:
    static engine::SceneObject& AddRoot(int width, int height) {
        engine::theScreen = {width, height};
        return engine::Scenes::Active().Add("canvas");
    }
};

// Simulates a player's input. Each action steps at least one frame, and positions are in Stage coordinates.
struct Player {
    engine::EventSystem& events = engine::Scenes::Active().Add("events").Add<engine::EventSystem>();
    Player() { events.Owner().Add<engine::InputModule>(); }
    ~Player() { engine::DestroyNow(&events.Owner()); }

    // The input's origin is a corner of the screen: on a 400 by 300 stage, (0, 0) becomes (200,
    // 150).
    void MoveTo(const engine::Vector2& place) {
        engine::theInput.MoveMouse(place + engine::theScreen.Size() / 2);
        Stage::Step();
    }
    void Press(int button = 0) { Hold(button, true); }
    void Release(int button = 0) { Hold(button, false); }
    void Click(const engine::Vector2& place) {
        MoveTo(place);
        Press();
        Release();
    }
    // The pointer jumps to the target in a single frame while the button is held.
    void Drag(const engine::Vector2& from, const engine::Vector2& to) {
        MoveTo(from);
        Press();
        MoveTo(to);
        Release();
    }
    void Touch(int finger, const engine::Vector2& place) {
        engine::theInput.PressTouch(finger, place + engine::theScreen.Size() / 2);
        Stage::Step();
    }
    void MoveTouch(int finger, const engine::Vector2& place) {
        engine::theInput.MoveTouch(finger, place + engine::theScreen.Size() / 2);
        Stage::Step();
    }
    void Lift(int finger, bool isCanceled = false) {
        engine::theInput.ReleaseTouch(finger, isCanceled);
        Stage::Step();
    }
    void Wheel(float steps) {
        engine::theInput.TurnWheel(steps);
        Stage::Step();
    }
    void Type(std::string_view text) {
        engine::theInput.TypeText(text);
        Stage::Step();
    }
    // Press and release take a frame each, as a key that went down and up between two steps could
    // go unnoticed.
    void Hit(engine::KeyCode key) {
        engine::theInput.SetKey(key, true);
        Stage::Step();
        engine::theInput.SetKey(key, false);
        Stage::Step();
    }

private:
    void Hold(int button, bool isHeld) {
        engine::theInput.SetMouseButton(button, isHeld);
        Stage::Step();
    }
};
