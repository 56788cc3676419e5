/*
 * Records what the cameras draw during a frame, with copies of the matrices, material values and
 * global shader values in force at each command. BeginFrame empties the log and picks the lights;
 * BeginCamera opens a camera, then collects and sorts its visible parts; DrawRenderers and
 * DrawDepth work from that sorted list until the next camera replaces it. Execute appends the
 * commands of a separate buffer. While the log is off nothing is recorded, but Execute still sets
 * global textures.
 */
#include "engine/render/FrameLog.h"

#include "engine/effects/EffectRenderer.h"
#include "engine/render/Light.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/pipeline/PipelineCamera.h"
#include "engine/render/pipeline/Volume.h"
#include "engine/render/TemporaryTextures.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/Canvas.h"

#include <algorithm>
#include <tuple>

namespace engine {

REGISTER(Light)

FrameLog theFrameLog;
FrameDraws theFrameDraws;

void FrameDraws::Draw(Mesh& mesh, int subMesh, Material& material, std::span<const Matrix4x4> places, int layer,
    const PropertySet& block) {
    // The layer is later used to shift a 32-bit mask, and CollectFrameDraws reads the first matrix
    // of each draw, so neither a layer outside 0 to 31 nor an empty list may get in.
    if (!theFrameLog.isOn || places.empty() || layer < 0 || layer >= 32) return;

    DrawMeshInstanced(mesh, subMesh, material, -1, places, block);
    commands.back().layer = layer;
}

// ---- Recording

void FrameLog::Clear() {
    CommandBuffer::Clear();
    keywords.clear();
    visible.clear();
    // Only the count is reset; the old entries stay allocated and RecordGlobals overwrites them.
    globalsCount = 0;
}

void FrameLog::BeginFrame() {
    if (!isOn) return;

    Clear();
    FindMainLights();
    fog = theFog;
}

// Keeps a copy of the global shader values if they changed since the last one.
void FrameLog::RecordGlobals() {
    // Compares with the latest copy only, so values that go from A to B and back to A take three
    // entries.
    if (globalsCount > 0 && globals[globalsCount - 1] == theShaderGlobals) return;

    if (globalsCount == globals.size()) globals.emplace_back();
    globals[globalsCount++] = theShaderGlobals;
}

// Copies the material's current state too, because it may be drawn with another one later in the frame.
void FrameLog::Record(const RenderCommand& command, std::span<const Matrix4x4> itsMatrices) {
    RenderCommand& recorded = Add(command, itsMatrices);
    // Refers to the latest copy, so RecordGlobals must have run since Clear; with a count of 0 the
    // index would wrap around.
    recorded.globals = globalsCount - 1;
    const Material* material = command.material.Get();
    if (!material) return;

    recorded.shader = material->shader;
    recorded.keywords.first = static_cast<uint32_t>(keywords.size());
    keywords.insert(keywords.end(), material->keywords.begin(), material->keywords.end());
    recorded.keywords.count = static_cast<uint32_t>(keywords.size()) - recorded.keywords.first;
    // The material's values go in first, so that callers can replace them with a further AddValues
    // for the same command.
    AddValues(material->properties);
}

void FrameLog::Begin(Camera& camera, const Camera& base, CameraClear clear) {
    RenderCommand command(RenderCommand::BeginCamera);
    command.clear = clear;
    command.color = camera.backgroundColor;
    command.camera = &camera;
    // The target, like the aspect below, comes from `base`, so a camera stacked on another draws
    // into that one's image with matching proportions.
    command.target = base.targetTexture.Get();
    command.pipeline = PipelineAsset::Current();
    const auto* settings = camera.Owner().Get<PipelineCamera>();
    if (settings && settings->renderPostProcessing) command.profile = Volume::ActiveProfile();

    const Matrix4x4 both[] = {camera.WorldToCamera(), camera.Projection(base.Aspect())};
    RecordGlobals();
    Record(command, both);
}

void FrameLog::Execute(const CommandBuffer& buffer, Camera& camera) {
    if (isOn) {
        // If the latest camera in the log is a different one, or there is none, this camera is
        // opened without clearing, which keeps what is already drawn. Begin leaves `visible` as it
        // is.
        auto last = std::find_if(commands.rbegin(), commands.rend(),
            [](const RenderCommand& command) { return command.kind == RenderCommand::BeginCamera; });
        if (last == commands.rend() || last->camera != &camera) Begin(camera, camera, CameraClear::Nothing);
    }

    for (const RenderCommand& command : buffer.Commands()) {
        // Done even when the log is off, because the globals are live state. It comes before
        // RecordGlobals, so that the copy for this command includes the new texture.
        if (command.kind == RenderCommand::SetGlobalTexture)
            theShaderGlobals.properties.Set(command.property, command.texture);
        if (!isOn) continue;

        RecordGlobals();
        Record(command, buffer.MatricesOf(command));
        // Values recorded with the draw replace those of the material, which Record has just
        // added.
        AddValues(buffer.ValuesOf(command));
    }
}

void FrameLog::BeginPass(std::string_view passName, int event) {
    if (!isOn) return;

    RenderCommand command(RenderCommand::BeginPass);
    command.property = passName;
    command.number = event;
    Record(command);
}

void FrameLog::DrawRenderers(const DrawFilter& filter) {
    if (!isOn) return;

    RecordGlobals();
    // Keeps the order set by BeginCamera. With a mask of 5, layers 0 and 2 pass: 5 >> 2 & 1 is 1.
    for (const Visible& part : visible)
        if (part.isTransparent == filter.isTransparent && (filter.layerMask >> part.layer & 1)) Draw(part, filter);
}

void FrameLog::DrawDepth(ShaderId texture, uint32_t layerMask) {
    if (!isOn) return;

    RenderCommand command(RenderCommand::DrawDepth);
    command.property = texture;
    for (const Visible& part : visible) command.number += !part.isTransparent && (layerMask >> part.layer & 1);
    Record(command);
}

void FrameLog::Draw(const Visible& part, const DrawFilter& filter) {
    if (As<Canvas>(part.component)) {
        RenderCommand command(RenderCommand::DrawCanvas);
        command.canvas = part.component;
        // A canvas is left out of passes that override the material.
        if (!filter.overrideMaterial) Record(command);
        return;
    }
    if (!part.mesh || !part.material) return; // a pass has destroyed them

    RenderCommand command(RenderCommand::DrawMesh);
    command.mesh = part.mesh;
    command.material = filter.overrideMaterial ? filter.overrideMaterial : part.material.Get();
    command.pass = filter.overrideMaterial ? filter.overridePass : -1;
    command.layer = part.layer;

    // An id of 0 marks a part from theFrameDraws, with `slot` as the index of its command. Those
    // draws must therefore stay unchanged between BeginCamera and this call.
    if (part.id == 0) {
        const RenderCommand& draw = theFrameDraws.Commands()[static_cast<size_t>(part.slot)];
        command.subMesh = draw.subMesh;
        Record(command, theFrameDraws.MatricesOf(draw));
        AddValues(theFrameDraws.ValuesOf(draw));
    } else if (const auto* renderer = As<Renderer>(part.component)) {
        command.subMesh = part.slot;
        const Matrix4x4 place = renderer->Is<EffectRenderer>() ? Matrix4x4() : renderer->GetTransform().LocalToWorld();
        Record(command, {&place, 1});
        // An override material takes from the renderer's own material what its shader declares and it does not set.
        if (const Material* other = filter.overrideMaterial)
            for (const PropertySet::Entry& own : part.material->properties)
                if (other->HasProperty(own.id) && !other->properties.Find(own.id)) AddValues({&own, 1});
        // The later call wins: values for one slot replace those for the whole renderer, which
        // replace the material's.
        AddValues(renderer->PropertyBlock());
        AddValues(renderer->PropertyBlock(part.slot));
    }
}

bool FrameLog::FillsLastingTexture() const {
    return std::ranges::any_of(commands, [](const RenderCommand& command) {
        // A null target stands for the camera's image and does not count.
        return command.kind == RenderCommand::Blit && command.target && !TemporaryTextures::IsIdle(*command.target);
    });
}

// ---- Culling and sorting

// Returns true if the box lies entirely behind one of the six frustum planes.
static bool IsOutside(const Bounds& box, const Matrix4x4& toClip) {
    for (int i = 0; i < 6; ++i) {
        // Row 3 plus or minus row 0, 1 or 2 gives the planes in pairs. The normal is not of unit
        // length, but both sides of the test scale with it.
        const Vector4 plane = toClip.Row(3) + toClip.Row(i / 2) * (i % 2 ? -1.0f : 1.0f);
        const Vector3 normal{plane.x, plane.y, plane.z};
        // The box's half size along the normal. For a normal of (1, 0, 0) and extents of (2, 1, 1)
        // it is 2: a centre 3 behind the plane is outside, one 1 behind still reaches across.
        const float reach = Dot(Vector3{std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)}, box.extents);
        if (Dot(normal, box.center) + plane.w < -reach) return true;
    }
    return false;
}

