/*
 * Converts positions to grid points and back. Half of the size argument is the extent of a cell.
 * Along x and z, ToWholeCells rounds to cells and scales by WholeCell, while levels along y are
 * counted directly. Going there and back therefore moves x and z to the centre of a cell.
 */
#include "world/terrain/TerrainGridSpace.h"

#include "engine/base/Numbers.h"

namespace morvane {

static int ToWholeCells(float worldPos, int gridSize) {
    if (gridSize == 0) return 0;

    // At grid size 3, a cell is 150 hundredths wide: 2.5 gives 250 / 150 = 1.67, which rounds to 2
    // cells and returns 200.
    float cells = std::floor(worldPos * 100) / static_cast<float>(gridSize * int64_t{50});
    return ToInteger<int>(
        std::nearbyint(static_cast<double>(cells)) * TerrainGridSpace::WholeCell); // rounds halves to even
}

Vector3Int TerrainGridSpace::WorldPosToWorldGrid3D(const Vector3& worldPos, Vector2Int cell) {
    const Vector2Int grid = WorldPosToWorldGrid(worldPos, cell);
    return {grid.x, WorldPosYToGridPosY(worldPos.y, cell), grid.y};
}

Vector2Int TerrainGridSpace::WorldPosToWorldGrid(const Vector3& worldPos, Vector2Int cell) {
    return {ToWholeCells(worldPos.x, cell.x), ToWholeCells(worldPos.z, cell.y)};
}

int TerrainGridSpace::WorldPosYToGridPosY(float posY, Vector2Int cell) {
    constexpr float Tolerance = 0.001f; // fixed-point heights can be short of their level
    const int64_t levelHeight = cell.y * int64_t{50};
    // The tolerance points away from zero on either side. At size 3, 1.4995 thus reaches level 1,
    // as 150 / 150, and -1.4995 reaches level -1.
    const float height = posY + std::copysign(Tolerance, posY);
    return levelHeight == 0 ? 0 : static_cast<int>(ToInteger<int>(height * 100) / levelHeight);
}

float TerrainGridSpace::GridPosYToWorldPosY(int posY, Vector2Int cell) {
    return static_cast<float>(posY) * cell.y * 0.5f;
}

Vector3 TerrainGridSpace::WorldGridToWorldPos(const Vector3Int& worldGrid, Vector2Int cell) {
    return {cell.x * 0.5f * (worldGrid.x * 0.01f), GridPosYToWorldPosY(worldGrid.y, cell),
        cell.y * 0.5f * (worldGrid.z * 0.01f)};
}

Vector3 TerrainGridSpace::WorldGridToWorldPos(const Vector2Int& worldGrid, int posY, Vector2Int cell) {
    return WorldGridToWorldPos({worldGrid.x, posY, worldGrid.y}, cell);
}

Vector3 TerrainGridSpace::PathWorldGridToWorldPos(const Vector3Int& pathPoint, float offsetY) {
    return WorldGridToWorldPos(pathPoint) + Vector3{TerrainGridSize.x * 0.25f, offsetY, TerrainGridSize.y * 0.25f};
}

}
