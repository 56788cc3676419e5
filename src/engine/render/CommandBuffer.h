#pragma once

#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

#include <span>

namespace engine {

class PipelineAsset;
class VolumeProfile;

// One recorded drawing step. Its matrices and property values are stored in the CommandBuffer that owns it.
struct RenderCommand {
    // The comment on each kind lists the fields that it uses.
    enum Kind : uint8_t {
        BeginCamera,       // camera, clear, color, target (null for the screen), view and projection matrices
        DrawMesh,          // mesh, material, values, one world matrix per instance
        Blit,              // texture (the source), target, material; null stands for the camera's image
        SetGlobalTexture,  // property, texture
        SetViewProjection, // view and projection matrices
        BeginPass,         // property (the pass's name), number (its event); only in the frame log, like the next two
        DrawDepth,         // property (the depth texture's name), number (of renderers)
        DrawCanvas,        // canvas
    };
    struct Part {
        uint32_t first = 0, count = 0;
    };

    explicit RenderCommand(Kind kind) : kind(kind) {}

    Kind kind;
    CameraClear clear = CameraClear::Nothing;
    Color color;
    int subMesh = 0, pass = -1; // a pass of -1 draws all passes of the shader
    ShaderId property;
    Ref<Camera> camera;
    Ref<Mesh> mesh;
    Ref<Material> material;
    Ref<Shader> shader; // the material's shader when the command was executed
    Ref<Texture> texture;
    Ref<RenderTexture> target;
    Part matrices, values;

    // Set only in the frame log.
    int layer = 0;        // chooses the light
    uint32_t globals = 0; // the index of the global shader values that held at the time
    Part keywords;        // of the material
    int number = 0;
    Ref<Component> canvas;
    Ref<PipelineAsset> pipeline; // BeginCamera
    Ref<VolumeProfile> profile;  // BeginCamera, if it has post-processing
};

// A list of commands that a camera can execute any number of times. Matrices and property blocks are copied when a
// command is recorded; material values are read when it is executed.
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
    // Draws Mesh::FullScreen over the camera's whole image, then restores the camera's matrices.
    void DrawFullScreen(Material& material, const Matrix4x4& view, const Matrix4x4& projection, int pass = -1);
    // Copies `source` to `target`, stretched to fit, through the material if there is one. Null stands for the image
    // of the camera that executes the command.
    void Blit(Texture* source, RenderTexture* target, Material* material = nullptr, int pass = -1);
    void SetGlobalTexture(ShaderId property, Texture* texture);
    void SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection);

    void Clear(); // keeps the allocated memory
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
    // Adds property values to the last command, replacing those with the same id.
    void AddValues(std::span<const PropertySet::Entry> more);

    std::vector<RenderCommand> commands;
    std::vector<Matrix4x4> matrices;
    std::vector<PropertySet::Entry> values;
};

// Borrows an empty command buffer from a shared pool until the end of the scope.
class PooledCommandBuffer {
public:
    explicit PooledCommandBuffer(std::string_view name);
    ~PooledCommandBuffer();
    PooledCommandBuffer(const PooledCommandBuffer&) = delete;
    PooledCommandBuffer& operator=(const PooledCommandBuffer&) = delete;

    CommandBuffer& operator*() const { return buffer; }
    CommandBuffer* operator->() const { return &buffer; }

private:
    CommandBuffer& buffer;
};

}
