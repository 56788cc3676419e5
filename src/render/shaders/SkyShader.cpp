// A sky that runs from _HorizonColor up to _SkyColor, and down to _GroundColor.
#include "core/Engine.h"
#include "engine/render/Material.h"

namespace morvane {

static PassFunctions SkyPass(const Material& material) {
    const Color sky = material.Get<Color>("_SkyColor"), horizon = material.Get<Color>("_HorizonColor"),
                ground = material.Get<Color>("_GroundColor");
    return {.pixel = [=](const RasterPixel& pixel) {
        // `rest` is 1 at the horizon and 0 straight up or down, and its cube keeps the horizon
        // colour low: at height 0.5 it weighs 0.125. At height 0 both halves give the pure horizon
        // colour, so no seam shows where sky and ground swap.
        const float height = Normalize(pixel.world).y, rest = 1 - std::abs(height);
        return Color32(Lerp(height > 0 ? sky : ground, horizon, rest * rest * rest));
    }};
}

static CodedShader skyShader("Lumo/Environment/Lumo_Sky", [](Shader& shader) {
    shader.properties = {{"_SkyColor", Color{0.25f, 0.5f, 0.9f, 1}}, {"_HorizonColor", Color{0.75f, 0.85f, 0.95f, 1}},
        {"_GroundColor", Color::Gray}, {"_ZTest", Shader::NoDepthTest}};
    shader.passes = {SkyPass};
});

}
