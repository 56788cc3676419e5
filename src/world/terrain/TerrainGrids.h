#pragma once

#include "world/terrain/TerrainGridLinkOffline.h"
#include "world/terrain/TerrainGridMap.h"

namespace morvane {

// The grid maps of a terrain and the links between them.
class TerrainGrids {
public:
    using GridMapPtr = std::shared_ptr<TerrainGridMap>;

    // What becomes of the grids does not reach it, so a path search can read it on any thread. To be let go of on the
    // main thread.
    std::shared_ptr<const TerrainGrids> Snapshot() const;

    // A map whose number is taken is left out.
    bool AddGridMap(GridMapPtr gridMap);
    bool RemoveGridMap(int id); // its links stay
    void ClearGridMaps();
    void Clear() { m_vGridMaps.clear(), m_vTerrainGridOfflines.Clear(); }

    const std::vector<GridMapPtr>& GetGridMaps() const { return m_vGridMaps; }
    TerrainGridMap* GetGridMapByID(int id) const;
    // The first map there on that level; or, on any level, the nearest above or below.
    TerrainGridMap* GetGridMap(const Vector3Int& worldGrid, bool bProjectionClosely) const;
    bool HasGridMaps() const { return !m_vGridMaps.empty() && TerrainGridSpace::TerrainGridSize != Vector2Int(); }

    // One link leads both ways. The maps must be there already for paths to use it.
    bool AddTerrainGridLinkOffline(int startMap, int endMap, TerrainGridLinkOffline linkOffline);
    void RemoveTerrainGridLinkOffline(int startMap, int endMap);
    TerrainGridLinkOffline GetTerrainGridLinkOffline(int startMap, int endMap) const;
    // The numbers of the maps that links lead to.
    const std::vector<int>& GetBridgeTerrainGridMaps(int mapID) const;

private:
    static uint64_t KeyOf(int startMap, int endMap) {
        return static_cast<uint64_t>(endMap) << 32 | static_cast<uint32_t>(startMap);
    }

    std::vector<GridMapPtr> m_vGridMaps;
    OrderedMap<uint64_t, TerrainGridLinkOffline> m_vTerrainGridOfflines;
    OrderedMap<int, std::vector<int>> m_vBridgeTerrainGridMaps;
};

}
