/*
 * Keeps the world's spatial nodes in a binary space tree, so that searches by radius or box can
 * skip whole regions. The owner calls Clear, then Set with a rising index, then Rebuild; queries
 * work on the tree that the last Rebuild made. The points lie in one array that splitting
 * reorders, and each tree node covers a range of it. The queries all run through Query, which
 * takes one test to skip subtrees and one to accept nodes. They share one queue, so a test must
 * not start another query on the same tree.
 */
#include "world/WorldKDTree.h"

#include "core/IntersetionUtil.h"
#include "world/AWorldNode.h"

namespace morvane {

void WorldKDTree::Clear() {
    points.clear();
    nodes.clear();
}

void WorldKDTree::Set(AWorldNode* point, int index, bool bRebuild) {
    // Drops the points from `index` on, so `index` must be the number of points to keep.
    points.resize(index);
    points.push_back({point, point->GetPosition()});
    if (bRebuild) Rebuild();
}

// ---- Building

void WorldKDTree::Rebuild(int newMaxPointsPerLeafNode) {
    if (newMaxPointsPerLeafNode > 0) maxPointsPerLeafNode = newMaxPointsPerLeafNode;
    nodes.clear();
    if (points.empty()) return;

    KDNode root{0, static_cast<int>(points.size()), points[0].position, points[0].position};
    for (const Point& point : points) {
        root.min = FVector3::Min(root.min, point.position);
        root.max = FVector3::Max(root.max, point.position);
    }

    nodes.push_back(root);
    SplitNode(0);
    queue.resize(nodes.size()); // a query visits each tree node at most once

    // Must follow SplitNode, which reorders the points. For a projectile, a monster and two
    // projectiles, nextTarget becomes 1, 1, 4, 4, where 4 is past the end and means that no target
    // follows.
    int nextTarget = static_cast<int>(points.size());
    for (int i = nextTarget - 1; i >= 0; --i) {
        if (points[i].node->GetActorType() != EActorType::Projectile) nextTarget = i;
        points[i].nextTarget = nextTarget;
    }
}

// Splits the longest side in the middle. If all points lie in one half, the split slides to the nearest point.
void WorldKDTree::SplitNode(int parent) {
    // Copied, because adding the children can move the vector's elements.
    KDNode node = nodes[parent];
    FVector3 size = node.max - node.min;
    Axis axis = size.x < size.y ? &FVector3::y : &FVector3::x;
    if (size.*axis < size.z) axis = &FVector3::z;

    FFloat pivot = CalculatePivot(node, axis);
    int middle = Partition(node, pivot, axis), children = static_cast<int>(nodes.size());

    nodes[parent].partitionAxis = axis;
    nodes[parent].partitionCoordinate = pivot;
    // The positive child follows at negativeChild + 1. Zero marks a leaf, since the root is
    // nobody's child.
    nodes[parent].negativeChild = children;
    KDNode negative{node.start, middle, node.min, node.max}, positive{middle, node.end, node.min, node.max};
    negative.max.*axis = positive.min.*axis = pivot;
    nodes.push_back(negative);
    nodes.push_back(positive);

    if (middle == node.start || middle == node.end) return; // the points cannot be separated further
    if (middle - node.start > maxPointsPerLeafNode) SplitNode(children);
    if (node.end - middle > maxPointsPerLeafNode) SplitNode(children + 1);
}

FFloat WorldKDTree::CalculatePivot(const KDNode& node, Axis axis) const {
    FFloat middle = (node.min.*axis + node.max.*axis) / 2, lowest = FFloat::MaxValue, highest = FFloat::MinValue;
    for (int i = node.start; i < node.end; ++i) {
        FFloat coordinate = points[i].position.*axis;
        lowest = FMath::Min(lowest, coordinate);
        highest = FMath::Max(highest, coordinate);
        // Stops as soon as both sides have a point. With coordinates 1, 2 and 4 in a box from 0 to
        // 10, nothing reaches the middle at 5, so the pivot becomes 4 and parts 1 and 2 from 4.
        if (lowest < middle && highest >= middle) return middle;
    }
    return highest < middle ? highest : lowest;
}

// Moves the points below the pivot to the front. Returns the index of the first remaining point.
int WorldKDTree::Partition(const KDNode& node, FFloat partitionPivot, Axis axis) {
    // Closes in from both ends and swaps misplaced pairs: 7, 2, 9, 1 with pivot 5 becomes 1, 2, 9,
    // 7 and returns 2. A point on the pivot goes to the upper part.
    int left = node.start, right = node.end - 1;
    while (true) {
        while (left <= right && points[left].position.*axis < partitionPivot) ++left;
        while (left <= right && points[right].position.*axis >= partitionPivot) --right;
        if (left > right) return left;
        std::swap(points[left++], points[right--]);
    }
}

// ---- Queries

// Traverses breadth first. The child that contains the start is always visited, the other only if it may hold a result.
template<class FarTest, class PointTest>
void WorldKDTree::Query(const FVector3& start, std::vector<AWorldNode*>& results, const AWorldNode* ingoreNode,
    FarTest isFarChildNear, PointTest isResult, bool skipsProjectiles) {
    if (nodes.empty()) return;

    auto hasCandidates = [&](const KDNode& node) {
        return node.start < node.end && !(skipsProjectiles && points[node.start].nextTarget >= node.end);
    };
    auto testLeaf = [&](const KDNode& leaf) {
        const Point* const end = points.data() + leaf.end;
        for (const Point* point = points.data() + leaf.start; point < end; ++point) {
            if (skipsProjectiles && (point = points.data() + point->nextTarget) >= end) return;
            if (isResult(*point->node, leaf) && point->node != ingoreNode) results.push_back(point->node);
        }
    };

    queue[0] = {0, FVector3::Min(FVector3::Max(start, nodes[0].min), nodes[0].max)};
    size_t queued = 1;
    for (size_t next = 0; next < queued; ++next) {
        const KDNode& node = nodes[queue[next].node];
        if (node.negativeChild == 0) {
            testLeaf(node);
            continue;
        }

        FVector3 closest = queue[next].tempClosestPoint;
        const bool isBelow = closest.*node.partitionAxis < node.partitionCoordinate;
        // With negativeChild 5, a point below the split gives near 5 and far 6; one on the split
        // gives near 6 and far 5, matching Partition.
        const int near = node.negativeChild + !isBelow, far = node.negativeChild + isBelow;
        if (hasCandidates(nodes[near])) queue[queued++] = {near, closest};
        // Moved onto the split plane, this is the far child's point nearest to the start, which
        // isFarChildNear can measure.
        closest.*node.partitionAxis = node.partitionCoordinate;
        if (hasCandidates(nodes[far]) && isFarChildNear(nodes[far], closest, node.partitionAxis))
            queue[queued++] = {far, closest};
    }
}

// Distances are compared in single precision, and a node exactly at the radius is inside. A faster integer comparison
// decides the cases that rounding cannot affect.
void WorldKDTree::QueryRadius(const FVector3& queryPosition, FFloat queryRadius, std::vector<AWorldNode*>& results,
    const AWorldNode* ingoreNode, bool skipsProjectiles) {
    if (queryRadius <= 0) return;

    // Radius 1024 gives a square of 1048576 and a blur of 1 plus two raw units. Only squared
    // distances inside that band need the float comparison.
    FFloat squaredRadius = queryRadius * queryRadius, blur = squaredRadius / (1 << 20) + FFloat::Raw(2);
    // The product of two raw values carries the precision factor twice, so the limits are scaled
    // to match.
    int64_t surelyIn = WrapMul((squaredRadius - blur)._val, FFloat::Precision);
    int64_t surelyOut = WrapMul((squaredRadius + blur)._val, FFloat::Precision);

    Query(
        queryPosition, results, ingoreNode,
        [&](const KDNode&, const FVector3& closest, Axis) {
            return (closest - queryPosition).sqrMagnitude() <= squaredRadius;
        },
        [&](const AWorldNode& point, const KDNode&) {
            // Uses the node's current position, while the boxes come from the last Rebuild.
            FVector3 offset = point.GetPosition() - queryPosition;
            int64_t distance = offset.RawSqrMagnitude();
            if (distance < surelyIn) return true;
            return distance <= surelyOut && SquaredLength(static_cast<Vector3>(offset)) <= squaredRadius;
        },
        skipsProjectiles);
}

void WorldKDTree::QueryInterval(
    const FVector3& min, const FVector3& max, std::vector<AWorldNode*>& results, const AWorldNode* ingoreNode) {
    auto isWithin = [&](const FVector3& low, const FVector3& high) {
        return min.x <= low.x && min.y <= low.y && min.z <= low.z && high.x <= max.x && high.y <= max.y &&
            high.z <= max.z;
    };

    Query(
        FVector3::Each([&](Axis axis) { return (min.*axis + max.*axis) / 2; }), results, ingoreNode,
        [&](const KDNode& child, const FVector3&, Axis axis) {
            // A child differs from its parent on this axis alone, so the other axes need no test
            // here.
            return child.min.*axis <= max.*axis && child.max.*axis >= min.*axis;
        },
        [&](const AWorldNode& point, const KDNode& leaf) {
            if (isWithin(leaf.min, leaf.max))
                return true; // a leaf inside the box counts whole, even if its nodes moved
            FVector3 position = point.GetPosition();
            return isWithin(position, position);
        });
}

// Tests every node, because a bounding box can reach into view from any position.
void WorldKDTree::QueryCulling(const FVector3& queryPosition, const FMatrix4x4& culling,
    std::vector<AWorldNode*>& results, const AWorldNode* ingoreNode) {
    // The start only affects the order of the results.
    Query(
        queryPosition, results, ingoreNode, [](const KDNode&, const FVector3&, Axis) { return true; },
        [&](const AWorldNode& point, const KDNode&) {
            return IntersetionUtil::BoundInView(culling, point.GetBounds());
        });
}

}
