/*
 * Drives the turning widgets (carousel, rotary list, fan, banner and gallery) frame by frame, and
 * checks which entry is selected, where items stand and what the callbacks report. The fixture's
 * helpers build a ring with a fill callback that records the entry shown by each item object;
 * those for the carousel and the fan also run 12 frames, to let the first selection take place.
 * Other callbacks write to a shared trace, which Taken hands over and empties. The last test uses
 * a small game instead, to see which container and index the guide receives.
 */
#include "Allocations.h"
#include "engine/base/Log.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/Stage.h"
#include "partial/ScreensFramework.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "ui/guide/GuideGuid.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/widgets/layout/TabBox.h"
#include "ui/widgets/list/GuideContainers.h"
#include "ui/widgets/ring/CricleList.h"
#include "ui/widgets/ring/Pagers.h"
#include "ui/widgets/ring/Rotary3DList.h"
#include "ui/widgets/ring/SectorList.h"

#include <doctest/doctest.h>
#include <map>

using namespace morvane;
using doctest::Approx;

namespace {

// Counts how often its rectangle is laid out.
class RingLayoutCounter : public LayoutComponent, public ILayoutSelfController {
    TYPE(RingLayoutCounter, LayoutComponent)
public:
    static inline int count = 0;
    void SetLayoutHorizontal() override { ++count; }
    void SetLayoutVertical() override {}
};
REGISTER(RingLayoutCounter)

// Keeps what the guide receives about a touched widget.
class GuideRecorder : public ScreensFramework {
    TYPE(GuideRecorder, ScreensFramework)
public:
    int guid = 0, listIndex = 0;
    bool OnUIWidgetTrigger(
        EventTriggerListener&, EventData&, EUIEventType, int widget, int index, std::span<const UserData>) override {
        guid = widget;
        listIndex = index;
        return false;
    }
};
REGISTER(GuideRecorder)

// Items are 100 x 100. A fill stores the entry that the item shows.
struct RingStage : Tracked {
    Stage stage{800, 600};
    SceneObject& prefab = UIRect::Of(stage.root.AddChild("prefab", false)).Owner();
    std::map<const SceneObject*, int> shown;

    static void Run(int frames) {
        for (; frames > 0; --frames) Stage::Step();
    }
    // Later siblings draw over earlier ones, so the last child is the item on top. The map's at()
    // throws if that item was never filled.
    int OnTop(const Component& ring) const { return shown.at(ring.Owner().Children().back()); }
    static Vector2 PlaceOf(const Transform* item) { return {item->LocalPosition().x, item->LocalPosition().y}; }

    CricleList& AddCarousel(int count, int select) {
        auto& carousel = stage.Add<CricleList>({});
        carousel.Template = &prefab;
        carousel.OnePageNum = 4;
        carousel.CallBack = {this, [this](UISerialized* item, int, int entry) { shown[&item->Owner()] = entry; }};
        carousel.Init(count, select);
        Run(12);
        return carousel;
    }
    Rotary3DList& AddRotary(int count) {
        auto& rotary = stage.Add<Rotary3DList>({-300, -100, 600, 200});
        rotary.Owner().Add<UIImage>();
        rotary.spacing = 20;
        rotary.OnSetItem = {this, [this](const auto& item) { shown[item.go.Get()] = item.index; }};
        rotary.SetData(&prefab, count);
        rotary.SetList();
        return rotary;
    }
    SectorList& AddFan(int count) {
        auto& fan = stage.Add<SectorList>({});
        fan.Template = &prefab;
        fan.Init(count, 0, {this, [this](UIRect* item, int entry, int) { shown[&item->Owner()] = entry; }});
        Run(12);
        return fan;
    }
};

}

