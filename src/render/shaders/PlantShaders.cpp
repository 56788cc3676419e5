// The shaders of foliage and grass. Plants are thin cards, so they take the light of the ground that they stand on.
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "render/shaders/LitSurface.h"

namespace morvane {

// The arrays have the colour and tile of each plant. Without them, it keeps the material's colour and its mesh's tile.
static PassFunctions FoliagePass(const Material& material, bool isLitAsGround) {
    return {.vertex = [isLitAsGround, lit = LitSurface(material),
                          externs = material.Get<std::vector<Vector4>>("_ExternFactor"),
                          tiles = material.Get<std::vector<Vector4>>("_ExternParam")](ShaderVertex& vertex) {
        if (const size_t i = vertex.instance; i < externs.size() && i < tiles.size()) {
            vertex.color = vertex.color * Color{externs[i].x, externs[i].y, externs[i].z, 1};
            vertex.uv += Vector2{tiles[i].x, tiles[i].y};
        }
        if (isLitAsGround) vertex.normal = Vector3::Up;
        lit(vertex);
    }};
}

static PropertySet PlantProperties() {
    PropertySet properties = LitSurface::Properties();
    properties.Set("_Cutoff", 0.5f);
    return properties;
}

static CodedShader foliageShader("Lumo/Environment/Lumo_Foliages", [](Shader& shader) {
    shader.properties = PlantProperties();
    shader.passes = {[](const Material& material) { return FoliagePass(material, true); }};
});

static CodedShader treeShader("Lumo/Environment/Lumo/Environment/Lumo_IslandTree", [](Shader& shader) {
    shader.properties = PlantProperties();
    shader.passes = {[](const Material& material) { return FoliagePass(material, false); }};
});

// Draws both batched and instanced grass. The texture has a column for each layer and a row for each variant; _Tiles
// holds their numbers. A blade's tip leans by _Lean for each unit of its height.
static PassFunctions GrassPass(const Material& material) {
    const Vector4 tiles = material.Get<Vector4>("_Tiles");
    const Vector2 tileSize{1 / std::max(tiles.x, 1.0f), 1 / std::max(tiles.y, 1.0f)};

    return {.vertex = [tileSize, lean = Xyz(material.Get<Vector4>("_Lean")), lit = LitSurface(material),
                          kinds = material.Get<std::vector<Vector4>>("Instance_Grass_UV"),
                          tenths = material.Get<std::vector<float>>("Instance_Grass_Height")](ShaderVertex& vertex) {
        const Mesh& mesh = vertex.mesh;
        if (vertex.index >= mesh.uvs[0].size() || vertex.index >= mesh.normals.size()) return;

        const Vector4& uv = mesh.uvs[0][vertex.index];
        const bool isInstanced = vertex.instance < kinds.size() && vertex.instance < tenths.size();
        const Vector4& kind = isInstanced ? kinds[vertex.instance] : uv;
        const float height = isInstanced ? tenths[vertex.instance] * 10 * uv.y : mesh.normals[vertex.index].x;

        vertex.position += lean * height;
        vertex.uv = Scale(vertex.uv + Vector2{kind.z, kind.w}, tileSize);
        vertex.normal = Vector3::Up;
        lit(vertex);
    }};
}

static CodedShader grassShader("Lumo/Environment/Lumo_Grass", [](Shader& shader) {
    shader.properties = PlantProperties();
    shader.properties.Set({{"_Tiles", Vector4{4, 4}}, {"_Lean", Vector4()}});
    shader.passes = {GrassPass};
});

}
