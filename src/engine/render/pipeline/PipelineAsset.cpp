#include "engine/render/pipeline/PipelineAsset.h"

#include "engine/base/Log.h"
#include "engine/render/pipeline/RenderFeature.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/SceneText.h"

namespace engine {

REGISTER(PipelineAsset)

void PipelineAsset::OnEnable() {
    for (const RawJson& json : features) {
        DataAsset* asset = nullptr;
        const std::string error = ReadDataAsset(json.text, asset);
        if (auto* feature = As<RenderFeature>(asset)) {
            AddFeature(*feature);
            continue;
        }

        log::Error("pipeline asset, " + json.place.Text() + ": " + (asset ? "not a render feature" : error));
        DestroyNow(asset);
    }
}

void PipelineAsset::AddFeature(RenderFeature& feature) { loaded.push_back(&feature); }

RenderFeature* PipelineAsset::FindFeature(const TypeInfo& featureType) const {
    for (const Ref<RenderFeature>& feature : loaded)
        if (feature && feature->Type().IsA(featureType)) return feature.Get();
    return nullptr;
}

void PipelineAsset::OnDestroy() {
    for (const Ref<RenderFeature>& feature : loaded) DestroyNow(feature.Get());
}

PipelineAsset::~PipelineAsset() { PipelineAsset::OnDestroy(); }

}
