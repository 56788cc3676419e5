/*
 * Checks how an UnLockListener moves through its lock states, which calls it makes to the manager
 * on the way, and when its reveal tween plays. A small game registers a manager that writes each
 * call down and a screen system that shows a single panel. The tests then compare the written
 * calls and the x position that the tween has given to the listener's object. The fixture starts
 * this game, and a test without it runs with no manager at all.
 */
#include "config/city/unlock/UnLockListener.h"
#include "config/settings/DebugConfig.h"
#include "engine/scene/Scene.h"
#include "SmallGame.h"
#include "ui/FeatureLocks.h"
#include "ui/guide/GuideScript.h"
#include "ui/Screens.h"
#include "ui/tween/TweenAnimation.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {
// Notes the calls of the listeners, each with the state that the listener is in.
class NotingLocks : public FeatureLocks {
    TYPE(NotingLocks, FeatureLocks)
public:
    std::string calls;
    bool allowsReveal = true, destroysOnTip = false;
    FeatureRow row;

    void AddUnLockUIItem(UnLockListener* listener) override { Note("add", *listener); }
    void RemoveUnlockListener(UnLockListener* listener) override { Note("remove", *listener); }
    void RefreshState(UnLockListener* listener) override { Note("refresh", *listener); }
    void PopUnlockTipPanel(UnLockListener* listener) override {
        Note("tip", *listener);
        // Destroys the listener in the middle of its own OnUnlock, which must not touch it after
        // this call returns.
        if (destroysOnTip) DestroyNow(&listener->Owner());
    }
    bool IsLockAndTip(uint32_t id, const IContextData*) override { return IsLocked(id); }
    const FeatureRow* GetUnlockData(uint32_t id) override { return id == 0 ? nullptr : &row; }
    bool CanShowTweenEffect() override { return allowsReveal; }

private:
    void Note(const char* call, const UnLockListener& listener) {
        calls += call + std::to_string(static_cast<int>(listener.moduleLockState)) + " ";
    }
};
REGISTER(NotingLocks)

constexpr int ShownPanel = 5, HiddenPanel = 6;

class OnePanelScreens : public Screens {
    TYPE(OnePanelScreens, Screens)
public:
    bool IsShow(uint16_t panel) override { return panel == ShownPanel; }
};
REGISTER(OnePanelScreens)

class LockGame : public GameFramework {
    TYPE(LockGame, GameFramework)
protected:
    bool OnAwake(IFrameworkCore* plusSetting) override {
        m_pUnlockMgr = RegisterModule<NotingLocks>();
        m_UIFramework = RegisterModule<OnePanelScreens>();
        return GameFramework::OnAwake(plusSetting);
    }
};
REGISTER(LockGame)

// The reveal moves the listener from x = 1 to x = 11 within a second.
UnLockListener& AddLockListener(int panel = 0) {
    // The object stays inactive until info and unlockTween are set, because activating it makes
    // the listener register and refresh at once.
    SceneObject& object = Scenes::Active().Add("button", false);
    auto& tween = object.Add<TweenAnimation>();
    tween.property = ETweenPropertyType::Position;
    tween.from = {1};
    tween.to = {11};
    tween.delay = 0.05f;

    auto& listener = object.Add<UnLockListener>();
    listener.info = {1, panel};
    listener.unlockTween = &tween;
    object.SetActive(true);
    return listener;
}

// The position tells how far the reveal has come: 0 if the tween never touched it, 1 at its start
// and 11 at its end.
float RevealOf(const UnLockListener& listener) { return listener.GetTransform().Position().x; }

struct LockScene {
    // Must come before locks: members are initialized in order, and the manager exists only once
    // the game has started.
    SmallGame game{LockGame::type};
    NotingLocks& locks = *As<NotingLocks>(UnLockListener::getUnlockMgr());

    std::string Calls() { return std::exchange(locks.calls, {}); }
};
}

