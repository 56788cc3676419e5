/*
 * Registers the setting and looks up state trees by index; a negative or too large index gives
 * null.
 */
#include "config/settings/ATModuleSetting.h"

#include "agenttree/AgentTreeData.h"

namespace morvane {

REGISTER(ATModuleSetting)

AT::AAgentTreeData* ATModuleSetting::GetStateAT(int state) {
    const ATModuleSetting* setting = Instance();
    if (!setting || state < 0 || state >= std::ssize(setting->stateATs)) return nullptr;
    return setting->stateATs[state].Get();
}

}
