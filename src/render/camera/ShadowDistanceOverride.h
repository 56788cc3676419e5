#pragma once

#include "core/Engine.h"
#include "engine/render/pipeline/PipelineAsset.h"

namespace morvane {

// Gives a shared pipeline asset another shadow distance, until Restore or its own end. Of several on one asset, the one
// that was set last counts. Without any, the asset has its own distance again.
class ShadowDistanceOverride {
public:
    ShadowDistanceOverride() = default;
    ShadowDistanceOverride(const ShadowDistanceOverride&) = delete;
    ~ShadowDistanceOverride() { Restore(); }

    void Set(PipelineAsset& pipeline, float distance); // 0 or less leaves the distance as it is
    void Restore();

private:
    static void Apply(PipelineAsset& pipeline, float ownDistance);
    static float OwnDistance(const PipelineAsset& pipeline);

    Ref<PipelineAsset> m_pPipeline;
    float m_fDistance = 0;
    float m_fOwnDistance = 0, m_fShownDistance = 0; // the asset's without overrides, and with all that are set
};

}
