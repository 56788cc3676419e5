#include "world/terrain/AStarSearch.h"

#include <benchmark/benchmark.h>
#include <queue>

using namespace morvane;

// A search looks at 1,000 cells before it gives up. The goal is shut in, so both searches do exactly that.
static constexpr int Size = 60, Expanded = AStarSearchMap::MaxExpanded;
static constexpr uint32_t Blocked = 1 << static_cast<int>(EGridState::Obstacle);
static constexpr Vector2Int Start{2, 2}, Goal{50, 45};

static std::shared_ptr<TerrainGridMap> MakeMap() {
    auto map = std::make_shared<TerrainGridMap>(1, 0, Vector2Int{}, Vector2Int{Size, Size} * 100, Vector2Int{100, 100});
    map->Build(false, false);
    for (int i = 0; i < Size * Size; i += 7) map->SetGridState(map->IndexToMapGrid(i), EGridState::Obstacle);
    for (const Vector2Int& offset : AStarSearchMap::Offsets(ESearchDir::EightDir))
        map->SetGridState(Goal + offset, EGridState::Obstacle);
    map->SetGridState(Start, EGridState::Wakeable);
    map->SetGridState(Goal, EGridState::Wakeable);
    return map;
}

static void PathSearch(benchmark::State& state) {
    TerrainGrids grids;
    grids.AddGridMap(MakeMap());
    AStarSearch search;
    search.SetGrids(grids.Snapshot());
    search.SetBlockFlags(Blocked);
    search.SetStart(TerrainGridSpace::WorldGridToWorldPos(Start * 100, 0));
    search.SetEnd(TerrainGridSpace::WorldGridToWorldPos(Goal * 100, 0));
    for (auto _ : state) search.StartSearch();
    if (search.GetStatus() != AStarSearch::EStatus::FinishedNoReach) state.SkipWithError("did not look at 1,000 cells");
}
BENCHMARK(PathSearch)->Unit(benchmark::kMicrosecond);

// The same as one finds it in textbooks: a binary heap, costs in double, and a cell's cost in a table.
static void PlainSearchInDouble(benchmark::State& state) {
    auto map = MakeMap();
    struct Node {
        double f, g;
        int cell;
        bool operator<(const Node& other) const { return f > other.f; }
    };
    auto distance = [](Vector2Int cell) { return 10.0 * (std::abs(cell.x - Goal.x) + std::abs(cell.y - Goal.y)); };
    for (auto _ : state) {
        std::vector<double> costs(Size * Size, INFINITY);
        std::vector<int> parents(Size * Size, -1);
        std::vector<bool> isClosed(Size * Size);
        std::priority_queue<Node> open;
        costs[map->MapGridToIndex(Start)] = 0;
        open.push({distance(Start), 0, map->MapGridToIndex(Start)});
        for (int expanded = 0; expanded < Expanded && !open.empty();) {
            Node node = open.top();
            open.pop();
            if (isClosed[node.cell]) continue;
            isClosed[node.cell] = true;
            ++expanded;
            for (const Vector2Int& offset : AStarSearchMap::Offsets(ESearchDir::EightDir)) {
                Vector2Int next = map->IndexToMapGrid(node.cell) + offset;
                if (!map->IsFree(next, Blocked)) continue;
                int cell = map->MapGridToIndex(next);
                if (node.g + 14 >= costs[cell]) continue;
                costs[cell] = node.g + 14;
                parents[cell] = node.cell;
                open.push({costs[cell] + distance(next), costs[cell], cell});
            }
        }
        benchmark::DoNotOptimize(parents.data());
    }
}
BENCHMARK(PlainSearchInDouble)->Unit(benchmark::kMicrosecond);
