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

// Takes the free cell nearest to the target among those straight and diagonally around a blocked one, of equals the
// last. Answers whether there is one.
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

AStarSearch::EStatus AStarSearch::Search() {
    Vector3Int start = TerrainGridSpace::WorldPosToWorldGrid3D(m_vStart);
    Vector3Int end = TerrainGridSpace::WorldPosToWorldGrid3D(m_vEnd);
    if (!m_pGrids || BaseUtil::Equal(m_vStart, m_vEnd) || start == end) return EStatus::Finished;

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
    if (startMap == endMap && startCell == endCell) return EStatus::Finished;

    GridRoute::SearchMap direct{startMap, start, end};
    ESearchResult result = startMap == endMap ? Walk({&direct, 1}) : ESearchResult::NoWay;
    if (result == ESearchResult::NoWay) {
        static thread_local GridRoute route; // keeps its memory for the next search on this thread
        result = route.Search(*m_pGrids, direct, *endMap, m_nBlockFlags, m_eSearchDir);
        if (result == ESearchResult::Reached) result = Walk(route.Maps());
    }
    if (result != ESearchResult::Reached) m_vRunPath.clear(); // a part of the way would lead through walls
    return result == ESearchResult::GaveUp ? EStatus::FinishedNoReach : EStatus::Finished;
}

// Finds the cells of the way on each map, all from the end back to the start.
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
        for (const Vector2Int& cell : cells)
            m_vRunPath.emplace_back(TerrainGridSpace::PathWorldGridToWorldPos(map.MapGridToWorldGrid(cell), 0.01f));
        if (i == 0) continue;
        TerrainGridLinkOffline link = m_pGrids->GetTerrainGridLinkOffline(maps[i - 1].gridMap->GetID(), map.GetID());
        m_vRunPath[exit].actionState = link.startAction;
        m_vRunPath[exit].speedScale = static_cast<float>(link.speed) * 0.01f;
        if (i == 1) m_vRunPath[exit - 1].actionState = link.endAction; // where the last map is entered
    }
    std::ranges::reverse(m_vRunPath);
    return ESearchResult::Reached;
}

}
