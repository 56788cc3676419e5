#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"
#include "engine/scene/Routine.h"

namespace engine {
class UIRect;
}

namespace morvane {

class BattlePanel;
class Tutor;

// A scripted player, which touches the screen like a real one:   co_await Player::Tap(position);
// Positions are in pixels from the lower left corner of the screen, with y up.
class Player {
public:
    Player() = delete;

    enum Finger : int { FirstThumb, SecondThumb };

    static Vector2 CenterOf(const UIRect* widget); // For a null widget, the centre of the screen.

    static Routine Tap(Vector2 position, Finger finger = FirstThumb);
    static Routine Drag(Vector2 from, Vector2 to, double seconds); // Lifts the finger while it is still moving.

    static Routine FollowGuides(Ref<Tutor> tutor); // Taps each widget that a guide points at, until the guides end.
    // These two last until the battle is over. Run them side by side: each has its own thumb.
    static Routine UseSkills(Ref<BattlePanel> hud); // Taps each skill that is ready.
    static Routine Steer();                         // Leads the team to the far lane and back, and then straight on.

    // The parts of a gesture. Each lasts at least one frame.
    static Routine Press(Vector2 position, Finger finger = FirstThumb);
    static Routine Slide(Vector2 from, Vector2 to, double seconds);
    static Routine Release(Finger finger = FirstThumb);
};

}
