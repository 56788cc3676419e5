/*
 * Replays the recorded commands of a frame in order and draws them in software. Each BeginCamera
 * picks the image that the following commands draw into, and SetViewProjection can change the
 * matrices in between. For a mesh or a blit, TakeValues first rebuilds the scratch material from
 * the log; a mesh then gets its RasterState from StateOfMaterial and its corners from
 * BuildCorners, once per pass. The shader functions read the global theShaderGlobals, so Paint
 * sets the live ones aside and puts them back at the end.
 */
#include "engine/render/painter/FramePainter.h"

#include "engine/base/Assign.h"
#include "engine/scene/Destroy.h"
#include "engine/ui/core/Canvas.h"

#include <algorithm>
#include <utility>

namespace engine {

// Calls `visit` with the functions of each pass that the command draws.
template<class Visit> static void ForEachPass(const RenderCommand& command, const Material& material, Visit visit) {
    // A negative pass number draws every pass of the shader; a number past the last one draws
    // nothing.
    for (size_t pass = 0; pass < material.shader->passes.size(); ++pass)
        if (command.pass < 0 || pass == static_cast<size_t>(command.pass)) visit(material.PreparePass(pass));
}

// True if the reference was set, and its texture has been destroyed since.
template<class T> static bool HasEnded(const Ref<T>& texture) { return !texture && texture != Ref<T>(); }

void FramePainter::Paint(Image& screen) {
    material = &Material::Make("painter");
    sourceCopy = &RenderTexture::Make("painter", 0, 0);
    target = nullptr;
    // Must be null here: the next line empties theShaderGlobals, so a pointer left from an earlier
    // Paint could make TakeGlobals skip a copy that is needed.
    globals = nullptr;
    ShaderGlobals liveGlobals = std::move(theShaderGlobals);

    for (const RenderCommand& command : theFrameLog.Commands()) {
        // With no target, everything up to the next camera is skipped, so the functions below can
        // use `target` without a check.
        if (!target && command.kind != RenderCommand::BeginCamera) continue;

        const auto matrices = theFrameLog.MatricesOf(command);
        switch (command.kind) {
        // Falls through because a camera command carries its own view and projection matrices, in
        // the same order as SetViewProjection.
        case RenderCommand::BeginCamera: Begin(command, screen); [[fallthrough]];
        case RenderCommand::SetViewProjection:
            view = matrices[0];
            toClip = matrices[1] * view;
            break;
        case RenderCommand::DrawMesh: Draw(command); break;
        case RenderCommand::Blit: Blit(command); break;
        case RenderCommand::DrawCanvas: DrawCanvas(command); break;
        case RenderCommand::SetGlobalTexture: // part of the recorded globals
        case RenderCommand::BeginPass:
        case RenderCommand::DrawDepth: break;
        }
    }

    theShaderGlobals = std::move(liveGlobals);
    sourceCopy->image = {};
    DestroyNow(sourceCopy);
    DestroyNow(material);
}

void FramePainter::TakeGlobals(const RenderCommand& command) {
    const ShaderGlobals& recorded = theFrameLog.GlobalsOf(command);
    // Commands that share a recorded set have the same pointer, so the copy is made only when the
    // set changes.
    if (Assign(globals, &recorded)) theShaderGlobals = recorded;
}

// Restores what the command's shader would have read when the command was executed.
void FramePainter::TakeValues(const RenderCommand& command) {
    TakeGlobals(command);

    material->shader = command.shader ? command.shader.Get() : &Shader::Standard();
    material->keywords.Clear();
    for (ShaderId keyword : theFrameLog.KeywordsOf(command)) material->keywords.Enable(keyword);

    const FrameLog::MainLight& light = theFrameLog.MainLightOf(command.layer);
    material->properties.Clear();
    material->Set("_ScreenParams", Vector4{static_cast<float>(target->width), static_cast<float>(target->height)});
    material->Set("_WorldSpaceCameraPos", Xyz0(eye));
    material->Set("_MainLightDirection", Xyz0(light.direction));
    material->Set("_MainLightColor", light.color);
    // Comes last, so that a value recorded with the command replaces a built-in one of the same
    // name set above.
    for (const auto& [id, value] : theFrameLog.ValuesOf(command)) material->properties.Set(id, value);
}

void FramePainter::Begin(const RenderCommand& camera, Image& screen) {
    // Clears the target before the check, so that a camera whose texture is gone leaves it null
    // and its commands are skipped.
    Image* before = std::exchange(target, nullptr);
    if (HasEnded(camera.target)) return;

    target = camera.target ? &camera.target->image : &screen;
    // The inverse of the view matrix takes the camera's origin to the world, so its last column is
    // the camera's position.
    eye = Xyz(theFrameLog.MatricesOf(camera)[0].Inverse().Column(3));
    // A camera that draws into the same image as the one before keeps the depth so far, unless its
    // own clear mode resets it on the next line.
    if (target != before) rasterizer.Begin(*target);
    if (camera.clear != CameraClear::Nothing) rasterizer.ClearDepth();
    if (camera.clear == CameraClear::Color || camera.clear == CameraClear::Sky)
        std::ranges::fill(target->pixels, Color32(camera.color));
}

void FramePainter::DrawCanvas(const RenderCommand& command) {
    auto* canvas = As<Canvas>(command.canvas);
    if (!canvas || !canvas->SortsItself()) return;

    // Only the globals are needed, since the canvas painter is not given the scratch material.
    TakeGlobals(command);
    canvasPainter.PaintInScene(*canvas, *target, rasterizer);
}

RasterState FramePainter::StateOfMaterial() const {
    RasterState state;
    state.isBlended = material->IsTransparent();
    state.isAdded = material->Get<int>("_DstBlend") == Shader::AddingBlend;
    state.isDepthTested = material->Get<int>("_ZTest") != Shader::NoDepthTest;
    // Blended surfaces are tested against the depth but leave it alone, so that they don't hide
    // what is drawn behind them later.
    state.isDepthWritten = state.isDepthTested && !state.isBlended;
    state.alphaCutoff = material->Get<float>("_Cutoff");
    if (const Texture* texture = material->Get<Ref<Texture>>("_MainTex").Get()) state.texture = texture->GetSampler();

    // The view looks along -z. Added light fades to nothing instead of to the fog's colour.
    const Fog& fog = theFrameLog.GetFog();
    if (fog.isOn && fog.end > fog.start && material->Get<int>("_Fog")) {
        // Gives the fog amount as a dot product with the world position. With fog from 10 to 30, a
        // point 20 ahead has a view z of -20, so (-20 + 10) * (-1 / 20) = 0.5.
        state.fogPlane = (view.Row(2) + Vector4{0, 0, 0, fog.start}) * (-1 / (fog.end - fog.start));
        state.fogColor = state.isAdded ? Color::Black : fog.color;
    }
    return state;
}

static bool IsDrawable(const Mesh& mesh, const SubMesh& part) {
    // One incomplete triangle or one index past the vertices rejects the whole part, so the code
    // that follows can index without checks.
    if (part.topology == MeshTopology::Triangles && part.indices.size() % 3) return false;
    return std::ranges::all_of(part.indices, [&](uint32_t index) { return index < mesh.vertices.size(); });
}

void FramePainter::Draw(const RenderCommand& command) {
    const Mesh* mesh = command.mesh.Get();
    // The cast turns a negative number into a huge one, so this comparison rejects it too.
    if (!mesh || static_cast<size_t>(command.subMesh) >= mesh->subMeshes.size()) return;
    const SubMesh& part = mesh->subMeshes[static_cast<size_t>(command.subMesh)];
    if (!IsDrawable(*mesh, part)) return;

    TakeValues(command);
    RasterState state = StateOfMaterial();
    ForEachPass(command, *material, [&](const PassFunctions& pass) {
        // Built again for each pass, because the vertex function of a pass may move the corners.
        // For lines they come out in index order, which is how DrawLines pairs them.
        BuildCorners(command, part, pass);
        state.shade = pass.pixel;
        if (part.topology == MeshTopology::Lines) return rasterizer.DrawLines(corners, toClip, state);
        rasterizer.Draw(corners, order, toClip, state);
    });
}

// The object-space normal of the triangle at one entry of the index list.
static Vector3 FlatNormalAt(const Mesh& mesh, const SubMesh& part, size_t entry) {
    if (part.topology != MeshTopology::Triangles) return {};

    // Rounds down to the first entry of the triangle: entry 7 uses entries 6, 7 and 8. The result
    // is not normalized; TransformNormal does that.
    auto corner = [&](size_t i) { return mesh.vertices[part.indices[entry - entry % 3 + i]]; };
    return Cross(corner(1) - corner(0), corner(2) - corner(0));
}

// Normals turn with the cofactor matrix, which keeps them perpendicular under non-uniform scale.
static std::array<Vector3, 3> NormalAxesOf(const Matrix4x4& toWorld) {
    const Vector3 x = Xyz(toWorld.Column(0)), y = Xyz(toWorld.Column(1)), z = Xyz(toWorld.Column(2));
    // Mirroring flips the sign of the cross products, and `side` flips it back so that normals
    // still point outward. With a scale of (2, 1, 1) the axes are (1, 0, 0), (0, 2, 0) and (0, 0,
    // 2).
    const float side = Dot(Cross(x, y), z) < 0 ? -1 : 1; // mirrored or not
    return {Cross(y, z) * side, Cross(z, x) * side, Cross(x, y) * side};
}

static Vector3 TransformNormal(const std::array<Vector3, 3>& axes, const Vector3& normal) {
    const Vector3 turned = axes[0] * normal.x + axes[1] * normal.y + axes[2] * normal.z;
    const float length = Length(turned);
    // A triangle without area or a scale of zero gives a zero normal here instead of a division by
    // zero.
    return length > 0 ? turned / length : Vector3();
}

// Runs the vertex step for all instances. Triangles share their corners, unless the mesh has no normals and is shaded
// flat.
void FramePainter::BuildCorners(const RenderCommand& command, const SubMesh& part, const PassFunctions& pass) {
    const Mesh& mesh = *command.mesh;
    // An array counts only if it has one entry per vertex; otherwise the tint alone, or a zero
    // coordinate, stands in.
    const bool hasColors = mesh.colors.size() == mesh.vertices.size();
    const bool hasUVs = mesh.uvs[0].size() == mesh.vertices.size();
    const Color tint = material->Get<Color>("_Color");
    Vector4 tiling = material->Get<Vector4>("_MainTex_ST");
    // Tiling of all zeros is taken as not set, since it would shrink the texture to a single
    // point.
    if (tiling == Vector4()) tiling = {1, 1, 0, 0};

    const bool isSmooth = part.topology == MeshTopology::Triangles && mesh.normals.size() == mesh.vertices.size();
    // A mesh with 24 vertices and 36 indices gives 24 corners per instance when smooth and 36 when
    // flat, where each triangle needs corners with its own normal.
    const size_t count = isSmooth ? mesh.vertices.size() : part.indices.size();

    corners.clear();
    order.clear();
    const auto places = theFrameLog.MatricesOf(command);
    for (size_t instance = 0; instance < places.size(); ++instance) {
        const Matrix4x4& toWorld = places[instance];
        const auto normalAxes = NormalAxesOf(toWorld);
        // Shifts the indices past the corners of earlier instances: with 24 corners each, the
        // third instance starts at 48.
        const auto first = static_cast<uint32_t>(corners.size());
        for (uint32_t entry = 0; entry < part.indices.size(); ++entry)
            order.push_back(first + (isSmooth ? part.indices[entry] : entry));

        for (uint32_t entry = 0; entry < count; ++entry) {
            const uint32_t index = isSmooth ? entry : part.indices[entry];
            const Vector4 uv = hasUVs ? mesh.uvs[0][index] : Vector4();
            ShaderVertex vertex{toWorld.MultiplyPoint3x4(mesh.vertices[index]),
                TransformNormal(normalAxes, isSmooth ? mesh.normals[index] : FlatNormalAt(mesh, part, entry)),
                {uv.x * tiling.x + tiling.z, uv.y * tiling.y + tiling.w}, hasColors ? tint * mesh.colors[index] : tint,
                mesh, index, instance, toWorld};

            // Only the position, coordinates and colour go on to the rasterizer; the normal serves
            // the vertex function alone.
            if (pass.vertex) pass.vertex(vertex);
            corners.push_back({vertex.position, vertex.uv, vertex.color});
        }
    }
}

void FramePainter::Blit(const RenderCommand& command) {
    if (HasEnded(command.texture) || HasEnded(command.target)) return;

    Image& image = command.target ? command.target->image : *target;
    Texture* source = command.texture.Get();
    const Image& from = source ? source->GetImage() : *target;
    // Without a shader and with equal sizes, a plain copy gives the result with no need to
    // rasterize.
    if (!command.shader && from.width == image.width && from.height == image.height) {
        image = from;
        return;
    }
    // Drawing overwrites the target while the shader still reads the source, so the two must not
    // share pixels.
    if (!source || &from == &image) {
        sourceCopy->image = from;
        source = sourceCopy;
    }

    TakeValues(command);
    // Must follow TakeValues, which clears the properties.
    material->Set("_MainTex", Ref<Texture>(source));
    RasterState state;
    state.texture = source->GetSampler();
    state.isBlended = false;

    // Already in clip coordinates, from -1 to 1, so the two triangles cover the whole image.
    static const RasterVertex square[] = {
        {{-1, -1, 0}, {0, 0}}, {{1, -1, 0}, {1, 0}}, {{1, 1, 0}, {1, 1}}, {{-1, 1, 0}, {0, 1}}};
    static constexpr uint32_t Triangles[] = {0, 1, 2, 2, 3, 0};
    blitter.Begin(image);
    ForEachPass(command, *material, [&](const PassFunctions& pass) {
        state.shade = pass.pixel;
        blitter.Draw(square, Triangles, {}, state);
    });
}

}
