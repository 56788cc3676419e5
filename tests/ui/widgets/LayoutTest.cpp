/*
 * Checks layouts, tab boxes, look switching and object pools, mostly by comparing positions and
 * active flags with values computed by hand. RowStage supplies rows of known height and a trace of
 * callbacks, while ContentStage adds a game with content on disk for tests that need instances to
 * load over several frames. Many cases repeat the same call, since a layout that builds on its own
 * last result, or a reused object that keeps traces of its last user, shows up only the second
 * time.
 */
#include "config/settings/GlobalDefaultResources.h"
#include "engine/base/Log.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/Stage.h"
#include "partial/ScreensFramework.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "ui/input/LongPressTrigger.h"
#include "ui/panel/UISerialized.h"
#include "ui/tween/TweenerGroup.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/widgets/choice/SpecialUICustomBehaviour.h"
#include "ui/widgets/layout/CustomLayouts.h"
#include "ui/widgets/layout/ObjPool.h"
#include "ui/widgets/layout/TabBox.h"
#include "ui/widgets/layout/TaskLayouts.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {

struct RowStage : Tracked {
    Stage stage;

    UIRect* Row(float height, SceneObject* parent = nullptr) {
        return &stage.Add<UIImage>({0, 0, 200, height}, parent).GetRect();
    }
    // Rows are placed downwards with negative y, so the sign is turned to let the checks add up
    // heights.
    static float DepthOf(const Ref<UIRect>& row) { return -row->AnchoredPosition().y; }
};

// The counter is shared by all instances and outlives a test, so a test has to reset it before
// counting.
struct CountingTab : TabBox::Item {
    static inline int starts = 0;
    bool removesItself = false;

    void Start() override { ++starts; }
    void Update(float) override {
        // Deletes the tab from inside its own update, so the box must cope with its list changing
        // while tabs are being updated.
        if (removesItself) tabBox->DelTab(this);
    }
};

// Members are built in this order and destroyed in reverse, so the folder exists before the game
// uses it and outlasts it.
struct ContentStage {
    TempFolder folder;
    SmallGame game{folder / "game", "game/content", ScreensFramework::type};
    Stage stage{40, 40};
};

}

TEST_CASE_FIXTURE(RowStage, "fight task layout: matches positions computed by hand, however often it runs") {
    auto& layout = stage.Add<FightTaskLayout>({0, 0, 300, 10});
    layout.MainTaskTopBar = Row(40);
    layout.MainTaskSubBar = {Row(60), Row(60), Row(60)};
    layout.FightTaskSubBar = {Row(50)};
    layout.MainTaskTimeBar = Row(24);
    layout.FightTaskTimeBar = Row(20);
    layout.EmptyMainTask = Row(70);
    layout.EmptyFightTask = Row(80);
    layout.MainTaskBg = &stage.Add<UIImage>({});
    layout.FightTaskBg = &stage.Add<UIImage>({});
    const float timerX = layout.MainTaskTimeBar->Position().x;

    // Some callbacks are left empty on purpose: the layout must skip those. The others write to
    // the trace, which also records their order.
    const FightTaskLayout::Callbacks callbacks{.mainHeader = {this, [](SceneObject*) { trace += "header "; }},
        .mainBar = {this, [](SceneObject*, int i) { trace += "bar" + std::to_string(i) + " "; }},
        .fightBar = {},
        .fightBackground = {this, [](SceneObject*) { trace += "fight "; }},
        .mainTimer = {this, [](SceneObject*) { trace += "timer "; }},
        .fightTimer = {}};
    // The second run must give the same numbers, which fails if a position is derived from the
    // previous layout.
    for (int run = 0; run < 2; ++run) {
        layout.UpdateUI(2, 0, callbacks);
        // The timer is reported right after the first bar and before the second.
        CHECK(Taken() == "header bar0 timer bar1 fight ");
        CHECK(DepthOf(layout.MainTaskTopBar) == 20);
        CHECK(layout.MainTaskBg->GetRect().Size().y == 130 + 30 + 30 + 24);
        // The background starts at depth 65 and is 214 high, so its middle lies at 65 + 107 = 172.
        CHECK(DepthOf(&layout.MainTaskBg->GetRect()) == 65 + 107);
        CHECK(DepthOf(layout.MainTaskSubBar[1]) == 90 + 65);
        CHECK(layout.MainTaskTimeBar->Position().x == timerX);
        CHECK(DepthOf(layout.MainTaskTimeBar) == 155 + 24 + 5 + 30 - 20);
        // Two tasks use two of the three bars, and the spare one is hidden.
        CHECK_FALSE(layout.MainTaskSubBar[2]->Owner().IsActiveSelf());

        CHECK(DepthOf(&layout.FightTaskBg->GetRect()) == 65 + 214 + 50 + 80);
        CHECK(DepthOf(layout.EmptyFightTask) == 85);
        CHECK(DepthOf(layout.FightTaskTimeBar) == 85 + 80 + 5 - 20);
        CHECK(UIRect::Of(layout.Owner()).Size() == Vector2{300, 409 + 80 + 25 + 30});
    }

    // Lays out while the timer bar is sliding in from 100 to the left. The layout must not take
    // that passing x for the bar's own, or the slide would end away from timerX.
    VeskTweenerParam slide(layout.MainTaskTimeBar.Get(), 0.1f, {-100}, {}, EEaseType::VESK_LINEAR, EQuationType(), 0);
    slide.property = ETweenPropertyType::Position;
    slide.useBackup = true;
    VeskTweenerManager::getInstance().addTween(slide, 0);
    layout.UpdateUI(1, 0, {});
    VeskTweenerManager::getInstance().update(200);
    CHECK(layout.MainTaskTimeBar->Position().x == timerX);

    log::Capture log;
    // Two fight tasks are asked for, but there is only one bar.
    layout.UpdateUI(0, 2, {});
    CHECK(log.Has("too few task bars"));

    FightTaskLayout::Callbacks destroying;
    // The first bar's callback destroys the layout in the middle of UpdateUI, which must then
    // return without using its own members again.
    destroying.mainBar = {this, [&layout](SceneObject*, int) { DestroyNow(&layout.Owner()); }};
    layout.UpdateUI(3, 1, destroying);
}

