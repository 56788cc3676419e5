#include "world/terrain/AStarSearch.h"

#include "core/BaseUtil.h"
#include "world/terrain/ATerrainManager.h"
#include "world/terrain/GridRoute.h"

#include <algorithm>

namespace morvane {

void AStarSearch::SetFramework(AFrameworkBase* framework) {
    auto* layers = ATerrainManager::GetTerrainLayers(framework);
    m_pGrids = layers ? layers->Grids().Snapshot() : nullptr;
}

void AStarSearch::ClearStatus() {
    IPathSearcher::ClearStatus();
    m_Status = EStatus::None;
    m_pGrids = nullptr;
}

void AStarSearch::StartSearch() {
    m_vRunPath.clear();
    m_Status = Search();
    CompletePath(m_vStart, m_vEnd);
}

// Replaces a blocked cell with the free one nearest to the target, looking in straight and diagonal lines; ties go to
// the last. Returns whether there is one.
bool AStarSearch::FindNearlyUnBlock(const TerrainGridMap& gridMap, Vector2Int& cell, const Vector2Int& target) const {
    const Vector2Int blocked = cell;
    int64_t least = std::numeric_limits<int64_t>::max();
    for (int ring = 1; ring <= m_IfEndBlockFindNearlyUnBlockExtern; ++ring)
        for (const Vector2Int& offset : AStarSearchMap::Offsets(m_eSearchDir)) {
            Vector2Int one = blocked + offset * ring, way = one - target;
            int64_t distance = static_cast<int64_t>(way.x) * way.x + static_cast<int64_t>(way.y) * way.y;
            if (distance > least || !gridMap.IsFree(one, m_nBlockFlags)) continue;
            least = distance;
            cell = one;
        }
    return cell != blocked;
}

// A position on a link between two maps counts as the end of its line that is less of a detour.
static Vector3Int ToWorldGrid(const TerrainGrids& grids, const Vector3& position, const Vector3& other) {
    const Vector3Int place = TerrainGridSpace::WorldPosToWorldGrid3D(position);
    const TerrainGridLinkOffline* link = grids.GetGridMap(place, true) ? nullptr : grids.FindLinkAt(position);
    if (!link) return place;

    auto detour = [&](const Vector3Int& cell) {
        const Vector3 point = TerrainGridSpace::WorldGridToWorldPos(cell);
        return Length(point - position) + Length(other - point);
    };
    const int line = link->LineAt(position);
    const Vector3Int start = link->GetLineGridStartFromWidth(line), end = link->GetLineGridEndFromWidth(line);
    return detour(start) < detour(end) ? start : end;
}

AStarSearch::EStatus AStarSearch::Search() {
    if (!m_pGrids || BaseUtil::Equal(m_vStart, m_vEnd)) return EStatus::Finished;

    // No path leads through one cell only. But a position on a link just counts as in the cell of the link's end.
    auto finishInCell = [this] {
        if (m_pGrids->FindLinkAt(m_vStart) || m_pGrids->FindLinkAt(m_vEnd)) m_vRunPath.emplace_back(m_vEnd);
        return EStatus::Finished;
    };
    Vector3Int start = ToWorldGrid(*m_pGrids, m_vStart, m_vEnd), end = ToWorldGrid(*m_pGrids, m_vEnd, m_vStart);
    if (start == end) return finishInCell();

    const TerrainGridMap *startMap = m_pGrids->GetGridMap(start, true), *endMap = m_pGrids->GetGridMap(end, true);
    if (!startMap || !endMap) return EStatus::NoReach;
    Vector2Int startCell = startMap->CellAt(start), endCell = endMap->CellAt(end);
    if (!startMap->HasCell(startCell) || !endMap->HasCell(endCell)) return EStatus::NoReach;

    if (!startMap->IsFree(startCell, m_nBlockFlags) && FindNearlyUnBlock(*startMap, startCell, endCell))
        start = startMap->MapGridToWorldGrid(startCell);
    if (!endMap->IsFree(endCell, m_nBlockFlags)) {
        if (!FindNearlyUnBlock(*endMap, endCell, startCell)) return EStatus::NoReach;
        end = endMap->MapGridToWorldGrid(endCell);
    }
    if (startMap == endMap && startCell == endCell) return finishInCell();

    GridRoute::SearchMap direct{startMap, start, end};
    ESearchResult result = startMap == endMap ? Walk({&direct, 1}) : ESearchResult::NoWay;
    if (result == ESearchResult::NoWay) {
        static thread_local GridRoute route; // reuses its buffers and region labels
        result = route.Search(*m_pGrids, direct, *endMap, m_nBlockFlags, m_eSearchDir);
        if (result == ESearchResult::Reached) result = Walk(route.Maps());
    }

    if (result != ESearchResult::Reached) m_vRunPath.clear(); // a partial path would lead through walls
    return result == ESearchResult::GaveUp ? EStatus::FinishedNoReach : EStatus::Finished;
}

// Returns a position that the ground queries map to this cell. They round to whole cells of the world grid, so it is
// the middle of those that the map's cell covers.
static Vector3 PathPointOf(const TerrainGridMap& map, const Vector2Int& cell) {
    constexpr int WholeCell = TerrainGridSpace::WholeCell;
    constexpr float Lift = 0.01f;
    auto middle = [](int from, int end) {
        auto roundDown = [](int value) { return value - (value % WholeCell + WholeCell) % WholeCell; };
        const int first = roundDown(from + WholeCell - 1), last = roundDown(end - 1);
        return first <= last ? (first + last) / 2 : from;
    };

    const Vector3Int corner = map.MapGridToWorldGrid(cell);
    const Vector2Int end = map.MapGridToWorldGrid2D(cell + Vector2Int{1, 1});
    return TerrainGridSpace::WorldGridToWorldPos({middle(corner.x, end.x), corner.y, middle(corner.z, end.y)}) +
        Vector3{0, Lift, 0};
}

// Finds the cells on each map of the route, working from the end back to the start.
ESearchResult AStarSearch::Walk(std::span<const GridRoute::SearchMap> maps) {
    static thread_local AStarSearchMap search;
    static thread_local std::vector<Vector2Int> cells;
    for (size_t i = 0; i < maps.size(); ++i) {
        const TerrainGridMap& map = *maps[i].gridMap;
        cells.clear();
        ESearchResult result =
            search.Search(map, map.CellAt(maps[i].start), map.CellAt(maps[i].end), m_nBlockFlags, m_eSearchDir, cells);
        if (result != ESearchResult::Reached) return result;

        size_t exit = m_vRunPath.size();
        for (const Vector2Int& cell : cells) m_vRunPath.emplace_back(PathPointOf(map, cell));
        if (i == 0) continue;

        TerrainGridLinkOffline link = m_pGrids->GetTerrainGridLinkOffline(maps[i - 1].gridMap->GetID(), map.GetID());
        m_vRunPath[exit].actionState = link.startAction;
        m_vRunPath[exit].speedScale = static_cast<float>(link.speed) * 0.01f;
        if (i == 1) m_vRunPath[exit - 1].actionState = link.endAction; // the entry of the last map
    }

    std::ranges::reverse(m_vRunPath);
    return ESearchResult::Reached;
}

}
