/*
 * Registers the camera settings component, which its header defines in full.
 */
#include "engine/render/pipeline/PipelineCamera.h"

namespace engine {

REGISTER(PipelineCamera)

}
