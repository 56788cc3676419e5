#pragma once

#include "engine/scene/EngineObject.h"

#include <vector>

namespace engine {

// Lists a set of bundles and their dependencies. It is stored as the only asset of a separate bundle.
class AssetBundleManifest : public DataAsset {
    TYPE(AssetBundleManifest, DataAsset)
public:
    struct Entry {
        std::string name;
        std::string hash;                      // the MD5 of the bundle's file
        std::vector<std::string> dependencies; // the bundles whose assets it refers to
        bool operator==(const Entry&) const = default;
        FIELDS(name, hash, dependencies)
    };
    std::vector<Entry> bundles;
    FIELDS(bundles)
};

}
