/*
 * Registers the panel data components and fills the task panel's cells by object name.
 */
#include "ui/panel/PanelData.h"

#include "engine/scene/Scene.h"

namespace morvane {

REGISTER(VariableMono)
REGISTER(UIColor)
REGISTER(ArtifactPanelSerialized)
REGISTER(CommonTitleMenuSerialize)
REGISTER(DialogUserInterface)
REGISTER(ExChanegUISerialized)
REGISTER(InstitutePanelSerialized)
REGISTER(MainAdventurePanelSerialize)
REGISTER(MainLineTaskSerialized)
REGISTER(SelectModeUISerialize)
REGISTER(UIElementCrystalUISerialized)
REGISTER(UIFriendSerialized)
REGISTER(UIGuideSerialize)
REGISTER(UILoadingSerialize)
REGISTER(UILoginSerialize)
REGISTER(UnlimitParkourPanelSerialized)
REGISTER(VideoSerialize)

void MainLineTaskSerialized::FindCellReference() {
    constexpr size_t CellCount = 5;
    // A list that already has entries keeps its size: with three, only "cell1" to "cell3" are
    // looked up. A cell that is not found leaves its entry unchanged.
    if (Widgets.empty()) Widgets.resize(CellCount);

    for (size_t i = 0; i < std::min(CellCount, Widgets.size()); ++i)
        if (SceneObject* cell = Scenes::FindActiveObject("cell" + std::to_string(i + 1)))
            Widgets[i].widget = cell->Get<UISerialized>();
}

}
