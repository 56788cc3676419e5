#pragma once

#include "engine/render/FrameLog.h"

namespace engine {

// When a pass runs in a camera's turn. Any other number works too. The camera's own opaque and transparent renderers
// are drawn after the passes of BeforeOpaques and BeforeTransparents.
enum class RenderPassEvent : int {
    BeforePrePasses = 150,
    BeforeOpaques = 250,
    AfterOpaques = 300,
    BeforeTransparents = 450,
    AfterTransparents = 500,
    BeforePostProcessing = 550,
    AfterPostProcessing = 600,
};

// The camera whose turn it is.
struct RenderingData {
    Camera& camera;
    RenderTexture* colorTarget; // null for the screen
    int width, height;          // of the target

    Matrix4x4 Projection() const { return camera.Projection(static_cast<float>(width) / static_cast<float>(height)); }
};

// Puts commands into the turn of one camera.
class RenderContext {
public:
    explicit RenderContext(const RenderingData& data) : data(data) {}

    void ExecuteCommandBuffer(const CommandBuffer& buffer) { theFrameLog.Execute(buffer, data.camera); }
    void DrawRenderers(const DrawFilter& filter) { theFrameLog.DrawRenderers(filter); }

    // These execute one command at once, so the material may be changed for the next. See CommandBuffer.
    void Blit(Texture* source, RenderTexture* target, Material* material = nullptr, int pass = -1);
    void DrawFullScreen(Material& material, int pass = -1);

private:
    const RenderingData& data;
};

// One step of a camera's turn. It runs in every frame in which its feature enqueues it, also while the frame log is
// off.
class RenderPass : public Tracked {
public:
    virtual ~RenderPass() = default;

    RenderPassEvent renderPassEvent = RenderPassEvent::AfterOpaques;

    virtual const std::string& Name() const = 0; // for the frame log
    virtual void Execute(RenderContext& context, const RenderingData& renderingData) = 0;
    virtual void FrameCleanup(CommandBuffer& /*cmd*/) {} // after all passes of the camera
    virtual void Dispose() {}                            // its pipeline is no longer in use
};

// The passes of one camera, in the order of their events. Passes with the same event stay in the order they came.
class PassQueue {
public:
    void EnqueuePass(RenderPass& pass);

private:
    friend class CameraLoop;
    struct Entry {
        RenderPassEvent event;
        Ref<RenderPass> pass;
    };
    std::vector<Entry> entries;
};

// For components beside a camera: called when the camera has drawn, before its image effects.
struct IPostRender {
    virtual void OnPostRender(RenderContext& context, const RenderingData& renderingData) = 0;
};

// For components beside a camera: turns the camera's image into a new one, in the order of the components. It is
// called only while there is no pipeline. A null destination is the camera's image.
struct IImageEffect {
    virtual void OnRenderImage(RenderContext& context, RenderTexture& source, RenderTexture* destination) = 0;
};

}
