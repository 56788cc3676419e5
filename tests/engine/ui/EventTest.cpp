/*
 * Drives a simulated mouse, fingers and keyboard over a small UI stage and checks which events the
 * objects receive, and in what order. The receiver classes write "object.event " to a shared
 * trace, and Taken hands over what has gathered there and empties it, so a comparison covers what
 * happened since the previous call. A bare Taken() discards the events of a test's setup. The
 * Player's calls have taken effect when they return, whereas input set directly on theInput waits
 * for the next step, which lets a test put several changes into one frame.
 */
#include "Stage.h"

#include "engine/base/Log.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/ScrollArea.h"
#include "engine/ui/core/AlphaGroup.h"
#include "engine/ui/graphics/Graphic.h"

#include <doctest/doctest.h>

using namespace engine;

namespace {
// The trailing space separates the entries, so expected strings end in a space too, and counting
// spaces counts events.
void Note(const Component& who, const char* what) { trace += who.Name() + '.' + what + ' '; }

// Handles hovering, pressing and clicking but not dragging, so a press on an item that has this
// receiver leaves the drag to an ancestor: pressing b in ListStage traces "b.down list.ready ".
class Tapped : public UIEventReceiver {
    TYPE(Tapped, UIEventReceiver)
public:
    std::vector<int> clickCounts;

    void OnPointerEnter(PointerData&) override { Note(*this, "enter"); }
    void OnPointerExit(PointerData&) override { Note(*this, "exit"); }
    void OnPointerDown(PointerData&) override { Note(*this, "down"); }
    void OnPointerUp(PointerData&) override { Note(*this, "up"); }
    void OnPointerClick(PointerData& pointer) override {
        Note(*this, "click");
        // The trace does not show the count, so it is kept apart. Three quick clicks leave 1, 2, 3
        // here.
        clickCounts.push_back(pointer.clickCount);
    }
};
REGISTER(Tapped)

class Dragged : public UIEventReceiver {
    TYPE(Dragged, UIEventReceiver)
public:
    // Arrives with the press, before it is known whether a drag will follow. A press released in
    // place traces "ready" without begin or end.
    void OnInitializePotentialDrag(PointerData&) override { Note(*this, "ready"); }
    void OnBeginDrag(PointerData&) override { Note(*this, "begin"); }
    void OnDrag(PointerData&) override { Note(*this, "drag"); }
    // Also arrives when a second finger takes the drag over, before that finger's own begin.
    void OnEndDrag(PointerData&) override { Note(*this, "end"); }
};
REGISTER(Dragged)

class Filled : public UIEventReceiver {
    TYPE(Filled, UIEventReceiver)
public:
    // Goes to the object under the pointer at the release, ahead of the end event of the dragged
    // object.
    void OnDrop(PointerData&) override { Note(*this, "drop"); }
    void OnScroll(PointerData&) override { Note(*this, "scroll"); }
};
REGISTER(Filled)

class Chosen : public UIEventReceiver {
    TYPE(Chosen, UIEventReceiver)
public:
    bool usesKeys = false;
    // Runs in the middle of a selection change, which lets a test attempt a nested Select.
    std::function<void()> onDeselect;

    void OnSelect(EventData&) override { Note(*this, "select"); }
    void OnDeselect(EventData&) override {
        Note(*this, "deselect");
        if (onDeselect) onDeselect();
    }
    // Marking the event as used keeps the keys from becoming events of their own: with usesKeys
    // set, Return leaves the trace empty.
    void OnUpdateSelected(EventData& data) override { data.isUsed = usesKeys; }
    void OnMove(MoveData& move) override {
        // Indexed by the numeric value of the direction, so the order here must match that of the
        // enumerators.
        const char* names[] = {"left", "up", "right", "down", "nowhere"};
        Note(*this, names[static_cast<int>(move.direction)]);
    }
    void OnSubmit(EventData&) override { Note(*this, "submit"); }
    void OnCancel(EventData&) override { Note(*this, "cancel"); }
};
REGISTER(Chosen)

// Withholds every event that can be intercepted.
class Guard : public InputModule {
    TYPE(Guard, InputModule)
public:
    bool Deliver(SceneObject* target, UIEvent event, EventData& data) override {
        // The lambda stands in for the handler call and returns true without touching the
        // receiver, so no handler runs for an event that comes this way.
        return SendEvent(target, event, data, [](UIEventReceiver&, EventData&) { return true; });
    }
};
REGISTER(Guard)

SceneObject& Place(Stage& stage, const char* name, const Rect& place, SceneObject* parent = nullptr) {
    SceneObject& object = stage.Add<Graphic>(place, parent).Owner();
    object.SetName(name);
    return object;
}
}

