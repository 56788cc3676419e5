#include "world/terrain/TerrainGrids.h"

namespace morvane {

TerrainGridMap* TerrainGrids::FindMap(int id) const {
    auto found = std::ranges::find(maps, id, [](auto& map) { return map->GetID(); });
    return found == maps.end() ? nullptr : found->get();
}

TerrainGridMap* TerrainGrids::FindMap(const Vector3Int& worldGrid, bool bProjectionClosely) const {
    TerrainGridMap* nearest = nullptr;
    int least = 0, levels;
    for (auto& map : maps) {
        if (!map->GetProjectionClosely(worldGrid, levels)) continue;
        if (!bProjectionClosely && levels == 0) return map.get();
        if (bProjectionClosely && (!nearest || levels <= least)) nearest = map.get(), least = levels;
    }
    return nearest;
}

TerrainGridLinkOffline TerrainGrids::FindLink(int startMap, int endMap) const {
    const TerrainGridLinkOffline* link = links.Find(KeyOf(startMap, endMap));
    return link ? *link : TerrainGridLinkOffline();
}

}
