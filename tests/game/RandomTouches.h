/*
 * Drives theInput with two simulated fingers for tests that play the game without a script. Step
 * starts, moves and releases them; a press picks its place, speed and duration once, and the
 * following frames just count down. All choices come from one seeded generator, so they repeat as
 * long as the game offers the same widgets.
 */
#pragma once

#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/scene/Random.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/UIRect.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/Player.h"

namespace morvane {

// Two fingers that tap, drag, hold and get cancelled at random. Half of their presses aim at a widget, be it covered.
class RandomTouches {
public:
    explicit RandomTouches(uint64_t seed) : random(seed) {}

    // Call once before each frame.
    void Step() {
        for (int id = 0; id < std::ssize(fingers); ++id) {
            Finger& finger = fingers[id];
            // An idle finger 0 presses with a chance of one in 3 per frame, finger 1 with one in
            // 20, so a second finger is the exception.
            if (finger.framesLeft == 0 && OneIn(id == 0 ? 3 : 20)) Press(id);
            if (finger.framesLeft == 0) continue;

            finger.position += finger.velocity;
            theInput.MoveTouch(id, finger.position);
            // One in ten releases is a cancel. A press that lasts one frame is released within the
            // same step.
            if (--finger.framesLeft == 0) theInput.ReleaseTouch(id, OneIn(10));
        }
    }

private:
    struct Finger {
        Vector2 position, velocity;
        int framesLeft = 0;
    };

    bool OneIn(int count) { return random.Range(0, count) == 0; }

    void Press(int id) {
        constexpr int TapFrames = 4, DragFrames = 20, HoldFrames = 45;
        constexpr float DragSpeed = 40; // pixels per frame

        Finger& finger = fingers[id];
        const bool isDrag = OneIn(4);
        finger.position = ChoosePlace();
        finger.velocity =
            isDrag ? Vector2(random.Range(-1.0f, 1.0f), random.Range(-1.0f, 1.0f)) * DragSpeed : Vector2();
        // The upper bound is excluded, so a drag lasts 1 to 20 frames, a tap 1 to 4, and one in
        // eight of the presses that stay in place up to 45.
        finger.framesLeft = 1 + random.Range(0, isDrag ? DragFrames : OneIn(8) ? HoldFrames : TapFrames);
        theInput.PressTouch(id, finger.position);
    }

    Vector2 ChoosePlace() {
        std::vector<const UIRect*> widgets;
        if (OneIn(2))
            Scenes::Each<EventTriggerListener>([&](const EventTriggerListener& listener) {
                if (listener.Owner().IsActiveInHierarchy()) widgets.push_back(listener.Owner().Get<UIRect>());
            });

        // Also the way out when a widget was wanted but none is active, as the choice below needs
        // at least one.
        if (widgets.empty()) return {random.Value() * theScreen.Size().x, random.Value() * theScreen.Size().y};
        return Player::CenterOf(widgets[random.Range(0, static_cast<int>(widgets.size()))]);
    }

    engine::Random random;
    // The index is also the number of the touch.
    Finger fingers[2];
};

}