TEST_CASE_FIXTURE(RingStage, "rings: steps visit the entries in order, and the selected one draws on top") {
    for (const int count : {1, 2, 3, 5, 6, 11})
        for (const int way : {1, -1}) {
            CAPTURE(count);
            CAPTURE(way);
            CricleList& carousel = AddCarousel(count, 0);
            Rotary3DList& rotary = AddRotary(count);
            SectorList& fan = AddFan(count);

            for (int step = 0; step <= 2 * count; ++step) {
                // Adding 2 * count keeps the dividend from going negative on the way back: with 3
                // entries, step 1 gives (6 - 1) % 3 = 2, and the last step, 6, gives 0.
                const int entry = (2 * count + way * step) % count;
                CHECK(carousel.CurrentSelectIndex() == entry);
                CHECK(OnTop(carousel) == entry);
                CHECK(rotary.CenterIndex() == entry);
                CHECK(OnTop(rotary) == entry);
                // A short fan repeats its entries under further ids, such as 0 to 5 for 3 entries,
                // so the id is reduced to an entry first.
                CHECK(fan.CurrentSelectId() % count == entry);
                CHECK(OnTop(fan) == entry);

                // No frame runs between a step and the checks of the next round, so selection and
                // draw order must change within the call, not when the motion ends.
                carousel.ScrollTo(way > 0);
                fan.ChangeValue(way > 0);
                if (way > 0) rotary.RightMoveToIndex(false);
                else rotary.LeftMoveToIndex(false);
            }
        }
}

TEST_CASE_FIXTURE(RingStage, "carousel: after any jump, the slots hold consecutive entries at their angles") {
    constexpr int Count = 9;
    CricleList& carousel = AddCarousel(Count, 7);
    carousel.MoveSpeed = 20;
    carousel.SelectScale = {2, 2, 2};

    for (const int index : {7, 8, 10, 15, -4, 1000}) {
        carousel.SetSelected(index, false);
        carousel.radius = 1000.0f + static_cast<float>(index);
        Run(40);

        REQUIRE(carousel.Owner().Children().size() == 5);
        for (int slot = -2; slot <= 2; ++slot) {
            // Entries fall as the slot number rises, and indexes outside 0 to 8 wrap. For index -4
            // and slot 2 this is (-4 - 2 + 9) % 9 = 3; adding Count once is enough, as -6 is the
            // lowest difference.
            const int entry = (index - slot + Count) % Count;
            const Transform* item = carousel.GetItemByIndex(entry);
            // The selected item hangs at -90 degrees, straight below the centre, and its
            // neighbours follow every 2 degrees: slot 1 stands at -88.
            const double radians = (-90 + 2 * slot) * M_PI / 180;
            REQUIRE(item);
            CHECK(shown.at(&item->Owner()) == entry);
            // The selected item's x is almost 0, where a purely relative tolerance would accept
            // little but an exact match; scale(100) widens it to about 0.001.
            CHECK(PlaceOf(item).x == Approx(std::cos(radians) * carousel.radius).scale(100));
            CHECK(PlaceOf(item).y == Approx(std::sin(radians) * carousel.radius));
            CHECK(item->LocalScale().x == (slot == 0 ? 2 : 1));
        }
    }
}

TEST_CASE_FIXTURE(RingStage, "carousel: a step refills only the item that wraps, and reports both selections") {
    CricleList& carousel = AddCarousel(0, 0);
    CHECK(carousel.CurrentSelectIndex() == -1);
    carousel.Init({10, 20, 30, 40, 50, 60, 70}, 1);
    Run(12);
    CHECK(carousel.CurrentSelectID() == 20);

    carousel.CallBack = {this, [](UISerialized*, int, int entry) { trace += "fill" + std::to_string(entry) + " "; }};
    carousel.SelectedChange = {this,
        [](UISerialized*, int entry, bool isOn) { trace += (isOn ? "on" : "off") + std::to_string(entry) + " "; }};
    // The five slots around entry 1 hold 6, 0, 1, 2 and 3. A step to entry 2 needs 0 to 4, so only
    // the item showing 6 is refilled, with 4.
    carousel.ScrollTo(true);
    CHECK(Taken() == "off1 fill4 on2 ");
    // An int names an entry, while a bool turns by a single step. Entry 2 is already selected, so
    // nothing is reported, and RefreshID(40) then refills entry 3, the place of that ID.
    carousel.ScrollTo(2);
    carousel.RefreshID(40);
    CHECK(Taken() == "fill3 ");
    carousel.ScrollTo(0);
    CHECK(Taken().ends_with("on0 "));
    CHECK(carousel.GetItem(10) == carousel.GetItemByIndex(0));
    CHECK(carousel.GetItem(11) == nullptr);
}

