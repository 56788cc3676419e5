#pragma once

#include "world/terrain/TerrainGridLinkOffline.h"
#include "world/terrain/TerrainGridMap.h"

namespace morvane {

// The grid maps of a terrain and the links between them. A copy is a snapshot: what becomes of the original does not
// reach it, so a path search can read it on any thread.
struct TerrainGrids {
    std::vector<std::shared_ptr<TerrainGridMap>> maps;
    OrderedMap<int64_t, TerrainGridLinkOffline> links; // by KeyOf, one for each direction
    OrderedMap<int, std::vector<int>> bridges;         // the numbers of the maps that links lead to, by map

    TerrainGrids() = default;
    TerrainGrids(const TerrainGrids& other) : maps(other.maps), links(other.links), bridges(other.bridges) {
        for (auto& map : maps) map = std::make_shared<TerrainGridMap>(*map);
    }

    TerrainGridMap* FindMap(int id) const;
    // The first map there on that level; or, on any level, the nearest above or below.
    TerrainGridMap* FindMap(const Vector3Int& worldGrid, bool bProjectionClosely) const;

    static int64_t KeyOf(int startMap, int endMap) {
        return static_cast<int64_t>(static_cast<uint64_t>(endMap) << 32 | static_cast<uint32_t>(startMap));
    }
    TerrainGridLinkOffline FindLink(int startMap, int endMap) const;
};

}
