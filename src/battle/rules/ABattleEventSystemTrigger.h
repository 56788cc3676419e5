#pragma once

#include "actionevent/trigger/AEventSystemTrigger.h"

namespace morvane {

class BattleWorld;

// The event trigger of a game with battles: it handles the battle's variables, swaps, damage links and move types. The
// game derives from it and supplies the remaining abstract handlers.
class ABattleEventSystemTrigger : public AEventSystemTrigger {
    TYPE(ABattleEventSystemTrigger, AEventSystemTrigger)
public:
    AFrameworkModule* GetFrameWorkMoudle() const { return GetBattleFramework(); }
    BattleWorld* GetBattleWorld() const;

    void OnVariable(const VariableEventParameter& param) override;
    void OnSwapTeam(const SwapTeamEventParameter& param) override;
    void OnDamageLink(const DamageLinkEventParameter& param) override;
    void OnMoveType(const MoveTypeEventParameter& param) override;

private:
    bool FindTeamAround(Actor& centre, const DamageLinkEventParameter& param, std::vector<AWorldNode*>& found) const;
    void LinkTogether(Actor& master, const DamageLinkEventParameter& param);
    bool LinkToTeam(AWorldNode& target, const DamageLinkEventParameter& param);
};

}
