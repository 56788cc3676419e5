/*
 * Registers the debug switches and pushes two of them on request: the AI log switch, if an AI
 * system exists, and the log level regardless.
 */
#include "config/settings/DebugConfig.h"

#include "ai/AISystem.h"
#include "core/Logger.h"
#include "framework/module/AFrameworkBase.h"
#include "framework/module/ModuleManager.h"

namespace morvane {

REGISTER(DebugConfig)

void DebugConfig::Update() {
    AFrameworkBase* framework = ModuleManager::mainFramework();
    if (framework && framework->aiSystem()) framework->aiSystem()->EnableLog(bAIDebug());
    Logger::getInstance().SetFlag(logLevel());
}

}
