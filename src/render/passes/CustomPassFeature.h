#pragma once

#include "render/passes/APostRenderPass.h"

namespace morvane {

// A pass that draws only what the renderers and logics of its type record.
class CustomRenderPass final : public APostRenderPass {
public:
    CustomRenderPass(CustomSettings& settings, EPostPassType type);

    EPostPassType GetPostPassType() const override { return m_ePostType; }
    void Setup(RenderTexture*) override {}
    void Execute(RenderContext& context, const RenderingData& renderingData) override;

private:
    EPostPassType m_ePostType;
};

// Two hooks for one role of camera: before its opaque renderers, and before its transparent ones.
class CustomPassFeature : public APostRenderFeature {
    TYPE(CustomPassFeature, APostRenderFeature)
public:
    CustomSettings customSetting;
    FIELDS(customSetting)

protected:
    void Create() override;
    void AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) override;

private:
    CustomRenderPass* MakeHook(EPostPassType passType, const char* suffix, RenderPassEvent event);

    CustomRenderPass *m_OpaquePass = nullptr, *m_TransparentPass = nullptr;
    EPostPassType m_CustomOpaque{}, m_CustomTransparent{};
};

// Renders "_CameraDepthTexture" before everything else, while the pass type DepthPass is on.
class DepthPassFeature : public APostRenderFeature {
    TYPE(DepthPassFeature, APostRenderFeature)
public:
    PassSettings settings; // only bEnabled and layerMask are read
    FIELDS(settings)

    static inline Ref<DepthPassFeature> ms_pInstance; // the one created last

    bool IsEnable() const { return settings.isEnabled() && AURPPostWorker::IsEnabledPass(EPostPassType::DepthPass); }
    static void OnTogglePass(bool bEnable); // switches the current pipeline asset's own depth texture

protected:
    void Create() override;
    void AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) override;

private:
    DepthOnlyPass* m_DepthPrepass = nullptr;
    ShaderId m_DepthTexture;
};

// A layer-drawing feature that is switched by a pass type.
class ARenderObjects : public RenderObjects {
    TYPE(ARenderObjects, RenderObjects)
public:
    virtual EPostPassType GetPostPassType() const = 0;

protected:
    void AddRenderPasses(PassQueue& queue, const RenderingData& renderingData) override;
};

class OutlineDrawOpaque : public ARenderObjects {
    TYPE(OutlineDrawOpaque, ARenderObjects)
public:
    EPostPassType GetPostPassType() const override { return EPostPassType::OultineOpaque; }
};

class OutlineDrawTransparent : public ARenderObjects {
    TYPE(OutlineDrawTransparent, ARenderObjects)
public:
    EPostPassType GetPostPassType() const override { return EPostPassType::OultineTransparent; }
};

class PlaneShadowDraw : public ARenderObjects {
    TYPE(PlaneShadowDraw, ARenderObjects)
public:
    EPostPassType GetPostPassType() const override { return EPostPassType::PlaneShadow; }
};

}
