#include "render/camera/ShadowDistanceOverride.h"

#include <algorithm>
#include <vector>

namespace morvane {

// All that are set, the latest last.
static auto& SetOverrides() {
    static auto& overrides = *new std::vector<ShadowDistanceOverride*>;
    return overrides;
}

void ShadowDistanceOverride::Apply(PipelineAsset& pipeline, float ownDistance) {
    pipeline.shadowDistance = ownDistance;
    for (const ShadowDistanceOverride* one : SetOverrides())
        if (one->m_pPipeline.Get() == &pipeline && one->m_fDistance > 0) pipeline.shadowDistance = one->m_fDistance;
}

void ShadowDistanceOverride::Set(PipelineAsset& pipeline, float distance) {
    Restore();
    const auto other = std::ranges::find_if(
        SetOverrides(), [&](const ShadowDistanceOverride* one) { return one->m_pPipeline.Get() == &pipeline; });
    m_fOwnDistance = other == SetOverrides().end() ? pipeline.shadowDistance : (*other)->m_fOwnDistance;
    m_fDistance = distance;
    m_pPipeline = &pipeline;

    SetOverrides().push_back(this);
    Apply(pipeline, m_fOwnDistance);
}

void ShadowDistanceOverride::Restore() {
    if (std::erase(SetOverrides(), this) > 0 && m_pPipeline) Apply(*m_pPipeline, m_fOwnDistance);
}

}
