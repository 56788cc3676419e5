#pragma once

#include "render/passes/ScreenPassFeature.h"

namespace morvane {

// They are read in every frame, so the game's scripts can animate them.
struct VignettePassSettings : BlitPassSettings {
    using Base = BlitPassSettings;
    Vector2 center{0.5f, 0.5f};
    Color color = Color::Black; // its alpha is overwritten with `opacity`
    float intensity = 0, smoothness = 0.2f;
    float roundness = 1;  // 0 is nearly a rectangle
    bool rounded = false; // a circle, instead of following the image's aspect
    float opacity = 1;
    FIELDS(center, color, intensity, smoothness, roundness, rounded, opacity)
};

class VignetteRenderPass final : public APostRenderPass {
public:
    explicit VignetteRenderPass(CustomSettings& settings);

    EPostPassType GetPostPassType() const override { return EPostPassType::Vignette; }
    void Execute(RenderContext& context, const RenderingData& renderingData) override;

private:
    VignettePassSettings* m_ScreenSetting;
};

// Darkens the edges of the image.
class VignettePassFeature : public APostRenderFeature {
    TYPE(VignettePassFeature, APostRenderFeature)
public:
    VignettePassSettings settings;
    FIELDS(settings)

protected:
    void Create() override { m_ScriptablePass = &MakePassOf<VignetteRenderPass>(settings); }
    void AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) override;

private:
    VignetteRenderPass* m_ScriptablePass = nullptr;
};

}