// A list with the items a (x -100..0) and b (x 0..100) at y 0..100, and a bin below it at y -100..-50.
struct ListStage : Stage {
    Player player;
    // Members are initialised in the order of their declaration, so the list must stay above the
    // items that take its address.
    SceneObject& list = Place(*this, "list", {-100, 0, 200, 100});
    SceneObject& a = Place(*this, "a", {-100, -50, 100, 100}, &list);
    SceneObject& b = Place(*this, "b", {0, -50, 100, 100}, &list);
    SceneObject& bin = Place(*this, "bin", {-100, -100, 200, 50});

    ListStage() {
        list.Add<Dragged>();
        // Lets the list trace enter and exit along with its items. A press on an item still traces
        // down and click for the item alone.
        list.Add<Tapped>();
        a.Add<Tapped>();
        b.Add<Tapped>();
        bin.Add<Filled>();
        // Starts in the gap between the bin, which ends at y -50, and the list, which begins at y
        // 0, so nothing is hovered yet.
        player.MoveTo({0, -25});
    }
};

TEST_CASE("UI events: pointer events arrive in order") {
    ListStage stage;
    Player& player = stage.player;
    struct {
        const char* action;
        std::function<void()> run;
        const char* events;
    } const script[] = {
        {"onto an item",
            [&] {
                player.MoveTo({-50, 50});
            },
            "a.enter list.enter "},
        {"to its neighbour",
            [&] {
                // The list is not exited, because b is its child as well.
                player.MoveTo({50, 50});
            },
            "a.exit b.enter "},
        {"press", [&] { player.Press(); }, "b.down list.ready "},
        {"release", [&] { player.Release(); }, "b.up b.click "},
        {"press", [&] { player.Press(); }, "b.down list.ready "},
        {"tremble",
            [&] {
                // About 9.9 units from the press at (50, 50), which is still too little to begin a
                // drag.
                player.MoveTo({57, 57});
            },
            ""},
        {"drag the list by its item",
            [&] {
                // About 14.1 units from the press, which is enough. The item is released without a
                // click because the list, not the item, is being dragged.
                player.MoveTo({60, 60});
            },
            "list.begin b.up list.drag "},
        {"over the other item",
            [&] {
                // The hover follows the pointer during the drag, and its events come before the
                // drag event.
                player.MoveTo({-50, 60});
            },
            "b.exit a.enter list.drag "},
        {"let go over the bin",
            [&] {
                player.MoveTo({-50, -75});
            },
            "a.exit list.exit list.drag "},
        {"release", [&] { player.Release(); }, "bin.drop list.end "},
        {"a swipe within a frame",
            [&] {
                player.MoveTo({-50, 50});
                Taken();
                player.Press();
                // Takes screen coordinates, in which the stage's origin lies at (200, 150), so
                // this is (50, 50) on the stage. No step follows, so the movement and the release
                // are handled together, and still yield a complete drag.
                theInput.MoveMouse(Vector2{200, 150} + Vector2{50, 50});
                player.Release();
            },
            "a.down list.ready list.begin a.up list.drag list.end a.exit list.exit b.enter list.enter "},
        {"both within a frame",
            [&] {
                // Set without a step, so that the press and the release reach the same frame and
                // neither may be lost.
                theInput.SetMouseButton(0, true);
                player.Release();
            },
            "b.down list.ready b.up b.click "},
        {"press", [&] { player.Press(); }, "b.down list.ready "},
        {"let go and press again within a frame",
            [&] {
                // The button is down before and after the frame, yet the click in between must be
                // noticed.
                theInput.SetMouseButton(0, false);
                player.Press();
            },
            "b.up b.click b.down list.ready "},
        {"release", [&] { player.Release(); }, "b.up b.click "},
        {"the other buttons",
            [&] {
                player.Press(1);
                player.Release(1);
            },
            "b.down list.ready b.up b.click "},
    };
    for (auto& line : script) {
        // Drops leftovers so that a line is compared with its own events. The pointer's place and
        // the button's state do carry over, so the order of the script matters.
        Taken();
        line.run();
        INFO(line.action);
        CHECK(Taken() == line.events);
    }
}

