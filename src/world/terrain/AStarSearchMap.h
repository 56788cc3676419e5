#pragma once

#include "world/terrain/TerrainGridMap.h"

#include <span>

namespace morvane {

enum class ESearchDir { EightDir = 0, FourDir = 1 };
enum class ESearchResult { Reached, NoWay, GaveUp };

// Finds ways from cell to cell of one grid map. Keeps its memory from search to search.
class AStarSearchMap {
public:
    // The costs of a unit of distance and of a step, straight or not.
    static constexpr uint32_t H_FAC = 10, G_CROSS_FAC = 14;
    static constexpr int MaxExpanded = 1000; // cells or maps: then a search gives up

    static std::span<const Vector2Int> Offsets(ESearchDir searchDir); // to the neighbours, in the order they are tried

    // Adds the cells of the way to `path`, from `end` back to `start`, both included.
    ESearchResult Search(const TerrainGridMap& gridMap, const Vector2Int& start, const Vector2Int& end,
        uint32_t blockFlags, ESearchDir searchDir, std::vector<Vector2Int>& path);

private:
    static constexpr int None = -1;
    struct SearchNode {
        Vector2Int pos;
        uint32_t g; // the cost so far
        int parent;
        int next; // in its open list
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
    // The newest open node of each total cost: those that cost the same are taken newest first. All costs are even, so
    // half the cost is the index.
    std::vector<int> open;
    size_t lowest = 0; // below it all are None
    int openCount = 0;
};

}
