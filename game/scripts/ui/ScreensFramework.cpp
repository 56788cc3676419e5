/*
 * Wakes the base framework first, then registers the UI modules and points the framework's manager
 * fields at them.
 */
#include "ui/ScreensFramework.h"

namespace morvane {

REGISTER(ScreensFramework)

bool ScreensFramework::OnAwake(IFrameworkCore* plusSetting) {
    if (!GameFramework::OnAwake(plusSetting)) return false;

    m_UI.Register(*this);
    m_UIFramework = m_UI.screens;
    m_pUnlockMgr = m_UI.locks;
    m_pRedDotMgr = m_UI.dots;
    m_pItemTweenMgr = &m_UI.screens->coins;
    return true;
}

}
