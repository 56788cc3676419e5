/*
 * Registers the module's type and guards its enable flag.
 */
#include "config/city/unlock/AUnLockManager.h"

#include "config/settings/DebugConfig.h"

namespace morvane {

REGISTER(AUnLockManager)

void AUnLockManager::SetEnable(bool enable) {
    if (DebugConfig::bEnableModuleLock()) m_bEnable = enable;
}

}
