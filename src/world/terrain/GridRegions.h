#pragma once

#include "world/terrain/AStarSearchMap.h"

namespace morvane {

// Labels the connected regions of one grid map. It explores only as much of the map as it takes to tell the queried
// cells apart, so nearby cells are cheap on a map of any size, and it keeps the labels until the map changes.
class GridRegions {
public:
    // Call before RegionAt. `gridMap` must stay alive until the next call.
    void Use(const TerrainGridMap& gridMap, uint32_t blockFlags, ESearchDir searchDir);

    // Returns the same positive number for cells that are connected, and 0 for a blocked or missing cell.
    int RegionAt(const Vector2Int& cell);

private:
    // A breadth-first fill that can be paused.
    struct Flood {
        int region = 0;
        std::vector<Vector2Int> cells;
        size_t next = 0; // the first cell whose neighbours have not been visited

        bool IsDone() const { return next == cells.size(); }
    };

    int& LabelOf(const Vector2Int& cell) { return labels[gridMap->MapGridToIndex(cell)]; }
    void Add(Flood& flood, const Vector2Int& cell);
    bool Grow(Flood& flood);

    const TerrainGridMap* gridMap = nullptr;
    uint64_t cellsVersion = 0;
    uint32_t blockFlags = 0;
    ESearchDir searchDir = ESearchDir::EightDir;

    std::vector<int> labels;   // per cell; 0: not explored
    std::vector<int> labelled; // the indices of the explored cells
    int regionCount = 0;
    Flood unfinished; // the only region that may have unexplored cells
    Flood probe;      // spreads from the queried cell
};

}
