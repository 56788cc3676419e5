#pragma once

#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

#include <span>

namespace engine {

// One step of drawing a picture. Matrices and values lie in the lists of its owner.
struct RenderCommand {
    enum Kind : uint8_t {
        BeginCamera,       // camera, clear, color; target: none is the screen; matrices: view and projection
        DrawMesh,          // mesh, material; matrices: where, one for each instance; values
        Blit,              // texture: what is copied to `target`, none is what the camera draws on; material
        SetGlobalTexture,  // property, texture
        SetViewProjection, // matrices: both
    };
    struct Part {
        uint32_t first = 0, count = 0;
    };

    explicit RenderCommand(Kind kind) : kind(kind) {}

    Kind kind;
    CameraClear clear = CameraClear::Nothing;
    Color color;
    int subMesh = 0, pass = -1; // -1: all passes of the shader
    ShaderId property;
    Ref<Camera> camera;
    Ref<Mesh> mesh;
    Ref<Material> material;
    Ref<Shader> shader; // of the material, at that time
    Ref<Texture> texture;
    Ref<RenderTexture> target;
    Part matrices, values;
};

// Commands to be run by a camera, once or again every frame. What is drawn how often and where is copied when it is
// recorded, the values of the materials when it is run.
//
//     CommandBuffer grass("grass");
//     grass.DrawMeshInstanced(blade, 0, material, 0, places);
//     theFrameLog.Execute(grass, camera);
class CommandBuffer {
public:
    static constexpr size_t MostInstances = 1023;

    std::string name;

    explicit CommandBuffer(std::string name = {}) : name(std::move(name)) {}

    void DrawMesh(Mesh& mesh, const Matrix4x4& place, Material& material, int subMesh = 0, int pass = -1,
        const PropertySet& block = {}) {
        DrawMeshInstanced(mesh, subMesh, material, pass, {&place, 1}, block);
    }
    void DrawMeshInstanced(Mesh& mesh, int subMesh, Material& material, int pass, std::span<const Matrix4x4> places,
        const PropertySet& block = {});
    // Without a material it is a plain copy, stretched to fit.
    void Blit(Texture& source, RenderTexture* target, Material* material = nullptr, int pass = -1);
    void SetGlobalTexture(ShaderId property, Texture* texture);
    void SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection);

    void Clear(); // keeps the memory
    bool IsEmpty() const { return commands.empty(); }

    const std::vector<RenderCommand>& Commands() const { return commands; }
    std::span<const Matrix4x4> MatricesOf(const RenderCommand& command) const {
        return {matrices.data() + command.matrices.first, command.matrices.count};
    }
    std::span<const PropertySet::Entry> ValuesOf(const RenderCommand& command) const {
        return {values.data() + command.values.first, command.values.count};
    }

protected:
    RenderCommand& Add(RenderCommand command, std::span<const Matrix4x4> itsMatrices = {});
    // More values for the last command; they take the place of those it has.
    void AddValues(std::span<const PropertySet::Entry> more);

    std::vector<RenderCommand> commands;
    std::vector<Matrix4x4> matrices;
    std::vector<PropertySet::Entry> values;
};

}
