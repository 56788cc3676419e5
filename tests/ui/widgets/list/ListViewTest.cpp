/*
 * Tests for ListView and the relays that pass drags from its items on to it. ListStage builds a
 * list whose fill callback notes the index of each fill and the data of each item. The tests
 * compare these records, and the places where items are seen, with a naive layout or with
 * positions worked out by hand. Input comes from a simulated player or from direct changes to the
 * content and the velocity, and frames pass with Run, or with Play when the tween clock has to
 * move too. Items are 100 units long unless a test says otherwise, so entry n of a plain vertical
 * list starts at scroll n * 100.
 */
#include "ui/widgets/list/ListView.h"
#include "Allocations.h"
#include "engine/base/Log.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/Stage.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/tween/Tweener.h"
#include "ui/tween/TweenerGroup.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/widgets/list/ScrollRelays.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;

namespace {

// A list of items 100 x 100 in a view of 300 x 430. A fill stores the entry's data in the item.
struct ListStage : Tracked {
    Stage stage{800, 800};
    ListView& list = stage.Add<ListView>({-150, -215, 300, 430});
    UIRect& content = UIRect::Of(list.Owner().AddChild("content"));
    std::map<const UISerialized*, int> filled;
    // The indices of the fills in their order. Tests clear it before an action to see which
    // entries that action fills.
    std::vector<int> fills;
    int version = 0; // an entry's data is its index plus this

    ListStage() {
        list.Owner().Add<UIImage>();
        list.SetContent(&content);
        list.prefab(&UIRect::Of(stage.root.AddChild("prefab")));
    }

    void Show(int count) {
        list.InitAndShow(count, {this, &ListStage::Fill});
        // Three frames give a list that spreads its fills over frames the time to finish.
        Run(3);
    }
    void ShowButtons(int count) { // which relay their drags
        auto& item = stage.Add<UIImage>({0, 0, 300, 100}).Owner();
        item.Add<EventTriggerListener>();
        item.Add<DragScrollRectBox>();
        list.itemSize = {300, 100};
        list.prefab(&UIRect::Of(item));
        Show(count);
    }
    void Fill(int index, UISerialized* item) {
        // A fill for an entry that a smaller count has removed fails here.
        REQUIRE(index < static_cast<int>(list.numItems()));
        filled[item] = index + version;
        fills.push_back(index);
    }
    static void Run(int frames) {
        for (; frames > 0; --frames) Stage::Step();
    }
    static void Play(int frames) { // with tweens
        for (; frames > 0; --frames) {
            VeskTweenerManager::getInstance().update(20);
            Run(1);
        }
    }

    // The content moves up or to the left as the list moves on, so the sign is turned for a
    // horizontal list; the result grows towards the end in both cases.
    float Scroll() const { return list.horizontal ? -content.AnchoredPosition().x : content.AnchoredPosition().y; }
    void ScrollBy(float way) {
        content.SetAnchoredPosition(
            content.AnchoredPosition() + (list.horizontal ? Vector2{-way, 0} : Vector2{0, way}));
    }

    // The data of the items that reach at least one unit into the view, by their rounded centres in it.
    std::map<std::pair<long, long>, int> Seen() {
        std::map<std::pair<long, long>, int> seen;
        for (SceneObject* item : content.Owner().Children()) {
            const Rect view = list.GetRect().LocalRect(),
                       box = list.GetRect().BoxAround(UIRect::Of(*item), UIRect::Of(*item).LocalRect());
            // Measured from the view's top left corner with y downwards, like the naive layout, so
            // that the two maps have the same keys.
            const Vector2 center{box.Center().x - view.x, view.Max().y - box.Center().y};
            // An item that is inactive or out of view is left out. Two items at one rounded centre
            // would make emplace fail.
            if (item->IsActiveSelf() && IsInView(center))
                REQUIRE(seen.emplace(std::pair{std::lround(center.x), std::lround(center.y)},
                                filled.at(item->Get<UISerialized>()))
                            .second);
        }
        return seen;
    }
    bool IsInView(const Vector2& center) const {
        const Axis axis = list.horizontal ? Axis::Horizontal : Axis::Vertical;
        // An item has a half length of 50. The limit of 48.5 leaves out one that only just touches
        // the view's edge, where rounding would decide.
        return Along(center, axis) > -48.5f && Along(center, axis) < Along(list.GetRect().Size(), axis) + 48.5f;
    }

