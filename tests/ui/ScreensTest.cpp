/*
 * Runs the screens inside a small game and checks how panels load, replace each other, fit the
 * screen and react to touches, and how locks, dots, tips and the helpers for the UI behave. A
 * typical test asks for a panel, runs frames until it has loaded, and then reads its widgets. The
 * size of the screen, the clock and the insets are global, so a test sets them before the panel or
 * the frame that reads them. Positions are checked in screen pixels or in canvas units, depending
 * on what the rule is about.
 */
#include "config/city/unlock/RedDotListener.h"
#include "config/city/unlock/UnLockListener.h"
#include "engine/input/Input.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"
#include "framework/module/TimeHelper.h"
#include "partial/ScreensFramework.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "ui/home/HomePanel.h"
#include "ui/home/TitlePanel.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/input/MorvaneUIInputMode.h"
#include "ui/PanelIds.h"
#include "ui/Player.h"
#include "ui/TipPanel.h"
#include "ui/tween/TweenAnimation.h"
#include "ui/UIAdapter.h"
#include "ui/UIKits.h"
#include "ui/UIRecord.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {
// The folder is declared before the game, so the game is destroyed while its files still exist.
// Tests that need the real class of another panel define it themselves before they show it.
struct SampleScreens {
    TempFolder folder;
    SmallGame game{folder / "game", "game/content", ScreensFramework::type};
    Screens& screens = game.Framework<ScreensFramework>().screens();

    SampleScreens() {
        screens.Define<TitlePanel>(PanelId::Title);
        screens.StartUp();
    }
};

// Its UI framework is not one of its modules.
class BorrowingFramework : public GameFramework {
    TYPE(BorrowingFramework, GameFramework)
public:
    // Takes screens that the caller has created, so the caller must keep them alive for as long as
    // this framework uses them.
    void Use(Screens& screens) { m_UIFramework = RegisterModule(&screens); }
};
REGISTER(BorrowingFramework)
}

TEST_CASE("UI kits: without a UI framework every query is neutral") {
    Vector3 point;
    CHECK(UIKits::ShowUI(1) == nullptr);
    CHECK(UIKits::GetAutoUIRoot() == nullptr);
    CHECK_FALSE(UIKits::ScreenPosToUIPos({}, true, point));
    CHECK(UIKits::GetCanvasScaler() == 1);
    // With no canvas to ask, the scale falls back to 1 and the resolution to a fixed portrait
    // size.
    CHECK(UIKits::GetReallyResolution() == Vector2{750, 1334});
}

TEST_CASE("screens: shutting down closes the panels, also if the framework does not own the UI framework") {
    TempFolder folder;
    // Declared before the game, so the screens outlive it and can still be questioned after the
    // shutdown.
    const std::unique_ptr<Screens> screens(Create<Screens>());
    SmallGame game(folder / "game", "game/content", BorrowingFramework::type);
    auto& framework = game.Framework<BorrowingFramework>();
    framework.Use(*screens);
    screens->StartUp();
    UIKits::ShowUI(PanelId::Title);
    game.Run(5);
    REQUIRE(screens->IsShow(PanelId::Title));

    framework.ShutDown();
    CHECK_FALSE(screens->IsShow(PanelId::Title));
    CHECK(framework.uiFramework() == nullptr);
}

TEST_CASE_FIXTURE(SampleScreens, "UI kits: the scale is the canvas's in every match mode") {
    auto& scaler = *As<CanvasScaler>(screens.GetUICanvasScaler());
    scaler.matchWidthOrHeight = 0.5f;
    theScreen = {2668, 1125};

    // The screen is 2 times 1334 wide and 1.5 times 750 high. Mode 0 with a match of 0.5 gives the
    // geometric mean, the root of 2 * 1.5 = 3, while modes 1 and 2 take the smaller and the larger
    // factor.
    for (auto [mode, factor] : {std::pair{0, std::sqrt(3.0f)}, {1, 1.5f}, {2, 2.0f}}) {
        scaler.screenMatchMode = ScreenMatchMode{mode};
        // The scaler works out its factor during a frame, so the new mode shows only after one.
        game.Run(1);
        CHECK(UIKits::GetCanvasScaler() == doctest::Approx(factor));
        CHECK(UIKits::GetUICanvasRoot()->ScaleFactor() == doctest::Approx(factor));
    }
}

