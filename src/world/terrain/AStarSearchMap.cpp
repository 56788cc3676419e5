/*
 * Runs A* over the free cells of one grid map with a bucket queue instead of a heap. Search
 * prepares the tables and opens the start, then Walk alternates between opening neighbours through
 * Open and taking the cheapest node from PopBest. Nodes refer to each other by index, both for
 * parents and for the chain within a bucket. Search has to leave the cell table and the buckets at
 * None, because the next search starts from them.
 */
#include "world/terrain/AStarSearchMap.h"

namespace morvane {

std::span<const Vector2Int> AStarSearchMap::Offsets(ESearchDir searchDir) {
    static constexpr Vector2Int eight[] = {{0, 1}, {1, 1}, {1, 0}, {-1, 0}, {0, -1}, {-1, -1}, {1, -1}, {-1, 1}};
    static constexpr Vector2Int four[] = {{0, 1}, {0, -1}, {1, 0}, {-1, 0}};
    return searchDir == ESearchDir::FourDir ? std::span<const Vector2Int>(four) : eight;
}

ESearchResult AStarSearchMap::Search(const TerrainGridMap& gridMap, const Vector2Int& start, const Vector2Int& end,
    uint32_t blockFlags, ESearchDir searchDir, std::vector<Vector2Int>& path) {
    Vector2Int size = gridMap.GetSize();
    size_t cells = static_cast<size_t>(size.x) * size.y;
    if (places.size() < cells) places.resize(cells, None);
    columns = size.x;
    goal = end;
    lowest = open.size();
    openCount = 0;

    Open(start, 0, None);
    int node = PopBest();
    ESearchResult result = Walk(gridMap, blockFlags, searchDir, node);
    if (result == ESearchResult::Reached)
        for (; node != None; node = nodes[node].parent) path.push_back(nodes[node].pos);

    // Resets just the cells that got a node, which is cheaper than wiping the table. It has to
    // come before the nodes are cleared.
    for (const SearchNode& used : nodes) PlaceOf(used.pos) = None;
    nodes.clear();
    std::ranges::fill(open, None);
    return result;
}

// Searches from `node`, which receives the goal's node on success.
ESearchResult AStarSearchMap::Walk(
    const TerrainGridMap& gridMap, uint32_t blockFlags, ESearchDir searchDir, int& node) {
    for (int expanded = 1; nodes[node].pos != goal; ++expanded) {
        // A copy, because Open may grow the node array and move its elements.
        const SearchNode from = nodes[node];
        for (const Vector2Int& offset : Offsets(searchDir))
            if (gridMap.IsFree(from.pos + offset, blockFlags)) Open(from.pos + offset, from.g + G_CROSS_FAC, node);
        node = PopBest();
        if (node == None) return ESearchResult::NoWay;
        if (expanded == MaxExpanded) return ESearchResult::GaveUp;
    }
    return ESearchResult::Reached;
}

void AStarSearchMap::Open(const Vector2Int& pos, uint32_t g, int parent) {
    int& place = PlaceOf(pos);
    if (place != None) {
        SearchNode& known = nodes[place];
        if (g >= known.g) return;
        if (known.isClosed) { // its descendants keep their costs
            known.g = g;
            known.parent = parent;
            return;
        }
        --openCount; // superseded by the new node; PopBest skips it
    }

    uint32_t h = static_cast<uint32_t>(std::abs(pos.x - goal.x) + std::abs(pos.y - goal.y)) * H_FAC;
    size_t cost = (g + h) / 2;
    if (cost >= open.size()) open.resize(cost + 1, None);
    place = static_cast<int>(nodes.size());
    nodes.push_back({pos, g, parent, std::exchange(open[cost], place), false});
    // A diagonal step adds 14 to g but can take 20 off h, so a new node may be cheaper than the
    // one just popped.
    lowest = std::min(lowest, cost);
    ++openCount;
}

int AStarSearchMap::PopBest() {
    // Without this check the scan below would run past the last bucket.
    if (openCount == 0) return None;
    while (true) {
        while (open[lowest] == None) ++lowest;
        int node = open[lowest];
        open[lowest] = nodes[node].next;
        if (PlaceOf(nodes[node].pos) != node) continue;

        nodes[node].isClosed = true;
        --openCount;
        return node;
    }
}

}
