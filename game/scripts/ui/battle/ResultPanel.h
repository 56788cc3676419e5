#pragma once

#include "battle/rules/BattleKinds.h"
#include "ui/Panel.h"

namespace engine {
class UIRect;
}

namespace morvane {

class Purse;

// The result of a battle: it slides in, counts the gold up, and lets the coins fly to the player's purse, which has
// received the gold already. Show it while the battle is still open, since it reads the statistics then. The battle may
// end right afterwards.
class ResultPanel : public Panel {
    TYPE(ResultPanel, Panel)
public:
    struct Result {
        EBattleResultStatus status = EBattleResultStatus::None;
        int kills = 0, seconds = 0, gold = 0;
    };

    Event<> leaveChosen; // raised after the panel has hidden itself

    const Result& GetResult() const { return m_Result; }
    bool IsSettled() const;      // true once the panel has slid in and the coins have arrived
    UIRect* LeaveButton() const; // null until the panel has loaded

    void Show() override;

protected:
    void OnLoaded() override;
    void OnShown() override;
    void OnHidden() override;

private:
    void ColorTitle(bool isDefeat);
    Routine Celebrate();
    void ShowTotal(int missing);
    void ThrowCoins();
    void OnArrived(int itemId, int amount);
    Purse& GetPurse() const;

    Result m_Result;
    int m_nMissing = 0; // the gold that the shown total does not include yet
    RoutineRef m_Celebration;
};

}
