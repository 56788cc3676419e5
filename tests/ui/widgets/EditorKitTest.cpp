/*
 * Drives the editor widget kit on a small running game. A fixture loads the widget configuration
 * into the shared manager and offers a player for clicks, typing and touches. Callbacks append to
 * one trace, and Taken() hands it over and empties it, so the cases check the order and number of
 * reports as well as their values. Later cases cover the reuse of disposed objects, the rows of a
 * collection, and the one message box that all messages share.
 */
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/Stage.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "partial/ScreensFramework.h"
#include "SmallGame.h"
#include "TempFolder.h"
#include "ui/widgets/choice/DropdownExpand.h"
#include "ui/widgets/editor/EditorValueWidgets.h"
#include "ui/widgets/editor/EditorWidgetMgr.h"
#include "ui/widgets/image/RawImageEx.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {

// The kit with the example's prefabs.
struct KitStage : Tracked {
    // Members are built from top to bottom: the game needs the folder, and the parent rectangle
    // needs the stage's canvas.
    TempFolder folder;
    SmallGame game{
        folder / "game", MergeContent(folder / "all", {"game/content", "examples/widgets"}), ScreensFramework::type};
    Stage stage;
    ::Player player;
    UIRect* parent = &stage.canvas.GetRect();
    EditorWidgetMgr& kit = EditorWidgetMgr::getInstance();

    // Traces strings in quotes, and the integer slots of other records.
    const EditorValueCallback report{this, [](const UserData& data) {
                                         // Get yields null for a record of another kind, so a
                                         // record that matches none of the three leaves no trace.
                                         if (const auto* text = data.Get<VariableString>())
                                             trace += "'" + text->strValue + "' ";
                                         if (const auto* one = data.Get<Variable1>())
                                             trace += std::to_string(one->intVal) + " ";
                                         if (const auto* two = data.Get<Variable2>())
                                             trace += std::to_string(two->intVal0) + "," +
                                                 std::to_string(two->intVal1) + " ";
                                     }};

    // The manager is a singleton, so each case hands it the widget list again. The trace is
    // emptied last, so that nothing written during the setup counts.
    KitStage() {
        Asset* config = FileSystemUtil::LoadAsset("Assets/Editor/Widgets.asset", false, true, false);
        config->Grab();
        kit.Init(config->GetOrigin<EditorWidgetConfig>()->Widgets);
        trace.clear();
    }

    // The widget must own an input field of that name. Value widgets name theirs by index: "0" is
    // the first number, "3" the fourth.
    static InputField& Field(const EditorWidget& widget, const std::string& name) {
        return *widget.GetUI()->GetWidget<InputField>(name);
    }
    // Captures the pointer and not the letters, so the word has to outlive the callback. The cases
    // pass string literals.
    Callback<> Says(const char* word) {
        return {this, [word] { trace += word; }};
    }
};

}

TEST_CASE_FIXTURE(KitStage, "editor kit: an edit sends the number and the text, and a non-number keeps the value") {
    const EditText edit(parent, "Count", 5, report);
    CHECK(edit.strValue() == "5");
    // Setting the text from code is silent, and leaves the field empty, so the typed characters
    // become its whole text.
    edit.strValue("");
    CHECK(Taken() == "");

    player.Click({60, 0});
    player.Type("-1x2");
    // Each accepted character sends the number first and then the text. A lone '-' is no number,
    // so the old 5 goes with it. The 'x' is refused and sends nothing.
    CHECK(Taken() == "5 '-' -1 '-1' -12 '-12' ");
    CHECK(edit.intValue() == -12);

    edit.intValue(7);
    CHECK(edit.strValue() == "7");
    CHECK(EditText(parent, "Size", 2.5f, report).strValue() == "2.50");
    CHECK(Taken() == "");
}

