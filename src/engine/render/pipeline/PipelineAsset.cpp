/*
 * Turns the features' raw JSON into live objects when the asset is enabled, and destroys them with
 * it. Entries that cannot be read are left out, and the others keep their authored order.
 */
#include "engine/render/pipeline/PipelineAsset.h"

#include "engine/render/pipeline/EmbeddedAsset.h"
#include "engine/render/pipeline/RenderFeature.h"
#include "engine/scene/Destroy.h"

namespace engine {

REGISTER(PipelineAsset)

void PipelineAsset::OnEnable() {
    for (const RawJson& json : features)
        if (auto* feature = ReadEmbeddedAsset<RenderFeature>(json, "pipeline asset", "render feature"))
            AddFeature(*feature);
}

void PipelineAsset::AddFeature(RenderFeature& feature) { loaded.push_back(&feature); }

// Accepts derived types too, and the type check is what makes GetFeature's static_cast valid.
RenderFeature* PipelineAsset::FindFeature(const TypeInfo& featureType) const {
    for (const Ref<RenderFeature>& feature : loaded)
        if (feature && feature->Type().IsA(featureType)) return feature.Get();
    return nullptr;
}

void PipelineAsset::OnDestroy() {
    for (const Ref<RenderFeature>& feature : loaded) DestroyNow(feature.Get());
}

// Covers an asset that is deleted without a call to OnDestroy.
PipelineAsset::~PipelineAsset() { PipelineAsset::OnDestroy(); }

}
