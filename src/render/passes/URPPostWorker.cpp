/*
 * Routes the setup, execution and cleanup of each render pass to the slot of its pass type, which
 * holds the registered renderers and at most one built-in logic. The passes call the static
 * relays, which find the slot through the current worker. Logics are created when a pass reports
 * itself, are updated by the worker each frame and stay in their slots until it is destroyed.
 */
#include "render/passes/URPPostWorker.h"

#include "engine/scene/Destroy.h"
#include "render/passes/CustomPassFeature.h"
#include "render/passes/GrabPassFeature.h"
#include "render/passes/ScreenFadeLogic.h"
#include "render/terrain/TerrainFootShadows.h"
#include "render/terrain/TerrainRenderFoliages.h"

#include <utility>

namespace morvane {

REGISTER(APostLogic)
REGISTER(URPPostWorker)

namespace {
// Names the logic to create for a pass type and the code it receives through SetCode.
struct BuiltInLogic {
    EPostPassType passType;
    const TypeInfo* logicType;
    int code;
};
}

static constexpr BuiltInLogic BuiltInLogics[] = {
    {EPostPassType::Screen, &ScreenFadeLogic::type, 1},
    {EPostPassType::ForceCustomOpaque, &TerrainRenderFoliages::type, 2},
    {EPostPassType::ForceCustomTransparent, &TerrainFootShadows::type, 3},
};

// ---- Logics

URPPostWorker::RenderPost* URPPostWorker::PostOf(EPostPassType passType) {
    const auto index = static_cast<size_t>(passType);
    // A value outside the array, such as Count itself, has no slot, and the callers then do
    // nothing.
    return index < m_vPosts.size() ? &m_vPosts[index] : nullptr;
}

APostLogic* URPPostWorker::FindLogic(EPostPassType passType, const TypeInfo& logicType) {
    const RenderPost* post = PostOf(passType);
    // GetPostPass casts the result statically, so the type has to be checked here.
    return post && post->logic && post->logic->Type().IsA(logicType) ? post->logic.Get() : nullptr;
}

void URPPostWorker::OnCreateRenderPass(APostRenderPass* pass) {
    if (pass && Current()) Current()->RegisterLogics(*pass);
}

void URPPostWorker::RegisterLogics(APostRenderPass& pass) {
    RenderPost* post = PostOf(pass.GetPostPassType());
    if (!post) return;

    // A logic outlives the pipeline, so that a fade goes on when the quality tier changes.
    if (post->logic) {
        // A logic that still has a pass keeps it; a further pass of the same type is adopted just
        // when the old one is gone.
        if (!post->logic->GetPass()) post->logic->SetPass(&pass);
        return;
    }

    for (const BuiltInLogic& builtIn : BuiltInLogics) {
        if (builtIn.passType != pass.GetPostPassType()) continue;

        auto* logic = static_cast<APostLogic*>(builtIn.logicType->create());
        logic->SetPass(&pass);
        logic->SetCode(builtIn.code);
        // Awake can already use the pass and the code, but CastPostPass does not find the logic
        // until it is stored below.
        logic->Awake();
        post->logic = logic;
    }
}

void URPPostWorker::Update(float fFrame) {
    for (const RenderPost& post : m_vPosts)
        if (post.logic) post.logic->Update(fFrame);
}

void URPPostWorker::ClearReset() {
    if (URPPostWorker* worker = Current())
        for (const RenderPost& post : worker->m_vPosts)
            if (post.logic) post.logic->ClearReset();
}

// A logic may be the caller, through one of its listeners, so it is freed later.
void URPPostWorker::OnDestroy() {
    for (RenderPost& post : m_vPosts)
        if (APostLogic* logic = std::exchange(post.logic, nullptr).Get()) {
            logic->Destroy();
            FreeLater(logic);
        }
    AURPPostWorker::OnDestroy();
}

URPPostWorker::~URPPostWorker() {
    // Covers a worker that goes away without OnDestroy; after it, the slots are empty.
    for (const RenderPost& post : m_vPosts) FreeLater(post.logic.Get());
}

// ---- Relays

URPPostWorker::RenderPost* URPPostWorker::PostOf(const APostRenderPass* pass) {
    URPPostWorker* worker = pass ? Current() : nullptr;
    return worker ? worker->PostOf(pass->GetPostPassType()) : nullptr;
}

void URPPostWorker::OnRenderPassSetup(APostRenderPass* pass, RenderTexture* source) {
    RenderPost* post = PostOf(pass);
    if (!post) return;

    post->renderPass.Call(&IPostPassRender::OnSetup, source);
    if (post->logic) post->logic->Setup(*pass, source);
}

void URPPostWorker::OnRenderPassExecude(
    APostRenderPass* pass, CommandBuffer& cmd, RenderContext& context, const RenderingData& renderingData) {
    RenderPost* post = PostOf(pass);
    if (!post) return;

    post->renderPass.Each(
        [&](IPostPassRender& renderer) { renderer.OnRenderPassExecute(cmd, context, renderingData); });
    // The logic is given the pass, as several passes of a type can share it, while the renderers
    // get just the command buffer, the context and the rendering data.
    if (post->logic) post->logic->Excude(*pass, cmd, context, renderingData);
}

void URPPostWorker::OnRenderPassFrameCleanup(APostRenderPass* pass, CommandBuffer& cmd) {
    RenderPost* post = PostOf(pass);
    if (!post) return;

    post->renderPass.Each([&](IPostPassRender& renderer) { renderer.OnFrameCleanup(cmd); });
    if (post->logic) post->logic->FrameCleanup(*pass, cmd);
}

// ---- Renderers and switches

void URPPostWorker::OnRegisterPostRenderPass(IBasePostPassRender* postPass) {
    // The framework's interface is wider than what can be drawn here, so objects that are not an
    // IPostPassRender are ignored.
    auto* renderer = dynamic_cast<IPostPassRender*>(postPass);
    if (RenderPost* post = renderer ? PostOf(renderer->GetPassType()) : nullptr) post->renderPass.Add(renderer);
}

void URPPostWorker::OnUnRegisterPostRenderPass(IBasePostPassRender* postPass) {
    auto* renderer = dynamic_cast<IPostPassRender*>(postPass);
    // The slot is looked up by type again, so a renderer must report the same pass type as when it
    // was added.
    if (RenderPost* post = renderer ? PostOf(renderer->GetPassType()) : nullptr) post->renderPass.Remove(renderer);
}

void URPPostWorker::OnTogglePass(EPostPassType passType, bool enable) {
    // These two types are switched through their features; other types are ignored here.
    if (passType == EPostPassType::DepthPass) DepthPassFeature::OnTogglePass(enable);
    if (passType == EPostPassType::Grab) GrabPassFeature::OnTogglePass(enable);
}

}
