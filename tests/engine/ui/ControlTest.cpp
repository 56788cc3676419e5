/*
 * Operates the UI controls as a user would, through a simulated player, and checks their values,
 * looks and events. ControlStage supplies the player and builds controls on plain images; the
 * pointer positions have their origin at the centre of the stage. Listeners append to the shared
 * trace, so the order and number of events are checked together, and Taken() empties it between
 * checks. Stage::Step() is called where a result needs frames to pass, such as a colour fade or a
 * held key.
 */
#include "Stage.h"

#include "engine/base/Json.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/DropDown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollBar.h"
#include "engine/ui/controls/Slider.h"

#include <doctest/doctest.h>

using namespace engine;

namespace {
// A stage with a player who moves the pointer and presses keys, and helpers for the objects that
// controls are made of.
struct ControlStage : Stage {
    Player player;

    // Adds a control with a plain image as its graphic.
    template<class T> T& AddControl(const Rect& place, SceneObject* parent = nullptr) {
        // The image goes on first, so the control finds a graphic on its object when it is added.
        return Add<UIImage>(place, parent).Owner().template Add<T>();
    }
    UIText& AddText(const Rect& place, SceneObject* parent) {
        UIText& text = Add<UIText>(place, parent);
        TextSettings settings;
        // With this font at size 10 a letter is 5 wide, so a text 50 wide shows ten letters. The
        // input field tests depend on these numbers.
        settings.font = &Font::Metric();
        settings.fontSize = 10;
        text.SetSettings(settings);
        return text;
    }
};
}

TEST_CASE("buttons: show their state and are clicked by pointer and key") {
    ControlStage stage;
    Button& button = stage.AddControl<Button>({-50, -20, 100, 40});
    // The red value numbers the state in tenths, so shown() returns 1 for normal up to 5 for
    // disabled.
    button.colors.normal = {0.1f, 0, 0};
    button.colors.highlighted = {0.2f, 0, 0};
    button.colors.pressed = {0.3f, 0, 0};
    button.colors.selected = {0.4f, 0, 0};
    button.colors.disabled = {0.5f, 0, 0};
    button.SetEnabled(false);
    button.SetEnabled(true);
    int clicks = 0;
    button.clicked.Add(&button, [&clicks] { ++clicks; });
    auto shown = [&] {
        for (int i = 0; i < 10; ++i) Stage::Step(); // colours fade
        return std::round(button.targetGraphic->tint.r * 10);
    };

    Player& player = stage.player;
    // Away from the button, which covers -50 to 50 across and -20 to 20 upwards.
    player.MoveTo({100, 100});
    CHECK(shown() == 1);
    player.MoveTo({0, 0});
    CHECK(shown() == 2);
    player.Press();
    CHECK(shown() == 3);
    player.Release();
    // The pointer is still over the button, but being selected counts for more than being
    // highlighted.
    CHECK(shown() == 4);
    CHECK(clicks == 1);

    // The key reaches the button because the click has selected it.
    player.Hit(KeyCode::Return);
    CHECK(clicks == 2);
    // Another pointer button than the main one does not click.
    player.Press(1);
    player.Release(1);
    CHECK(clicks == 2);

    button.SetInteractable(false);
    CHECK(shown() == 5);
    // A control that can no longer be used also gives up the selection.
    CHECK(!player.events.Selected());
    player.Click({0, 0});
    CHECK(clicks == 2);

    button.SetInteractable(true);
    AlphaGroup& group = stage.root.Add<AlphaGroup>();
    group.SetInteractable(false);
    // The button itself is still interactable; the group on its ancestor overrules it.
    CHECK(shown() == 5);
    CHECK(!button.IsInteractable());
    group.SetEnabled(false);
    // The pointer has stayed at the centre and the selection is gone, so the button is highlighted
    // rather than selected.
    CHECK(shown() == 2);
}

TEST_CASE("toggles: exactly one toggle of a group is on") {
    ControlStage stage;
    ToggleGroup& group = stage.root.Add<ToggleGroup>();
    Toggle* toggles[3];
    for (int i = 0; i < 3; ++i) {
        // The toggles start at 0, 50 and 100 and are 40 wide, so a click at 120 hits the last one.
        toggles[i] = &stage.AddControl<Toggle>({static_cast<float>(i) * 50, 0, 40, 40});
        toggles[i]->SetGroup(&group);
        // The index is captured by value because the listener outlives the loop variable.
        toggles[i]->valueChanged.Add(toggles[i], [i](bool isOn) { trace += std::to_string(i) + (isOn ? "+ " : "- "); });
    }
    Stage::Step();
    // None was on, and the group does not allow that, so the first toggle is turned on with an
    // event.
    CHECK(Taken() == "0+ ");
    stage.player.Click({120, 20});
    CHECK(Taken() == "0- 2+ ");
    stage.player.Click({120, 20}); // the only toggle that is on cannot be turned off
    toggles[2]->SetOn(false);
    CHECK(Taken() == "");
    CHECK(group.Active() == toggles[2]);
    // The silence includes the toggle that is turned off in exchange: neither of the two reports a
    // change.
    toggles[1]->SetOnSilently(true);
    CHECK(Taken() == "");
    CHECK(group.Active() == toggles[1]);
    CHECK(!toggles[2]->IsOn());
    group.allowSwitchOff = true;
    toggles[1]->SetOn(false);
    CHECK(Taken() == "1- ");
    // With switching off allowed, the group can be left without an active toggle, and Active() is
    // null.
    CHECK(!group.Active());
}

