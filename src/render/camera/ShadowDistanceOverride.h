#pragma once

#include "core/Engine.h"
#include "engine/render/pipeline/PipelineAsset.h"

namespace morvane {

// Gives a pipeline asset another shadow distance, until Restore or its own end.
class ShadowDistanceOverride {
public:
    ShadowDistanceOverride() = default;
    ShadowDistanceOverride(const ShadowDistanceOverride&) = delete;
    ~ShadowDistanceOverride() { Restore(); }

    void Set(PipelineAsset& pipeline, float distance) { // 0 or less leaves the distance as it is
        if (m_pPipeline.Get() != &pipeline) {
            Restore();
            m_pPipeline = &pipeline;
            m_fBackupDistance = pipeline.shadowDistance;
        }
        if (distance > 0) pipeline.shadowDistance = distance;
    }
    void Restore() {
        if (m_pPipeline) m_pPipeline->shadowDistance = m_fBackupDistance;
        m_pPipeline = nullptr;
    }

private:
    Ref<PipelineAsset> m_pPipeline;
    float m_fBackupDistance = 0;
};

}
