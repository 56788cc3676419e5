/*
 * Checks how widgets hear input: the order in which a listener passes an event on, its press
 * animation, long presses, pass-through areas, and what happens when widgets are hidden, destroyed
 * or locked. Helpers write a word to the shared trace when the framework, a receiver or an agent
 * tree is reached, so comparing one string proves both arrival and order; Taken empties it between
 * steps. Some tests send single events straight to a widget, while others play fingers over frames
 * of 0.02 seconds, up to a random sequence on four buttons and a joystick.
 */
#include "agenttree/AgentTreeManager.h"
#include "Allocations.h"
#include "core/Variables.h"
#include "engine/audio/SoundBank.h"
#include "engine/audio/SoundEvents.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "InputStage.h"
#include "ui/guide/GuideGuid.h"
#include "ui/IGuideScroll.h"
#include "ui/input/BubbleJoystick.h"
#include "ui/input/LongPressTrigger.h"
#include "ui/input/MorvaneUIExecuteEvents.h"
#include "ui/input/UIPenetrate.h"
#include "ui/input/UITouchIngore.h"
#include "ui/panel/UISerialized.h"
#include "ui/tween/TweenerGroup.h"
#include "ui/tween/VeskTweenerManager.h"
#include "ui/UIAdapter.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;

namespace {

using Listener = EventTriggerListener;
constexpr Rect LeftHalf{-150, -50, 100, 100}, RightHalf{50, -50, 100, 100};

// Traces the events of the watched listener and, with swallows set, stops them there. For another
// listener it returns false, which lets the event go on. The guide number, index and arguments are
// those of the latest event.
class WatchingFramework : public ScreensFramework {
    TYPE(WatchingFramework, ScreensFramework)
public:
    const Listener* watched = nullptr;
    bool swallows = false;
    int heardGuid = 0, heardIndex = 0;
    std::vector<UserData> heardArguments;

    bool OnUIWidgetTrigger(Listener& listener, EventData&, EUIEventType event, int guid, int listIndex,
        std::span<const UserData> argvs) override {
        if (&listener != watched) return false;
        trace += "framework" + std::to_string(static_cast<int>(event)) + " ";
        heardGuid = guid;
        heardIndex = listIndex;
        // Copied, because a span merely points at storage that belongs to the caller.
        heardArguments.assign(argvs.begin(), argvs.end());
        return swallows;
    }
};
REGISTER(WatchingFramework)

struct WatchedStage : InputStage {
    // The base class builds the game, then framework is bound to it, and the trace is emptied
    // last, so that nothing from the start-up shows in a test.
    WatchedStage() : InputStage(WatchingFramework::type) { trace.clear(); }
    WatchingFramework& framework = game.Framework<WatchingFramework>();
};

// Traces the number of each event that arrives.
class EventEcho : public UIEventReceiver {
    TYPE(EventEcho, UIEventReceiver)
    std::set<UIEvent> heard;
    // This is the number of the UIEvent, not to be confused with that of the EUIEventType in the
    // framework's word.
    void OnEvent(UIEvent event, EventData&) override {
        heard.insert(event);
        trace += "echo" + std::to_string(static_cast<int>(event)) + " ";
    }
};
REGISTER(EventEcho)

class ChildList : public Component, public IGuideScroll {
    // Treats its children as the items, with the sibling index as the item's index, so the two
    // lookups undo each other.
    TYPE(ChildList, Component)
    Transform* GetItemByIndex(int index) override { return &Owner().Children().at(index)->GetTransform(); }
    int GetIndexByItem(const SceneObject* item) const override { return item->SiblingIndex(); }
    bool GetIsLoadCompleted() const override { return true; }
};
REGISTER(ChildList)

// A tree that traces "tree" for every event code of an object, and "named" for the click event "buy".
struct TreeEcho : Tracked, AT::AgentTreeDoActionCallback {
    AT::AgentTreeManager& manager = AT::AgentTreeManager::getInstance();
    AT::AgentTree* tree = nullptr;