    // The same from a naive layout of every line, with a spacing of 10 and margins of 20.
    std::map<std::pair<long, long>, int> Expected() const {
        std::map<std::pair<long, long>, int> expected;
        const int count = list.numItems(), perLine = list.fixedCount;
        // A loop has no first entry, so the search starts three lines before the scrolled one and
        // covers 20 lines, more than the tallest view shows. The index may be negative here.
        const int first = list.loop() ? (static_cast<int>(Scroll()) / 110 - 3) * perLine : 0;
        for (int index = first; count > 0 && index < (list.loop() ? first + 20 * perLine : count); ++index) {
            // WrapIndex keeps the column in range for negative indices too: with three per line,
            // index -1 is in column 2 of line -1.
            const int column = WrapIndex(index, perLine);
            // 110 is an item and its spacing. The first centre is at 70, the margin of 20 and half
            // an item, but at 50 along a loop, which has no margin before its first line.
            const float along = (index - column) / perLine * 110 + (list.loop() ? 50 : 70) - Scroll(),
                        across = column * 110 + 70;
            const Vector2 center = list.horizontal ? Vector2{along, across} : Vector2{across, along};
            // In a loop the entries run on without a break: with 7 entries, index 7 shows entry 0,
            // even in the middle of a line.
            if (IsInView(center))
                expected[{std::lround(center.x), std::lround(center.y)}] = WrapIndex(index, count) + version;
        }
        return expected;
    }
};

}

TEST_CASE("list view: under random use it shows what a naive layout shows, with current data") {
    std::mt19937 random(1);
    auto pick = [&](int count) { return static_cast<int>(random() % count); };

    // The four low bits of round switch motion, loop, deferred filling and the treatment of items
    // outside, so 32 rounds try each combination twice.
    for (int round = 0; round < 32; ++round) {
        CAPTURE(round);
        ListStage stage;
        ListView& list = stage.list;
        list.motionType(ListView::MotionType{round & 1});
        list.loop(round & 2);
        list.m_bCoroutinesRefresh = round & 4;
        list.m_OutsideUnActive = round & 8;
        list.movementType = MovementType::Unrestricted;
        list.fixedCount = 1 + pick(3);
        list.space = {10, 10};
        list.margin = {20, 20, 20, 20};
        stage.Show(30);

        for (int step = 0; step < 80; ++step) {
            const int action = pick(7);
            CAPTURE(action);
            if (action <= 2) stage.ScrollBy(pick(500) - 250);
            // Targets and counts are drawn apart from each other, so a jump may aim behind the
            // end, and the list may become empty.
            if (action == 3) list.ScrollTo(pick(40), 0, 0);
            if (action == 4) list.numItems(pick(40));
            // Sizes go from 200 to 598 in steps of 2, so that half a size is still a whole number.
            if (action == 5) list.GetRect().SetSizeDelta({200.0f + pick(200) * 2, 200.0f + pick(200) * 2});
            // Counts stay below 40, so stale data can never equal the expected value after a step
            // of 100. Refreshing from index 0 on has to do as much as refreshing all.
            if (action == 6) stage.version += 100;
            if (action == 6 && pick(2)) list.RefreshList();
            else if (action == 6) list.RefreshBehindIndex(0);

            stage.Run(1);
            REQUIRE(stage.Seen() == stage.Expected());
            // A view of 598 touches at most seven lines of 110.
            REQUIRE(stage.content.Owner().Children().size() <= 7 * list.fixedCount);
            REQUIRE(list.GetIsLoadCompleted());
        }
    }
}