TEST_CASE_FIXTURE(RingStage, "carousel: after a second Init, the formerly selected item is deselected") {
    CricleList& carousel = AddCarousel(9, 0);
    // Entry 0 was selected before this callback was connected, so its item is entered as lit by
    // hand. The second Init has to report that item as deselected.
    std::map<const UISerialized*, bool> isLit{{carousel.GetItemUI(0), true}};
    carousel.SelectedChange = {this, [&isLit](UISerialized* item, int, bool isSelected) { isLit[item] = isSelected; }};

    carousel.Init(9, 1);
    CHECK(carousel.CurrentSelectIndex() == -1);
    Run(12);
    for (const auto& [item, lit] : isLit) CHECK(lit == (item == carousel.GetItemUI(1)));
}

TEST_CASE_FIXTURE(RingStage, "rings: a selection that comes before the first one takes its place") {
    const std::pair<int, void (*)(CricleList&)> choices[] = {
        {4, [](CricleList& carousel) { carousel.SetSelected(4, false); }},
        {3, [](CricleList& carousel) { carousel.ScrollTo(true); }},
        {0, [](CricleList& carousel) { carousel.ScrollTo(0); }},
    };
    CricleList& carousel = AddCarousel(7, 0);
    for (const auto& [entry, choose] : choices) {
        // Emptied so that the size below counts only items filled from here on. No frame has run
        // at that point, so the five fills come from Init or from the choice itself.
        shown.clear();
        carousel.Init(7, 2);
        choose(carousel);
        CHECK(shown.size() == 5);
        Run(12);
        CHECK(carousel.CurrentSelectIndex() == entry);
        CHECK(OnTop(carousel) == entry);
    }

    SectorList& fan = AddFan(4);
    fan.SelectedComplete = {this, [](int item) { trace += std::to_string(item); }};
    fan.Init(4, 1, fan.CallBack);
    fan.ChangeValue(true);
    Run(12);
    // A single 2: the selection of 1 that Init asked for is dropped and does not complete.
    CHECK(Taken() == "2");
}

TEST_CASE_FIXTURE(RingStage, "sector list: each Init selects, also before it has fanned out") {
    auto& fan = stage.Add<SectorList>({});
    fan.Template = &prefab;
    fan.Init(3, 1, {});
    for (const int selected : {1, 2}) {
        fan.Init(4, selected, {});
        Run(12);
        CHECK(fan.CurrentSelectId() == selected);
        CHECK(fan.GetIndexByItem(fan.Owner().Children().back()) == selected);
    }
}

TEST_CASE_FIXTURE(RingStage, "carousel: at rest it causes no layout, and turning allocates nothing") {
    prefab.Add<RingLayoutCounter>();
    CricleList& carousel = AddCarousel(9, 0);
    carousel.Owner().Add<RingLayoutCounter>();
    carousel.ScrollTo(true);
    Run(200);

    RingLayoutCounter::count = 0;
    Run(10);
    CHECK(RingLayoutCounter::count == 0);
    // The fill callback runs within this count too. Earlier fills have entered the items in the
    // map, so storing a new entry adds no node.
    CHECK(CountAllocations([&] {
        carousel.ScrollTo(true);
        Run(10);
    }) == 0);
}

