#include "world/terrain/GridRoute.h"

#include <algorithm>

namespace morvane {

ESearchResult GridRoute::Search(const TerrainGrids& newGrids, const TerrainGridMap& startMap,
    const Vector3Int& newStart, const TerrainGridMap& endMap, const Vector3Int& newEnd, uint32_t newBlockFlags) {
    grids = &newGrids;
    blockFlags = newBlockFlags;
    start = newStart;
    end = newEnd;
    maps.clear();
    route.clear();
    open.clear();

    Open({&startMap, start, end}, endMap);
    int map = PopBest();
    for (int expanded = 1; maps[map].gridMap != &endMap; ++expanded) {
        const SearchMap from = maps[map];
        for (int id : grids->GetBridgeTerrainGridMaps(from.gridMap->GetID())) {
            SearchMap next{grids->GetGridMapByID(id), {}, end, 0, from.g + AStarSearchMap::G_CROSS_FAC, map};
            if (next.gridMap && Cross(from, *next.gridMap, next.start)) Open(next, endMap);
        }
        map = PopBest();
        if (map == None) return ESearchResult::NoWay;
        if (expanded == AStarSearchMap::MaxExpanded) return ESearchResult::GaveUp;
    }
    for (; map != None; map = maps[map].parent) route.push_back(maps[map]);
    ChooseCrossings();
    return ESearchResult::Reached;
}

void GridRoute::Open(SearchMap map, const TerrainGridMap& endMap) {
    Vector3Int center = map.gridMap->GetCenter();
    int apart = std::abs(center.x - end.x) + std::abs(center.z - end.z) + std::abs(center.y - endMap.GetPositionY());
    map.f = map.g + static_cast<uint32_t>(apart) * AStarSearchMap::H_FAC;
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
    TerrainGridLinkOffline link = grids->GetTerrainGridLinkOffline(from.gridMap->GetID(), to.GetID());
    if (!link.IsValid()) return false;
    auto detour = [&](const Vector3Int& cell) { return SquaredDistance(cell, start) + SquaredDistance(cell, end); };
    Vector3Int exit;
    return FindCrossing(*from.gridMap, link, &TerrainGridLinkOffline::GetLineGridStartFromWidth, detour, exit) &&
        FindCrossing(to, link, &TerrainGridLinkOffline::GetLineGridEndFromWidth, detour, entry);
}

// From the end on, each map is entered where its exit is nearest, and the map before it is left beside that.
void GridRoute::ChooseCrossings() {
    for (size_t i = 0; i + 1 < route.size(); ++i) {
        SearchMap &map = route[i], &before = route[i + 1];
        TerrainGridLinkOffline link = grids->GetTerrainGridLinkOffline(map.gridMap->GetID(), before.gridMap->GetID());
        auto toExit = [&](const Vector3Int& cell) { return SquaredDistance(cell, map.end); };
        auto toEntry = [&](const Vector3Int& cell) { return SquaredDistance(cell, before.start); };
        FindCrossing(*map.gridMap, link, &TerrainGridLinkOffline::GetLineGridStartFromWidth, toExit, map.start);
        FindCrossing(*before.gridMap, link, &TerrainGridLinkOffline::GetLineGridEndFromWidth, toEntry, before.end);
    }
}

}
