/*
 * Checks the guide's mask on a small stage, by its pixels and by raycasts, and then the whole
 * tutorial in a running game. MaskStage paints a black mask over white, so a white pixel is one
 * seen through the hole, and Blocks tells whether a click at a point would land on the mask. The
 * mask cases compare the two, measure the hole for each shape and number widgets that let clicks
 * through. The last case plays gestures frame by frame and looks at what the home panel and its
 * hero list made of them.
 */
#include "engine/ui/core/CanvasScaler.h"
#include "engine/ui/events/UIRaycast.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "engine/ui/Stage.h"
#include "partial/ScreensFramework.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "ui/guide/GuideGuid.h"
#include "ui/guide/GuideHighlightMask.h"
#include "ui/home/HeroList.h"
#include "ui/home/HomePanel.h"
#include "ui/PanelIds.h"
#include "ui/Player.h"

#include <doctest/doctest.h>

using namespace morvane;
using Guide::GuideHighlightMask;

namespace {

// A black mask over a white screen, designed for 400 x 300.
struct MaskStage {
    // The screen has half the size of the design, so one pixel is 2 x 2 canvas units. Places are
    // given from the middle of the canvas.
    Stage stage{200, 150};
    Material& material = Material::Make("mask", *Shader::Find("UI/GuideMask"));
    UIRect& widget = stage.Add<UIImage>({41, 23, 90, 50}).GetRect();
    GuideHighlightMask& mask = stage.Add<GuideHighlightMask>({-1000, -1000, 2000, 2000});

    MaskStage() {
        stage.root.Add<CanvasScaler>().referenceResolution = {400, 300};
        mask.SetColor(Color::Black);
        mask.SetMaterial(&material);
        mask.SetRootCavas(&stage.canvas, nullptr);
        mask.SetShape(GuideHighlightMask::EShape::Box);
        mask.SetTarget(&widget);
        Stage::Step();
    }
    // The material is not part of the stage, so it is destroyed here by hand.
    ~MaskStage() {
        DestroyNow(&material);
        DestroyDue();
    }

    bool Blocks(const Vector2& screen) const {
        std::vector<UIHit> hits;
        RaycastUI(screen, hits);
        return !hits.empty() && hits[0].graphic == &mask;
    }
    // Steps the stage first, so that changes made just before are in the picture. The image starts
    // out white and takes the present screen size.
    static Image Picture() {
        Stage::Step();
        Image image(theScreen.width, theScreen.height, {255, 255, 255, 255});
        CanvasPainter().Paint(image);
        return image;
    }
    // Counts pure white pixels, 4 square units each. A pixel that the edge darkens is left out, so
    // the area is slightly uncertain and callers compare with a tolerance.
    static float HoleArea() { // in canvas units
        return 4.0f * static_cast<float>(std::ranges::count(Picture().pixels, Color32{255, 255, 255, 255}));
    }
};

// The number is set after the widget was added, so OnAdd is called again by hand to have it found
// under that number.
Guide::GuideGuid& AddNumbered(Stage& stage, const Rect& place, int guid) {
    auto& widget = stage.Add<Guide::GuideGuid>(place);
    widget.Guid = guid;
    Guide::GuideGuidUtl::OnAdd(&widget);
    return widget;
}

}

TEST_CASE_FIXTURE(MaskStage, "guide mask: a click passes where the settled hole is seen, and in its rounded corners") {
    SUBCASE("a plain widget") {}
    SUBCASE("a stretched and scaled widget") {
        widget.SetAnchors({0.1f, 0.2f}, {0.4f, 0.3f});
        widget.SetPivot({0, 1});
        widget.SetLocalScale({0.7f, 1.3f, 1});
    }
    widget.SetAnchoredPosition({41.3f, 23.3f});
    mask.SetSpeed(20);

    // The screen changes size and proportions while the mask is in use, and the 40 steps let the
    // moving hole settle before it is measured.
    for (const Vector2Int size : {Vector2Int{200, 150}, Vector2Int{120, 160}}) {
        theScreen = {size.x, size.y};
        for (int frame = 0; frame < 40; ++frame) Stage::Step();

        const Image picture = Picture();
        int open = 0, blocked = 0, corners = 0;
        for (int y = 0; y < size.y; ++y)
            for (int x = 0; x < size.x; ++x) {
                // The click is tried at the pixel's centre, hence the 0.5. A visible pixel that
                // refuses it is an error, while a dark one that lets it pass is accepted for the
                // few pixels of the rounded corners.
                const bool isSeen = picture(x, y).r == 255;
                const bool passes = !Blocks({static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f});
                open += isSeen;
                blocked += isSeen && !passes;
                corners += !isSeen && passes;
            }
        CHECK(blocked == 0);
        CHECK(corners < 40);
        // Keeps the checks above from passing with no hole at all.
        CHECK(open > 300);
    }
}

