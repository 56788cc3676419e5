#include "ui/widgets/choice/MultiSelectBtnBox.h"

#include <algorithm>

namespace morvane {

REGISTER(MultiSelectBtnBox)

void MultiSelectBtnBox::Init(
    std::vector<Ref<MultiSelectBtnBox>> cells, int maxLimit, const ViewAction& select, const ViewAction& unselect) {
    Cells = std::move(cells);
    MaxLimit = maxLimit;
    SelectViewAction = select;
    UnSelectViewAction = unselect;
}

void MultiSelectBtnBox::OnClick(uint32_t selectParam) {
    if (IsSelected) {
        if (CurSelected->size() < 2) return;
        OnUnSelectCell();
        if (const auto id = std::ranges::find(*CurSelected, selectParam); id != CurSelected->end())
            CurSelected->erase(id);
    } else {
        if (std::ssize(*CurSelected) >= MaxLimit) return;
        OnSelectCell();
        CurSelected->push_back(selectParam);
    }
    Boardcast();
}

void MultiSelectBtnBox::OnSelectCell() {
    if (std::ranges::count_if(Cells, [](const auto& cell) { return cell && cell->IsSelected; }) >= MaxLimit) return;

    SelectViewAction(&Owner());
    IsSelected = true;
}

void MultiSelectBtnBox::OnUnSelectCell() {
    UnSelectViewAction(&Owner());
    IsSelected = false;
}

void MultiSelectBtnBox::Boardcast() {
    for (const auto& cell : Cells)
        if (cell) cell->CurSelected = CurSelected;
}

}
