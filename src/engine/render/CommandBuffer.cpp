/*
 * Records drawing steps for later execution. The commands share one array of matrices and one of
 * property values, and each holds index ranges into them, which stay valid when the arrays grow.
 * Add opens a command with an empty range of values, and AddValues can extend only the command
 * added last.
 */
#include "engine/render/CommandBuffer.h"

#include "engine/base/Pool.h"

#include <algorithm>

namespace engine {

void CommandBuffer::Clear() {
    commands.clear();
    matrices.clear();
    values.clear();
}

RenderCommand& CommandBuffer::Add(RenderCommand command, std::span<const Matrix4x4> itsMatrices) {
    // Both ranges must be taken before the insertion below, so that `first` is the index of the
    // first new matrix.
    command.matrices = {static_cast<uint32_t>(matrices.size()), static_cast<uint32_t>(itsMatrices.size())};
    command.values = {static_cast<uint32_t>(values.size()), 0};
    matrices.insert(matrices.end(), itsMatrices.begin(), itsMatrices.end());
    return commands.emplace_back(std::move(command));
}

void CommandBuffer::AddValues(std::span<const PropertySet::Entry> more) {
    RenderCommand::Part& part = commands.back().values;
    for (const PropertySet::Entry& entry : more) {
        // The last command's values reach to the end of the array, so this searches just its own.
        // Adding {A=2, B=3} to {A=1} leaves A=2, B=3 and a count of 2.
        auto same = std::find_if(
            values.begin() + part.first, values.end(), [&](const auto& held) { return held.id == entry.id; });
        if (same != values.end()) {
            same->value = entry.value;
        } else {
            values.push_back(entry);
            ++part.count;
        }
    }
}

void CommandBuffer::DrawMeshInstanced(Mesh& mesh, int subMesh, Material& material, int pass,
    std::span<const Matrix4x4> places, const PropertySet& block) {
    assert(places.size() <= MostInstances);

    RenderCommand command(RenderCommand::DrawMesh);
    command.subMesh = subMesh;
    command.pass = pass;
    command.mesh = &mesh;
    command.material = &material;

    Add(command, places);
    AddValues(block);
}

void CommandBuffer::DrawFullScreen(Material& material, const Matrix4x4& view, const Matrix4x4& projection, int pass) {
    // A view and projection stay set for the commands that follow, so the caller's pair has to be
    // recorded again after the draw.
    SetViewProjection({}, {});
    DrawMesh(Mesh::FullScreen(), {}, material, 0, pass);
    SetViewProjection(view, projection);
}

void CommandBuffer::Blit(Texture* source, RenderTexture* target, Material* material, int pass) {
    RenderCommand command(RenderCommand::Blit);
    command.pass = pass;
    command.texture = source;
    command.target = target;
    command.material = material;
    Add(command);
}

void CommandBuffer::SetGlobalTexture(ShaderId property, Texture* texture) {
    RenderCommand command(RenderCommand::SetGlobalTexture);
    command.property = property;
    command.texture = texture;
    Add(command);
}

void CommandBuffer::SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection) {
    const Matrix4x4 both[] = {view, projection};
    Add(RenderCommand(RenderCommand::SetViewProjection), both);
}

static Pool<CommandBuffer>& IdleCommandBuffers() {
    static auto& pool = *new Pool<CommandBuffer>;
    return pool;
}

PooledCommandBuffer::PooledCommandBuffer(std::string_view name) : buffer(IdleCommandBuffers().Take()) {
    buffer.name = name;
    // Commands of the previous borrower may still be in the buffer.
    buffer.Clear();
}

// The buffer goes to the next borrower, so no reference to it may be kept beyond the scope.
PooledCommandBuffer::~PooledCommandBuffer() { IdleCommandBuffers().Return(buffer); }

}
