#pragma once

#include "world/terrain/GridRegions.h"
#include "world/terrain/TerrainGrids.h"

namespace morvane {

// The first stage of a path search: chooses the grid maps and links to cross. Each connected region of a map is treated
// as a map of its own, so the chosen route is always passable. Buffers are reused between searches.
class GridRoute {
public:
    // A region on the route, with its entry and exit as world grid points.
    struct SearchMap {
        const TerrainGridMap* gridMap;
        Vector3Int start, end;
        int region = 0;
        uint32_t f = 0, g = 0; // the estimated total cost, and the cost so far
        int parent = None;     // the previous region
        bool isClosed = false;
    };

    ESearchResult Search(const TerrainGrids& grids, const SearchMap& from, const TerrainGridMap& endMap,
        uint32_t blockFlags, ESearchDir searchDir);
    const std::vector<SearchMap>& Maps() const { return route; } // from the end back to the start

private:
    static constexpr int None = -1;

    static constexpr int StartRegion = -1;

    GridRegions& RegionsOf(const TerrainGridMap& gridMap);
    void FindStartRegions(ESearchDir searchDir);
    int RegionAt(const TerrainGridMap& gridMap, const Vector3Int& worldGrid);

    void Open(SearchMap map);
    int PopBest();
    void Cross(int map, const TerrainGridMap& to);
    void ChooseCrossings();
    template<class Score>
    bool FindCrossing(const SearchMap& map, const TerrainGridLinkOffline& link,
        Vector3Int (TerrainGridLinkOffline::*cellAt)(int) const, Score score, Vector3Int& cell);

    const TerrainGrids* grids = nullptr;
    const TerrainGridMap *startMap = nullptr, *endMap = nullptr;
    Vector3Int start, end;
    std::vector<SearchMap> maps, route;
    std::vector<int> open;            // indices into `maps`, oldest first
    std::vector<GridRegions> regions; // one per grid map
    std::vector<int> startRegions;    // the regions that together count as StartRegion
};

}
