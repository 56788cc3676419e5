// A round, soft shadow on a quad, for TerrainFootShadows.
#include "engine/render/Material.h"
#include "render/shaders/CurvedWorld.h"

namespace morvane {

static PassFunctions FootShadowPass(const Material& material) {
    return {.vertex = [world = CurvedWorld(material)](
                          ShaderVertex& vertex) { vertex.position = world.Bend(vertex.position); },
        .pixel = [](const RasterPixel& pixel) -> Color32 {
            Color color = pixel.color;
            // The alpha is full up to about 0.35 from the middle, where 8 * 0.125 = 1, and reaches
            // zero at 0.5, the edge of the quad. The corners would go negative, so the clamp keeps
            // them invisible.
            color.a *= Clamp01(2 - 8 * SquaredLength(pixel.uv - Vector2{0.5f, 0.5f}));
            return color;
        }};
}

static CodedShader footShadowShader("Lumo/Role/Lumo_FootShadow", [](Shader& shader) {
    shader.properties = {{"_Color", Color{0, 0, 0, 0.55f}}, {"_DstBlend", Shader::AlphaBlend}, {"_Fog", 1}};
    shader.passes = {FootShadowPass};
});

}
