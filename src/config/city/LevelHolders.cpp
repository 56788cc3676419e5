/*
 * Announces a DoubleFireLevel when its pool hands it out, and clears the listeners on recycling.
 */
#include "config/city/LevelHolders.h"

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

namespace morvane {

REGISTER(DoubleFireLevel)
REGISTER(SnakerLevel)
REGISTER(IslandInstanceAble)
REGISTER(IslandMaskFogRoot)

void DoubleFireLevel::OnPoolStart() {
    // The base call may destroy the level, so the event is raised only if self is still set.
    const Ref<DoubleFireLevel> self = this;
    AInstanceAble::OnPoolStart();
    if (self) OnLevelLoaded.Raise(this);
}

void DoubleFireLevel::OnRecyle() {
    AInstanceAble::OnRecyle();
    OnLevelLoaded.Clear();
}

}