TEST_CASE_FIXTURE(RingStage, "rings: a second Init leaves only its own items, and a callback may clear or destroy") {
    const Ref<CricleList> carousel = &AddCarousel(9, 0);
    const Ref<Rotary3DList> rotary = &AddRotary(4);
    const Ref<SectorList> fan = &AddFan(4);
    carousel->OnePageNum = 3;
    carousel->Init(2, 1);
    rotary->SetData(&prefab, 2);
    fan->Init(1, 0, fan->CallBack);
    Run(12);
    CHECK(carousel->Owner().Children().size() == 3);
    CHECK(OnTop(*carousel) == 1);
    CHECK(rotary->Owner().Children().size() == 2);
    CHECK(fan->Owner().Children().size() == 2);

    // Each callback destroys or clears its own ring while that ring's code is still running. A Ref
    // turns false once its object is gone, which the checks below use.
    carousel->CallBack = {this, [carousel](auto...) { DestroyNow(&carousel->Owner()); }};
    rotary->OnSetItem = {this, [rotary](const auto&) { DestroyNow(&rotary->Owner()); }};
    fan->SelectedComplete = {this, [fan](int) { fan->Clear(); }};
    carousel->SetSelected(5, true);
    rotary->LeftMoveToIndex(true);
    fan->ChangeValue(true);
    Run(1);
    CHECK_FALSE(carousel);
    CHECK_FALSE(rotary);
    CHECK(fan->Owner().Children().empty());
}

TEST_CASE_FIXTURE(RingStage, "rotary list: follows a drag, and snaps each item to a slot of its own") {
    ::Player player;
    Rotary3DList& rotary = AddRotary(4);
    auto item = [&](int index) { return &rotary.GetListItemData(index)->go->GetTransform(); };
    // Items of 100 with a spacing of 20 sit 120 apart on a loop of 4 * 120 = 480. Item 2 is on the
    // far side, 240 away, and folds back to x 0 at half size; item 1, half as far, loses half as
    // much: 1 - 0.25 = 0.75.
    for (const auto& [index, x, scale] : {std::tuple{0, 0, 1.0}, {1, 120, 0.75}, {2, 0, 0.5}, {3, -120, 0.75}}) {
        CHECK(PlaceOf(item(index)).x == Approx(x));
        CHECK(item(index)->LocalScale().x == Approx(scale));
    }

    // The drag begins ten pixels from the press.
    player.MoveTo({-50, 0});
    player.Press();
    player.MoveTo({-40, 0});
    player.MoveTo({20, 0});
    CHECK(PlaceOf(item(0)).x == Approx(60));
    player.Release();
    Run(120);
    // After the drag the ring stood at 60, halfway between two slots. The targets must still be
    // four different ones, 0, 120, 240 and 360, or two items would land on each other.
    for (int index = 0; index < 4; ++index) CHECK(rotary.GetListItemData(index)->targetValue == 120 * index);
    CHECK(PlaceOf(item(0)).x == 0);

    // A drag whose end does not come turns the ring back.
    player.Press();
    player.MoveTo({80, 0});
    player.MoveTo({120, 0});
    player.events.Owner().Get<InputModule>()->SetEnabled(false);
    player.Release();
    Run(120);
    CHECK(PlaceOf(item(0)).x == 0);

    log::Capture log;
    rotary.MoveToIndex(2, false);
    rotary.MoveToIndex(4, false);
    CHECK(rotary.CenterIndex() == 2);
    CHECK(log.Has("下标超出范围,index : 4"));
}

TEST_CASE_FIXTURE(RingStage, "rotary list: a card that drops in while the ring turns begins no higher than authored") {
    Rotary3DList& rotary = AddRotary(4);
    Transform& card = rotary.GetListItemData(0)->go->GetTransform();
    VeskTweenerParam drop(&card, 0.2f, {0, 100}, {}, EEaseType::VESK_LINEAR, EQuationType(), 0);
    drop.property = ETweenPropertyType::Position;
    drop.useBackup = true;
    VeskTweenerManager::getInstance().addTween(drop, 0);
    rotary.MoveToIndex(1, true);

    float highest = 0;
    for (int frame = 0; frame < 60; ++frame) {
        VeskTweenerManager::getInstance().update(20);
        Stage::Step();
        // Sampled after both the tween and the ring have moved the card in this frame. If the
        // tween's offset were added to a position that already contains it, the card would climb
        // above 100.
        highest = std::max(highest, PlaceOf(&card).y);
    }
    CHECK(highest <= 100);
    CHECK(PlaceOf(&card).y == 0);
}