TEST_CASE_FIXTURE(RowStage, "reward layout: stacks the rows, and ends the yellow line below the last unlocked one") {
    using enum TaskRewardRowType;
    auto& layout = stage.Add<TaskRewardLayout>({0, 0, 300, 10});
    layout.TitleRow = Row(40);
    layout.NormalRow = {Row(60), Row(60)};
    layout.DivLineRow = {Row(4)};
    layout.ExtraRewardItemRow = Row(80);
    layout.MiddleBlueLine = Row(1);
    layout.MiddleYellowLine = Row(1);

    // Each pair is the number of unlocked rewards and the length of the yellow line. The 2 comes
    // twice to show that a repeat changes nothing, and 3, as many as there are reward rows in the
    // list, leaves no line.
    for (const auto& [unlocked, yellow] : {std::pair{0, 150}, {1, 220}, {2, 304}, {2, 304}, {3, 0}}) {
        layout.UpdateUI({}, unlocked, {TitleRow, NormalRow, DivLineRow, NormalRow, ExtraRewardItemRow});
        CHECK(DepthOf(layout.NormalRow[1]) == 234);
        CHECK(DepthOf(layout.ExtraRewardItemRow) == 334);
        CHECK(UIRect::Of(layout.Owner()).Size().y == 424);
        // The blue line is centred on the whole height: 424 / 2 = 212.
        CHECK(DepthOf(layout.MiddleBlueLine) == 212);
        CHECK(layout.MiddleYellowLine->Size().y == yellow);
        CHECK(layout.MiddleYellowLine->Owner().SiblingIndex() == 1);
    }

    // Rows missing from the new list are hidden, while those still in it stay active.
    layout.UpdateUI({}, 1, {TitleRow, NormalRow});
    CHECK(layout.TitleRow->Owner().IsActiveSelf());
    CHECK_FALSE(layout.ExtraRewardItemRow->Owner().IsActiveSelf());
}

