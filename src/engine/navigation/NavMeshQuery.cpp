/*
 * Answers path and proximity questions with Detour. On binds the calling thread's query to a mesh;
 * the other methods then snap positions to polygons with Below, or scan the mesh's list of
 * borders. The search state and buffers are reused between calls, which is why each thread needs
 * its own query.
 */
#include "engine/navigation/NavMeshQuery.h"

namespace engine {

// Sets up the search again only when the mesh changes. `mesh` must not be null. The query shares
// ownership, so the mesh lives at least until this thread binds another.
NavMeshQuery& NavMeshQuery::On(const std::shared_ptr<const NavMesh>& mesh) {
    static thread_local NavMeshQuery own;
    if (own.mesh != mesh) {
        own.mesh = mesh;
        // The number of search nodes: 10 polygons get the minimum of 64, 32,767 get 65,534.
        own.query.init(&mesh->Polygons(), std::clamp(mesh->PolygonCount() * 2, 64, 65535));
        own.polygons.resize(mesh->PolygonCount() * 2 + 2);
    }
    return own;
}

// Returns the polygon nearest to a position, and the nearest point on it.
dtPolyRef NavMeshQuery::Below(const Vector3& position, const Vector3& reach, Vector3& point) const {
    // Stays 0, meaning none, if no polygon lies within `reach`, which is half the size of the
    // search box.
    dtPolyRef polygon = 0;
    query.findNearestPoly(&position.x, &reach.x, &filter, &polygon, &point.x);
    return polygon;
}

NavMeshQuery::PathStatus NavMeshQuery::CalculatePath(
    const Vector3& from, const Vector3& to, std::vector<Vector3>& corners) {
    constexpr Vector3 reach{1, 4, 1}; // how far off the mesh the ends may be
    corners.clear();
    Vector3 start, end;
    dtPolyRef first = Below(from, reach, start), last = Below(to, reach, end);
    if (!first || !last) return Invalid;

    int count = 0;
    // Detour offers any-angle search only in its sliced form, so the next call runs all slices at
    // once.
    query.initSlicedFindPath(first, last, &start.x, &end.x, &filter, DT_FINDPATH_ANY_ANGLE);
    query.updateSlicedFindPath(std::numeric_limits<int>::max(), nullptr);
    query.finalizeSlicedFindPath(polygons.data(), &count, static_cast<int>(polygons.size()));
    if (count == 0) return Invalid;

    bool isWhole = polygons[count - 1] == last;
    // The goal was not reached, so the path ends at the point of the last polygon that is closest
    // to `to`.
    if (!isWhole) query.closestPointOnPoly(polygons[count - 1], &to.x, &end.x, nullptr);

    // Find the corners along the polygons, then drop each corner that a straight line can skip.
    corners.resize(count + 2);
    cornerPolygons.resize(count + 2);
    query.findStraightPath(&start.x, &end.x, polygons.data(), count, &corners[0].x, nullptr, cornerPolygons.data(),
        &count, static_cast<int>(corners.size()));
    corners.resize(count);
    // After a corner is dropped, `i` stays, so the next one is tested from the same start: if A
    // sees C in A B C D, B goes and A is tested against D. Both arrays must shrink together, as
    // each ray starts in the polygon of its corner.
    for (int i = 1; i + 1 < std::ssize(corners);) {
        // Zeroed, so a failed cast has t = 0 and the corner is kept.
        dtRaycastHit border{};
        query.raycast(cornerPolygons[i - 1], &corners[i - 1].x, &corners[i + 1].x, &filter, 0, &border);
        if (border.t < 1) {
            ++i;
            continue;
        }
        corners.erase(corners.begin() + i);
        cornerPolygons.erase(cornerPolygons.begin() + i);
    }
    return isWhole ? Complete : Partial;
}

bool NavMeshQuery::SamplePosition(const Vector3& position, float maxDistance, NavMeshHit& hit) const {
    Vector3 point;
    // The search box is a cube, whose corners are farther away than `maxDistance`: with 1, a point
    // off by 0.9 in both x and z is found but is 1.27 away.
    if (!Below(position, Vector3::One * maxDistance, point) || Distance(point, position) > maxDistance) return false;
    hit = {point, Vector3::Up, Distance(point, position)};
    return true;
}

bool NavMeshQuery::FindClosestEdge(const Vector3& position, NavMeshHit& hit) const {
    hit = {{}, {}, INFINITY};
    for (const NavMesh::Edge& edge : mesh->Borders()) {
        Vector3 way = edge.to - edge.from;
        // Projects the position onto the edge and clamps it to the ends.
        Vector3 point = edge.from + way * Clamp01(Dot(position - edge.from, way) / SquaredLength(way));
        float distance = Distance(point, position);
        if (distance < hit.distance) hit = {point, edge.normal, distance};
        else if (point == hit.position) hit.normal += edge.normal; // a corner shared by two edges
    }
    // At a shared corner this gives the direction between the summed normals. Without any border,
    // the distance is still infinite and the result is false.
    hit.normal = Normalize(hit.normal);
    return hit.distance < INFINITY;
}

}
