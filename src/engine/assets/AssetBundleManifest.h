#pragma once

#include "engine/scene/EngineObject.h"

#include <vector>

namespace engine {

// What is in a set of bundles and how they hang together. It is the only asset of a bundle of its own.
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
