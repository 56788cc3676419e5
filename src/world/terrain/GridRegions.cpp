/*
 * Numbers the connected regions of a grid map's free cells by filling outwards from the queried
 * cells. Use selects the map and must come first; RegionAt then starts a small flood at an unknown
 * cell and finds out whether it joins the one region that is still open. A number that was
 * returned stays valid until Use finds other cells, flags or directions.
 */
#include "world/terrain/GridRegions.h"

namespace morvane {

void GridRegions::Use(const TerrainGridMap& newMap, uint32_t newBlockFlags, ESearchDir newSearchDir) {
    gridMap = &newMap;
    if (cellsVersion == newMap.GetCellsVersion() && blockFlags == newBlockFlags && searchDir == newSearchDir) return;

    cellsVersion = newMap.GetCellsVersion();
    blockFlags = newBlockFlags;
    searchDir = newSearchDir;

    // Only explored cells are reset, so a change costs no more than the exploring did.
    for (int index : labelled) labels[index] = 0;
    labelled.clear();
    labels.resize(std::max(labels.size(), static_cast<size_t>(newMap.GetSize().x) * newMap.GetSize().y));
    regionCount = 0;
    unfinished.cells.clear();
    unfinished.next = 0;
}

// A new cell can only be connected to the unfinished region. Both grow in turn until they meet or one is complete.
int GridRegions::RegionAt(const Vector2Int& cell) {
    if (!gridMap->IsFree(cell, blockFlags)) return 0;
    if (LabelOf(cell) != 0) return LabelOf(cell);

    probe.region = ++regionCount;
    probe.cells.clear();
    probe.next = 0;
    Add(probe, cell);

    bool haveMet = false;
    while (!haveMet && !probe.IsDone() && !unfinished.IsDone()) haveMet = Grow(probe) || Grow(unfinished);

    if (haveMet) {
        for (const Vector2Int& reached : probe.cells) LabelOf(reached) = unfinished.region;
        // The probe's visited cells need no second visit, so only those from `next` on join the
        // queue.
        unfinished.cells.insert(unfinished.cells.end(), probe.cells.begin() + probe.next, probe.cells.end());
    } else if (unfinished.IsDone()) {
        // The old region is complete, so the new one becomes the open one. After a reset the empty
        // flood counts as done, so the first free cell gets region 1 without a visit to its
        // neighbours.
        unfinished.region = probe.region;
        unfinished.cells = probe.cells;
        unfinished.next = probe.next;
    }
    return LabelOf(cell);
}

void GridRegions::Add(Flood& flood, const Vector2Int& cell) {
    LabelOf(cell) = flood.region;
    labelled.push_back(gridMap->MapGridToIndex(cell));
    flood.cells.push_back(cell);
}

// Visits the neighbours of one cell. Returns whether one of them belongs to the other flood.
bool GridRegions::Grow(Flood& flood) {
    const Vector2Int from = flood.cells[flood.next++];
    bool hasMet = false;
    for (const Vector2Int& offset : AStarSearchMap::Offsets(searchDir)) {
        const Vector2Int cell = from + offset;
        if (!gridMap->IsFree(cell, blockFlags)) continue;

        if (LabelOf(cell) == 0) Add(flood, cell);
        else hasMet |= LabelOf(cell) != flood.region;
    }
    return hasMet;
}

}
