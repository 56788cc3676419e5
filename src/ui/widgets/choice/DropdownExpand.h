#pragma once

#include "core/Engine.h"
#include "engine/ui/controls/DropDown.h"

namespace morvane {

// A drop-down that can disable entries, and colours its entries by their state.
class DropdownExpand : public DropDown {
    TYPE(DropdownExpand, DropDown)
public:
    std::vector<int> DefaultDisables; // the entries that cannot be chosen; read when the list opens

    Toggle* GetItemToggle(int index) const; // null unless the list is open and has that entry

    void Awake() override; // finds a missing list template, caption or item text among the children

protected:
    DropDownItem& CreateItem(const DropDownItem& itemTemplate) override;
    void DestroyItem(DropDownItem& item) override;

private:
    std::vector<Ref<Toggle>> m_ItemToggles;

    FIELDS(DefaultDisables)
};

}
