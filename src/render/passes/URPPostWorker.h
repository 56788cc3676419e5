#pragma once

#include "engine/base/Event.h"
#include "render/passes/APostRenderPass.h"

#include <array>

namespace morvane {

// What the game's scripts draw through the passes of one type. Register it with the framework, or with
// AURPPostWorker::RegisterPostRenderPass. It must be a Tracked object, and is dropped when it is destroyed.
struct IPostPassRender : IBasePostPassRender {
    virtual void OnSetup(RenderTexture* source) = 0; // not called for the passes of a CustomPassFeature
    virtual void OnRenderPassExecute(
        CommandBuffer& cmd, RenderContext& context, const RenderingData& renderingData) = 0;
    virtual void OnFrameCleanup(CommandBuffer& cmd) = 0;
};

// Base of what the system itself draws through the passes of one type. The worker creates and owns the logics.
class APostLogic : public Object {
    TYPE(APostLogic, Object)
public:
    void SetCode(int code) { m_nHashCode = code; }
    int GetCode() const { return m_nHashCode; }
    void SetPass(APostRenderPass* pass) { m_RenderPass = pass; }
    APostRenderPass* GetPass() const { return m_RenderPass.Get(); }

    virtual void Awake() {}
    void Destroy() override { m_RenderPass = nullptr; }
    virtual void ClearReset() {}
    virtual void Setup(APostRenderPass& /*pass*/, RenderTexture* /*source*/) {}
    virtual void Update(float /*fFrame*/) {} // every frame, also while its pass type is switched off
    virtual void Excude(APostRenderPass&, CommandBuffer&, RenderContext&, const RenderingData&) {}
    virtual void FrameCleanup(APostRenderPass& /*pass*/, CommandBuffer& /*cmd*/) {}

protected:
    int m_nHashCode = 0;
    Ref<APostRenderPass> m_RenderPass; // the first pass of its type in the pipeline
};

// Connects the game's passes with what is drawn through them: for each pass type, first the registered renderers, then
// the built-in logic. A logic is created with the first pass of its type, so the worker must be awake before the
// pipeline creates its passes; see CameraLoop::RebuildFeatures.
class URPPostWorker : public AURPPostWorker {
    TYPE(URPPostWorker, AURPPostWorker)
public:
    ~URPPostWorker() override;

    // The first logic of the type that is a T, or null.
    template<class T> T* GetPostPass(EPostPassType passType) { return static_cast<T*>(FindLogic(passType, T::type)); }
    template<class T> static T* CastPostPass(EPostPassType passType) {
        return Current() ? Current()->GetPostPass<T>(passType) : nullptr;
    }
    static void ClearReset(); // returns every logic to its idle state

    // Called by the passes. They do nothing without a pass or a current worker.
    static void OnCreateRenderPass(APostRenderPass* pass);
    static void OnRenderPassSetup(APostRenderPass* pass, RenderTexture* source);
    static void OnRenderPassExecude(
        APostRenderPass* pass, CommandBuffer& cmd, RenderContext& context, const RenderingData& renderingData);
    static void OnRenderPassFrameCleanup(APostRenderPass* pass, CommandBuffer& cmd);

    void OnDestroy() override;
    void Update(float fFrame) override;

protected:
    void OnTogglePass(EPostPassType passType, bool enable) override;
    void OnRegisterPostRenderPass(IBasePostPassRender* postPass) override;
    void OnUnRegisterPostRenderPass(IBasePostPassRender* postPass) override;

private:
    struct RenderPost {
        Listeners<IPostPassRender> renderPass;
        Ref<APostLogic> logic; // no type has more than one
    };

    static URPPostWorker* Current() { return As<URPPostWorker>(getInstance()); }
    static RenderPost* PostOf(const APostRenderPass* pass);
    RenderPost* PostOf(EPostPassType passType);
    APostLogic* FindLogic(EPostPassType passType, const TypeInfo& logicType);
    void RegisterLogics(APostRenderPass& pass);

    std::array<RenderPost, static_cast<size_t>(EPostPassType::Count)> m_vPosts;
};

}
