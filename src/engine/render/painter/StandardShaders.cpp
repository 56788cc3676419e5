/*
 * Defines two built-in shaders by their default properties and hands them out through
 * Shader::Standard and Shader::Colored. The standard one also has a pass function, which
 * multiplies one directional light into the vertex colours.
 */
#include "engine/render/Material.h"

namespace engine {

// Half of the light reaches every side, so that a scene is readable without any lighting setup.
static PassFunctions SimpleLighting(const Material& material) {
    if (!material.Get<int>("_Lit")) return {};

    Vector3 direction = Xyz(material.Get<Vector4>("_MainLightDirection"));
    Color light = material.Get<Color>("_MainLightColor");
    // A zero direction counts as no light, so a white one shining downwards takes its place.
    if (direction == Vector3::Zero) {
        direction = {0.3f, -0.8f, 0.5f};
        light = Color::White;
    }

    return {.vertex = [=](ShaderVertex& vertex) {
        if (vertex.normal == Vector3::Zero) return;
        // With unit vectors, a surface facing the light gets 0.55 + 0.45 = 1, one side-on 0.55 and
        // one facing away 0.1. Alpha stays as it is.
        const float brightness = 0.55f - 0.45f * Dot(vertex.normal, direction);
        vertex.color = vertex.color * Color{light.r * brightness, light.g * brightness, light.b * brightness, 1};
    }};
}

static CodedShader standardShader("Standard", [](Shader& shader) {
    shader.properties = {{"_Color", Color::White}, {"_MainTex", Ref<Texture>()}, {"_MainTex_ST", Vector4{1, 1, 0, 0}},
        {"_Lit", 1}, {"_Fog", 1}};
    shader.passes = {SimpleLighting};
});

static CodedShader coloredShader("Hidden/Internal-Colored", [](Shader& shader) {
    shader.properties = {{"_Color", Color::White}, {"_SrcBlend", 5}, {"_DstBlend", 10}, {"_ZWrite", 0}, {"_Cull", 0}};
});

Shader& Shader::Standard() { return standardShader.Get(); }
Shader& Shader::Colored() { return coloredShader.Get(); }

}
