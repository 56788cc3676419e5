/*
 * Tests and enlarges polygons by reducing each corner to two coordinates, so the same templates
 * serve both vector types. The sign of a 2D cross product decides orientation and convexity, while
 * containment counts edge crossings. isConvex first makes the corners counter-clockwise, because
 * isConvexIndex assumes that order. ExternPolygon calls isConvex to choose how corners move, so it
 * can also reverse its caller's list.
 */
#include "core/PolygonUtil.h"

#include <algorithm>
#include <utility>

namespace morvane::PolygonUtil {

// The second coordinate of the polygon's plane.
static float MapY(const Vector3& p) { return p.z; }
static float MapY(const Vector2& p) { return p.y; }

template<IsVector V> static float MapCross(const V& a, const V& b) { return a.x * MapY(b) - MapY(a) * b.x; }

template<class V> static const V& Next(const std::vector<V>& polygon, size_t i) {
    return polygon[(i + 1) % polygon.size()];
}

template<class V> static const V& Previous(const std::vector<V>& polygon, size_t i) {
    // Adding the size first keeps the unsigned index from wrapping: with five corners, 0 gives 4.
    return polygon[(i + polygon.size() - 1) % polygon.size()];
}

template<IsVector V> int getOrientation(const std::vector<V>& polygon) {
    if (polygon.size() < 3) return 0;
    float sum = 0;
    // The sum is twice the signed area: the unit square (0,0), (1,0), (1,1), (0,1) gives 0 + 1 + 1
    // + 0 = 2, hence 1.
    for (size_t i = 0; i < polygon.size(); ++i) sum += MapCross(polygon[i], Next(polygon, i));
    return (sum > 0) - (sum < 0);
}

template<IsVector V> bool isConvexIndex(const std::vector<V>& polygon, int index) {
    if (polygon.size() < 4 || index < 0 || std::cmp_greater_equal(index, polygon.size())) return false;
    const V& corner = polygon[index];
    return MapCross(Next(polygon, index) - corner, Previous(polygon, index) - corner) > 0;
}

template<IsVector V> bool isConvex(std::vector<V>& polygon) {
    // A triangle passes unchecked and keeps its order, even if it is clockwise or flat.
    if (polygon.size() <= 3) return polygon.size() == 3;
    if (getOrientation(polygon) < 0) std::ranges::reverse(polygon);
    for (int i = 0; i < std::ssize(polygon); ++i)
        if (!isConvexIndex(polygon, i)) return false;
    return true;
}

// A point is inside if a ray to its right crosses an odd number of edges. An edge includes only its lower end.
template<IsVector V> bool ContainsConvexPolygonPoint(const std::vector<V>& polyPoints, const V& p, bool) {
    if (polyPoints.size() < 3) return false;

    bool isInside = false;
    for (size_t i = 0; i < polyPoints.size(); ++i) {
        const V &a = polyPoints[i], &b = Next(polyPoints, i);
        V off = p - a;
        if (std::abs(off.x) <= 0.001f && std::abs(MapY(off)) <= 0.001f) return true;
        // The two comparisons differ only if the edge spans the point's height, so a level edge is
        // skipped and the divisor is never zero. For the point (1,2) and the edge (4,0) to (4,4),
        // -3 < 0 counts as a crossing.
        if ((MapY(p) >= MapY(a)) != (MapY(p) >= MapY(b)) && off.x < MapY(off) * (b.x - a.x) / (MapY(b) - MapY(a)))
            isInside = !isInside;
    }
    return isInside;
}

// The header only declares these templates, so each vector type in use needs its instantiation
// here.
template int getOrientation(const std::vector<Vector2>&);
template int getOrientation(const std::vector<Vector3>&);
template bool isConvex(std::vector<Vector2>&);
template bool isConvex(std::vector<Vector3>&);
template bool isConvexIndex(const std::vector<Vector2>&, int);
template bool isConvexIndex(const std::vector<Vector3>&, int);
template bool ContainsConvexPolygonPoint(const std::vector<Vector2>&, const Vector2&, bool);
template bool ContainsConvexPolygonPoint(const std::vector<Vector3>&, const Vector3&, bool);

bool ContainsPolygonInPolygon(const std::vector<Vector3>& checkPly, const std::vector<Vector3>& polygon, bool) {
    return !checkPly.empty() && polygon.size() > 3 &&
        std::ranges::all_of(checkPly, [&](const Vector3& p) { return ContainsConvexPolygonPoint(polygon, p); });
}

void ExternPolygon(std::vector<Vector3>& polygon, float fExtern, bool checkConvex) {
    if (std::abs(fExtern) <= 0.0001f || polygon.size() < 3) return;

    if (!checkConvex || isConvex(polygon)) {
        Vector3 middle;
        for (const Vector3& corner : polygon) middle += corner;
        middle /= static_cast<float>(polygon.size());
        for (Vector3& corner : polygon) corner += Normalize(corner - middle) * fExtern;
        return;
    }

    // Neighbours must be read at their old positions while the loop overwrites the corners.
    // isConvex has already reversed a clockwise polygon, which the sign test below depends on.
    std::vector<Vector3> before = polygon;
    for (size_t i = 0; i < before.size(); ++i) {
        Vector3 toNext = Normalize(Next(before, i) - before[i]),
                toPrevious = Normalize(Previous(before, i) - before[i]);
        Vector3 inwards = Normalize(Vector3{toNext.x + toPrevious.x, 0, toNext.z + toPrevious.z});
        if (MapCross(toNext, toPrevious) < 0) inwards = -inwards; // a concave corner
        // The corner moves by `fExtern`, but its edges by less: at a right angle, by about 0.71 of
        // it.
        polygon[i] -= inwards * fExtern;
    }
}

}
