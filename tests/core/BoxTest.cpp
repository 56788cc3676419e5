/*
 * Checks the fixed-point tests for boxes, segments, triangles, spheres, rays and views. A raw
 * value of 10000 stands for 1, so the cases can place shapes a single step of 0.0001 apart and
 * show whether touching counts. The test for rotated boxes is also compared with Depth, a separate
 * calculation in double, on many random pairs. The rest fixes details that callers depend on, such
 * as the order of corners, the distance left after a miss and what a copied box keeps.
 */
#include "core/FQuaternion.h"
#include "core/IntersetionUtil.h"
#include "Print.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;
using namespace IntersetionUtil;

namespace {
const FMatrix4x4 AtOrigin = FMatrix4x4::identity;
// Used as a half size, so a box with it reaches from -1 to 1.
const FVector3 Unit = FVector3::one;

// The angles are in degrees and the scale stays 1, so sizes come from the box alone.
FMatrix4x4 At(const FVector3& position, const FVector3& euler = {}) {
    return FMatrix4x4::TRS(position, FQuaternion::Euler(euler), FVector3::one);
}
bool Overlap(const FMatrix4x4& a, const FMatrix4x4& b) { return CU_OBBOBBIntersection({}, Unit, a, {}, Unit, b); }

// Returns the overlap of the boxes along the best separating axis, computed in double; negative for a gap.
double Depth(const PlacedBox& a, const PlacedBox& b) {
    using Vector = std::array<double, 3>;
    auto wide = [](const FVector3& v) { return Vector{v.x._val / 10000.0, v.y._val / 10000.0, v.z._val / 10000.0}; };
    auto dot = [](const Vector& u, const Vector& v) { return u[0] * v[0] + u[1] * v[1] + u[2] * v[2]; };
    // Starts high and falls to the smallest overlap of all tested axes. A single axis with a gap
    // makes the result negative, which means that the boxes are apart.
    double least = 1e9;
    auto test = [&](Vector axis) {
        double length = std::sqrt(dot(axis, axis)), low[2] = {1e9, 1e9}, high[2] = {-1e9, -1e9};
        if (length < 0.05) return; // nearly parallel edges give no useful axis
        for (int i = 0; i < 2; ++i)
            for (auto& corner : (i ? b : a).Corners()) {
                // Divides by the length so that overlaps along different axes are true distances
                // and can be compared.
                low[i] = std::min(low[i], dot(wide(corner), axis) / length);
                high[i] = std::max(high[i], dot(wide(corner), axis) / length);
            }
        // For the ranges -1 to 1 and 1.5 to 3.5 the first difference is 1 - 1.5 = -0.5, a gap of
        // one half.
        least = std::min({least, high[0] - low[1], high[1] - low[0]});
    };
    // Two boxes need 15 axes: the three of each box and the nine cross products of their edges.
    for (auto& u : a.axes) test(wide(u));
    for (auto& u : b.axes) test(wide(u));
    for (auto& u : a.axes)
        for (auto& v : b.axes) {
            auto p = wide(u), q = wide(v);
            test({p[1] * q[2] - p[2] * q[1], p[2] * q[0] - p[0] * q[2], p[0] * q[1] - p[1] * q[0]});
        }
    return least;
}
}

