/*
 * Builds a profile's settings objects from their JSON and finds the active profile through a list
 * of the enabled volumes.
 */
#include "engine/render/pipeline/Volume.h"

#include "engine/render/pipeline/EmbeddedAsset.h"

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
    // Enabling again frees the old components, so pointers from an earlier Find or Get must not be
    // kept.
    loaded.clear();
    for (const RawJson& json : components)
        if (auto* component = ReadEmbeddedAsset<VolumeComponent>(json, "volume profile", "volume component"))
            loaded.emplace_back(component);
}

static std::vector<Volume*>& EnabledVolumes() {
    static auto& volumes = *new std::vector<Volume*>;
    return volumes;
}

VolumeProfile* Volume::ActiveProfile() {
    const auto& volumes = EnabledVolumes();
    // A volume without a profile is passed over, so one enabled before it can still apply.
    for (auto volume = volumes.rbegin(); volume != volumes.rend(); ++volume)
        if ((*volume)->profile) return (*volume)->profile.Get();
    return nullptr;
}

void Volume::OnEnable() { EnabledVolumes().push_back(this); }
void Volume::OnDisable() { std::erase(EnabledVolumes(), this); }

}
