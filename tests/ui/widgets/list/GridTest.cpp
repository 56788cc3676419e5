/*
 * Tests for the grid, ring and guide widgets and the small tweens around them, each on a Stage
 * that is stepped frame by frame. GridStage sets up a scroll view with a grid whose fill callback
 * notes each cell's data in a map, so a test can compare what a cell was told with where it
 * stands. A test changes a widget, lets frames pass with Step, or with Play where
 * VeskTweenerManager's tweens take part, and then checks positions, scales or counts. The numbers
 * of frames matter: they let an effect finish or catch it halfway.
 */
#include "engine/base/Log.h"
#include "engine/render/Material.h"
#include "engine/ui/graphics/CanvasPainter.h"
#include "engine/ui/layout/GridGroup.h"
#include "engine/ui/layout/LinearGroup.h"
#include "engine/ui/Stage.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/tween/Tweener.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/widgets/layout/ClipRects.h"
#include "ui/widgets/list/DynamicGridBoxMgr.h"
#include "ui/widgets/list/GridListBox.h"
#include "ui/widgets/list/GuideContainers.h"
#include "ui/widgets/list/ListView.h"
#include "ui/widgets/motion/ScaleTween.h"
#include "ui/widgets/motion/SmallTweens.h"
#include "ui/widgets/ring/CricleList.h"
#include "ui/widgets/ring/Rotary3DList.h"
#include "ui/widgets/ring/SectorList.h"

#include <doctest/doctest.h>
#include <random>
#include <set>

using namespace morvane;

namespace {

void Step(int frames) {
    for (; frames > 0; --frames) Stage::Step();
}

// A grid of three cells a line, 100 x 100 and 10 apart, in a view of 400 x 400.
struct GridStage : Tracked {
    Stage stage{800, 800};
    ScrollView& scroll = stage.Add<ScrollView>({-200, -200, 400, 400});
    UIRect& content = UIRect::Of(scroll.Owner().AddChild("content"));
    GridListBox& grid = scroll.Owner().Add<GridListBox>();
    std::map<const SceneObject*, int> filled;
    // Added to the index at each fill; raising it makes data from older fills recognisable as
    // stale.
    int version = 0;

    explicit GridStage(int direction = 1) {
        // With both anchors at the top left corner, the content's anchored position tells the
        // distance scrolled: y grows on a vertical grid, x falls on a horizontal one.
        content.SetAnchors({0, 1}, {0, 1});
        scroll.SetContent(&content);
        scroll.movementType = MovementType::Unrestricted;

        SceneObject& cell = content.Owner().AddChild("cell");
        UIRect::Of(cell).SetAnchors({0, 1}, {0, 1});
        cell.Add<ScaleTween>().ScaleCurve = {{0, 0}, {0.1f, 0.5f}, {0.2f, 1.1f}, {0.3f, 1}};

        grid.m_Direction = direction;
        grid.m_Row = 3;
        grid.m_Spacing = 10;
        // The grid counts from 1 in this callback, while CellInfos and the tests count from 0.
        grid.Init({this, [this](SceneObject* item, int number) { filled[item] = number - 1 + version; }});
    }
};

}