    // Builds 21 tasks, for the event codes 0 to 20, that run action 1 with variable 20 as their
    // parameter, and a last one that runs action 2 for the name "buy". Each generated task ends in
    // a comma, which the last one needs before it.
    explicit TreeEcho(SceneObject& object) {
        std::string tasks;
        for (int code = 0; code <= 20; ++code)
            tasks += R"({"type": 3, "EnterNode": {"ActionGUID": 1, "Param": {"guid": 20}, "EnterType": )" +
                std::to_string(code) + "}},";
        auto data = std::make_shared<AT::AgentTreeCoreData>();
        REQUIRE(
            FromJson(R"({"bEnable": true, "Locals": {"varVariableUser": [{"GUID": 20, "hashCode": 1}]}, "Tasks": [)" +
                    tasks +
                    R"({"type": 3, "EnterNode": {"ActionGUID": 2, "EnterType": 1, "CustomName": "buy"}}],
                        "vNodes": [{"GUID": 1, "actionType": 1001}, {"GUID": 2, "actionType": 1002}]})",
                *data) == "");
        // JSON cannot hold a pointer, so the object is filled in after parsing. The loop stops
        // before the last task, which thus depends on its name and not on an object.
        for (int code = 0; code <= 20; ++code) data->Tasks[code].EnterNode.CustomGO = &object;
        manager.Register(this);
        tree = manager.LoadAT(data);
    }
    // The manager is a singleton, so without this the tree would live on into the next test.
    ~TreeEcho() { manager.Shutdown(); }

    bool OnAction(AT::AgentTreeTask*, AT::ActionNode* node, int) override {
        trace += node->actionType == 1001 ? "tree " : "named ";
        return true;
    }
};

}

TEST_CASE_FIXTURE(WatchedStage, "listener: each event runs the steps of its row, until the framework swallows it") {
    using enum UIEvent;
    // The callback in first runs before the tree's tasks and the one in second after them. The
    // code is the number that the framework is told; 0 marks an event that it is not told of and
    // that is not passed on either. hasTree says whether the tree hears the event.
    const struct {
        UIEvent event;
        Listener::VoidEventDelegate Listener::*first;
        Listener::VoidDelegate Listener::*second;
        int code;
        bool hasTree;
    } rows[] = {
        {PointerClick, &Listener::onClickEvent, &Listener::onClick, 1, true},
        {PointerDown, &Listener::onDownEvent, &Listener::onDown, 2, true},
        {PointerEnter, &Listener::onEnterEvent, &Listener::onEnter, 3, false},
        {PointerExit, &Listener::onExitEvent, &Listener::onExit, 4, false},
        {PointerUp, &Listener::onUpEvent, &Listener::onUp, 5, true},
        {Select, &Listener::onSelectEvent, &Listener::onSelect, 6, true},
        {UpdateSelected, &Listener::onUpdateSelectEvent, &Listener::onUpdateSelect, 7, true},
        {Drag, &Listener::onDragEvent, &Listener::onDrag, 8, true},
        {Drop, &Listener::onDropEvent, &Listener::onDrop, 9, true},
        {Deselect, &Listener::onDeselectEvent, &Listener::onDeselect, 10, true},
        {Scroll, &Listener::onScrollEvent, &Listener::onScroll, 11, true},
        {BeginDrag, &Listener::onBeginDragEvent, &Listener::onBeginDrag, 12, true},
        {EndDrag, &Listener::onEndDragEvent, &Listener::onEndDrag, 13, true},
        {Submit, &Listener::onSubmitEvent, &Listener::onSubmit, 14, true},
        {Cancel, &Listener::onCancelEvent, &Listener::onCancel, 15, true},
        {Move, &Listener::onMoveEvent, &Listener::onMove, 20, false},
        {InitializePotentialDrag, &Listener::onInitializePotentialDragEvent, &Listener::onInitializePotentialDrag, 0,
            false},
    };

    auto& listener = Add<Listener>(LeftHalf);
    auto& area = Add<UIPenetrate>(RightHalf);
    area.TriggerGo(&Add<EventEcho>(RightHalf).Owner());
    // Whatever the listener passes on goes through the area to the echo, which makes the echo the
    // last word of a complete row.
    listener.SetParentrate(&area);
    framework.watched = &listener;
    TreeEcho trees(listener.Owner());

    for (const auto& row : rows) {
        CAPTURE(row.code);
        (listener.*row.first).Add(&listener, [](auto&&...) { trace += "event "; });
        (listener.*row.second).Add(&listener, [](auto&&...) { trace += "callback "; });
        PointerData pointer;
        MoveData move;
        // A Move needs MoveData, since events check the type of their data; the other rows make do
        // with PointerData.
        EventData& data = row.event == Move ? static_cast<EventData&>(move) : pointer;
        const std::string told = "framework" + std::to_string(row.code) + " ";
        const std::string rest = std::string("event ") + (row.hasTree ? "tree " : "") + "callback ";

        framework.swallows = false;
        SendEvent(&listener.Owner(), row.event, data);
        // For the click this reads "framework1 event tree callback " and then the echo's word.
        CHECK(Taken() == (row.code ? told + rest + "echo" + std::to_string(static_cast<int>(row.event)) + " " : rest));

        framework.swallows = true;
        SendEvent(&listener.Owner(), row.event, data);
        // A swallowed event gets no further than the framework. The row with code 0 never asks it
        // and runs as before.
        CHECK(Taken() == (row.code ? told : rest));

        (listener.*row.first).Clear();
        (listener.*row.second).Clear();
    }
}

