/*
 * Answers rays and region queries on a grid of heights by looking only at the cells they can
 * touch. TouchedCells turns an interval into a range of cells, first for the rows and then for the
 * columns. Each cell is split into two triangles along the diagonal from near to far.
 */
#include "engine/physics/HeightCollider.h"

#include "engine/physics/Triangle.h"

namespace engine {

REGISTER(HeightCollider)

void HeightCollider::SetHeights(int newColumns, std::vector<float> newHeights, Vector2 newCellSize) {
    columns = newColumns;
    heights = std::move(newHeights);
    cellSize = newCellSize;
    MarkReshaped();
}

Bounds HeightCollider::LocalBounds() const {
    if (heights.empty() || columns <= 0) return {};

    // Needs at least one height, which the check above ensures. A row of n samples spans n - 1
    // cells.
    auto [lowest, highest] = std::ranges::minmax(heights);
    return Bounds::FromCorners({0, lowest, 0}, {(columns - 1) * cellSize.x, highest, (Rows() - 1) * cellSize.y});
}

// Returns the first and last of `count` cells that an interval touches. The interval is widened slightly, because a ray
// along a cell border may round to either side.
static std::pair<int, int> TouchedCells(float from, float to, float cellSize, int count) {
    // The range {0, -1} is empty, so the callers' loops do not run.
    if (!(cellSize > 0) || count <= 0) return {0, -1};

    // Clamping to one cell beyond either end makes an interval outside the grid come out empty:
    // with 4 cells, one from 5.5 to 6 cells gives first = 4 and last = 3.
    auto cellOf = [&](float at) { return std::clamp(ToInteger<int>(std::floor(at / cellSize)), -1, count); };
    float margin = cellSize * 0.001f;
    return {std::max(cellOf(std::min(from, to) - margin), 0), std::min(cellOf(std::max(from, to) + margin), count - 1)};
}

bool HeightCollider::RaycastLocal(const Ray& ray, float& distance, Vector3& normal) const {
    bool isHit = false;
    auto [firstRow, lastRow] = TouchedCells(ray.origin.z, ray.At(distance).z, cellSize.y, Rows() - 1);
    for (int z = firstRow; z <= lastRow; ++z) {
        float enter = 0, leave = distance; // the part of the ray that is over this row
        // With cells of size 1, origin z = 0.5 and direction z = 0.5, the ray is over row 1 from
        // distance 1 to 3. For a negative direction low exceeds high, hence the min and max.
        if (ray.direction.z != 0) {
            float low = (z * cellSize.y - ray.origin.z) / ray.direction.z, high = low + cellSize.y / ray.direction.z;
            enter = std::max(enter, std::min(low, high));
            leave = std::min(leave, std::max(low, high));
        }

        auto [first, last] = TouchedCells(ray.At(enter).x, ray.At(leave).x, cellSize.x, columns - 1);
        for (int x = first; x <= last; ++x) {
            Vector3 near = Point(x, z), far = Point(x + 1, z + 1);
            isHit |= RaycastTriangle(ray, near, Point(x, z + 1), far, distance, normal);
            isHit |= RaycastTriangle(ray, near, far, Point(x + 1, z), distance, normal);
        }
    }
    return isHit;
}

bool HeightCollider::VisitLocalParts(const Bounds& region, const PartVisitor& visit) const {
    if (columns <= 0) return false;

    const Vector3 low = region.Min(), high = region.Max();
    auto [firstRow, lastRow] = TouchedCells(low.z, high.z, cellSize.y, Rows() - 1);
    auto [first, last] = TouchedCells(low.x, high.x, cellSize.x, columns - 1);

    for (int z = firstRow; z <= lastRow; ++z)
        for (int x = first; x <= last; ++x) {
            const Vector3 near = Point(x, z), far = Point(x + 1, z + 1);
            // Both triangles wind so that Front points up. On flat unit cells the first has the
            // edges (0, 0, 1) and (1, 0, 1) from near, whose cross product is (0, 1, 0).
            for (const Hull& triangle :
                {Hull::Triangle(near, Point(x, z + 1), far), Hull::Triangle(near, far, Point(x + 1, z))})
                if (visit(triangle, triangle.Front())) return true;
        }
    return false;
}

}
