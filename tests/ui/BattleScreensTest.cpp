/*
 * Plays battles through the real screens with simulated thumbs and compares what the screens show
 * with the battle's own state. The fixture builds a game with a camera, an event system and a
 * loaded campaign. The tests then open panels, play gestures and advance the game by frames, since
 * loading and gestures need frames to finish. One test records the commands sent during play and
 * feeds them back without screens, so whatever the screens do must leave the battle's hash
 * unchanged.
 */
#include "actor/Actor.h"
#include "battle/campaign/Campaign.h"
#include "engine/assets/Settings.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"
#include "partial/BattleScreensFramework.h"
#include "render/camera/CameraKit.h"
#include "services/Purse.h"
#include "skill/SkillInformation.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "ui/battle/BattlePanel.h"
#include "ui/battle/ResultPanel.h"
#include "ui/battle/RewardGrid.h"
#include "ui/input/MorvaneUIInputMode.h"
#include "ui/PanelIds.h"
#include "ui/Player.h"
#include "ui/widgets/hud/CountDowns.h"
#include "ui/widgets/hud/CustomHP.h"
#include "ui/widgets/text/BubbleText.h"

#include <algorithm>
#include <doctest/doctest.h>

namespace morvane {
namespace {
// The order of the members matters: the game comes after its folder and is therefore destroyed
// first, and the references below it are taken from the running game.
struct BattleWithScreens : Tracked {
    TempFolder folder;
    SmallGame game{folder / "game", "game/content", BattleScreensFramework::type};
    BattleScreensFramework& framework = game.Framework<BattleScreensFramework>();
    Screens& screens = *framework.ui.screens;
    Campaign& campaign = *framework.RegisterModule<Campaign>();
    Camera& camera = Scenes::Active().Add("camera").Add<Camera>();

    BattleWithScreens() {
        SceneObject& events = Scenes::Active().Add("events");
        events.Add<MorvaneUIInputMode>();
        events.Add<EventSystem>();
        camera.GetTransform().SetPosition({0, 10, -60});
        // The hook captures this fixture, so the destructor has to clear it, or a later caller
        // would reach a dead object.
        CameraKit::getMainCamera = [this] { return &camera; };
        screens.StartUp();
        REQUIRE(campaign.Load());
    }
    ~BattleWithScreens() { CameraKit::getMainCamera = nullptr; }

