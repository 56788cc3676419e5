/*
 * Plays the game through the touch input alone, as coroutines built from three parts: Press, Slide
 * and Release. Tap and Drag chain these parts, and the longer routines chain taps and slides while
 * they watch the battle or the tutor. Time is measured on the unscaled clock in Slide, so a slowed
 * game doesn't stretch that gesture. Objects are held by Ref and tested again after waits, because
 * a panel or battle can end in between.
 */
#include "ui/Player.h"

#include "battle/CombatGame.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/ui/core/Canvas.h"
#include "framework/module/ModuleManager.h"
#include "ui/battle/BattlePanel.h"
#include "ui/tutorial/Tutor.h"

namespace morvane {

// The player's waits are no whole number of frames. Otherwise rounding would decide in which frame they end.

Vector2 Player::CenterOf(const UIRect* widget) {
    if (!widget || !widget->GetCanvas()) return theScreen.Size() / 2;

    // The middle of the rectangle is used, since the transform's origin may lie elsewhere in the
    // widget.
    const Vector2 center = widget->LocalRect().Center();
    return WorldToScreen(widget->TransformPoint({center.x, center.y, 0}), widget->GetCanvas()->EventCamera());
}

Routine Player::Press(Vector2 position, Finger finger) {
    theInput.PressTouch(finger, position);
    co_await NextFrame();
}

Routine Player::Slide(Vector2 from, Vector2 to, double seconds) {
    const double start = theClock.unscaledTime;
    for (float done = 0; done < 1;) {
        // Half a second into a slide of two seconds, done is 0.25. A duration of zero or less
        // jumps to the end in one move.
        done = seconds > 0 ? Clamp01(static_cast<float>((theClock.unscaledTime - start) / seconds)) : 1;
        theInput.MoveTouch(FirstThumb, from + (to - from) * done);
        co_await NextFrame();
    }
}

Routine Player::Release(Finger finger) {
    theInput.ReleaseTouch(finger);
    co_await NextFrame();
}

Routine Player::Tap(Vector2 position, Finger finger) {
    constexpr double HoldTime = 0.09;

    co_await Press(position, finger);
    co_await RealSeconds(HoldTime);
    co_await Release(finger);
}

Routine Player::Drag(Vector2 from, Vector2 to, double seconds) {
    co_await Press(from);
    co_await Slide(from, to, seconds);
    co_await Release();
}

static Ref<BattleWorld> CurrentBattle() { return &ModuleManager::GetMainFramework<CombatGame>()->Battle(); }

Routine Player::UseSkills(Ref<BattlePanel> hud) {
    constexpr double ReactionTime = 0.28;

    const Ref<BattleWorld> battle = CurrentBattle();
    // Looks at one slot per round and waits in each round, ready or not, so the loop can't spin
    // within a frame.
    for (int slot = 0; hud && battle && battle->IsStarting(); slot = (slot + 1) % BattlePanel::TeamSize) {
        if (battle->IsStartingAndActive() && hud->IsSkillReady(slot)) {
            const Vector2 button = CenterOf(hud->SkillButton(slot));
            co_await Tap(button, SecondThumb);
        }
        co_await RealSeconds(ReactionTime);
    }
}

Routine Player::Steer() {
    constexpr double SwayTime = 3.1;

    const Ref<BattleWorld> battle = CurrentBattle();
    // On a screen of 1000 by 2000 pixels the thumb starts at (140, 440) and its far point is (140,
    // 840).
    const Vector2 start = Scale(theScreen.Size(), {0.14f, 0.22f}), far = start + Vector2{0, theScreen.Size().y * 0.2f};

    // One press spans both slides and the wait after them, so the joystick sees a single unbroken
    // drag.
    co_await Press(start);
    co_await Slide(start, far, SwayTime);
    co_await Slide(far, start, SwayTime);
    while (battle && battle->IsStarting()) co_await NextFrame();
    co_await Release();
}

Routine Player::FollowGuides(Ref<Tutor> tutor) {
    constexpr double ReadingTime = 0.9;
    constexpr int Patience = 30;

    for (int taps = 0; tutor && tutor->IsBusy(); ++taps) {
        // Thirty taps take at least 30 * (0.9 + 0.09) = 29.7 seconds before the player gives up.
        if (taps == Patience) {
            Logger::Error("the player is stuck in a guide");
            co_return;
        }

        co_await RealSeconds(ReadingTime);
        // The target is read after the wait, as the guide may have moved on or ended meanwhile.
        const Vector2 shown = CenterOf(tutor ? tutor->Target() : nullptr);
        co_await Tap(shown);
    }
}

}