TEST_CASE("scroll bars: an authored size outside 0..1 is clamped") {
    ControlStage stage;
    ScrollBar& bar = stage.AddControl<ScrollBar>({-50, -10, 100, 20});
    // Reading fields from JSON bypasses any setter, so an invalid size gets into the object and
    // has to be handled where it is used.
    REQUIRE(ReadJsonFields(R"({"size": -1})", ScrollBar::type.fields(), &bar) == "");
    bar.SetHandle(&stage.Add<Graphic>({0, 0, 0, 0}, &bar.Owner()).GetRect());

    // A click beside the handle turns a page whose length is the size of the bar; with size 0 the
    // value stays put.
    stage.player.Click({40, 0});
    CHECK(bar.Size() == 0);
    CHECK(bar.Value() == 0); // a page has no length
}

TEST_CASE("input fields: a width of NaN shows the whole text") {
    ControlStage stage;
    InputField& field = stage.AddControl<InputField>({-50, 0, 100, 20});
    // Comparisons with NaN are false, so a text cannot be found to fit such a width. The field
    // must then show everything instead of nothing.
    field.textComponent = &stage.AddText({0, 0, NAN, 20}, &field.Owner());
    field.SetText("abc");
    CHECK(field.textComponent->GetText() == "abc");
}

TEST_CASE("sliders: follow the pointer in all four directions") {
    ControlStage stage;
    for (SlideDirection direction : {SlideDirection::LeftToRight, SlideDirection::RightToLeft,
             SlideDirection::BottomToTop, SlideDirection::TopToBottom}) {
        Slider& slider = stage.AddControl<Slider>({-50, -50, 100, 100});
        UIRect& handle = stage.Add<Graphic>({0, 0, 0, 0}, &slider.Owner()).GetRect();
        slider.SetHandle(&handle);
        slider.SetDirection(direction);
        slider.SetRange(10, 20);
        slider.valueChanged.Add(&slider, [](float value) { trace += FormatNumber(value) + ' '; });
        // Neither the silent call nor setting the same value again may report a change. 99 is
        // clamped to the maximum, which leaves "20 " alone.
        slider.SetValueSilently(11);
        slider.SetValue(11);
        slider.SetValue(99);
        CHECK(Taken() == "20 ");

        // Relies on the enum listing the two horizontal directions before the vertical ones.
        const bool isAcross = direction <= SlideDirection::RightToLeft;
        const bool isBack = direction == SlideDirection::RightToLeft || direction == SlideDirection::TopToBottom;
        auto at = [&](float place) {
            // Turns a fraction of the track into a pointer position: 0.25 gives -25, or 25 when
            // the direction is reversed.
            const float along = (place * 100 - 50) * (isBack ? -1.0f : 1.0f);
            return isAcross ? Vector2{along, 0} : Vector2{0, along};
        };
        CHECK(Distance(Vector2{handle.LocalPosition().x, handle.LocalPosition().y}, at(1)) < 0.01f);
        stage.player.Drag(at(0.25f), at(0.5f));
        // The press already moves the value to 12.5, a quarter of the way from 10 to 20; the drag
        // then takes it to 15.
        CHECK(Taken() == "12.5 15 ");
        slider.SetWholeNumbers(true);
        // Both ends, 13.1 and 13.4, round to 13, so a single change is reported.
        stage.player.Drag(at(0.31f), at(0.34f));
        CHECK(Taken() == "13 ");
        slider.SetRange(0, 5);
        // The new range ends below 13, so the value is clamped to 5 and reported.
        CHECK(Taken() == "5 ");
        // The next slider takes the same place and must not share the pointer with this one.
        DestroyNow(&slider.Owner());
    }
}