TEST_CASE_FIXTURE(KitStage, "editor kit: value widgets report every change, and read text that is no number as 0") {
    const EditorValue2 pair(parent, "Cell", Vector2Int{3, 4}, report);
    Field(pair, "0").SetText("-");
    pair.intValue({5, 6});
    // The two numbers are set one after the other, and each step is a report: 3,0 and 3,4 on
    // creation, 0,4 for the lone '-', then 5,4 and 5,6 from the single call with {5, 6}.
    CHECK(Taken() == "3,0 3,4 0,4 5,4 5,6 ");

    const EditorValue single(parent, "Count", 8, report);
    Field(single, "0").SetText("");
    CHECK(Taken() == "8 ");
    CHECK(single.intValue() == 0);

    Vector4 sent;
    const EditorValue4 area(parent, "Area", Rect{1, 2, 3, 4.5f},
        {this, [&sent](const UserData& data) { sent = data.Get<Variable4>()->ToVector4(); }});
    // An exponent without digits is no number: the second component becomes 0, while the others
    // keep 1, 3 and 4.5.
    Field(area, "1").SetText("2e");
    CHECK(Field(area, "3").Text() == "4.50");
    CHECK(area.rectValue() == Rect{1, 0, 3, 4.5f});
    CHECK(sent == Vector4{1, 0, 3, 4.5f});
}

TEST_CASE_FIXTURE(
    KitStage, "editor kit: a reused object never calls its former owner, and disposing twice is harmless") {
    EditorButton first(parent, "First", Says("first"));
    EditorButton copy = first;
    const UISerialized* object = first.GetUI();
    first.Dispose();
    first.Dispose();

    const EditorButton second(parent, "Second", Says("second"));
    // The copy still stands for the first button, whose use has ended. Disposing it must not touch
    // the object, which now belongs to the second button.
    copy.Dispose();
    CHECK(second.GetUI() == object);
    player.Click({});
    CHECK(Taken() == "second");
    CHECK(EditorButton(parent, "Third", {}).GetUI() != object);

    // A widget may be disposed from its own callback.
    std::optional<EditorValue2> pair;
    pair.emplace(parent, "Cell", Vector2Int{1, 2}, EditorValueCallback{this, [&pair](const UserData&) {
                                                                           // Creation reports too, while the optional is still
                                                                           // empty. Those reports are skipped.
                                                                           if (!pair) return;
                                                                           trace += "old ";
                                                                           pair->Dispose();
                                                                           pair.reset();
                                                                       }});
    // The report for 7 disposes the widget in the middle of this call. The 8 that would follow
    // must send nothing, so "old" appears once. The next widget begins at 3,0 and shows no
    // leftover 7 or 2.
    pair->intValue({7, 8});
    const EditorValue2 next(parent, "Cell", Vector2Int{3, 4}, report);
    CHECK(Taken() == "old 3,0 3,4 ");
}

TEST_CASE_FIXTURE(KitStage, "editor kit: toggles and drop-downs start silently, and report what code sets") {
    const EditorBool box(parent, "On", {this, [](bool isOn) { trace += isOn ? "on " : "off "; }});
    const Callback<int> chosen{this, [](int index) { trace += std::to_string(index); }};
    const EditorDropdown list(parent, "Kind", "B", {"A", "B", "C"}, chosen);
    CHECK(list.Current() == 1);
    // An unknown name, or an index into an empty list, gives -1.
    CHECK(EditorDropdown(parent, "Kind", "X", {"A"}, chosen).Current() == -1);
    CHECK(EditorDropdown(parent, "Kind", 0, {}, chosen).Current() == -1);

    box.toggle(true);
    // X is not in the list, so nothing is reported. Only C is heard, as index 2.
    list.strCurrent("X");
    list.strCurrent("C");
    CHECK(Taken() == "on 2");
    CHECK(list.strCurrent() == "C");
}

TEST_CASE_FIXTURE(KitStage, "drop-down with disabled entries: they are grey and cannot be chosen, each time it opens") {
    const EditorDropdown list(parent, "Kind", 0, {"A", "B", "C"}, {});
    auto& dropDown = *list.GetUI()->GetWidget<DropdownExpand>("Dropdown");
    dropDown.DefaultDisables = {1};
    // Looked up on each call, because the entries are gone once the list has closed.
    auto entry = [&](int index) -> SceneObject& { return dropDown.GetItemToggle(index)->Owner(); };
    auto click = [&](int index) {
        const Vector3 place = entry(index).GetTransform().Position();
        // A click is measured from the middle of the screen, a position from its corner. On a
        // screen of 400 by 300, an entry at (210, 170) is clicked at (10, 20).
        player.Click(Vector2{place.x, place.y} - theScreen.Size() / 2);
    };

    // Both rounds choose an entry other than the current one, first 0 to 2 and then 2 to 0. The
    // two background checks rely on this.
    for (const int wanted : {2, 0}) {
        dropDown.Show();
        Stage::Step();
        CHECK(entry(1).GetInChildren<UIText>()->GetColor() == Color{0.6f, 0.6f, 0.6f, 1});
        CHECK(entry(list.Current()).Find("Item Background")->IsActiveSelf());
        CHECK_FALSE(entry(wanted).Find("Item Background")->IsActiveSelf());

        click(1);
        // Stops the case on failure, as a closed list has no entry for the next click.
        REQUIRE(dropDown.IsOpen());
        click(wanted);
        CHECK(list.Current() == wanted);
        CHECK(dropDown.GetItemToggle(0) == nullptr);
    }
}

