/*
 * Applies one index to sets of controls: a set whose toggleIndex matches gets its selected
 * parameters, the others their unselected ones. An unchanged index does nothing. The index -1
 * stands for no selection, and SelectDefault acts only in that state, so enabling or starting the
 * component keeps a choice made earlier.
 */
#include "ui/widgets/choice/SelectToggleGroup.h"

#include "engine/base/Assign.h"
#include "engine/ui/graphics/Graphic.h"
#include "ui/tween/UICommonScaler.h"

namespace morvane {

REGISTER(SelectToggleGroup)

void SelectToggleGroup::SelectDefault() {
    if (m_nSelectIndex == -1 && defaultIndex >= 0) SetSelect(defaultIndex);
}

void SelectToggleGroup::SetSelect(int index) {
    // The index is stored before a control changes, which lets the loop below notice a nested call
    // and skip its remaining items.
    if (!Assign(m_nSelectIndex, index)) return;

    // An object that wakes here may select another index, which then takes precedence.
    for (const Toogle& toggle : std::vector(ToggleGroups))
        for (const Item& item : toggle.items)
            if (m_nSelectIndex == index) UpdateItem(item, index == toggle.toggleIndex);
}

void SelectToggleGroup::UpdateItem(const Item& item, bool bToggled) {
    const int parameter = bToggled ? item.toggleParam0 : item.toggleParam1;

    if (auto* object = As<SceneObject>(item.pCtl); object && item.toggleType == EToggleType::Active)
        object->SetActive((item.toggleParam0 != 0) == bToggled);

    if (auto* graphic = As<Graphic>(item.pCtl); graphic && item.toggleType == EToggleType::Color) {
        // An opaque colour such as 0xFF000000 is negative as an int; the cast keeps its bits.
        const Color color = Color::FromArgb(static_cast<uint32_t>(parameter));
        graphic->SetColor(color);
        UICommonScaler::ReplaceOriginalHightLight(graphic, color);
        if (item.listener) item.listener->ReplaceHightColor(color);
    }

    if (auto* transform = As<Transform>(item.pCtl); transform && item.toggleType == EToggleType::Scale) {
        // The cast precedes the division, so 950 gives 0.95 and not the 0 of an integer division.
        const Vector3 scale = Vector3::One * (static_cast<float>(parameter) / 1000);
        transform->SetLocalScale(scale);
        UICommonScaler::ReplaceOriginalScaler(transform, scale);
        if (item.listener) item.listener->ReplaceScale(scale);
    }
}

}