TEST_CASE_FIXTURE(MaskStage, "guide mask: each shape has its area, and the hole shrinks from the screen's size") {
    using enum GuideHighlightMask::EShape;
    constexpr float Pi = 3.14159f;
    // The widget is 90 x 50. The diamond has half of its area, the small circle has the radius 25,
    // half the short side, and the large one passes through the corners, so its squared radius is
    // 45 * 45 + 25 * 25.
    for (const auto& [shape, area] : {std::pair{None, 0.0f}, {Box, 4500}, {Diamond, 2250}, {SmallCircle, Pi * 25 * 25},
             {Circle, Pi * (45 * 45 + 25 * 25)}}) {
        mask.SetShape(shape);
        CHECK(HoleArea() == doctest::Approx(area).epsilon(0.05));
    }

    mask.SetShape(Box);
    mask.SetTarget(nullptr);
    CHECK(HoleArea() == 0);
    mask.Set3DTarget({10, 10});
    CHECK(HoleArea() == doctest::Approx(200 * 200).epsilon(0.01));
    // The hole is 100 x 100 pixels and wholly on the screen, so it must contain the middle, yet
    // the click is blocked: a 3D target is shown but not opened.
    CHECK(Blocks({100, 75}));

    mask.SetSpeed(5);
    mask.SetTarget(&widget);
    Stage::Step();
    // Half the width starts at 200, half the canvas, and heads for 45, half the widget. One step
    // at speed 5 covers a tenth of the way: 200 - 15.5 = 184.5.
    CHECK(material.Get<float>("_SliderX") == doctest::Approx(200 - 0.1 * (200 - 45)));
}

TEST_CASE_FIXTURE(MaskStage, "guide mask: lets clicks through to a second widget that registers later") {
    constexpr Vector2 Hole{140, 100}, Second{50, 50}, Elsewhere{10, 140};
    mask.SetClick(false);
    CHECK(Blocks(Hole));

    // No widget has the number 8 yet, and until one registers the mask lets clicks through
    // everywhere.
    mask.EnablePenetrate(true, 8);
    CHECK_FALSE(Blocks(Elsewhere));

    auto& earlier = AddNumbered(stage, {0, 0, 1, 1}, 8);
    auto& later = AddNumbered(stage, {-120, -70, 40, 40}, 8);
    // Both widgets share the number, and removing the first must leave the second one registered.
    DestroyNow(&earlier.Owner());
    CHECK(Blocks(Elsewhere));
    CHECK_FALSE(Blocks(Second));

    // An inactive widget can still be found. Only its destruction takes it out.
    later.Owner().SetActive(false);
    CHECK(Guide::GuideGuidUtl::FindGuide(8) == &later);
    DestroyNow(&later.Owner());
    CHECK(Guide::GuideGuidUtl::FindGuide(8) == nullptr);
}

TEST_CASE("tutor: the first visit leads to the battle, refuses other taps, and is not repeated") {
    // Declared before the game, so the folder is removed only after the game that uses it is gone.
    TempFolder folder;
    SmallGame game(folder / "game", "game/content", ScreensFramework::type);
    ::Player events;
    auto& framework = game.Framework<ScreensFramework>();
    const GameUI& ui = framework.ui;
    ui.DefinePanels();
    ui.screens->StartUp();
    ui.tutor->LoadGuides();
    // Runs the game one frame at a time until the gesture is finished.
    auto play = [&](Routine gesture) {
        const RoutineRef playing = framework.StartCoroutine(std::move(gesture));
        while (playing) game.Run(1);
    };

    ui.screens->SetScreenOrientation(ScreenOrientation::Portrait);
    auto& home = *ui.screens->CastShowUI<HomePanel>();
    int fights = 0;
    home.battleChosen.Add(&home, [&fights](bool) { ++fights; });
    game.Run(30);
    play(morvane::Player::Tap(morvane::Player::CenterOf(home.Widget("fight"))));
    // The guide is pointing elsewhere, so the tap on the fight button does not reach it.
    CHECK(fights == 0);

    // The hero that the player is shown stays in view when the phone is turned, and can't be dragged out of the list.
    play(morvane::Player::Tap(morvane::Player::CenterOf(ui.tutor->Target())));
    game.Run(30);
    ui.screens->SetScreenOrientation(ScreenOrientation::LandscapeLeft);
    game.Run(30);
    const Vector2 shown = morvane::Player::CenterOf(ui.tutor->Target());
    play(morvane::Player::Drag(shown, shown + Vector2{0, 600}, 0.3));

    ui.tutor->OnGuideStatus(99, false); // the late end of another guide must not stop this one
    play(morvane::Player::FollowGuides(ui.tutor));
    CHECK(fights == 1);
    CHECK(home.View()->Owner().GetInChildren<HeroList>(true)->Chosen() == 40); // far below the list's first page
    CHECK_FALSE(ui.screens->IsShow(PanelId::Guide));

    // The finished guide was recorded, so loading the guides again and showing the panel again
    // must not start it.
    ui.tutor->LoadGuides(); // as at the next start
    home.Hide();
    home.Show();
    CHECK_FALSE(ui.tutor->IsBusy());

    // Without a guide, the list takes long presses, which choose no hero, and drags.
    game.Run(30);
    const auto& heroes = *home.View()->Owner().GetInChildren<HeroList>();
    auto& list = *heroes.Owner().Get<ListView>();
    const Vector2 hero = morvane::Player::CenterOf(As<UIRect>(list.GetItemByIndex(43)));
    play(morvane::Player::Press(hero));
    game.Run(15);
    play(morvane::Player::Release());
    // The long press shows the caption of hero 43, but hero 40 stays chosen.
    CHECK(heroes.caption->GetText().starts_with("Archer 43"));
    CHECK(heroes.Chosen() == 40);

    const int first = list.StartIdx();
    play(morvane::Player::Drag(hero, hero + Vector2{0, 150}, 0.5));
    CHECK(list.StartIdx() > first);
}
