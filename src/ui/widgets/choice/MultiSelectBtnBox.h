#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

// One cell of a box in which at least one and at most MaxLimit cells are selected. The panel calls OnClick.
class MultiSelectBtnBox : public Component {
    TYPE(MultiSelectBtnBox, Component)
public:
    using ViewAction = Callback<SceneObject*>; // Changes the look of the cell's object.

    std::vector<Ref<MultiSelectBtnBox>> Cells;
    int MaxLimit = 4;
    // The selected ids. From the first click on, all cells share one list.
    std::shared_ptr<std::vector<uint32_t>> CurSelected = std::make_shared<std::vector<uint32_t>>();
    ViewAction SelectViewAction, UnSelectViewAction;
    bool IsSelected = false;
    uint32_t ID = 0; // For the panel.

    void Init(
        std::vector<Ref<MultiSelectBtnBox>> cells, int maxLimit, const ViewAction& select, const ViewAction& unselect);
    void OnClick(uint32_t selectParam);

    // These two change the cell, but not the list.
    void OnSelectCell();
    void OnUnSelectCell();
    void Boardcast(); // Gives this cell's list to all cells.

    void OnPooled() override; // unselects the cell

    FIELDS(Cells, MaxLimit, IsSelected, ID)
};

}