void FrameLog::CollectRenderers(const Camera& camera, float aspect) {
    const Matrix4x4 toClip = camera.Projection(aspect) * camera.WorldToCamera();
    const Vector3 eye = camera.GetTransform().Position(), forward = camera.GetTransform().Forward();
    Scenes::Each<Renderer>([&](Renderer& renderer) {
        const int layer = renderer.Owner().layer;
        if (!renderer.IsShown() || !(camera.cullingMask >> layer & 1)) return;

        auto* effect = As<EffectRenderer>(&renderer);
        Mesh* mesh = effect ? effect->MeshFor(camera) : renderer.GetMesh();
        if (!mesh) return;

        const Bounds box = effect ? mesh->bounds : renderer.GetBounds();
        // With `moveBox` set, a renderer is dropped only if both its own box and the moved one are
        // out of view.
        if (IsOutside(box, toClip) && (!moveBox || IsOutside(moveBox(box), toClip))) return;

        const auto& materials = renderer.SharedMaterials();
        // Material i draws submesh i, and whatever has no partner is skipped: three materials on
        // two submeshes give at most two parts.
        for (size_t i = 0; i < std::min(materials.size(), mesh->subMeshes.size()); ++i)
            if (Material* material = materials[i].Get())
                visible.push_back({material->IsTransparent(), renderer.SortingOrder(), Dot(box.center - eye, forward),
                    renderer.InstanceId(), static_cast<int>(i), layer, &renderer, mesh, material});
    });
}

