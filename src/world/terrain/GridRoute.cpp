#include "world/terrain/GridRoute.h"

#include "world/terrain/AStarSearchMap.h"

namespace morvane {

const std::vector<GridRoute::SearchMap>& GridRoute::Search(const TerrainGrids& newGrids, const TerrainGridMap& startMap,
    const Vector3Int& newStart, const TerrainGridMap& endMap, const Vector3Int& newEnd, uint32_t newBlockFlags) {
    grids = &newGrids;
    blockFlags = newBlockFlags;
    start = newStart;
    end = newEnd;
    maps.clear();
    open.clear();
    route.clear();

    Open({&startMap, start, end});
    int map = PopBest();
    while (map != None && maps[map].gridMap != &endMap) {
        const SearchMap from = maps[map];
        if (const std::vector<int>* bridges = grids->bridges.Find(from.gridMap->GetID()))
            for (int id : *bridges) {
                SearchMap next{grids->FindMap(id), {}, end};
                if (!next.gridMap || !Cross(from, *next.gridMap, next.start)) continue;
                next.g = from.g + AStarSearchMap::G_CROSS_FAC;
                next.parent = map;
                Open(next);
            }
        map = PopBest();
    }
    for (; map != None; map = maps[map].parent) route.push_back(maps[map]);
    ChooseCrossings();
    return route;
}

static uint32_t Apart(int a, int b) { return static_cast<uint32_t>(std::abs(a - b)); }

void GridRoute::Open(SearchMap map) {
    Vector3Int center = map.gridMap->GetCenter();
    map.f = map.g + (Apart(center.x, end.x) + Apart(center.y, end.y) + Apart(center.z, end.z)) * AStarSearchMap::H_FAC;
    auto known = std::ranges::find(maps, map.gridMap, &SearchMap::gridMap);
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

// Of the free cells across the width of a link, the one with the least score; of equals, the last.
template<class Score>
bool GridRoute::FindCrossing(const TerrainGridMap& gridMap, const TerrainGridLinkOffline& link,
    Vector3Int (TerrainGridLinkOffline::*cellAt)(int) const, Score score, Vector3Int& cell) const {
    int64_t least = std::numeric_limits<int64_t>::max();
    bool isFound = false;
    for (int offset = 0; offset <= link.lineWidth; ++offset) {
        Vector3Int one = (link.*cellAt)(offset);
        int64_t own = score(one);
        if (own > least || !gridMap.IsFree(gridMap.CellAt(one), blockFlags)) continue;
        least = own;
        cell = one;
        isFound = true;
    }
    return isFound;
}

// Whether a link leads there, and where it arrives.
bool GridRoute::Cross(const SearchMap& from, const TerrainGridMap& to, Vector3Int& entry) const {
    TerrainGridLinkOffline link = grids->FindLink(from.gridMap->GetID(), to.GetID());
    if (!link.IsValid()) return false;
    auto detour = [&](const Vector3Int& cell) { return SquaredDistance(cell, start) + SquaredDistance(cell, end); };
    Vector3Int exit;
    return FindCrossing(*from.gridMap, link, &TerrainGridLinkOffline::GetLineGridStartFromWidth, detour, exit) &&
        FindCrossing(to, link, &TerrainGridLinkOffline::GetLineGridEndFromWidth, detour, entry);
}

// From the end on, each map is entered where it is left soonest, and the map before it is left where it was entered.
void GridRoute::ChooseCrossings() {
    for (size_t i = 0; i + 1 < route.size(); ++i) {
        SearchMap &map = route[i], &before = route[i + 1];
        TerrainGridLinkOffline link = grids->FindLink(map.gridMap->GetID(), before.gridMap->GetID());
        FindCrossing(
            *map.gridMap, link, &TerrainGridLinkOffline::GetLineGridStartFromWidth,
            [&](const Vector3Int& cell) { return SquaredDistance(cell, map.end); }, map.start);
        FindCrossing(
            *before.gridMap, link, &TerrainGridLinkOffline::GetLineGridEndFromWidth,
            [&](const Vector3Int& cell) { return SquaredDistance(cell, before.start); }, before.end);
    }
}

}