TEST_CASE("UI events: each finger presses, drags and clicks on its own") {
    ListStage stage;
    Player& player = stage.player;
    const Vector2 a{-50, 50}, b{50, 50}, aside{30, 0};
    Taken();
    player.Touch(1, a);
    // A finger has no hover before it touches, so enter follows down here, while a mouse enters
    // first.
    CHECK(Taken() == "a.down list.ready a.enter list.enter ");
    player.Touch(2, b);
    CHECK(Taken() == "b.down list.ready b.enter list.enter ");
    player.Lift(2);
    CHECK(Taken() == "b.up b.click b.exit list.exit ");
    player.MoveTouch(1, a + aside);
    CHECK(Taken() == "list.begin a.up list.drag ");

    // A second finger takes the list over.
    player.Touch(5, b);
    // The list can have one drag at a time: the first finger's drag ends before the second one's
    // begins.
    player.MoveTouch(5, b + aside);
    CHECK(Taken() == "b.down list.ready b.enter list.enter list.end list.begin b.up list.drag ");
    player.MoveTouch(1, a);
    // The first finger has lost the list, so its movement within item a traces nothing, and its
    // lift below brings neither a click nor a second end.
    CHECK(Taken() == "");
    player.Lift(1);
    CHECK(Taken() == "a.exit list.exit ");
    player.Lift(5);
    CHECK(Taken() == "list.end b.exit list.exit ");

    player.Touch(1, a);
    // With true, the touch ends without a click although the finger never moved.
    player.Lift(1, true);
    CHECK(Taken() == "a.down list.ready a.enter list.enter a.up a.exit list.exit ");
}

TEST_CASE("UI events: a resting finger clicks what has shrunk away from under it, but not what is covered now") {
    ListStage stage;
    Player& player = stage.player;
    player.Touch(1, {-95, 50});
    // Scaled about its centre, a spans x -90..-10, so the finger at -95 now rests on the list
    // behind it. The click still goes to a.
    stage.a.GetTransform().SetLocalScale({0.8f, 0.8f, 1});
    player.Lift(1);
    CHECK(Taken() == "a.down list.ready a.enter list.enter a.up a.click a.exit list.exit ");

    player.Touch(1, {50, 50});
    // Added last, the cover lies on top of b and is what the finger hits at the lift. The press on
    // b ends without a click.
    Place(stage, "cover", {-200, -150, 400, 300});
    player.Lift(1);
    CHECK(Taken() == "b.down list.ready b.enter list.enter b.up b.exit list.exit ");
}

TEST_CASE("UI events: a press and a drag end when input is switched off") {
    ListStage stage;
    Player& player = stage.player;
    auto& button = stage.Add<Graphic>({-200, 100, 100, 50}).Owner().Add<Button>();
    auto& view = stage.Add<Graphic>({100, -150, 100, 300}).Owner().Add<ScrollView>();
    // The content is 900 high in a view of 300, which leaves room to scroll.
    view.SetContent(&stage.Add<Graphic>({0, 0, 100, 900}, &view.Owner()).GetRect());

    // Switching off either the event system or its input module must be enough. The second round
    // also needs input to work again after the first.
    Component* const parts[] = {&player.events, player.events.Owner().Get<InputModule>()};
    for (Component* part : parts) {
        player.Touch(1, {-150, 125});
        player.Touch(2, {150, 0});
        player.MoveTouch(2, {150, 60});
        CHECK(button.GetState() == Selectable::State::Pressed);
        CHECK(view.IsDragging());

        part->SetEnabled(false);
        // The fingers leave while input is off, so the button and the view cannot learn of it from
        // these lifts.
        player.Lift(1);
        player.Lift(2);
        part->SetEnabled(true);
        CHECK(button.GetState() != Selectable::State::Pressed);
        CHECK(!view.IsDragging());
    }
}

TEST_CASE("UI events: an object that is pressed and dragged is clicked before its drag ends") {
    ListStage stage;
    stage.a.Add<Dragged>();
    stage.player.MoveTo({-50, 50});
    Taken();
    stage.player.Press();
    stage.player.MoveTo({-20, 50});
    stage.player.Release();
    // Item a handles the drag itself, so the press stays alive through it and ends in a click,
    // unlike that of an item whose list is dragged.
    CHECK(Taken() == "a.down a.ready a.begin a.drag a.up a.click a.end ");
}

TEST_CASE("UI events: quick successive clicks are counted") {
    ListStage stage;
    Tapped& target = *stage.a.Get<Tapped>();
    stage.player.MoveTo({-50, 50});
    auto clickAfter = [&](double seconds) {
        theInput.SetMouseButton(0, true);
        // All the time passes in this step and none in the next, so successive clicks lie exactly
        // `seconds` apart. A gap of 0.29 continues the count, and 0.3 starts again at 1.
        Engine::Step(seconds);
        theInput.SetMouseButton(0, false);
        Engine::Step(0);
    };
    for (double seconds : {1.0, 0.29, 0.29, 0.3, 0.1}) clickAfter(seconds);
    CHECK(target.clickCounts == std::vector{1, 2, 3, 1, 2});
}

