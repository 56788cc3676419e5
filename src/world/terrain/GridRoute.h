#pragma once

#include "world/terrain/AStarSearchMap.h"
#include "world/terrain/TerrainGrids.h"

namespace morvane {

// The first half of a path search: over which grid maps and links the way goes. Where walls cut a map into regions,
// each counts as a map of its own, so there is a way through all that it chooses. Keeps its memory from search to
// search.
class GridRoute {
public:
    // A region on the way, and where the way enters and leaves it, on the grid of the world.
    struct SearchMap {
        const TerrainGridMap* gridMap;
        Vector3Int start, end;
        int region = 0;
        uint32_t f = 0, g = 0; // the cost in all, and so far
        int parent = None;     // the one before it
        bool isClosed = false;
    };

    ESearchResult Search(const TerrainGrids& grids, const SearchMap& from, const TerrainGridMap& endMap,
        uint32_t blockFlags, ESearchDir searchDir);
    const std::vector<SearchMap>& Maps() const { return route; } // from the last back to the first

private:
    static constexpr int None = -1;

    int* RegionsOf(const TerrainGridMap& gridMap);
    int RegionAt(const TerrainGridMap& gridMap, const Vector3Int& worldGrid);
    int Flood(const TerrainGridMap& gridMap, const Vector2Int& from);

    void Open(SearchMap map);
    int PopBest();
    void Cross(int map, const TerrainGridMap& to);
    void ChooseCrossings();
    template<class Score>
    bool FindCrossing(const SearchMap& map, const TerrainGridLinkOffline& link,
        Vector3Int (TerrainGridLinkOffline::*cellAt)(int) const, Score score, Vector3Int& cell);

    const TerrainGrids* grids = nullptr;
    const TerrainGridMap* endMap = nullptr;
    uint32_t blockFlags = 0;
    ESearchDir searchDir = ESearchDir::EightDir;
    Vector3Int start, end;
    std::vector<SearchMap> maps, route;
    std::vector<int> open;    // places in `maps`, in the order they came
    std::vector<int> regions; // of the cells of all maps; 0: not known yet
    int regionCount = 0;
    std::vector<Vector2Int> reached; // by a flood
};

}
