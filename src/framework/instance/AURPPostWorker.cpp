/*
 * Keeps one bit per render pass in the current worker and leaves the actual switching to the
 * derived class, which is told through OnTogglePass. Awake makes a worker the current one and
 * OnDestroy clears it. Without a current worker, the setters and registrations do nothing and
 * every pass reads as disabled.
 */
#include "framework/instance/AURPPostWorker.h"

#include <utility>

namespace morvane {

REGISTER(AURPPostWorker)

static uint32_t BitOf(EPostPassType passType) { return 1u << static_cast<int>(passType); }

void AURPPostWorker::Awake() {
    sm_pInstance = this;
    m_nEnablePass = ~0u;
}

void AURPPostWorker::OnDestroy() {
    sm_pInstance = nullptr;
    m_nEnablePass = ~0u;
}

void AURPPostWorker::SetPassFlags(uint32_t passFlags) {
    if (!sm_pInstance) return;

    // XOR leaves the bits that differ: going from binary 0110 to 0011 gives 0101, so pass 0 is
    // switched on, pass 2 off, and pass 1 hears nothing.
    const uint32_t changed = std::exchange(sm_pInstance->m_nEnablePass, passFlags) ^ passFlags;
    for (auto type = EPostPassType(); type < EPostPassType::Count; type = EPostPassType(static_cast<int>(type) + 1))
        if (changed & BitOf(type)) sm_pInstance->OnTogglePass(type, passFlags & BitOf(type));
}

// Unlike SetPassFlags, this notifies the worker even if the pass is already in that state.
void AURPPostWorker::EnablePass(EPostPassType passType, bool enable) {
    if (!sm_pInstance) return;

    uint32_t& flags = sm_pInstance->m_nEnablePass;
    flags = enable ? flags | BitOf(passType) : flags & ~BitOf(passType);
    sm_pInstance->OnTogglePass(passType, enable);
}

bool AURPPostWorker::IsEnabledPass(EPostPassType passType) {
    return sm_pInstance && passType != EPostPassType::Count && (sm_pInstance->m_nEnablePass & BitOf(passType));
}

void AURPPostWorker::RegisterPostRenderPass(IBasePostPassRender* postPass) {
    if (sm_pInstance) sm_pInstance->OnRegisterPostRenderPass(postPass);
}

void AURPPostWorker::UnRegisterPostRenderPass(IBasePostPassRender* postPass) {
    if (sm_pInstance) sm_pInstance->OnUnRegisterPostRenderPass(postPass);
}

}
