/*
 * Tests boxes, a sphere's bounds, segments and points for contact or visibility. Box tests place a
 * box in world space as a centre and three arms, then look for a separating axis; segment tests
 * split the box into triangles taken from its corners. View tests transform points with a clip
 * matrix and compare the result with a limit. In the box and range tests, touching counts as
 * contact.
 */
#include "core/IntersetionUtil.h"

namespace morvane {

// The columns of world keep its scale, so half.y = 2 under a scale of 2 gives an arm of length 4.
// arms is built from axes, so axes must be declared before it.
PlacedBox::PlacedBox(const FVector3& center, const FVector3& half, const FMatrix4x4& world)
    : center(world.MultiplyPoint(center)), axes{world.GetColumn(0), world.GetColumn(1), world.GetColumn(2)},
      arms{axes[0] * half.x, axes[1] * half.y, axes[2] * half.z} {}

PlacedBox::PlacedBox(const WorldBoundBox& box)
    : PlacedBox(box.GetCenter(false), box.GetMax(false) - box.GetCenter(false), box.GetTransform()) {}

std::array<FVector3, 8> PlacedBox::Corners() const {
    std::array<FVector3, 8> corners;
    // Bit 0 turns the x arm, bit 1 the z arm and bit 2 the y arm, so corner 0 is (+, +, +) and
    // corner 6 is (+, -, -). The triangle table of the line test depends on this order.
    for (int i = 0; i < 8; ++i)
        corners[i] =
            center + (i & 1 ? -arms[0] : arms[0]) + (i & 4 ? -arms[1] : arms[1]) + (i & 2 ? -arms[2] : arms[2]);
    return corners;
}

namespace IntersetionUtil {

// Returns whether the axis separates the boxes. A box's projected radius is the sum of its projected arms, so no
// corners are needed. Products are rescaled only to confirm a gap, since rescaling preserves their order.
static bool Separates(const FVector3& axis, const PlacedBox& box1, const PlacedBox& box2) {
    auto along = [&](const FVector3& v) { return static_cast<int64_t>(FVector3::FullDot(v, axis)); };
    auto reach = [&](const PlacedBox& box) {
        int64_t x = along(box.arms[0]), y = along(box.arms[1]), z = along(box.arms[2]);
        return WrapAdd(WrapAdd(FMath::Abs(x), FMath::Abs(y)), FMath::Abs(z));
    };

    int64_t reach1 = reach(box1), reach2 = reach(box2), way = along(box2.center - box1.center);
    // A zero axis, from parallel edges, ends here with 0 on both sides and separates nothing.
    // Reaches of 2 and 3 over a distance of 5 just touch, which is no gap.
    if (FMath::Abs(way) <= WrapAdd(reach1, reach2)) return false;

    int64_t middle1 = along(box1.center), middle2 = along(box2.center);
    // end belongs to the box lying lower on the axis, start to the other. Middles 0 and 10 with
    // reaches 2 and 3 give end 2 and start 7. A gap lost in the division counts as contact.
    int64_t end = way > 0 ? WrapAdd(middle1, reach1) : WrapAdd(middle2, reach2);
    int64_t start = way > 0 ? WrapSub(middle2, reach2) : WrapSub(middle1, reach1);
    return end / FFloat::Precision < start / FFloat::Precision;
}

// Two boxes are disjoint if a face normal of either, or the cross product of two edges, separates them.
template<class Axes, class Separation>
static bool Overlap(
    const Axes& faces1, const Axes& edges1, const Axes& faces2, const Axes& edges2, Separation separates) {
    for (const FVector3& axis : faces1)
        if (separates(axis)) return false;
    for (const FVector3& axis : faces2)
        if (separates(axis)) return false;
    // Boxes can be apart edge to edge with no face normal between them, so each pair of edges is
    // tried too.
    for (const FVector3& edge1 : edges1)
        for (const FVector3& edge2 : edges2)
            if (separates(FVector3::Cross(edge1, edge2))) return false;
    return true;
}

bool TestIntersection(const PlacedBox& box1, const PlacedBox& box2) {
    auto separates = [&](const FVector3& axis) { return Separates(axis, box1, box2); };
    // The edges of a box run along its face normals, so axes serves as both.
    return Overlap(box1.axes, box1.axes, box2.axes, box2.axes, separates);
}

bool TestIntersection(const BoxAxes& obb1_face_dir, const BoxAxes& obb1_edge_dir, const BoxCorners& obb1_vert,
    const BoxAxes& obb2_face_dir, const BoxAxes& obb2_edge_dir, const BoxCorners& obb2_vert) {
    return Overlap(obb1_face_dir, obb1_edge_dir, obb2_face_dir, obb2_edge_dir, [&](const FVector3& axis) {
        FFloat min1, max1, min2, max2;
        GetInterval(obb1_vert, axis, min1, max1);
        GetInterval(obb2_vert, axis, min2, max2);
        return max1 < min2 || max2 < min1;
    });
}

void GetInterval(const BoxCorners& v, const FVector3& axis, FFloat& min_interval, FFloat& max_interval) {
    // Starting with the ends swapped lets the first corner set both.
    min_interval = FFloat::MaxValue;
    max_interval = FFloat::MinValue;
    for (const FVector3& corner : v) {
        FFloat projected = FVector3::Dot(axis, corner);
        min_interval = FMath::Min(min_interval, projected);
        max_interval = FMath::Max(max_interval, projected);
    }
}

bool CU_OBBOBBIntersection(const FVector3& vCenter1, const FVector3& vHalf1, const FMatrix4x4& mWorld1,
    const FVector3& vCenter2, const FVector3& vHalf2, const FMatrix4x4& mWorld2) {
    return TestIntersection({vCenter1, vHalf1, mWorld1}, {vCenter2, vHalf2, mWorld2});
}

bool CU_WorldBoxIntersection(const WorldBoundBox& box1, const WorldBoundBox& box2) {
    return TestIntersection(PlacedBox(box1), PlacedBox(box2));
}

static bool NoneAbove(const FVector3& a, const FVector3& b) { return a.x <= b.x && a.y <= b.y && a.z <= b.z; }

bool CU_WorldBoxIntersection(const WorldBoundBox& box, const FVector3& point) {
    // The corners are sorted per component below, because a transform can swap them. The point
    // then goes through the box test as a box of zero size.
    FVector3 corner1 = box.GetMin(true), corner2 = box.GetMax(true);
    return NoneAbove(FVector3::Min(corner1, corner2), point) && NoneAbove(point, FVector3::Max(corner1, corner2)) &&
        CU_OBBOBBIntersection(
            box.GetCenter(false), box.GetHalf(), box.GetTransform(), point, FVector3::zero, FMatrix4x4::identity);
}

bool CU_AABBIntersection(const FVector3& vMin0, const FVector3& vMax0, const FVector3& vMin1, const FVector3& vMax1) {
    // With 0 to 10 for the first box and 12 down to -2 for the second on each axis, only the
    // second condition holds.
    return (NoneAbove(vMin0, vMax1) && NoneAbove(vMin1, vMax0)) ||
        (NoneAbove(vMin0, vMin1) && NoneAbove(vMax1, vMax0)); // the second box's corners may be swapped
}

bool CU_SphereAABBInstersection(const FVector3& Center, FFloat fRadius, const FVector3& vMin1, const FVector3& vMax1) {
    FVector3 reach(fRadius, fRadius, fRadius);
    return NoneAbove(Center - reach, vMax1) && NoneAbove(vMin1, Center + reach);
}

// Returns the distance from `start` along `direction` to the triangle, or a negative value on a miss.
static FFloat HitTriangle(
    const FVector3& start, const FVector3& direction, const FVector3& v0, const FVector3& v1, const FVector3& v2) {
    constexpr FFloat missed = -1;
    FVector3 edge1 = v1 - v0, edge2 = v2 - v0, across = FVector3::Cross(direction, edge2), away = start - v0;
    FFloat determinant = FVector3::Dot(edge1, across);
    if (determinant == 0) return missed;
    // Turning both signs lets a triangle be hit from either side, whatever the order of its
    // corners.
    if (determinant < 0) {
        away = -away;
        determinant = -determinant;
    }

    FFloat u = FVector3::Dot(away, across);
    // u and v are still multiplied by the determinant, so they are compared with it and not with
    // 1.
    if (u < 0 || u > determinant) return missed;

    FVector3 turned = FVector3::Cross(away, edge1);
    FFloat v = FVector3::Dot(direction, turned);
    if (v < 0 || u + v > determinant) return missed;

    // direction must have unit length for this to be a distance; it is negative if the triangle
    // lies behind start. From (0.25, 0.25, -1) along +z to the triangle (0, 0, 0), (1, 0, 0), (0,
    // 1, 0), the determinant -1 turns to 1, u and v are 0.25 and the distance is 1.
    return FVector3::Dot(edge2, turned) / determinant;
}

bool LineTriangleIntersectionInside(FFloat& result, const FVector3& lineStart, const FVector3& lineEnd,
    const FVector3& v0, const FVector3& v1, const FVector3& v2) {
    FVector3 line = lineEnd - lineStart;
    FFloat distance = HitTriangle(lineStart, line.normalized(), v0, v1, v2);
    bool isHit = distance >= 0 && distance * distance <= line.sqrMagnitude();
    result = isHit ? distance : 0;
    return isHit;
}

bool CU_LineOBBIntersection(FFloat& result, const FVector3& lineStart, const FVector3& lineEnd, const FVector3& vCenter,
    const FVector3& vHalf, const FMatrix4x4& mWorld) {
    result = 0;
    FVector3 line = lineEnd - lineStart;
    FFloat squaredLength = line.sqrMagnitude();
    if (squaredLength <= 1) return false;

    FVector3 center = mWorld.MultiplyPoint(vCenter);
    // Goes on only if the centre sees the two ends more than 90 degrees apart: ends at x = -3 and
    // 3 around it give -9, ends at 1 and 3 give 3.
    if (FVector3::Dot(lineStart - center, lineEnd - center) >= 0) return false;

    // Two triangles per face, in the order +z, -z, +y, -y, -x, +x. The first hit wins.
    static constexpr int triangles[][3] = {{0, 1, 4}, {1, 4, 5}, {2, 3, 6}, {3, 6, 7}, {0, 1, 2}, {1, 2, 3}, {4, 5, 6},
        {5, 6, 7}, {1, 5, 3}, {5, 3, 7}, {0, 4, 2}, {4, 2, 6}};
    auto corners = PlacedBox(vCenter, vHalf, mWorld).Corners();
    FVector3 direction = line.normalized();
    for (auto [v0, v1, v2] : triangles) {
        FFloat distance = HitTriangle(lineStart, direction, corners[v0], corners[v1], corners[v2]);
        if (distance < 0 || distance * distance > squaredLength) continue;
        result = distance;
        return true;
    }
    return false;
}

bool CU_LineOBBIntersection(const FVector3& lineStart, const FVector3& lineEnd, const FVector3& vCenter,
    const FVector3& vHalf, const FMatrix4x4& mWorld) {
    FFloat distance;
    return CU_LineOBBIntersection(distance, lineStart, lineEnd, vCenter, vHalf, mWorld);
}

bool PositionInView(const FMatrix4x4& clipMatrix, const FVector3& worldPos, float factor) {
    FVector3 point = clipMatrix.MultiplyPoint(worldPos);
    // z has an upper limit only. The sides are exclusive, so a point at x = factor is out, while z
    // = factor is in.
    return FMath::Abs(point.x) < factor && FMath::Abs(point.y) < factor && point.z <= factor;
}

bool PositionInView(const Matrix4x4& clipMatrix, const Vector3& worldPos, float factor) {
    Vector3 point = clipMatrix.MultiplyPoint(worldPos);
    return std::abs(point.x) < factor && std::abs(point.y) < factor && point.z <= factor;
}

template<class Matrix, class Vector>
static bool IsCornerInView(const Matrix& clipMatrix, const Vector& min, const Vector& max) {
    // Each bit picks min or max for one component: 5 gives min.x, max.y and min.z.
    for (int i = 0; i < 8; ++i)
        if (PositionInView(clipMatrix, Vector{i & 1 ? min.x : max.x, i & 2 ? min.y : max.y, i & 4 ? min.z : max.z}, 1))
            return true;
    return false;
}

bool BoundInView(const FMatrix4x4& clipMatrix, const WorldBoundBox& worldBounds) {
    // This box can be turned, so its placed corners are needed, not just min and max.
    for (const FVector3& corner : PlacedBox(worldBounds).Corners())
        if (PositionInView(clipMatrix, corner)) return true;
    return false;
}

bool BoundInView(const FMatrix4x4& clipMatrix, const Bounds& worldBounds) {
    return IsCornerInView(clipMatrix, worldBounds.min(), worldBounds.max());
}

// Stays in floating point throughout, with the engine's own matrix and vector types.
bool BoundInView(const Matrix4x4& clipMatrix, const engine::Bounds& worldBounds) {
    return IsCornerInView(clipMatrix, worldBounds.Min(), worldBounds.Max());
}

}

}
