/*
 * Checks that input events are queued and take effect only at BeginFrame, so that the state stays
 * constant during a frame. Touches go through their phases one frame at a time, and the first
 * finger also acts as the mouse. The tests send events, start a frame and then read the state.
 */
#include "engine/input/Input.h"

#include <doctest/doctest.h>

using namespace engine;

// Starts a frame and returns its touches as a string: finger, phase, position and delta.
static std::string NextFrame(Input& input) {
    input.BeginFrame();
    std::string text;
    for (const Touch& touch : input.Touches()) {
        auto add = [&](float value) { text += ' ' + std::to_string(int(value)); };
        // The letters follow the order of the phase enum: begun, moved, stationary, ended and
        // canceled.
        text += (text.empty() ? "" : ", ") + std::to_string(touch.fingerId) + "BMSEC"[int(touch.phase)];
        add(touch.position.x);
        add(touch.position.y);
        add(touch.deltaPosition.x);
        add(touch.deltaPosition.y);
    }
    return text;
}

TEST_CASE("input: a touch advances by one phase per frame") {
    Input input;
    input.PressTouch(7, {10, 20});
    CHECK(NextFrame(input) == "7B 10 20 0 0");
    input.MoveTouch(7, {12, 20});
    // Moves between two frames merge into one. The delta runs from the position of the last frame,
    // so 10 20 to 15 19 gives 5 -1.
    input.MoveTouch(7, {15, 19});
    input.PressTouch(2, {0, 0});
    CHECK(NextFrame(input) == "7M 15 19 5 -1, 2B 0 0 0 0");
    CHECK(NextFrame(input) == "7S 15 19 0 0, 2S 0 0 0 0");
    input.ReleaseTouch(7);
    // The second argument marks the touch as canceled, which shows as C instead of E.
    input.ReleaseTouch(2, true);
    CHECK(NextFrame(input) == "7E 15 19 0 0, 2C 0 0 0 0");
    CHECK(NextFrame(input) == "");

    // Two taps between two frames: none is lost.
    input.PressTouch(1, {1, 1});
    // Press and release of one tap are spread over two frames, and the second tap with the same
    // finger id waits until the first has ended.
    input.ReleaseTouch(1);
    input.PressTouch(1, {2, 2});
    input.ReleaseTouch(1);
    CHECK(NextFrame(input) == "1B 1 1 0 0");
    CHECK(NextFrame(input) == "1E 1 1 0 0");
    CHECK(NextFrame(input) == "1B 2 2 0 0");
    CHECK(NextFrame(input) == "1E 2 2 0 0");
    CHECK(NextFrame(input) == "");
}

TEST_CASE("input: the first finger drives the mouse") {
    Input input;
    input.PressTouch(4, {10, 20});
    input.PressTouch(5, {50, 50});
    input.BeginFrame();
    CHECK(input.MousePosition() == Vector2{10, 20});
    CHECK(input.IsMouseButtonDown(0));
    // The touch shows up in the combined mouse state but leaves the real mouse untouched.
    CHECK(!input.RealMouse().IsDown(0));
    input.ReleaseTouch(4);
    input.BeginFrame();
    CHECK(input.IsMouseButtonUp(0));
    CHECK(!input.IsMouseButtonHeld(0));
    // Finger 5 was not the first, so it does not take over the mouse once finger 4 is lifted. The
    // position stays where finger 4 left it.
    input.MoveTouch(5, {60, 50});
    input.BeginFrame();
    CHECK(input.MousePosition() == Vector2{10, 20});
    CHECK(!input.IsMouseButtonHeld(0));
}

TEST_CASE("input: mouse and key state changes only between frames") {
    Input input;
    input.MoveMouse({3, 4});
    input.SetMouseButton(1, true);
    input.SetMouseButton(1, false); // a click between two frames
    input.SetKey(KeyCode('a'), true);
    input.TypeText("a");
    input.TurnWheel(1);
    input.TurnWheel(0.5f);
    CHECK(!input.IsKeyDown(KeyCode('a')));

    input.BeginFrame();
    // Down and up are both reported for this frame, so a fast click is not lost, while held
    // reflects the final state.
    CHECK(input.IsMouseButtonDown(1));
    CHECK(input.IsMouseButtonUp(1));
    CHECK(!input.IsMouseButtonHeld(1));
    CHECK(input.IsKeyDown(KeyCode('a')));
    CHECK(input.IsButtonDown("Horizontal"));
    // The key a is the negative side of the axis.
    CHECK(input.Axis("Horizontal") == -1);
    CHECK(input.Axis("Mouse X") == 3);
    CHECK(input.Axis("Mouse Y") == 4);
    // Wheel turns within a frame add up: 1 + 0.5.
    CHECK(input.Axis("Mouse ScrollWheel") == 1.5f);
    CHECK(input.TypedText() == "a");

    input.SetKey(KeyCode('a'), true); // key repeat
    input.BeginFrame();
    // A repeated press of a key that is already held must not count as a new one.
    CHECK(!input.IsKeyDown(KeyCode('a')));
    CHECK(input.IsKeyHeld(KeyCode('a')));
    CHECK(input.Axis("Mouse X") == 0);
    CHECK(input.Axis("Mouse ScrollWheel") == 0);
    CHECK(input.TypedText() == "");
    CHECK(!input.IsKeyHeld(KeyCode(-5))); // out of range
}
