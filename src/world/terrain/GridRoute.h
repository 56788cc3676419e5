#pragma once

#include "world/terrain/AStarSearchMap.h"
#include "world/terrain/TerrainGrids.h"

namespace morvane {

// The first half of a path search: over which grid maps and links the way goes. Keeps its memory from search to search.
class GridRoute {
public:
    // A grid map on the way, and where the way enters and leaves it, on the grid of the world.
    struct SearchMap {
        const TerrainGridMap* gridMap;
        Vector3Int start, end;
        uint32_t f = 0, g = 0; // the cost in all, and so far
        int parent = None;     // the map before it
        bool isClosed = false;
    };

    ESearchResult Search(const TerrainGrids& grids, const TerrainGridMap& startMap, const Vector3Int& start,
        const TerrainGridMap& endMap, const Vector3Int& end, uint32_t blockFlags);
    const std::vector<SearchMap>& Maps() const { return route; } // from the last back to the first

private:
    static constexpr int None = -1;

    void Open(SearchMap map, const TerrainGridMap& endMap);
    int PopBest();
    bool Cross(const SearchMap& from, const TerrainGridMap& to, Vector3Int& entry) const;
    void ChooseCrossings();
    template<class Score>
    bool FindCrossing(const TerrainGridMap& gridMap, const TerrainGridLinkOffline& link,
        Vector3Int (TerrainGridLinkOffline::*cellAt)(int) const, Score score, Vector3Int& cell) const;

    const TerrainGrids* grids = nullptr;
    uint32_t blockFlags = 0;
    Vector3Int start, end;
    std::vector<SearchMap> maps, route;
    std::vector<int> open; // places in `maps`, in the order they came
};

}
