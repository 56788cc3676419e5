/*
 * Checks the widgets that choose between options: multi-select cells, a row of light and dark
 * buttons, a toggle group that restyles controls, and tabbed pages. Each test builds its widget on
 * a fresh stage, drives it with direct calls or simulated clicks, and compares activity, looks or
 * callback traces. Widgets that apply their setup on waking are created on an inactive object,
 * filled, and only then activated.
 */
#include "engine/base/Log.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/Stage.h"
#include "ui/widgets/choice/MultiSelectBtnBox.h"
#include "ui/widgets/choice/SelectToggleGroup.h"
#include "ui/widgets/choice/SingleSelectBtnMgr.h"
#include "ui/widgets/choice/UITabPage.h"

#include <doctest/doctest.h>

using namespace morvane;

// The places are 100 apart and 80 wide, so they do not overlap and a click at a centre meets one
// choice only.
static Rect ChoicePlace(int i) { return {-150 + 100 * static_cast<float>(i), 0, 80, 80}; }

TEST_CASE("multi-select: keeps between one id and its limit, in one shared list") {
    Stage stage;
    std::vector<Ref<MultiSelectBtnBox>> cells;
    for (int i = 0; i < 3; ++i) cells.push_back(&stage.Add<MultiSelectBtnBox>(ChoicePlace(i)));
    for (const auto& cell : cells)
        cell->Init(cells, 2, {&stage.root, [](SceneObject*) { trace += "+"; }},
            {&stage.root, [](SceneObject*) { trace += "-"; }});

    // The limit is 2. The second click on cell 0 is refused because it would empty the selection,
    // and cell 2 is refused while 0 and 1 are chosen; it gets in once 0 has left.
    const struct {
        uint32_t cell;
        const char* change;
        std::vector<uint32_t> selected;
    } clicks[] = {{0, "+", {0}}, {0, "", {0}}, {1, "+", {0, 1}}, {2, "", {0, 1}}, {0, "-", {1}}, {2, "+", {1, 2}}};
    trace.clear();
    for (const auto& click : clicks) {
        cells[click.cell]->OnClick(click.cell);
        CHECK(Taken() == click.change);
        for (const auto& cell : cells) CHECK(*cell->CurSelected == click.selected);
    }
}

TEST_CASE("single-select: lights the clicked choice and dims the others") {
    Stage stage;
    Player player;
    SceneObject& object = stage.root.AddChild("row", false);
    auto& row = object.Add<SingleSelectBtnMgr>();
    for (int i = 0; i < 3; ++i)
        for (auto* buttons : {&row.LightBtns, &row.DarkBtns})
            buttons->push_back(&stage.Add<UIImage>(ChoicePlace(i)).Owner().Add<Button>());
    row.SelectBtnAction.Add(&row, [](int index) { trace += std::to_string(index); });
    object.SetActive(true);
    auto looks = [&] {
        std::string shown;
        // Each choice adds one character if exactly one of its two buttons is active; both or
        // neither would change the length.
        for (size_t i = 0; i < 3; ++i) {
            if (row.LightBtns[i]->Owner().IsActiveSelf()) shown += "O";
            if (row.DarkBtns[i]->Owner().IsActiveSelf()) shown += ".";
        }
        return shown;
    };

    trace.clear();
    row.Show(0);
    player.Click(ChoicePlace(2).Center());
    CHECK(looks() == "..O");
    player.Click(ChoicePlace(2).Center());
    // Index 5 has no button, so all three choices go dark, yet it is still reported. The trace
    // also shows that clicking the lit choice reports 2 again, and that Show reports nothing.
    row.SimulateClick(5);
    CHECK(looks() == "...");
    CHECK(Taken() == "225");
    row.LightAll();
    CHECK(looks() == "OOO");

    log::Capture captured;
    stage.root.Add<SingleSelectBtnMgr>().Show(0);
    CHECK(captured.Has("按钮数量错误!"));
}

