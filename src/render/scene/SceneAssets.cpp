/*
 * Registers the classes that the header derives from framework bases.
 */
#include "render/scene/SceneAssets.h"

namespace morvane {

REGISTER(ShadersTabs)
REGISTER(RootsHandler)
REGISTER(TransformRef)
REGISTER(InstancesLimit)
REGISTER(DummyInstanceAble)
REGISTER(GlobalSucceedData)
REGISTER(SkyBox)

}