TEST_CASE_FIXTURE(
    RingStage, "sector list: items settle around the selected one, and a wrapping item enters from outside") {
    SectorList& fan = AddFan(3);
    Run(200);
    // Three entries fill six places, 10 degrees apart, on a circle of radius 10 whose top is the
    // origin. Index 2 at 20 degrees has x = 10 * sin 20 = 3.42 and y = 10 * cos 20 - 10 = -0.60.
    for (const auto& [index, angle] : {std::pair{3, -30}, {5, -10}, {0, 0}, {2, 20}}) {
        CHECK(PlaceOf(fan.GetItemByIndex(index)).x == Approx(10 * std::sin(angle * M_PI / 180)));
        CHECK(PlaceOf(fan.GetItemByIndex(index)).y == Approx(10 * std::cos(angle * M_PI / 180) - 10));
    }

    fan.ChangeValue(false);
    Run(1);
    CHECK(fan.CurrentSelectId() == 5);
    // Index 2 stood at 20 degrees and now belongs at -30, the other end. After one frame it is at
    // -39, coming in from beyond that end instead of crossing the fan.
    CHECK(PlaceOf(fan.GetItemByIndex(2)).x == Approx(10 * std::sin(-39 * M_PI / 180)));
}

TEST_CASE_FIXTURE(RingStage, "banner: a swipe beyond the threshold swallows the click") {
    ::Player player;
    auto& banner = stage.Add<UIImage>({-100, -50, 200, 100}).Owner().Add<BanerScroll>();
    banner.ScrollAction = {this, [](bool isLeft) { trace += isLeft ? "left" : "right"; }};
    banner.ClickAction = {this, [] { trace += "click"; }};

    // Exactly 20 still counts as a click, and 21 is a swipe. Each expected string is one word, so
    // a click reported along with a swipe would fail.
    for (const auto& [way, heard] : {std::pair{-20.0f, "click"}, {-21, "left"}, {21, "right"}, {0, "click"}}) {
        player.Drag({}, {way, 0});
        CHECK(Taken() == heard);
    }
}

TEST_CASE_FIXTURE(RingStage, "gallery: swipes and taps turn the pages within their range, and mark the dot") {
    ::Player player;
    auto& gallery = stage.Add<GallerySlider>({-300, -50, 600, 100});
    for (const float x : {-300.0f, -100.0f, 100.0f}) stage.Add<UIImage>({x, -50, 200, 100}, &gallery.Owner());
    for (int i = 0; i < 2; ++i)
        gallery.m_CachePools.emplace_back(&stage.Add<LayoutElement>({}))->Owner().AddChild("Select");
    auto width = [&](int dot) { return gallery.m_CachePools[dot]->GetLayoutSizes(Axis::Horizontal).preferred; };

    gallery.Init(3, {this, [](int page) { trace += std::to_string(page); }});
    // Page 0 is the first, so the swipe to the right changes nothing, and the one to the left
    // turns to page 1. The 0 in the trace comes from Init.
    for (const float way : {30.0f, -30.0f}) {
        player.MoveTo({200, 0});
        player.Press();
        player.MoveTo({200 + way, 0});
        player.MoveTo({200 + 2 * way, 0});
        player.Release();
    }
    CHECK(Taken() == "01");
    CHECK(width(0) == 25);
    CHECK(width(1) == 60);
    CHECK_FALSE(gallery.m_CachePools[0]->Owner().Find("Select")->IsActiveSelf());

    // From page 1, a tap on the right turns to 2, a second one stops at the last page, the middle
    // does nothing, and the left turns back to 1.
    for (const float x : {200.0f, 200.0f, 0.0f, -200.0f}) player.Click({x, 0});
    CHECK(Taken() == "21");
}

