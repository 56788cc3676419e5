/*
 * Groups the permanent assets by how they are named: by direct reference, by path, or as a
 * material paired with a property name. The class only holds these lists and does no loading
 * itself.
 */
#pragma once

#include "engine/render/Material.h"
#include "framework/data/CurrentAsset.h"

namespace morvane {

// Lists the assets that stay loaded for the whole run.
class PermanentAssets : public CurrentAsset<PermanentAssets> {
    TYPE(PermanentAssets, DataAsset)
public:
    struct PathAsset {
        // Only a string, so unlike an entry of Assets it refers to no object.
        std::string asset;
        bool permanent = false;
        FIELDS(asset, permanent)
    };
    struct BuffMaterial {
        Ref<Material> asset;
        std::string propertyName;
        FIELDS(asset, propertyName)
    };

    std::vector<Ref<EngineObject>> Assets;
    std::vector<PathAsset> Paths;
    std::vector<BuffMaterial> BuffMaterials;
    FIELDS(Assets, Paths, BuffMaterials)
};

}
