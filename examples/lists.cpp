// Recycling lists: flings through 10,000 heroes with a handful of items, then sells from a bag that closes its gaps.
#include "Common.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"
#include "FrameSheet.h"
#include "SmallGame.h"
#include "ui/widgets/list/GridListBox.h"
#include "ui/widgets/list/ListView.h"

#include <cstdio>
#include <numeric>

using namespace morvane;

constexpr int Width = 200, Height = 330;

// The owner of both lists: it holds the data and fills the items that the lists hand it.
class Inventory : public Tracked {
public:
    std::vector<int> wares = std::vector<int>(200);
    int fills = 0;

    Inventory() { std::iota(wares.begin(), wares.end(), 1); }

    void FillHero(int index, UISerialized* item) { Fill(item->Owner(), index, "Hero " + std::to_string(index)); }
    void FillWare(SceneObject* cell, int number) { Fill(*cell, wares[number - 1], std::to_string(wares[number - 1])); }

private:
    void Fill(SceneObject& item, int id, const std::string& label) {
        constexpr Color Colors[] = {
            {1, 0.8f, 0.6f}, {0.7f, 0.85f, 1}, {0.75f, 0.95f, 0.7f}, {1, 0.95f, 0.65f}, {0.9f, 0.78f, 1}};
        item.Get<UIImage>()->SetColor(Colors[id % std::size(Colors)]);
        item.GetInChildren<UIText>(true)->SetText(label);
        ++fills;
    }
};

// Drags the pointer up by `step` pixels in each frame, and leaves it pressed.
static void Drag(SmallGame& game, float startY, float step, int frames) {
    theInput.MoveMouse({Width / 2, startY});
    theInput.SetMouseButton(0, true);
    for (int frame = 1; frame <= frames; ++frame) {
        game.Run(1);
        theInput.MoveMouse({Width / 2, startY + step * static_cast<float>(frame)});
    }
    game.Run(1);
}

int main() {
    const std::string folder = ".run/lists";
    SmallGame game(folder, MergeContent(folder, {"game/content", "examples/lists"}));
    theScreen = {Width, Height};
    SceneObject& screen = Load<SceneObject>("UI/Lists.prefab").Clone();

    Inventory inventory;
    FrameSheet strip(5, 2, Width, Height);
    auto report = [&](const ScrollArea& area, const char* caption) {
        std::printf("%-28s scrolled %7.0f, %3d fills, %2zu objects\n", caption,
            std::round(area.Content()->AnchoredPosition().y) + 0.0f, std::exchange(inventory.fills, 0),
            area.Content()->Owner().Children().size());
        strip.Add(PaintUI(), caption);
    };

    // The list makes its pool once it has been laid out, and then asks for the visible entries.
    auto& heroes = *screen.Find("heroes")->Get<ListView>();
    heroes.InitAndShow(10000, {&inventory, &Inventory::FillHero});
    game.Run(3);
    report(heroes, "10,000 heroes");

    // Pulled past its start, the content resists, and springs back when it is let go.
    Drag(game, 300, -40, 6);
    report(heroes, "pulled past the start");
    theInput.SetMouseButton(0, false);
    game.Run(40);
    report(heroes, "bounced back");

    // A fling coasts on, reusing the items that leave, and snaps to a line at the end.
    Drag(game, 10, 75, 4);
    theInput.SetMouseButton(0, false);
    game.Run(10);
    report(heroes, "flung");
    game.Run(150);
    report(heroes, "snapped to a line");

    heroes.ScrollTo(900, 0.5f, 0);
    game.Run(20);
    report(heroes, "jumped to hero 900");

    // The bag is a grid whose cells pop in.
    heroes.Owner().SetActive(false);
    screen.Find("bag")->SetActive(true);
    auto& bag = *screen.Find("bag")->Get<GridListBox>();
    const auto& bagView = *bag.Owner().Get<ScrollView>();
    bag.Init({&inventory, &Inventory::FillWare});
    bag.ShowList(static_cast<int>(inventory.wares.size()));
    game.Run(9);
    report(bagView, "a bag of 200 opens");
    game.Run(30);

    // Sold cells are hidden, and the others slide into their places.
    for (int sold : {1, 4, 5}) bag.CellInfos()[sold].needHide = true;
    bag.UpdateCheck();
    report(bagView, "2, 5 and 6 are sold");
    bag.SortMove(1, {&inventory, [] { std::puts("the slide has ended"); }});
    game.Run(7);
    report(bagView, "the others slide");
    game.Run(20);

    // The owner then drops the sold wares from its data, and shows the list again.
    std::erase_if(inventory.wares, [](int id) { return id == 2 || id == 5 || id == 6; });
    bag.IsClearList(true);
    bag.ShowList(static_cast<int>(inventory.wares.size()));
    game.Run(30);
    report(bagView, "the bag has closed up");

    strip.Save(folder + "/strip.png");
    std::printf("drawn: %s/strip.png\n", folder.c_str());
}
