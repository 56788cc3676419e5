/*
 * After the base set-up, the editor widgets are registered before AppAwake is entered, because
 * entering that section starts the script modules within the same call.
 */
#include "startup/host/FrameworkMainEditor.h"

#include "config/quality/GameQuality.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/sdk/SDKSetting.h"
#include "ui/UISystem.h"
#include "ui/widgets/editor/EditorWidgetMgr.h"

namespace morvane {

REGISTER(FrameworkMainEditor)

void FrameworkMainEditor::Awake() {
    FrameworkMain::Awake();
    if (logo) logo->Owner().SetActive(false); // Only its own section would hide it.
    if (editorWidgetConfig) EditorWidgetMgr::getInstance().Init(editorWidgetConfig->Widgets);
    BeginStartUp(EStartUpSection::AppAwake);
}

}
