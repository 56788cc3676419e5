/*
 * Draws the enabled cameras of a frame, running each base camera and its stack through the passes
 * of the current pipeline's features. DrawCameras first brings the features up to date, then sorts
 * the base cameras and gives each its turn through DrawStack, DrawCamera and RunPasses. The
 * functions share one state object, whose lists are refilled for each use and whose isDrawing flag
 * keeps a turn from starting another frame or rebuilding passes. Callbacks may destroy cameras and
 * components, so references are checked again after such calls.
 */
#include "engine/render/pipeline/CameraLoop.h"

#include "engine/base/ForEachCopy.h"
#include "engine/base/Log.h"
#include "engine/base/Scoped.h"
#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/render/pipeline/PipelineCamera.h"
#include "engine/render/pipeline/RenderFeature.h"
#include "engine/render/Sky.h"
#include "engine/render/TemporaryTextures.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace engine {

static auto& Loop() {
    struct State {
        Ref<PipelineAsset> pipeline; // the one whose passes exist
        bool isStale = false, isDrawing = false;
        std::vector<Ref<Camera>> baseCameras;
        std::vector<Ref<Component>> imageEffects;
        PassQueue queue;
    };
    // Never deleted, so it can still be used while other static objects are destroyed at exit.
    static auto& state = *new State;
    return state;
}

// ---- Features

void CameraLoop::RebuildFeatures() { Loop().isStale = true; }

void CameraLoop::UpdateFeatures() {
    auto& loop = Loop();
    PipelineAsset* current = PipelineAsset::Current();
    // During a camera's turn the queue still points to the passes, so a change of pipeline waits
    // for the next call outside one.
    if (loop.isDrawing || (loop.pipeline.Get() == current && !loop.isStale)) return;

    if (loop.pipeline)
        for (const Ref<RenderFeature>& feature : loop.pipeline->Features())
            if (feature) feature->Dispose();

    loop.pipeline = current;
    loop.isStale = false;
    if (current)
        for (const Ref<RenderFeature>& feature : current->Features())
            if (feature) feature->Build();
}

// ---- One camera

// A square in front of the camera, seen from the origin, so that a pixel's position is its view direction.
static void DrawSky(RenderContext& context, const RenderingData& data, Material& sky) {
    const Transform& eye = data.camera.GetTransform();
    const Matrix4x4 view = data.camera.WorldToCamera();
    const float aspect = static_cast<float>(data.width) / static_cast<float>(data.height);
    // Half the view's height at distance 1, made 1% larger so that rounding leaves no gap at the
    // edges. A field of view of 60 degrees gives 0.577 * 1.01 = 0.583.
    const float up = std::tan(data.camera.fieldOfView * ToRadians / 2) * 1.01f;

    const PooledCommandBuffer cmd("Sky");
    // The translation cancels the camera's position and leaves only its rotation. The square lies
    // at distance 1, between the near plane at 0.5 and the far plane at 2.
    cmd->SetViewProjection(
        view * Matrix4x4::Translate(eye.Position()), Matrix4x4::Perspective(data.camera.fieldOfView, aspect, 0.5f, 2));
    cmd->DrawMesh(Mesh::FullScreen(), Matrix4x4::TRS(eye.Forward(), eye.Rotation(), {up * aspect, up, 1}), sky);
    // Later draws need the camera's own matrices back.
    cmd->SetViewProjection(view, data.Projection());
    context.ExecuteCommandBuffer(*cmd);
}

void CameraLoop::RunPasses(RenderContext& context, const RenderingData& data) {
    PassQueue& queue = Loop().queue;
    queue.entries.clear();
    if (const PipelineAsset* pipeline = Loop().pipeline.Get())
        for (size_t i = 0; i < pipeline->Features().size(); ++i) {
            // An index stays valid if AddRenderPasses adds a feature to this list, where an
            // iterator might not.
            RenderFeature* feature = pipeline->Features()[i].Get();
            if (feature && feature->isActive && feature->IsCreated())
                log::Guard(feature->Type().name, [&] { feature->AddRenderPasses(queue, data); });
        }

    auto next = queue.entries.begin();
    // Continues where the previous call stopped, so a pass runs once, between the right renderers.
    // This relies on the entries being in ascending order of their events.
    auto runUpTo = [&](RenderPassEvent last) {
        for (; next != queue.entries.end() && next->event <= last; ++next) {
            if (!next->pass) continue;
            const std::string& name = next->pass->Name();
            theFrameLog.BeginPass(name, static_cast<int>(next->event));
            log::Guard(name, [&] { next->pass->Execute(context, data); });
        }
    };
    runUpTo(RenderPassEvent::BeforeOpaques);
    context.DrawRenderers({.isTransparent = false});
    runUpTo(RenderPassEvent::BeforeTransparents);
    context.DrawRenderers({.isTransparent = true});
    // The largest int lets through whatever is left, however late its event.
    runUpTo(RenderPassEvent{std::numeric_limits<int>::max()});

    const PooledCommandBuffer cmd("Clean-up");
    // Clean-up waits until all passes have run, so a later pass can still use what an earlier one
    // set up. It includes passes whose Execute failed.
    for (const PassQueue::Entry& entry : queue.entries)
        if (entry.pass) log::Guard(entry.pass->Name(), [&] { entry.pass->FrameCleanup(*cmd); });
    context.ExecuteCommandBuffer(*cmd);
}