TEST_CASE_FIXTURE(LockScene, "unlock: state, panel and guide decide the calls and the look") {
    using enum EModuleLockState;
    constexpr float Revealing = 1, Revealed = 11;
    struct Case {
        EModuleLockState from;
        bool isShown;
        const char *calls, *callsInGuide;
        float look;
    };
    // The digit after a call is the state at that moment. With its panel shown, a waiting listener
    // gives its tip in state 2 and is refreshed in state 3, while a running guide drops the tip.
    // With the panel hidden or absent it stops at 2. Only a listener that was already unlocked, or
    // was waiting with no panel shown, appears fully revealed.
    const Case cases[] = {
        {None, false, "refresh2 ", "refresh2 ", Revealing},
        {Lock, false, "refresh2 ", "refresh2 ", Revealing},
        {UnlockWaitShow, false, "refresh2 ", "refresh2 ", Revealed},
        {Unlock, false, "refresh3 ", "refresh3 ", Revealed},
        {None, true, "tip2 refresh3 ", "refresh3 ", Revealing},
        {Lock, true, "tip2 refresh3 ", "refresh3 ", Revealing},
        {UnlockWaitShow, true, "tip2 refresh3 ", "refresh3 ", Revealing},
        {Unlock, true, "refresh3 ", "refresh3 ", Revealed},
        {static_cast<EModuleLockState>(9), true, "refresh3 ", "refresh3 ", Revealing},
    };

    GuideScript script;
    // Step 11 is never completed here, so once fired the guide keeps running through the whole
    // second round.
    script.Load(R"({"Guid": 1, "vTriggers": [{"Guid": 10, "type": 5, "nextGuid": 11}], "vSteps": [{"Guid": 11}]})");
    for (bool isInGuide : {false, true}) {
        if (isInGuide) script.Fire(5);
        REQUIRE(script.guides.bDoing() == isInGuide);

        for (const Case& one : cases)
            for (int panel : {0, ShownPanel, HiddenPanel}) {
                // Cases that are not shown run twice, with no panel and with a hidden one; the
                // shown ones run once.
                if (one.isShown != (panel == ShownPanel)) continue;
                CAPTURE(&one - cases);
                UnLockListener& listener = AddLockListener(panel);
                // Activation registers the listener twice, so a manager has to cope with the same
                // listener being added again.
                CHECK(Calls() == "add0 refresh0 add0 refresh0 ");

                listener.moduleLockState = one.from;
                CHECK(listener.OnUnlock());
                CHECK(Calls() == (isInGuide ? one.callsInGuide : one.calls));
                game.Run(1);
                CHECK(RevealOf(listener) == one.look);
            }
    }
}

TEST_CASE_FIXTURE(LockScene, "unlock: the reveal plays once, in the first late update that allows it") {
    UnLockListener& listener = AddLockListener(ShownPanel);
    int completions = 0;
    listener.unlockTween->completed.Add(&listener, [&] { ++completions; });

    locks.allowsReveal = false;
    listener.OnUnlock();
    game.Run(5);
    CHECK(RevealOf(listener) == 0); // nor has the tween played by itself

    locks.allowsReveal = true;
    game.Run(1);
    CHECK(RevealOf(listener) == 1);
    game.Run(90);
    CHECK(completions == 1);

    // Unlocking again does not replay the reveal. The tween jumps to 99 percent of its way, 1 +
    // 0.99 * 10 = 10.9, and the next frame finishes it.
    listener.OnUnlock();
    CHECK(RevealOf(listener) == doctest::Approx(10.9));
    game.Run(1);
    CHECK(RevealOf(listener) == 11);
}

TEST_CASE_FIXTURE(LockScene, "unlock: the debug switch lets the manager be disabled, which reveals everything") {
    locks.SetEnable(false);
    CHECK(locks.IsEnable());

    auto* debug = Create<DebugConfig>();
    debug->OnEnable();
    // This has an effect only while a DebugConfig is in use; the same call above left the manager
    // enabled. The manager stays disabled after the DebugConfig is gone.
    locks.SetEnable(false);
    DestroyNow(debug);

    const UnLockListener& listener = AddLockListener();
    game.Run(1);
    CHECK(RevealOf(listener) == 1);
}

TEST_CASE_FIXTURE(LockScene, "unlock: only a listener with a row refuses clicks, and the tip may destroy it") {
    locks.locked = {0, 1};
    UnLockListener& listener = AddLockListener(ShownPanel);
    Calls();

    listener.info.id = 0;
    listener.OnLock();
    CHECK(Calls() == "");
    CHECK(listener.OnClickBtn());

    listener.info.id = 1;
    listener.OnLock();
    CHECK(Calls() == "refresh1 ");
    CHECK(!listener.OnClickBtn());
    listener.info.id = 0; // as in a list whose cells show other features by and by
    // The click is judged by the current id and not by the state left from id 1. Id 0 is in the
    // locked set too, but has no row.
    CHECK(listener.OnClickBtn());
    listener.info.id = 1;

    locks.destroysOnTip = true;
    listener.OnUnlock();
    // No refresh follows the tip, since the listener is gone by then. The reference must not be
    // used after this.
    CHECK(Calls() == "tip2 remove2 ");
}

TEST_CASE("unlock: without a manager a listener does nothing") {
    UnLockListener& listener = AddLockListener();
    CHECK(!listener.OnUnlock());
    CHECK(listener.moduleLockState == EModuleLockState::None);
    CHECK(listener.OnClickBtn());
}
