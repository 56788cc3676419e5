// The battle display: a link is clicked, a cooldown runs, the boss taunts while his five layers drain, and coins fly.
#include "battle/campaign/Campaign.h"
#include "Common.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "FrameSheet.h"
#include "partial/BattleScreensFramework.h"
#include "render/camera/CameraKit.h"
#include "services/Purse.h"
#include "SmallGame.h"
#include "ui/battle/BattlePanel.h"
#include "ui/battle/ResultPanel.h"
#include "ui/input/MorvaneUIInputMode.h"
#include "ui/PanelIds.h"
#include "ui/Player.h"
#include "ui/widgets/hud/CountDowns.h"
#include "ui/widgets/hud/CustomHP.h"
#include "ui/widgets/hud/FlyEmitterSprite.h"
#include "ui/widgets/text/LinkText.h"

#include <cstdio>
#include <stdexcept>

using namespace morvane;

// The screen and the cells of the sheet share this size, so each picture fits its cell.
constexpr int Width = 640, Height = 360;
static const std::string Folder = ".run/hud";

// Steps the game with a camera that follows the team, and collects captioned pictures.
class Show {
public:
    // The order of the members matters: the framework is fetched from the game, the screens from
    // the framework, and the camera at the end is added to the scene once the game exists.
    SmallGame game{Folder, MergeContent(Folder, {"game/content"}), BattleScreensFramework::type}; // with an empty purse
    BattleScreensFramework& framework = game.Framework<BattleScreensFramework>();
    Screens& screens = *framework.ui.screens;
    // Of the twelve cells, two show the title, two the skills, one the taunt and two the result.
    // That leaves five for the boss's layers.
    FrameSheet sheet{3, 4, Width, Height};

    Show() {
        theScreen = {Width, Height};
        SceneObject& events = Scenes::Active().Add("events");
        events.Add<MorvaneUIInputMode>();
        events.Add<EventSystem>();
        screens.StartUp();

        AddSun({50, -40, 0});
        camera.fieldOfView = 40;
        camera.backgroundColor = {0.25f, 0.35f, 0.25f};
        camera.cullingMask = 1; // without the UI, which has a camera of its own
        // The global function holds a pointer to this object, so the destructor has to clear it.
        CameraKit::getMainCamera = [this] { return &camera; };
    }
    ~Show() { CameraKit::getMainCamera = nullptr; }

    void Run(int frames) {
        while (frames-- > 0) {
            // The camera is placed from the battle's state before each step. With the team's
            // centre at z 10, `ahead` is 13, the camera stands at z 8 and looks at z 13.
            const float ahead = framework.Battle().GetCenterPosition(0).z.ToFloat() + 3;
            camera.GetTransform().SetPosition({14, 9, ahead - 5});
            camera.GetTransform().LookAt({0, 1.5f, ahead});
            game.Run(1);
        }
    }
    // The condition is tested before the first step, so one that already holds costs no frame. One
    // that still fails after 3600 frames throws, which keeps a stalled battle from looping
    // forever.
    template<class Condition> void RunUntil(Condition condition) {
        constexpr int Patience = 120 * 30;
        for (int frames = 0; !condition(); ++frames) {
            if (frames == Patience) throw std::runtime_error("the example is stuck");
            Run(1);
        }
    }
    // The gesture is a coroutine of the framework and moves on only as frames run, so this steps
    // the game until it has ended.
    void Play(Routine gesture) {
        const RoutineRef playing = framework.StartCoroutine(std::move(gesture));
        RunUntil([&] { return !playing; });
    }
    // ShowUI can return a panel that is still loading, so this steps until it is ready. T must be
    // the class that belongs to the id, because the cast is dereferenced.
    template<class T> T& Open(uint16_t type) {
        Panel& panel = *screens.ShowUI(type);
        RunUntil([&] { return !panel.IsLoading(); });
        return *As<T>(&panel);
    }

    void Photograph(const std::string& caption) {
        // The log is on for just the one frame that PaintFrame then paints. Each photograph
        // therefore moves the game on by one frame.
        theFrameLog.isOn = true;
        Run(1);
        sheet.Add(PaintFrame(), caption);
        theFrameLog.isOn = false;

        Tell(caption);
    }

private:
    Camera& camera = Scenes::Active().Add("camera").Add<Camera>();
};