TEST_CASE_FIXTURE(WatchedStage, "listener: feedback and sound come before the framework can swallow the event") {
    // With 80000 samples the clip outlasts the few frames of this test, so its first sound is
    // still counted after the drag.
    auto& clip = AudioClip::Make("click", {8000, std::vector(80000, 1.0f)});
    auto* bank = Create<SoundBank>();
    bank->events = {{"event:/UI/Click", &clip, false, 1, 0, "", 0, {}}};
    bank->OnEnable();
    auto& listener = Add<Listener>(LeftHalf);
    framework.watched = &listener;
    framework.swallows = true;

    player.MoveTo(LeftHalf.Center());
    player.Press();
    Wait(5);
    // The framework swallows the press, and still the button has shrunk to 0.9.
    CHECK(listener.GetScaler().LossyScale().x == doctest::Approx(0.9));
    player.Release();
    CHECK(SoundEvents::InstanceCount() == 1);

    player.Drag(LeftHalf.Center(), LeftHalf.Center() + Vector2{20, 0});
    // Still the one from before: a press that turns into a drag adds no click sound.
    CHECK(SoundEvents::InstanceCount() == 1);

    // A press does not scale an object of this name.
    listener.Owner().SetName("Mask");
    Wait(5);
    player.Press();
    Wait(5);
    CHECK(listener.GetScaler().LocalScale() == Vector3::One);

    // The sounds end before the bank and the clip that they play from are destroyed.
    SoundEvents::EndAll();
    DestroyNow(bank);
    DestroyNow(&clip);
}

TEST_CASE_FIXTURE(WatchedStage, "listener: an item reports its list's guide number, its index and its parameters") {
    auto& list = Add<ChildList>(LeftHalf);
    list.Owner().Add<Guide::GuideGuid>().Guid = 7;
    // Takes index 0, so that the item has index 1 and a default of 0 would be noticed.
    Add<Listener>(RightHalf, &list.Owner());
    auto& item = Add<Listener>(RightHalf, &list.Owner());
    item.param1(&list);
    item.param4(&item);
    item.atEventParam = {EUIEventType::onClick, "buy"};
    framework.watched = &item;
    TreeEcho trees(item.Owner());

    PointerData pointer;
    item.OnPointerClick(pointer);
    // The task that goes by name runs before the one that goes by object.
    CHECK(Taken() == "framework1 named tree ");
    CHECK(framework.heardGuid == 7);
    CHECK(framework.heardIndex == 1);
    // The list itself comes first, then param1 to param4, of which the second and third were left
    // empty.
    CHECK(framework.heardArguments == std::vector<UserData>{&list, &list, {}, {}, &item});

    // Variable 20 is the parameter of the tree's tasks, and the listener's own parameters arrive
    // in it.
    const auto* payload = trees.tree->GetVariable<AT::VariableUser>(20)->mValue.Get<UIRuntimeParamArgvs>();
    REQUIRE(payload);
    CHECK(payload->param4.GetObject() == &item);
}

