/*
 * Tests path finding and point queries on floors drawn as text. Floor builds the triangle mesh
 * from its rows, and from the same rows it works out by brute force whether a segment is free and
 * how long the shortest path is, so the mesh query can be compared with an independent answer.
 * Random floors have to pass through CloseCorners before Mesh. The later cases use small floors
 * with results worked out by hand, and show that Navigation builds a new mesh as pieces come and
 * go, while a mesh already held stays usable.
 */
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavMeshQuery.h"

#include <doctest/doctest.h>
#include <random>

using namespace engine;

namespace {
// A grid of unit cells, where '#' is a wall.
struct Floor {
    std::vector<std::string> rows; // rows[0] is at z = 0

    // Everything outside the rows counts as wall, so callers may ask about any cell.
    bool IsFree(int x, int z) const {
        return z >= 0 && z < std::ssize(rows) && x >= 0 && x < std::ssize(rows[z]) && rows[z][x] != '#';
    }
    // Fills in diagonal gaps between walls, because it is undefined whether a path may pass through them.
    void CloseCorners() {
        // Filling one gap can create another next to it, so the passes repeat until one changes
        // nothing. That ends, because each change adds a wall.
        for (bool isDone = false; !isDone;) {
            isDone = true;
            // Visits the 9 by 9 blocks of 2 by 2 cells, so the floor must be at least 10 by 10.
            for (int i = 0; i < 81; ++i) {
                char &a = rows[i / 9][i % 9], &b = rows[i / 9][i % 9 + 1];
                char &c = rows[i / 9 + 1][i % 9], &d = rows[i / 9 + 1][i % 9 + 1];
                // True when the two diagonals differ, that is, when two walls touch only at a
                // corner.
                if (a == d && b == c && a != b) {
                    isDone = false;
                    // One of the two is a wall already, so this fills the other.
                    a = b = '#';
                }
            }
        }
    }
    NavMeshData Mesh() const {
        NavMeshData data;
        for (int z = 0; z < std::ssize(rows); ++z)
            for (int x = 0; x < std::ssize(rows[z]); ++x) {
                if (!IsFree(x, z)) continue;
                // Each cell brings its own four vertices, so neighbours share positions but no
                // indices. Paths across cells therefore depend on NavMesh joining equal positions.
                int first = static_cast<int>(data.vertices.size());
                for (int corner = 0; corner < 4; ++corner)
                    data.vertices.push_back({x + corner % 2 * 1.0f, 0, z + corner / 2 * 1.0f});
                // The winding does not matter.
                for (int corner : {0, 1, 2, 1, 3, 2}) data.triangles.push_back(first + corner);
            }
        return data;
    }
    // Returns true if the segment crosses no wall. Checks each piece between two grid lines.
    bool IsUnobstructed(const Vector3& from, const Vector3& to) const {
        // Holds positions along the segment, from 0 at its start to 1 at its end. The loop uses
        // the number of rows for both axes, so the floor must not be wider than it is deep.
        std::vector<double> sides{0, 1};
        for (auto axis : {&Vector3::x, &Vector3::z})
            for (int side = 0; side <= std::ssize(rows); ++side)
                if (double at = (side - from.*axis) / (to.*axis - from.*axis); at > 0 && at < 1) sides.push_back(at);
        std::ranges::sort(sides);
        for (size_t i = 1; i < sides.size(); ++i) {
            // Between two cuts the segment stays in one cell or runs along a grid line, so its
            // middle stands for the whole piece.
            double middle = (sides[i - 1] + sides[i]) / 2, x = std::lerp(from.x, to.x, middle),
                   z = std::lerp(from.z, to.z, middle);
            auto isFree = [&](double hair, double other) {
                return IsFree(static_cast<int>(std::floor(x + hair)), static_cast<int>(std::floor(z + other)));
            };
            constexpr double hair = 1e-5;
            // One free cell beside the point is enough, so a path may run along a wall. At x = 3
            // the probes look at cells 2 and 3, and only one of them has to be free.
            if (!isFree(hair, hair) && !isFree(hair, -hair) && !isFree(-hair, hair) && !isFree(-hair, -hair))
                return false;
        }
        return true;
    }
    // Returns the length of the shortest path, by Dijkstra's algorithm over all grid points.
    double ShortestPath(const Vector3& from, const Vector3& to) const {
        // Index 0 is the start and index 1 the target. Grid points suffice for the rest, because a
        // shortest path bends only at wall corners.
        std::vector<Vector3> points{from, to};
        for (int z = 0; z <= std::ssize(rows); ++z)
            for (int x = 0; x <= std::ssize(rows[0]); ++x) points.push_back({x * 1.0f, 0, z * 1.0f});
        std::vector<double> ways(points.size(), INFINITY);
        std::vector<bool> isDone(points.size());
        ways[0] = 0;
        while (true) {
            size_t next = points.size();
            for (size_t i = 0; i < points.size(); ++i)
                if (!isDone[i] && ways[i] < INFINITY && (next == points.size() || ways[i] < ways[next])) next = i;
            // Either nothing reachable is left, and the target's way is still infinite, or the
            // target is the nearest open point and its way is final.
            if (next == points.size() || next == 1) return ways[1];
            isDone[next] = true;
            for (size_t i = 0; i < points.size(); ++i)
                if (!isDone[i] && IsUnobstructed(points[next], points[i]))
                    ways[i] = std::min(ways[i], ways[next] + Distance(points[next], points[i]));
        }
    }
};
}

