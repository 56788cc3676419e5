/*
 * Counts requests for a copy of the screen and serves them all with one texture. ActiveRef updates
 * the static counters and state, AddRenderPasses queues the pass while requests remain, and
 * Execute copies the image and advances the state. That state is either every frame, a countdown
 * of sweeps, or stopped, in which case the last image stays in use. Being static, it outlives the
 * feature, so a feature created later picks up requests already made. After the last release, a
 * timer frees the texture.
 */
#include "render/passes/GrabPassFeature.h"

#include "config/settings/GlobalDefaultResources.h"
#include "engine/base/Assign.h"
#include "engine/device/Device.h"
#include "engine/render/pipeline/CameraLoop.h"
#include "engine/render/TemporaryTextures.h"
#include "framework/module/ModuleManager.h"
#include "framework/module/TimerManager.h"

#include <utility>

namespace morvane {

REGISTER(GrabPassFeature)

// ---- The pass

GrabRenderPass::GrabRenderPass(CustomSettings& settings) : m_GrabSetting(dynamic_cast<GrabPassSettings*>(&settings)) {
    // With settings of another type the cast gives null; the pass then keeps its default event,
    // and Execute returns at once.
    if (m_GrabSetting) renderPassEvent = m_GrabSetting->renderEvent;
    if (theDevice.CanRenderTo(TextureFormat::ETC1)) m_GraphicFormat = TextureFormat::ETC1;
    else if (theDevice.CanRenderTo(TextureFormat::ETC2)) m_GraphicFormat = TextureFormat::ETC2;
    OnInit(&settings);
}

void GrabRenderPass::SetActive(bool bActive, float renderScale, bool bAutoBlur) {
    m_bAutoBlur = bAutoBlur;
    // Repeated calls with the same state end here, so AddRenderPasses can call this for every
    // camera without restarting the timer or changing the scale.
    if (!Assign(m_bActived, bActive)) return;

    if (bActive) {
        m_RenderScale = renderScale < 0 && m_GrabSetting ? m_GrabSetting->renderScale : renderScale;
        return;
    }

    // A restarted timer would keep its function, which may be that of an earlier pass.
    constexpr std::string_view Timer = "GrabPassRelease";
    constexpr int KeptMilliseconds = 2000;
    AFrameworkBase* framework = ModuleManager::mainModule();
    // Removing the old timer also restarts the wait: a pass deactivated again after one second
    // keeps its image for two more.
    TimerManager::UnRegisterTimer(framework, Timer);
    TimerManager::RegisterTimer(
        framework, Timer, {this, &GrabRenderPass::OnReleaseTimer}, KeptMilliseconds, 1, false, /*bTimeScale*/ false);
}

void GrabRenderPass::OnReleaseTimer(int, const UserData&) {
    // Reactivation does not cancel the timer, so it may fire while the image is in use again.
    if (m_bActived) return;

    ReleaseTexture();
    GrabPassFeature::CullingMask(0);
    GrabPassFeature::GrabStat(GrabPassFeature::Stopped);
}

void GrabRenderPass::ReleaseTexture() {
    // The temporary Ref returned by std::exchange lives until the end of this statement, so the
    // raw pointer stays valid during the release.
    TemporaryTextures::Release(std::exchange(m_pGrabRT, nullptr).Get());
    if (m_GrabSetting && !m_GrabSetting->textureID.empty())
        theShaderGlobals.properties.Set(m_GrabSetting->textureID, Ref<Texture>(GlobalDefaultResources::GrayTexture()));
}

void GrabRenderPass::Setup(RenderTexture* src) {
    APostRenderPass::Setup(src);
    m_Source = src;
}

void GrabRenderPass::FitTexture(const RenderingData& renderingData) {
    constexpr int LargestSide = 4096;
    auto scaled = [&](int side) {
        // A scale of 0.5 turns 1920 x 1080 into 960 x 540, and a scale of 0 still gives one pixel.
        return std::clamp(ToInteger<int>(static_cast<float>(side) * m_RenderScale), 1, LargestSide);
    };
    const int width = scaled(renderingData.width), height = scaled(renderingData.height);
    if (m_pGrabRT && m_pGrabRT->Width() == width && m_pGrabRT->Height() == height) return;

    TemporaryTextures::Release(m_pGrabRT.Get());
    m_pGrabRT = &TemporaryTextures::Get("GrabPass", width, height, m_GraphicFormat);
}

void GrabRenderPass::Copy(RenderContext& context) {
    const PooledCommandBuffer cmd("GrabPass");
    Material* blur = m_bAutoBlur ? m_GrabSetting->blurMat.Get() : nullptr;
    // The request's own material takes precedence over the automatic blur.
    if (Material* own = GrabPassFeature::PassMaterial()) cmd->Blit(m_Source.Get(), m_pGrabRT.Get(), own);
    else cmd->Blit(m_Source.Get(), m_pGrabRT.Get(), blur, blur ? 0 : -1);
    cmd->SetGlobalTexture(m_GrabSetting->textureID, m_pGrabRT.Get());
    context.ExecuteCommandBuffer(*cmd);
}

void GrabRenderPass::Execute(RenderContext& context, const RenderingData& renderingData) {
    const Camera& camera = renderingData.camera;
    // The negated comparison rejects NaN as well as negative scales. Copy relies on the check of
    // m_GrabSetting, which it dereferences unchecked.
    if (!m_GrabSetting || !IsActived() || !m_bActived || !(m_RenderScale >= 0) || IsToolCamera(camera)) return;

    // A frozen grab keeps its texture even if the screen's size changes: a new one would stay empty.
    const int state = GrabPassFeature::GrabStat();
    if (state >= GrabPassFeature::EveryFrame) {
        FitTexture(renderingData);
        Copy(context);
    }

    // Each camera strikes its layers off the list. With layers 6 requested, a camera that sees 2
    // leaves 4, and the sweep goes on until another camera covers 4. A list of 0 is finished by
    // the first camera.
    const int layersLeft = GrabPassFeature::GrabStatMaskFlag() & static_cast<int>(~camera.cullingMask);
    GrabPassFeature::GrabStatMaskFlag(layersLeft);
    // The last sweep must jump from 1 to Stopped, since counting down to 0 would mean EveryFrame.
    if (state >= 1 && layersLeft == 0) GrabPassFeature::GrabStat(state == 1 ? GrabPassFeature::Stopped : state - 1);
}

// ---- The feature

GrabPassFeature* GrabPassFeature::getInstance() {
    return ms_instnace && ms_instnace->IsCreated() ? ms_instnace.Get() : nullptr;
}

void GrabPassFeature::Create() {
    ms_instnace = this;
    m_ScriptablePass = &MakePassOf<GrabRenderPass>(settings);
    // A new pass starts inactive, so requests that are still open have to activate it.
    m_ScriptablePass->SetActive(ms_bActiveRef > 0, ms_fGrabRenderScale, false);
    OnTogglePass(true); // a frozen image was released with the previous pass
}

void GrabPassFeature::AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) {
    const uint32_t mask = ms_nCullingMask > 0 ? static_cast<uint32_t>(ms_nCullingMask) : settings.layerMask;
    if (ms_bActiveRef <= 0 || !settings.isEnabled() || IsToolCamera(renderingData.camera)) return;
    if (!(mask & renderingData.camera.cullingMask) || !AURPPostWorker::IsEnabledPass(EPostPassType::Grab)) return;

    // A request made while the feature was switched off never reached the pass, so the activation
    // is repeated here.
    m_ScriptablePass->SetActive(true, ms_fGrabRenderScale, ms_bGrabAutoBlur);
    SetupAndEnqueue(*m_ScriptablePass, queue, renderingData);
}

