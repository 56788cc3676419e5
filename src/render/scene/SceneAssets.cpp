#include "render/scene/SceneAssets.h"

namespace morvane {

REGISTER(ShadersTabs)
REGISTER(SkyBox)

}
