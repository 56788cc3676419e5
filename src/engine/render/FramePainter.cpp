/*
 * Replays the recorded frame in software, command by command. A camera command sets the target and
 * toClip, which the draws and blits after it rely on, so the order matters. Draw and Blit first
 * call TakeValues to set up the shared scratch material, then fill `corners` and have Rasterize
 * consume them for each pass. While this runs, theShaderGlobals holds recorded values; Paint puts
 * the live ones back at the end.
 */
#include "engine/render/FramePainter.h"

#include "engine/scene/Destroy.h"

#include <algorithm>
#include <utility>

namespace engine {

// Calls `visit` with the functions of each pass that the command draws.
template<class Visit> static void ForEachPass(const RenderCommand& command, const Material& material, Visit visit) {
    // A negative pass visits them all: with three passes, -1 visits 0, 1 and 2, while 1 visits
    // only the second. A number past the end visits none. The material must be set up before this,
    // because PreparePass reads it.
    for (size_t pass = 0; pass < material.shader->passes.size(); ++pass)
        if (command.pass < 0 || pass == static_cast<size_t>(command.pass)) visit(material.PreparePass(pass));
}

void FramePainter::Paint(Image& screen) {
    material = &Material::Make("painter");
    target = nullptr;
    // Forgets the pointer of an earlier Paint. Otherwise TakeValues could find the same address
    // again and skip the copy that the first command needs.
    globals = nullptr;
    // The live globals are set aside because TakeValues overwrites theShaderGlobals, where
    // material lookups find them.
    ShaderGlobals liveGlobals = std::move(theShaderGlobals);

    for (const RenderCommand& command : theFrameLog.Commands()) {
        const auto matrices = theFrameLog.MatricesOf(command);
        switch (command.kind) {
        // A camera carries the same two matrices as SetViewProjection, so it falls through. A
        // point goes through matrices[0] first and matrices[1] second.
        case RenderCommand::BeginCamera: Begin(command, screen); [[fallthrough]];
        case RenderCommand::SetViewProjection: toClip = matrices[1] * matrices[0]; break;
        case RenderCommand::DrawMesh: Draw(command); break;
        case RenderCommand::Blit: Blit(command); break;
        case RenderCommand::SetGlobalTexture: break; // part of the recorded globals
        }
    }

    theShaderGlobals = std::move(liveGlobals);
    DestroyNow(material);
}

// Restores what the command's shader would have read when the command was executed.
void FramePainter::TakeValues(const RenderCommand& command) {
    const ShaderGlobals& recorded = theFrameLog.GlobalsOf(command);
    // Commands that share one recorded set have the same address here, so the copy is made only
    // when the set changes.
    if (std::exchange(globals, &recorded) != &recorded) theShaderGlobals = recorded;

    material->shader = command.shader ? command.shader.Get() : &Shader::Standard();
    material->keywords.Clear();
    for (ShaderId keyword : theFrameLog.KeywordsOf(command)) material->keywords.Enable(keyword);

    const FrameLog::MainLight& light = theFrameLog.MainLightOf(command.layer);
    // The scratch material still holds the values of the previous command. The light is set before
    // the command's own values, so a recorded value with the same name wins.
    material->properties.Clear();
    material->Set("_MainLightDirection", Xyz0(light.direction));
    material->Set("_MainLightColor", light.color);
    for (const auto& [id, value] : theFrameLog.ValuesOf(command)) material->properties.Set(id, value);
}

void FramePainter::Begin(const RenderCommand& camera, Image& screen) {
    Image* before = std::exchange(target, camera.target ? &camera.target->image : &screen);
    // A camera that continues on the same image does not restart the rasterizer. Depth is cleared
    // in every mode but Nothing, the pixels only for Color, so a later camera can draw over the
    // picture of an earlier one.
    if (target != before) rasterizer.Begin(*target);
    if (camera.clear != CameraClear::Nothing) rasterizer.ClearDepth();
    if (camera.clear == CameraClear::Color) std::fill(target->pixels.begin(), target->pixels.end(), camera.color);
}

static bool IsDrawable(const Mesh& mesh, const SubMesh& part) {
    // Later steps index the vertices unchecked and read triangles in threes, so a list of 7
    // indices or one that points past the vertices is refused here.
    if (part.topology == MeshTopology::Triangles && part.indices.size() % 3) return false;
    return std::ranges::all_of(part.indices, [&](uint32_t index) { return index < mesh.vertices.size(); });
}

void FramePainter::Draw(const RenderCommand& command) {
    const Mesh* mesh = command.mesh.Get();
    // The cast turns a negative submesh into a huge number, so this one comparison refuses it too.
    if (!mesh || static_cast<size_t>(command.subMesh) >= mesh->subMeshes.size()) return;
    const SubMesh& part = mesh->subMeshes[static_cast<size_t>(command.subMesh)];
    if (!IsDrawable(*mesh, part)) return;

    TakeValues(command);
    RasterState state;
    state.isBlended = material->IsTransparent();
    state.isDepthTested = true;
    // Blended surfaces are tested against depth but leave no depth of their own, so that they do
    // not hide what is drawn behind them later.
    state.isDepthWritten = !state.isBlended;
    if (const Texture* texture = material->Get<Ref<Texture>>("_MainTex").Get()) state.texture = texture->GetSampler();

    ForEachPass(command, *material, [&](const PassFunctions& pass) {
        // Rebuilt for each pass, because each may have its own vertex function.
        BuildCorners(command, part, pass);
        state.shade = pass.pixel;
        Rasterize(part.topology, toClip, state);
    });
}

// The object-space normal at one entry of the index list. A mesh without normals is shaded flat.
static Vector3 NormalAt(const Mesh& mesh, const SubMesh& part, size_t entry) {
    if (part.topology != MeshTopology::Triangles) return {};
    if (mesh.normals.size() == mesh.vertices.size()) return mesh.normals[part.indices[entry]];

    // Rounds down to the triangle's first entry: entry 7 gives 6, so the corners are 6, 7 and 8.
    // All three entries get the same normal, whose length TransformNormal evens out.
    auto corner = [&](size_t i) { return mesh.vertices[part.indices[entry - entry % 3 + i]]; };
    return Cross(corner(1) - corner(0), corner(2) - corner(0));
}

// Normals turn with the cofactor matrix, which keeps them perpendicular under non-uniform scale.
static Vector3 TransformNormal(const Matrix4x4& toWorld, const Vector3& normal) {
    const Vector3 x = Xyz(toWorld.Column(0)), y = Xyz(toWorld.Column(1)), z = Xyz(toWorld.Column(2));
    // The cross products are the columns of the cofactor matrix. With scale (2, 1, 1) the normal
    // (1, 1, 0) becomes (1, 2, 0), still perpendicular to the edge (1, -1, 0), which becomes (2,
    // -1, 0).
    const Vector3 turned = Cross(y, z) * normal.x + Cross(z, x) * normal.y + Cross(x, y) * normal.z;
    const float length = Length(turned);
    // Mirroring makes the determinant negative and flips the cofactor result, so dividing by the
    // negative length turns it back. A zero result, as for lines, stays zero instead of being
    // divided.
    const bool isMirrored = Dot(Cross(x, y), z) < 0;
    return length > 0 ? turned / (isMirrored ? -length : length) : Vector3();
}

// Runs the vertex step for all instances.
void FramePainter::BuildCorners(const RenderCommand& command, const SubMesh& part, const PassFunctions& pass) {
    const Mesh& mesh = *command.mesh;
    const bool hasColors = mesh.colors.size() == mesh.vertices.size();
    const bool hasUVs = mesh.uvs[0].size() == mesh.vertices.size();
    const Color tint = material->Get<Color>("_Color");
    Vector4 tiling = material->Get<Vector4>("_MainTex_ST");
    // All zeros would put every corner at the same texture coordinate, so they count as no tiling:
    // scale 1, offset 0.
    if (tiling == Vector4()) tiling = {1, 1, 0, 0};

    corners.clear();
    const auto places = theFrameLog.MatricesOf(command);
    for (size_t instance = 0; instance < places.size(); ++instance) {
        const Matrix4x4& toWorld = places[instance];
        for (size_t entry = 0; entry < part.indices.size(); ++entry) {
            const uint32_t index = part.indices[entry];
            const Vector4 uv = hasUVs ? mesh.uvs[0][index] : Vector4();
            ShaderVertex vertex{toWorld.MultiplyPoint3x4(mesh.vertices[index]),
                TransformNormal(toWorld, NormalAt(mesh, part, entry)),
                {uv.x * tiling.x + tiling.z, uv.y * tiling.y + tiling.w}, hasColors ? tint * mesh.colors[index] : tint,
                mesh, index, instance, toWorld};

            // The vertex function may change the position, UV and color, so the corner is stored
            // after it has run.
            if (pass.vertex) pass.vertex(vertex);
            corners.push_back({vertex.position, vertex.uv, vertex.color});
        }
    }
}

void FramePainter::Blit(const RenderCommand& command) {
    const Texture* source = command.texture.Get();
    Image* image = command.target ? &command.target->image : target;
    if (!source || !image) return;

    TakeValues(command);
    // Must follow TakeValues, which clears the properties, and replaces any recorded _MainTex.
    material->Set("_MainTex", command.texture);
    // Two triangles span the target from -1 to 1, with the lower left corner reading UV (0, 0).
    corners = {{{-1, -1, 0}, {0, 0}}, {{1, -1, 0}, {1, 0}}, {{1, 1, 0}, {1, 1}}, {{1, 1, 0}, {1, 1}},
        {{-1, 1, 0}, {0, 1}}, {{-1, -1, 0}, {0, 0}}};
    RasterState state;
    state.texture = source->GetSampler();
    state.isBlended = false;

    if (image != target) rasterizer.Begin(*image);
    ForEachPass(command, *material, [&](const PassFunctions& pass) {
        state.shade = pass.pixel;
        Rasterize(MeshTopology::Triangles, {}, state);
    });
    // Later draws do not bind an image themselves, so the rasterizer has to return to the camera's
    // target.
    if (image != target) rasterizer.Begin(*target);
}

void FramePainter::Rasterize(MeshTopology topology, const Matrix4x4& cornersToClip, const RasterState& state) {
    if (topology == MeshTopology::Lines) return rasterizer.DrawLines(corners, cornersToClip, state);

    while (order.size() < corners.size()) order.push_back(static_cast<uint32_t>(order.size()));
    // The list never shrinks, so only its first part is passed: 6 corners after a draw of 300 use
    // the first 6 entries.
    rasterizer.Draw(corners, {order.data(), corners.size()}, cornersToClip, state);
}

}
