// The override shaders of the features that draw figures once more. Both bend with the curved world.
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "render/shaders/CurvedWorld.h"

namespace morvane {

// Draws the mesh a little larger and a little further from the camera, so that only its rim shows.
static PassFunctions OutlinePass(const Material& material) {
    const Color color = material.Get<Color>("_OutlineColor");
    const float width = material.Get<float>("_OutlineWidth"), setBack = material.Get<float>("_OutlineSetBack");
    const Vector3 eye = Xyz(material.Get<Vector4>("_WorldSpaceCameraPos"));

    return {.vertex = [=, world = CurvedWorld(material)](ShaderVertex& vertex) {
        const Vector3 fromCenter = vertex.mesh.vertices[vertex.index] - vertex.mesh.bounds.center;
        auto outwards = [&](int axis, float side) {
            return Normalize(Xyz(vertex.toWorld.Column(axis))) * std::copysign(width, side);
        };

        const Vector3 grown = world.Bend(
            vertex.position + outwards(0, fromCenter.x) + outwards(1, fromCenter.y) + outwards(2, fromCenter.z));
        vertex.position = grown + Normalize(grown - eye) * setBack;
        vertex.color = color;
    }};
}

static CodedShader outlineShader("Lumo/Role/Lumo_Outline", [](Shader& shader) {
    shader.properties = {
        {"_OutlineColor", Color::Black}, {"_OutlineWidth", 0.02f}, {"_OutlineSetBack", 0.4f}, {"_Fog", 1}};
    shader.passes = {OutlinePass};
});

// Flattens the mesh onto the level plane at _GroundHeight, along the light. The shadow is opaque, because the parts of
// a figure overlap in it.
static PassFunctions PlaneShadowPass(const Material& material) {
    constexpr float Lift = 0.02f, FlattestLight = -0.2f;
    const Color color = material.Get<Color>("_ShadowColor");
    const float ground = material.Get<float>("_GroundHeight") + Lift;
    Vector3 light = Xyz(material.Get<Vector4>("_MainLightDirection"));
    light.y = std::min(light.y, FlattestLight);

    return {.vertex = [=, world = CurvedWorld(material)](ShaderVertex& vertex) {
        vertex.position = world.Bend(vertex.position + light * ((ground - vertex.position.y) / light.y));
        vertex.color = color;
    }};
}

static CodedShader planeShadowShader("Lumo/Role/Lumo_PlaneShadow", [](Shader& shader) {
    shader.properties = {{"_ShadowColor", Color{0.1f, 0.14f, 0.1f, 1}}, {"_GroundHeight", 0.0f}, {"_Fog", 1}};
    shader.passes = {PlaneShadowPass};
});

}
