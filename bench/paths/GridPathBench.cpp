/*
 * Times path searches on grids. PathSearch and PlainSearchInDouble look for a walled-in goal on
 * equal maps, so the engine's search can be held against a simple one; ShortPathOverLink crosses
 * from one map to another. Apart from the plain search, they hand an AStarSearch a snapshot of the
 * grids, start it once per iteration and check the outcome after the clock stops.
 */
#include "world/terrain/AStarSearch.h"

#include <benchmark/benchmark.h>
#include <queue>

using namespace morvane;

// A search expands 1,000 cells before it gives up. The goal is walled in, so both searches expand exactly that many.
static constexpr int Size = 60, Expanded = AStarSearchMap::MaxExpanded;
// The bit of the obstacle state; cells in that state are closed to the search.
static constexpr uint32_t Blocked = 1 << static_cast<int>(EGridState::Obstacle);
static constexpr Vector2Int Start{2, 2}, Goal{50, 45};

static std::shared_ptr<TerrainGridMap> MakeMap() {
    auto map = std::make_shared<TerrainGridMap>(1, 0, Vector2Int{}, Vector2Int{Size, Size} * 100, Vector2Int{100, 100});
    map->Build(false, false);
    // Puts an obstacle on every seventh cell. As 60 is no multiple of 7, they shift from one line
    // to the next and do not form walls.
    for (int i = 0; i < Size * Size; i += 7) map->SetGridState(map->IndexToMapGrid(i), EGridState::Obstacle);
    for (const Vector2Int& offset : AStarSearchMap::Offsets(ESearchDir::EightDir))
        map->SetGridState(Goal + offset, EGridState::Obstacle);
    // Set last, so that neither the pattern nor the wall can leave the start or the goal blocked.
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
    // Another outcome would mean that the search stopped early, and its time could not be compared
    // with the plain one.
    if (search.GetStatus() != AStarSearch::EStatus::FinishedNoReach) state.SkipWithError("did not look at 1,000 cells");
}
BENCHMARK(PathSearch)->Unit(benchmark::kMicrosecond);

// A short path over a link between two square maps. The first argument is their size, which should not matter. With the
// second, a cell of each map changes before every search, so that no region labels can be reused.
static void ShortPathOverLink(benchmark::State& state) {
    const int size = static_cast<int>(state.range(0));
    TerrainGrids grids;
    for (int id : {0, 1}) {
        // Leaves a gap of two cells. With a size of 100, the first map covers x from 0 to 10,000
        // and the second starts at 10,200. The link runs from 9,900 to 10,200, that is, from the
        // last column of one to the first of the other.
        const Vector2Int corner{id * (size + 2) * 100, 0};
        auto map = std::make_shared<TerrainGridMap>(
            id, 0, corner, corner + Vector2Int{size, size} * 100, Vector2Int{100, 100});
        map->Build(false, false);
        grids.AddGridMap(map);
    }
    TerrainGridLinkOffline link;
    link.lineStart = {(size - 1) * 100, 0, 5000};
    link.lineEnd = {(size + 2) * 100, 0, 5000};
    link.lineWidth = 2;
    grids.AddTerrainGridLinkOffline(0, 1, link);

    AStarSearch search;
    search.SetBlockFlags(Blocked);
    // Start and end lie 9 cells before the link and 10 beyond it whatever the size, so the path
    // stays equally long.
    search.SetStart(TerrainGridSpace::WorldGridToWorldPos({(size - 10) * 100, 0, 5000}));
    search.SetEnd(TerrainGridSpace::WorldGridToWorldPos({(size + 12) * 100, 0, 5000}));
    for (auto _ : state) {
        // Lets go of the last snapshot before the maps change; the new one is taken after the
        // change.
        search.SetGrids(nullptr);
        if (state.range(1))
            for (auto& map : grids.GetGridMaps()) map->SetGridState({0, 0}, EGridState::Road);
        search.SetGrids(grids.Snapshot());
        search.StartSearch();
    }

    std::vector<RunPoint> path;
    search.GetRunPath(path);
    if (path.empty()) state.SkipWithError("found no path");
}
BENCHMARK(ShortPathOverLink)->ArgsProduct({{100, 1000}, {false, true}})->Unit(benchmark::kMicrosecond);

// The textbook search, as a baseline: a binary heap, costs in double, and a table of costs per cell.
static void PlainSearchInDouble(benchmark::State& state) {
    auto map = MakeMap();
    struct Node {
        double f, g;
        int cell;
        // The order is reversed because priority_queue puts the largest element on top, and the
        // search needs the smallest f.
        bool operator<(const Node& other) const { return f > other.f; }
    };
    // Ten for each cell of distance in x and in y: from the start, 48 + 43 cells give 910.
    auto distance = [](Vector2Int cell) { return 10.0 * (std::abs(cell.x - Goal.x) + std::abs(cell.y - Goal.y)); };
    for (auto _ : state) {
        // Made anew for each search, so filling the tables is part of the time.
        std::vector<double> costs(Size * Size, INFINITY);
        std::vector<int> parents(Size * Size, -1);
        std::vector<bool> isClosed(Size * Size);
        std::priority_queue<Node> open;
        costs[map->MapGridToIndex(Start)] = 0;
        open.push({distance(Start), 0, map->MapGridToIndex(Start)});
        for (int expanded = 0; expanded < Expanded && !open.empty();) {
            Node node = open.top();
            open.pop();
            // A cell is pushed again whenever a cheaper way to it turns up. The older entries stay
            // in the heap and are skipped here without counting as expanded.
            if (isClosed[node.cell]) continue;
            isClosed[node.cell] = true;
            ++expanded;
            for (const Vector2Int& offset : AStarSearchMap::Offsets(ESearchDir::EightDir)) {
                Vector2Int next = map->IndexToMapGrid(node.cell) + offset;
                // Nothing else keeps `next` inside the map before it is used as an index, so
                // IsFree must also refuse cells beyond the edge.
                if (!map->IsFree(next, Blocked)) continue;
                int cell = map->MapGridToIndex(next);
                // Each step costs 14, straight or diagonal. Only a strictly lower cost is stored,
                // which keeps equal ways from filling the heap.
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
