#pragma once

#include "engine/render/pipeline/RenderFeature.h"
#include "framework/instance/AURPPostWorker.h"
#include "framework/module/IBaseCameraController.h"

namespace morvane {

// The authored settings of a feature of the game.
struct CustomSettings {
    virtual ~CustomSettings() = default;

    bool bEnabled = true;
    ECameraType cameraType = ECameraType::Background; // chooses the pass types of a CustomPassFeature
    uint32_t layerMask = ~0u;                         // only cameras that see one of these layers get the pass
    std::string passName;
    bool IsOpaque = true;                // only for the game's scripts
    std::vector<std::string> ShaderTags; // only for the game's scripts
    FIELDS(bEnabled, cameraType, layerMask, passName, IsOpaque, ShaderTags)

    virtual bool isEnabled() const { return bEnabled; }
};

struct PassSettings : CustomSettings {
    using Base = CustomSettings;
    RenderPassEvent renderEvent = RenderPassEvent::BeforePostProcessing;
    FIELDS(renderEvent)
};

inline bool IsToolCamera(const Camera& camera) {
    return camera.cameraType == CameraType::SceneView || camera.cameraType == CameraType::Preview;
}

// Base of the game's passes. A pass relays its set-up, execution and clean-up to the renderers and logics that the
// URPPostWorker holds for its type.
class APostRenderPass : public RenderPass {
public:
    virtual EPostPassType GetPostPassType() const = 0;
    virtual void Setup(RenderTexture* src); // the camera's colour target; null for the screen

    bool IsActived() const { return m_Setting && m_Setting->isEnabled(); }
    CustomSettings* GetSetting() const { return m_Setting; }
    void SetProfilerTag(std::string tag) { m_ProfilerTag = std::move(tag); }

    const std::string& Name() const override { return m_ProfilerTag; }
    void FrameCleanup(CommandBuffer& cmd) override;

protected:
    void OnInit(CustomSettings* setting); // the last step of a pass's constructor
    void OnExecute(CommandBuffer& cmd, RenderContext& context, const RenderingData& renderingData);
    // Runs OnExecute with a pooled buffer, and executes that.
    void ExecuteRelay(RenderContext& context, const RenderingData& renderingData);

    std::string m_ProfilerTag;
    CustomSettings* m_Setting = nullptr; // owned by the feature, like the pass itself
};

// Base of the game's features.
class APostRenderFeature : public RenderFeature {
    TYPE(APostRenderFeature, RenderFeature)
protected:
    virtual void OnCreatePass(APostRenderPass& /*pass*/) {}

    // True if the settings and the pass type are enabled, and the camera sees one of the settings' layers.
    static bool Applies(const CustomSettings& settings, EPostPassType type, const Camera& camera);
    static void SetupAndEnqueue(APostRenderPass& pass, PassQueue& queue, const RenderingData& renderingData);

    // Names the feature after the settings, and makes a pass that runs at their event.
    template<class Pass> Pass& MakePassOf(PassSettings& settings) {
        name = settings.passName;
        Pass& pass = MakePass<Pass>(settings);
        pass.renderPassEvent = settings.renderEvent;
        OnCreatePass(pass);
        return pass;
    }
};

}