TEST_CASE_FIXTURE(RingStage, "carousel: Reset ends a turn at once, with every item at the normal scale") {
    // Both carousels take the same step. One is cut short after two frames; the other turns to its
    // end and supplies the places to compare with.
    CricleList &reset = AddCarousel(9, 0), &finished = AddCarousel(9, 0);
    reset.SelectScale = {2, 2, 2};
    reset.ScrollTo(true);
    finished.ScrollTo(true);
    Run(2);
    reset.Reset();

    std::map<int, std::pair<Vector2, float>> places; // and rotations
    for (SceneObject* item : reset.Owner().Children()) {
        places[shown.at(item)] = {PlaceOf(&item->GetTransform()), item->GetTransform().LocalRotation().z};
        CHECK(item->GetTransform().LocalScale() == reset.NormalScale);
        CHECK(reset.GetIndexByItem(item) == shown.at(item));
    }

    Run(200);
    for (SceneObject* item : finished.Owner().Children()) {
        const auto& [place, rotation] = places.at(shown.at(item));
        CHECK(Length(PlaceOf(&item->GetTransform()) - place) < 1);
        CHECK(item->GetTransform().LocalRotation().z == Approx(rotation).epsilon(0.01));
    }

    reset.Init(0, 0);
    for (const SceneObject* item : reset.Owner().Children()) CHECK_FALSE(item->IsActiveSelf());
    reset.Init(9, 0);
    for (const SceneObject* item : reset.Owner().Children()) CHECK(item->IsActiveSelf());
}

TEST_CASE("guide: receives the container and the current index of a touched card, fan item, tab or entry") {
    const TempFolder folder;
    SmallGame game{folder / "game", "game/content", GuideRecorder::type};
    auto& guide = game.Framework<GuideRecorder>();
    Stage stage;
    UIImage& prefab = stage.Add<UIImage>({});
    prefab.Owner().SetActive(false);
    prefab.Owner().Add<EventTriggerListener>();
    // The pointer argument is a mere tag from which T is deduced, so a null one will do. Guid is
    // set while the container is inactive, and is in place when GuideGuid becomes active.
    auto add = [&]<class T>(T*, int guid) -> T& {
        T& container = stage.Add<T>({});
        container.Owner().SetActive(false);
        container.Owner().template Add<Guide::GuideGuid>().Guid = guid;
        container.Owner().SetActive(true);
        return container;
    };
    auto check = [&](IGuideScroll& container, int guid, int count) {
        for (int index = 0; index < count; ++index) {
            Transform* item = container.GetItemByIndex(index);
            if (!item) continue; // not on the ring's page

            EventData touch;
            // Fires the listener directly, without input. The recorder keeps the last values it
            // got, so a call that did not arrive would leave older ones and fail the checks.
            EventTriggerListener::Get(item)->OnUIWidgetTrigger(touch, EUIEventType::onClick);
            CHECK(guide.guid == guid);
            CHECK(guide.listIndex == index);
        }
    };

    auto& carousel = add(static_cast<CricleList*>(nullptr), 5);
    carousel.Template = &prefab.Owner();
    carousel.Init(9, 0);
    check(carousel, 5, 9);
    game.Run(12);
    carousel.ScrollTo(true);
    check(carousel, 5, 9);

    auto& fan = add(static_cast<SectorList*>(nullptr), 6);
    fan.Template = &prefab.Owner();
    fan.Init(3, 0, {});
    check(fan, 6, 6);

    auto& tabs = add(static_cast<GridBox*>(nullptr), 7);
    tabs.sourceType = TabBox::EType::Prefab;
    tabs.refPrefab = &prefab.Owner();
    for (int tab = 0; tab < 3; ++tab) tabs.AddTab<TabBox::Item>();
    game.Run(10);
    REQUIRE(tabs.GetItemByIndex(2));
    check(tabs, 7, 3);
    tabs.DelTab(0);
    check(tabs, 7, 2);

    auto& list = add(static_cast<DynamicListView*>(nullptr), 8);
    list.SetContent(&UIRect::Of(list.Owner().AddChild("content")));
    auto& entry = stage.Add<UISerialized>({});
    entry.Owner().Add<EventTriggerListener>();
    for (int index = 0; index < 3; ++index) list.Instantiate<UISerialized>(entry, list.Content());
    check(list, 8, 3);
}