// ---- Requests

Material* GrabPassFeature::CurGrabMaterial() {
    if (ms_pPassMaterial) return ms_pPassMaterial.Get();
    return getInstance() ? getInstance()->settings.blurMat.Get() : nullptr;
}

void GrabPassFeature::SetBlurStrength(float strength) {
    static const ShaderId id = "_Strength";
    Material* material = CurGrabMaterial();
    if (material && material->HasProperty(id)) material->Set(id, strength);
}

void GrabPassFeature::ActiveRef(bool bActive, float renderScale, int nCullingMask, bool bGrabAlways, bool bAutoBlur,
    Material* passMaterial, const AnimationCurve*) {
    if (bActive) CameraLoop::UpdateFeatures(); // a pipeline that was set in this frame has no passes yet
    ms_bActiveRef += bActive ? 1 : -1;
    // The count of requests is updated first because it is the upper limit here: there can't be
    // more permanent requests than requests.
    ms_nGrabAlways = std::clamp(ms_nGrabAlways + (bActive && bGrabAlways), 0, std::max(ms_bActiveRef, 0));
    if (!bActive) FreezeUnlessAlways();

    // The remaining users keep their blur and their material.
    const bool isNewUser = bActive || ms_bActiveRef <= 0;
    if (isNewUser) {
        ms_bGrabAutoBlur = bAutoBlur;
        ms_fGrabRenderScale = renderScale;
    }

    GrabPassFeature* feature = getInstance();
    if (!feature || !feature->isActive) {
        ms_pPassMaterial = nullptr;
        ms_nCullingMask = 0;
        // The mask was just cleared, so this sweep falls back on the settings' layers once the
        // feature runs.
        if (bActive) StartSweep();
        return;
    }

    // This comes before Arm, which sets the blur strength on the material in effect.
    if (isNewUser) ms_pPassMaterial = passMaterial;
    if (bActive && ms_bActiveRef > 0) feature->Arm(nCullingMask);
    feature->m_ScriptablePass->SetActive(ms_bActiveRef > 0, ms_fGrabRenderScale, ms_bGrabAutoBlur);
}

void GrabPassFeature::Arm(int nCullingMask) {
    SetBlurStrength(1);

    // A request that returns with the same mask before the timer fires still finds the image and
    // needs no new sweep.
    const bool hasNoImage = ms_bActiveRef == 1 && !m_ScriptablePass->GetRenderRT();
    // FreezeUnlessAlways does nothing at the last release, so EveryFrame can survive until the
    // next request, which would otherwise inherit it.
    const bool isLeftRunning = ms_nGrabStat == EveryFrame && ms_nGrabAlways == 0; // for a request that has ended
    if (nCullingMask != ms_nCullingMask || hasNoImage || isLeftRunning) {
        ms_nCullingMask = nCullingMask;
        StartSweep();
    }
    if (ms_nGrabAlways > 0) ms_nGrabStat = EveryFrame;
}

void GrabPassFeature::StartSweep() {
    ms_nGrabStatMaskFlag = ms_nCullingMask;
    ms_nGrabStat = ms_nGrabAlways > 0 ? EveryFrame : 1;
}

void GrabPassFeature::FreezeUnlessAlways() {
    if (ms_nGrabStat != EveryFrame || ms_nGrabAlways > 0 || ms_bActiveRef <= 0) return;

    // The remaining users keep the last image if there is one; otherwise one more sweep has to
    // make it.
    if (getInstance() && getInstance()->m_ScriptablePass->GetRenderRT()) {
        ms_nGrabStat = Stopped;
        ms_nGrabStatMaskFlag = 0;
    } else StartSweep();
}

void GrabPassFeature::OnTogglePass(bool) {
    if (ms_bActiveRef > 0) StartSweep();
}

}
