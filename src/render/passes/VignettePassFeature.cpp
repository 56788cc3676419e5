/*
 * Draws the vignette over the whole screen. The feature queues its pass for cameras its settings
 * apply to, and the pass copies those settings into the blit material each time it draws, so a
 * value changed between frames shows in the next one.
 */
#include "render/passes/VignettePassFeature.h"

#include "render/passes/VignetteShape.h"

namespace morvane {

REGISTER(VignettePassFeature)

VignetteRenderPass::VignetteRenderPass(CustomSettings& settings)
    : m_ScreenSetting(dynamic_cast<VignettePassSettings*>(&settings)) {
    OnInit(&settings);
}

void VignetteRenderPass::Execute(RenderContext& context, const RenderingData& renderingData) {
    // The constructor's cast gives null for settings of another type, and such a pass draws
    // nothing.
    if (!m_ScreenSetting || !IsActived()) return;

    Material& material = *m_ScreenSetting->blit;
    m_ScreenSetting->color.a = m_ScreenSetting->opacity;
    material.Set(VignetteUniforms::Get().color, m_ScreenSetting->color);
    SetVignetteShape(material, *m_ScreenSetting);

    const PooledCommandBuffer cmd(m_ProfilerTag);
    cmd->DrawFullScreen(material, renderingData.camera.WorldToCamera(), renderingData.Projection());
    OnExecute(*cmd, context, renderingData);
    context.ExecuteCommandBuffer(*cmd);
}

void VignettePassFeature::AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) {
    if (Applies(settings, EPostPassType::Vignette, renderingData.camera))
        SetupAndEnqueue(*m_ScriptablePass, queue, renderingData);
}

}
