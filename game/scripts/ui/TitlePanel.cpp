/*
 * Makes a click on the title view open the home panel, with the listener added once the view
 * exists.
 */
#include "ui/TitlePanel.h"

#include "ui/input/EventTriggerListener.h"
#include "ui/PanelIds.h"
#include "ui/UIKits.h"

namespace morvane {

REGISTER(TitlePanel)

void TitlePanel::OnLoaded() {
    EventTriggerListener::Get(View())->onClick.Add(
        this, [](SceneObject*, const UIRuntimeParamArgvs&) { UIKits::ShowUI(PanelId::Home); });
}

}
