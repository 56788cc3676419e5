#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"

namespace morvane {

struct GlobalDef {
    static constexpr const char* ms_backgroundLayerName = "BackLayer";
    static constexpr const char* ms_foregroundLayerName = "ForeLayer";
    static constexpr const char* ms_physicLayerName = "PhysicLayer";
    static constexpr const char* ms_effectLayerName = "EffectLayer";
    static constexpr const char* ms_uiLayerName = "UI";
    static constexpr const char* ms_ui3DLayerName = "UI_3D";
    static constexpr const char* ms_ui3DBgLayerName = "UIBG_3D";
    static constexpr const char* ms_ui3DBgAfterLayerName = "UIBGAfter_3D";

    static constexpr int INVALID_RODE = 255;
    static constexpr Vector3 CAMER_LOCK{-1000, 1000, 1000};
    static constexpr float POINGPONG_MAX_TIME = 1000000; // the length reported for a repeating curve
    static constexpr int AVATAR_SLOT_COUNT = 3;

    // The engine's indices of these layers, or -1 if a layer is not defined.
    static int ForeLayer();
    static int EffectLayer();
    static int BackLayer();
    static int PhysicLayer();
};

}
