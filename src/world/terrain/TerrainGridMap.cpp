/*
 * Keeps one rectangle of cells in a row-by-row array and converts between world grid points and
 * cells. Containment is tested against the stand area, while cell positions follow the bounds of
 * the last build; the two can differ after Extern until BuildGrid aligns them. All single and
 * region writes end in SetGridState, which separates a shared array and renews the version. Reads
 * that find no cell return DEF, which matches no state.
 */
#include "world/terrain/TerrainGridMap.h"
#include <atomic>

namespace morvane {

// New cells carry this bit rather than 0, because 0 means that there is no cell.
static constexpr int WakeableBit = 1 << static_cast<int>(EGridState::Wakeable);

// One counter serves all maps, and it is atomic so that maps changed on different threads never
// get the same number. Counting starts at 1, which leaves 0 for maps without cells.
static uint64_t NewCellsVersion() {
    static std::atomic<uint64_t> last = 0;
    return ++last;
}

// Copies that share the array keep it. The stand area stays, so a later Build can create cells
// again, though the id remains -1.
void TerrainGridMap::Destroy() {
    m_vGrids = nullptr;
    m_nCellsVersion = 0;
    m_Size = {};
    m_nID = -1;
}

Vector3Int TerrainGridMap::GetCenter() const {
    Vector2Int half = (m_Max - m_Min) / 2;
    // For corners (100, 100) and (500, 300) this gives x 200 and z 100.
    return {half.x, m_PositionY, half.y};
}

// ---- Building

void TerrainGridMap::Build(bool bReBuild, bool bKeepOldStates) {
    if (bReBuild || !m_vGrids) BuildGrid(m_StandMax, m_StandMin, m_StandCellSize, bKeepOldStates);
}

void TerrainGridMap::BuildGrid(Vector2Int max, Vector2Int min, Vector2Int cellSize, bool bKeepOldStates) {
    Vector2Int size = max - min;
    // A zero cell size would divide by zero below. On rejection the old cells and bounds stay in
    // use.
    if (cellSize.x == 0 || cellSize.y == 0 || (size.x < 1 && size.y < 1)) return;

    m_StandMax = max;
    m_StandMin = min;
    m_StandCellSize = cellSize;

    // States are kept by world point, since a cell's index changes with the bounds. This must run
    // before the members below are replaced, because the conversions read the old size, corner and
    // cell size.
    std::vector<StoreState> keptStates;
    if (bKeepOldStates && m_vGrids)
        for (int i = 0; i < std::ssize(*m_vGrids); ++i)
            if (const GridNode& node = (*m_vGrids)[i]; node.IsValid() && !(node.gridState & WakeableBit))
                keptStates.push_back({MapGridToWorldGrid2D(IndexToMapGrid(i)), node});

    m_CellSize = cellSize;
    m_Max = max;
    m_Min = min;
    // The remainder is dropped: an extent of 450 with cells of 100 gives 4 columns, and CellAt
    // assigns the last 50 to column 3.
    m_Size = {std::max(size.x / cellSize.x, 0), std::max(size.y / cellSize.y, 0)};
    m_vGrids =
        std::make_shared<std::vector<GridNode>>(static_cast<size_t>(m_Size.x) * m_Size.y, GridNode{WakeableBit, 0});
    m_nCellsVersion = NewCellsVersion();

    // An old cell that now lies on the far border is dropped, not moved onto its neighbour.
    for (const StoreState& state : keptStates)
        if (IsContain(state.worldGrid)) SetGridState(WorldGridToMapGrid(state.worldGrid), state.node.gridState);
    // The exchange empties the list, so these states are applied once and a later rebuild does not
    // undo newer changes. Coming second, they win over kept states.
    for (const StoreState& state : std::exchange(m_vStoreStates, {}))
        SetGridStateByWorld(state.worldGrid, state.node.gridState);
}

bool TerrainGridMap::Extern(const Vector3Int& vMin, const Vector3Int& vMax, bool bReBuild, bool bKeepOldStates) {
    auto isAround = [&](const Vector2Int& corner) {
        return vMin.x <= corner.x && corner.x <= vMax.x && vMin.z <= corner.y && corner.y <= vMax.z;
    };
    if (vMin.y != m_PositionY || !isAround(m_StandMin) || !isAround(m_StandMax)) return false;

    // This only moves the stand area. Without a rebuild, the cells keep their old bounds.
    m_StandMin = Flat(vMin);
    m_StandMax = Flat(vMax);
    if (bReBuild) Build(true, bKeepOldStates);
    return true;
}

// ---- Coordinates

bool TerrainGridMap::SampleHeight(const Vector3Int& worldGrid, int& height) const {
    bool isIn = IsContain(Flat(worldGrid));
    height = isIn ? m_PositionY : 0;
    return isIn;
}

bool TerrainGridMap::GetProjectionClosely(const Vector3Int& worldGrid, int& projectDist) const {
    bool isIn = IsContain(Flat(worldGrid));
    // A point at level 5 over a map at level 2 gives 3. Outside the map the output is 0 too, so
    // check the return value first.
    projectDist = isIn ? std::abs(worldGrid.y - m_PositionY) : 0;
    return isIn;
}

Vector2Int TerrainGridMap::WorldGridToMapGrid(const Vector2Int& worldGrid) const {
    Vector2Int offset = worldGrid - m_Min;
    // Division rounds toward zero, so an offset of -50 with cells of 100 gives 0, not -1.
    // FirstCellOf corrects this for regions.
    return {m_CellSize.x ? offset.x / m_CellSize.x : offset.x, m_CellSize.y ? offset.y / m_CellSize.y : offset.y};
}

Vector3Int TerrainGridMap::WorldGridToMapGrid3D(const Vector3Int& worldGrid) const {
    Vector2Int cell = WorldGridToMapGrid(worldGrid);
    return {cell.x, m_PositionY, cell.y};
}

Vector3Int TerrainGridMap::MapGridToWorldGrid(const Vector2Int& mapGrid) const {
    Vector2Int flat = MapGridToWorldGrid2D(mapGrid);
    return {flat.x, m_PositionY + GetGrid(mapGrid).posY, flat.y};
}

Vector2Int TerrainGridMap::IndexToMapGrid(int index) const {
    // With 5 columns, index 12 is column 2 of row 2. A map without columns would otherwise divide
    // by zero.
    return m_Size.x ? Vector2Int{index % m_Size.x, index / m_Size.x} : Vector2Int{index, 0};
}

// ---- Cells

Vector2Int TerrainGridMap::CellAt(const Vector2Int& worldGrid) const {
    if (!IsContain(worldGrid)) return {-1, -1};

    Vector2Int cell = WorldGridToMapGrid(worldGrid);
    // Each comparison subtracts 1 on the far border: with 5 columns of 100 from 0, x = 500 gives 5
    // and becomes 4.
    return {cell.x - (cell.x == m_Size.x), cell.y - (cell.y == m_Size.y)};
}

// A region may begin outside the map, where its cells are counted on.
Vector2Int TerrainGridMap::FirstCellOf(const Vector2Int& regionMin) const {
    if (IsContain(regionMin)) return CellAt(regionMin);

    const Vector2Int cell = WorldGridToMapGrid(regionMin), corner = MapGridToWorldGrid2D(cell);
    // Undoes the rounding toward zero. With cells of 100 from 0, a region at -150 first gives cell
    // -1, whose corner -100 lies beyond -150, so it becomes -2. Three cells from there then reach
    // only column 0 of the map.
    return {cell.x - (corner.x > regionMin.x), cell.y - (corner.y > regionMin.y)};
}

const GridNode& TerrainGridMap::GetGrid(const Vector2Int& point) const {
    // Computed in 64 bits so that a far-off row cannot overflow. The result refers into the array,
    // so don't hold it across a build or a write.
    int64_t index = static_cast<int64_t>(m_Size.x) * point.y + point.x;
    return m_vGrids && index >= 0 && index < std::ssize(*m_vGrids) ? (*m_vGrids)[index] : GridNode::DEF;
}

const GridNode& TerrainGridMap::GetGridByWorld(const Vector3Int& worldGrid) const {
    const Vector2Int cell = CellAt(worldGrid);
    return worldGrid.y == m_PositionY && HasCell(cell) ? GetGrid(cell) : GridNode::DEF;
}

bool TerrainGridMap::CheckGridByWorld(const Vector3Int& worldGrid, uint32_t gridState) const {
    return GetGridByWorld(worldGrid).IsState(gridState);
}

template<class Visit> bool TerrainGridMap::AnyCell(const Vector2Int& start, const Vector2Int& end, Visit visit) const {
    // Clipping to the map lets callers pass regions that stick out on any side.
    Vector2Int first = Max(start, {}), last = Min(end, m_Size), cell;
    for (cell.x = first.x; cell.x < last.x; ++cell.x)
        for (cell.y = first.y; cell.y < last.y; ++cell.y)
            if (visit(cell)) return true;
    return false;
}

bool TerrainGridMap::CheckRegionGrid(const Vector3Int& vMin, const Vector3Int& vMax, uint32_t gridState,
    const OrderedSet<Vector3Int>* vIngoreGrids) const {
    // One corner on the map's level is enough.
    if (vMin.y != m_PositionY && vMax.y != m_PositionY) return false;
    if (vMax.x <= vMin.x || vMax.z <= vMin.z) return false;

    return AnyCell(FirstCellOf(Flat(vMin)), WorldGridToMapGrid(vMax), [&](const Vector2Int& cell) {
        // Entries to ignore must equal the cell's near corner in world grid points, level
        // included. Another point within the same cell does not match.
        return GetGrid(cell).IsState(gridState) && !(vIngoreGrids && vIngoreGrids->Has(MapGridToWorldGrid(cell)));
    });
}

void TerrainGridMap::SetGridState(const Vector2Int& mapGrid, int stateFlag) {
    if (!HasCell(mapGrid)) return;

    // The other holders keep the old cells and their version. In a region write only the first
    // cell can cause this copy, unless the map is copied again meanwhile.
    if (m_vGrids.use_count() > 1) m_vGrids = std::make_shared<std::vector<GridNode>>(*m_vGrids); // copy on write
    (*m_vGrids)[MapGridToIndex(mapGrid)].gridState = stateFlag;
    m_nCellsVersion = NewCellsVersion();
}

void TerrainGridMap::SetGridStateByWorld(const Vector2Int& wirldPoint, int stateFlag) {
    // Takes raw state bits and checks no level. Outside the stand area CellAt gives (-1, -1),
    // which SetGridState ignores.
    SetGridState(CellAt(wirldPoint), stateFlag);
}

void TerrainGridMap::SetGridStateByWorld(const Vector3Int& worldPoint, EGridState state) {
    // Takes a state, not bits: Obstacle is stored as 1 << 2, which is 4.
    if (IsContain(worldPoint)) SetGridState(CellAt(worldPoint), state);
}

void TerrainGridMap::SetRegionGridState(
    const Vector2Int& worldGrid, const Vector2Int& worldSize, EGridState gridState) {
    if (worldSize.x < 1 || worldSize.y < 1) return;

    Vector2Int start = FirstCellOf(worldGrid);
    AnyCell(start, start + worldSize, [&](const Vector2Int& cell) {
        SetGridState(cell, gridState);
        // Returning false keeps AnyCell going through the whole region.
        return false;
    });
}

void TerrainGridMap::SetRegionGridState(
    const Vector3Int& worldGrid, const Vector2Int& worldSize, EGridState gridState) {
    // The level is tested here because the flat overload has none to compare.
    if (worldGrid.y == m_PositionY) SetRegionGridState(Flat(worldGrid), worldSize, gridState);
}

}