TEST_CASE_FIXTURE(InputStage, "listener: an event allocates nothing, and a callback may destroy the widget") {
    auto& listener = Add<Listener>(LeftHalf);
    // Copying this text along with the event would allocate, and the count below would show it.
    listener.param1(VariableString{"a string that is too long to be stored inline"});
    listener.onDrag.Add(&stage.root, [](auto&&...) { trace = "dragged"; });
    PointerData pointer;
    // One event goes ahead uncounted, so that allocations made just once are over before the
    // counting starts.
    SendEvent(&listener.Owner(), UIEvent::Drag, pointer);
    CHECK(CountAllocations([&] { SendEvent(&listener.Owner(), UIEvent::Drag, pointer); }) == 0);
    CHECK(Taken() == "dragged");

    // onDragEvent runs before onDrag, so the widget is gone by the time its second callback would
    // be due, and "dragged" is not traced.
    listener.onDragEvent.Add(&stage.root, [](SceneObject* widget, auto&&...) { DestroyNow(widget); });
    SendEvent(&listener.Owner(), UIEvent::Drag, pointer);
    CHECK(Taken() == "");
}

TEST_CASE_FIXTURE(InputStage, "interception: swallows everything but presses, scrolling, hovering and selection") {
    auto& left = Add<EventEcho>(LeftHalf);
    auto& right = Add<EventEcho>(RightHalf);
    // Produces each kind of event at least once and returns what the two echoes heard together.
    // The left one is selected before the keys are hit, so that they have a target.
    auto playEverything = [&] {
        // Both are emptied for each run, because merge leaves behind in the right set whatever the
        // left one has too.
        left.heard = right.heard = {};
        player.Click(LeftHalf.Center());
        player.Wheel(1);
        player.Drag(LeftHalf.Center(), RightHalf.Center());
        player.events.Select(&left.Owner());
        for (const KeyCode key : {KeyCode::Right, KeyCode::Return, KeyCode::Escape}) player.Hit(key);
        player.events.Select(nullptr);
        left.heard.merge(right.heard);
        return left.heard;
    };
    CHECK(playEverything().size() == UIEventCount);

    using enum UIEvent;
    // Returning true swallows an event, but the six kinds in the next check are delivered all the
    // same.
    MorvaneUIExecuteEvents::OnEventExcude = {&left, [](UIEventReceiver&, EventData&) { return true; }};
    CHECK(playEverything() == std::set{PointerEnter, PointerExit, PointerDown, Scroll, Select, Deselect});

    auto& button = Add<Listener>(RightHalf);
    // The button hears the press but not the release, so it has to return to its full size without
    // being told.
    player.Click(RightHalf.Center());
    Wait(5);
    CHECK(button.GetTransform().LocalScale() == Vector3::One); // it looks released all the same

    PointerData pointer;
    // The child has no receiver of its own, so the search climbs to its parent. That one is
    // returned as the handler even though the hook swallows the Drop.
    CHECK(MorvaneUIExecuteEvents::ExecuteHierarchy(&left.Owner().AddChild("plain"), Drop, pointer) == &left.Owner());
    CHECK_THROWS_WITH(MorvaneUIExecuteEvents::ValidateEventData<MoveData>(pointer),
        "Invalid type: PointerData passed to event expecting MoveData");
    trace.clear();
}

