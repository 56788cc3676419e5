#include "world/terrain/GridRoute.h"

#include <algorithm>

namespace morvane {

static size_t CellCount(const TerrainGridMap& gridMap) {
    return static_cast<size_t>(gridMap.GetSize().x) * gridMap.GetSize().y;
}

ESearchResult GridRoute::Search(const TerrainGrids& newGrids, const SearchMap& from, const TerrainGridMap& newEndMap,
    uint32_t newBlockFlags, ESearchDir newSearchDir) {
    grids = &newGrids;
    endMap = &newEndMap;
    blockFlags = newBlockFlags;
    searchDir = newSearchDir;
    start = from.start;
    end = from.end;
    maps.clear();
    route.clear();
    open.clear();
    size_t cells = 0;
    for (auto& gridMap : grids->GetGridMaps()) cells += CellCount(*gridMap);
    regions.assign(cells, 0);
    regionCount = 0;

    SearchMap root = from;
    root.region = Flood(*from.gridMap, from.gridMap->CellAt(start)); // out of a wall it leads to all sides
    int endRegion = RegionAt(*endMap, end);
    Open(root);
    int map = PopBest();
    for (int expanded = 1; maps[map].region != endRegion; ++expanded) {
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

// Where `regions` begins for a map.
int* GridRoute::RegionsOf(const TerrainGridMap& gridMap) {
    int* first = regions.data();
    for (auto& other : grids->GetGridMaps()) {
        if (other.get() == &gridMap) break;
        first += CellCount(*other);
    }
    return first;
}

// 0 for a place where nobody can stand.
int GridRoute::RegionAt(const TerrainGridMap& gridMap, const Vector3Int& worldGrid) {
    Vector2Int cell = gridMap.CellAt(worldGrid);
    if (!gridMap.IsFree(cell, blockFlags)) return 0;
    int known = RegionsOf(gridMap)[gridMap.MapGridToIndex(cell)];
    return known ? known : Flood(gridMap, cell);
}

// Makes a region of all cells that one can walk to from there.
int GridRoute::Flood(const TerrainGridMap& gridMap, const Vector2Int& from) {
    int* own = RegionsOf(gridMap);
    own[gridMap.MapGridToIndex(from)] = ++regionCount;
    reached.assign(1, from);
    for (size_t i = 0; i < reached.size(); ++i)
        for (const Vector2Int& offset : AStarSearchMap::Offsets(searchDir)) {
            Vector2Int next = reached[i] + offset;
            if (!gridMap.IsFree(next, blockFlags)) continue;
            int& region = own[gridMap.MapGridToIndex(next)];
            if (region == 0) region = regionCount, reached.push_back(next);
        }
    return regionCount;
}

// ---- The way from region to region

void GridRoute::Open(SearchMap map) {
    Vector3Int center = map.gridMap->GetCenter();
    int apart = std::abs(center.x - end.x) + std::abs(center.z - end.z) + std::abs(center.y - endMap->GetPositionY());
    map.f = map.g + static_cast<uint32_t>(apart) * AStarSearchMap::H_FAC;
    auto known = std::ranges::find(maps, map.region, &SearchMap::region);
    int place = static_cast<int>(known - maps.begin());
    if (known == maps.end()) maps.push_back(map);
    else {
        if (map.g >= known->g) return;
        known->g = map.g, known->f = map.f, known->parent = map.parent; // it keeps its crossing
        if (known->isClosed) return;
        std::erase(open, place);
    }
    open.push_back(place);
}

// Of those that cost the same, the newest.
int GridRoute::PopBest() {
    if (open.empty()) return None;
    auto best = open.begin();
    for (auto other = best + 1; other != open.end(); ++other)
        if (maps[*other].f <= maps[*best].f) best = other;
    int place = *best;
    open.erase(best);
    maps[place].isClosed = true;
    return place;
}

static int64_t SquaredDistance(const Vector3Int& a, const Vector3Int& b) {
    int64_t x = a.x - b.x, y = a.y - b.y, z = a.z - b.z;
    return x * x + y * y + z * z;
}

// Of the region's cells across the width of a link, the one with the least score; of equals, the last.
template<class Score>
bool GridRoute::FindCrossing(const SearchMap& map, const TerrainGridLinkOffline& link,
    Vector3Int (TerrainGridLinkOffline::*cellAt)(int) const, Score score, Vector3Int& cell) {
    int64_t least = std::numeric_limits<int64_t>::max();
    bool isFound = false;
    for (int offset = 0; offset <= link.lineWidth; ++offset) {
        Vector3Int one = (link.*cellAt)(offset);
        int64_t own = score(one);
        if (own > least || RegionAt(*map.gridMap, one) != map.region) continue;
        least = own;
        cell = one;
        isFound = true;
    }
    return isFound;
}

// Opens all regions that the link between the maps leads to.
void GridRoute::Cross(int map, const TerrainGridMap& to) {
    const SearchMap from = maps[map];
    TerrainGridLinkOffline link = grids->GetTerrainGridLinkOffline(from.gridMap->GetID(), to.GetID());
    if (!link.IsValid()) return;
    auto detour = [&](const Vector3Int& cell) { return SquaredDistance(cell, start) + SquaredDistance(cell, end); };
    Vector3Int exit;
    if (!FindCrossing(from, link, &TerrainGridLinkOffline::GetLineGridStartFromWidth, detour, exit)) return;
    for (int offset = 0; offset <= link.lineWidth; ++offset) {
        SearchMap next{&to, {}, end, RegionAt(to, link.GetLineGridEndFromWidth(offset))};
        next.g = from.g + AStarSearchMap::G_CROSS_FAC;
        next.parent = map;
        if (next.region == 0) continue;
        FindCrossing(next, link, &TerrainGridLinkOffline::GetLineGridEndFromWidth, detour, next.start);
        Open(next);
    }
}

// From the end on, each region is entered where its exit is nearest, and the one before it is left beside that.
void GridRoute::ChooseCrossings() {
    for (size_t i = 0; i + 1 < route.size(); ++i) {
        SearchMap &map = route[i], &before = route[i + 1];
        TerrainGridLinkOffline link = grids->GetTerrainGridLinkOffline(map.gridMap->GetID(), before.gridMap->GetID());
        auto toExit = [&](const Vector3Int& cell) { return SquaredDistance(cell, map.end); };
        auto toEntry = [&](const Vector3Int& cell) { return SquaredDistance(cell, before.start); };
        FindCrossing(map, link, &TerrainGridLinkOffline::GetLineGridStartFromWidth, toExit, map.start);
        FindCrossing(before, link, &TerrainGridLinkOffline::GetLineGridEndFromWidth, toEntry, before.end);
    }
}

}
