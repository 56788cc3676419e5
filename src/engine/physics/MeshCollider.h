#pragma once

#include "engine/physics/Collider.h"

namespace engine {

// Any shape, made of triangles. Solid from the side where their corners run clockwise.
class MeshCollider : public Collider {
    TYPE(MeshCollider, Collider)
public:
    void SetMesh(std::vector<Vector3> vertices, std::vector<int> triangles); // three indices a triangle

protected:
    Bounds LocalBounds() const override;
    bool RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const override;
    bool TouchesLocal(const Hull& box) const override;

private:
    // A tree of boxes, every parent right before its subtree. A ray that misses a box goes on at `next`.
    struct Node {
        Bounds bounds;
        size_t next;
        size_t first, count; // of a leaf: its triangles in `order`
    };
    const std::vector<Node>& Tree() const; // built when it is asked for first
    void Build(size_t first, size_t count) const;
    Vector3 Corner(int triangle, int corner) const { return vertices[triangles[triangle * 3 + corner]]; }

    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    FIELDS(vertices, triangles)

    mutable std::vector<Node> tree;
    mutable std::vector<int> order; // the numbers of the triangles
};

}