TEST_CASE_FIXTURE(ListStage, "list view: scrolling fills only the entering line, and allocates nothing") {
    int completions = 0, announced = 0;
    list.OnInitCompletdAction = {this, [&completions] { ++completions; }};
    list.onItemInit.Add(this, [&announced](int, UISerialized*) { ++announced; });
    Show(1000);
    // The view of 430 shows five lines, and one more is kept ready. Scrolling by one line then
    // needs only entry 6, in the item that entry 0 has left.
    CHECK(fills == std::vector{0, 1, 2, 3, 4, 5});
    CHECK(announced == 6);

    fills.clear();
    ScrollBy(100);
    Run(1);
    CHECK(fills == std::vector{6});
    CHECK(completions == 1);

    ScrollBy(100);
    // The scroll before this one has already reused an item; from then on the list has to manage
    // with the memory it holds.
    CHECK(CountAllocations([] { Run(1); }) == 0);
    CHECK(content.Owner().Children().size() == 6);
}

TEST_CASE("list view: a snapping list comes to rest in range, whatever its view and movement") {
    for (int round = 0; round < 60; ++round) {
        CAPTURE(round);
        ListStage stage;
        ListView& list = stage.list;
        // The views grow from 210 to 1213, past the length of ten entries, so some lists have
        // nowhere to scroll to.
        list.GetRect().SetSizeDelta({300, 210.0f + round * 17});
        list.movementType = MovementType{1 + round % 3};
        list.space.y = round % 4 * 7;
        list.autoAttach = true;
        stage.Show(10);

        list.velocity.y = round % 2 ? 3000 : 300;
        for (int frame = 0; frame < 150; ++frame) Engine::Step(0.05);
        const float scroll = stage.Scroll();
        stage.fills.clear();
        for (int frame = 0; frame < 30; ++frame) Engine::Step(0.05);

        // After 7.5 s the list has to be still: 30 more frames may neither move it nor fill an
        // item.
        CHECK(stage.Scroll() == scroll);
        CHECK(stage.fills.empty());
        // Near the end, the start of a line can lie beyond the last allowed position. In round 0
        // the content is 1000 and the view 210, so the list may rest at 790 at most, not at 800 or
        // 900.
        CHECK(scroll <= std::max(0.0f, stage.content.Size().y - list.GetViewSize()) + 0.1f);
    }
}

TEST_CASE_FIXTURE(ListStage, "list view: only a drag or wheel that scrolls the list takes it out of a snap") {
    list.autoAttach = true;
    list.scrollSensitivity = 60;
    Show(100);
    Player player;
    player.MoveTo({0, -100});

    auto beginSnap = [&] {
        ScrollBy(1040 - Scroll());
        Run(1);
        list.velocity.y = 1;
        Run(5);
        CHECK(Scroll() < 1040);
        CHECK(Scroll() > 1000);
    };
    beginSnap();
    player.Press();
    player.MoveTo({0, -90});
    // The first short move only starts the drag, so distances count from this point. If the snap
    // went on, it would pull the list away from the pointer.
    const float begin = Scroll();
    for (float y = 20; y <= 160; y += 20) {
        player.MoveTo({0, y - 90});
        CHECK(Scroll() == doctest::Approx(begin + y));
    }
    player.Release();
    Run(300);
    CHECK(Scroll() >= 1300);

    beginSnap();
    const float before = Scroll();
    // One notch moves by scrollSensitivity, and the list stays there although 1000 is near.
    player.Wheel(-1);
    Run(30);
    CHECK(Scroll() == doctest::Approx(before + 60));

    beginSnap();
    // A sideways drag does not scroll a vertical list, so the snap runs on to its line.
    player.Drag({0, -100}, {60, -100});
    Run(30);
    CHECK(Scroll() == 1000);
}

TEST_CASE_FIXTURE(ListStage, "list view: a jump arrives although the player drags, who then drags on from there") {
    Show(100);
    Player player;
    int calls = 0;
    // In the first pass the player lets go before the arrival, and the drag's speed must not carry
    // the list past 2000. In the second the pointer stays down, and the move of 30 at the end
    // counts from the place of arrival.
    for (const bool isReleased : {true, false}) {
        list.BackTop(0);
        Run(1);
        list.ScrollTo(20, 0.5f, 0, {this, [&calls] { ++calls; }});
        player.MoveTo({0, -100});
        player.Press();
        for (float y = -80; y <= 0; y += 20) player.MoveTo({0, y});
        if (isReleased) player.Release();
        Run(40);
        CHECK(Scroll() == 2000);
    }
    CHECK(calls == 2);
    player.MoveTo({0, 30});
    CHECK(Scroll() == 2030);
}

