#pragma once

#include "engine/math/Vector.h"

#include <memory>
#include <vector>

class dtNavMesh;

namespace engine {

// Walkable triangles, three indices each. Two triangles are connected if they share an edge.
struct NavMeshData {
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    FIELDS(vertices, triangles)
};

// A navigation mesh, searched through NavMeshQuery. It is immutable, so threads may share it.
class NavMesh {
public:
    // Logs an error and returns null if there is no walkable triangle, or more than 32,767.
    static std::shared_ptr<const NavMesh> Create(const std::vector<NavMeshData>& pieces);
    ~NavMesh();
    NavMesh(const NavMesh&) = delete;

    struct Edge {
        Vector3 from, to;
        Vector3 normal; // horizontal, pointing into the mesh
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
