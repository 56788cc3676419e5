#pragma once

#include "framework/data/CurrentAsset.h"
#include "render/lighting/PBRConfig.h"

namespace morvane {

// The asset that holds the environment lighting. It publishes it when loaded; a GlobalShaderController can do so again
// every frame. The lighting ends with the asset, and with the last enabled controller.
class GlobalShaderConfig : public CurrentAsset<GlobalShaderConfig> {
    TYPE(GlobalShaderConfig, DataAsset)
public:
    PBRConfig pbrConfig;
    bool IsApplyChangePerFrame = true;

    void OnEnable() override;
    void OnDestroy() override { pbrConfig.Withdraw(); }

    FIELDS(pbrConfig, IsApplyChangePerFrame)
};

}
