/*
 * Checks the world's spatial index against a plain scan over the same nodes. A Meadow creates the
 * nodes, enters them in the tree and rebuilds it; a test then runs a query and compares it with
 * Where(), which applies the same condition node by node. Both lists are sorted for this since the
 * tree returns nodes in an order of its own, which separate tests pin down.
 */
#include "core/IntersetionUtil.h"
#include "Crowd.h"

#include <algorithm>
#include <doctest/doctest.h>
#include <random>

using namespace morvane;

REGISTER(Element)
REGISTER(Walker)

namespace {

using Nodes = World::Nodes;

struct Meadow {
    Crowd crowd;
    Nodes nodes; // in the order of creation
    WorldKDTree tree;

    explicit Meadow(const std::vector<FVector3>& places, int maxPointsPerLeafNode = 32) : tree(maxPointsPerLeafNode) {
        for (const FVector3& place : places) {
            // The nodes at index 2, 5, 8 and so on are projectiles, which gives the target-only
            // query something to leave out.
            const bool isShot = nodes.size() % 3 == 2;
            nodes.push_back(&crowd.Add(place, {}, isShot ? EActorType::Projectile : EActorType::Monster));
            tree.Set(nodes.back(), static_cast<int>(nodes.size()) - 1);
        }
        tree.Rebuild();
    }
    template<class Test> Nodes Where(Test test) const {
        Nodes found;
        std::ranges::copy_if(nodes, std::back_inserter(found), test);
        return found;
    }
    std::vector<int> IdsIn(const Nodes& found) const {
        std::vector<int> ids;
        for (AWorldNode* node : found) ids.push_back(node->GetInstanceID());
        return ids;
    }
};

Nodes Sorted(Nodes nodes) {
    std::ranges::sort(nodes);
    return nodes;
}

}

TEST_CASE("queries agree with brute force") {
    std::mt19937 random(1);
    // Raw values count ten-thousandths, so number(50) lies between -50 and about 50.005.
    auto number = [&](int limit) { return FFloat::Raw(static_cast<int>(random() % (limit * 20001)) - limit * 10000); };
    // A leaf takes 32 nodes by default, hence the counts just around that.
    for (int count : {0, 1, 2, 31, 32, 33, 100, 1000}) {
        CAPTURE(count);
        std::vector<FVector3> places;
        for (int i = 0; i < count; ++i) {
            if (i > 0 && i % 5 == 0) places.push_back(places[random() % i]); // some nodes share a position
            else places.push_back({number(50), number(1 + i % 2), number(50)});
        }
        Meadow meadow(places);
        for (int query = 0; query < 100; ++query) {
            FVector3 center{number(60), number(2), number(60)};
            // May be zero or negative, and then nothing may be found.
            FFloat radius = number(20);
            Nodes found;
            meadow.tree.QueryRadius(center, radius, found);
            CHECK(Sorted(found) == Sorted(meadow.Where([&](AWorldNode* node) {
                return radius > 0 &&
                    SquaredLength(static_cast<Vector3>(node->GetPosition() - center)) <= radius * radius;
            })));

            Nodes targets;
            meadow.tree.QueryRadius(center, radius, targets, nullptr, true);
            std::erase_if(found, [](AWorldNode* node) { return node->GetActorType() == EActorType::Projectile; });
            CHECK(targets == found); // in the same order

            FVector3 corner{number(60), number(2), number(60)};
            FVector3 min = FVector3::Min(center, corner), max = FVector3::Max(center, corner);
            found.clear();
            meadow.tree.QueryInterval(min, max, found);
            CHECK(Sorted(found) == Sorted(meadow.Where([&](AWorldNode* node) {
                FVector3 position = node->GetPosition();
                // Clamping leaves a position unchanged exactly if it is inside the box or on its
                // edge.
                return FVector3::Min(FVector3::Max(position, min), max) == position;
            })));
        }
    }
}

// An orthographic view from above that shows x and z from -10 to 10.
TEST_CASE("a view query finds the boxes in view even if the nodes themselves are not") {
    std::vector<FVector3> places;
    for (int i = 0; i < 400; ++i) places.push_back({i % 20 * 2 - 19, 0, i / 20 * 2 - 19});
    Meadow meadow(places, 4);
    meadow.crowd.Step(); // updates the bounding boxes
    FMatrix4x4 view({0.1f, 0, 0, 0}, {0, 0, 0, 0}, {0, 0.1f, 0, 0}, {0, 0, 0, 1});
    Nodes found;
    meadow.tree.QueryCulling(FVector3::zero, view, found);
    CHECK(Sorted(found) ==
        Sorted(meadow.Where([&](AWorldNode* node) { return IntersetionUtil::BoundInView(view, node->GetBounds()); })));
    // Twelve by twelve: the nodes from -9 to 9 are in view themselves, and the boxes around -11
    // and 11 reach into it.
    CHECK(found.size() == 144);
}

// The split at x = 5 puts nodes 1, 4, 3 below it and 2, 5 above it. The next split separates 1, 4 from 3.
TEST_CASE("the order of results follows from the order and the positions of the nodes") {
    Meadow meadow({{0, 0, 0}, {10, 0, 0}, {4, 0, 1}, {2, 0, 1}, {6, 0, 1}}, 2);
    Nodes found;
    meadow.tree.QueryRadius({9, 0, 0}, 100, found);
    // This fits a walk level by level, nearer side first. From x = 9 the upper leaf gives 2, 5,
    // and then the lower half gives 3 before 1, 4.
    CHECK(meadow.IdsIn(found) == std::vector<int>{2, 5, 3, 1, 4});
    found.clear();
    meadow.tree.QueryRadius({1, 0, 0}, 100, found, meadow.nodes[0]);
    // From x = 1 the lower half comes first but is split once more, so its leaves queue up behind
    // 2, 5. Node 1 is the ignored one.
    CHECK(meadow.IdsIn(found) == std::vector<int>{2, 5, 4, 3});
}

TEST_CASE("near the radius single precision decides") {
    for (int radius : {1, 30, 900, 20000}) {
        std::vector<FVector3> places;
        // The points run from 0.02 inside the radius to 0.02 outside. At 20000 neighbouring floats
        // are about 0.002 apart, so the tree has to round just as the scan does.
        for (int i = -200; i <= 200; ++i) places.push_back(FVector3::Raw(radius * 10000 + i, 0, i % 3));
        Meadow meadow(places);
        Nodes found;
        meadow.tree.QueryRadius({}, radius, found);
        CHECK(Sorted(found) == Sorted(meadow.Where([&](AWorldNode* node) {
            return SquaredLength(static_cast<Vector3>(node->GetPosition())) <= FFloat(radius) * radius;
        })));
    }
}

TEST_CASE("coincident nodes are found in creation order and queries append to the list") {
    // One node more than a leaf takes, and no split can separate equal positions.
    Meadow meadow(std::vector<FVector3>(33, {3, 0, 3}));
    Nodes found;
    meadow.tree.QueryRadius({3, 0, 2}, 1, found); // exactly at the radius
    CHECK(found == meadow.nodes);
    meadow.tree.QueryInterval({3, 0, 3}, {3, 0, 3}, found, meadow.nodes[0]);
    // 33 from the first query plus 32, as the first node is ignored here.
    CHECK(found.size() == 65);
    meadow.tree.Clear();
    meadow.tree.QueryInterval({0, 0, 0}, {9, 9, 9}, found, meadow.nodes[0]);
    CHECK(found.size() == 65);
}
