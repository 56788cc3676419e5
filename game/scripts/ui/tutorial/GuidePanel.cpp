/*
 * Drives the mask, the finger and the text of the guide's prefab. OnLoaded checks and prepares
 * these parts, and PointAt moves them to a widget.
 */
#include "ui/tutorial/GuidePanel.h"

#include "core/Logger.h"
#include "engine/ui/core/AlphaGroup.h"
#include "ui/panel/PanelData.h"
#include "ui/UIKits.h"

namespace morvane {

REGISTER(GuidePanel)

void GuidePanel::OnLoaded() {
    constexpr float ShrinkSpeed = 7;

    auto* view = As<UIGuideSerialize>(View());
    // If a part is missing, parts stays null and PointAt does nothing.
    if (!view || !view->BgMask || !view->GuideText || view->Fingers.empty() || !view->Fingers[0])
        return Logger::Error(Record().prefab + " needs a UIGuideSerialize with a mask, a text and a finger");

    parts = view;
    parts->BgMask->SetRootCavas(UIKits::GetUICanvasRoot(), UIKits::GetUICamera());
    parts->BgMask->SetShape(Guide::GuideHighlightMask::EShape::Box);
    parts->BgMask->SetSpeed(ShrinkSpeed);
}

void GuidePanel::TakeTouches(bool takes) {
    if (auto* group = View()->Owner().Get<AlphaGroup>()) group->SetBlocksRaycasts(takes);
}

void GuidePanel::PointAt(UIRect* widget, std::string_view words) {
    if (!parts) return;

    parts->BgMask->SetTarget(widget);
    // The tutor calls this in each frame while it presents a guide, so the text is set only when
    // it changes.
    if (parts->GuideText->GetText() != words) parts->GuideText->SetText(std::string(words));
    parts->GuideText->Owner().Parent()->SetActive(!words.empty());

    Transform& finger = *parts->Fingers[0];
    finger.Owner().SetActive(widget);
    // The finger goes to the widget's lower right corner.
    if (widget)
        finger.SetPosition(widget->TransformPoint({widget->LocalRect().Max().x, widget->LocalRect().Min().y, 0}));
}

}
