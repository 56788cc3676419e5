/*
 * Queues the Screen pass for the cameras that its settings apply to, except those of the scene
 * view, and relays its execution.
 */
#include "render/passes/ScreenPassFeature.h"

namespace morvane {

REGISTER(ScreenPassFeature)

ScreenRenderPass::ScreenRenderPass(CustomSettings& settings)
    : m_ScreenSetting(dynamic_cast<ScreenPassSettings*>(&settings)) {
    OnInit(&settings);
}

void ScreenRenderPass::Execute(RenderContext& context, const RenderingData& renderingData) {
    // m_ScreenSetting is null if the constructor was given settings of another type; nothing is
    // relayed then.
    if (m_ScreenSetting && IsActived()) ExecuteRelay(context, renderingData);
}

void ScreenPassFeature::AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) {
    const Camera& camera = renderingData.camera;
    if (camera.cameraType != CameraType::SceneView && Applies(settings, EPostPassType::Screen, camera))
        SetupAndEnqueue(*m_ScriptablePass, queue, renderingData);
}

}