TEST_CASE_FIXTURE(KitStage, "editor kit: a collection places its widgets in rows, and disposes them all") {
    EditorWidgetUI rows;
    const EditorIcon icon(parent, "Assets/UI/Icons/Knight.png");
    // Stretched anchors tie a size to the parent. The collection must still turn the icon into a
    // row of 400 by 30.
    UIRect::Of(icon.GetUI()->Owner()).SetAnchors({0, 0}, {1, 1});
    rows.AddWidget("title", EditorLabel(parent, "Title"));
    // The name is used twice, and the label must still be found under it.
    rows.AddWidget("title", EditorLayoutH(parent));
    rows.AddWidget("none", EditorMessageBox());
    rows.AddWidget("icon", icon);
    game.Run(5);

    CHECK(rows.GetWidget<EditorLabel>("title")->label() == "Title");
    CHECK(rows.GetWidget<EditorLabel>("icon") == nullptr);
    CHECK(icon.GetUI()->GetWidget<RawImageEx>("self")->GetTexturePath() == icon.icon());
    CHECK(UIRect::Of(icon.GetUI()->Owner()).AnchoredPosition() == Vector2{0, 30});
    CHECK(UIRect::Of(icon.GetUI()->Owner()).Size() == Vector2{400, 30});
    CHECK(kit.CreateWidget(parent, EditorWidgetType::Count) == nullptr);

    // Measured on a new object while the collection still holds its own label. A label made after
    // Destroy must have this size again, and not that of a row.
    const Vector2 authored = UIRect::Of(kit.CreateWidget(parent, EditorWidgetType::Label)->Owner()).Size();
    rows.Destroy();
    CHECK_FALSE(icon.IsValid());
    CHECK(UIRect::Of(EditorLabel(parent, "Next").GetUI()->Owner()).Size() == authored);
}

TEST_CASE_FIXTURE(KitStage, "editor kit: a page that is built again under a finger clicks no other button") {
    EditorWidgetUI page;
    auto build = [&] {
        page.Destroy();
        for (const char* word : {"back", "delete"}) page.AddWidget(word, EditorButton(parent, word, Says(word)));
    };
    build();
    game.Run(1);

    player.Touch(1, {0, 0});
    // The press began on the old page, so lifting the finger must not count for a button of the
    // new one. A complete tap afterwards works as usual.
    build();
    player.Lift(1);
    CHECK(Taken() == "");
    player.Touch(1, {0, 0});
    player.Lift(1);
    CHECK(Taken() == "back");
}

TEST_CASE_FIXTURE(KitStage, "message box: is shared, and hides after its callback unless that shows it again") {
    CHECK_FALSE(kit.PopMessage("Too early", "There is no UI root yet").IsValid());
    game.Framework<ScreensFramework>().screens().StartUp();

    const EditorMessageBox box = kit.PopMessage("First", "", Says("first"));
    Button& ok = *box.GetUI()->GetWidget<Button>("Ok");
    box.ShowOk(true);
    // Copied before the text changes. The next message has to undo both the visible Ok button and
    // its caption.
    const std::string caption = box.GetUI()->GetWidget<UIText>("OkText")->GetText();
    box.SetOkText("Delete");
    // Replaces the first message, whose callback is then never called: the trace ends up holding
    // only "third".
    kit.PopMessage("Second", "", {this, [this] { kit.PopMessage("Third", "", Says("third")); }});
    CHECK_FALSE(ok.Owner().IsActiveSelf());
    CHECK(box.GetUI()->GetWidget<UIText>("OkText")->GetText() == caption);

    // Raised directly, since the button is hidden. The callback shows the third message, so the
    // box must stay open. The third callback shows nothing, so the box hides.
    ok.clicked.Raise();
    CHECK(box.Title() == "Third");
    CHECK(box.GetUI()->Owner().IsActiveSelf());
    ok.clicked.Raise();
    CHECK(Taken() == "third");
    CHECK_FALSE(box.GetUI()->Owner().IsActiveSelf());
}
