/*
 * Drives one panel through seeded random touches, calls and frame times, then checks that all it
 * draws is the same as when it was new. The fixture builds a prefab with two pages; Open spawns a
 * copy and binds its list and grid to the same FillEntry, and Close destroys that copy. Seen lets
 * the panel come to rest and turns it into a set of text lines, so two states compare with a plain
 * ==. Open must run before Use, Fill or Seen, since these work on the spawned copy.
 */
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/RectMask.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"
#include "game/RandomTouches.h"
#include "partial/ScreensFramework.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "ui/input/MorvaneUIInputMode.h"
#include "ui/tween/Tweener.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/UIKits.h"
#include "ui/widgets/choice/UITabPage.h"
#include "ui/widgets/list/GridListBox.h"
#include "ui/widgets/list/ScrollRelays.h"
#include "ui/widgets/motion/ScaleTween.h"

#include <doctest/doctest.h>
#include <set>

using namespace morvane;

namespace {

// The rect is given by its corner and size but stored by its centre: {-350, 220, 140, 60} becomes
// the anchored position (-280, 250) with a size of (140, 60).
SceneObject& Place(SceneObject& parent, const char* name, const Rect& place) {
    SceneObject& object = parent.AddChild(name);
    UIRect::Of(object).SetAnchoredPosition(place.Center());
    UIRect::Of(object).SetSizeDelta(place.Size());
    return object;
}

// Returns the listener, through whose Owner() callers reach the button. FillEntry later finds the
// label as the text below that object.
EventTriggerListener& AddButton(SceneObject& parent, const char* name, const Rect& place) {
    SceneObject& button = Place(parent, name, place);
    auto& face = button.Add<UIImage>();
    auto& listener = button.Add<EventTriggerListener>();
    listener.animationType = EventTriggerListener::ButtonAnimation::ScaleHightlight;
    listener.hightGraphic = &face;
    Place(button, "label", {-20, -20, 40, 40}).Add<UIText>();
    return listener;
}

VeskTweenerParam Ramp(ETweenPropertyType property, float from, float to) {
    VeskTweenerParam tween(nullptr, 0.2f, {from}, {to}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
    tween.property = property;
    tween.useBackup = true;
    return tween;
}

// A panel that fades, with a list and a grid on pages that slide in. It comes from a pool.
struct ShopStory : Tracked {
    static constexpr int Pages = 2;

    // Members are built in this order: the game takes its path from the folder, so the folder must
    // come first, and be destroyed last.
    TempFolder folder;
    SmallGame game{folder / "game", "game/content", ScreensFramework::type};
    EventSystem& events = Scenes::Active().Add("events").Add<EventSystem>();
    SceneObject& prefab = SceneObject::NewPrefab("shop");
    Ref<AInstanceAble> shop;
    ListView* list = nullptr;
    GridListBox* grid = nullptr;

    ShopStory() {
        events.Owner().Add<MorvaneUIInputMode>();
        game.Framework<ScreensFramework>().screens().StartUp();

        UIRect::Of(prefab).SetSizeDelta({800, 600});
        prefab.Add<UIImage>();
        prefab.Add<AlphaGroup>();
        AddEffects(prefab.Add<UISerialized>());
        auto& tabs = prefab.Add<UITabPage>();
        for (int i = 0; i < Pages; ++i) {
            const auto column = static_cast<float>(i);
            EventTriggerListener& tab = AddButton(prefab, "tab", {-350 + 150 * column, 220, 140, 60});
            tabs.pages.push_back({&tab, &AddPage(i)});
        }
    }
    ~ShopStory() { DestroyNow(&prefab); }

    // With a group of tweens, or else the sample's fade.
    static void AddEffects(UISerialized& owner, TweenerGroup* tweens = nullptr) {
        owner.UIEventDatas = {UIEventData(), UIEventData()};
        // With a group, the id is an index into it: 0 shows and 1 hides. Without one, both slots
        // name animation 1, and the hide plays it in reverse.
        owner.UIEventDatas[0]->animationID = tweens ? 0 : 1;
        owner.UIEventDatas[1]->animationID = 1;
        owner.UIEventDatas[1]->bReverse = true;
        for (auto& effect : owner.UIEventDatas) effect->tweenGroup = tweens;
    }

    UISerialized& AddPage(int index) {
        SceneObject& page = Place(prefab, "page", {-390, -290, 780, 480});
        page.Add<AlphaGroup>();
        auto& slides = page.Add<TweenerGroup>();
        slides.Groups.resize(2);
        // A page comes in from -300 to its place and leaves onward to 300, fading on the way.
        // Group 0 is for the show and group 1 for the hide, which is the order AddEffects relies
        // on.
        slides.Groups[0].Propertys = {
            Ramp(ETweenPropertyType::Position, -300, 0), Ramp(ETweenPropertyType::Alpha, 0, 1)};
        slides.Groups[1].Propertys = {
            Ramp(ETweenPropertyType::Position, 0, 300), Ramp(ETweenPropertyType::Alpha, 1, 0)};
        AddEffects(page.Add<UISerialized>(), &slides);

        SceneObject& view = Place(page, "view", {-390, -240, 780, 480});
        view.Add<UIImage>().SetColor({0.5f, 0.5f, 0.5f, 1});
        view.Add<RectMask>();
        SceneObject& content = Place(view, "content", {});
        UIRect::Of(content).SetAnchors({0, 1}, {0, 1});
        // Page 0 is the list and page 1 the grid. Three entries of 240 and two gaps of 10 make
        // 740, which fits the view's 780.
        EventTriggerListener& entry = AddButton(index ? content : view, "entry", {0, 0, 240, 100});
        entry.Owner().Add<DragScrollRectBox>();
        if (index) {
            view.Add<ScrollView>().SetContent(&UIRect::Of(content));
            auto& cells = view.Add<GridListBox>();
            cells.m_Direction = 1;
            cells.m_Row = 3;
            cells.m_Spacing = 10;
            entry.Owner().Add<ScaleTween>().ScaleCurve = {{0, 0}, {0.2f, 1}};
        } else {
            auto& entries = view.Add<ListView>();
            entries.SetContent(&UIRect::Of(content));
            entries.fixedCount = 3;
            entries.space = {10, 10};
            entries.enterTween = true;
            auto& slide = entry.Owner().Add<Tweener>();
            slide.Propertys = {Ramp(ETweenPropertyType::Position, 200, 0)};
            entry.Owner().Add<UISerialized>().Widgets.push_back({&slide, {}});
            entries.prefab(&UIRect::Of(entry.Owner()));
        }
        return *page.Get<UISerialized>();
    }

    // ---- A use

    void Open() {
        InstanceOperiaon* request = FileSystemUtil::SpawnInstance(&prefab, true);
        request->pByParent = &UIKits::GetStaticUIRoot()->Owner().GetTransform();
        request->OnCallback = {this, [this](InstanceOperiaon& done) { shop = done.pPoolAble; }};
        while (!shop) game.Run(1);
        shop->SetPosition({}, true);
        shop->SetScale(Vector3::One);

        list = shop->Owner().GetAllInChildren<ListView>(true)[0];
        grid = shop->Owner().GetAllInChildren<GridListBox>(true)[0];
        // The grid counts its cells from 1 and the list from 0. The shift by one gives both the
        // same texts, and FillEntry shifts back when it updates a cell.
        grid->Init({this, [this](SceneObject* cell, int number) { FillEntry(*cell, number - 1); }});
        Fill(40);
    }
    // The exchange empties shop before the panel goes, so that the next Open waits for its own
    // copy. Until then list and grid still point into the old one and must not be used.
    void Close() { std::exchange(shop, nullptr)->Destroy(); }
    void Fill(int count) {
        list->InitAndShow(count, {this, [this](int index, UISerialized* item) { FillEntry(item->Owner(), index); }});
        grid->ShowList(count);
    }
    // The entry binds itself again in its own click, as a refresh does.
    void FillEntry(SceneObject& entry, int index) {
        entry.GetInChildren<UIText>(true)->SetText(std::to_string(index));
        auto& clicked = entry.Get<EventTriggerListener>()->onClick;
        // An entry is bound again whenever its index is refreshed. Without clearing, handlers
        // would pile up and a click would also refresh the indices bound earlier.
        clicked.Clear();
        clicked.Add(this, [this, index](auto&&...) {
            list->RefreshIndex(index);
            grid->UpdateCell(index + 1);
        });
    }

    // Returns all that shows once the panel has come to rest: places in canvas units, colours and texts.
    std::set<std::string> Seen(int page) {
        // This changes the panel as well as reading it: a hidden panel is shown and the page is
        // turned, so callers get a comparable state whatever went before.
        shop->Owner().Get<UISerialized>()->Visible();
        shop->Owner().Get<UITabPage>()->SetPage(page);
        game.Run(90);
        CHECK_FALSE(VeskTweenerManager::getInstance().IsTweening());

        std::set<std::string> seen;
        for (const Graphic* graphic : shop->Owner().GetAllInChildren<Graphic>()) {
            const Rect box = UIKits::GetStaticUIRoot()->BoxAround(graphic->GetRect(), graphic->GetRect().LocalRect());
            Color color = graphic->GetColor();
            color.a *= AlphaGroup::AlphaOf(&graphic->Owner());
            std::string line = graphic->Owner().Parent()->Name() + "/" + graphic->Name();
            // Rounding to whole units and to colour steps of 1/255 keeps float noise out of the
            // comparison. The alpha already includes the groups around the graphic, so an
            // unfinished fade shows up.
            for (const float number : {box.x, box.y, box.width, box.height, 255 * color.r, 255 * color.a})
                line += " " + std::to_string(std::lround(number));
            if (const auto* text = As<UIText>(graphic)) line += " " + text->GetText();
            // A set ignores the drawing order, and graphics with equal lines count once.
            seen.insert(line);
        }
        return seen;
    }

    void Act(engine::Random& random) {
        const auto pick = [&](int count) { return random.Range(0, count); };
        // Only 8 of the 24 numbers do anything, so about two frames in three get no call and
        // effects have time to run before the next one.
        switch (pick(24)) {
        case 0: shop->Owner().Get<UISerialized>()->Visible(); break;
        case 1: shop->Owner().Get<UISerialized>()->Hidden(); break;
        case 2: shop->Owner().Get<UITabPage>()->SetPage(pick(Pages)); break;
        case 3: Fill(1 + pick(60)); break; // an empty list stays where it is
        // The index can reach 59 while Fill may have left a single entry, so targets past the end
        // are tried too.
        case 4: list->ScrollTo(pick(60), pick(2) * 0.3f, 0); break;
        case 5: grid->ScrollToCell(pick(60), {}); break;
        case 6: list->RefreshList(); break;
        case 7: events.SetEnabled(!events.IsEnabled()); break;
        }
    }
    void Use(int seed) {
        // The longest step, 0.3 s, is more than the 0.2 s of a ramp, so some tweens start and end
        // within one frame.
        constexpr float FrameTimes[] = {1 / 60.0f, 1 / 30.0f, 0.05f, 0.3f};
        engine::Random random(seed);
        RandomTouches touches(seed);
        for (int frame = 0; frame < 300; ++frame) {
            touches.Step();
            Act(random);
            game.Run(1, FrameTimes[random.Range(0, 4)]);
        }
        // Fingers still down, or events that Act has switched off, would carry over into the
        // checks. Events come back on before the last frames so that the releases are still
        // handled.
        for (const int finger : {0, 1}) theInput.ReleaseTouch(finger);
        events.SetEnabled(true);
        game.Run(2); // the last click
    }
    bool IsInRange(const ScrollArea& area) const {
        const float scroll = area.Content()->AnchoredPosition().y;
        // The scroll runs from 0 to the part of the content that does not fit, with half a unit of
        // tolerance. Content of 1000 in a view of 480 may stand at up to 520; content shorter than
        // the view must stay at 0.
        return scroll > -0.5f && scroll < std::max(0.0f, area.Content()->Size().y - area.Viewport().Size().y) + 0.5f;
    }
};

}

TEST_CASE_FIXTURE(
    ShopStory, "screens: after quick random use, a panel comes to rest like a new one, also in its next use") {
    Open();
    const std::set<std::string> fresh[] = {Seen(0), Seen(1)};

    const char* more = std::getenv("STORIES"); // tries more seeds
    const int stories = more ? std::atoi(more) : 8;
    for (int story = 0; story < stories; ++story) {
        CAPTURE(story);
        Use(story);
        // Odd stories test a new opening after use, even ones the same copy. Both paths end with
        // 40 entries, the count that fresh was taken with.
        if (story % 2) {
            Close();
            Open();
        } else {
            // The page is shown and at rest before its scroll is checked, as a scroll still under
            // way could be out of range for a moment.
            Seen(0);
            CHECK(IsInRange(*list));
            Seen(1);
            CHECK(IsInRange(*grid->Owner().Get<ScrollView>()));
            Fill(0); // and back to the start
            Fill(40);
            list->ScrollTo(0, 0, 0);
        }
        for (int page = 0; page < Pages; ++page) CHECK(Seen(page) == fresh[page]);
    }
}
