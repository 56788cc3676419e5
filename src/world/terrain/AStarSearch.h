#pragma once

#include "world/terrain/AStarSearchMap.h"
#include "world/terrain/GridRoute.h"
#include "world/terrain/IPathSearcher.h"

namespace morvane {

// Finds a path over the cells of the terrain's grid maps, crossing links between maps where needed. The points at a
// link carry its action and speed.
class AStarSearch : public IPathSearcher {
public:
    // Finished: the search completed, with or without a path. NoReach: the start or end is outside all maps, or the end
    // is blocked. FinishedNoReach: the search gave up.
    enum class EStatus { None = 0, Finished = 1, NoReach = 2, FinishedNoReach = 3 };

    void SetStart(const Vector3& position) { m_vStart = position; }
    void SetEnd(const Vector3& position) { m_vEnd = position; }
    void SetBlockFlags(uint32_t flags) { m_nBlockFlags = flags; } // the EGridState bits that block
    void SetSearchDir(ESearchDir searchDir) { m_eSearchDir = searchDir; }
    // How many cells around a blocked start or end to search for a free one. With 0, a blocked end is unreachable.
    void SetEndBlockFindNearlyExtern(int nExtern) { m_IfEndBlockFindNearlyUnBlockExtern = nExtern; }

    void SetFramework(AFrameworkBase* framework) override;
    void SetGrids(std::shared_ptr<const TerrainGrids> grids) { m_pGrids = std::move(grids); }
    bool IsValid() const override { return IsAsked(m_vStart, m_vEnd); }
    void StartSearch() override;
    EStatus GetStatus() const { return m_Status; }

protected:
    void ClearStatus() override;

private:
    EStatus Search();
    ESearchResult Walk(std::span<const GridRoute::SearchMap> maps);
    bool FindNearlyUnBlock(const TerrainGridMap& gridMap, Vector2Int& cell, const Vector2Int& target) const;

    std::shared_ptr<const TerrainGrids> m_pGrids;
    Vector3 m_vStart, m_vEnd;
    uint32_t m_nBlockFlags = 0;
    ESearchDir m_eSearchDir = ESearchDir::EightDir;
    int m_IfEndBlockFindNearlyUnBlockExtern = 0;
    EStatus m_Status = EStatus::None;
};

}