TEST_CASE_FIXTURE(ListStage, "list view: a loop grows without moving or refilling what is seen") {
    list.fixedCount = 2;
    list.loop(true);
    Show(7);

    // Close to the start of the content, so that the loop has to make room before it.
    ScrollBy(30 - Scroll());
    Run(1);
    const auto before = Seen();
    fills.clear();
    // With 7 entries, two per line, the pattern repeats only after 7 lines, so the content may
    // shift by multiples of 700 units and nothing else if the view is to stay the same.
    list.UpdateLoopContentSize();
    Run(1);

    CHECK(Scroll() > list.GetViewSize());
    CHECK(Seen() == before);
    CHECK(fills.empty());
}

TEST_CASE_FIXTURE(ListStage, "list view: a loop jumps the shorter way, and only the last jump calls back") {
    list.loop(true);
    Show(10);
    list.ScrollTo(8, 0, 0);
    Run(1);
    const int start = list.StartIdx();
    CHECK(WrapIndex(start, 10) == 8);

    std::string calls;
    list.ScrollTo(5, 0.3f, 0, {this, [&calls] { calls += 'a'; }});
    list.ScrollTo(1, 0.3f, 0, {this, [&calls] { calls += 'b'; }});
    Run(30);
    // From entry 8 to entry 1 it is three lines forward through the wrap, or seven back. StartIdx
    // does not wrap, so it tells the two ways apart.
    CHECK(list.StartIdx() == start + 3);
    CHECK(calls == "b");
}

TEST_CASE("list view: a new list opens at the entry that it is told to show") {
    constexpr void (*Ways[])(ListView&) = {
        [](ListView& list) { list.ScrollTo(50, 0, 0); },
        [](ListView& list) { list.GetItemByIndex(50); },
        [](ListView& list) { list.SetVerticalNormalizedPosition(1 - 5000 / (100 * 100 - 430.0f)); },
    };
    for (const auto show : Ways) {
        ListStage stage;
        stage.list.InitAndShow(100, {&stage, &ListStage::Fill});
        // Called before any frame has run, when the new list may not have placed its items yet.
        show(stage.list);
        stage.Run(30);
        CHECK(stage.Scroll() == doctest::Approx(5000));
        // The centres have the same x, so the first key of the map is the topmost item.
        CHECK(stage.Seen().begin()->second == 50);
    }
}

TEST_CASE_FIXTURE(ListStage, "list view: a jump that ends while the list is hidden does not call back") {
    Show(100);
    int calls = 0;
    list.ScrollTo(20, 0.3f, 0, {this, [&calls] { ++calls; }});
    Run(3);
    // The jump takes 0.3 s, or 15 frames, and is cut off after three. The list still has to be at
    // its target when it is shown again.
    list.Owner().SetActive(false);
    Run(30);
    list.Owner().SetActive(true);
    Run(3);
    CHECK(Scroll() == 2000);
    CHECK(calls == 0);
}

TEST_CASE_FIXTURE(ListStage, "list view: the guide gets a filled item for a far entry within the call") {
    list.movementType = MovementType::Clamped;
    Show(1000);

    list.GetItemByIndex(3);
    CHECK(Scroll() == 0);
    list.GetItemByIndex(4); // only partly in view, but it has an item
    CHECK(Scroll() == 0);

    // Each entry needs its item, with data, before the call returns, as no frame runs in between.
    // Entry 999 begins at 99900, but the clamped list stops at 99570.
    for (int index : {900, 999, 0}) {
        const Transform* item = list.GetItemByIndex(index);
        REQUIRE(item);
        CHECK(filled[item->Owner().Get<UISerialized>()] == index);
        CHECK(list.GetIndexByItem(&item->Owner()) == index);
        CHECK(Scroll() <= 100000 - 430);
    }

    // An index out of range gives null and leaves the list where it is.
    CHECK(list.GetItemByIndex(1000) == nullptr);
    CHECK(list.GetItemByIndex(-1) == nullptr);
    CHECK(Scroll() == 0);
}

