/*
 * Stores boxes and triangles alike as eight corners and three edge directions, so that a single
 * overlap test serves each pairing. Touches derives candidate axes from the edges and projects the
 * corners onto them. Both hulls must be in the same space.
 */
#include "engine/physics/Hull.h"

namespace engine {

Hull Hull::Box(const Bounds& box, const Matrix4x4& place) {
    Hull hull;
    const Vector3 low = box.Min(), high = box.Max();
    // The bits of i select the low or high side for each axis: i = 5 gives low.x, high.y, low.z.
    for (size_t i = 0; i < 8; ++i)
        hull.corners[i] =
            place.MultiplyPoint3x4({i & 1 ? low.x : high.x, i & 2 ? low.y : high.y, i & 4 ? low.z : high.z});
    hull.edges = {place.MultiplyVector(Vector3::Right), place.MultiplyVector(Vector3::Up),
        place.MultiplyVector(Vector3::Forward)};
    return hull;
}

Hull Hull::Triangle(const Vector3& a, const Vector3& b, const Vector3& c) {
    // The repeated corners fill the array without changing any projection or bounding box.
    return {{a, b, c, a, b, c, a, b}, {b - a, c - b, a - c}};
}

Hull Hull::Transformed(const Matrix4x4& matrix) const {
    Hull hull;
    for (size_t i = 0; i < corners.size(); ++i) hull.corners[i] = matrix.MultiplyPoint3x4(corners[i]);
    for (size_t i = 0; i < edges.size(); ++i) hull.edges[i] = matrix.MultiplyVector(edges[i]);
    return hull;
}

Bounds Hull::Around() const {
    Bounds bounds{corners[0], {}};
    for (const Vector3& corner : corners) bounds.Encapsulate(corner);
    return bounds;
}

// Returns true if the hulls' projections onto the axis do not overlap.
static bool IsSeparatingAxis(const Vector3& direction, const Hull& a, const Hull& b) {
    auto reach = [&](const Hull& hull) {
        float low = INFINITY, high = -INFINITY;
        for (const Vector3& corner : hull.corners) {
            const float along = Dot(direction, corner);
            low = std::min(low, along);
            high = std::max(high, along);
        }
        return std::pair(low, high);
    };

    const auto [lowA, highA] = reach(a);
    const auto [lowB, highB] = reach(b);
    // Hulls that just touch count as overlapping. A zero axis, from parallel edges, projects
    // everything to 0 and so separates nothing.
    return highA < lowB || highB < lowA;
}

// Two convex hulls are disjoint if a face normal, or the cross product of one edge from each, separates them.
bool Hull::Touches(const Hull& other) const {
    // Tests 3 + 3 + 9 axes. One separating axis settles the matter; for a triangle, its own three
    // repeat the same normal.
    for (size_t i = 0; i < 3; ++i) {
        const size_t next = (i + 1) % 3;
        if (IsSeparatingAxis(Cross(edges[i], edges[next]), *this, other)) return false;
        if (IsSeparatingAxis(Cross(other.edges[i], other.edges[next]), *this, other)) return false;
        for (const Vector3& edge : other.edges)
            if (IsSeparatingAxis(Cross(edges[i], edge), *this, other)) return false;
    }
    return true;
}

}
