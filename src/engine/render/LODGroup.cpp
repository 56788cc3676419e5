#include "engine/render/LODGroup.h"

namespace engine {

REGISTER(LODGroup)

void LODGroup::ForceLevel(int newLevel) {
    level = newLevel >= 0 && newLevel < LevelCount() ? newLevel : 0;
    if (!IsActiveAndEnabled() || levels.empty()) return;

    // Hides first and shows second, because a renderer may belong to several levels.
    HideAll(true);
    for (const Ref<Renderer>& renderer : levels[static_cast<size_t>(level)])
        if (renderer) renderer->isHiddenByLevel = false;
}

void LODGroup::HideAll(bool isHidden) {
    for (const auto& renderers : levels)
        for (const Ref<Renderer>& renderer : renderers)
            if (renderer) renderer->isHiddenByLevel = isHidden;
}

}
