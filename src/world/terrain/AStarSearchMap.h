#pragma once

#include "world/terrain/TerrainGridMap.h"

#include <span>

namespace morvane {

enum class ESearchDir { EightDir = 0, FourDir = 1 };
enum class ESearchResult { Reached, NoWay, GaveUp };

// A* search over the cells of one grid map. Buffers are reused between searches.
class AStarSearchMap {
public:
    // The heuristic cost per cell of distance, and the cost of any step, straight or diagonal.
    static constexpr uint32_t H_FAC = 10, G_CROSS_FAC = 14;
    static constexpr uint32_t G_FORWARD_FAC = 10; // not charged: straight steps cost G_CROSS_FAC too
    static constexpr int MaxExpanded = 1000;      // cells or regions, before a search gives up

    static std::span<const Vector2Int> Offsets(ESearchDir searchDir); // the neighbours, in the order they are tried

    // Appends the path's cells to `path`, from `end` back to `start` inclusive.
    ESearchResult Search(const TerrainGridMap& gridMap, const Vector2Int& start, const Vector2Int& end,
        uint32_t blockFlags, ESearchDir searchDir, std::vector<Vector2Int>& path);

private:
    static constexpr int None = -1;
    struct SearchNode {
        Vector2Int pos;
        uint32_t g; // the cost so far
        int parent;
        int next; // the next open node with the same total cost
        bool isClosed;
    };

    ESearchResult Walk(const TerrainGridMap& gridMap, uint32_t blockFlags, ESearchDir searchDir, int& node);
    void Open(const Vector2Int& pos, uint32_t g, int parent);
    int PopBest();
    int& PlaceOf(const Vector2Int& pos) { return places[static_cast<size_t>(columns) * pos.y + pos.x]; }

    Vector2Int goal;
    int columns = 0;
    std::vector<SearchNode> nodes;
    std::vector<int> places; // the node of each cell; None between searches
    // A bucket queue: the newest open node of each total cost. All costs are even, so the index is half the cost.
    std::vector<int> open;
    size_t lowest = 0; // all buckets below it are empty
    int openCount = 0;
};

}
