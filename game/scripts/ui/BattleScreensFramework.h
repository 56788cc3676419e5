#pragma once

#include "battle/CombatGame.h"
#include "ui/GameUI.h"

namespace morvane {

// A framework with the sample's battles and its UI, but none of its services, for examples and tests.
class BattleScreensFramework : public CombatGame {
    TYPE(BattleScreensFramework, CombatGame)
public:
    const GameUI& ui() const { return m_UI; }

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override;

private:
    GameUI m_UI;
};

}