TEST_CASE("grid list: under random use every visible cell shows once, in its place, with current data") {
    std::mt19937 random(2);
    auto pick = [&](int count) { return static_cast<int>(random() % count); };

    for (int direction = 0; direction < 2; ++direction) {
        GridStage stage(direction);
        const Vector2 forward = direction ? Vector2{0, 1} : Vector2{-1, 0};
        int count = 0;

        for (int step = 0; step < 400; ++step) {
            // The first step has to show a list, as the other actions need one. A count of 0 can
            // come up and leaves an empty grid.
            const int action = step == 0 ? 0 : pick(5);
            if (action == 0) stage.grid.ShowList(count = pick(90));
            // Targets run from -5 to 94 while a list has at most 89 cells, so some lie before its
            // start or behind its end.
            if (action == 1) stage.grid.ScrollToCell(pick(100) - 5, {});
            // Indices stay below 90, so after a step of 100 a cell that missed the update gets a
            // negative key below and cannot pass for another one.
            if (action == 2) stage.version += 100;
            if (action == 2) stage.grid.UpdateList();
            if (action >= 3)
                stage.content.SetAnchoredPosition(stage.content.AnchoredPosition() + forward * (pick(600) - 250.0f));
            Step(1);

            std::map<int, Vector3> shown;
            // The key is the index that the cell was last filled with. emplace refuses a key that
            // exists, so two active cells for one index fail here.
            for (const SceneObject* cell : stage.content.Owner().Children())
                if (cell->IsActiveSelf())
                    REQUIRE(shown.emplace(stage.filled.at(cell) - stage.version, cell->GetTransform().LocalPosition())
                                .second);

            for (int index = 0; index < count; ++index) {
                const float along = index / 3 * 110 + 50, across = index % 3 * 110 + 50;
                const float inView = along - Dot(stage.content.AnchoredPosition(), forward);
                // A centre less than 50 outside the view of 400 still has part of its cell inside.
                // Cells farther out may exist or not.
                if (inView > -50 && inView < 450)
                    REQUIRE(shown.at(index) == (direction ? Vector3{across, -along, 0} : Vector3{along, -across, 0}));
            }
            // The view touches at most five lines of 110, or 15 cells, so 18 leaves one line to
            // spare. Hidden children count too, which forces the grid to reuse cells.
            REQUIRE(stage.content.Owner().Children().size() <= 18);
        }
    }
}

TEST_CASE_FIXTURE(
    GridStage, "grid list: far cells pop in at once after a refresh, and the others close a hidden cell's gap") {
    grid.ShowList(3000);
    grid.ScrollToCell(1500, {});
    Step(1);
    // This second call is the refresh. If a cell's pop-in waited in proportion to its index in the
    // whole list, cell 1503 could still be small after the 50 frames.
    grid.ShowList(3000);
    Step(50);
    CHECK(grid.CellInfos()[1503].obj->GetTransform().LocalScale().x == 1);

    int ends = 0;
    // SortMove closes the gap by moving each later cell to the place before it. The objects stay
    // with their own infos, so the one of 1502 ends at the pos of 1501.
    grid.CellInfos()[1501].needHide = true;
    grid.SortMove(1501, {this, [&ends] { ++ends; }});
    Step(45);
    CHECK(ends == 1);
    CHECK(Distance(grid.CellInfos()[1502].obj->GetTransform().LocalPosition(), grid.CellInfos()[1501].pos) < 0.01f);
    // Cells 1502 to 1526 are the 25 that slide. Cell 1526 is eight lines behind 1500, in a view of
    // less than four lines, so it has its object only for the slide.
    CHECK(grid.CellInfos()[1526].obj);
    CHECK_FALSE(grid.CellInfos()[1527].obj); // only 25 cells slide
}

TEST_CASE_FIXTURE(GridStage, "grid list: shows the cells in view when it has been scrolled while it was hidden") {
    scroll.Owner().SetActive(false);
    grid.ShowList(300);
    content.SetAnchoredPosition({0, 2200});
    scroll.Owner().SetActive(true);
    Step(1);
    CHECK(grid.CellInfos()[60].obj);
}

TEST_CASE("grid list: all cells are clean copies of a template, which other grids can use too") {
    Stage stage(800, 800);
    SceneObject* original = nullptr;
    bool isPrefab = false;
    SUBCASE("a loaded prefab") {
        isPrefab = true;
        original = &SceneObject::NewPrefab("cell");
    }
    SUBCASE("the first cell of one of them") {}

    for (int round = 0; round < 2; ++round) {
        auto& scroll = stage.Add<ScrollView>({-200, -200, 400, 400});
        scroll.SetContent(&UIRect::Of(scroll.Owner().AddChild("content")));
        // Without a prefab, the first round puts the template into its own content, and the second
        // round's grid borrows it from there.
        if (!original) original = &scroll.Content()->Owner().AddChild("cell");
        if (round == 1) scroll.Content()->SetSizeDelta({300, 300});
        auto& grid = scroll.Owner().Add<GridListBox>();
        grid.m_Direction = 1;
        grid.m_Row = 3;
        grid.m_CellGameObject = original;

        std::set<const SceneObject*> filled;
        grid.Init({&grid, [&filled](SceneObject* cell, int) {
                       // Only a cell's first fill is checked. The icon added then marks it as
                       // used, so a later copy of a used cell, rather than of the bare template,
                       // would arrive with a child.
                       if (!filled.insert(cell).second) return;
                       REQUIRE(cell->Children().empty());
                       REQUIRE(UIRect::Of(*cell).Size() == Vector2{100, 100});
                       cell->AddChild("icon");
                   }});
        grid.ShowList(60);
        Step(1);
        CHECK(filled.size() == 15);
        // Scrolling has to create further cells; otherwise no copy would be made after the first
        // ones got their icons.
        scroll.Content()->SetAnchoredPosition({0, 150});
        Step(2);
        CHECK(filled.size() > 15);
        if (isPrefab) CHECK(original->IsActiveSelf());
    }
    if (isPrefab) DestroyNow(original);
}

