#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"

namespace morvane {

// Where the cells of grid maps lie in the world. A place on the grid is given in hundredths of a cell along x and z,
// and by its level along y.
struct TerrainGridSpace {
    // A cell is half as wide, and a level half as high as z. To be changed only before there are grid maps.
    static inline Vector2Int TerrainGridSize{3, 3};

    // Whole cells: those whose corner is nearest.
    static Vector3Int WorldPosToWorldGrid3D(const Vector3& worldPos);
    static Vector2Int WorldPosToWorldGrid(const Vector3& worldPos);
    static int WorldPosYToGridPosY(float posY); // cut toward the ground level
    static float GridPosYToWorldPosY(int posY);
    static Vector3 WorldGridToWorldPos(const Vector3Int& worldGrid);
    static Vector3 WorldGridToWorldPos(const Vector2Int& worldGrid, int posY);
    // The middle of a cell, where paths run.
    static Vector3 PathWorldGridToWorldPos(const Vector3Int& pathPoint, float offsetY);
};

}