TEST_CASE_FIXTURE(
    InputStage, "pass-through area: forwards each event once, to the named listener, and never in a ring") {
    SceneObject& target = stage.Add<UIImage>(RightHalf).Owner();
    target.GetTransform().SetLocalScale({2, 2, 2});
    for (const char* name : {"first", "second"}) {
        auto& child = Add<Listener>(RightHalf, &target);
        child.SetName(name);
        child.animationType = Listener::ButtonAnimation::None;
        child.onClick.Add(&child, [](SceneObject* widget, auto&) { trace += widget->Name() + " "; });
    }
    auto& area = Add<UIPenetrate>(LeftHalf);
    area.onClick.Add(&area, [](auto&&...) { trace += "area "; });
    Add<UITouchIngore>(LeftHalf); // lies on top
    // Both children of the target listen for clicks; the name picks one of them.
    area.SearchListenName = "second";
    area.TriggerGo(&target);
    // Closes a ring, as the area forwards to this listener and the listener passes on to the area.
    // A single "second " below shows that the event goes round once, and that the area's own
    // onClick stays silent.
    target.Find("second")->Get<Listener>()->SetParentrate(&area);

    trace.clear();
    player.Click(LeftHalf.Center());
    Wait(5);
    CHECK(Taken() == "second ");
    // Forwarding a press must leave the target at the scale 2 that it was given.
    CHECK(target.GetTransform().LocalScale() == Vector3{2, 2, 2});

    target.SetActive(false);
    player.Click(LeftHalf.Center());
    // A hidden target gets no click, nor does the click switch it on.
    CHECK(Taken() == "");
    CHECK_FALSE(target.IsActiveSelf());

    DestroyNow(&target); // the area must not take over its scale
    player.Click(LeftHalf.Center());
    Wait(5);
    CHECK(area.GetTransform().LocalScale() == Vector3::One);
}

TEST_CASE_FIXTURE(InputStage, "press: a button keeps the scale that it has without the press, whenever it is pressed") {
    // A button that pops in for 10 frames, and what happens in which frame after that starts.
    const struct {
        // Counted in frames. The rows press after the pop, with the listener there from the start
        // or added halfway; press and release inside it; press inside it and release later; and
        // span its end, from 8 to 12. In the last row the button's own code sets the scale to 2 in
        // frame 21, during the press.
        int listenerAdded, pressed, released;
        float scaledTo; // by its own code while it is pressed
    } cases[] = {{0, 20, 25, 1}, {5, 20, 25, 1}, {0, 3, 5, 1}, {0, 5, 20, 1}, {0, 8, 12, 1}, {0, 20, 30, 2}};
    for (const auto& row : cases) {
        CAPTURE(row.listenerAdded);
        CAPTURE(row.pressed);
        SceneObject& button = stage.Add<UIImage>(LeftHalf).Owner();
        // Stays inactive until the group is complete, so that the pop starts with the activation
        // in frame 0.
        button.SetActive(false);
        VeskTweenerParam pop(
            nullptr, 0.2f, {0.1f, 0.1f, 1}, {1, 1, 1}, EEaseType::VESK_BACK, EQuationType::VESK_EASE_OUT, 0);
        pop.property = ETweenPropertyType::Scale;
        auto& group = button.Add<TweenerGroup>();
        group.Groups.emplace_back().Propertys = {pop};
        group.nUseIndex = 0;

        int clicks = 0;
        player.MoveTo(LeftHalf.Center());
        for (int frame = 0; frame < 50; ++frame) {
            // Stands before the activation: with 0 the listener is there when the pop begins, and
            // with 5 it first meets the button at a scale from the middle of the pop.
            if (frame == row.listenerAdded)
                Listener::Get(&button)->onClick.Add(&button, [&clicks](auto&&...) { ++clicks; });
            if (frame == 0) button.SetActive(true);
            if (frame == row.pressed) player.Press();
            if (frame == row.pressed + 1 && row.scaledTo != 1)
                button.GetTransform().SetLocalScale(Vector3::One * row.scaledTo);
            if (frame == row.released) player.Release();
            Wait(1);
        }
        CHECK(clicks == 1);
        // Neither the press's smaller scale nor one from inside the pop may remain; what counts is
        // 1, or the 2 set by the button's own code.
        CHECK(button.GetTransform().LocalScale() == Vector3::One * row.scaledTo);
        DestroyNow(&button);
    }
}

