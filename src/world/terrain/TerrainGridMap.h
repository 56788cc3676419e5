#pragma once

#include "core/Engine.h"
#include "engine/base/OrderedMap.h"
#include "engine/math/Vector.h"

#include <memory>
#include <vector>

namespace morvane {

enum class EGridState { Wakeable = 0, Road = 1, Obstacle = 2 };

struct GridNode {
    int gridState = 0; // one bit per EGridState; 0: no cell
    int posY = 0;      // levels above its map

    static const GridNode DEF;
    bool IsValid() const { return gridState != 0; }
    bool IsState(EGridState state) const { return IsState(1u << static_cast<int>(state)); }
    bool IsState(uint32_t flags) const { return (static_cast<uint32_t>(gridState) & flags) != 0; }
};
inline constexpr GridNode GridNode::DEF;

// A rectangle of cells on one level; each cell is walkable, road or obstacle. Functions take world grid points (see
// TerrainGridSpace) or map grid points (column and row). In a Vector3Int, z is the row and y the level.
//
//     auto yard = std::make_shared<TerrainGridMap>(1, 0, min, max, Vector2Int{100, 100});
//     ATerrainLayers::AddGridMap(framework, yard);
//     yard->Build(false, false);
//     yard->SetGridStateByWorld({300, 0, 200}, EGridState::Obstacle);
//
// A copy shares the cells until either map changes, so snapshots for path searches are cheap.
class TerrainGridMap {
public:
    struct StoreState {
        Vector2Int worldGrid;
        GridNode node;
    };

    // The stand area includes both corners. The first build creates the cells and applies `storeStates`.
    TerrainGridMap(int id, int positionY, Vector2Int standMin, Vector2Int standMax, Vector2Int cellSize,
        std::vector<StoreState> storeStates = {})
        : m_StandMax(standMax), m_StandMin(standMin), m_StandCellSize(cellSize), m_nID(id), m_PositionY(positionY),
          m_vStoreStates(std::move(storeStates)) {}
    void Destroy(); // drops the cells and the id
    void Dispose() { Destroy(); }

    int GetID() const { return m_nID; }
    int GetPositionY() const { return m_PositionY; }
    Vector2Int GetStandMin() const { return m_StandMin; }
    Vector2Int GetStandMax() const { return m_StandMax; }
    Vector2Int GetSize() const { return m_Size; }                // columns and rows
    Vector3Int GetCenter() const;                                // half the extent, not the midpoint
    uint64_t GetCellsVersion() const { return m_nCellsVersion; } // equal only for maps with the same cells

    void Build(bool bReBuild, bool bKeepOldStates);
    // Makes all cells walkable, except that `bKeepOldStates` preserves the ones that were not.
    void BuildGrid(Vector2Int max, Vector2Int min, Vector2Int cellSize, bool bKeepOldStates);
    // Grows the stand area to a rectangle on the same level. Returns false if the rectangle does not enclose it.
    bool Extern(const Vector3Int& vMin, const Vector3Int& vMax, bool bReBuild, bool bKeepOldStates);

    // ---- Coordinates

    bool IsContain(const Vector2Int& worldGrid) const {
        return worldGrid.x >= m_StandMin.x && worldGrid.x <= m_StandMax.x && worldGrid.y >= m_StandMin.y &&
            worldGrid.y <= m_StandMax.y;
    }
    bool IsContain(const Vector3Int& worldGrid) const {
        return worldGrid.y == m_PositionY && IsContain(Flat(worldGrid));
    }
    // These ignore the point's level when testing containment. They output the map's level, or its distance in levels.
    bool SampleHeight(const Vector3Int& worldGrid, int& height) const;
    bool GetProjectionClosely(const Vector3Int& worldGrid, int& projectDist) const;

    Vector2Int WorldGridToMapGrid(const Vector2Int& worldGrid) const;
    Vector2Int WorldGridToMapGrid(const Vector3Int& worldGrid) const { return WorldGridToMapGrid(Flat(worldGrid)); }
    Vector3Int WorldGridToMapGrid3D(const Vector3Int& worldGrid) const;
    Vector2Int MapGridToWorldGrid2D(const Vector2Int& mapGrid) const { return m_Min + Scale(m_CellSize, mapGrid); }
    Vector3Int MapGridToWorldGrid(const Vector2Int& mapGrid) const;
    Vector3Int MapGridToWorldGrid(const Vector3Int& mapGrid) const { return MapGridToWorldGrid(Flat(mapGrid)); }
    Vector2Int IndexToMapGrid(int index) const;
    int MapGridToIndex(const Vector2Int& grid) const { return m_Size.x * grid.y + grid.x; }

    // ---- Cells

    // Indexes the cells row by row, so a column past the end of a row reads the next row. Returns DEF outside the
    // array.
    const GridNode& GetGrid(const Vector2Int& point) const;
    const GridNode& GetGrid(const Vector3Int& point) const { return GetGrid(Flat(point)); }
    const GridNode& GetGridByWorld(const Vector3Int& worldGrid) const;
    bool CheckGridByWorld(const Vector3Int& worldGrid, uint32_t gridState) const;
    // Returns whether a cell of the region, excluding its far borders, has any of the states.
    bool CheckRegionGrid(const Vector3Int& vMin, const Vector3Int& vMax, uint32_t gridState,
        const OrderedSet<Vector3Int>* vIngoreGrids = nullptr) const;

    bool HasCell(const Vector2Int& mapGrid) const {
        return mapGrid.x >= 0 && mapGrid.y >= 0 && mapGrid.x < m_Size.x && mapGrid.y < m_Size.y;
    }
    // Returns the cell of a world grid point, or (-1, -1) outside the stand area. A point on a far border belongs to
    // the last column or row. Reading, writing and searching all use this rule.
    Vector2Int CellAt(const Vector2Int& worldGrid) const;
    Vector2Int CellAt(const Vector3Int& worldGrid) const { return CellAt(Flat(worldGrid)); }
    // Returns whether a path may enter the cell.
    bool IsFree(const Vector2Int& mapGrid, uint32_t blockFlags) const {
        return HasCell(mapGrid) && !GetGrid(mapGrid).IsState(blockFlags);
    }

    // Writes outside the map's cells are ignored.
    void SetGridState(const Vector2Int& mapGrid, int stateFlag);
    void SetGridState(const Vector2Int& mapGrid, EGridState state) {
        SetGridState(mapGrid, 1 << static_cast<int>(state));
    }
    void SetGridStateByWorld(const Vector2Int& wirldPoint, int stateFlag);
    void SetGridStateByWorld(const Vector3Int& worldPoint, EGridState state);
    // `worldSize` counts cells.
    void SetRegionGridState(const Vector2Int& worldGrid, const Vector2Int& worldSize, EGridState gridState);
    void SetRegionGridState(const Vector3Int& worldGrid, const Vector2Int& worldSize, EGridState gridState);

private:
    static Vector2Int Flat(const Vector3Int& point) { return {point.x, point.z}; }
    // Calls `visit` for the cells from `start` up to but excluding `end`, until it returns true.
    template<class Visit> bool AnyCell(const Vector2Int& start, const Vector2Int& end, Visit visit) const;
    Vector2Int FirstCellOf(const Vector2Int& regionMin) const;

    Vector2Int m_StandMax, m_StandMin, m_StandCellSize;
    int m_nID;
    int m_PositionY;
    Vector2Int m_Max, m_Min, m_CellSize, m_Size; // as of the last build
    std::vector<StoreState> m_vStoreStates;
    std::shared_ptr<std::vector<GridNode>> m_vGrids;
    uint64_t m_nCellsVersion = 0;
};

}
