#pragma once

#include "engine/ui/controls/Button.h"
#include "framework/instance/PooledPart.h"

namespace morvane {

// A row of choices of which one is lit. Each choice has a lit and a dimmed button, and shows one of them.
class SingleSelectBtnMgr : public Component {
    TYPE(SingleSelectBtnMgr, Component)
public:
    int DefaultCnt = 2;                           // Unused.
    std::vector<Ref<Button>> LightBtns, DarkBtns; // Equally long.
    Event<int> SelectBtnAction;

    void Show(int idx);          // An index out of range lights nothing.
    void SimulateClick(int idx); // Also raises SelectBtnAction.
    void LightAll();
    void UnlightAll();

    void OnPooled() override { DropOutside(*this, SelectBtnAction); }
    void Awake() override; // Replaces the click callbacks of the buttons' listeners.

private:
    void OnClickBtn(const Ref<Button>& button);
    template<class IsLit> void Light(IsLit isLit);

    FIELDS(DefaultCnt, LightBtns, DarkBtns)
};

}
