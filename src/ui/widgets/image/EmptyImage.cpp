/*
 * Tests pointer hits for an invisible graphic by converting the screen point to local coordinates
 * and counting the polygon edges to its right. A point that cannot be converted is a miss.
 */
#include "ui/widgets/image/EmptyImage.h"

namespace morvane {

REGISTER(EmptyImage)

bool EmptyImage::IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const {
    if (!polygonCollider2D) return true;

    const auto point = GetRect().ScreenToLocal(screen, camera);
    return point && Contains(*point, polygonCollider2D->points);
}

bool EmptyImage::Contains(const Vector2& point, std::span<const Vector2> outline) {
    int crossings = 0;
    RayCrossing(point, outline, crossings);
    return crossings % 2 == 1;
}

void EmptyImage::RayCrossing(const Vector2& point, std::span<const Vector2> outline, int& counter) {
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vector2 &a = outline[i], &b = outline[(i + 1) % outline.size()];
        // Skips horizontal edges, which would divide by zero below, and counts a corner between
        // two rising edges once.
        const bool isBeside = (a.y <= point.y) != (b.y <= point.y);
        if (isBeside && point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y)) ++counter;
    }
}

}
