/*
 * Adds the sample's UI to the battles. Register runs first, since it creates the modules that
 * DefinePanels and the base class's manager fields need.
 */
#include "ui/BattleScreensFramework.h"

namespace morvane {

REGISTER(BattleScreensFramework)

bool BattleScreensFramework::OnAwake(IFrameworkCore* plusSetting) {
    if (!CombatGame::OnAwake(plusSetting)) return false;

    m_UI.Register(*this);
    m_UI.DefinePanels();
    m_UIFramework = m_UI.screens;
    m_pUnlockMgr = m_UI.locks;
    m_pRedDotMgr = m_UI.dots;
    m_pItemTweenMgr = &m_UI.screens->coins;
    return true;
}

}
