/*
 * Computes the padded rectangle that clips drawing and pointer hits, and has the canvas's order
 * rebuilt when the mask is switched on or off.
 */
#include "engine/ui/graphics/RectMask.h"

#include "engine/ui/core/Canvas.h"

namespace engine {

REGISTER(RectMask)

Rect RectMask::PaddedRect() const {
    const Rect& whole = GetRect().LocalRect();
    // A width of 100 with paddings of 10 and 20 leaves 70. Padding beyond the size gives an empty
    // area, not a negative one.
    return {whole.x + padding.x, whole.y + padding.y, std::max(whole.width - padding.x - padding.z, 0.0f),
        std::max(whole.height - padding.y - padding.w, 0.0f)};
}

// A rotated mask clips to its bounding box.
Rect RectMask::CanvasRect() const {
    // Without a canvas the result stays in the mask's own coordinates.
    const Canvas* canvas = GetRect().GetCanvas();
    return canvas ? canvas->GetRootCanvas().GetRect().BoxAround(GetRect(), PaddedRect()) : PaddedRect();
}

bool RectMask::IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const {
    const auto point = GetRect().ScreenToLocal(screen, camera);
    return point && PaddedRect().Contains(*point);
}

void RectMask::OnEnable() { Canvas::MarkOrderStale(Owner()); }
void RectMask::OnDisable() { Canvas::MarkOrderStale(Owner()); }

}
