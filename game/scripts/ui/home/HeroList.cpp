/*
 * Fills the list's reused items with heroes derived from their index alone, and keeps the player's
 * choice in the settings. Awake hands Fill to the ListView, which calls it for an item and an
 * index. Fill connects an item's touches to Choose and Describe, and Choose has the affected items
 * filled again to move the mark.
 */
#include "ui/home/HeroList.h"

#include "engine/assets/Settings.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"
#include "ui/input/LongPressTrigger.h"
#include "ui/widgets/image/ImageEx.h"

namespace morvane {

REGISTER(HeroList)

static constexpr const char* ChosenKey = "chosen hero";

namespace {

struct HeroClass {
    std::string name, trait;
};

const HeroClass& ClassOfHero(int index) {
    static const HeroClass classes[] = {
        {"Knight", "holds the front line"}, {"Archer", "strikes from afar"}, {"Walker", "is slow but sturdy"}};
    // The classes repeat in turn: hero 4 gives 4 % 3 = 1, hence "Archer 4".
    return classes[index % std::size(classes)];
}

std::string NameOfHero(int index) { return ClassOfHero(index).name + " " + std::to_string(index); }

}

void HeroList::Awake() {
    // Read before the list is set up, because Fill compares each index with it.
    chosen = theSettings.GetInt(ChosenKey, -1);
    list = Owner().Get<ListView>();
    if (list) list->InitAndShow(heroCount, {this, &HeroList::Fill});
}

// An item is filled again and again, for different heroes: everything that depends on the index is set here.
void HeroList::Fill(int index, UISerialized* item) {
    constexpr Color Plain{0.3f, 0.27f, 0.48f, 1}, Marked{0.93f, 0.5f, 0.3f, 1};

    item->GetWidget<UIText>("name")->SetText(NameOfHero(index));
    item->GetWidget<ImageEx>("icon")->SetAssetByPath("Assets/UI/Icons/" + ClassOfHero(index).name + ".png");
    item->GetWidget<UIImage>("face")->SetColor(index == chosen ? Marked : Plain);

    auto* listener = item->Owner().Get<LongPressTrigger>();
    listener->listIndex(index); // which the guide receives with each touch
    // A reused item is connected already, and adding the handlers again would run them several
    // times for one touch.
    if (!listener->OnNormalClick.IsEmpty()) return;

    // The handlers ask the listener for its index at the time of the touch. A captured index would
    // still name the hero the item showed first.
    listener->OnNormalClick.Add(this, [this, listener](SceneObject*) { Choose(listener->listIndex()); });
    listener->OnLongpress.Add(this, [this, listener](SceneObject*) { Describe(listener->listIndex()); });
    listener->onBeginDrag.Add(listener, [listener](auto&&...) { listener->Reset(); }); // a drag is no long press

    // The listener takes the item's drags, so it passes them on to the list.
    listener->onInitializePotentialDragEvent.Add(list.Get(), &ListView::OnInitializePotentialDragItem);
    listener->onBeginDragEvent.Add(list.Get(), &ListView::OnBeginDragItem);
    listener->onDragEvent.Add(list.Get(), &ListView::OnDragItem);
    listener->onEndDragEvent.Add(list.Get(), &ListView::OnEndDragItem);
}

void HeroList::Describe(int index) const {
    if (caption) caption->SetText(NameOfHero(index) + " " + ClassOfHero(index).trait + ".");
}

void HeroList::Choose(int index) {
    theSettings.Set(ChosenKey, index);
    // The new choice is stored before the old item is refreshed, or Fill would mark that one
    // again. Going from 5 to 2, item 5 turns plain and then item 2 is marked.
    list->RefreshIndex(std::exchange(chosen, index));
    list->RefreshIndex(index);
}

}