TEST_CASE("oriented boxes overlap until there is a gap between them") {
    CHECK(Overlap(AtOrigin, At({2, 0, 0}))); // touching
    // One raw step beyond touching is already a gap.
    CHECK(!Overlap(AtOrigin, At({FFloat::Raw(20001), 0, 0})));
    CHECK(!Overlap(AtOrigin, At({0, 3, 0})));
    // Turned by 45 degrees, the box reaches 1.414 along x. Together with the other's 1 that makes
    // 2.414, which lies between the two distances tested here.
    CHECK(Overlap(AtOrigin, At({2.2f, 0, 0}, {0, 45, 0})));
    CHECK(!Overlap(AtOrigin, At({2.5f, 0, 0}, {0, 45, 0})));

    // The fixed seed repeats the same pairs on each run, so a failure can be reproduced.
    std::mt19937 random(7);
    // Gives values from -limit up to one raw step below limit, in steps of 0.0001.
    auto number = [&](int limit) { return FFloat::Raw(static_cast<int>(random() % (limit * 20000)) - limit * 10000); };
    int overlaps = 0, clear = 0;
    for (int i = 0; i < 30000; ++i) {
        auto box = [&] {
            // Keeps the half sizes between 0.1 and 2.1, so no box is flat.
            FVector3 size(number(1) + 1.1f, number(1) + 1.1f, number(1) + 1.1f);
            return PlacedBox({}, size, At({number(2), number(2), number(2)}, {number(180), number(180), number(180)}));
        };
        PlacedBox a = box(), b = box();
        double depth = Depth(a, b);
        // Pairs that nearly touch are left out, since fixed-point rounding could decide them
        // either way.
        if (std::abs(depth) < 0.02) continue;
        CAPTURE(depth);
        REQUIRE(TestIntersection(a, b) == (depth > 0));
        auto axesA = std::to_array(a.axes), axesB = std::to_array(b.axes);
        // The overload for general shapes takes face normals and edge directions separately. For a
        // box they are the same, so the axes are passed twice.
        REQUIRE(TestIntersection(axesA, axesA, a.Corners(), axesB, axesB, b.Corners()) == (depth > 0));
        overlaps += depth > 0;
        ++clear;
    }
    // Guards the sample itself: if nearly all pairs overlapped, or nearly none, a function with a
    // constant answer would hardly be tested. It also fails if no pair was compared.
    CHECK(overlaps > clear / 10);
    CHECK(overlaps < clear * 9 / 10);
}

TEST_CASE("segments hit a box by its first listed face") {
    FFloat distance;
    CHECK(CU_LineOBBIntersection(distance, {-5, 0, 0}, {5, 0, 0}, {}, Unit, AtOrigin));
    CHECK(distance == 4);
    // The hit is again on the face at x = -1, 6 units from this start, although the face at x = 1
    // is nearer. The distance is thus not always that to the first entry.
    CHECK(CU_LineOBBIntersection(distance, {5, 0, 0}, {-5, 0, 0}, {}, Unit, AtOrigin));
    CHECK(distance == 6);
    CHECK(!CU_LineOBBIntersection(distance, {-5, 3, 0}, {5, 3, 0}, {}, Unit, AtOrigin));
    // A miss sets the distance back to 0.
    CHECK(distance == 0);
    CHECK(!CU_LineOBBIntersection({-0.5f, 0, 0}, {0.5f, 0, 0}, {}, Unit * 0.1f, AtOrigin)); // too short
    CHECK(!CU_LineOBBIntersection({3, -1, 0}, {3, 1, 0}, {}, Unit * 4, AtOrigin));          // on one side of the centre
    CHECK(CU_LineOBBIntersection({-5, 7, 1}, {5, 7, 1}, {}, Unit, At({0, 7, 0}, {0, 30, 0})));
}

TEST_CASE("segments hit triangles at their edges and ends too") {
    FVector3 a(0, 0, 0), b(2, 0, 0), c(0, 2, 0);
    struct Row {
        FVector3 from, to;
        bool isHit;
        FFloat distance;
    };
    // The triangle lies in the plane z = 0 and can be hit from either side. Ending on the plane
    // counts, stopping 0.5 before it does not. The point (2, 2) lies beyond the slanted edge,
    // where x + y = 2. A segment without length and one leading away both miss.
    for (auto& row : {Row{{0.5f, 0.5f, -3}, {0.5f, 0.5f, 3}, true, 3}, {{0.5f, 0.5f, 3}, {0.5f, 0.5f, -3}, true, 3},
             {{0.5f, 0.5f, -3}, {0.5f, 0.5f, 0}, true, 3}, {{0.5f, 0.5f, -3}, {0.5f, 0.5f, -0.5f}, false, 0},
             {{1, 0, -1}, {1, 0, 1}, true, 1}, {{0, 0, -1}, {0, 0, 1}, true, 1}, {{2, 2, -1}, {2, 2, 1}, false, 0},
             {{1, 1, 1}, {1, 1, 1}, false, 0}, {{0.5f, 0.5f, 1}, {0.5f, 0.5f, 3}, false, 0}}) {
        // Starts at a value that no row expects, so a miss must really write 0.
        FFloat found = 7;
        CAPTURE(row.from);
        CAPTURE(row.to);
        CHECK(LineTriangleIntersectionInside(found, row.from, row.to, a, b, c) == row.isHit);
        CHECK(found == row.distance);
    }
}