void FrameLog::CollectFrameDraws(const Camera& camera) {
    const Vector3 eye = camera.GetTransform().Position(), forward = camera.GetTransform().Forward();
    const auto& draws = theFrameDraws.Commands();
    for (size_t i = 0; i < draws.size(); ++i) {
        const RenderCommand& draw = draws[i];
        if (!draw.material || !(camera.cullingMask >> draw.layer & 1)) continue;

        // The whole batch is sorted by the position of its first instance, and it is not tested
        // against the frustum.
        const Vector3 position = Xyz(theFrameDraws.MatricesOf(draw).front().Column(3));
        visible.push_back({draw.material->IsTransparent(), 0, Dot(position - eye, forward), 0, static_cast<int>(i),
            draw.layer, nullptr, draw.mesh, draw.material});
    }
}

void FrameLog::CollectCanvases(const Camera& camera) {
    int place = 0;
    for (Canvas* canvas : Canvas::Sorted()) {
        const Canvas& root = canvas->GetRootCanvas();
        const int layer = root.Owner().layer;
        // Canvases count as transparent. Their rising `place` keeps the order of Canvas::Sorted
        // where sorting order and distance are equal.
        if (canvas->EventCamera() == &camera && (camera.cullingMask >> layer & 1))
            visible.push_back({true, canvas->sortingOrder, root.planeDistance, -1, place++, layer, canvas});
    }
}

void FrameLog::BeginCamera(Camera& camera, const Camera& base, CameraClear clear) {
    if (!isOn) return;

    // The camera's command has to precede its draws, since Execute looks back for it to tell whose
    // commands follow.
    Begin(camera, base, clear);
    visible.clear();
    CollectRenderers(camera, base.Aspect());
    CollectFrameDraws(camera);
    CollectCanvases(camera);

    // Opaque parts come first. Within a sorting order they run from near to far, transparent ones
    // from far to near: distances 5 and 9 become -5 and -9, so 9 is drawn first. The id and slot
    // settle ties, as this sort is not stable.
    std::ranges::sort(visible, {}, [](const Visible& part) {
        return std::tuple(part.isTransparent, part.sortingOrder, part.isTransparent ? -part.distance : part.distance,
            part.id, part.slot);
    });
}

// ---- Lights

void FrameLog::FindMainLights() {
    // One candidate for each layer, since a light's mask may cover only some of them. Of equally
    // bright lights the first one found stays.
    std::array<const Light*, 32> brightest{};
    Scenes::Each<Light>([&](const Light& light) {
        if (!light.IsEnabled() || light.kind != LightType::Directional) return;
        for (size_t layer = 0; layer < brightest.size(); ++layer) {
            const bool isBrighter = !brightest[layer] || light.intensity > brightest[layer]->intensity;
            if ((light.cullingMask >> layer & 1) && isBrighter) brightest[layer] = &light;
        }
    });

    // Resets the layers that no light reaches, which would otherwise keep the last frame's light.
    mainLights = {};
    for (size_t layer = 0; layer < brightest.size(); ++layer)
        if (const Light* light = brightest[layer])
            mainLights[layer] = {light->GetTransform().Forward(), light->color * light->intensity};
}

}
