/*
 * Keeps the polygons as they were entered and derives a linked edge list and a BSP tree from them
 * on demand. Adding or removing only marks the tree stale, and the next query rebuilds it, so a
 * batch of changes costs one rebuild. Building cuts edges that straddle a dividing line; a query
 * then walks the tree, starting on the position's own side. Edge indices stay valid until the
 * first query after a change.
 */
#include "world/StaticObstacles.h"

#include "world/RVOMath.h"

#include <algorithm>

namespace morvane {

using namespace RVOMath;

int64_t StaticObstacles::Add(const FVector3& position, const std::vector<Vector3>& vVerteices) {
    if (vVerteices.size() < 2) return -1;

    int first = nextId;
    nextId += static_cast<int>(vVerteices.size());
    polygons.push_back({first, position, vVerteices});
    isDirty = true;
    // The high half holds the end of the id range, the low half its start. A first polygon with
    // four corners gets 5 << 32 | 1, so Remove erases ids from 1 up to, but not including, 5. A
    // key of -1 unpacks to an empty range and removes nothing.
    return static_cast<int64_t>(nextId) << 32 | first;
}

void StaticObstacles::Remove(int64_t key) {
    auto first = static_cast<int32_t>(key), end = static_cast<int32_t>(key >> 32);
    isDirty |= std::erase_if(polygons, [&](auto& p) { return p.firstId >= first && p.firstId < end; }) > 0;
}

// ---- The tree: each node holds an edge whose line divides the remaining edges

void StaticObstacles::Rebuild() {
    edges.clear();
    nodes.clear();
    for (const Polygon& polygon : polygons) AddEdges(polygon);

    std::vector<int> all(edges.size());
    for (size_t i = 0; i < all.size(); ++i) all[i] = static_cast<int>(i);
    root = BuildTree(all);
    isDirty = false;
}

void StaticObstacles::AddEdges(const Polygon& polygon) {
    int count = static_cast<int>(polygon.vertices.size()), first = static_cast<int>(edges.size());
    for (int i = 0; i < count; ++i) {
        int next = (i + 1) % count, prev = (i + count - 1) % count;
        const Vector3 &corner = polygon.vertices[i], &nextCorner = polygon.vertices[next];
        auto placed = [&](const Vector3& vertex) { return vertex + polygon.position; };
        bool isConvex = count == 2 || leftOf(placed(polygon.vertices[prev]), placed(corner), placed(nextCorner)) >= 0;
        edges.push_back({placed(corner), normalize(nextCorner - corner), isConvex, first + next, first + prev});
    }
}

int StaticObstacles::BuildTree(const std::vector<int>& obstacles) {
    if (obstacles.empty()) return -1;

    int line = ChooseSplit(obstacles);
    // Copied, because Split appends to the edges and may move their storage.
    FVector3 from = edges[line].point, to = edges[edges[line].next].point;
    std::vector<int> left, right;
    for (int obstacle : obstacles) {
        if (obstacle == line) continue;
        Sides sides = SidesOf(obstacle, line);
        if (sides.IsLeft()) left.push_back(obstacle);
        else if (sides.IsRight()) right.push_back(obstacle);
        else {
            int rest = Split(obstacle, from, to);
            left.push_back(sides.from > 0 ? obstacle : rest);
            right.push_back(sides.from > 0 ? rest : obstacle);
        }
    }

    int node = static_cast<int>(nodes.size());
    // The node takes its slot before its children do. The recursion may reallocate the nodes, so
    // the links are written by index afterwards.
    nodes.push_back({line});
    int leftNode = BuildTree(left), rightNode = BuildTree(right);
    nodes[node].left = leftNode;
    nodes[node].right = rightNode;
    return node;
}

// Returns the edge whose line divides the others most evenly.
int StaticObstacles::ChooseSplit(const std::vector<int>& obstacles) const {
    using Counts = std::pair<size_t, size_t>; // the larger first
    Counts best(obstacles.size(), obstacles.size());
    int chosen = obstacles[0];
    for (int line : obstacles) {
        size_t left = 0, right = 0;
        Counts counts;
        // Counts only grow, so a candidate is dropped once it no longer beats the best.
        for (size_t i = 0; i < obstacles.size() && counts < best; ++i) {
            if (obstacles[i] == line) continue;
            Sides sides = SidesOf(obstacles[i], line);
            // An edge that crosses the line counts on both sides, as its halves would go to both.
            // The larger count is compared first: (2, 2) beats (3, 0).
            left += !sides.IsRight();
            right += !sides.IsLeft();
            counts = std::minmax(left, right, std::greater());
        }

        if (counts < best) {
            best = counts;
            chosen = line;
        }
    }
    return chosen;
}

StaticObstacles::Sides StaticObstacles::SidesOf(int obstacle, int line) const {
    const FVector3 &from = edges[line].point, &to = edges[edges[line].next].point;
    return {leftOf(from, to, edges[obstacle].point), leftOf(from, to, edges[edges[obstacle].next].point)};
}

// Cuts the edge where it crosses the line and returns the index of its second half.
int StaticObstacles::Split(int obstacle, const FVector3& from, const FVector3& to) {
    int rest = static_cast<int>(edges.size()), next = edges[obstacle].next;
    FVector3 start = edges[obstacle].point, end = edges[next].point;
    // The ends lie strictly on opposite sides. For a line along x at z = 0 and an edge from z = 1
    // to z = -3, t is 1/4.
    FFloat t = det(to - from, start - from) / det(to - from, start - end);

    edges.push_back({start + t * (end - start), edges[obstacle].unitDir, true, next, obstacle});
    edges[obstacle].next = edges[next].prev = rest;
    return rest;
}

// ---- Searching

const std::vector<StaticObstacles::Neighbor>& StaticObstacles::Near(const FVector3& position, FFloat rangeSq) {
    if (isDirty) Rebuild();
    neighbors.clear();
    Search(root, position, rangeSq);
    return neighbors;
}

void StaticObstacles::Search(int index, const FVector3& position, FFloat rangeSq) {
    if (index < 0) return;

    const ObstacleTreeNode& node = nodes[index];
    const FVector3 &from = edges[node.obstacle].point, &to = edges[edges[node.obstacle].next].point;
    FFloat side = leftOf(from, to, position);
    Search(side >= 0 ? node.left : node.right, position, rangeSq);

    // The side value is the distance to the line times the edge's length: -6 for an edge of length
    // 2 means 36 / 4 = 9 squared. If the line is out of range, so are its edge and everything
    // beyond it.
    if (FMath::Sqr(side) / absSq(to - from) >= rangeSq) return;
    if (side < 0) { // its outer side faces the position
        FFloat distance = distSqPointLineSegment(from, to, position);
        if (distance < rangeSq)
            neighbors.insert(
                std::ranges::upper_bound(neighbors, distance, {}, &Neighbor::distance), {distance, node.obstacle});
    }
    Search(side >= 0 ? node.right : node.left, position, rangeSq);
}

}
