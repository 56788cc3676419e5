#pragma once

#include "engine/math/Vector.h"

#include <memory>
#include <vector>

class dtNavMesh;

namespace engine {

// Triangles to walk on, three indices each. One leads to another where they share two corners.
struct NavMeshData {
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    FIELDS(vertices, triangles)
};

// The ground of path searches; a NavMeshQuery finds ways over it. It never changes, so threads may share it.
class NavMesh {
public:
    // None, and an error in the log, if there is nothing to walk on or more than 32,000 triangles.
    static std::shared_ptr<const NavMesh> Create(const std::vector<NavMeshData>& pieces);
    ~NavMesh();
    NavMesh(const NavMesh&) = delete;

    struct Edge {
        Vector3 from, to;
        Vector3 normal; // level, toward the ground
    };
    const std::vector<Edge>& Borders() const { return borders; }
    const dtNavMesh& Polygons() const { return *polygons; }
    int PolygonCount() const { return polygonCount; }

private:
    NavMesh() = default;

    dtNavMesh* polygons = nullptr;
    int polygonCount = 0;
    std::vector<Edge> borders;
};

}
