#pragma once

#include "engine/scene/Component.h"

namespace engine {

// Base of the settings of one post-processing effect. The game derives a class for each effect that it has.
class VolumeComponent : public DataAsset {
    TYPE(VolumeComponent, DataAsset)
public:
    bool active = true;
    FIELDS(active)
};

// A set of post-processing settings, authored as {"type": "VolumeProfile", "components": [{"type": "Haze", ...}]}.
class VolumeProfile : public DataAsset {
    TYPE(VolumeProfile, DataAsset)
public:
    VolumeComponent* Find(const TypeInfo& type) const; // the first of that class, or null
    template<class T> T* Get() const { return static_cast<T*>(Find(T::type)); }

    void OnEnable() override;

private:
    std::vector<RawJson> components;
    std::vector<std::unique_ptr<VolumeComponent>> loaded;

    FIELDS(components)
};

// Applies a profile to all cameras with post-processing. Of several enabled volumes, the one enabled last applies.
class Volume : public Component {
    TYPE(Volume, Component)
public:
    Ref<VolumeProfile> profile;

    static VolumeProfile* ActiveProfile(); // null if no enabled volume has a profile

    void OnEnable() override;
    void OnDisable() override;

    FIELDS(profile)
};

}
