/*
 * Stops the game clock and checks that interface motion still reaches its end: the entry
 * animations of grid and list items, the first selection of a carousel and a fan, an alpha fade
 * and a fill bar. The fixture freezes the global clock before a test body runs and lets it go
 * afterwards. Each body builds its widgets, waits, and compares end values, so a motion driven by
 * scaled time would still stand at its start.
 */
#include "ui/input/InputStage.h"
#include "ui/widgets/list/GridListBox.h"
#include "ui/widgets/list/ListView.h"
#include "ui/widgets/motion/ScaleTween.h"
#include "ui/widgets/motion/SmallTweens.h"
#include "ui/widgets/ring/CricleList.h"
#include "ui/widgets/ring/SectorList.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {

struct PausedStage : InputStage, Tracked {
    PausedStage() {
        theClock.timeScale = 0;
        ModuleManager::isFrameworkHeld = true; // or the framework sets the time scale
    }
    // The clock and the flag are global, so a test that left them set would freeze the tests that
    // run after it.
    ~PausedStage() {
        theClock.timeScale = 1;
        ModuleManager::isFrameworkHeld = false;
    }
    SceneObject& AddItem(SceneObject& parent) {
        SceneObject& item = parent.AddChild("item");
        UIRect::Of(item).SetAnchors({0, 1}, {0, 1});
        return item;
    }
};

}

TEST_CASE_FIXTURE(PausedStage, "paused game: the items of grids, lists, rings and fans appear") {
    auto& scroll = stage.Add<ScrollView>({-200, -150, 400, 300});
    SceneObject& content = AddItem(scroll.Owner());
    scroll.SetContent(&UIRect::Of(content));
    // The item starts at scale 0 and is full size at 0.3, so a cell whose tween did not advance
    // fails the check for scale 1 below.
    AddItem(content).Add<ScaleTween>().ScaleCurve = {{0, 0}, {0.3f, 1}};
    auto& grid = scroll.Owner().Add<GridListBox>();
    grid.m_Direction = 1;
    grid.m_Row = 3;
    grid.Init({this, [](SceneObject*, int) {}});
    grid.ShowList(9);

    auto& list = stage.Add<ListView>({-150, -150, 300, 300});
    list.SetContent(&UIRect::Of(list.Owner().AddChild("content")));
    list.prefab(&UIRect::Of(AddItem(stage.root)));
    list.enterScale = true;
    list.enterScaleAnimation = {{0, 0}, {0.2f, 1}};
    list.InitAndShow(5, {this, [](int, UISerialized*) {}});

    auto& ring = stage.Add<CricleList>({});
    auto& fan = stage.Add<SectorList>({});
    ring.Template = fan.Template = &AddItem(stage.root);
    ring.Init(5, 1);
    fan.Init(5, 2, {this, [](auto&&...) {}});

    Wait(100);
    CHECK(grid.CellInfos()[0].obj->GetTransform().LocalScale().x == 1);
    CHECK(list.GetItemByIndex(0)->LocalScale().x == 1);
    CHECK(ring.CurrentSelectIndex() == 1);
    CHECK(fan.CurrentSelectId() == 2);
}

TEST_CASE_FIXTURE(PausedStage, "paused game: fades and bars end") {
    auto& group = Add<CanvasGroupTween>({});
    group.canvasGroup = &group.Owner().Add<AlphaGroup>();
    group.AlphaCurve = {{0, 0}, {0.3f, 1}};
    group.Play();

    auto& fill = Add<ImageFillAmountTween>({});
    fill.Max = fill.Cur = 50;
    fill.SetTweenMode(true);
    fill.SetEnable(true);

    Wait(200);
    CHECK(group.canvasGroup->alpha == 1);
    CHECK(fill.Value == 50);
}
