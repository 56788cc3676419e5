#pragma once

#include "world/terrain/RunPoint.h"
#include "world/terrain/TerrainGridLinkOffline.h"
#include "world/terrain/TerrainGridMap.h"

namespace morvane {

// The grid maps of a terrain and the links between them.
class TerrainGrids {
public:
    using GridMapPtr = std::shared_ptr<TerrainGridMap>;

    // Returns a copy that later changes do not affect, so a path search can read it on any thread. Release it on the
    // main thread.
    std::shared_ptr<const TerrainGrids> Snapshot() const;

    // A map whose id is already registered is ignored.
    bool AddGridMap(GridMapPtr gridMap);
    bool RemoveGridMap(int id);  // keeps its links
    void ClearGridMaps();        // destroys the maps and drops the links
    void Clear() { *this = {}; } // drops the maps and links, but leaves the maps intact

    const std::vector<GridMapPtr>& GetGridMaps() const { return m_vGridMaps; }
    TerrainGridMap* GetGridMapByID(int id) const;
    // Returns the first map that contains the point on its level, or with `bProjectionClosely` the nearest one on any
    // level.
    TerrainGridMap* GetGridMap(const Vector3Int& worldGrid, bool bProjectionClosely) const;
    // Returns the cell on the highest level at or below a position. Below all levels, this is the lowest one.
    const GridNode& GetGridBelow(const Vector3& worldPos) const;
    bool HasGridMaps() const { return !m_vGridMaps.empty() && TerrainGridSpace::TerrainGridSize != Vector2Int(); }

    // Returns whether a straight way leads over free cells of one map only.
    bool IsWayFree(const FVector3& from, const FVector3& to) const;
    // Drops the points of a searched path that a straight way may pass. Links stay as they are.
    void StraightenPath(std::vector<RunPoint>& points) const;

    // Adds a link for both directions, in place of an earlier one between the two maps. Paths use it only if both maps
    // were added first.
    bool AddTerrainGridLinkOffline(int startMap, int endMap, TerrainGridLinkOffline linkOffline);
    void RemoveTerrainGridLinkOffline(int startMap, int endMap);
    TerrainGridLinkOffline GetTerrainGridLinkOffline(int startMap, int endMap) const;
    // Returns the link whose strip leads over this position, or null.
    const TerrainGridLinkOffline* FindLinkAt(const Vector3& worldPos) const;
    // Returns the ids of the maps that are linked to this one.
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
