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
// Positions are in pixels from the lower left corner of the screen, with y up. It uses one finger, since only the first
// reaches widgets.
class Player {
public:
    Player() = delete;

    static Vector2 CenterOf(const UIRect* widget); // For a null widget, the centre of the screen.

    static Routine Tap(Vector2 position);
    static Routine Drag(Vector2 from, Vector2 to, double seconds); // Lifts the finger while it is still moving.

    static Routine FollowGuides(Ref<Tutor> tutor);  // Taps each widget that a guide points at, until the guides end.
    static Routine UseSkills(Ref<BattlePanel> hud); // Taps each skill that is ready, until the battle is over.

    // The parts of a gesture. Each lasts at least one frame.
    static Routine Press(Vector2 position);
    static Routine Slide(Vector2 from, Vector2 to, double seconds);
    static Routine Release();
};

}