TEST_CASE("list view: a fill may refresh, empty, rebuild or destroy the list") {
    // The last bit chooses deferred or immediate filling, and action / 2 one of five things that
    // the fill does.
    for (int action = 0; action < 10; ++action) {
        CAPTURE(action);
        ListStage stage;
        const Ref<ListView> list = &stage.list;
        list->m_bCoroutinesRefresh = action % 2;
        int calls = 0;
        list->onItemRender.Add(&stage, [&, action](int, UISerialized*) {
            // Acts only on the second fill, in the middle of a pass. Acting on each one would
            // start passes without end.
            if (++calls != 2) return;
            if (action / 2 == 0) list->RefreshList();
            if (action / 2 == 1) list->numItems(0);
            if (action / 2 == 2) list->prefab(list->prefab());
            if (action / 2 == 3) list->GetItemByIndex(40);
            // Destruction is put off because the list is still running this very call. The Ref is
            // null afterwards, which the check below asks for.
            if (action / 2 == 4) DestroyLater(&list->Owner());
        });
        list->numItems(50);

        stage.Run(6);
        // Twelve fills are two passes of six items, enough for the broken pass and the one that
        // replaces it.
        CHECK(calls <= 12);
        if (list) CHECK(list->GetIsLoadCompleted());
    }
}

TEST_CASE_FIXTURE(
    ListStage, "list view: a drag past the start meets resistance and springs back, and a follower moves against it") {
    Show(50);
    SceneObject& follower = stage.root.AddChild("follower", false);
    auto& reverse = follower.Add<ReverseScroll>();
    reverse.listView = &list;
    reverse.scrollSpeed = 0.5f;
    follower.SetActive(true);

    Player player;
    player.MoveTo({0, 100});
    player.Press();
    player.MoveTo({0, 90});
    player.MoveTo({0, -10});
    // The further the pull, the less the list gives way: 100 units of drag show about 48.8 here,
    // and the follower moves half of that in the other direction.
    const float shown = 430 * (1 - 1 / (100 * 0.55f / 430 + 1));
    CHECK(Scroll() == doctest::Approx(-shown));
    CHECK(UIRect::Of(follower).AnchoredPosition().y == doctest::Approx(shown / 2));

    player.Release();
    Run(100);
    CHECK(std::abs(Scroll()) < 0.1f);
}

TEST_CASE_FIXTURE(
    ListStage, "list view: a refresh plays staggered entry scales, and a hidden list fills when it is shown") {
    list.enterScale = true;
    list.enterScaleDelay = 0.1f;
    list.enterScaleAnimation = AnimationCurve::Linear(0, 0, 0.2f, 1);
    Show(3);
    auto scaleOf = [&](int index) { return list.GetItem(index)->GetTransform().LossyScale().x; };

    // Each entry starts 0.1 s after the one before it and grows for 0.2 s, so at this moment the
    // first leads, the second has begun and the third still waits.
    Run(6);
    CHECK(scaleOf(0) > scaleOf(1));
    CHECK(scaleOf(1) > 0);
    CHECK(scaleOf(2) == 0);
    Run(20);
    CHECK(scaleOf(2) == 1);

    fills.clear();
    list.Owner().SetActive(false);
    // Neither call may fill while the list is hidden, but the request is kept: the fills come
    // within SetActive, without a frame.
    list.RefreshList();
    list.UpdatePosition(true);
    CHECK(fills.empty());
    CHECK_FALSE(list.GetIsLoadCompleted());
    list.Owner().SetActive(true);
    CHECK(fills == std::vector{0, 1, 2});
    CHECK(list.GetIsLoadCompleted());
}

