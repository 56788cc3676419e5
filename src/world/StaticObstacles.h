#pragma once

#include "core/FVector.h"

#include <vector>

namespace morvane {

// A corner of a wall, and the edge from it to the next one.
struct RVOObstacle {
    FVector3 point, unitDir; // unitDir: along the edge
    bool IsConvex = false;
    int next = 0, prev = 0; // indices into the list of all edges
};

// The walls that moving nodes avoid, with a BSP tree to find the ones near a position.
class StaticObstacles {
public:
    // Adds a polygon whose corners are relative to `position`. Seen from above, counter-clockwise corners enclose a
    // solid and clockwise ones enclose free ground; two corners make a two-sided wall. Returns the key for Remove, or
    // -1 if there are fewer than two corners.
    int64_t Add(const FVector3& position, const std::vector<Vector3>& vVerteices);
    void Remove(int64_t key);

    struct Neighbor {
        FFloat distance; // squared
        int obstacle;
    };
    // Returns the edges within a squared distance whose outer side faces the position, nearest first.
    const std::vector<Neighbor>& Near(const FVector3& position, FFloat rangeSq);
    const RVOObstacle& operator[](int obstacle) const { return edges[obstacle]; }

private:
    struct Polygon {
        int firstId;
        FVector3 position;
        std::vector<Vector3> vertices;
    };
    struct ObstacleTreeNode { // -1: no child
        int obstacle, left = -1, right = -1;
    };
    struct Sides {
        FFloat from, to; // the side of a line on which each end of an edge lies; positive is left
        bool IsLeft() const { return from >= 0 && to >= 0; }
        bool IsRight() const { return !IsLeft() && from <= 0 && to <= 0; }
    };

    void Rebuild();
    void AddEdges(const Polygon& polygon);
    int BuildTree(const std::vector<int>& obstacles);
    int ChooseSplit(const std::vector<int>& obstacles) const;
    int Split(int obstacle, const FVector3& from, const FVector3& to);
    Sides SidesOf(int obstacle, int line) const;
    void Search(int node, const FVector3& position, FFloat rangeSq);

    std::vector<Polygon> polygons;
    int nextId = 1; // a polygon takes an id for each of its corners
    bool isDirty = false;

    std::vector<RVOObstacle> edges; // built from the polygons; an edge that crosses a splitting line is cut in two
    std::vector<ObstacleTreeNode> nodes;
    int root = -1;
    std::vector<Neighbor> neighbors;
};

}
