/*
 * Completes a drop-down from its child objects and gives each entry its state and colour while the
 * list is built. CreateItem appends the toggle of each new entry to m_ItemToggles, so the position
 * there serves as the entry's index, and DestroyItem takes the toggle out again. This relies on
 * entries being created in option order, starting from an empty list.
 */
#include "ui/widgets/choice/DropdownExpand.h"

#include "engine/scene/SceneObject.h"

namespace morvane {

REGISTER(DropdownExpand)

void DropdownExpand::Awake() {
    // A reference that is already set wins, and a path that finds no child leaves the reference
    // null.
    auto find = [this]<class T>(Ref<T>& missing, std::string_view path) {
        if (const SceneObject* child = missing ? nullptr : Owner().Find(path)) missing = child->Get<T>();
    };
    find(listTemplate, "Template");
    find(captionText, "Label");
    find(itemText, "Template/Viewport/Content/Item/Item Label");
    Base::Awake(); // hides the template that was just found
}

Toggle* DropdownExpand::GetItemToggle(int index) const {
    return index >= 0 && index < std::ssize(m_ItemToggles) ? m_ItemToggles[index].Get() : nullptr;
}

DropDownItem& DropdownExpand::CreateItem(const DropDownItem& itemTemplate) {
    constexpr Color Disabled{0.6f, 0.6f, 0.6f, 1}, Chosen{0.93f, 0.97f, 0.99f, 1}, Other{0.65f, 0.86f, 0.98f, 1};
    DropDownItem& item = Base::CreateItem(itemTemplate);
    // The size before the push is this entry's own index, so the first entry gets 0.
    const auto index = static_cast<int>(m_ItemToggles.size());
    m_ItemToggles.push_back(item.toggle);

    // Must come before the colouring below, which reads the interactable state; a disabled entry
    // looks disabled even when it is the current value.
    if (item.toggle && std::ranges::count(DefaultDisables, index) > 0) item.toggle->SetInteractable(false);
    if (SceneObject* background = item.Owner().Find("Item Background")) background->SetActive(index == Value());
    if (item.text)
        item.text->SetColor(item.toggle && !item.toggle->IsInteractable() ? Disabled
                : index == Value()                                        ? Chosen
                                                                          : Other);
    return item;
}

void DropdownExpand::DestroyItem(DropDownItem& item) {
    std::erase_if(m_ItemToggles, [&](const Ref<Toggle>& toggle) { return !toggle || toggle == item.toggle; });
    Base::DestroyItem(item);
}

}
