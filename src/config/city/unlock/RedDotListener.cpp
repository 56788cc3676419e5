/*
 * Passes a dot and its two type numbers to the framework's dot manager. Without a manager nothing
 * is bound until ForceBind runs again.
 */
#include "config/city/unlock/RedDotListener.h"

#include "config/city/unlock/ARedDotManager.h"
#include "framework/module/ModuleManager.h"
#include "startup/host/GameFramework.h"

namespace morvane {

REGISTER(RedDotListener)

void RedDotListener::ForceBind() {
    const auto* framework = ModuleManager::GetMainFramework<GameFramework>();
    if (ARedDotManager* manager = framework ? framework->redDotManager() : nullptr)
        manager->BindRedDotGameObject(UIType, RedType, RedObj.Get());
}

}
