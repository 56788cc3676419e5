// Touch input and guides: a player follows a tutorial, is interrupted by another, pans a map and uses a joystick.
#include "Common.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "partial/ScreensFramework.h"
#include "Sketch.h"
#include "SmallGame.h"
#include "ui/home/HomePanel.h"
#include "ui/input/BubbleJoystick.h"
#include "ui/input/DragFitImage.h"
#include "ui/input/MorvaneUIInputMode.h"
#include "ui/PanelIds.h"
#include "ui/Player.h"

#include <cstdio>

using namespace morvane;

// The panel types that examples/tutorial/Assets/Datas/Config/UIConfig.asset adds.
constexpr uint16_t MapPanel = 20, FieldPanel = 21;
constexpr int Width = 667, Height = 375;
static const std::string Folder = ".run/tutorial";

static std::string Rounded(const Vector2& point) {
    return "(" + std::to_string(std::lround(point.x)) + ", " + std::to_string(std::lround(point.y)) + ")";
}

// Plays the player's gestures to their end, and saves a captioned picture of each step.
class Story {
public:
    explicit Story(SmallGame& game) : game(game) {}

    void Play(Routine gesture) { RunToEnd(game, std::move(gesture)); }
    void Tap(const UIRect* widget) { Play(Player::Tap(Player::CenterOf(widget))); }

    SceneObject& Open(Screens& screens, uint16_t type) {
        Panel& panel = *screens.ShowUI(type);
        while (panel.IsLoading()) game.Run(1);
        return panel.View()->Owner();
    }

    // A red dot marks the finger, where it is or has last been.
    void After(int frames, const std::string& caption, bool marksFinger = false) {
        constexpr int CaptionHeight = 30;

        game.Run(frames);
        Tell("picture " + std::to_string(++count) + ": " + caption);

        Sketch sheet(Width, Height + CaptionHeight);
        sheet.Paste(PaintUI(), 0, CaptionHeight);
        sheet.Text({8, 10}, caption);
        if (marksFinger) {
            sheet.Dot(theInput.MousePosition() + Vector2{0, CaptionHeight}, 7, Sketch::Red);
            sheet.Legend({Width - 80, 10}, {{"finger", Sketch::Red}});
        }
        sheet.Save(Folder + (count < 10 ? "/0" : "/") + std::to_string(count) + ".png");
    }

private:
    SmallGame& game;
    int count = 0;
};

static void FollowTheGuides(Story& story, const GameUI& ui) {
    Tutor& tutor = *ui.tutor;
    tutor.statusChanged.Add(&tutor,
        [](int group, bool runs) { Tell("    guide " + std::to_string(group) + (runs ? " starts" : " ends")); });
    tutor.stepStarted.Add(&tutor, [](const std::string& words) { Tell("    tutor: \"" + words + "\""); });

    // Showing the home screen fires the trigger of the first guide (Assets/Guides/Tour.json).
    story.Open(*ui.screens, PanelId::Home);
    HomePanel& home = *ui.screens->CastGetUI<HomePanel>();
    home.battleChosen.Add(&home, [](bool) { Tell("    the game receives \"Fight\""); });
    story.After(17, "the hole shrinks toward the Heroes tab");

    // The mask takes every tap outside the hole.
    story.Tap(home.Widget("fight"));
    story.After(15, "he taps Fight too early, and nothing happens", true);
    story.Tap(tutor.Target());
    story.After(25, "he taps through the hole; the next step shows Fight", true);

    // A trigger of a higher priority ends the running guide (Alarm.json). The tutor then begins that one again.
    tutor.Fire(Tutor::News, 0);
    story.After(15, "a more urgent guide interrupts");
    story.Tap(nullptr);
    story.After(25, "a tap anywhere goes on");
    story.Tap(tutor.Target());
    story.After(40, "the camp is safe, and the first guide begins again", true);
    story.Play(Player::FollowGuides(&tutor));
    story.After(5, "he follows it to its end", true);
}

static void PanTheMap(Story& story, Screens& screens) {
    auto& land = *story.Open(screens, MapPanel).GetInChildren<DragFitImage>();
    story.After(12, "a map, larger than the screen");

    story.Play(Player::Drag({560, 240}, {340, 200}, 0.4));
    story.After(0, "he drags it to " + Rounded(land.GetRect().AnchoredPosition()), true);
    land.OnInertiaEnd.Add(
        &land, [&land] { Tell("    the map rests at " + Rounded(land.GetRect().AnchoredPosition())); });
    story.After(20, "it glides on, and rests");
}

static void Steer(Story& story, Screens& screens) {
    constexpr float Speed = 2.5f; // canvas units per second, for each pixel of the drag

    SceneObject& field = story.Open(screens, FieldPanel);
    UIRect& hero = UIRect::Of(*field.Find("hero"));
    field.GetInChildren<BubbleJoystick>()->AddCallback(
        {&hero, [&hero](bool isPressed, Vector3 now, Vector3 start) {
             const Vector2 drag{now.x - start.x, now.y - start.y};
             if (isPressed) hero.SetAnchoredPosition(hero.AnchoredPosition() + drag * (Speed * theClock.deltaTime));
         }});

    // The joystick appears wherever the finger comes down outside the UI. Its knob stops at its largest distance.
    const Vector2 start{130, 110}, end{300, 200};
    story.Play(Player::Press(start));
    story.Play(Player::Slide(start, end, 0.3));
    story.After(20, "the joystick stretches toward the finger, and steers the knight", true);
    story.Play(Player::Release());
    story.After(5, "he lets go; the knight stands at " + Rounded(hero.AnchoredPosition()));
}

int main() {
    SmallGame game(Folder, MergeContent(Folder, {"game/content", "examples/tutorial"}), ScreensFramework::type);
    theScreen = {Width, Height};

    // In the whole game, the host makes this object from its `eventSystemPrefab`.
    SceneObject& events = Scenes::Active().Add("events");
    events.Add<MorvaneUIInputMode>();
    events.Add<EventSystem>();

    const GameUI& ui = game.Framework<ScreensFramework>().ui;
    ui.DefinePanels();
    ui.screens->StartUp();
    ui.tutor->LoadGuides();

    Story story(game);
    FollowTheGuides(story, ui);
    PanTheMap(story, *ui.screens);
    Steer(story, *ui.screens);
    std::printf("drawn: one picture for each step in %s\n", Folder.c_str());
}
