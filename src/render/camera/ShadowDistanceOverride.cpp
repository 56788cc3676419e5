/*
 * Lets several overrides share one pipeline asset through a common list in which the latest
 * positive distance wins. Set and Restore first work out the asset's own distance, then change the
 * list, then let Apply write the result.
 */
#include "render/camera/ShadowDistanceOverride.h"

#include <algorithm>
#include <vector>

namespace morvane {

// All that are set, the latest last.
static auto& SetOverrides() {
    // Never destroyed, so overrides that end at program exit still find it.
    static auto& overrides = *new std::vector<ShadowDistanceOverride*>;
    return overrides;
}

void ShadowDistanceOverride::Apply(PipelineAsset& pipeline, float ownDistance) {
    pipeline.shadowDistance = ownDistance;
    for (const ShadowDistanceOverride* one : SetOverrides())
        if (one->m_pPipeline.Get() == &pipeline && one->m_fDistance > 0) pipeline.shadowDistance = one->m_fDistance;

    for (ShadowDistanceOverride* one : SetOverrides())
        if (one->m_pPipeline.Get() == &pipeline) {
            // Each override of this asset gets the same pair, so OwnDistance may ask any one of
            // them.
            one->m_fOwnDistance = ownDistance;
            one->m_fShownDistance = pipeline.shadowDistance;
        }
}

// What the quality settings have written meanwhile is the asset's own distance from now on.
float ShadowDistanceOverride::OwnDistance(const PipelineAsset& pipeline) {
    const auto any = std::ranges::find_if(
        SetOverrides(), [&](const ShadowDistanceOverride* one) { return one->m_pPipeline.Get() == &pipeline; });
    // With 50 as own and 80 as shown, reading 80 gives 50, but reading 60 makes 60 the own
    // distance.
    const bool isUntouched = any != SetOverrides().end() && (*any)->m_fShownDistance == pipeline.shadowDistance;
    return isUntouched ? (*any)->m_fOwnDistance : pipeline.shadowDistance;
}

void ShadowDistanceOverride::Set(PipelineAsset& pipeline, float distance) {
    Restore();
    const float ownDistance = OwnDistance(pipeline);
    m_fDistance = distance;
    m_pPipeline = &pipeline;
    SetOverrides().push_back(this);
    Apply(pipeline, ownDistance);
}

void ShadowDistanceOverride::Restore() {
    // Must come before the erase: without a remaining entry the shown distance would pass for the
    // asset's own.
    const float ownDistance = m_pPipeline ? OwnDistance(*m_pPipeline) : 0;
    if (std::erase(SetOverrides(), this) > 0 && m_pPipeline) Apply(*m_pPipeline, ownDistance);
}

}
