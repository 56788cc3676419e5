#include "core/Engine.h"
#include "engine/render/Shader.h"

namespace morvane {

// Replaces each colour by its luminance. The game's UIGrayMat uses it.
static PassFunctions GrayPass(const Material&) {
    return {.pixel = [](const RasterPixel& pixel) {
        const auto gray =
            static_cast<uint8_t>((299 * pixel.color.r + 587 * pixel.color.g + 114 * pixel.color.b) / 1000);
        return Color32{gray, gray, gray, pixel.color.a};
    }};
}

static CodedShader grayShader("UI/Gray", [](Shader& shader) { shader.passes = {GrayPass}; });

}
