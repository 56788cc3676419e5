#pragma once

#include "ui/input/EventTriggerListener.h"

namespace morvane {

// Switches sets of controls between their selected and unselected looks by one index.
class SelectToggleGroup : public Component {
    TYPE(SelectToggleGroup, Component)
public:
    enum class EToggleType : int {
        Active, // A scene object. If toggleParam0 is not 0 it is active while selected, and otherwise while not.
        Color,  // A graphic. The parameters are colours, packed as 0xAARRGGBB.
        Scale,  // A transform. The parameters are thousandths.
    };

    struct Item {
        Ref<EventTriggerListener> listener; // Optional: its press feedback then returns to the new look.
        Ref<EngineObject> pCtl;             // A control of the wrong kind is left alone.
        EToggleType toggleType = EToggleType::Active;
        int toggleParam0 = 0, toggleParam1 = 0; // Selected and unselected.
        FIELDS(listener, pCtl, toggleType, toggleParam0, toggleParam1)
    };

    struct Toogle {
        int toggleIndex = 0;
        std::vector<Item> items;
        FIELDS(toggleIndex, items)
    };

    std::vector<Toogle> ToggleGroups;
    int defaultIndex = 0; // Selected if nothing is, unless it is negative.

    void SetSelect(int index);

    void OnPooled() override { SetSelect(-1); }
    void OnEnable() override { SelectDefault(); }
    void Start() override { SelectDefault(); }

private:
    void SelectDefault();
    static void UpdateItem(const Item& item, bool bToggled);

    int m_nSelectIndex = -1;

    FIELDS(ToggleGroups, defaultIndex)
};

}