namespace {
// Traces when list items are made and destroyed, and otherwise leaves the work to DropDown.
class Menu : public DropDown {
    TYPE(Menu, DropDown)
protected:
    DropDownItem& CreateItem(const DropDownItem& itemTemplate) override {
        DropDownItem& item = DropDown::CreateItem(itemTemplate);
        // The counter is not reset, so the items of a list that is opened again get new names.
        item.SetName("item" + std::to_string(count++));
        trace += "+ ";
        return item;
    }
    void DestroyItem(DropDownItem& item) override {
        // Traced before the base call, since the item may not be used after it.
        trace += "- ";
        DropDown::DestroyItem(item);
    }
    int count = 0;
};
REGISTER(Menu)
}

TEST_CASE("drop-downs: open a list that closes with or without a choice") {
    ControlStage stage;
    Menu& menu = stage.AddControl<Menu>({-50, 0, 100, 20});
    menu.captionText = &stage.AddText({-50, -10, 100, 20}, &menu.Owner());
    UIRect& list = stage.Add<Graphic>({-50, -30, 100, 20}, &menu.Owner()).GetRect();
    // A pivot at the top lets the list grow downwards when it is made taller for its items.
    list.SetPivot({0.5f, 1});
    // The top edge meets the bottom of the menu, at height 0 of the stage, so the first option
    // covers -20 to 0 and a click at -10 hits it.
    list.SetAnchoredPosition({0, -10});
    Toggle& item = stage.AddControl<Toggle>({-50, -10, 100, 20}, &list.Owner());
    menu.itemText = &stage.AddText({-50, -10, 100, 20}, &item.Owner());
    menu.listTemplate = &list;
    // The template serves as a pattern and stays hidden; opening the menu makes a separate object
    // named "List".
    list.Owner().SetActive(false);
    menu.SetOptions({{"one", {}}, {"two", {}}, {"three", {}}});
    menu.valueChanged.Add(&menu, [](int value) { trace += std::to_string(value) + ' '; });
    CHECK(menu.captionText->GetText() == "one");

    // -1 is a valid value that stands for no choice and clears the caption.
    menu.SetValue(-1); // no option
    CHECK(Taken() == "-1 ");
    CHECK(menu.captionText->GetText() == "");
    menu.SetValueSilently(1);
    CHECK(Taken() == "");
    CHECK(menu.captionText->GetText() == "two");

    Player& player = stage.player;
    player.Click({0, 10});
    REQUIRE(menu.IsOpen());
    CHECK(Taken() == "+ + + ");
    const SceneObject& open = *menu.Owner().Find("List");
    std::string shown;
    // The star marks the item whose toggle is on. It must be the second, which was chosen silently
    // above.
    for (auto* one : open.GetAllInChildren<DropDownItem>())
        shown += one->Name() + one->text->GetText() + (one->toggle->IsOn() ? "* " : " ");
    CHECK(shown == "item0one item1two* item2three ");
    // Three items of height 20.
    CHECK(open.Get<Graphic>()->GetRect().Size().y == 60);
    player.Click({0, -10}); // the first option
    // The choice is reported before the items are destroyed, so a listener still finds the list in
    // place.
    CHECK(Taken() == "0 - - - ");
    CHECK(!menu.IsOpen());

    player.Click({0, 10});
    Taken();
    player.Click({100, 100}); // outside the list
    CHECK(Taken() == "- - - ");
    CHECK(!menu.IsOpen());
    player.Click({0, 10});
    player.Click({0, -10}); // the option that is already chosen
    // Choosing the same option closes the list without reporting a value.
    CHECK(Taken() == "+ + + - - - ");
    CHECK(!menu.IsOpen());
    player.Click({0, 10});
    DestroyNow(&menu.Owner());
    Stage::Step();
    // The blocker sits under the root and not under the menu, so it does not vanish with the menu
    // by itself; destroying an open menu has to remove it.
    CHECK(!stage.root.Find("Blocker"));
}

TEST_CASE("input fields: the content type filters typed characters") {
    const struct {
        ContentType type;
        const char *typed, *text;
        // The number of events expected, one for each accepted character and none for a rejected
        // one. In " Ann  O'Neil-战!" the leading space, the second of two spaces and the
        // exclamation mark are dropped, which leaves 12. "战" counts once although it takes three
        // bytes in UTF-8.
        int changes;
    } cases[] = {
        {ContentType::Standard, "a 战1\t\n", "a 战1", 4},
        {ContentType::IntegerNumber, "x12.3-4", "1234", 4},
        {ContentType::IntegerNumber, "--5", "-5", 2},
        {ContentType::IntegerNumber, "-", "-", 1},
        {ContentType::DecimalNumber, "-1.5.2", "-1.52", 5},
        {ContentType::Name, " Ann  O'Neil-战!", "Ann O'Neil-战", 12},
    };
    for (auto& c : cases) {
        ControlStage stage;
        InputField& field = stage.AddControl<InputField>({-50, 0, 100, 20});
        field.SetContentType(c.type);
        int changes = 0;
        field.valueChanged.Add(&field, [&changes](const std::string&) { ++changes; });
        // The click gives the field the focus, without which typing is ignored.
        stage.player.Click({0, 10});
        stage.player.Type(c.typed);
        CHECK(field.Text() == c.text);
        CHECK(changes == c.changes);
    }
}

