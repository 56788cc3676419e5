/*
 * Implements features that queue their passes only while the matching pass type is enabled. The
 * custom feature makes two passes that replay whatever the URPPostWorker holds for their types,
 * the depth feature fills a named depth texture, and the layer features put a switch in front of
 * an inherited draw. In the first two, Create must run before AddRenderPasses, which dereferences
 * the passes made there.
 */
#include "render/passes/CustomPassFeature.h"

#include "engine/render/pipeline/PipelineAsset.h"

namespace morvane {

REGISTER(CustomPassFeature)
REGISTER(DepthPassFeature)
REGISTER(ARenderObjects)
REGISTER(OutlineDrawOpaque)
REGISTER(OutlineDrawTransparent)
REGISTER(PlaneShadowDraw)

// ---- Custom passes

CustomRenderPass::CustomRenderPass(CustomSettings& settings, EPostPassType type) : m_ePostType(type) {
    OnInit(&settings);
}

void CustomRenderPass::Execute(RenderContext& context, const RenderingData& renderingData) {
    // The settings are asked again here, so a pass that was queued still draws nothing if they
    // have been disabled since.
    if (IsActived()) ExecuteRelay(context, renderingData);
}

void CustomPassFeature::Create() {
    // The rows are indexed by the numeric value of ECameraType, so their order must follow that of
    // the enumerators.
    static constexpr struct {
        const char* name;
        EPostPassType opaque, transparent;
    } Roles[] = {
        {"Background", EPostPassType::BlackCustomOpaque, EPostPassType::BlackCustomTransparent},
        {"Force", EPostPassType::ForceCustomOpaque, EPostPassType::ForceCustomTransparent},
        {"Effect", EPostPassType::EffectCustomOpaque, EPostPassType::EffectCustomTransparent},
    };

    const auto role = static_cast<size_t>(customSetting.cameraType);
    name = "Custom";
    // A camera type beyond the table is tolerated: the pass types keep their current values, which
    // are zero at first, and only the name tells the case apart.
    if (role < std::size(Roles)) {
        name += Roles[role].name;
        m_CustomOpaque = Roles[role].opaque;
        m_CustomTransparent = Roles[role].transparent;
    } else {
        name += customSetting.cameraType == ECameraType::Count ? "Count" : std::to_string(role);
    }

    // MakeHook appends the suffix to `name`, so the name must be complete by now. The first role
    // yields "CustomBackgroundOpaques" and "CustomBackgroundTransparents".
    m_OpaquePass = MakeHook(m_CustomOpaque, "Opaques", RenderPassEvent::BeforeOpaques);
    m_TransparentPass = MakeHook(m_CustomTransparent, "Transparents", RenderPassEvent::BeforeTransparents);
}

CustomRenderPass* CustomPassFeature::MakeHook(EPostPassType passType, const char* suffix, RenderPassEvent event) {
    auto& pass = MakePass<CustomRenderPass>(customSetting, passType);
    pass.SetProfilerTag(name + suffix);
    pass.renderPassEvent = event;
    OnCreatePass(pass);
    return &pass;
}

void CustomPassFeature::AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) {
    // Both hooks share the settings but differ in pass type, so one can be queued without the
    // other.
    for (CustomRenderPass* hook : {m_OpaquePass, m_TransparentPass})
        if (Applies(customSetting, hook->GetPostPassType(), renderingData.camera))
            SetupAndEnqueue(*hook, queue, renderingData);
}

// ---- Depth

void DepthPassFeature::Create() {
    ms_pInstance = this;
    m_DepthTexture = "_CameraDepthTexture";
    m_DepthPrepass = &MakePass<DepthOnlyPass>(RenderPassEvent::BeforePrePasses, settings.layerMask);
}

void DepthPassFeature::OnTogglePass(bool bEnable) {
    // This changes only the pipeline asset's flag and leaves the prepass and its settings alone;
    // without a current pipeline it does nothing.
    if (PipelineAsset* pipeline = PipelineAsset::Current()) pipeline->requiresDepthTexture = bEnable;
}

void DepthPassFeature::AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) {
    const Camera& camera = renderingData.camera;
    if (IsToolCamera(camera) || !Applies(settings, EPostPassType::DepthPass, camera)) return;

    // This pass takes the name of its target texture instead of the camera's colour target, so
    // SetupAndEnqueue does not fit it.
    m_DepthPrepass->Setup(m_DepthTexture);
    queue.EnqueuePass(*m_DepthPrepass);
}

// ---- Layers

void ARenderObjects::AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) {
    // The type is checked on every call, so switching it takes effect without creating the feature
    // again.
    if (AURPPostWorker::IsEnabledPass(GetPostPassType())) RenderObjects::AddRenderPasses(queue, renderingData);
}

}
