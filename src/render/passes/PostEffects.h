#pragma once

#include "core/Engine.h"
#include "engine/math/AnimationCurve.h"
#include "engine/render/pipeline/RenderPass.h"

namespace morvane {

// Base of the image effects, which sit beside a camera and work only without a pipeline. One that wakes while a
// pipeline is set disables itself and never gets a material.
class APostEffect : public Component {
    TYPE(APostEffect, Component)
public:
    Ref<Shader> m_shader;
    FIELDS(m_shader)

    void Awake() override;
    void OnDestroy() override;
    void Update() override;

protected:
    virtual void OnAwake() {}
    virtual void OnClear() {}
    virtual void OnUpdate(float /*fTime*/) {}

    static Material* MakeMaterial(Shader* shader); // null without a shader

    Ref<Material> m_material;
};

enum class VignetteMode : int { Classic, Masked };

// Darkens the edges of the image, by a shape or by the alpha of a mask.
class Vignette : public APostEffect, public IImageEffect {
    TYPE(Vignette, APostEffect)
public:
    VignetteMode mode = VignetteMode::Classic;
    Color color = Color::Black;
    Vector2 center{0.5f, 0.5f}; // this and the next four are as in VignettePassSettings
    float intensity = 0, smoothness = 0.2f, roundness = 1;
    bool rounded = false;
    Ref<Texture> mask; // the image stays where it is opaque
    float opacity = 1; // of the masked vignette
    FIELDS(mode, color, center, intensity, smoothness, roundness, rounded, mask, opacity)

    bool IsEnabledAndSupported() const;
    void OnRenderImage(RenderContext& context, RenderTexture& source, RenderTexture* destination) override;

protected:
    void OnAwake() override;
};

// Draws a colour over the image, with an alpha that follows a curve.
class ScreenFade : public APostEffect, public IPostRender {
    TYPE(ScreenFade, APostEffect)
public:
    float lerpTime = 0.5f; // the fraction of the gap to the curve that the alpha closes in each frame
    Color fadeColor{0.01f, 0.01f, 0.01f, 1};
    FIELDS(lerpTime, fadeColor)

    void BeginFade(const Color& color, const AnimationCurve* curve);
    void OnPostRender(RenderContext& context, const RenderingData& renderingData) override;

protected:
    void OnAwake() override;
    void OnClear() override;
    void OnUpdate(float fTime) override;

private:
    Ref<Material> m_FadeMaterial;
    AnimationCurve m_FadeCurve;
    bool m_bFading = false;
    float m_fDurationTime = 0, m_fMaxTime = 0;
};

}