TEST_CASE("input fields: show the start until they are edited, find what is tapped, and repeat a held key") {
    ControlStage stage;
    InputField& field = stage.AddControl<InputField>({-50, 0, 100, 20});
    UIText& text = stage.AddText({-50, -10, 50, 20}, &field.Owner()); // room for ten letters
    field.textComponent = &text;
    field.SetEnabled(false);
    field.SetEnabled(true);
    field.SetText("0123456789abcdef");
    CHECK(text.GetText() == "0123456789");

    // 12 / 5 = 2.4, so the nearest gap between letters is the one after the second.
    stage.player.Click({-50 + 12, 10}); // after the second letter
    stage.player.Type("|");
    CHECK(field.Text() == "01|23456789abcdef");
    CHECK(text.GetText() == "01|2345678");

    // Set directly rather than with Hit, so that the key stays down over several frames.
    theInput.SetKey(KeyCode::Backspace, true);
    Stage::Step();
    Stage::Step();
    // Two frames remove one character, the bar just typed: repetition starts after a delay.
    CHECK(field.Text() == "0123456789abcdef");
    for (int frame = 0; frame < 50; ++frame) Stage::Step();
    // The repeats have removed "1" and "0". The caret is then at the start, and further ones
    // change nothing.
    CHECK(field.Text() == "23456789abcdef");
    // The input state is global and outlives this stage, so a key left down would reach later
    // tests.
    theInput.SetKey(KeyCode::Backspace, false);
    Stage::Step();
}

TEST_CASE("input fields: are edited by keys and pointer") {
    ControlStage stage;
    Player& player = stage.player;
    InputField& field = stage.AddControl<InputField>({-50, 0, 100, 20});
    UIText& text = stage.AddText({-50, -10, 50, 20}, &field.Owner()); // room for ten letters
    field.textComponent = &text;
    field.placeholder = &stage.Add<Graphic>({0, 0, 1, 1}, &field.Owner());
    field.SetEnabled(false);
    field.SetEnabled(true);
    field.valueChanged.Add(&field, [](const std::string& now) { trace += now + ' '; });
    field.editEnded.Add(&field, [](const std::string& now) { trace += now + "! "; });
    player.Type("not focused");
    CHECK(field.Text() == "");
    CHECK(field.placeholder->IsEnabled());

    player.Click({0, 10});
    player.Type("a战c");
    CHECK(Taken() == "a a战 a战c ");
    CHECK(!field.placeholder->IsEnabled());
    // The caret goes before "c", so Backspace removes "战" as one character, giving "ac". After "b"
    // is typed, Home and Delete take away the "a".
    player.Hit(KeyCode::Left);
    player.Hit(KeyCode::Backspace);
    player.Type("b");
    player.Hit(KeyCode::Home);
    player.Hit(KeyCode::Delete);
    CHECK(Taken() == "ac abc bc ");
    // Return ends the editing and reports the text as it is, with no change event.
    player.Hit(KeyCode::Return);
    CHECK(Taken() == "bc! ");
    CHECK(!field.IsFocused());
    player.Type("x");
    CHECK(Taken() == "");

    player.Hit(KeyCode::Return); // it is still selected
    player.Type("d");
    player.Hit(KeyCode::Escape); // restores the old text
    // Three events: the typed letter, the return to the old text, and the end of editing.
    CHECK(Taken() == "bcd bc bc! ");

    player.Click({0, 10});
    field.SetText("0123456789abcdef");
    CHECK(Taken() == "0123456789abcdef ");
    // The field has the focus, so the view follows the caret to the end and shows the last ten
    // letters.
    CHECK(text.GetText() == "6789abcdef");
    player.Click({-50 + 12, 10}); // letters are 5 wide, so this is after the second visible one
    player.Type("|");
    // The visible part starts at "6", so two letters further is after "7", eight characters into
    // the whole text.
    CHECK(Taken() == "01234567|89abcdef ");
    player.Hit(KeyCode::Home);
    // Home brings the caret to the start, and the view scrolls back with it.
    CHECK(text.GetText() == "01234567|8");
    player.Click({150, 100});
    // A click elsewhere takes the focus away, which ends the editing and keeps the text.
    CHECK(Taken() == "01234567|89abcdef! ");
}
