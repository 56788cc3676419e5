/*
 * Runs a best-first search over the connected regions of all grid maps, with links as the steps
 * between them. Search prepares the region labels, opens the start region, and repeatedly closes
 * the cheapest open one and crosses its links until the end's region comes up. Following the
 * parents from there gives the route, last region first, and ChooseCrossings then settles the
 * exact entry and exit cells. The region labels outlast a search, while the other buffers are
 * refilled by each one.
 */
#include "world/terrain/GridRoute.h"

#include <algorithm>

namespace morvane {

ESearchResult GridRoute::Search(const TerrainGrids& newGrids, const SearchMap& from, const TerrainGridMap& newEndMap,
    uint32_t blockFlags, ESearchDir searchDir) {
    grids = &newGrids;
    startMap = from.gridMap;
    endMap = &newEndMap;
    start = from.start;
    end = from.end;
    maps.clear();
    route.clear();
    open.clear();

    const auto& gridMaps = grids->GetGridMaps();
    if (regions.size() < gridMaps.size()) regions.resize(gridMaps.size());
    for (size_t i = 0; i < gridMaps.size(); ++i) regions[i].Use(*gridMaps[i], blockFlags, searchDir);
    // This needs the labels that Use has just prepared, and has to precede each call of RegionAt,
    // which reads `startRegions`.
    FindStartRegions(searchDir);

    SearchMap root = from;
    root.region = StartRegion;
    // A blocked end cell gives 0. No opened region has that number, so such a search cannot reach
    // its end.
    int endRegion = RegionAt(*endMap, end);
    Open(root);

    // If start and end share a region, the root already matches and the route is this one map.
    int map = PopBest();
    for (int expanded = 1; maps[map].gridMap != endMap || maps[map].region != endRegion; ++expanded) {
        for (int id : grids->GetBridgeTerrainGridMaps(maps[map].gridMap->GetID()))
            if (const TerrainGridMap* to = grids->GetGridMapByID(id)) Cross(map, *to);
        map = PopBest();
        if (map == None) return ESearchResult::NoWay;
        if (expanded == AStarSearchMap::MaxExpanded) return ESearchResult::GaveUp;
    }

    for (; map != None; map = maps[map].parent) route.push_back(maps[map]);
    ChooseCrossings();
    return ESearchResult::Reached;
}

// ---- Regions

GridRegions& GridRoute::RegionsOf(const TerrainGridMap& gridMap) {
    // The map must be one of the grids' own, as its place in their list is also the index of its
    // labels.
    const auto& gridMaps = grids->GetGridMaps();
    return regions[std::ranges::find(gridMaps, &gridMap, [](auto& map) { return map.get(); }) - gridMaps.begin()];
}

// A path may leave a blocked start cell to any side, so all regions around it count as one.
void GridRoute::FindStartRegions(ESearchDir searchDir) {
    GridRegions& own = RegionsOf(*startMap);
    const Vector2Int cell = startMap->CellAt(start);
    startRegions.assign(1, own.RegionAt(cell));
    for (const Vector2Int& offset : AStarSearchMap::Offsets(searchDir))
        startRegions.push_back(own.RegionAt(cell + offset));
    // Without this, blocked cells of the start map would count as part of the start region.
    std::erase(startRegions, 0);
}

// Returns a region number that is unique within the map, or 0 for a blocked or missing cell.
int GridRoute::RegionAt(const TerrainGridMap& gridMap, const Vector3Int& worldGrid) {
    const Vector2Int cell = gridMap.CellAt(worldGrid);
    const int region = RegionsOf(gridMap).RegionAt(cell);
    if (&gridMap != startMap) return region;

    return std::ranges::find(startRegions, region) != startRegions.end() ? StartRegion : region;
}

// ---- The search over regions

void GridRoute::Open(SearchMap map) {
    Vector3Int center = map.gridMap->GetCenter();
    // The estimate starts at the map's centre, so regions of one map differ only in `g`. A centre
    // at (10, 0, 4) and an end at x = 7, z = 9 on a map at height 2 are 3 + 5 + 2 = 10 apart.
    int apart = std::abs(center.x - end.x) + std::abs(center.z - end.z) + std::abs(center.y - endMap->GetPositionY());
    map.f = map.g + static_cast<uint32_t>(apart) * AStarSearchMap::H_FAC;

    auto known = std::ranges::find_if(
        maps, [&](const SearchMap& other) { return other.gridMap == map.gridMap && other.region == map.region; });
    int place = static_cast<int>(known - maps.begin());
    if (known == maps.end()) maps.push_back(map);
    else {
        // Several cells of a link often lead to the same region. The repeats have an equal cost
        // and end here.
        if (map.g >= known->g) return;
        known->g = map.g;
        known->f = map.f;
        known->parent = map.parent; // it keeps its entry point
        if (known->isClosed) return;
        // Moves the region to the back of the list, where it counts as the newest among equal
        // costs.
        std::erase(open, place);
    }
    open.push_back(place);
}

// Of equal costs, takes the newest.
int GridRoute::PopBest() {
    if (open.empty()) return None;
    auto best = open.begin();
    for (auto other = best + 1; other != open.end(); ++other)
        if (maps[*other].f <= maps[*best].f) best = other;

    int place = *best;
    open.erase(best);
    // Open never puts a closed region back on the list, so each region is expanded at most once.
    maps[place].isClosed = true;
    return place;
}

static int64_t SquaredDistance(const Vector3Int& a, const Vector3Int& b) {
    // The squares need 64 bits: a difference of 50,000 already gives 2,500,000,000, more than an
    // int holds.
    int64_t x = a.x - b.x, y = a.y - b.y, z = a.z - b.z;
    return x * x + y * y + z * z;
}

// Finds the cell with the lowest score among the region's cells across the link's width. Ties go to the last.
template<class Score>
bool GridRoute::FindCrossing(const SearchMap& map, const TerrainGridLinkOffline& link,
    Vector3Int (TerrainGridLinkOffline::*cellAt)(int) const, Score score, Vector3Int& cell) {
    int64_t least = std::numeric_limits<int64_t>::max();
    bool isFound = false;
    // Both ends count, so a width of 2 offers three cells.
    for (int offset = 0; offset <= link.lineWidth; ++offset) {
        Vector3Int one = (link.*cellAt)(offset);
        int64_t own = score(one);
        // The score is compared first because RegionAt may have to explore the map. If no cell
        // qualifies, `cell` keeps its value.
        if (own > least || RegionAt(*map.gridMap, one) != map.region) continue;

        least = own;
        cell = one;
        isFound = true;
    }
    return isFound;
}

// Opens every region of `to` that the link leads to.
void GridRoute::Cross(int map, const TerrainGridMap& to) {
    // A copy, because Open may add to `maps` and so move its elements.
    const SearchMap from = maps[map];
    TerrainGridLinkOffline link = grids->GetTerrainGridLinkOffline(from.gridMap->GetID(), to.GetID());
    if (!link.IsValid()) return;

    auto detour = [&](const Vector3Int& cell) { return SquaredDistance(cell, start) + SquaredDistance(cell, end); };
    Vector3Int exit;
    // This only tests whether the region touches the link at all. The cell to leave by is chosen
    // once the whole route is known.
    if (!FindCrossing(from, link, &TerrainGridLinkOffline::GetLineGridStartFromWidth, detour, exit)) return;

    for (int offset = 0; offset <= link.lineWidth; ++offset) {
        SearchMap next{&to, {}, end, RegionAt(to, link.GetLineGridEndFromWidth(offset))};
        next.g = from.g + AStarSearchMap::G_CROSS_FAC;
        next.parent = map;
        if (next.region == 0) continue;
        // This entry is provisional: ChooseCrossings aims the previous steps at it, then replaces
        // it. It favours cells with little detour between the start and the end of the whole path.
        FindCrossing(next, link, &TerrainGridLinkOffline::GetLineGridEndFromWidth, detour, next.start);
        Open(next);
    }
}

// Works back from the end: each region is entered as near as possible to its exit, and the previous one is left as near
// as possible to its own entry.
void GridRoute::ChooseCrossings() {
    for (size_t i = 0; i + 1 < route.size(); ++i) {
        SearchMap &map = route[i], &before = route[i + 1];
        // The link is requested from the later map to the earlier one, the reverse of Cross, so
        // its start cells lie on the later map.
        TerrainGridLinkOffline link = grids->GetTerrainGridLinkOffline(map.gridMap->GetID(), before.gridMap->GetID());
        auto toExit = [&](const Vector3Int& cell) { return SquaredDistance(cell, map.end); };
        auto toEntry = [&](const Vector3Int& cell) { return SquaredDistance(cell, before.start); };
        FindCrossing(map, link, &TerrainGridLinkOffline::GetLineGridStartFromWidth, toExit, map.start);
        // The next round reads this exit as its `map.end`, so the loop has to run from the end to
        // the start.
        FindCrossing(before, link, &TerrainGridLinkOffline::GetLineGridEndFromWidth, toEntry, before.end);
    }
}

}
