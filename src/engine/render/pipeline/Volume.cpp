#include "engine/render/pipeline/Volume.h"

#include "engine/base/Log.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/SceneText.h"

namespace engine {

REGISTER(VolumeComponent)
REGISTER(VolumeProfile)
REGISTER(Volume)

VolumeComponent* VolumeProfile::Find(const TypeInfo& type) const {
    for (const auto& component : loaded)
        if (component->Type().IsA(type)) return component.get();
    return nullptr;
}

void VolumeProfile::OnEnable() {
    loaded.clear();
    for (const RawJson& json : components) {
        DataAsset* asset = nullptr;
        const std::string error = ReadDataAsset(json.text, asset);
        if (auto* component = As<VolumeComponent>(asset)) {
            loaded.emplace_back(component);
            continue;
        }

        log::Error("volume profile, " + json.place.Text() + ": " + (asset ? "not a volume component" : error));
        DestroyNow(asset);
    }
}

static std::vector<Volume*>& EnabledVolumes() {
    static auto& volumes = *new std::vector<Volume*>;
    return volumes;
}

VolumeProfile* Volume::ActiveProfile() {
    const auto& volumes = EnabledVolumes();
    for (auto volume = volumes.rbegin(); volume != volumes.rend(); ++volume)
        if ((*volume)->profile) return (*volume)->profile.Get();
    return nullptr;
}

void Volume::OnEnable() { EnabledVolumes().push_back(this); }
void Volume::OnDisable() { std::erase(EnabledVolumes(), this); }

}
