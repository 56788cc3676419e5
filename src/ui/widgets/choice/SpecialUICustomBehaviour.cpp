/*
 * Applies a look entry by entry, where the operation type decides which of the entry's fields are
 * read. An entry is skipped if its component is missing or is not of the kind that the operation
 * needs.
 */
#include "ui/widgets/choice/SpecialUICustomBehaviour.h"

#include "config/settings/GlobalDefaultResources.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/graphics/Graphic.h"

namespace morvane {

REGISTER(SpecialUICustomBehaviour)

void SpecialUICustomBehaviour::Apply(std::vector<CustomUIDate> look) {
    // The list is a copy, so the loop stays valid even if activating an object leads to changes in
    // the panel's own lists.
    for (const CustomUIDate& entry : look) SetUIData(entry);
}

void SpecialUICustomBehaviour::SetUIData(const CustomUIDate& entry) {
    if (!entry.ui) return;

    switch (entry.customOperateType) {
    case CustomOperateType::Active: entry.ui->Owner().SetActive(entry.active); break;
    case CustomOperateType::Color:
        if (auto* graphic = As<Graphic>(entry.ui)) graphic->SetColor(entry.color);
        break;
    case CustomOperateType::AnchorPosition:
        if (auto* rect = As<UIRect>(entry.ui))
            rect->SetAnchoredPosition({entry.anchorPosition.x, entry.anchorPosition.y});
        break;
    case CustomOperateType::Gray:
        // No earlier material is remembered: turning gray off sets null on these graphics.
        for (Graphic* graphic : entry.ui->Owner().GetAllInChildren<Graphic>(true))
            graphic->SetMaterial(entry.active ? GlobalDefaultResources::UIGrayMat() : nullptr);
        break;
    }
}

}
