/*
 * Times a world step with moving and still nodes, radius queries, and the choice of new velocities
 * in a crowd. Meadow scatters nodes from a fixed seed and also serves the same points to the k-d
 * tree library through its kdtree_ methods. The counters give the average number of neighbours,
 * which shows how much work a query had.
 */
#include "../../tests/world/Crowd.h"

#include <benchmark/benchmark.h>
#include <nanoflann.hpp>

using namespace morvane;

REGISTER(Element)
REGISTER(Walker)

// 300 nodes, 60 of which cross a square again and again.
static void UpdateWorld(benchmark::State& state) {
    Crossing crossing(1);
    // Adds 20 columns and 12 rows of still nodes, 4 apart: x from -40 to 36, z from 30 to 74.
    for (int i = 0; i < 240; ++i)
        crossing.world.CreateNode(EActorType::Element, &row)->SetPosition({i % 20 * 4 - 40, 0, i / 20 * 4 + 30});
    for (auto _ : state) {
        // An arrived walker gets the mirrored goal, so the walkers keep moving for any number of
        // iterations.
        for (Walker* walker : crossing.walkers)
            if (walker->HasArrived()) walker->goal = -walker->goal;
        crossing.Step();
    }
}
BENCHMARK(UpdateWorld)->Unit(benchmark::kMicrosecond);

// ---- Radius queries, compared with a k-d tree library on the same points

namespace {
struct Meadow {
    Crowd crowd;
    std::vector<Vector3> points;
    std::vector<AWorldNode*> nodes;

    Meadow(int count, float density, EActorType kind) { // density: nodes per square unit
        std::mt19937 random(1);
        // The area grows with the count, so the density stays fixed. 3000 nodes at 0.1 need a side
        // of about 173, and a radius of 5 covers about 8 nodes for either count.
        float size = std::sqrt(count / density);
        for (int i = 0; i < count; ++i) {
            float x = random() % 10000 * size / 10000, z = random() % 10000 * size / 10000;
            points.push_back({x, 0, z});
            nodes.push_back(crowd.world.CreateNode(kind, &row));
            nodes[i]->SetPosition(points[i]);
        }
        // Steps the world once over the placed nodes, with no time passing, before any query.
        crowd.Step(0);
    }

    size_t kdtree_get_point_count() const { return points.size(); }
    float kdtree_get_pt(size_t index, size_t axis) const {
        return axis == 0 ? points[index].x : axis == 1 ? points[index].y : points[index].z;
    }
    // Returning false makes the library compute the bounding box itself.
    template<class Box> bool kdtree_get_bbox(Box&) const { return false; }
};
}

static void QueryRadius(benchmark::State& state) {
    Meadow meadow(state.range(0), 0.1f, EActorType::Element);
    World::Nodes found;
    size_t next = 0, total = 0;
    for (auto _ : state) {
        found.clear();
        meadow.crowd.world.CalcNeighbors(meadow.nodes[next++ % meadow.nodes.size()], 5, found);
        total += found.size();
    }
    state.counters["found"] = benchmark::Counter(total, benchmark::Counter::kAvgIterations);
}
static void QueryRadiusLibrary(benchmark::State& state) {
    Meadow meadow(state.range(0), 0.1f, EActorType::Element);
    nanoflann::KDTreeSingleIndexAdaptor<nanoflann::L2_Simple_Adaptor<float, Meadow>, Meadow, 3> tree(3, meadow);
    // Built once before the loop, so only the searches are timed.
    tree.buildIndex();
    std::vector<std::pair<uint32_t, float>> found;
    size_t next = 0, total = 0;
    for (auto _ : state) {
        found.clear();
        // The library's L2 metric takes a squared radius, so 25 stands for 5. It reads three
        // floats from the address of x, so x, y and z must lie next to each other. The last option
        // leaves the results unsorted.
        total += tree.radiusSearch(&meadow.points[next++ % meadow.points.size()].x, 25, found, {0, 0, false});
    }
    state.counters["found"] = benchmark::Counter(total, benchmark::Counter::kAvgIterations);
}
BENCHMARK(QueryRadius)->Arg(300)->Arg(3000);
BENCHMARK(QueryRadiusLibrary)->Arg(300)->Arg(3000);

// A thousand agents, each with ten others within its reach.
static void Avoid(benchmark::State& state) {
    Meadow meadow(1000, 0.85f, EActorType::Monster);
    size_t neighbors = 0;
    for (AWorldNode* node : meadow.nodes) {
        int number = node->GetInstanceID();
        // Gives varied but repeatable speeds: number 10 gets (0, 0, -2).
        As<Walker>(node)->speed = {number % 7 - 3, 0, number % 5 - 2};
        neighbors += meadow.crowd.world.ComputeCollisionByRadius(node, 0.5f).size();
    }
    // One iteration covers all 1000 agents, and the results aren't applied to the nodes.
    for (auto _ : state)
        for (AWorldNode* node : meadow.nodes)
            benchmark::DoNotOptimize(meadow.crowd.world.ComputerNewVelocity(node, node->GetSpeed(), 4, 5, 5));
    state.counters["neighbors"] = neighbors / 1000.0;
}
BENCHMARK(Avoid)->Unit(benchmark::kMicrosecond);
