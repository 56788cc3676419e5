#pragma once

#include "engine/navigation/NavMesh.h"

#include <DetourNavMeshQuery.h>

namespace engine {

struct NavMeshHit {
    Vector3 position;
    Vector3 normal; // for a border: points into the mesh
    float distance = 0;
};

// Finds paths and points on a navigation mesh. Each thread has its own query:
//
//     std::vector<Vector3> corners;
//     if (NavMeshQuery::On(mesh).CalculatePath(from, to, corners) == NavMeshQuery::Complete) Walk(corners);
class NavMeshQuery {
public:
    // Returns this thread's query, bound to `mesh` until the next call.
    static NavMeshQuery& On(const std::shared_ptr<const NavMesh>& mesh);

    enum PathStatus { Complete, Partial, Invalid };
    // Finds the corners of the shortest path, including both ends. Partial means that it ends as close to `to` as
    // possible; Invalid means that an end is not on the mesh.
    [[nodiscard]] PathStatus CalculatePath(const Vector3& from, const Vector3& to, std::vector<Vector3>& corners);

    // Finds the nearest point on the mesh.
    [[nodiscard]] bool SamplePosition(const Vector3& position, float maxDistance, NavMeshHit& hit) const;
    // Finds the nearest point on the mesh's borders.
    [[nodiscard]] bool FindClosestEdge(const Vector3& position, NavMeshHit& hit) const;

private:
    dtPolyRef Below(const Vector3& position, const Vector3& reach, Vector3& point) const;

    std::shared_ptr<const NavMesh> mesh;
    dtNavMeshQuery query;
    dtQueryFilter filter;
    std::vector<dtPolyRef> polygons, cornerPolygons; // scratch buffers for CalculatePath
};

}
