#include "core/Engine.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"

namespace morvane {

// Leaves out the pixels outside "_CustomClipRect": the minimum x and y, then the maximum x and y, in world space.
static PassFunctions CustomClipPass(const Material& material) {
    const auto clip = material.Get<Vector4>("_CustomClipRect");
    return {.pixel = [clip](const RasterPixel& pixel) {
        const bool isInside =
            pixel.world.x >= clip.x && pixel.world.y >= clip.y && pixel.world.x <= clip.z && pixel.world.y <= clip.w;
        return isInside ? pixel.color : Color32{0, 0, 0, 0};
    }};
}

static CodedShader customClipShader("UI/CustomClip", [](Shader& shader) { shader.passes = {CustomClipPass}; });

}