TEST_CASE_FIXTURE(RowStage, "custom layouts: the count chooses the table") {
    auto& group = stage.Add<CustomLayoutGroup>({});
    const UIRect* rows[] = {Row(1, &group.Owner()), Row(1, &group.Owner()), Row(1, &group.Owner())};
    // An inactive child is neither counted nor placed. Two children remain, so the second table
    // applies, and the third row takes its second entry.
    rows[1]->Owner().SetActive(false);
    group.customs = {{{{}, {}, {}}}, {{{{1, 2}, {3, 4}}, {{5, 6}, {7, 8}}}}};
    group.Refresh();
    CHECK(rows[1]->Size() == Vector2{200, 1});
    CHECK(rows[2]->AnchoredPosition() == Vector2{5, 6});
    CHECK(rows[2]->Size() == Vector2{7, 8});

    auto& location = stage.Add<CustomLayoutLocation>({});
    location.components = {Row(1), &stage.Add<UISerialized>({}), nullptr};
    // A count of 1 lists components 1, 2 and 40: the second of these is null and the last is out
    // of range, and both are passed over. A count of 2 lists component 0 alone.
    location.customs = {{1, {1, 2, 40}}, {2, {0}}};
    // No entry exists for 0, so the result is null and the components shown before are hidden. The
    // final 1 checks that they come back.
    for (const int count : {1, 2, 0, 1}) {
        CHECK((location.SetCustom(count) != nullptr) == (count > 0));
        CHECK(location.components[0]->Owner().IsActiveSelf() == (count == 2));
        CHECK(location.components[1]->Owner().IsActiveSelf() == (count == 1));
    }

    auto& grid = stage.Add<GridCustomLayoutGroup>({0, 0, 500, 500});
    const UIRect* cells[] = {Row(1, &grid.Owner()), Row(1, &grid.Owner()), Row(1, &grid.Owner())};
    grid.SetConstraint(GridConstraint::FixedColumnCount);
    grid.customs = {{3, 2, {30, 20}, {0, 5}}};
    grid.SetGridCount(3);
    // There is no entry for 4, so the settings for 3 stay in force: two columns, cells 20 high and
    // 5 between rows, which puts the third cell 25 below the first.
    grid.SetGridCount(4);
    Stage::Step();
    CHECK(cells[2]->AnchoredPosition() - cells[0]->AnchoredPosition() == Vector2{0, -25});
}

TEST_CASE_FIXTURE(RowStage, "fitter with a minimum: raises only a fitted side") {
    auto& fitter = stage.Add<ContentSizeFitterExpand>({0, 0, 50, 50});
    auto& element = fitter.Owner().Add<LayoutElement>();
    fitter.MinSize = 200;
    fitter.SetFitMode(Axis::Horizontal, FitMode::PreferredSize);
    // A preferred width of 150 is raised to the minimum of 200, and 260 is kept. The height is not
    // fitted, so it stays at 50 although that is below the minimum.
    for (const auto& [preferred, width] : {std::pair{150.0f, 200.0f}, {260, 260}}) {
        element.SetPreferredSize(Axis::Horizontal, preferred);
        Stage::Step();
        CHECK(fitter.GetRect().Size() == Vector2{width, 50});
    }
}

TEST_CASE_FIXTURE(ContentStage, "tab box: a tab removed before its instance arrives leaves no orphan") {
    auto& box = stage.Add<GridBox>({});
    box.strPrefabFile = "Assets/UI/Title.prefab";
    SUBCASE("from a file") {}
    SUBCASE("from a prefab") {
        box.sourceType = TabBox::EType::Prefab;
        box.refPrefab = &stage.Add<UIImage>({}).Owner();
    }
    CountingTab::starts = 0;
    // An instance that arrives after its tab or box has gone would be left among the scene's
    // roots.
    const size_t roots = Scenes::Active().Roots().size();

    // Removed at once, before the game has run and its instance could arrive.
    box.DelTab(box.AddTab<CountingTab>());
    CountingTab* first = box.AddTab<CountingTab>();
    box.AddTab<CountingTab>();
    auto& doomed = stage.Add<GridBox>({});
    doomed.strPrefabFile = box.strPrefabFile;
    doomed.AddTab<CountingTab>();
    DestroyNow(&doomed.Owner());
    game.Run(10);
    // Of the four tabs added, only the two that still exist may start.
    CHECK(CountingTab::starts == 2);
    CHECK(Scenes::Active().Roots().size() == roots);
    REQUIRE(box.Owner().Children().size() == 2);

    const Transform* second = box.GetItemByIndex(1);
    first->removesItself = true;
    // The first tab deletes itself during this frame, so the second one moves up to index 0.
    game.Run(1);
    CHECK(box.GetIndexByItem(&second->Owner()) == 0);
    box.Clear(true);
    game.Run(1);
    CHECK(box.Owner().Children().empty());
}

namespace {
// Fills a box that sits on the tab's own element, so a reused element would collect more icons if
// the earlier ones were not cleared.
struct TabWithIcons : TabBox::Item {
    void Start() override {
        for (int icon = 0; icon < 2; ++icon) pAble->GetComponent<GridBox>()->AddTab<TabBox::Item>();
    }
};
}

