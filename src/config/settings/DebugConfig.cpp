#include "config/settings/DebugConfig.h"

#include "core/Logger.h"

namespace morvane {

REGISTER(DebugConfig)

void DebugConfig::Update() { Logger::getInstance().SetFlag(logLevel()); }

}
