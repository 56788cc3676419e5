#pragma once

#include "engine/physics/Collider.h"

namespace engine {

// A triangle mesh. Rays hit a triangle only from the side on which its vertices run clockwise.
class MeshCollider : public Collider {
    TYPE(MeshCollider, Collider)
public:
    void SetMesh(std::vector<Vector3> vertices, std::vector<int> triangles); // three indices per triangle

protected:
    Bounds LocalBounds() const override;
    bool RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const override;
    bool VisitLocalParts(const Bounds& region, const PartVisitor& visit) const override;

private:
    // A bounding volume hierarchy in depth-first order. A ray that misses a node's box continues at `next`.
    struct Node {
        Bounds bounds;
        size_t next;
        size_t first, count; // for a leaf: its range of `order`
    };
    const std::vector<Node>& Tree() const; // built on first use
    void Build(size_t first, size_t count) const;
    Vector3 Corner(int triangle, int corner) const { return vertices[triangles[triangle * 3 + corner]]; }

    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    FIELDS(vertices, triangles)

    mutable std::vector<Node> tree;
    mutable std::vector<int> order; // triangle indices, grouped by leaf
};

}