TEST_CASE_FIXTURE(InputStage, "press: its tint leaves the button's label alone, and ends when the button is hidden") {
    auto& image = stage.Add<UIImage>(LeftHalf);
    auto& label = stage.Add<UIImage>(LeftHalf, &image.Owner());
    label.SetColor(Color::Red);
    auto& listener = *Listener::Get(&image);
    listener.animationType = Listener::ButtonAnimation::ScaleHightlight;
    listener.hightGraphic = &image;

    player.MoveTo(LeftHalf.Center());
    player.Press();
    Wait(10);
    CHECK(image.ShownColor() == listener.highlightColor);
    CHECK(label.GetColor() == Color::Red);

    auto hide = [&] {
        // No frame passes between hiding and the checks, so tint and scale have to be dropped at
        // once.
        image.Owner().SetActive(false);
        CHECK(image.ShownColor() == Color::White);
        CHECK(image.GetTransform().LossyScale() == Vector3::One);
        image.Owner().SetActive(true);
    };
    hide();

    listener.DoPressAction();
    Wait(10);
    // The first button still has to be restored when it is hidden, although another one has been
    // pressed since.
    Listener::Get(&stage.Add<UIImage>({}))->DoPressAction(); // by a second finger
    hide();
    player.Release();
}

TEST_CASE_FIXTURE(InputStage, "safe area: a bar that is sliding in keeps its authored place") {
    auto& bar = stage.Add<UIImage>({0, 0, 100, 20}).GetRect();
    // Read before the tween moves the bar away by 500.
    const Vector3 authored = bar.LocalPosition();
    VeskTweenerParam slide(&bar, 0.2f, {-500}, {}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
    slide.property = ETweenPropertyType::Position;
    slide.useBackup = true;
    VeskTweenerManager::getInstance().addTween(slide, 0);

    // The adapter arrives while the bar is out of place. If it took that place for the authored
    // one, UpdateAdpter would move the bar back there after the slide, which is over within the 20
    // frames.
    auto& adapter = bar.Owner().Add<UIAdapter>();
    Wait(20);
    adapter.UpdateAdpter();
    CHECK(bar.LocalPosition() == authored);
}

TEST_CASE_FIXTURE(InputStage, "long press: repeats while held, clicks once, and obeys its lock") {
    auto& trigger = Add<LongPressTrigger>(LeftHalf);
    // 50 frames make one second, which holds three intervals of 0.29. At a time scale of 0.5 they
    // make half a second and hold one.
    trigger.IntervalTime = 0.29f;
    trigger.OnLongpress.Add(&trigger, [](SceneObject*) { trace += "long "; });
    trigger.OnNormalClick.Add(&trigger, [](SceneObject*) { trace += "short "; });
    trigger.onUp.Add(&trigger, [](auto&&...) { trace += "up "; });
    trigger.onClick.Add(&trigger, [](auto&&...) { trace += "click "; });
    auto hold = [&](int frames) {
        trace.clear();
        player.MoveTo(LeftHalf.Center());
        player.Press();
        Wait(frames);
        player.Release();
        // A repeat that went on after the release would show up in these frames.
        Wait(50);
        return Taken();
    };

    CHECK(hold(50) == "long long long up click ");
    CHECK(hold(2) == "up short click ");

    log::Capture captured;
    player.Drag(LeftHalf.Center(), LeftHalf.Center() + Vector2{20, 0});
    // Once the press has become a drag, its release is neither a short press nor a click.
    CHECK(Taken() == "up ");
    CHECK(captured.Has("过滤点击按钮后,拖拽的操作"));

    game.Framework<ScreensFramework>().TimeScale(0.5f);
    CHECK(hold(50) == "long up click ");
    game.Framework<ScreensFramework>().TimeScale(1);

    // Touches count from the screen's corner, hence the shift by half its size: (-100, 0) becomes
    // (100, 150).
    theInput.PressTouch(1, LeftHalf.Center() + theScreen.Size() / 2);
    // The 0.3 seconds are more than the interval of 0.29, so counting them as held would trace a
    // long press.
    Engine::Step(0.3); // a long frame passes before the finger is down
    player.Lift(1);
    CHECK(Taken() == "up short click ");

    trigger.unlockID = 4;
    ui().locks->locked = {4};
    CHECK(hold(50) == "");

    ui().locks->Clear();
    MorvaneUIExecuteEvents::OnEventExcude = {&trigger, [](UIEventReceiver&, EventData&) { return true; }};
    // 20 frames are 0.4 seconds and hold one interval. The hook swallows the release, so "up" and
    // "click" are missing, but the hold ends nevertheless: 50 more frames bring no further "long
    // ".
    CHECK(hold(20) == "long ");
}

TEST_CASE_FIXTURE(InputStage, "input: a panel that fades out gets none, and touches reach what lies below it") {
    constexpr Rect Screen{-200, -150, 400, 300}, Long{-150, 0, 60, 60}, Button{-50, 0, 60, 60}, Switch{50, 0, 60, 60},
        Bar{-150, -100, 300, 40};
    enum Finger { First, Second, Third };
    // Added before the panel, so it lies below and hears what the panel does not take.
    Add<Listener>(Screen).onClick.Add(&stage.root, [](auto&&...) { trace += "below "; });

    auto& panel = Add<UISerialized>(Screen);
    SceneObject& root = panel.Owner();
    auto& fade = root.Add<TweenerGroup>();
    VeskTweenerParam tween(nullptr, 1, {1}, {0}, EEaseType::VESK_LINEAR, EQuationType::VESK_EASE_IN, 0);
    tween.property = ETweenPropertyType::Alpha;
    fade.Groups.emplace_back().Propertys = {tween};
    // Hidden plays the entry at index 1; the one at index 0 stays empty.
    panel.UIEventDatas = {std::nullopt, UIEventData()};
    panel.UIEventDatas[1]->tweenGroup = &fade;

    auto& held = Add<LongPressTrigger>(Long, &root);
    held.OnLongpress.Add(&root, [](SceneObject*) { trace += "long "; });
    auto& button = Add<Listener>(Button, &root);
    button.onClick.Add(&root, [&panel](auto&&...) {
        trace += "close ";
        panel.Hidden();
    });
    Add<Toggle>(Switch, &root).valueChanged.Add(&root, [](bool) { trace += "switch "; });
    auto& slider = Add<Slider>(Bar, &root);
    slider.SetHandle(&stage.Add<UIImage>({0, 0, 10, 10}, &slider.Owner()).GetRect());

    // Two fingers hold and drag while a third closes the panel.
    player.Touch(First, Long.Center());
    player.Touch(Second, Bar.Center());
    player.MoveTouch(Second, Bar.Center() + Vector2{30, 0});
    const float value = slider.Value();
    CHECK(value > 0.5f);
    player.Touch(Third, Button.Center());
    player.Lift(Third);
    player.MoveTouch(Second, Bar.Center() + Vector2{90, 0});
    Wait(20);
    player.Lift(First);
    player.Lift(Second);
    // The move to 90 came after the panel had begun to close, so the slider keeps the value from
    // the first move by 30. Nor does the button under the first finger report a long press any
    // more.
    CHECK(slider.Value() == value);
    CHECK(Taken() == "close ");

    for (const Rect& place : {Button, Switch, Bar}) player.Click(place.Center());
    CHECK(Taken() == "below below below ");
    CHECK(slider.Value() == value);

    // The fade lasts one second, or 50 frames, so the panel is still active here and Visible has
    // to interrupt it.
    REQUIRE(root.IsActiveSelf());
    panel.Visible(); // in the middle of its fade
    // The switch goes first, because the button closes the panel again.
    for (const Rect& place : {Switch, Button}) player.Click(place.Center());
    CHECK(Taken() == "switch close ");
}

TEST_CASE_FIXTURE(InputStage, "input: random presses, drags, hiding and destruction leave nothing pressed") {
    // Neither this scale nor the colour is a default, so a widget that was reset instead of
    // restored would fail the checks.
    constexpr Vector3 Authored{1.25f, 0.75f, 1};
    constexpr Color Teal{0.25f, 0.5f, 0.5f, 1};
    struct Widget {
        Ref<LongPressTrigger> trigger;
        bool isAwaitingRelease = false;
    };
    std::array<Widget, 4> widgets;
    int longPresses = 0, steered = 0;
    bool isSteering = false;

    auto place = [](size_t i) { return Rect{-180 + 90 * static_cast<float>(i), 0, 60, 100}; };
    auto build = [&](size_t i) {
        auto& image = stage.Add<UIImage>(place(i));
        image.SetColor(Teal);
        image.GetRect().SetLocalScale(Authored);
        image.Owner().SetActive(false);
        // The trigger sits on a clone of a hidden image, and all its settings are made before the
        // clone is switched on.
        SceneObject& object = image.Owner().Clone(&stage.root);
        DestroyNow(&image.Owner());

        auto& trigger = object.Add<LongPressTrigger>();
        trigger.animationType = Listener::ButtonAnimation::ScaleHightlight;
        trigger.hightGraphic = object.Get<UIImage>();
        trigger.IntervalTime = 0.05f;
        trigger.OnLongpress.Add(&trigger, [&longPresses](SceneObject*) { ++longPresses; });
        // The pointer leads to a slot of a fixed array, which stays in place when the widget is
        // rebuilt.
        trigger.onDown.Add(&trigger, [widget = &widgets[i]](auto&&...) { widget->isAwaitingRelease = true; });
        trigger.onUp.Add(&trigger, [widget = &widgets[i]](auto&&...) { widget->isAwaitingRelease = false; });
        object.SetActive(true);
        // Also sets isAwaitingRelease back to false, so the new widget does not inherit a press
        // from the one destroyed.
        widgets[i] = {&trigger};
    };
    for (size_t i = 0; i < widgets.size(); ++i) build(i);
    auto& joystick = stage.Add<BubbleJoystick>(LeftHalf);
    joystick.AddCallback({&joystick, [&](bool isPressed, Vector3, Vector3) {
                              isSteering = isPressed;
                              steered += isPressed;
                          }});

    log::Capture quiet;
    // The standard fixes this generator's output, and the code takes plain remainders of it
    // instead of a library distribution, so the seed gives the same sequence everywhere.
    std::mt19937 random(5);
    auto flip = [](SceneObject& object) { object.SetActive(!object.IsActiveSelf()); };
    for (int round = 0; round < 150; ++round) {
        CAPTURE(round);
        for (int action = 0; action < 14; ++action) {
            const size_t i = random() % widgets.size();
            // Two of the twelve cases press and one releases, so presses tend to last over other
            // actions. The four numbers without a case of their own wait for 1 to 4 frames.
            switch (random() % 12) {
            case 0: flip(widgets[i].trigger->Owner()); break;
            case 1: flip(joystick.Owner()); break;
            case 2:
                DestroyNow(&widgets[i].trigger->Owner());
                build(i);
                break;
            // A y of 40 from the screen's edge is -110 from its middle, below the buttons, where a
            // press can reach the joystick.
            case 3: theInput.MoveMouse({static_cast<float>(random() % 400), 40}); break;
            case 4: theInput.MoveMouse(place(i).Center() + theScreen.Size() / 2); break;
            case 5:
            case 6: theInput.SetMouseButton(0, true); break;
            case 7: theInput.SetMouseButton(0, false); break;
            default: Wait(1 + static_cast<int>(i));
            }
        }
        player.Release();
        const int before = longPresses;
        // Six frames are 0.12 seconds, more than two intervals of 0.05, so a trigger that still
        // believed itself held would count on.
        Wait(6);

        CHECK(longPresses == before);
        CHECK_FALSE(isSteering);
        for (const Widget& widget : widgets) {
            // A widget that heard its press but not yet a release is left out of the comparison.
            if (widget.isAwaitingRelease) continue;
            CHECK(Distance(widget.trigger->GetScaler().LocalScale(), Authored) < 1e-5f);
            // Compared as Color32, whose coarser steps hide tiny rounding errors from the tint.
            CHECK(Color32(widget.trigger->hightGraphic->GetColor()) == Color32(Teal));
        }
    }
    // Without these two checks, a sequence that never held or steered anything would pass as well.
    CHECK(longPresses > 10);
    CHECK(steered > 10);
}