    // Runs frames until the panel has loaded, so that the caller can use its widgets at once. T
    // must be the panel's real class, because the result of the cast is dereferenced.
    template<class T> T& Open(uint16_t type) {
        Panel& panel = *screens.ShowUI(type);
        while (panel.IsLoading()) game.Run(1);
        return *As<T>(&panel);
    }
    // The gesture is a coroutine that moves on with the game's frames, so a battle in progress
    // goes on while it is played.
    void Play(Routine gesture) {
        const RoutineRef playing = framework.StartCoroutine(std::move(gesture));
        while (playing) game.Run(1);
    }
    void Tap(const UIRect* widget) { Play(Player::Tap(Player::CenterOf(widget))); }
    // Stops after 3600 frames at the latest, so a battle that does not end gives a failed
    // comparison and not a hang.
    uint64_t Finish() {
        for (int frame = 0; frame < 120 * 30 && !campaign.IsFinished(); ++frame) game.Run(1);
        return campaign.Hash();
    }
};
}

TEST_CASE_FIXTURE(BattleWithScreens, "battle screens: a level played by touch replays without them to the same hash") {
    Replay replay{.seed = campaign.plan.levels[0].replay.seed, .commands = {}};
    // Subscribed before the battle begins, so that the first command is recorded too. The replay
    // starts with the level's seed and no commands.
    framework.Get<Relay>()->sent.Add(this, [&replay](const PlayerCommand& sent) { replay.commands.push_back(sent); });
    auto& hud = Open<BattlePanel>(PanelId::Battle);
    campaign.Begin(replay);
    game.Run(10);
    CHECK(hud.SkillButton(2) == nullptr);

    const float middle = framework.Battle().GetTeamPosition(0, 0).x.ToFloat();
    Play(Player::Press({200, 200}));
    // The finger moves only along y, yet the team has to move along x. It stays down afterwards,
    // because the steering must survive the tap of the second thumb.
    Play(Player::Slide({200, 200}, {200, 100}, 0.5));
    CHECK(framework.Battle().GetTeamPosition(0, 0).x.ToFloat() > middle + 1);

    // The other thumb uses a skill meanwhile.
    while (!hud.IsSkillReady(0)) game.Run(1);
    Play(Player::Tap(Player::CenterOf(hud.SkillButton(0)), Player::SecondThumb));
    game.Run(5);
    CHECK(replay.commands.back().skill == 11);
    CHECK(framework.Battle().GetTeamPosition(0, 0).x.ToFloat() > middle + 1);
    Play(Player::Release());

    // A pause leaves no trace, and of the steering within one server frame the last counts.
    Tap(hud.PauseButton());
    for (int lane : {1, 0}) framework.Get<Relay>()->Post({.skill = PlayerCommand::Steer, .lane = lane});
    Tap(hud.PauseButton());
    game.Run(10);
    // Lane 0 was posted last, so the team must have left the place to which the slide took it.
    CHECK(framework.Battle().GetTeamPosition(0, 0).x.ToFloat() < middle + 1);
    Play(Player::UseSkills(&hud));

    const uint64_t withScreens = Finish();
    const bool isWon = framework.Battle().GetStatus() == EBattleResultStatus::Victory;
    // Two truth values are compared, so the check holds for a win and a loss alike: the bar is
    // empty exactly when the battle is won.
    CHECK((hud.View()->GetWidget<CustomHP>("layers")->Cur == 0) == isWon);
    for (int skill : {11, 12}) CHECK(std::ranges::count(replay.commands, skill, &PlayerCommand::skill) > 1);

    // The result outlives its battle. Its gold is saved at once, so that a player who quits does not lose it.
    screens.ShowUI(PanelId::Result);
    // The result panel was asked for while the battle still existed. The battle ends here, and
    // Open then waits until the panel has loaded.
    campaign.End();
    auto& result = Open<ResultPanel>(PanelId::Result);
    game.Run(36);
    REQUIRE(result.GetResult().gold > 0);
    CHECK(theSettings.GetInt("gold") == result.GetResult().gold);
    // After 36 frames the gold is stored although the display has not settled. Leaving this early
    // must still bring the total up to the full amount.
    CHECK_FALSE(result.IsSettled());
    const auto* firstReward = result.View()->Find("rewards")->GetInChildren<UIText>();
    REQUIRE(firstReward);
    CHECK(firstReward->GetText() == "Gold x" + std::to_string(result.GetResult().gold));
    Tap(result.LeaveButton());
    CHECK_FALSE(result.IsVisible());
    CHECK(result.View()->GetWidget<UIText>("total")->GetText() == std::to_string(framework.Get<Purse>()->Gold()));
    CHECK(framework.Get<Purse>()->Gold() == result.GetResult().gold);

    // From here on the recorded commands take the place of the touches.
    screens.CloseAll();
    campaign.Begin(replay);
    CHECK(Finish() == withScreens);
}

TEST_CASE_FIXTURE(BattleWithScreens,
    "battle screens: the pause stops a duel and a boss's words, and ends when the display is closed") {
    constexpr uint32_t OgreID = 201;
    constexpr int GreetingFrames = 75;

    campaign.Begin(campaign.plan.duel.replay);
    auto& hud = Open<BattlePanel>(PanelId::Battle);
    game.Run(10);
    framework.Spawn(OgreID, {0, 0, 60}, 1);
    game.Run(10);
    const auto place = [&] { return framework.Battle().GetCenterPosition(0).z.ToFloat(); };

    Tap(hud.PauseButton());
    const float paused = place();
    game.Run(GreetingFrames);
    // Exact equality is meant: even a tiny step within these 75 frames would show that the pause
    // leaks.
    CHECK(place() == paused);
    CHECK(hud.View()->GetWidget<BubbleText>("taunt")->IsShowing());

    screens.CloseUI(PanelId::Battle);
    game.Run(10);
    CHECK(place() > paused);
}

TEST_CASE_FIXTURE(BattleWithScreens, "battle screens: a skill's mask shows its cooldown, which stands between fights") {
    constexpr int Archer = 1, Call = 12, Frames = 25 * 30; // through the first fight, and into the second
    campaign.Begin(campaign.plan.levels[0].replay);
    auto& hud = Open<BattlePanel>(PanelId::Battle);

    float worst = 0;
    bool hasCooled = false;
    for (int frame = 0; frame < Frames; ++frame) {
        game.Run(1);
        const Actor* archer = framework.Battle().GetTeamIndexActor(Archer, 0);
        // Some frames may have no archer or no button. They are skipped, as there is nothing to
        // compare.
        if (!archer || !hud.SkillButton(Archer)) continue;

        // Read after the same frame as the mask, so the two fractions can be compared directly.
        const float left = archer->GetSkill()->GetSkill(Call)->GetCDRate(archer);
        hasCooled |= left > 0;
        worst = std::max(
            worst, std::abs(hud.SkillButton(Archer)->Owner().Get<MaskCountDown>()->UIMask->FillAmount() - left));
    }
    // Without this check the test could pass with a skill that never cooled down, since worst
    // would stay at 0.
    CHECK(hasCooled);
    CHECK(worst < 0.02f);
}

TEST_CASE_FIXTURE(BattleWithScreens, "reward grid: new rewards replace the earlier ones, arrived or not") {
    auto& grid = *Open<ResultPanel>(PanelId::Result).View()->Find("rewards")->Get<RewardGrid>();
    grid.Show({{"Gold", "", 5}, {"Gem", "", 2}});
    game.Run(10);
    // Replaced before a frame has run, so "Late" must not turn into a label. Gold with an amount
    // of 0 gets none either, which leaves Key as the one label from five entries.
    grid.Show({{"Late", "", 1}});
    grid.Show({{"Gold", "", 0}, {"Key", "", 3}});
    game.Run(10);

    const std::vector<UIText*> labels = grid.Owner().GetAllInChildren<UIText>(true);
    REQUIRE(labels.size() == 1);
    CHECK(labels[0]->GetText() == "Key x3");
}

}
