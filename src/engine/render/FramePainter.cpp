#include "engine/render/FramePainter.h"

#include "engine/scene/Destroy.h"

#include <algorithm>

namespace engine {

// Applies the material's texture scale and offset.
static Vector2 PlaceUV(const Vector4& uv, const Vector4& scaleAndOffset) {
    return {uv.x * scaleAndOffset.x + scaleAndOffset.z, uv.y * scaleAndOffset.y + scaleAndOffset.w};
}

void FramePainter::Paint(Image& screen) {
    material = &Material::Make("painter");
    target = nullptr;

    for (const RenderCommand& command : theFrameLog.Commands()) {
        const auto matrices = theFrameLog.MatricesOf(command);
        material->shader = command.shader ? command.shader.Get() : &Shader::Standard();
        material->keywords = command.material ? command.material->keywords : Keywords();
        material->properties.Clear();
        for (const auto& [id, value] : theFrameLog.ValuesOf(command)) material->properties.Set(id, value);

        switch (command.kind) {
        case RenderCommand::BeginCamera: Begin(command, screen); [[fallthrough]];
        case RenderCommand::SetViewProjection: toClip = matrices[1] * matrices[0]; break;
        case RenderCommand::DrawMesh: Draw(command); break;
        case RenderCommand::Blit: Blit(command); break;
        case RenderCommand::SetGlobalTexture: break; // already applied by FrameLog::Execute
        }
    }

    DestroyNow(material);
}

void FramePainter::Begin(const RenderCommand& camera, Image& screen) {
    Image* before = std::exchange(target, camera.target ? &camera.target->image : &screen);
    if (target != before) rasterizer.Begin(*target);
    if (camera.clear != CameraClear::Nothing) rasterizer.ClearDepth();
    if (camera.clear == CameraClear::Color) std::fill(target->pixels.begin(), target->pixels.end(), camera.color);
}

void FramePainter::Draw(const RenderCommand& command) {
    const Mesh* mesh = command.mesh.Get();
    if (!mesh || static_cast<size_t>(command.subMesh) >= mesh->subMeshes.size()) return;

    const SubMesh& part = mesh->subMeshes[static_cast<size_t>(command.subMesh)];
    corners.clear();
    for (const Matrix4x4& place : theFrameLog.MatricesOf(command)) Draw(*mesh, part, place);

    RasterState state;
    state.isBlended = material->IsTransparent();
    state.isDepthTested = true;
    state.isDepthWritten = !state.isBlended;
    if (const Texture* texture = material->Get<Ref<Texture>>("_MainTex").Get()) state.texture = texture->GetSampler();
    Show(command, part.topology, toClip, state);
}

// Appends the vertices of one instance, with per-vertex lighting.
void FramePainter::Draw(const Mesh& mesh, const SubMesh& part, const Matrix4x4& place) {
    const bool isLit = material->Get<int>("_Lit") && part.topology == MeshTopology::Triangles;
    const Vector4 light = material->Get<Vector4>("_MainLightDirection");
    const Color lightColor = material->Get<Color>("_MainLightColor"), tint = material->Get<Color>("_Color");
    Vector4 uvPlace = material->Get<Vector4>("_MainTex_ST");
    if (uvPlace == Vector4()) uvPlace = {1, 1, 0, 0};

    const size_t count = mesh.vertices.size();
    auto isMissing = [&](uint32_t index) { return index >= count; };
    if (part.indices.size() % 3 && part.topology == MeshTopology::Triangles) return;
    if (std::any_of(part.indices.begin(), part.indices.end(), isMissing)) return;

    auto position = [&](size_t i) { return place.MultiplyPoint3x4(mesh.vertices[part.indices[i]]); };
    for (size_t i = 0; i < part.indices.size(); ++i) {
        const uint32_t index = part.indices[i];
        Color color = tint;
        if (mesh.colors.size() == count) color = color * mesh.colors[index];
        if (isLit) {
            const size_t first = i - i % 3;
            const Vector3 normal = mesh.normals.size() == count
                ? place.MultiplyVector(mesh.normals[index])
                : Cross(position(first + 1) - position(first), position(first + 2) - position(first));
            const float facing = -Dot(Normalize(normal), Vector3{light.x, light.y, light.z});
            const float brightness = 0.55f + 0.45f * facing;
            color = color * Color{lightColor.r * brightness, lightColor.g * brightness, lightColor.b * brightness, 1};
        }

        const Vector2 uv = mesh.uvs[0].size() == count ? PlaceUV(mesh.uvs[0][index], uvPlace) : Vector2();
        corners.push_back({position(i), uv, color});
    }
}

void FramePainter::Blit(const RenderCommand& command) {
    const Texture* source = command.texture.Get();
    Image* image = command.target ? &command.target->image : target;
    if (!source || !image) return;

    corners = {{{-1, -1, 0}, {0, 0}}, {{1, -1, 0}, {1, 0}}, {{1, 1, 0}, {1, 1}}, {{1, 1, 0}, {1, 1}},
        {{-1, 1, 0}, {0, 1}}, {{-1, -1, 0}, {0, 0}}};
    RasterState state;
    state.texture = source->GetSampler();
    state.isBlended = false;
    material->Set("_MainTex", command.texture);

    if (image != target) rasterizer.Begin(*image);
    Show(command, MeshTopology::Triangles, {}, state);
    if (image != target) rasterizer.Begin(*target);
}

void FramePainter::Show(
    const RenderCommand& command, MeshTopology topology, const Matrix4x4& cornersToClip, RasterState& state) {
    while (order.size() < corners.size()) order.push_back(static_cast<uint32_t>(order.size()));
    for (size_t pass = 0; pass < material->shader->passes.size(); ++pass) {
        if (command.pass >= 0 && pass != static_cast<size_t>(command.pass)) continue;
        state.shade = material->PassFunction(pass);
        if (topology == MeshTopology::Lines) rasterizer.DrawLines(corners, cornersToClip, state);
        else rasterizer.Draw(corners, {order.data(), corners.size()}, cornersToClip, state);
    }
}

}
