// The shader of the game's scenery and figures: lit by SceneLighting, and bent by the curved world.
#include "engine/render/Material.h"
#include "render/shaders/CurvedWorld.h"
#include "render/shaders/SceneLighting.h"

namespace morvane {

// Lights stand in the straight world, so a vertex is lit before it is bent.
static PassFunctions LitPass(const Material& material) {
    const Color emission = material.Get<Color>("_EmissionColor") * Color{1, 1, 1, 0};
    return {
        .vertex = [lighting = SceneLighting(material), world = CurvedWorld(material), emission](ShaderVertex& vertex) {
            vertex.color = vertex.color * lighting.At(vertex.position, vertex.normal) + emission;
            vertex.position = world.Bend(vertex.position);
        }};
}

static CodedShader litShader("Lumo/Environment/Lumo_Lit", [](Shader& shader) {
    shader.properties = {{"_Color", Color::White}, {"_MainTex", Ref<Texture>()}, {"_MainTex_ST", Vector4{1, 1, 0, 0}},
        {"_EmissionColor", Color::Black}, {"_ProjectorColor", Color::White}, {"_AmbientColor", Color::Gray},
        {"environment_exposure", 1.0f}, {"_Fog", 1}};
    shader.passes = {LitPass};
});

}