TEST_CASE("UI events: the selected object gets the keys, and a press elsewhere deselects it") {
    ListStage stage;
    Player& player = stage.player;
    Chosen &a = stage.a.Add<Chosen>(), &b = stage.b.Add<Chosen>();
    player.events.Select(&stage.a);
    CHECK(Taken() == "a.select ");
    player.events.Select(&stage.a);
    CHECK(Taken() == "");

    log::Capture log;
    a.onDeselect = [&] { player.events.Select(&stage.list); }; // refused during a selection change
    player.events.Select(&stage.b);
    CHECK(Taken() == "a.deselect b.select ");
    // The refused selection leaves a message in the log, and b is selected all the same.
    CHECK(log.Has("selected"));
    CHECK(player.events.Selected() == &stage.b);

    player.Hit(KeyCode::Left);
    player.Hit(KeyCode::Return);
    player.Hit(KeyCode::Escape);
    CHECK(Taken() == "b.left b.submit b.cancel ");
    theInput.SetKey(KeyCode::Up, true); // a held key repeats ten times per second
    for (int i = 0; i < 50; ++i) Stage::Step();
    theInput.SetKey(KeyCode::Up, false);
    Stage::Step();
    const std::string moves = Taken();
    // The bounds leave slack for how the first press and the repeats fall on the frames.
    CHECK(std::count(moves.begin(), moves.end(), ' ') >= 8);
    CHECK(std::count(moves.begin(), moves.end(), ' ') <= 11);
    b.usesKeys = true;
    player.Hit(KeyCode::Return);
    CHECK(Taken() == "");

    player.Click({50, 50}); // a press on the selected object keeps the selection
    CHECK(player.events.Selected() == &stage.b);
    // Item a could be selected too, but a press just clears the selection; it does not select what
    // it hits.
    player.Click({-50, 50});
    CHECK(!player.events.Selected());
    player.events.Select(&stage.b);
    stage.b.SetActive(false);
    CHECK(!player.events.Selected());
}

TEST_CASE("UI events: an input module can intercept events") {
    ListStage stage;
    // The regular module must be off so that Guard is the enabled one.
    stage.player.events.Owner().Get<InputModule>()->SetEnabled(false);
    stage.player.events.Owner().Add<Guard>();
    stage.player.Click({-50, 50});
    CHECK(Taken() == "a.enter list.enter a.down "); // these events bypass Deliver
    CHECK(stage.player.events.IsPointerOver());     // asks the enabled module
}

TEST_CASE("UI events: objects can be destroyed during a drag") {
    ListStage stage;
    Player& player = stage.player;
    player.MoveTo({-50, 50});
    player.Press();
    player.MoveTo({-20, 50});
    // Drops the press and the start of the drag. doctest runs the test once per subcase, so this
    // setup is repeated for each.
    Taken();
    std::string events;
    SUBCASE("the item") {
        DestroyLater(&stage.a);
        // With its item gone, the list keeps its drag until the release, and b then takes a normal
        // click.
        events = "b.enter list.drag list.end b.down list.ready b.up b.click ";
    }
    SUBCASE("the list") { DestroyLater(&stage.list); }
    SUBCASE("the module") {
        // The exits are all that is traced: later input finds no active event system.
        player.events.Owner().SetActive(false);
        events = "a.exit list.exit ";
    }
    Stage::Step();
    player.MoveTo({50, 50});
    player.Release();
    player.Click({50, 50});
    CHECK(Taken() == events);
}

TEST_CASE("UI events: the wheel scrolls the hovered object, and any screen position can be queried") {
    ListStage stage;
    stage.player.MoveTo({0, -75});
    CHECK(stage.player.events.IsPointerOver());
    stage.player.Wheel(1);
    CHECK(Taken() == "bin.scroll ");
    stage.player.MoveTo({0, -140});
    CHECK(!stage.player.events.IsPointerOver());
    // Less the origin at (200, 150), this is (-50, 50) on item a, while (10, 10) becomes (-190,
    // -140), where nothing lies.
    CHECK(EventSystem::IsTaken({150, 200}));
    CHECK(!EventSystem::IsTaken({10, 10}));
    // Set on the root, this applies to everything below it, including the list and its items.
    stage.root.Add<AlphaGroup>().SetBlocksRaycasts(false);
    CHECK(!EventSystem::IsTaken({150, 200}));
}
