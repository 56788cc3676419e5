#pragma once

#include "core/FMatrix.h"

#include <vector>

namespace morvane {

class AWorldNode;

// A spatial index of world nodes, rebuilt in every world update. Between rebuilds the tree is traversed by the old
// positions but nodes are tested at their current ones, so a node that has moved far can be missed.
//
// Results are ordered by leaf, breadth first, and within a leaf as partitioning left them. Battle logic relies on this
// order, so it depends only on the order and positions of the nodes.
class WorldKDTree {
public:
    explicit WorldKDTree(int maxPointsPerLeafNode = 32) : maxPointsPerLeafNode(maxPointsPerLeafNode) {}

    void Clear();
    void Set(AWorldNode* point, int index, bool bRebuild = false); // call with indices 0, 1, 2, ..., then rebuild
    void Rebuild(int newMaxPointsPerLeafNode = -1);

    // The queries append to `results` and skip `ingoreNode`.
    void QueryRadius(const FVector3& queryPosition, FFloat queryRadius, std::vector<AWorldNode*>& results,
        const AWorldNode* ingoreNode = nullptr, bool skipsProjectiles = false);
    void QueryInterval(const FVector3& min, const FVector3& max, std::vector<AWorldNode*>& results,
        const AWorldNode* ingoreNode = nullptr);
    // Finds the nodes whose bounds are in view. `queryPosition` only affects the order of the results.
    void QueryCulling(const FVector3& queryPosition, const FMatrix4x4& culling, std::vector<AWorldNode*>& results,
        const AWorldNode* ingoreNode = nullptr);

private:
    using Axis = FFloat FVector3::*;

    struct Point {
        AWorldNode* node;
        FVector3 position;  // at the time of the last rebuild
        int nextTarget = 0; // index of the first point from this one on that is no projectile
    };
    struct KDNode {
        int start, end;        // its range in `points`
        FVector3 min, max;     // the region it covers
        int negativeChild = 0; // the child below the split; the other child follows it; 0 in a leaf
        Axis partitionAxis = nullptr;
        FFloat partitionCoordinate = 0;
    };
    struct KDQueryNode {
        int node;
        FVector3 tempClosestPoint; // the point of the node's region that is closest to the query's start
    };

    void SplitNode(int parent);
    FFloat CalculatePivot(const KDNode& node, Axis axis) const;
    int Partition(const KDNode& node, FFloat partitionPivot, Axis axis);
    template<class FarTest, class PointTest>
    void Query(const FVector3& start, std::vector<AWorldNode*>& results, const AWorldNode* ingoreNode,
        FarTest isFarChildNear, PointTest isResult, bool skipsProjectiles = false);

    std::vector<Point> points;
    std::vector<KDNode> nodes; // the root first
    std::vector<KDQueryNode> queue;
    int maxPointsPerLeafNode;
};

}