namespace {
// Steps the engine and the tween clock.
void Play(int frames) {
    for (; frames > 0; --frames) {
        // The tweens move first, so that the engine's frame already works with their new values.
        // Step does not call the manager.
        VeskTweenerManager::getInstance().update(20);
        Step(1);
    }
}

// Returns the item's scale after a press and a release.
float Tap(Transform& item) {
    auto& listener = *EventTriggerListener::Get(&item);
    listener.DoPressAction();
    Play(10);
    listener.DoUpAction();
    Play(100);
    return item.LocalScale().x;
}
}

TEST_CASE_FIXTURE(GridStage, "grid list: a cell keeps its size when it is tapped, also while it pops in") {
    // The loop below adds its own lists to this view, so the fixture's one goes. The reference
    // grid must not be used from here on.
    DestroyNow(&grid);
    SceneObject& cell = *content.Owner().Children().front();
    cell.SetActive(false);
    // The curve takes 0.3 s, or 15 frames of 0.02 s: after 3 frames the cells are still growing,
    // after 40 they are at rest.
    cell.Get<ScaleTween>()->ScaleCurve = AnimationCurve::Linear(0, 0, 0.3f, 1);
    cell.Add<EventTriggerListener>();
    VeskTweenerParam punch(nullptr, 0.1f, {0.2f}, {0}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
    punch.property = ETweenPropertyType::Scale;
    punch.useBackup = true;
    cell.Add<Tweener>().Propertys = {punch};
    // Punch and press start at the same moment and compete for one scale. If either took a passing
    // value for the cell's resting size, the cell would not come back to exactly 1.
    auto tap = [](SceneObject& tapped) {
        tapped.Get<Tweener>()->PlayTween(0);
        return Tap(tapped.GetTransform());
    };
    for (const int frames : {3, 12, 40}) {
        auto& list = scroll.Owner().Add<GridListBox>();
        list.m_Direction = 1;
        list.m_Row = 3;
        list.m_CellGameObject = &cell;
        list.Init({});
        list.ShowList(60);
        Play(frames);
        if (frames == 3) CHECK(tap(*list.CellInfos()[0].obj) == 1);

        content.SetAnchoredPosition({0, 500});
        Play(40);
        // taps counts the cells that have an object, from within the condition; the check after
        // the loop keeps it from passing without a single tap.
        int taps = 0;
        for (const GridListBox::CellInfo& info : list.CellInfos())
            if (info.obj && ++taps) CHECK(tap(*info.obj) == 1);
        CHECK(taps >= 15);
        DestroyNow(&list);
    }
}

TEST_CASE("carousel: a tapped card keeps its size, and one that is moved returns") {
    Stage stage;
    auto& carousel = stage.Add<CricleList>({});
    carousel.Template = &stage.Add<UIImage>({}).Owner();
    carousel.SelectScale = {1.3f, 1.3f, 1};
    carousel.NormalScale = {0.8f, 0.8f, 1};
    carousel.Init(9, 0);
    Play(200);
    // The selected card rests at SelectScale and the others at NormalScale, so a tap has to come
    // back to the right one of two sizes.
    CHECK(Tap(*carousel.GetItemByIndex(0)) == 1.3f);
    CHECK(Tap(*carousel.GetItemByIndex(1)) == 0.8f);

    Transform& card = *carousel.GetItemByIndex(0);
    const Vector3 place = card.LocalPosition();
    // Nothing calls the carousel after this, so it has to bring the card back in its own updates.
    card.SetLocalPosition({});
    card.SetLocalScale({});
    Play(200);
    CHECK(card.LocalPosition() == place);
    CHECK(card.LocalScale().x == 1.3f);
}

// A copy of such a template would contain the widget, which would make copies in turn. Each widget
// gets the panel around it, its own object or its own content as template.
TEST_CASE("lists, grids and rings: refuse an item template that contains them") {
    Stage stage;
    SceneObject& panel = stage.Add<UIImage>({0, 0, 9, 9}).Owner();
    auto& scroll = stage.Add<ScrollView>({0, 0, 300, 300}, &panel);
    scroll.SetContent(&UIRect::Of(scroll.Owner().AddChild("content")));
    auto& list = stage.Add<ListView>({0, 0, 300, 300}, &panel);
    list.SetContent(&UIRect::Of(list.Owner().AddChild("content")));
    list.itemSize = {10, 10};

    auto refuses = [](auto make) {
        log::Capture log;
        // Six frames pass before the log is read, so a refusal counts whether it comes within the
        // call or a little later.
        make();
        Step(6);
        return log.Has("contains");
    };

    CHECK(refuses([&] {
        list.loop(true);
        list.prefab(list.Content());
        list.SetNumItems(100);
    }));
    CHECK(refuses([&] {
        auto& grid = scroll.Owner().Add<GridListBox>();
        grid.m_CellGameObject = &panel;
        grid.Init({});
        grid.ShowList(100);
    }));
    CHECK(refuses([&] {
        auto& carousel = stage.Add<CricleList>({}, &panel);
        carousel.Template = &carousel.Owner();
        carousel.Init(9, 0);
    }));
    CHECK(refuses([&] {
        auto& fan = stage.Add<SectorList>({}, &panel);
        fan.Template = &panel;
        fan.Init(9, 0, {});
    }));
    CHECK(refuses([&] { stage.Add<Rotary3DList>({0, 0, 9, 9}, &panel).SetData(&panel, 9); }));
    CHECK(panel.IsActiveInHierarchy());
    // The panel, five widgets and two contents are eight objects; a single set of nine copies
    // would break the limit.
    CHECK(panel.GetAllInChildren<Transform>(true).size() < 10);
}

TEST_CASE(
    "grouped grid: exactly the placeholders in view hold objects, from the first screen on and after a second Init") {
    Stage stage(800, 800);
    auto& scroll = stage.Add<ScrollView>({-200, -200, 400, 400});
    scroll.movementType = MovementType::Unrestricted;
    // Created inactive, so that the box starts only at SetActive below, when its templates and
    // pool are set.
    SceneObject& content = scroll.Owner().AddChild("viewport").AddChild("content", false);
    UIRect& rect = UIRect::Of(content);
    rect.SetSizeDelta({400, 400});
    scroll.SetContent(&rect);
    content.Add<VerticalGroup>();

    auto add = [&](const char* name) { return &UIRect::Of(stage.root.AddChild(name)); };
    auto& box = content.Add<DynamicGridBoxMgr>();
    box.TitleTemplate = add("title");
    box.CellTemplate = add("cell");
    box.ContentTemplate = add("grid");
    box.ContentTemplate->Owner().Add<GridGroup>();
    box.PoolObj = &add("object")->Owner();
    box.PoolRoot = add("pool");
    content.SetActive(true);

    Step(2);

    std::mt19937 random(4);
    // The counts include an empty group and one longer than the view. The second set has fewer
    // groups, so leftovers of the first would show in the number of children.
    for (const std::vector<int>& counts : {std::vector{7, 0, 60, 13}, {30, 5}}) {
        box.Init(counts,
            {&box, [](SceneObject* item, int index, int) { item->SetName("Cell" + std::to_string(index)); }}, {});
        box.RefreshScrollHeight();
        box.GetScrollWorldConner();
        Step(10);
        // A group, even an empty one, adds a title and then a grid, so child 2 * group + 1 is its
        // grid.
        CHECK(content.Children().size() == 2 * counts.size());

        for (int step = 0; step < 40; ++step) {
            // Step 0 checks the first screen untouched. The half keeps the view's edges off whole
            // coordinates, where being in view would be a matter of rounding.
            if (step > 0) rect.SetAnchoredPosition({0, random() % 2000 - 1000.5f});
            Step(1);
            for (size_t group = 0; group < counts.size(); ++group)
                for (SceneObject* placeholder : content.Children()[2 * group + 1]->Children()) {
                    // The bool counts as 1 or 0: one object for a placeholder in view, none for
                    // another.
                    REQUIRE(placeholder->Children().size() == box.IsInView(UIRect::Of(*placeholder)));
                    // The fill names an object after its index, so one that came from another
                    // placeholder without a new fill would keep a wrong name.
                    for (SceneObject* item : placeholder->Children()) REQUIRE(item->Name() == placeholder->Name());
                }
        }
    }
}

TEST_CASE("grouped grid: a cell without a UIRect is refused") {
    Stage stage;
    SceneObject& content = stage.root.AddChild("content", false);
    auto& box = content.Add<DynamicGridBoxMgr>();
    box.TitleTemplate = box.ContentTemplate = &UIRect::Of(stage.root.AddChild("title"));
    box.CellTemplate = &stage.root.AddChild("cell").GetTransform();
    box.PoolObj = &stage.root.AddChild("object");
    box.PoolRoot = &UIRect::Of(stage.root.AddChild("pool"));

    log::Capture log;
    content.SetActive(true);
    CHECK(log.Has("needs a title and a cell with a UIRect"));
}

TEST_CASE("guide containers: an item keeps its index when another is destroyed") {
    Stage stage;
    auto& list = stage.Add<DynamicListView>({0, 0, 100, 100});
    list.SetContent(&UIRect::Of(list.Owner().AddChild("content")));
    const auto& prefab = stage.Add<UISerialized>({0, 0, 10, 10});
    auto* first = list.Instantiate<UISerialized>(prefab, list.Content());
    auto* second = list.Instantiate<UISerialized>(prefab, list.Content());

    // The place of a destroyed item stays and reads as null, so later indices do not shift.
    DestroyNow(&first->Owner());
    CHECK(list.GetItemByIndex(0) == nullptr);
    CHECK(list.GetIndexByItem(&second->Owner()) == 1);

    list.Clear();
    Step(1);
    CHECK(list.Content()->Owner().Children().empty());
}

TEST_CASE("clip rectangles: a mask shows its window, and the clip shader cuts a graphic to its mask") {
    Stage stage(200, 200);
    auto& frame = stage.Add<UIImage>({-50, -20, 100, 40});
    auto& mask = stage.Add<CustomRectMask2D>({}, &frame.Owner());
    mask.GetRect().SetAnchors({0, 0}, {1, 1});
    mask.widthFactor = mask.heightFactor = 0.5f;
    mask.ForceUpdate(0);
    CHECK(mask.padding == Vector4{0, 20, 50, 0});

    auto& image = stage.Add<UIImage>({-100, -100, 200, 200});
    auto& clipper = stage.Add<UICliper>({});
    Material& material = Material::Make("clip", *CodedShader::Find("UI/CustomClip"));
    clipper.mask = &mask;
    clipper.clipMat = &material;
    clipper.graphics = {&image};
    Step(1);
    Step(1);

    Image picture(200, 200);
    CanvasPainter().Paint(picture);
    // Uncut, the image would paint all 40000 pixels of the screen; cut to the mask's rectangle,
    // 4000 stay white.
    CHECK(std::ranges::count(picture.pixels, Color32{255, 255, 255, 255}) == 100 * 40);
    DestroyNow(&material);
}

TEST_CASE("small tweens: reach their ends, and a restart from the end callback stands") {
    Stage stage;
    auto& text = stage.Add<UIText>({0, 0, 100, 30});
    auto& number = text.Owner().Add<NumTween>();
    number.Play(10, 0);
    Step(9);
    CHECK(text.GetText() == "9");
    Step(50);
    CHECK(text.GetText() == "0");

    int ends = 0;
    auto& scale = text.Owner().Add<ScaleTween>();
    scale.ScaleCurve = AnimationCurve::Linear(0, 0, 0.1f, 2);
    scale.OnComplete = {&scale, [&] {
                            // Restarting twice from within the callback gives three ends. A tween
                            // that marked itself as finished only after the callback would lose
                            // the restart and stop at one.
                            if (++ends < 3) scale.Play();
                        }};
    scale.Play();

    auto& fill = stage.Add<UIImage>({0, 0, 10, 10}).Owner().Add<ImageFillAmountTween>();
    fill.Max = 10;
    fill.Cur = 5;
    fill.OnCompletedCallback = {&fill, [&fill] {
                                    fill.SetTweenMode(false);
                                    fill.SetEnable(fill.Value > 0);
                                }};
    fill.SetTweenMode(true);
    fill.SetEnable(true);

    Step(20);
    CHECK(ends == 3);
    CHECK(fill.img->FillAmount() == doctest::Approx(0.4));
    Step(40);
    CHECK(fill.img->FillAmount() == 0);
}

TEST_CASE("marquee: a second run replaces the first, and ends a text and a strip to the left") {
    Stage stage;
    auto& text = stage.Add<UIText>({0, 0, 100, 30});
    auto& marquee = text.Owner().Add<TextTween>();
    int ends = 0;
    marquee.OnCompleteCallBack = {&marquee, [&ends](TextTween*) { ++ends; }};
    marquee.Init(100);

    marquee.Run("first", 0);
    Step(20);
    // The replaced run does not call back, and its way is forgotten: 40 frames of 2 units give 80,
    // without the 40 units of the first run.
    marquee.Run("second", 0);
    const float way = TextTween::CalcTextWidth(text) + 100;
    Step(40);
    CHECK(text.GetRect().AnchoredPosition().x == doctest::Approx(50 - 80)); // each frame counts as 0.01 s
    Step(100);
    CHECK(text.GetRect().AnchoredPosition().x == doctest::Approx(50 - way));
    CHECK(ends == 1);

    // Hiding it ends a run, but nothing else.
    marquee.Run("third", 0);
    for (const bool isShown : {false, true, false}) text.Owner().SetActive(isShown);
    CHECK(ends == 2);
}

TEST_CASE("dynamic list: new entries take the places of the old ones in the same frame") {
    Stage stage;
    auto& list = stage.Add<DynamicListView>({0, 0, 100, 300});
    auto& content = stage.Add<VerticalGroup>({0, 0, 100, 300}, &list.Owner());
    list.SetContent(&content.GetRect());
    auto& entry = stage.Add<UIImage>({0, 0, 100, 50}).Owner().Add<UISerialized>();

    float top = 0;
    for (int fill = 0; fill < 2; ++fill) {
        // Old entries may exist until the frame ends. If the layout still counted them, the new
        // ones would start 100 lower, below two entries of 50.
        list.Clear();
        const auto* first = list.Instantiate<UIRect>(entry, &content.GetRect());
        list.Instantiate<UIRect>(entry, &content.GetRect());
        Step(1);
        if (fill == 0) top = first->LocalPosition().y;
        CHECK(first->LocalPosition().y == top);
    }
}

TEST_CASE("guide containers: a plain one lists each child once, from Init until Clear") {
    Stage stage;
    auto& scroll = stage.Add<GuideScroll>({});
    scroll.Owner().AddChild("first");
    SceneObject& second = scroll.Owner().AddChild("second");
    CHECK_FALSE(scroll.GetIsLoadCompleted());

    scroll.Init();
    // Had the second Init listed the two children again, index 2 would not be null.
    scroll.Init();
    CHECK(scroll.GetIsLoadCompleted());
    CHECK(scroll.GetItemByIndex(1) == &second.GetTransform());
    CHECK(scroll.GetItemByIndex(2) == nullptr);

    scroll.Clear();
    CHECK_FALSE(scroll.GetIsLoadCompleted());
    CHECK(scroll.GetIndexByItem(&second) == -1);
}

TEST_CASE("alpha tween: follows its curve, ends on the last key, and then plays from the start") {
    Stage stage;
    auto& group = stage.Add<AlphaGroup>({});
    auto& tween = group.Owner().Add<CanvasGroupTween>();
    // The curve climbs by 10 a second, so frames at 0, 0.02 and 0.04 s give 0, 0.2 and 0.4. The
    // last key lies between two frames, and the fourth frame takes its 0.7 rather than the 0.6 of
    // 0.06 s.
    tween.AlphaCurve = AnimationCurve::Linear(0, 0, 0.07f, 0.7f);

    for (int run = 0; run < 2; ++run) {
        for (float alpha : {0.0f, 0.2f, 0.4f, 0.7f}) {
            tween.Play(); // does not rewind
            Step(1);
            CHECK(group.alpha == doctest::Approx(alpha));
        }
        // A finished tween no longer writes, so a value set from outside stays until the next Play
        // starts at 0.
        group.alpha = 1;
        Step(1);
        CHECK(group.alpha == 1);
    }
}
