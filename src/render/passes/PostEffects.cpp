/*
 * Implements image effects for cameras that render without a pipeline: a vignette that filters the
 * rendered image and a fade drawn over it. The base decides on waking whether the effect runs at
 * all, makes its material and passes frame time to OnUpdate. BeginFade starts a fade, OnUpdate
 * moves its alpha, and OnPostRender draws the result.
 */
#include "render/passes/PostEffects.h"

#include "engine/render/pipeline/PipelineAsset.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"
#include "render/passes/VignetteShape.h"

namespace morvane {

REGISTER(APostEffect)
REGISTER(Vignette)
REGISTER(ScreenFade)

Material* APostEffect::MakeMaterial(Shader* shader) {
    return shader ? &Material::Make(shader->Name(), *shader) : nullptr;
}

void APostEffect::Awake() {
    SetEnabled(!PipelineAsset::Current());
    if (!IsEnabled()) return;

    if (!m_material) m_material = MakeMaterial(m_shader.Get());
    OnAwake();
}

void APostEffect::OnDestroy() {
    DestroyNow(m_material.Get());
    OnClear();
}

void APostEffect::Update() { OnUpdate(theClock.deltaTime); }

// ---- Vignette

void Vignette::OnAwake() {
    // A material made from m_shader in Awake takes precedence over this one.
    if (!m_material) m_material = MakeMaterial(Shader::Find("Lumo/Post/Lumo_Vignette"));
}

bool Vignette::IsEnabledAndSupported() const {
    return IsEnabled() && m_material && (mode == VignetteMode::Masked ? opacity > 0 && mask : intensity > 0);
}

void Vignette::OnRenderImage(RenderContext& context, RenderTexture& source, RenderTexture* destination) {
    // The source must reach the destination even when there is nothing to darken.
    if (!IsEnabledAndSupported()) return context.Blit(&source, destination);

    const VignetteUniforms& ids = VignetteUniforms::Get();
    m_material->Set(ids.color, color);
    m_material->Set(ids.mode, mode == VignetteMode::Masked ? 1 : 0);
    if (mode == VignetteMode::Masked) {
        m_material->Set(ids.mask, mask);
        m_material->Set(ids.opacity, Clamp01(opacity));
    } else {
        SetVignetteShape(*m_material, *this);
    }
    context.Blit(&source, destination, m_material.Get());
}

// ---- Fade

void ScreenFade::OnAwake() { m_FadeMaterial = MakeMaterial(Shader::Find("Lumo/Post/Lumo_ScreenFade")); }
void ScreenFade::OnClear() { DestroyNow(m_FadeMaterial.Get()); }

void ScreenFade::BeginFade(const Color& color, const AnimationCurve* curve) {
    m_FadeCurve = curve ? *curve : AnimationCurve();
    m_fMaxTime = m_FadeCurve.Length();
    m_fDurationTime = 0;
    fadeColor = color;
    m_bFading = m_fMaxTime > 0 && m_FadeMaterial;
}

void ScreenFade::OnUpdate(float fTime) {
    if (!m_bFading) return;

    constexpr float CloseEnough = 0.1f;
    m_fDurationTime += fTime;
    const float alpha = m_FadeCurve.Evaluate(m_fDurationTime);
    // With a lerpTime of 0.5 and a curve value of 1, an alpha of 0 goes to 0.5, 0.75, 0.875 and so
    // on, so it trails the curve.
    fadeColor.a += (alpha - fadeColor.a) * Clamp01(lerpTime);
    // The fade outlasts the curve until the trailing alpha is within 0.1 of it; the overlay is
    // then no longer drawn.
    if (std::abs(fadeColor.a - alpha) <= CloseEnough && m_fDurationTime >= m_fMaxTime) m_bFading = false;
}

void ScreenFade::OnPostRender(RenderContext& context, const RenderingData&) {
    // Awake tested for a pipeline just once, and one may have been set since.
    if (!m_bFading || !m_FadeMaterial || PipelineAsset::Current()) return;

    static const ShaderId mainColor = "_Color";
    m_FadeMaterial->Set(mainColor, fadeColor);
    context.DrawFullScreen(*m_FadeMaterial, 0);
}

}