TEST_CASE_FIXTURE(ContentStage, "tab box: an element's second user finds nothing of the first one") {
    SceneObject& prefab = stage.Add<GridBox>({}).Owner();
    prefab.Get<GridBox>()->sourceType = TabBox::EType::Prefab;
    prefab.Get<GridBox>()->refPrefab = &stage.Add<UIImage>({}).Owner();
    prefab.Add<AlphaGroup>();
    prefab.Add<LongPressTrigger>();
    VeskTweenerParam fade(nullptr, 0.1f, {1}, {0}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
    fade.property = ETweenPropertyType::Alpha;
    prefab.Add<TweenerGroup>().Groups.emplace_back().Propertys = {fade};

    auto& box = stage.Add<GridBox>({});
    box.sourceType = TabBox::EType::Prefab;
    box.refPrefab = &prefab;
    int presses = 0;
    const SceneObject* first = nullptr;
    for (int use = 0; use < 2; ++use) {
        box.AddTab<TabWithIcons>();
        game.Run(10);
        REQUIRE(box.GetItemByIndex(0));
        SceneObject& element = box.GetItemByIndex(0)->Owner();
        // The second tab must get the very same object, or the checks below would prove nothing
        // about reuse.
        if (use == 1) CHECK(&element == first);
        first = &element;
        // Two icons and not four: those of the first user are gone. The alpha is back at 1
        // although the fade below left it at 0.
        CHECK(element.Children().size() == 2);
        CHECK(element.Get<AlphaGroup>()->alpha == 1);

        auto* listener = element.Get<LongPressTrigger>();
        listener->OnLongpress.Add(&box, [&presses](SceneObject*) { ++presses; });
        listener->OnLongpress.Raise(&element);
        // A listener left over from the first use would be called as well, and the second round
        // would count 3 instead of 2.
        CHECK(presses == use + 1);

        element.Get<TweenerGroup>()->Play(0, true);
        // Carries the 0.1 second fade past its end, which leaves a changed alpha for the next use
        // to find.
        VeskTweenerManager::getInstance().update(200);
        CHECK(element.Get<AlphaGroup>()->alpha == 0);
        box.DelTab(0);
    }
}

TEST_CASE_FIXTURE(
    ContentStage, "looks: the special look grays a panel out, and the normal one restores what it lists") {
    using enum SpecialUICustomBehaviour::CustomOperateType;
    game.Framework<ScreensFramework>().screens().StartUp();
    auto& looks = stage.Add<SpecialUICustomBehaviour>({});
    auto& image = stage.Add<UIImage>({-100, -100, 200, 200}, &looks.Owner());
    // The list greys the whole panel, colours the image red and moves it. The entry without a
    // target must be skipped.
    looks.vSpecialUI = {{&looks, Gray, true, {}, {}}, {&image, Color, false, {1, 0, 0, 1}, {}},
        {&image.GetRect(), AnchorPosition, false, {}, {3, 4, 5}}, {nullptr, Active, false, {}, {}}};
    looks.vNormalUI = {{&looks, Gray, false, {}, {}}};
    auto paint = [&] {
        // A frame runs first, so that the changes have reached the graphics before they are
        // painted.
        game.Run(1);
        Image picture(40, 40);
        CanvasPainter().Paint(picture);
        return picture(20, 20);
    };

    looks.OnSpecial();
    // Full red turned to grey by the usual weight of 0.299 is 255 * 0.299, or about 76, in each
    // channel.
    CHECK(paint() == Color32{76, 76, 76, 255});
    looks.OnNormal();
    // The normal list only lifts the grey, so the red colour and the position set by the special
    // look remain.
    CHECK(paint() == Color32{255, 0, 0, 255});
    CHECK(image.GetRect().AnchoredPosition() == Vector2{3, 4});
}

TEST_CASE("object pool: a second release is reported, and the object is handed out only once") {
    ObjPool<int> pool(nullptr, [](int& value) { ++value; });
    int* first = pool.Get();
    *first = 0;
    log::Capture log;
    pool.Release(first);
    pool.Release(first);
    CHECK(log.Has("already released"));
    // The second release must not be counted, or the number of active objects would be wrong.
    CHECK(pool.countActive() == 0);

    CHECK(pool.Get() == first);
    // The pool's function has run once since the value was set to 0, so the refused release did
    // not run it again.
    CHECK(*first == 1);
    int* second = pool.Get();
    // Had the object been stored twice, this Get would have returned it again, and the total would
    // still be 1.
    CHECK(pool.countAll() == 2);
    pool.Release(first);
    pool.Release(second);

    std::vector<int>* list = ListPool<int>::Get();
    list->resize(5);
    ListPool<int>::Release(list);
    // The same vector comes back, emptied of the five elements it had when it was released.
    REQUIRE(ListPool<int>::Get() == list);
    CHECK(list->empty());
    ListPool<int>::Release(list);
}
