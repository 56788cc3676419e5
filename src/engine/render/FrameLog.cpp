#include "engine/render/FrameLog.h"

#include "engine/render/Light.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/pipeline/PipelineCamera.h"
#include "engine/render/pipeline/Volume.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <tuple>

namespace engine {

REGISTER(Light)

FrameLog theFrameLog;

// ---- Recording

void FrameLog::Clear() {
    CommandBuffer::Clear();
    keywords.clear();
    globalsCount = 0;
}

// Keeps a copy of the global shader values if they changed since the last one.
void FrameLog::RecordGlobals() {
    if (globalsCount > 0 && globals[globalsCount - 1] == theShaderGlobals) return;

    if (globalsCount == globals.size()) globals.emplace_back();
    globals[globalsCount++] = theShaderGlobals;
}

// Copies the material's current state too, because it may be drawn with another one later in the frame.
void FrameLog::Record(const RenderCommand& command, std::span<const Matrix4x4> itsMatrices) {
    RenderCommand& recorded = Add(command, itsMatrices);
    recorded.globals = globalsCount - 1;
    const Material* material = command.material.Get();
    if (!material) return;

    recorded.shader = material->shader;
    recorded.keywords.first = static_cast<uint32_t>(keywords.size());
    keywords.insert(keywords.end(), material->keywords.begin(), material->keywords.end());
    recorded.keywords.count = static_cast<uint32_t>(keywords.size()) - recorded.keywords.first;
    AddValues(material->properties);
}

void FrameLog::Begin(Camera& camera, const Camera& base, CameraClear clear) {
    RenderCommand command(RenderCommand::BeginCamera);
    command.clear = clear;
    command.color = camera.backgroundColor;
    command.camera = &camera;
    command.target = base.targetTexture;
    command.pipeline = PipelineAsset::Current();
    const auto* settings = camera.Owner().Get<PipelineCamera>();
    if (settings && settings->renderPostProcessing) command.profile = Volume::ActiveProfile();

    const Matrix4x4 both[] = {camera.WorldToCamera(), camera.Projection(base.Aspect())};
    RecordGlobals();
    Record(command, both);
}

void FrameLog::Execute(const CommandBuffer& buffer, Camera& camera) {
    if (isOn) {
        auto last = std::find_if(commands.rbegin(), commands.rend(),
            [](const RenderCommand& command) { return command.kind == RenderCommand::BeginCamera; });
        if (last == commands.rend() || last->camera != &camera) Begin(camera, camera, CameraClear::Nothing);
    }

    for (const RenderCommand& command : buffer.Commands()) {
        if (command.kind == RenderCommand::SetGlobalTexture)
            theShaderGlobals.properties.Set(command.property, command.texture);
        if (!isOn) continue;

        RecordGlobals();
        Record(command, buffer.MatricesOf(command));
        AddValues(buffer.ValuesOf(command));
    }
}

void FrameLog::Draw(const Visible& part) {
    RenderCommand command(RenderCommand::DrawMesh);
    command.subMesh = part.slot;
    command.mesh = part.mesh;
    command.material = part.material;
    command.layer = part.renderer->Owner().layer;

    Record(command, {&part.renderer->GetTransform().LocalToWorld(), 1});
    AddValues(part.renderer->PropertyBlock());
    AddValues(part.renderer->PropertyBlock(part.slot));
}

// ---- Culling and sorting

// Returns true if the box lies entirely behind one of the six frustum planes.
static bool IsOutside(const Bounds& box, const Matrix4x4& toClip) {
    for (int i = 0; i < 6; ++i) {
        const Vector4 plane = toClip.Row(3) + toClip.Row(i / 2) * (i % 2 ? -1.0f : 1.0f);
        const Vector3 normal{plane.x, plane.y, plane.z};
        const float reach = Dot(Vector3{std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)}, box.extents);
        if (Dot(normal, box.center) + plane.w < -reach) return true;
    }
    return false;
}

void FrameLog::Collect(const Camera& camera, float aspect) {
    visible.clear();
    const Matrix4x4 toClip = camera.Projection(aspect) * camera.WorldToCamera();
    const Vector3 eye = camera.GetTransform().Position(), forward = camera.GetTransform().Forward();
    Scenes::Each<Renderer>([&](Renderer& renderer) {
        Mesh* mesh = renderer.GetMesh();
        if (!mesh || !renderer.IsShown() || !(camera.cullingMask >> renderer.Owner().layer & 1)) return;

        const Bounds box = renderer.GetBounds();
        if (IsOutside(box, toClip)) return;

        const auto& materials = renderer.SharedMaterials();
        for (size_t i = 0; i < std::min(materials.size(), mesh->subMeshes.size()); ++i)
            if (Material* material = materials[i].Get())
                visible.push_back({&renderer, mesh, material, static_cast<int>(i), material->IsTransparent(),
                    Dot(box.center - eye, forward)});
    });

    std::sort(visible.begin(), visible.end(), [](const Visible& a, const Visible& b) {
        auto key = [](const Visible& part) {
            return std::tuple(part.isTransparent, part.renderer->SortingOrder(),
                part.isTransparent ? -part.distance : part.distance, part.renderer->InstanceId(), part.slot);
        };
        return key(a) < key(b);
    });
}

// ---- Lights and cameras

void FrameLog::FindMainLights() {
    std::array<const Light*, 32> brightest{};
    Scenes::Each<Light>([&](const Light& light) {
        if (!light.IsEnabled() || light.kind != LightType::Directional) return;
        for (size_t layer = 0; layer < brightest.size(); ++layer) {
            const bool isBrighter = !brightest[layer] || light.intensity > brightest[layer]->intensity;
            if ((light.cullingMask >> layer & 1) && isBrighter) brightest[layer] = &light;
        }
    });

    mainLights = {};
    for (size_t layer = 0; layer < brightest.size(); ++layer)
        if (const Light* light = brightest[layer])
            mainLights[layer] = {light->GetTransform().Forward(), light->color * light->intensity};
}

static bool IsOverlay(const Camera& camera) {
    const auto* settings = camera.Owner().Get<PipelineCamera>();
    return settings && settings->renderType == CameraRenderType::Overlay;
}

void FrameLog::FindBaseCameras() {
    baseCameras.clear();
    Scenes::Each<Camera>([&](Camera& camera) {
        if (camera.IsEnabled() && !IsOverlay(camera)) baseCameras.push_back(&camera);
    });

    auto key = [](const Camera* camera) {
        return std::tuple(!camera->targetTexture, camera->depth, camera->InstanceId());
    };
    std::ranges::sort(baseCameras, {}, key);
}

void FrameLog::DrawCamera(Camera& camera, const Camera& base, CameraClear clear) {
    Begin(camera, base, clear);
    Collect(camera, base.Aspect());
    for (const Visible& part : visible) Draw(part);
}

void FrameLog::DrawCameras() {
    if (!isOn) return;

    Clear();
    FindMainLights();
    FindBaseCameras();

    for (Camera* base : baseCameras) {
        DrawCamera(*base, *base, base->clear);
        const auto* settings = base->Owner().Get<PipelineCamera>();
        if (!settings) continue;

        // An overlay may clear the depth, but never the colours.
        for (const Ref<Camera>& overlay : settings->cameraStack)
            if (overlay && overlay->IsActiveAndEnabled() && IsOverlay(*overlay))
                DrawCamera(*overlay, *base, std::max(overlay->clear, CameraClear::Depth));
    }
}

}
