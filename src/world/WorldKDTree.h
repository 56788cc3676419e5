#pragma once

#include "core/FMatrix.h"

#include <vector>

namespace morvane {

class AWorldNode;

// Finds nodes by where they stand. The world fills and rebuilds it in each of its updates. In between, nodes are looked
// for where they stood then, and tested where they stand now: one that has moved on since can be missed.
//
// Results come leaf by leaf, from the top of the tree down, and in each leaf as the splits left the nodes. The battle
// depends on that order, so it follows from the order and the positions of the nodes alone.
class WorldKDTree {
public:
    explicit WorldKDTree(int maxPointsPerLeafNode = 32) : maxPointsPerLeafNode(maxPointsPerLeafNode) {}

    void Clear();
    void Set(AWorldNode* point, int index); // from 0 on, one after another; then comes Rebuild, which reorders them
    void Rebuild(int newMaxPointsPerLeafNode = -1);

    // Each appends to the list, and leaves out `ingoreNode`.
    void QueryRadius(const FVector3& queryPosition, FFloat queryRadius, std::vector<AWorldNode*>& results,
        const AWorldNode* ingoreNode = nullptr);
    void QueryInterval(const FVector3& min, const FVector3& max, std::vector<AWorldNode*>& results,
        const AWorldNode* ingoreNode = nullptr);
    // Nodes whose bound box is in view. The position only says where to look first.
    void QueryCulling(const FVector3& queryPosition, const FMatrix4x4& culling, std::vector<AWorldNode*>& results,
        const AWorldNode* ingoreNode = nullptr);

private:
    using Axis = FFloat FVector3::*;

    struct Point {
        AWorldNode* node;
        FVector3 position; // at the rebuild
    };
    struct KDNode {
        int start, end;        // its part of the points
        FVector3 min, max;     // the part of the world they stood in
        int negativeChild = 0; // holds what lies below the split, the next one the rest; 0: this is a leaf
        Axis partitionAxis = nullptr;
        FFloat partitionCoordinate = 0;
    };
    struct KDQueryNode {
        int node;
        FVector3 tempClosestPoint; // of the node's part of the world to where the query looks first
    };

    void SplitNode(int parent);
    FFloat CalculatePivot(const KDNode& node, Axis axis) const;
    int Partition(const KDNode& node, FFloat partitionPivot, Axis axis);
    template<class FarTest, class PointTest>
    void Query(const FVector3& start, std::vector<AWorldNode*>& results, const AWorldNode* ingoreNode,
        FarTest isFarChildNear, PointTest isResult);

    std::vector<Point> points;
    std::vector<KDNode> nodes; // the root first
    std::vector<KDQueryNode> queue;
    int maxPointsPerLeafNode;
};

}
