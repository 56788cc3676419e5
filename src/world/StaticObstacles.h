#pragma once

#include "core/FVector.h"

#include <vector>

namespace morvane {

// A corner of a wall, and the edge from it to the next one.
struct RVOObstacle {
    FVector3 point, unitDir; // unitDir: along the edge
    bool IsConvex = false;
    int next = 0, prev = 0; // places in the list of all edges
};

// The walls that moving nodes keep clear of, and the tree that finds those near a place.
class StaticObstacles {
public:
    // A polygon, its corners relative to the position: counter-clockwise as seen from above if it is solid, clockwise
    // if it is the free ground that is walled in. Two corners make a wall with two sides. Answers the key to remove it
    // by, -1 for fewer corners.
    int64_t Add(const FVector3& position, const std::vector<Vector3>& vVerteices);
    void Remove(int64_t key);

    struct Neighbor {
        FFloat distance; // squared
        int obstacle;
    };
    // The edges within a squared distance whose outer side faces the position, nearest first.
    const std::vector<Neighbor>& Near(const FVector3& position, FFloat rangeSq);
    const RVOObstacle& operator[](int obstacle) const { return edges[obstacle]; }

private:
    struct Polygon {
        int firstId;
        FVector3 position;
        std::vector<Vector3> vertices;
    };
    struct ObstacleTreeNode { // -1: none
        int obstacle, left = -1, right = -1;
    };
    struct Sides {
        FFloat from, to; // of an edge's ends; above 0: left of a line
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

    std::vector<RVOObstacle> edges; // made from the polygons; those that cross a line of the tree are split
    std::vector<ObstacleTreeNode> nodes;
    int root = -1;
    std::vector<Neighbor> neighbors;
};

}
