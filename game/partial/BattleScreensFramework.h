#pragma once

#include "battle/CombatGame.h"
#include "ui/GameUI.h"

namespace morvane {

// A framework with the sample's battles and its UI, but none of its services.
class BattleScreensFramework : public WithGameUI<CombatGame> {
    TYPE(BattleScreensFramework, CombatGame)
protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;
};

}
