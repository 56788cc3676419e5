/*
 * Keeps the background picture scaled over the whole canvas and connects the two things a tap can
 * do: open the home panel, or replace the link's line with an explanation.
 */
#include "ui/home/TitlePanel.h"

#include "engine/render/Texture.h"
#include "engine/ui/graphics/UIRawImage.h"
#include "ui/input/EventTriggerListener.h"
#include "ui/PanelIds.h"
#include "ui/UIKits.h"
#include "ui/widgets/text/LinkText.h"

namespace morvane {

REGISTER(TitlePanel)

void TitlePanel::Update(float) {
    auto& picture = *View()->GetWidget<UIRawImage>("background");
    const Vector2 size = picture.GetTexture()->Size(), screen = UIKits::GetCanvasSize();
    // The larger ratio wins, so the picture keeps its proportions and may overhang: 1000 x 500 on
    // a canvas of 1200 x 900 is scaled by 1.8 to 1800 x 900.
    picture.GetRect().SetSizeDelta(size * std::max(screen.x / size.x, screen.y / size.y));
}

void TitlePanel::OnLoaded() {
    EventTriggerListener::Get(View())->onClick.Add(
        this, [](SceneObject*, const UIRuntimeParamArgvs&) { UIKits::ShowUI(PanelId::Home); });

    // The line has a listener of its own, which keeps its presses from the panel's.
    if (auto* about = View()->Owner().GetInChildren<LinkText>(true))
        about->onHrefClick().Add(about, [about](const std::string&) {
            about->SetText("Your heroes fight by themselves. Tap their skills, drag to steer.");
        });
}

}