TEST_CASE("toggle group: sets activity, colour and scale by index, and skips controls of the wrong kind") {
    using enum SelectToggleGroup::EToggleType;
    Stage stage;
    auto& image = stage.Add<UIImage>(ChoicePlace(0));
    SceneObject &shown = stage.root.AddChild("shown"), &hidden = stage.root.AddChild("hidden");
    SceneObject& object = stage.root.AddChild("group", false);
    auto& group = object.Add<SelectToggleGroup>();
    // The first number applies while the group's index, 0, is selected, and the second otherwise.
    // Colours are packed as alpha, red, green and blue: 0x80FF00 has alpha 0 and gives {128, 255,
    // 0, 0}. Scales are in thousandths, so 1500 is 1.5. The Active entry for the image is of the
    // wrong kind; if it were obeyed, the image would be switched off.
    group.ToggleGroups = {{0,
        {{nullptr, &shown, Active, 1, 0}, {nullptr, &hidden, Active, 0, 0}, {nullptr, &image, Active, 0, 0},
            {nullptr, &image, Color, static_cast<int>(0xFF00FF00), 0x80FF00},
            {nullptr, &image.GetRect(), Scale, 1500, 1000}}}};

    object.SetActive(true);
    CHECK(shown.IsActiveSelf());
    CHECK_FALSE(hidden.IsActiveSelf());
    CHECK(image.IsActiveAndEnabled());
    CHECK(Color32(image.GetColor()) == Color32{0, 255, 0, 255});
    CHECK(image.GetRect().LocalScale().x == 1.5f);

    group.SetSelect(1);
    CHECK_FALSE(shown.IsActiveSelf());
    CHECK(hidden.IsActiveSelf());
    CHECK(Color32(image.GetColor()) == Color32{128, 255, 0, 0});
    CHECK(image.GetRect().LocalScale() == Vector3::One);
}

TEST_CASE("tabs: a panel opens with the page that was chosen before, and without a trace of the others") {
    Stage stage;
    SceneObject& object = stage.root.AddChild("tabs", false);
    auto& tabs = object.Add<UITabPage>();
    for (int i = 0; i < 3; ++i) {
        auto& page = object.AddChild("page").Add<UISerialized>();
        auto& fade = page.Owner().Add<TweenerGroup>();
        fade.Groups.resize(1);
        fade.Groups[0].Propertys.resize(1);
        fade.Groups[0].Propertys[0].time = 1;
        page.UIEventDatas = {std::nullopt, UIEventData()};
        page.UIEventDatas[1]->tweenGroup = &fade;
        tabs.pages.push_back({nullptr, &page});
    }

    for (const int chosen : {0, 2}) {
        if (chosen > 0) tabs.SetPage(chosen);
        object.SetActive(true);
        // No frame runs after the activation, so the other pages must be gone at once, although
        // each has a tween of length 1.
        for (int i = 0; i < 3; ++i) CHECK(tabs.pages[i].page->IsActiveAndEnabled() == (i == chosen));
        object.SetActive(false);
    }
}

TEST_CASE("tabs: show the default page on waking, and then the clicked one") {
    Stage stage;
    Player player;
    SceneObject& object = stage.root.AddChild("tabs", false);
    auto& tabs = object.Add<UITabPage>();
    // The third tab has no page, so clicking it leaves both others closed.
    for (int i = 0; i < 3; ++i)
        tabs.pages.push_back({EventTriggerListener::Get(&stage.Add<UIImage>(ChoicePlace(i))),
            i < 2 ? &object.AddChild("page").Add<UISerialized>() : nullptr});
    tabs.defaultPage = 1;
    auto shown = [&] {
        return std::pair{tabs.pages[0].page->IsActiveAndEnabled(), tabs.pages[1].page->IsActiveAndEnabled()};
    };

    object.SetActive(true);
    CHECK(shown() == std::pair{false, true});
    player.Click(ChoicePlace(0).Center());
    CHECK(shown() == std::pair{true, false});
    player.Click(ChoicePlace(2).Center());
    CHECK(shown() == std::pair{false, false});
}
