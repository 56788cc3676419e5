#pragma once

#include "engine/navigation/NavMesh.h"

#include <DetourNavMeshQuery.h>

namespace engine {

struct NavMeshHit {
    Vector3 position;
    Vector3 normal; // of a border, toward the ground
    float distance = 0;
};

// Finds ways over navigation meshes. Each thread has one:
//
//     std::vector<Vector3> corners;
//     if (NavMeshQuery::On(mesh).CalculatePath(from, to, corners) == NavMeshQuery::Complete) Walk(corners);
class NavMeshQuery {
public:
    // That of this thread, from now on for `mesh`.
    static NavMeshQuery& On(const std::shared_ptr<const NavMesh>& mesh);

    enum PathStatus { Complete, Partial, Invalid };
    // The corners of the shortest way, its ends included. Partial: as near to `to` as one can get. Invalid: one of the
    // ends is not on the mesh.
    PathStatus CalculatePath(const Vector3& from, const Vector3& to, std::vector<Vector3>& corners);

    // The nearest point of the mesh.
    bool SamplePosition(const Vector3& position, float maxDistance, NavMeshHit& hit) const;
    // The nearest point of its borders.
    bool FindClosestEdge(const Vector3& position, NavMeshHit& hit) const;

private:
    dtPolyRef Below(const Vector3& position, const Vector3& reach, Vector3& point) const;

    std::shared_ptr<const NavMesh> mesh;
    dtNavMeshQuery query;
    dtQueryFilter filter;
    std::vector<dtPolyRef> polygons, cornerPolygons; // of the way; kept for their memory
};

}