TEST_CASE("axis-aligned boxes and spheres overlap when they touch") {
    // The boxes share a single corner point.
    CHECK(CU_AABBIntersection({0, 0, 0}, {1, 1, 1}, {1, 1, 1}, {2, 2, 2}));
    // A gap on one axis is enough, even though the boxes overlap on the other two.
    CHECK(!CU_AABBIntersection({0, 0, 0}, {1, 1, 1}, {0, 1.1f, 0}, {1, 2, 1}));
    CHECK(CU_AABBIntersection({0, 0, 0}, {9, 9, 9}, {5, 5, 5}, {4, 4, 4}));
    CHECK(CU_SphereAABBInstersection({3, 0, 0}, 1, {-2, -2, -2}, {2, 2, 2}));
    CHECK(!CU_SphereAABBInstersection({FFloat::Raw(30001), 0, 0}, 1, {-2, -2, -2}, {2, 2, 2}));
    // The corner of the box is 0.9 * 1.732 = 1.56 away, more than the radius of 1, and the result
    // is still an overlap.
    CHECK(CU_SphereAABBInstersection({2.9f, 2.9f, 2.9f}, 1, {-2, -2, -2}, {2, 2, 2})); // its bounding cube touches
}

TEST_CASE("bound boxes keep their corners in order and their matrix") {
    // The corners are given mixed up and sorted per axis, so min and max need not be one of the
    // given points.
    WorldBoundBox box({1, 2, 3}, {0, 5, 1});
    CHECK(box.GetMin(false) == FVector3(0, 2, 1));
    CHECK(box.GetMax(false) == FVector3(1, 5, 3));
    box.SetTransform(FMatrix4x4::Translate({10, 0, 0}));
    // Setting new corners keeps the matrix, so the world centre is still moved by 10.
    box.Set({2, 2, 2}, {0, 0, 0});
    CHECK(box.GetCenter(false) == Unit);
    CHECK(box.GetCenter(true) == Unit + FVector3(10, 0, 0));
    CHECK(box.GetBoundSizeSqr() == 12);
    // The copy constructor takes the corners without the matrix, while the assignment below takes
    // both. The world centre is x = 1 in the first case and 11 in the second.
    WorldBoundBox copy(box);
    CHECK(copy.GetCenter(true) == Unit);
    copy = box;
    CHECK(copy.GetCenter(true) == box.GetCenter(true));
    // Also drops the matrix: otherwise the world centre would be at x = 10.
    box.Clear();
    CHECK(box.GetBoundSizeSqr() == 0);
    CHECK(box.GetCenter(true) == FVector3::zero);
}

TEST_CASE("GetPoints returns the axes and corners in a fixed order") {
    std::array<FVector3, 3> axes;
    std::array<FVector3, 8> corners;
    WorldBoundBox(-Unit, Unit).GetPoints(axes, corners);
    CHECK(corners[0] == Unit);
    // The index works like three switches: 1 flips x, 2 flips z and 4 flips y, so 7 is the corner
    // opposite to 0.
    CHECK(corners[1] == FVector3(-1, 1, 1));
    CHECK(corners[2] == FVector3(1, 1, -1));
    CHECK(corners[4] == FVector3(1, -1, 1));
    CHECK(corners[7] == -Unit);
    CHECK(axes[0] == FVector3::forward);
    CHECK(axes[2] == FVector3::right);

    // For a size of 3 raw units, GetHalf gives 1 but the corners use 2.
    WorldBoundBox odd({}, FVector3::Raw(3, 3, 3));
    odd.GetPoints(axes, corners);
    CHECK(odd.GetHalf() == FVector3::Raw(1, 1, 1));
    // The centre is 1 raw unit, so the corners lie at 1 + 2 = 3 and 1 - 2 = -1, and the low side
    // goes beyond the box.
    CHECK(corners[0] == FVector3::Raw(3, 3, 3));
    CHECK(corners[7] == FVector3::Raw(-1, -1, -1));
}