TEST_CASE_FIXTURE(
    SampleScreens, "screens: calls made while a panel loads count, and a full screen replaces the other") {
    Panel* title = UIKits::ShowUI<TitlePanel>();
    // No frame has run yet, so both panels are still loading. The close must cancel the home
    // screen, and showing the title once more must leave it with a single view.
    screens.ShowUI(PanelId::Home)->Close();
    title->Show();
    game.Run(30);
    CHECK(title->View()->Owner().IsActiveSelf());
    CHECK(UIKits::GetStaticUIRoot()->Owner().Children().size() == 1);

    UIKits::ShowUI(PanelId::Home);
    game.Run(30);
    CHECK(UIKits::IsShowUI(PanelId::Home));
    // Nobody closed the title here. The home screen takes its place because both are full screens.
    CHECK_FALSE(title->View()->Owner().IsActiveSelf());
}

TEST_CASE_FIXTURE(SampleScreens, "screens: the title's background covers a screen of any proportions") {
    for (const auto& [width, height] : {std::pair{1334, 750}, {2400, 1080}, {1024, 768}}) {
        theScreen = {width, height};
        Panel* title = screens.ShowUI(PanelId::Title);
        while (title->IsLoading()) game.Run(1); // its first frame counts

        const auto* background = title->View()->Owner().Find("background")->Get<UIRect>();
        // Corner 0 is the lower left one and corner 2 the upper right one, so these two are enough
        // to show that the rectangle covers the screen. Half a pixel is allowed for rounding.
        const auto corners = background->WorldCorners();
        const Vector2 low = WorldToScreen(corners[0], screens.GetUICamera());
        const Vector2 high = WorldToScreen(corners[2], screens.GetUICamera());
        CHECK(std::max(low.x, low.y) <= 0.5f);
        CHECK(high.x >= static_cast<float>(width) - 0.5f);
        CHECK(high.y >= static_cast<float>(height) - 0.5f);
        // Closed, so that the next size starts with a newly shown title and not with one that has
        // already adapted.
        title->Close();
    }
}

TEST_CASE_FIXTURE(SampleScreens, "screens: the home screen's countdown goes on while the game is closed") {
    int64_t now = 1'800'000'000'000; // milliseconds
    // The clock refers to a local variable, so it has to be reset before the test returns.
    TimeHelper::clock = [&now] { return now; };
    screens.Define<HomePanel>(PanelId::Home);
    screens.ShowUI(PanelId::Home);
    game.Run(30);
    screens.CloseUI(PanelId::Home);

    // This is one hour and 30 seconds. A countdown from 24 hours then stands at 22:59:30, which is
    // why only the hours and minutes are compared.
    now += 3'630'000;
    Panel* home = screens.ShowUI(PanelId::Home);
    game.Run(20);
    // A reference to the label's own text, so the last check sees the new value without another
    // search.
    const std::string& text = home->View()->Owner().Find("countdown")->Get<UIText>()->GetText();
    CHECK(text.starts_with("Market day in 22:59"));

    now += 3'600'000; // with the app in the background
    // Pausing and resuming stands for a return from the background. The hour that has passed must
    // be taken from the clock and not from counted frames.
    Engine::SetPaused(true);
    Engine::SetPaused(false);
    game.Run(20);
    TimeHelper::clock = nullptr;
    CHECK(text.starts_with("Market day in 21:59"));
}