static VeskTweenerParam SlideIn() {
    VeskTweenerParam slide(nullptr, 0.3f, {100}, {0}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
    slide.property = ETweenPropertyType::Position;
    // The item rests at its own place although the tween ends at 0, so with useBackup the values
    // are offsets from that place.
    slide.useBackup = true;
    return slide;
}

TEST_CASE_FIXTURE(
    ListStage, "list view: items slide and pop in at their present place, and keep their size when tapped") {
    UIRect& prefab = *list.prefab();
    prefab.Owner().SetActive(false);
    auto& tweener = prefab.Owner().Add<Tweener>();
    const VeskTweenerParam slide = SlideIn();
    VeskTweenerParam pop(nullptr, 0.3f, {}, {1, 1, 1}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
    pop.property = ETweenPropertyType::Scale;
    tweener.Propertys = {slide, pop};
    prefab.Owner().Add<UISerialized>().Widgets = {{&tweener, "tween"}};

    list.enterTween = true;
    // Show would run frames without the tween clock, so the test starts the list itself and lets
    // Play do the waiting.
    list.InitAndShow(40, {this, &ListStage::Fill});
    list.onItemRender.Add(this, [](int, UISerialized* item) { EventTriggerListener::Get(item); });
    Play(40);

    auto check = [&](int first) {
        // The four entries that are fully in view. Each has to be at its exact place before the
        // tap and at its full size ten frames after the press.
        for (int index = first; index < first + 4; ++index) {
            Transform& item = list.GetItem(index)->GetTransform();
            CHECK(item.LocalPosition() == Vector3{50, -50 - 100.0f * static_cast<float>(index), 0});
            EventTriggerListener::Get(&item)->DoPressAction();
            Play(5);
            EventTriggerListener::Get(&item)->DoUpAction();
            Play(5);
            CHECK(item.LocalScale() == Vector3::One);
        }
    };
    check(0);

    ScrollBy(1000);
    Play(1);
    list.RefreshList();
    Play(40);
    check(10);

    list.RefreshList();
    // Five frames are 0.1 s of a slide of 0.3 s. The scroll then gives the moving items to other
    // entries, and they have to end at the new places.
    Play(5);
    ScrollBy(1000); // while the items slide
    Play(40);
    check(20);
}

TEST_CASE_FIXTURE(
    ListStage, "list view: an item that slides in by itself goes on after a refresh, and ends where it is reused") {
    SceneObject& prefab = list.prefab()->Owner();
    prefab.SetActive(false);
    SUBCASE("with a tweener") {
        auto& tweener = prefab.Add<Tweener>();
        tweener.autoPlay = true;
        tweener.Propertys = {SlideIn()};
    }
    SUBCASE("with a tween group") {
        auto& group = prefab.Add<TweenerGroup>();
        group.nUseIndex = 0;
        group.Groups.emplace_back().Propertys = {SlideIn()};
    }
    auto placeOf = [&](int index) { return list.GetItem(index)->GetTransform().LocalPosition(); };

    Show(40);
    Play(3);
    list.RefreshList();
    Play(2);
    const Transform& sliding = list.GetItem(0)->GetTransform();
    // Both sides belong to the same item: LocalPosition gives its place without the slide, and
    // Position where it is now. A refresh that ended the slide would leave no difference.
    CHECK(sliding.Position().x > sliding.Parent()->TransformPoint(placeOf(0)).x + 10);

    ScrollBy(1000);
    Play(40);
    for (int index = 10; index < 14; ++index)
        CHECK(placeOf(index) == Vector3{50, -50 - 100.0f * static_cast<float>(index), 0});
}

TEST_CASE_FIXTURE(ListStage, "list view: a fill that throws costs only its own entry") {
    for (const bool isDeferred : {false, true}) {
        list.m_bCoroutinesRefresh = isDeferred;
        int faults = 1;
        // Removes the handler of the round before, which refers to that round's faults.
        list.onItemRender.Clear();
        list.onItemRender.Add(this, [&](int index, UISerialized* item) {
            // faults is counted down only for index 3, so the first fill of that entry throws and
            // the next one works.
            if (index == 3 && faults-- > 0) throw std::out_of_range("no such row");
            Fill(index, item);
        });
        log::Capture log;
        list.SetNumItems(20);
        Run(3);
        CHECK(log.Has("no such row"));
        CHECK(list.GetIsLoadCompleted());

        fills.clear();
        list.RefreshList();
        Run(1);
        CHECK(fills == std::vector{0, 1, 2, 3, 4, 5});
    }
}

TEST_CASE_FIXTURE(ListStage, "list view: auto fit follows the view's width") {
    list.m_bAutoFit = true;
    list.space = {20, 0};
    list.margin = {10, 10, 0, 0};
    list.GetRect().SetSizeDelta({530, 430});
    Show(100);
    // Four items and three gaps of 20 take 460 of the 530; a fifth would need 580 even without
    // margins. The gaps grow to 25 to use some of the rest.
    CHECK(list.fixedCount == 4);
    CHECK(list.GetSpace(0) == 25);

    list.GetRect().SetSizeDelta({750, 430});
    Run(1);
    // At 750 six columns fit with 700 and seven would need 820; five lines are in view.
    CHECK(Seen().size() == 6 * 5);
}

TEST_CASE_FIXTURE(ListStage, "list view: auto fit shows nothing while the view is narrower than an item") {
    list.m_bAutoFit = true;
    Show(100);

    list.GetRect().SetSizeDelta({90, 430});
    Run(1);
    CHECK(Seen().empty());

    list.GetRect().SetSizeDelta({200, 430});
    Run(1);
    CHECK(Seen().size() == 2 * 5);
}

TEST_CASE_FIXTURE(ListStage, "list view: a fill that refreshes its own entry does not recurse") {
    list.m_bCoroutinesRefresh = false;
    Show(3);
    // RefreshIndex for the entry that is being filled does nothing, so each refresh below fills an
    // entry once.
    list.onItemRender.Add(this, [this](int index, UISerialized*) { list.RefreshIndex(index); });

    fills.clear();
    list.RefreshList();
    Run(1);
    list.RefreshIndex(1);
    CHECK(fills == std::vector{0, 1, 2, 1});
}

TEST_CASE_FIXTURE(ListStage, "list view: a loop shows the same after each of many jumps to its top") {
    list.loop(true);
    // The gap makes a round of ten entries 1070 long. A jump that left it out would move the
    // picture a little each time.
    list.space.y = 7;
    Show(10);
    list.BackTop(0);
    Run(1);
    const auto first = Seen();

    for (int jump = 0; jump < 40; ++jump) {
        list.BackTop(0);
        Run(1);
        REQUIRE(Seen() == first);
    }
}

TEST_CASE_FIXTURE(ListStage, "list view: a loop of two entries snaps to the nearest line") {
    list.loop(true);
    list.autoAttach = true;
    Show(2);

    ScrollBy(970 - Scroll());
    Run(1);
    list.velocity.y = 1;
    Run(30);
    CHECK(Scroll() == 1000);
}

TEST_CASE_FIXTURE(ListStage, "scroll relays: an item that takes drags itself still lets the list be dragged") {
    Show(50);
    auto& button = stage.Add<UIImage>({-150, -215, 300, 430}, &list.Owner());
    button.Owner().Add<DragScrollRectBox>();

    Player player;
    player.MoveTo({0, -100});
    player.Press();
    player.MoveTo({0, -90});
    player.MoveTo({0, 10});
    CHECK(Scroll() == doctest::Approx(100));

    player.Release();
    Run(5);
    // Without the end of the drag the list would stay at 100, held by a drag that never ends.
    CHECK(Scroll() > 101); // it coasts, so the end of the drag has arrived too
}

TEST_CASE_FIXTURE(ListStage, "scroll relays: a list goes on when the dragged entry scrolls out or disappears") {
    ShowButtons(50);

    Player player;
    player.Touch(1, {0, -200});
    // 580 units in one move carry the pressed entry out of the view of 430, so its item goes to
    // another entry and must lose its pressed size.
    player.MoveTouch(1, {0, 380});
    Play(5);
    for (const SceneObject* item : content.Owner().Children()) CHECK(item->GetTransform().LocalScale().x == 1);

    // The list shrinks under the finger to less than the view's height. The later moves and the
    // release still have to reach it, so that it lets go and returns to the start.
    list.numItems(3);
    for (float y = 360; y >= 340; y -= 20) player.MoveTouch(1, {0, y});
    player.Lift(1);
    Run(100);
    CHECK_FALSE(list.IsDragging());
    CHECK(std::abs(Scroll()) < 0.1f);
}

TEST_CASE_FIXTURE(ListStage, "scroll relays: an entry that is dragged out of the list still reports the release") {
    ShowButtons(50);
    int held = 0;
    for (const SceneObject* item : content.Owner().Children()) {
        item->Get<EventTriggerListener>()->onDown.Add(this, [&](auto&&...) { ++held; });
        item->Get<EventTriggerListener>()->onUp.Add(this, [&](auto&&...) { --held; });
    }

    Player player;
    player.Touch(1, {0, -200});
    CHECK(held == 1);
    player.MoveTouch(1, {0, 380});
    Play(5);
    player.Lift(1);
    // Each release takes one off, so a second onUp for the same press would show as -1.
    CHECK(held == 0);
    Play(1);
    for (const SceneObject* item : content.Owner().Children()) CHECK(item->GetTransform().LocalScale().x == 1);
}

TEST_CASE_FIXTURE(ListStage, "scroll relays: a tap on a rolling list clicks the entry that it has pressed, or none") {
    ShowButtons(100000);
    int pressed = -1, clicked = -1;
    for (SceneObject* item : content.Owner().Children()) {
        // Asks for the entry at the moment of the event. An item that was reused between press and
        // click would report a different entry.
        const auto shown = [this, item] { return filled.at(item->Get<UISerialized>()); };
        item->Get<EventTriggerListener>()->onDown.Add(this, [&, shown](auto&&...) { pressed = shown(); });
        item->Get<EventTriggerListener>()->onClick.Add(this, [&, shown](auto&&...) { clicked = shown(); });
    }

    Player player;
    for (int frames = 1; frames < 40; ++frames) {
        list.velocity = {0, 2000};
        player.Touch(1, {0, 0});
        // Presets the result, so a tap without a click passes as well and only a click on another
        // entry fails.
        clicked = pressed;
        Run(frames % 10);
        player.Lift(1);
        CHECK(clicked == pressed);
    }
}

TEST_CASE("scroll relays: a listener reports each touch at once, and a single end when the view has come to rest") {
    Stage stage;
    auto& view = stage.Add<ScrollView>({-100, -100, 200, 200});
    view.SetContent(&stage.Add<UIImage>({-100, -5000, 200, 10000}, &view.Owner()).GetRect());
    // Inactive while the listener gets its view and callbacks, so that it starts with all of them
    // set.
    view.Owner().SetActive(false);
    auto& listener = view.Owner().Add<DragScrollRectListener>();
    listener.DragScorll = &view;
    listener.OnScrollBeginRoll = {&view, [] { trace += "begin "; }};
    listener.OnScrollEndRoll = {&view, [] { trace += "end "; }};
    view.Owner().SetActive(true);

    Player player;
    for (int touch = 0; touch < 2; ++touch) {
        player.MoveTo({0, -80});
        player.Press();
        // The first touch drags in several frames; the second makes its whole way in the frame of
        // the release. Both have to count as a roll.
        if (touch == 0)
            for (float y : {-60, -30, 0, 30}) player.MoveTo({0, y});
        else theInput.MoveMouse(theScreen.Size() / 2); // in the frame of the release
        player.Release();
        ListStage::Run(10);
        // Taken hands over the trace and empties it, so each check sees only what is new. After
        // ten frames the view still coasts, and the end must not be reported yet.
        CHECK(Taken() == "begin ");

        ListStage::Run(400);
        CHECK(Taken() == "end ");
    }

    player.Click({});
    ListStage::Run(2);
    CHECK(Taken() == "begin end ");

    player.Press();
    // The release happens while the view is hidden; the roll that has begun still has to end,
    // once.
    view.Owner().SetActive(false);
    player.Release();
    view.Owner().SetActive(true);
    ListStage::Run(2);
    CHECK(Taken() == "begin end ");

    // Held still beyond its end, the view springs back before it rests.
    view.SetNormalizedPosition(Axis::Vertical, 1);
    player.MoveTo({0, 80});
    player.Press();
    for (float y : {60, 30, 0, -60}) player.MoveTo({0, y});
    // Held still this long, the view has no speed left at the release. The end still has to wait
    // until it has sprung back.
    ListStage::Run(100);
    player.Release();
    ListStage::Run(3);
    CHECK(Taken() == "begin ");
    ListStage::Run(100);
    CHECK(Taken() == "end ");
}
