#pragma once

#include "engine/scene/EngineObject.h"

namespace engine {

class RenderFeature;

// The settings and features of the render pipeline, authored as
// {"type": "PipelineAsset", "shadowDistance": 30, "features": [{"type": "RenderObjects", ...}]}.
class PipelineAsset : public DataAsset {
    TYPE(PipelineAsset, DataAsset)
public:
    float shadowDistance = 50;
    bool requiresDepthTexture = false;

    static inline Ref<PipelineAsset> defaultAsset;  // of the whole program
    static inline Ref<PipelineAsset> overrideAsset; // of the active quality level or scene; wins over the default

    // Returns null if the game renders without a pipeline.
    static PipelineAsset* Current() { return overrideAsset ? overrideAsset.Get() : defaultAsset.Get(); }

    const std::vector<Ref<RenderFeature>>& Features() const { return loaded; }
    template<class T> T* GetFeature() const { return static_cast<T*>(FindFeature(T::type)); } // the first, or null
    // Takes ownership. If the pipeline is in use, the feature works after CameraLoop::RebuildFeatures.
    void AddFeature(RenderFeature& feature);

    void OnEnable() override;
    void OnDestroy() override;
    ~PipelineAsset() override;

private:
    RenderFeature* FindFeature(const TypeInfo& featureType) const;

    std::vector<RawJson> features;
    std::vector<Ref<RenderFeature>> loaded;

    FIELDS(shadowDistance, requiresDepthTexture, features)
};

}
