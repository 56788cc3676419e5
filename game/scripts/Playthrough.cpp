/*
 * Drives the running game like a player, as a chain of coroutines from the consent dialog to the
 * end of a duel. Where the game needs time, a step polls it for a place or a state, and then taps
 * a widget or asks for a picture. Photographs and steering in battle run as coroutines beside the
 * main chain, while event handlers print what happens. A wait that takes too long logs an error
 * and quits the game.
 */
#include "Playthrough.h"

#include "actor/Actor.h"
#include "battle/campaign/Story.h"
#include "battle/stage/BossEntrance.h"
#include "city/HomeCity.h"
#include "engine/render/Screenshot.h"
#include "engine/scene/Engine.h"
#include "framework/module/ModuleManager.h"
#include "Journey.h"
#include "SampleGame.h"
#include "services/AccountService.h"
#include "startup/native/PluginVelmo.h"
#include "ui/battle/BattlePanel.h"
#include "ui/battle/ResultPanel.h"
#include "ui/home/HomePanel.h"
#include "ui/PanelIds.h"
#include "ui/Player.h"

#include <cstdio>

namespace morvane {

static void Say(const std::string& text) { std::printf("%5.1f s  %s\n", theClock.unscaledTime, text.c_str()); }

// Sets the name only after the delay, and returns without waiting for the picture. The pointer is
// kept across the delay, so pass a string literal.
static Routine Photograph(const char* name, double delay) {
    co_await RealSeconds(delay);
    theWantedScreenshot = name;
}

static Routine TapWidget(const UIRect* widget) { return Player::Tap(Player::CenterOf(widget)); }

class Playthrough : public Tracked {
public:
    // Journey must be registered by now, since it is dereferenced here, and its Awake registers
    // the HomeCity and the Campaign used below. SampleGame::OnStart sees to that.
    explicit Playthrough(SampleGame& game) : game(game), screens(*game.ui.screens), journey(*game.Get<Journey>()) {
        game.RegisterModule<Story>()->isBrief = true;
        game.ui.tutor->stepStarted.Add(this, &Playthrough::OnTutorialStep);
        game.ui.locks->tipShown.Add(this, [](const std::string& text) { Say("tip: " + text); });
        game.Get<HomeCity>()->forgeEntered.Add(this, [] { Say("the player visits the forge"); });
        game.Get<Campaign>()->closing.Add(this, &Playthrough::OnBattleClosing);
    }

    Routine Play() {
        co_await Consent();
        co_await LeaveTitle();
        co_await ChooseLevel();
        co_await PlayLevel();
        co_await VisitForge();
        co_await PlayDuel();

        Say("scripts " + game.version + ": " + ALocalizationManager::ToLocalization(1001));
        // play.cpp looks for this text in the log to tell a finished run from a broken one, so
        // change both together.
        Logger::Info("the playthrough is complete");
    }

private:
    // Gives up on the whole story if the game does not get there.
    template<class Condition> Routine WaitFor(const char* what, Condition condition) {
        constexpr double Timeout = 120;

        // Each call has its own 120 seconds. After a timeout the loop goes on while the condition
        // is false, so the caller does not tap a screen that has not come.
        for (const double start = theClock.unscaledTime; !condition();) {
            if (theClock.unscaledTime - start > Timeout) {
                Logger::Error(std::string("the player has waited in vain for ") + what);
                Engine::Quit(1);
            }
            co_await NextFrame();
        }
    }

    Routine WaitFor(const char* what, Journey::Place place) {
        return WaitFor(what, [this, place] { return journey.Where() == place; });
    }

    // Needs the home panel to exist. Journey reports Place::Home only once it has the panel, and
    // LeaveTitle waits for that before the first use.
    UIRect* HomeWidget(const char* name) const { return screens.CastGetUI<HomePanel>()->Widget(name); }

    // ---- At home

    // The device shows this dialog, outside the game's screen, so it is the one thing that is not touched.
    Routine Consent() {
        // The list is emptied first, so an answer that opens another dialog cannot change the list
        // under the loop.
        for (const PluginVelmo::AlertDialog& dialog : std::exchange(PluginVelmo::dialogs, {})) {
            Say("consent: the player chooses \"" + dialog.confirmButton + "\"");
            dialog.Answer(true);
        }
        return WaitFor("the login", [this] { return !game.Account()->UserId().empty(); });
    }

    Routine LeaveTitle() {
        co_await WaitFor("the title", Journey::Place::Home);
        Say("the title");
        co_await Photograph("title", 1);
        co_await TapWidget(nullptr);

        Say("the home city");
        co_await RealSeconds(0.5);
    }

