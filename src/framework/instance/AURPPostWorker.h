#pragma once

#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

// The render passes of the game.
enum class EPostPassType : int {
    BlackCustomOpaque,
    BlackCustomTransparent,
    ForceCustomOpaque,
    ForceCustomTransparent,
    EffectCustomOpaque,
    EffectCustomTransparent,
    Grab,
    Screen,
    Vignette,
    OultineOpaque,
    OultineTransparent,
    PlaneShadow,
    DepthPass,
    Count
};

struct IBasePostPassRender {
    virtual EPostPassType GetPassType() = 0;
};

// Switches render passes on and off; initially all are on. The static functions act on the current worker, if there is
// one.
class AURPPostWorker : public AModule, public IUpdate {
    TYPE(AURPPostWorker, AModule)
public:
    static AURPPostWorker* getInstance() { return sm_pInstance.Get(); }
    static void SetPassFlags(uint32_t passFlags); // one bit per EPostPassType
    static void EnablePass(EPostPassType passType, bool enable);
    static bool IsEnabledPass(EPostPassType passType);
    // The framework calls these for every listener that implements IBasePostPassRender.
    static void RegisterPostRenderPass(IBasePostPassRender* postPass);
    static void UnRegisterPostRenderPass(IBasePostPassRender* postPass);

    void Awake() override;
    void OnDestroy() override;

protected:
    virtual void OnTogglePass(EPostPassType passType, bool enable) = 0;
    virtual void OnRegisterPostRenderPass(IBasePostPassRender* postPass) = 0;
    virtual void OnUnRegisterPostRenderPass(IBasePostPassRender* postPass) = 0;

private:
    static inline Ref<AURPPostWorker> sm_pInstance;
    uint32_t m_nEnablePass = ~0u;
};

}