TEST_CASE_FIXTURE(SampleScreens, "screens: the home screen keeps clear of the notch") {
    UIAdapter::AdapterLeft = UIAdapter::AdapterRight = 90;
    Panel* home = screens.ShowUI(PanelId::Home);
    game.Run(30);
    // The panel has taken over the insets by now, and later tests must not inherit them.
    UIAdapter::AdapterLeft = UIAdapter::AdapterRight = 0;

    // Gives the left edge of a widget in canvas units: the screen position in pixels is divided by
    // the scale.
    const auto left = [&](const char* name) {
        const Vector3 corner = home->View()->Find(name)->Get<UIRect>()->WorldCorners()[0];
        return WorldToScreen(corner, screens.GetUICamera()).x / UIKits::GetCanvasScaler();
    };
    // The inset of 90 is added to a margin of 40 units.
    CHECK(left("campTab") == doctest::Approx(130));
    CHECK(left("walk") == doctest::Approx(130));
}

TEST_CASE_FIXTURE(
    SampleScreens, "screens: a panel that closes on one thumb's tap ignores the other's in the same frame") {
    SceneObject& events = Scenes::Active().Add("events");
    events.Add<MorvaneUIInputMode>();
    events.Add<EventSystem>();
    screens.Define<HomePanel>(PanelId::Home);
    auto& home = *As<HomePanel>(screens.ShowUI(PanelId::Home));
    game.Run(30);

    int choices = 0;
    // The handler closes the panel while the second tap is still to be delivered, which is the
    // situation under test.
    home.battleChosen.Add(&home, [&](bool) {
        ++choices;
        home.Close();
    });
    theInput.PressTouch(0, morvane::Player::CenterOf(home.Widget("fight")));
    theInput.PressTouch(1, morvane::Player::CenterOf(home.Widget("duel")));
    game.Run(2);
    // Both thumbs are lifted before the next frame, so the two taps are completed in the same one.
    theInput.ReleaseTouch(0);
    theInput.ReleaseTouch(1);
    game.Run(1);
    CHECK(choices == 1);
}

TEST_CASE_FIXTURE(SampleScreens, "screens: tips that come together are shown one after the other") {
    screens.Define<TipPanel>(PanelId::Tip);
    auto& tip = *As<TipPanel>(screens.ShowUI(PanelId::Tip));
    tip.SayNext("first");
    tip.SayNext("second");
    // After 30 frames the first tip is still up, after 80 the second has followed it, and after
    // 130 the queue is empty and the panel gone.
    game.Run(30);
    const auto* text = tip.View()->GetWidget<UIText>("text");
    CHECK(text->GetText() == "first");
    game.Run(50);
    CHECK(text->GetText() == "second");
    game.Run(50);
    CHECK(!tip.IsVisible());
}

TEST_CASE_FIXTURE(SampleScreens, "locks and dots: a cell that is used again shows only what belongs to its new item") {
    constexpr Color Orange{0.95f, 0.7f, 0.3f}, Gray{0.6f, 0.6f, 0.64f};
    const GameUI& ui = game.Framework<ScreensFramework>().ui;
    ui.locks->Init();
    // Created inactive, so that the listeners find their settings complete when the cell is
    // activated further down.
    SceneObject& cell = screens.GetStaticUIRoot()->Owner().AddChild("cell", false);
    auto& face = cell.Add<UIImage>();
    face.SetColor(Orange);
    auto& reveal = cell.Add<TweenAnimation>();
    reveal.property = ETweenPropertyType::Scale;
    reveal.from.setVector3({2, 2, 2});
    reveal.to.setVector3(Vector3::One);
    auto& lock = cell.Add<UnLockListener>();
    lock.info = {FeatureId::Forge, 0};
    lock.grayColor = Gray;
    lock.unlockTween = &reveal;
    auto& button = cell.Add<EventTriggerListener>();
    // Ties the button to the lock, which can then hold back clicks.
    button.btnUnLockData = {&lock, true};
    auto& dot = cell.Add<RedDotListener>();
    dot.RedObj = &cell.AddChild("dot");
    cell.SetActive(true);

    int clicks = 0, tips = 0;
    button.onClick.Add(&cell, [&](auto&&...) { ++clicks; });
    ui.locks->tipShown.Add(&cell, [&](const std::string&) { ++tips; });
    PointerData pointer;
    // While the lock is closed, a click must end in a tip and not reach onClick.
    button.OnPointerClick(pointer);
    CHECK(clicks == 0);
    CHECK(tips == 1);
    CHECK(face.GetColor() == Gray);

    // The clone is made while the cell is gray, so the lock in the copy never saw the orange.
    SceneObject& copy = cell.Clone(cell.Parent()); // its own colour is not known, but it must not stay gray
    copy.Get<UnLockListener>()->info.id = 0;
    copy.Get<UnLockListener>()->RefreshState();
    CHECK(copy.Get<UIImage>()->GetColor() != Gray);

    lock.info.id = 0; // an item without a lock
    lock.RefreshState();
    // These frames would give a reveal time to start. It begins at double size, so the check of
    // the scale below shows that none was played for an item without a lock.
    game.Run(2);
    button.OnPointerClick(pointer);
    CHECK(clicks == 1);
    CHECK(face.GetColor() == Orange);
    CHECK(cell.GetTransform().LocalScale() == Vector3::One);

    for (const int item : {0, 1})
        ui.dots->Register(
            0, item, [item] { return item == 0; }, false);
    // The dot was active before its condition was registered, so the registration itself must
    // reach it.
    CHECK(dot.RedObj->IsActiveSelf());
    dot.RedType = 1;
    dot.ForceBind();
    // Updates the entry to which the dot was bound before. Its condition still holds, so a binding
    // left over would light the dot again.
    ui.dots->UpdateRedDot(0, 0);
    CHECK_FALSE(dot.RedObj->IsActiveSelf());
}