static void ClickTheLink(Show& show) {
    auto& about = *show.Open<Panel>(PanelId::Title).View()->Owner().GetInChildren<LinkText>();
    about.onHrefClick().Add(&about, [](const std::string& name) { Tell("  the link \"" + name + "\" is clicked"); });
    show.Photograph("The title has a link");

    // A link's boxes are in the text's own coordinates.
    const Vector2 middle = about.GetLinkInfo().front().boxes.front().Center();
    // The point goes from the text's space to the world and then to the screen, where taps are
    // placed.
    const Vector3 place = show.screens.ConvertUIPosToScreen(about.GetRect().TransformPoint({middle.x, middle.y, 0}));
    show.Play(Player::Tap({place.x, place.y}));
    show.Photograph("The link has been clicked");
}

static void UseSkill(Show& show, BattlePanel& hud) {
    show.RunUntil([&] { return show.framework.Battle().IsStartingAndActive(); });
    show.Run(30);
    show.Play(Player::Tap(Player::CenterOf(hud.SkillButton(0))));
    show.Run(40);

    // FillAmount is the share of the cooldown that is left, so 0.62 reads as 62 %. The caption is
    // built before Photograph steps, so it tells the state one frame before the picture.
    const UIImage& mask = *hud.SkillButton(0)->Owner().Get<MaskCountDown>()->UIMask;
    show.Photograph("The knight is shielded; " + std::to_string(std::lround(mask.FillAmount() * 100)) +
        " % of the cooldown is left");

    // Nobody waits for this routine. It goes on tapping through the boss fight, while the code
    // below only watches.
    show.framework.StartCoroutine(Player::UseSkills(&hud)); // keeps tapping each skill that is ready
    const auto& coins = *hud.View()->GetWidget<FlyEmitterSprite>("coins");
    show.RunUntil([&] { return coins.IsPlaying(); });
    show.Run(14);
    show.Photograph("Gold is found, and coins fly to the counter");
}

static void FightTheBoss(Show& show, BattlePanel& hud) {
    const auto& bar = *hud.View()->GetWidget<CustomHP>("layers");
    show.RunUntil([&] { return bar.IsActiveAndEnabled(); });
    show.Run(10);
    show.Photograph("The boss taunts");

    const BattleWorld& battle = show.framework.Battle();
    while (!battle.IsOvered()) {
        // The layer is noted before the wait, so each round ends when the index has grown or the
        // battle is over. If two layers go in one frame, they share a picture.
        const int layer = bar.ColorIndex;
        show.RunUntil([&] { return bar.ColorIndex > layer || battle.IsOvered(); });
        show.Run(2);
        // ColorIndex grows as layers drain: with a MaxHPCount of 5 and an index of 2, three are
        // left.
        show.Photograph(std::to_string(std::lround(bar.Cur)) +
            " HP: " + std::to_string(bar.MaxHPCount - bar.ColorIndex) + " of 5 layers are left");
    }
}

static void CollectTheGold(Show& show) {
    constexpr int FlightFrames = 24; // until the first coins have arrived

    auto& result = show.Open<ResultPanel>(PanelId::Result);
    const Purse& purse = *show.framework.Get<Purse>();
    show.RunUntil([&] { return show.screens.coins.IsFlying(); });
    show.Run(FlightFrames);
    show.Photograph("The result: " + std::to_string(result.GetResult().gold) + " gold fly to the purse");

    show.RunUntil([&] { return result.IsSettled(); });
    // The listener has to be added before the tap below, which triggers it.
    result.leaveChosen.Add(&result, [] { Tell("  the game receives \"Continue\""); });
    show.Photograph("The purse holds " + std::to_string(purse.Gold()));
    show.Play(Player::Tap(Player::CenterOf(result.LeaveButton())));
}

int main() {
    Show show;
    ClickTheLink(show);

    // The display only reads the battle. Its buttons send commands the way a network would.
    Campaign& campaign = *show.framework.RegisterModule<Campaign>();
    if (!campaign.Load()) return 1;
    // The seed comes from the first level's recorded replay, but the command list starts empty, so
    // the commands come from the taps. Load must have succeeded first, because it fills the plan.
    campaign.Begin({.seed = campaign.plan.levels[0].replay.seed, .commands = {}});

    auto& hud = show.Open<BattlePanel>(PanelId::Battle);
    UseSkill(show, hud);
    FightTheBoss(show, hud);
    show.RunUntil([&] { return campaign.IsFinished(); });
    CollectTheGold(show);
    campaign.End();

    // The sheet is written only at the end, so a run that gets stuck and throws leaves no new
    // picture.
    show.sheet.Save(Folder + "/hud.png");
    std::printf("drawn: %s/hud.png\n", Folder.c_str());
}
