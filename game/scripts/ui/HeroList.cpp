#include "ui/HeroList.h"

#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/text/UIText.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/widgets/image/ImageEx.h"

namespace morvane {

REGISTER(HeroList)

void HeroList::Awake() {
    list = Owner().Get<ListView>();
    if (list) list->InitAndShow(heroCount, {this, &HeroList::Fill});
}

// An item is filled again and again, for different heroes: everything that depends on the index is set here.
void HeroList::Fill(int index, UISerialized* item) {
    constexpr const char* Classes[] = {"Knight", "Archer", "Walker"};
    constexpr Color Plain{0.3f, 0.27f, 0.48f, 1}, Marked{0.93f, 0.5f, 0.3f, 1};
    const std::string heroClass = Classes[index % std::size(Classes)];

    item->GetWidget<UIText>("name")->SetText(heroClass + " " + std::to_string(index));
    item->GetWidget<ImageEx>("icon")->SetAssetByPath("Assets/UI/Icons/" + heroClass + ".png");
    item->GetWidget<UIImage>("face")->SetColor(index == chosen ? Marked : Plain);

    auto* listener = EventTriggerListener::Get(item);
    listener->listIndex(index); // the guide hears it
    if (!listener->onClick.IsEmpty()) return;

    // The listener takes the item's drags, so it passes them on to the list.
    listener->onClick.Add(this, [this, listener](auto&&...) { Choose(listener->listIndex()); });
    listener->onInitializePotentialDragEvent.Add(list.Get(), &ListView::OnInitializePotentialDragItem);
    listener->onBeginDragEvent.Add(list.Get(), &ListView::OnBeginDragItem);
    listener->onDragEvent.Add(list.Get(), &ListView::OnDragItem);
    listener->onEndDragEvent.Add(list.Get(), &ListView::OnEndDragItem);
}

void HeroList::Choose(int index) {
    list->RefreshIndex(std::exchange(chosen, index));
    list->RefreshIndex(index);
}

}
