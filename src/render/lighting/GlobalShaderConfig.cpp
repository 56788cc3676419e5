/*
 * Prepares the environment lighting and publishes it when the asset is enabled.
 */
#include "render/lighting/GlobalShaderConfig.h"

namespace morvane {

REGISTER(GlobalShaderConfig)

void GlobalShaderConfig::OnEnable() {
    CurrentAsset::OnEnable();
    pbrConfig.Init();
    pbrConfig.Apply();
}

}
