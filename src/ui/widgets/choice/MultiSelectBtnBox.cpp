/*
 * Selects and unselects the cells of a box by click, refusing a click that would empty the
 * selection or exceed MaxLimit. An accepted click changes the cell's look and flag, then the list
 * of ids, and finally hands that list to the cells in Cells, so that the next click on another
 * cell counts the same ids.
 */
#include "ui/widgets/choice/MultiSelectBtnBox.h"

#include "framework/instance/PooledPart.h"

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
        // With one id left the click is ignored; with two, this cell may go.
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
    // Counts flags instead of ids, because callers may use this method without touching the list.
    if (std::ranges::count_if(Cells, [](const auto& cell) { return cell && cell->IsSelected; }) >= MaxLimit) return;

    SelectViewAction(&Owner());
    IsSelected = true;
}

void MultiSelectBtnBox::OnUnSelectCell() {
    UnSelectViewAction(&Owner());
    IsSelected = false;
}

// The list may still be shared with cells that the last user keeps.
void MultiSelectBtnBox::OnPooled() {
    // Comes before DropOutside receives the view actions, as unselecting still has to call one of
    // them.
    if (IsSelected) OnUnSelectCell();
    CurSelected = std::make_shared<std::vector<uint32_t>>();
    DropOutside(*this, SelectViewAction, UnSelectViewAction);
}

void MultiSelectBtnBox::Boardcast() {
    for (const auto& cell : Cells)
        if (cell) cell->CurSelected = CurSelected;
}

}
