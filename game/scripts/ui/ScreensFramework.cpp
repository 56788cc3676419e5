#include "ui/ScreensFramework.h"

namespace morvane {

REGISTER(ScreensFramework)

bool ScreensFramework::OnAwake(IFrameworkCore* plusSetting) {
    if (!GameFramework::OnAwake(plusSetting)) return false;

    m_pScreens = RegisterModule<Screens>();
    m_UIFramework = m_pScreens;
    return true;
}

}
