#pragma once

#include "core/Logger.h"
#include "engine/assets/Resources.h"
#include "framework/filesystem/FileSystemUtil.h"

#include <utility>

namespace morvane {

// Returns the asset's object. Logs an error and returns null if the load has failed or the object is not a T.
template<class T> T* CheckedOrigin(const Asset* asset, const std::string& path) {
    T* object = asset ? asset->GetOrigin<T>() : nullptr;
    if (!object) Logger::Error("cannot load " + path);
    return object;
}

// Loads an asset within the call, or logs an error and returns null. Unless the asset is permanent,
// FileSystemUtil::Free may unload it again: use HeldAssets for what must stay.
template<class T> T* LoadNow(const std::string& path, bool isPermanent = false) {
    return CheckedOrigin<T>(FileSystemUtil::LoadAsset(path, false, true, isPermanent), path);
}

// The assets that a module keeps loaded until it releases them.
class HeldAssets {
public:
    // Loads an asset like LoadNow, and holds it.
    template<class T = EngineObject> T* Load(const std::string& path) {
        Asset* asset = FileSystemUtil::LoadAsset(path, false, true, false);
        T* object = CheckedOrigin<T>(asset, path);
        if (object) assets.emplace_back(asset)->Grab();
        return object;
    }

    // Assets that have no other holder are unloaded after `keepSeconds`.
    void Release(float keepSeconds = 0) {
        for (const Ref<Asset>& asset : std::exchange(assets, {}))
            if (asset) asset->Release(keepSeconds);
    }

private:
    std::vector<Ref<Asset>> assets;
};

// Returns the main object of a file in data/Resources, or null. The full host refers to the same objects, but the small
// host of examples and tests does not.
template<class T> T* BuiltIn(const std::string& name) {
    const std::vector<EngineObject*>& objects = theResources.Objects(name);
    return objects.empty() ? nullptr : As<T>(objects.front());
}

}
