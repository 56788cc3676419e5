#pragma once

#include "engine/physics/Collider.h"

namespace engine {

// A heightfield that extends from its object along +x and +z. Rays hit it only from above, and only if both cell sizes
// are positive.
class HeightCollider : public Collider {
    TYPE(HeightCollider, Collider)
public:
    // `heights` holds one row of `columns` samples along x for each step along z.
    void SetHeights(int columns, std::vector<float> heights, Vector2 cellSize);

protected:
    Bounds LocalBounds() const override;
    bool RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const override;
    bool VisitLocalParts(const Bounds& region, const PartVisitor& visit) const override;

private:
    int Rows() const { return columns > 0 ? static_cast<int>(heights.size()) / columns : 0; }
    Vector3 Point(int x, int z) const { return {x * cellSize.x, heights[z * columns + x], z * cellSize.y}; }

    int columns = 0;
    std::vector<float> heights;
    Vector2 cellSize{1, 1};
    FIELDS(columns, heights, cellSize)
};

}