TEST_CASE("points and rays are tested against bound boxes") {
    WorldBoundBox box(-Unit, Unit);
    // A point on the surface counts as inside.
    CHECK(box.Contain({1, 0, 0}));
    CHECK(box.Contain({0, 0, 0}));
    CHECK(!box.Contain({2, 0, 0}));
    float distance = 0;
    CHECK(box.Intersect(Ray({-5, 0, 0}, {1, 0, 0}), distance));
    CHECK(distance == doctest::Approx(4));
    // The reach of the ray is limited: a box 1004 units away is not found, and the distance goes
    // back to 0.
    CHECK(!box.Intersect(Ray({-1005, 0, 0}, {1, 0, 0}), distance));
    CHECK(distance == 0);
    CHECK(box.RayHit(Ray({-5, 0.5f, 0}, {1, 0, 0})));
    // A ray that starts inside the box counts as a hit.
    CHECK(box.RayHit(Ray({0, 0, 0}, {1, 0, 0})));
    CHECK(!box.RayHit(Ray({-5, 1.5f, 0}, {1, 0, 0})));

    // Rotated by 45 degrees, the axis-aligned box between the two corners is flat.
    FMatrix4x4 turned = AtOrigin;
    // A rotation by 45 degrees about y. The corner (1, 1, 1) moves to x = 0.7071 + 0.7071 = 1.4142
    // and z = 0, and the opposite corner also lands on z = 0.
    turned(0, 0) = turned(2, 2) = turned(0, 2) = FFloat::Raw(7071);
    turned(2, 0) = FFloat::Raw(-7071);
    box.SetTransform(turned);
    // Contain uses that flat box and rejects a point which the turned box covers. Intersects and
    // RayHit below do find the turned box.
    CHECK(!box.Contain({0, 0, 0.5f}));
    CHECK(box.Intersects(WorldBoundBox({0, 0, 0.5f}, {0, 0, 0.5f})));
    CHECK(box.RayHit(Ray({0, 0, -5}, {0, 0, 1})));
}

TEST_CASE("a box is in view when one of its corners is") {
    CHECK(PositionInView(AtOrigin, FVector3(0, 0, 1)));
    CHECK(PositionInView(AtOrigin, FVector3(0, 0, -5)));
    // With the identity matrix, x = 1 lies on the edge of the view and is already outside; the
    // last argument moves the edge to 1.5. Depth does not matter, as z = -5 shows.
    CHECK(!PositionInView(AtOrigin, FVector3(1, 0, 0)));
    CHECK(PositionInView(AtOrigin, FVector3(1, 0, 0), 1.5f));
    CHECK(!PositionInView(Matrix4x4(), Vector3{1, 0, 0}));
    // A corner must be in view, so a box around the whole view is not.
    struct Row {
        FFloat center, extents;
        bool isSeen;
    };
    // With centre 1 and half size 0.5 the inner corners are at x = 0.5 and in view. With centre 0
    // and half size 5 all corners are at 5 or -5, outside the view.
    for (auto [center, extents, isSeen] : {Row{0, 0.5f, true}, {1, 0.5f, true}, {3, 0.5f, false}, {0, 5, false}}) {
        FVector3 middle(center, 0, 0), half = Unit * extents;
        CAPTURE(middle);
        CHECK(BoundInView(AtOrigin, morvane::Bounds(middle, half)) == isSeen);
        // This type takes two opposite corners instead of a centre and a half size, and must give
        // the same answer as the other two.
        CHECK(BoundInView(AtOrigin, WorldBoundBox(middle - half, middle + half)) == isSeen);
        engine::Bounds bounds{static_cast<Vector3>(middle), static_cast<Vector3>(half)};
        CHECK(BoundInView(Matrix4x4(), bounds) == isSeen);
    }
}
