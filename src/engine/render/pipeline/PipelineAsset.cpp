#include "engine/render/pipeline/PipelineAsset.h"

namespace engine {

REGISTER(PipelineAsset)

}
