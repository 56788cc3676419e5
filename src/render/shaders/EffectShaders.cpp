// The shaders of effects: unlit, blended, and bent by the curved world. They need no texture.
#include "engine/render/Material.h"
#include "render/shaders/CurvedWorld.h"

namespace morvane {

// A _CurveFactor of 0 keeps the effect straight, as one that flies to the UI must be.
static std::function<void(ShaderVertex&)> BendEffect(const Material& material) {
    return [world = CurvedWorld(material), factor = material.Get<float>("_CurveFactor")](
               ShaderVertex& vertex) { vertex.position = Lerp(vertex.position, world.Bend(vertex.position), factor); };
}

static Color32 Thinned(Color color, float factor) {
    color.a *= Clamp01(factor);
    return color;
}

// Fades towards the edge: of a disc with _Round, else of a strip.
static PassFunctions SoftPass(const Material& material) {
    const float round = material.Get<int>("_Round") ? 1 : 0;
    return {.vertex = BendEffect(material), .pixel = [round](const RasterPixel& pixel) {
                const Vector2 fromMiddle{(pixel.uv.x * 2 - 1) * round, pixel.uv.y * 2 - 1};
                return Thinned(pixel.color, 1.5f * (1 - SquaredLength(fromMiddle)));
            }};
}

// A faint disc with a rim, which _Progress fills from the middle.
static PassFunctions WarningPass(const Material& material) {
    return {.vertex = BendEffect(material),
        .pixel = [progress = material.Get<float>("_Progress")](const RasterPixel& pixel) {
            constexpr float Rim = 0.94f, Filled = 0.65f, Empty = 0.2f;
            const float distance = Length(pixel.uv * 2.0f - Vector2{1, 1});
            if (distance > Rim) return Thinned(pixel.color, distance > 1 ? 0 : 1);
            return Thinned(pixel.color, distance < progress ? Filled : Empty);
        }};
}

static CodedShader softShader("Lumo/Effect/Lumo_Soft", [](Shader& shader) {
    shader.properties = {{"_Color", Color::White}, {"_MainTex", Ref<Texture>()}, {"_MainTex_ST", Vector4{1, 1, 0, 0}},
        {"_DstBlend", Shader::AddingBlend}, {"_Round", 1}, {"_CurveFactor", 1.0f}, {"_Fog", 1}};
    shader.passes = {SoftPass};
});

static CodedShader warningShader("Lumo/Effect/Lumo_Warning", [](Shader& shader) {
    shader.properties = {{"_Color", Color::Red}, {"_DstBlend", Shader::AlphaBlend}, {"_Progress", 0.0f},
        {"_CurveFactor", 1.0f}, {"_Fog", 1}};
    shader.passes = {WarningPass};
});

}
