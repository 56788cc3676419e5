#pragma once

#include "engine/math/AnimationCurve.h"
#include "render/passes/APostRenderPass.h"

namespace morvane {

struct GrabPassSettings : PassSettings {
    using Base = PassSettings;
    std::string textureID; // the name of the global texture
    Ref<Material> blurMat;
    float renderScale = 1; // of the grab texture, for requests with a negative scale
    FIELDS(textureID, blurMat, renderScale)

    bool isEnabled() const override { return bEnabled && !textureID.empty(); }
};

// Copies the camera's image into a temporary texture, which it keeps until two seconds after its deactivation.
class GrabRenderPass final : public APostRenderPass {
public:
    explicit GrabRenderPass(CustomSettings& settings);

    void SetActive(bool bActive, float renderScale, bool bAutoBlur); // the scale counts only when it is activated
    RenderTexture* GetRenderRT() const { return m_pGrabRT.Get(); }

    EPostPassType GetPostPassType() const override { return EPostPassType::Grab; }
    void Setup(RenderTexture* src) override;
    void Execute(RenderContext& context, const RenderingData& renderingData) override;
    void Dispose() override { ReleaseTexture(); }

private:
    void FitTexture(const RenderingData& renderingData);
    void Copy(RenderContext& context);
    void ReleaseTexture();
    void OnReleaseTimer(int timerId, const UserData& param);

    GrabPassSettings* m_GrabSetting;
    bool m_bActived = false, m_bAutoBlur = false;
    float m_RenderScale = -1;
    Ref<RenderTexture> m_Source; // null for the screen
    Ref<RenderTexture> m_pGrabRT;
    TextureFormat m_GraphicFormat = TextureFormat::RGBA32;
};

// Publishes a copy of the screen, often blurred, as a global texture for as long as it is requested; see GrabPasser.
// All requests share one grab. It either runs in every frame, or once over the requested cameras and then stays frozen.
// A pane in the world that shows the grab is itself in the next one, unless only cameras draw it that the mask leaves
// out.
class GrabPassFeature : public APostRenderFeature {
    TYPE(GrabPassFeature, APostRenderFeature)
public:
    // Values of GrabStat. A positive one is the number of sweeps over the requested cameras that are still to come.
    static constexpr int Stopped = -1, EveryFrame = 0;

    GrabPassSettings settings;
    FIELDS(settings)

    static GrabPassFeature* getInstance(); // null unless the pipeline in use has one

    // Takes or releases one request. A mask of 0 or less stands for the settings' layer mask.
    static void ActiveRef(bool bActive, float renderScale, int nCullingMask, bool bGrabAlways, bool bAutoBlur,
        Material* passMaterial, const AnimationCurve* blurCurve = nullptr);
    // Call it before the release of a request that was made with bGrabAlways: a release does not tell which one ends.
    static void EndGrabAlways() { --ms_nGrabAlways; }
    static void OnTogglePass(bool bEnable); // in either direction: grabs once more, if requested

    static int CullingMask() { return ms_nCullingMask; }
    static void CullingMask(int mask) { ms_nCullingMask = mask; }
    static int GrabStatMaskFlag() { return ms_nGrabStatMaskFlag; } // the layers that the sweep has yet to grab
    static void GrabStatMaskFlag(int flag) { ms_nGrabStatMaskFlag = flag; }
    static int GrabStat() { return ms_nGrabStat; }
    static void GrabStat(int state) { ms_nGrabStat = state; }
    static Material* PassMaterial() { return ms_pPassMaterial.Get(); }
    static Material* CurGrabMaterial();          // the request's material, else the settings' blur, else null
    static void SetBlurStrength(float strength); // "_Strength" of that material, if it has the property

protected:
    void Create() override;
    void AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) override;

private:
    void Arm(int nCullingMask);
    static void StartSweep();
    static void FreezeUnlessAlways();

    static inline int ms_bActiveRef = 0;  // the number of requests
    static inline int ms_nGrabAlways = 0; // those of them that want every frame
    static inline int ms_nCullingMask = 0, ms_nGrabStat = EveryFrame, ms_nGrabStatMaskFlag = 0;
    static inline float ms_fGrabRenderScale = -1;
    static inline bool ms_bGrabAutoBlur = false;
    static inline Ref<Material> ms_pPassMaterial;
    static inline Ref<GrabPassFeature> ms_instnace;

    GrabRenderPass* m_ScriptablePass = nullptr;
};

}
