#pragma once

#include "render/passes/APostRenderPass.h"

namespace morvane {

// Settings of a pass that draws a material over the whole screen.
struct BlitPassSettings : PassSettings {
    using Base = PassSettings;
    Ref<Material> blit;
    FIELDS(blit)

    Material* blitMat() const { return blit.Get(); }
    bool isEnabled() const override { return bEnabled && blit; }
};

// The material draws its main colour, alpha-blended.
struct ScreenPassSettings : BlitPassSettings {
    using Base = BlitPassSettings;
};

// Draws nothing itself: it carries ScreenFadeLogic and the renderers of the type Screen.
class ScreenRenderPass final : public APostRenderPass {
public:
    explicit ScreenRenderPass(CustomSettings& settings);

    EPostPassType GetPostPassType() const override { return EPostPassType::Screen; }
    void Execute(RenderContext& context, const RenderingData& renderingData) override;

private:
    ScreenPassSettings* m_ScreenSetting;
};

class ScreenPassFeature : public APostRenderFeature {
    TYPE(ScreenPassFeature, APostRenderFeature)
public:
    ScreenPassSettings settings;
    FIELDS(settings)

protected:
    void Create() override { m_ScriptablePass = &MakePassOf<ScreenRenderPass>(settings); }
    void AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) override;

private:
    ScreenRenderPass* m_ScriptablePass = nullptr;
};

}
