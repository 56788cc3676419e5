/*
 * Registers the outline with the main framework on enabling and keeps the returned key for
 * removal.
 */
#include "framework/instance/AObstacleObject.h"

#include "engine/scene/Transform.h"
#include "framework/module/ModuleManager.h"

namespace morvane {

REGISTER(AObstacleObject)

void AObstacleObject::OnEnable() {
    if (auto* framework = ModuleManager::mainFramework())
        m_nObsKey = framework->OnAddStaticObstacle(GetTransform().Position(), vVertces);
}

void AObstacleObject::OnDisable() {
    // Clearing the key first keeps a repeated disable from removing the obstacle twice.
    const int64_t key = std::exchange(m_nObsKey, 0);
    auto* framework = ModuleManager::mainFramework();
    if (framework && key) framework->OnRemoveStaticObstacle(key);
}

}