TEST_CASE("UI adapter: shifts the authored offsets by the insets, however often it is applied") {
    using enum UIAdapter::EAdapterType;
    UIAdapter::AdapterLeft = 40;
    UIAdapter::AdapterRight = 30;
    UIAdapter::AdapterBottom = 8;
    UIAdapter::AdapterTop = 6;

    // The rectangle starts with offsets of -50 and 50. Offset adds the left and bottom insets to
    // both corners: -50 + 40 = -10 and -50 + 8 = -42, then 90 and 58. OffsetSizeLeft moves only
    // the lower corner, so the size changes.
    const std::tuple<UIAdapter::EAdapterType, Vector2, Vector2> cases[] = {{Offset, {-10, -42}, {90, 58}},
        {OffsetAndKeepSize, {-10, -48}, {60, 52}}, {OffsetSizeLeft, {-10, -42}, {50, 50}},
        {OffsetSizeRight, {-50, -50}, {60, 52}}};
    for (const auto& [type, min, max] : cases) {
        SceneObject& object = Scenes::Active().Add("safe", false);
        const UIRect& rect = UIRect::Of(object);
        auto& adapter = object.Add<UIAdapter>();
        adapter.AdapterType = type;
        object.SetActive(true);
        // Activation has already applied the insets once. This second call must start from the
        // authored offsets again and not add to the shifted ones.
        adapter.UpdateAdpter();

        CHECK(rect.OffsetMin() == min);
        CHECK(rect.OffsetMax() == max);
    }
}

TEST_CASE("UI record: keeps only what differs between the orientations, and switches it") {
    SceneObject& object = Scenes::Active().Add("panel");
    UIRect::Of(object);
    UIRect& child = UIRect::Of(object.AddChild("child"));
    auto& record = object.Add<UIRecord>();

    record.RecordLandscapeData();
    UIKits::SetAnchor(child, AnchorPresets::MiddleRight, 10, 20);
    record.RecordPortraitData();
    record.CompareData();
    // Both orientations were recorded for the panel and its child, but only the child was changed
    // in between, so a single entry remains.
    CHECK(record.vDataPortrait.size() == 1);

    record.OnLandscape();
    // The middle anchor is the one the child had when the landscape data was recorded, so
    // switching has to restore it from the record.
    CHECK(child.AnchorMin() == Vector2{0.5f, 0.5f});
    record.OnPortrait();
    CHECK(child.AnchorMin() == Vector2{1, 0.5f});
    CHECK(child.AnchoredPosition() == Vector2{10, 20});
}
