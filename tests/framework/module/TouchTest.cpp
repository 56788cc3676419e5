/*
 * Checks how ATouchInput turns the state of theInput into begin, move, wheel and end
 * notifications. A test changes the input, and Screen.Frame then runs one frame and returns what
 * the registered Finger traced, so each expected string lists the notifications of that frame in
 * order.
 */
#include "engine/input/Input.h"
#include "framework/module/ATouchInput.h"
#include "Game.h"

#include <doctest/doctest.h>

namespace {

class Touches : public ATouchInput, public IUpdate {
    TYPE(Touches, ATouchInput)
public:
    void OnAwake() override {}
    void OnDestroy() override {}
    void Update(float fFrame) override { ATouchInput::Update(fFrame); }
};
REGISTER(Touches)

// Traces the notifications: "+1" finger 1 came down, "1>20" it moved to x = 20, "-1" it lifted.
class Finger : public Object, public ITouchInput {
    TYPE(Finger, Object)
public:
    static std::string Name(const TouchData& touch) { return std::to_string(touch.touchID); }
    void OnTouchBegin(TouchData touch) override { Trace("+" + Name(touch)); }
    void OnTouchMove(TouchData touch) override {
        Trace(Name(touch) + ">" + std::to_string(static_cast<int>(touch.position.x)));
    }
    void OnTouchWheel(float wheel, Vector2) override { Trace("wheel" + std::to_string(static_cast<int>(wheel))); }
    void OnTouchEnd(TouchData touch) override { Trace("-" + Name(touch)); }
};
REGISTER(Finger)

struct Screen {
    // Declared before the touches, which are a module of this game.
    std::unique_ptr<Game> game = Make<Game>();
    std::unique_ptr<Finger> finger = Make<Finger>();
    Touches& touches = *game->RegisterModule<Touches>();
    Screen() { game->RegisterFunction(finger.get()); }
    std::string Frame() {
        theInput.BeginFrame();
        // Drops what was traced before, such as calls of the game itself, so that the result holds
        // just what this update causes.
        TakeTrace();
        touches.Update(0);
        return TakeTrace();
    }
};

}

TEST_CASE("touches: each finger has its own begin and end") {
    Screen screen;
    theInput.PressTouch(4, {10, 0});
    theInput.PressTouch(7, {20, 0});
    CHECK(screen.Frame() == "+4 +7 ");
    CHECK(screen.Frame() == ""); // no finger moved
    theInput.ReleaseTouch(4);
    theInput.MoveTouch(7, {30, 0});
    // The end comes before the move, and a finger is known by its number rather than by its place
    // in the list.
    CHECK(screen.Frame() == "-4 7>30 ");
    theInput.PressTouch(9, {0, 0}); // finger 7 is now first in the list
    theInput.MoveTouch(7, {40, 0});
    CHECK(screen.Frame() == "7>40 +9 ");
    theInput.ReleaseTouch(7);
    // A cancelled touch must end like a lifted one.
    theInput.ReleaseTouch(9, true);
    CHECK(screen.Frame() == "-7 -9 ");
    CHECK(screen.Frame() == "");

    for (int finger = 0; finger < 7; ++finger) theInput.PressTouch(finger, {});
    CHECK(screen.Frame() == "+0 +1 +2 +3 +4 "); // at most five fingers are tracked
}

TEST_CASE("touches: nothing is read while the input is grabbed") {
    Screen screen;
    theInput.PressTouch(1, {10, 0});
    theInput.PressTouch(2, {10, 0});
    CHECK(screen.Frame() == "+1 +2 ");
    // While grabbed, nothing is reported, though one finger lifts and another comes down. The end
    // of finger 1 is made up for after the release, and finger 2 goes on silently because it has
    // not moved.
    screen.touches.GrabTouchCnt();
    theInput.ReleaseTouch(1);
    theInput.PressTouch(3, {10, 0});
    CHECK(screen.Frame() == "");
    theInput.MoveTouch(3, {20, 0});
    screen.touches.ReleaseTouchCnt();
    CHECK(screen.Frame() == "-1 "); // finger 3 came down during the grab and begins only when it stops
    CHECK(screen.Frame() == "+3 ");
}

TEST_CASE("touches: the mouse is read when there are no touches") {
    Screen screen;
    int downs = 0;
    // Adds up the touch numbers, which for the mouse are the button numbers: 0 and 2 give 2.
    screen.touches.OnMouseDown.Add(screen.finger.get(), [&downs](const TouchData& touch) { downs += touch.touchID; });
    theInput.MoveMouse({50, 0});
    // Settles the position of the mouse before a button goes down.
    screen.Frame();
    theInput.SetMouseButton(0, true);
    theInput.SetMouseButton(2, true);
    theInput.TurnWheel(3);
    CHECK(screen.Frame() == "+0 +2 wheel3 ");
    CHECK(downs == 2);
    theInput.MoveMouse({60, 0});
    CHECK(screen.Frame() == "0>60 2>60 ");
    theInput.SetMouseButton(0, false);
    // Button 2 is still held but has not moved, so it reports nothing.
    CHECK(screen.Frame() == "-0 ");
}
