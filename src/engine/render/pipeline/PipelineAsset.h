#pragma once

#include "engine/scene/EngineObject.h"

namespace engine {

// The settings of the render pipeline, authored as {"type": "PipelineAsset", "shadowDistance": 30}.
class PipelineAsset : public DataAsset {
    TYPE(PipelineAsset, DataAsset)
public:
    float shadowDistance = 50;
    bool requiresDepthTexture = false;

    static inline Ref<PipelineAsset> defaultAsset;  // of the whole program
    static inline Ref<PipelineAsset> overrideAsset; // of the active quality level or scene; wins over the default

    // Returns null if the game renders without a pipeline.
    static PipelineAsset* Current() { return overrideAsset ? overrideAsset.Get() : defaultAsset.Get(); }

    FIELDS(shadowDistance, requiresDepthTexture)
};

}
