/*
 * Forwards each stage of a pass to the URPPostWorker, handing over the pass itself, and gives
 * features one shared test for whether a camera gets their pass.
 */
#include "render/passes/APostRenderPass.h"

#include "render/passes/URPPostWorker.h"

namespace morvane {

REGISTER(APostRenderFeature)

void APostRenderPass::OnInit(CustomSettings* setting) {
    m_Setting = setting;
    // Without settings the tag stays as it was, and IsActived returns false.
    if (setting) m_ProfilerTag = setting->passName;
    URPPostWorker::OnCreateRenderPass(this);
}

void APostRenderPass::Setup(RenderTexture* src) { URPPostWorker::OnRenderPassSetup(this, src); }

void APostRenderPass::OnExecute(CommandBuffer& cmd, RenderContext& context, const RenderingData& renderingData) {
    URPPostWorker::OnRenderPassExecude(this, cmd, context, renderingData);
}

void APostRenderPass::ExecuteRelay(RenderContext& context, const RenderingData& renderingData) {
    const PooledCommandBuffer cmd(m_ProfilerTag);
    // This only records; the context receives the commands in one go when the buffer is executed
    // below.
    OnExecute(*cmd, context, renderingData);
    context.ExecuteCommandBuffer(*cmd);
}

void APostRenderPass::FrameCleanup(CommandBuffer& cmd) { URPPostWorker::OnRenderPassFrameCleanup(this, cmd); }

bool APostRenderFeature::Applies(const CustomSettings& settings, EPostPassType type, const Camera& camera) {
    // A layerMask of 0 shares no bit with any camera, which turns the feature off. A mask of 6 and
    // a camera's 4 share 4, which passes.
    return settings.isEnabled() && AURPPostWorker::IsEnabledPass(type) && (camera.cullingMask & settings.layerMask);
}

void APostRenderFeature::SetupAndEnqueue(APostRenderPass& pass, PassQueue& queue, const RenderingData& renderingData) {
    pass.Setup(renderingData.colorTarget);
    queue.EnqueuePass(pass);
}

}