// Each effect reads what the one before it wrote; the last one writes the camera's image.
static void RunImageEffects(RenderContext& context, const RenderingData& data) {
    auto& effects = Loop().imageEffects;
    effects.clear();
    for (Component* component : data.camera.Owner().Components())
        if (component->IsActiveAndEnabled() && As<IImageEffect>(component)) effects.push_back(component);
    if (effects.empty()) return;

    auto borrow = [&] { return &TemporaryTextures::Get("camera image", data.width, data.height); };
    RenderTexture* source = borrow();
    context.Blit(nullptr, source);
    // With two effects, the image is copied to A, the first effect draws A to B, and the second
    // draws B to the image. A null destination stands for the camera's image. No more than two
    // borrowed textures are held at a time.
    for (size_t i = 0; i < effects.size(); ++i) {
        RenderTexture* destination = i + 1 < effects.size() ? borrow() : nullptr;
        // Looked up again because an earlier effect may have destroyed this component.
        auto* effect = As<IImageEffect>(effects[i]);
        const bool hasDrawn = effect &&
            log::Guard(effects[i]->Type().name, [&] { effect->OnRenderImage(context, *source, destination); });
        // A failed or vanished effect becomes a plain copy, so the chain still reaches the
        // camera's image.
        if (!hasDrawn) context.Blit(source, destination);
        // Gives back the texture just read and makes the one just written the next source.
        TemporaryTextures::Release(std::exchange(source, destination));
    }
}

void CameraLoop::DrawCamera(Camera& camera, const Camera& base) {
    // An overlay may clear the depth, but never the colours.
    const bool keepsColors = &camera != &base && camera.clear != CameraClear::Nothing;
    // An overlay set to Sky thus clears only the depth, while one set to Nothing clears nothing.
    const CameraClear clear = keepsColors ? CameraClear::Depth : camera.clear;
    theFrameLog.BeginCamera(camera, base, clear);

    const Vector2 size = base.TargetSize();
    // An overlay takes its target and size from the base camera, since it draws over that image.
    const RenderingData data{camera, base.targetTexture.Get(), static_cast<int>(size.x), static_cast<int>(size.y)};
    RenderContext context(data);
    if (theFrameLog.isOn && clear == CameraClear::Sky && theSky.material) DrawSky(context, data, *theSky.material);

    // Becomes null if a pass or hook destroys the camera, which ends the turn before the camera is
    // touched again.
    const Ref<Camera> alive = &camera;
    RunPasses(context, data);

    // The size is read anew at each step because a hook may add or remove components.
    for (size_t i = 0; alive && i < camera.Owner().Components().size(); ++i) {
        Component* component = camera.Owner().Components()[i];
        auto* hook = component->IsActiveAndEnabled() ? As<IPostRender>(component) : nullptr;
        if (hook) log::Guard(component->Type().name, [&] { hook->OnPostRender(context, data); });
    }
    if (alive && !Loop().pipeline) RunImageEffects(context, data);
}

// ---- All cameras

static bool IsOverlay(const Camera& camera) {
    const auto* settings = camera.Owner().Get<PipelineCamera>();
    return settings && settings->renderType == CameraRenderType::Overlay;
}

void CameraLoop::DrawStack(Camera& base) {
    // Taken before drawing, because the base camera may be destroyed during its own turn; its
    // settings then read as null and the stack is skipped.
    const Ref<PipelineCamera> settings = base.Owner().Get<PipelineCamera>();
    DrawCamera(base, base);
    if (!settings) return;

    ForEachCopy(settings->cameraStack, [&](const Ref<Camera>& overlay) {
        // Checked just before each overlay's turn, as an earlier camera may have disabled or
        // destroyed it. A base camera listed here is skipped, since it has a turn of its own.
        if (overlay && overlay->IsActiveAndEnabled() && IsOverlay(*overlay)) DrawCamera(*overlay, base);
    });
}

void CameraLoop::DrawCameras() {
    auto& loop = Loop();
    if (loop.isDrawing) return;

    UpdateFeatures();
    theFrameLog.BeginFrame();

    loop.baseCameras.clear();
    for (Camera* camera : Camera::Enabled())
        if (!IsOverlay(*camera)) loop.baseCameras.push_back(camera);
    // False sorts before true, so cameras with a target texture come first and later ones can show
    // their result. A camera with a target and depth 5 thus precedes one without a target at depth
    // -1. The instance id settles ties, which keeps the order the same from frame to frame.
    std::ranges::sort(loop.baseCameras, {}, [](const Ref<Camera>& camera) {
        return std::tuple(!camera->targetTexture, camera->depth, camera->InstanceId());
    });

    // Must come after UpdateFeatures, which returns at once while this flag is set.
    const Scoped drawing(loop.isDrawing, true);
    for (const Ref<Camera>& base : loop.baseCameras)
        if (base && base->IsActiveAndEnabled()) log::Guard("a camera's turn", [&] { DrawStack(*base); });
}

}