    void OnTutorialStep(const std::string& words) {
        constexpr const char* Pictures[] = {"tutorial", "heroes"};

        Say("tutorial: " + words);
        // The count picks the picture and stops at 2, so later steps get none. The handler cannot
        // wait, so a coroutine takes the picture.
        if (tutorialSteps < std::ssize(Pictures)) game.StartCoroutine(Photograph(Pictures[tutorialSteps++], 0.7));
    }

    // On the first visit, the tutorial leads to the button.
    Routine ChooseLevel() {
        co_await Player::FollowGuides(game.ui.tutor);
        // No tutorial step has started, so no guide has led to the button and the player presses
        // it unaided.
        if (tutorialSteps == 0) co_await TapWidget(HomeWidget("fight"));
    }

    Routine VisitForge() {
        co_await TapWidget(HomeWidget("campTab"));
        co_await Photograph("city", 2.5);

        co_await TapWidget(HomeWidget("walk"));
        co_await Photograph("forge", 2);
        co_await TapWidget(game.Get<HomeCity>()->ForgeButton());
        co_await RealSeconds(0.5);
    }

    // ---- Battles

    void OnBattleClosing() {
        std::puts("");
        Say("the player returns to the city");
    }

    Routine UseSkills() {
        co_await WaitFor("the battle", Journey::Place::Battle);
        // Journey sets Place::Battle before it runs the battle, so the start needs a wait of its
        // own.
        Routine start = WaitFor("its start", [this] { return game.Battle().IsStarting(); });
        co_await start;

        const Ref<BattlePanel> display = screens.CastGetUI<BattlePanel>();
        co_await Player::UseSkills(display);
    }

    // These two wait for as long as the battle lasts, which may have no boss.
    Routine PhotographLevel() {
        const auto isFighting = [this] { return game.Battle().IsStartingAndActive(); };
        const auto hasBoss = [this] { return FindEngagedBoss(game.Battle()) != nullptr; };
        const auto hasEntered = [] { return !ModuleManager::isFrameworkHeld; };

        co_await Until(isFighting);
        co_await Photograph("road", 1.6);

        co_await Until(hasBoss);
        const std::string name = FindEngagedBoss(game.Battle())->GetActorParameter()->GetName();
        std::printf("         the %s makes an entrance\n", name.c_str());
        co_await Photograph("entrance", 2);

        co_await Until(hasEntered);
        co_await Photograph("boss", 1);
    }

    Routine PhotographDuel() {
        const auto isFighting = [this] { return game.Battle().IsStartingAndActive(); };
        co_await Until(isFighting);
        co_await Photograph("duel", 3);
    }

    Routine LeaveResult(bool isPhotographed) {
        co_await WaitFor("the result", Journey::Place::Result);
        const Ref<ResultPanel> panel = screens.CastGetUI<ResultPanel>();
        if (isPhotographed) co_await Photograph("result", 1.5);

        Routine coins = WaitFor("the coins", [panel] { return panel->IsSettled(); });
        co_await coins;
        co_await TapWidget(panel->LeaveButton());

        co_await WaitFor("the way home", Journey::Place::Home);
        // Journey's fade lasts 0.8 seconds and is half over when the home screen opens. The other
        // 0.4 seconds, in which the screen clears, fit into this pause.
        co_await RealSeconds(0.6);
    }

    Routine Steer() {
        const auto isFighting = [this] { return game.Battle().IsStartingAndActive(); };
        co_await Until(isFighting);
        co_await Player::Steer();
    }

    Routine PlayLevel() {
        const RoutineRef photographer = game.StartCoroutine(PhotographLevel());
        game.StartCoroutine(Steer());
        co_await UseSkills();
        // It may still be waiting for a boss that has not come. Left alone, it could wake in the
        // duel, as it polls whichever battle the game has.
        StopRoutine(photographer);
        co_await LeaveResult(true);
    }

    Routine PlayDuel() {
        co_await TapWidget(HomeWidget("duel"));
        const RoutineRef photographer = game.StartCoroutine(PhotographDuel());
        co_await UseSkills();
        StopRoutine(photographer);
        co_await LeaveResult(false);
    }

    SampleGame& game;
    Screens& screens;
    Journey& journey;
    int tutorialSteps = 0;
};

Routine PlayThrough(Ref<SampleGame> game) {
    Playthrough playthrough(*game);
    co_await playthrough.Play();
    Engine::Quit();
}

}
