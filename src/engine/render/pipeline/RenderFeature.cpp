/*
 * Manages the life of a feature's passes and implements RenderObjects, which draws chosen layers
 * again at a chosen event. Build creates the passes, AddRenderPasses queues them for each camera,
 * and Dispose ends their use.
 */
#include "engine/render/pipeline/RenderFeature.h"

#include "engine/base/Log.h"

#include <utility>

namespace engine {

REGISTER(RenderFeature)
REGISTER(RenderObjects)

void RenderFeature::Build() {
    passes.clear();
    // Set before Create, because Dispose does nothing without it and must clean up the passes of a
    // Create that fails halfway.
    isCreated = true;
    if (!log::Guard(Type().name, [&] { Create(); })) Dispose(); // it may lack passes that it would add
}

void RenderFeature::Dispose() {
    // Clearing the flag first makes a repeated call harmless.
    if (!std::exchange(isCreated, false)) return;

    for (const auto& pass : passes) {
        log::Guard(pass->Name(), [&] { pass->Dispose(); });
        pass->Expire();
    }
}

namespace {
class RenderObjectsPass : public RenderPass {
public:
    explicit RenderObjectsPass(const RenderObjects& feature) : feature(feature) {}

    const std::string& Name() const override { return feature.Name(); }
    void Execute(RenderContext& context, const RenderingData&) override {
        context.DrawRenderers({feature.isTransparent, feature.layerMask, feature.overrideMaterial.Get(),
            feature.overrideMaterialPassIndex});
    }

private:
    // Read at each draw, so changed layers or materials apply at once; renderEvent is copied in
    // Create and needs a rebuild.
    const RenderObjects& feature;
};
}

void RenderObjects::Create() {
    pass = &MakePass<RenderObjectsPass>(*this);
    pass->renderPassEvent = renderEvent;
}

void RenderObjects::AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) {
    // One shared layer is enough: masks 6 and 4 have 4 in common, while 2 and 4 share nothing and
    // skip the pass.
    if (renderingData.camera.cullingMask & layerMask) queue.EnqueuePass(*pass);
}

const std::string& DepthOnlyPass::Name() const {
    static const std::string name = "DepthPrepass";
    return name;
}

}
