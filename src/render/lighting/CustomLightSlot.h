#pragma once

#include "core/Engine.h"
#include "engine/render/Light.h"

namespace morvane {

// A place for the light rig (CustomLightSystem). Enabled slots form a stack: the rig follows the one enabled last.
class CustomLightSlot : public Component {
    TYPE(CustomLightSlot, Component)
public:
    uint32_t nCullingMask = 1 << 12; // the layer UI_3D
    LightShadows shadowTypes = LightShadows::Soft;
    bool bSyncRotate = false;        // the whole rig turns with the slot
    bool syncLightDirection = false; // every light points where the slot does

    static CustomLightSlot* Top();  // null if no slot is enabled
    static void DirtyCustomLight(); // hands the top slot to the rig if the stack has changed

    void OnEnable() override;
    void OnDisable() override;

    FIELDS(nCullingMask, shadowTypes, bSyncRotate, syncLightDirection)

private:
    static inline bool ms_bDirty = true;
};

}
