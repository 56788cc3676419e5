#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"

namespace morvane {

// Converts between world positions and the world grid. A world grid point has x and z in hundredths of a cell, and y in
// levels.
struct TerrainGridSpace {
    // Twice the size of a cell along x and z. A level is as high as a cell is deep. Change it only while there are no
    // grid maps.
    static inline Vector2Int TerrainGridSize{3, 3};
    static constexpr int WholeCell = 100; // in world grid points

    // These round x and z to the nearest whole cell, halves to the even one. A cell size of 0 gives 0.
    static Vector3Int WorldPosToWorldGrid3D(const Vector3& worldPos, Vector2Int cell = TerrainGridSize);
    static Vector2Int WorldPosToWorldGrid(const Vector3& worldPos, Vector2Int cell = TerrainGridSize);
    static int WorldPosYToGridPosY(float posY, Vector2Int cell = TerrainGridSize); // truncates toward level 0
    static float GridPosYToWorldPosY(int posY, Vector2Int cell = TerrainGridSize);
    static Vector3 WorldGridToWorldPos(const Vector3Int& worldGrid, Vector2Int cell = TerrainGridSize);
    static Vector3 WorldGridToWorldPos(const Vector2Int& worldGrid, int posY, Vector2Int cell = TerrainGridSize);
    // Adds half a cell along x and z. The result is on the boundary between cells as WorldPosToWorldGrid sees them.
    static Vector3 PathWorldGridToWorldPos(const Vector3Int& pathPoint, float offsetY);
};

}
