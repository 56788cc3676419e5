#include "world/terrain/TerrainGridSpace.h"

#include "engine/base/Numbers.h"

namespace morvane {

static int ToWholeCells(float worldPos, int gridSize) {
    float cells = std::floor(worldPos * 100) / static_cast<float>(gridSize * 50);
    return ToInteger<int>(std::nearbyint(static_cast<double>(cells)) * 100); // rounds halves to even
}

Vector3Int TerrainGridSpace::WorldPosToWorldGrid3D(const Vector3& worldPos) {
    return {ToWholeCells(worldPos.x, TerrainGridSize.x), WorldPosYToGridPosY(worldPos.y),
        ToWholeCells(worldPos.z, TerrainGridSize.y)};
}

Vector2Int TerrainGridSpace::WorldPosToWorldGrid(const Vector3& worldPos) {
    Vector3Int grid = WorldPosToWorldGrid3D(worldPos);
    return {grid.x, grid.z};
}

int TerrainGridSpace::WorldPosYToGridPosY(float posY) {
    int levelHeight = TerrainGridSize.y * 50;
    return levelHeight == 0 ? 0 : ToInteger<int>(posY * 100) / levelHeight;
}

float TerrainGridSpace::GridPosYToWorldPosY(int posY) { return static_cast<float>(posY) * TerrainGridSize.y * 0.5f; }

Vector3 TerrainGridSpace::WorldGridToWorldPos(const Vector3Int& worldGrid) {
    return {TerrainGridSize.x * 0.5f * (worldGrid.x * 0.01f), GridPosYToWorldPosY(worldGrid.y),
        TerrainGridSize.y * 0.5f * (worldGrid.z * 0.01f)};
}

Vector3 TerrainGridSpace::WorldGridToWorldPos(const Vector2Int& worldGrid, int posY) {
    return WorldGridToWorldPos({worldGrid.x, posY, worldGrid.y});
}

Vector3 TerrainGridSpace::PathWorldGridToWorldPos(const Vector3Int& pathPoint, float offsetY) {
    return WorldGridToWorldPos(pathPoint) + Vector3{TerrainGridSize.x * 0.25f, offsetY, TerrainGridSize.y * 0.25f};
}

}