TEST_CASE("navigation: paths cross no wall and are nearly the shortest") {
    std::mt19937 random(5);
    auto number = [&] { return std::uniform_real_distribution(0.0f, 10.0f)(random); };
    std::vector<Vector3> corners;
    int found = 0;
    for (int round = 0; round < 30; ++round) {
        Floor floor{std::vector<std::string>(10, std::string(10, '.'))};
        // The round number is also the number of walls placed, from none to 29, though some may
        // fall on the same cell.
        for (int i = 0; i < round; ++i) floor.rows[random() % 10][random() % 10] = '#';
        floor.CloseCorners();
        auto mesh = NavMesh::Create({floor.Mesh()});
        for (int i = 0; i < 20; ++i) {
            Vector3 from{number(), 0, number()}, to{number(), 0, number()};
            if (!floor.IsFree(from.x, from.z) || !floor.IsFree(to.x, to.z)) continue;
            bool isFound = NavMeshQuery::On(mesh).CalculatePath(from, to, corners) == NavMeshQuery::Complete;
            double shortest = floor.ShortestPath(from, to), length = 0;
            // The query must find a complete path exactly when the brute-force search does.
            REQUIRE(isFound == (shortest < INFINITY));
            if (!isFound) continue;
            ++found;
            for (size_t k = 1; k < corners.size(); ++k) {
                length += Distance(corners[k - 1], corners[k]);
                REQUIRE(floor.IsUnobstructed(corners[k - 1], corners[k]));
            }
            // Allows a detour of 5 percent, as the query need not find the very shortest path.
            CHECK(length < shortest * 1.05);
            CHECK(Distance(corners.front(), from) < 0.001f);
            CHECK(Distance(corners.back(), to) < 0.001f);
        }
    }
    CHECK(found > 300);
}

TEST_CASE("navigation: pieces are transformed, connected and removed") {
    NavMeshData hall = Floor{{"...", "..."}}.Mesh();
    CHECK(Navigation::Mesh() == nullptr);
    int south = Navigation::Add(hall);
    // This piece touches the first only at the point (3, 0, 2). The bridge shares a whole edge
    // with each of them.
    Navigation::Add(hall, {5, 0, 2}, Quaternion::Euler({0, -90, 0})); // rotated: x 3 to 5, z 2 to 5
    int bridge = Navigation::Add(hall, {3, 0, 0});
    auto whole = Navigation::Mesh();

    std::vector<Vector3> corners;
    Vector3 from{0.5f, 0, 1.5f}, to{4.5f, 0, 4.5f};
    REQUIRE(NavMeshQuery::On(whole).CalculatePath(from, to, corners) == NavMeshQuery::Complete);
    REQUIRE(corners.size() == 3);
    // The straight line would pass x = 3 at z = 3.375, outside the floor, so the path has to bend
    // here.
    CHECK(corners[1] == Vector3{3, 0, 2}); // the inner corner

    Navigation::Remove(bridge);
    CHECK(NavMeshQuery::On(Navigation::Mesh()).CalculatePath(from, to, corners) == NavMeshQuery::Partial);
    CHECK(corners.back() == Vector3{3, 0, 2}); // the closest reachable point
    Navigation::Remove(south);
    // The start no longer lies on any piece, so there is not even a partial path.
    CHECK(NavMeshQuery::On(Navigation::Mesh()).CalculatePath(from, to, corners) == NavMeshQuery::Invalid);

    // A mesh that is still held is unaffected by the removals.
    CHECK(NavMeshQuery::On(whole).CalculatePath(from, to, corners) == NavMeshQuery::Complete);
}

TEST_CASE("navigation: finds the nearest point on the mesh and on its borders") {
    auto mesh = NavMesh::Create({Floor{{"....", "...."}}.Mesh()});
    NavMeshQuery& query = NavMeshQuery::On(mesh);
    NavMeshHit hit;
    REQUIRE(query.SamplePosition({1, 0.5f, 2.2f}, 1, hit));
    CHECK(Distance(hit.position, {1, 0, 2}) < 0.001f);
    // The distance is the root of 0.5² + 1², about 1.12.
    CHECK(!query.SamplePosition({1, 0.5f, 3}, 1, hit)); // inside the search box, but farther than 1

    // The diagonal of the cell is nearer, at about 0.18, but it lies between two triangles and is
    // no border. The edge at z = 2 is 0.25 away, and its normal points into the floor.
    REQUIRE(query.FindClosestEdge({1.5f, 0, 1.75f}, hit));
    CHECK(hit.position == Vector3{1.5f, 0, 2});
    CHECK(hit.normal == Vector3{0, 0, -1});
    CHECK(hit.distance == 0.25f);
    REQUIRE(query.FindClosestEdge({0, 0, 0}, hit));
    CHECK(Distance(hit.normal, Normalize(Vector3{1, 0, 1})) < 0.001f); // a corner averages both normals
}

TEST_CASE("navigation: data without a walkable triangle gives no mesh") {
    CHECK(NavMesh::Create({}) == nullptr);
    CHECK(NavMesh::Create({{{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {0, 1, 2}}}) == nullptr);              // vertical
    // Index 3 is past the three vertices, -1 is negative, and the last 0 is too few for a
    // triangle.
    CHECK(NavMesh::Create({{{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, {0, 1, 3, 0, -1, 2, 0}}}) == nullptr); // invalid indices
}
