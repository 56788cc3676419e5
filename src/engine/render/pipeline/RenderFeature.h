#pragma once

#include "engine/render/pipeline/RenderPass.h"

#include <memory>

namespace engine {

// An entry of a pipeline asset that adds passes to the turns of cameras. Its passes exist while its pipeline is in use.
//
//     void Create() override { pass = &MakePass<GlowPass>(settings); }
//     void AddRenderPasses(PassQueue& queue, const RenderingData&) override { queue.EnqueuePass(*pass); }
class RenderFeature : public DataAsset {
    TYPE(RenderFeature, DataAsset)
public:
    bool isActive = true; // an inactive feature is created, but adds no passes
    FIELDS(name, isActive)

    bool IsCreated() const { return isCreated; }
    void OnDestroy() override { Dispose(); }

protected:
    virtual void Create() = 0; // each time its pipeline comes into use
    virtual void AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) = 0;

    // The pass stays in memory until the next Create, but every Ref to it becomes null when the pipeline goes out of
    // use.
    template<class Pass, class... Args> Pass& MakePass(Args&&... args) {
        auto pass = std::make_unique<Pass>(std::forward<Args>(args)...);
        return static_cast<Pass&>(*passes.emplace_back(std::move(pass)));
    }

private:
    friend class CameraLoop;
    void Build();
    void Dispose();

    std::vector<std::unique_ptr<RenderPass>> passes;
    bool isCreated = false;
};

// Draws the renderers of some layers once more, usually with another material: outlines, shadows, silhouettes.
class RenderObjects : public RenderFeature {
    TYPE(RenderObjects, RenderFeature)
public:
    RenderPassEvent renderEvent = RenderPassEvent::AfterOpaques;
    bool isTransparent = false; // draws the transparent renderers instead of the opaque ones
    uint32_t layerMask = 0;
    Ref<Material> overrideMaterial;
    int overrideMaterialPassIndex = 0;
    FIELDS(renderEvent, isTransparent, layerMask, overrideMaterial, overrideMaterialPassIndex)

protected:
    void Create() override;
    void AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) override;

private:
    RenderPass* pass = nullptr;
};

// Renders the depth of the opaque renderers into a global texture. The frame log records it; the painter does not.
class DepthOnlyPass : public RenderPass {
public:
    DepthOnlyPass(RenderPassEvent event, uint32_t layerMask) : layerMask(layerMask) { renderPassEvent = event; }

    void Setup(ShaderId depthTexture) { texture = depthTexture; }
    const std::string& Name() const override;
    void Execute(RenderContext&, const RenderingData&) override { theFrameLog.DrawDepth(texture, layerMask); }

private:
    uint32_t layerMask;
    ShaderId texture;
};

}
