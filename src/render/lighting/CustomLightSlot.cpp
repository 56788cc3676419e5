/*
 * Keeps the enabled slots in a list whose last entry is the top, and hands that entry, or null, to
 * the light rig after each change.
 */
#include "render/lighting/CustomLightSlot.h"

#include "render/lighting/CustomLightSystem.h"

#include <utility>

namespace morvane {

REGISTER(CustomLightSlot)

static std::vector<CustomLightSlot*>& EnabledLightSlots() {
    static auto& slots = *new std::vector<CustomLightSlot*>;
    return slots;
}

CustomLightSlot* CustomLightSlot::Top() { return EnabledLightSlots().empty() ? nullptr : EnabledLightSlots().back(); }

void CustomLightSlot::DirtyCustomLight() {
    // The flag falls before the call, so that a hook which switches another slot can raise it
    // again.
    if (std::exchange(ms_bDirty, false)) CustomLightSystem::SetSyncSlot(Top());
}

void CustomLightSlot::OnEnable() {
    EnabledLightSlots().push_back(this);
    ms_bDirty = true;
    DirtyCustomLight();
}

void CustomLightSlot::OnDisable() {
    std::erase(EnabledLightSlots(), this);
    ms_bDirty = true;
    DirtyCustomLight();
}

}
