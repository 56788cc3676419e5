/*
 * Works out the padded area of a mask, in its own coordinates and on the root canvas, and turns
 * away pointer positions outside it. Enabling or disabling a mask makes the canvas order stale.
 */
#include "engine/ui/RectMask.h"

#include "engine/ui/Canvas.h"

namespace engine {

REGISTER(RectMask)

Rect RectMask::PaddedRect() const {
    const Rect& whole = GetRect().LocalRect();
    // Width 100 with padding x 10 and z 20 leaves 70. Padding larger than the rectangle gives size
    // 0, never a negative one.
    return {whole.x + padding.x, whole.y + padding.y, std::max(whole.width - padding.x - padding.z, 0.0f),
        std::max(whole.height - padding.y - padding.w, 0.0f)};
}

// Of a turned mask, the box around it.
Rect RectMask::CanvasRect() const {
    const Canvas* canvas = GetRect().GetCanvas();
    if (!canvas) return PaddedRect();
    const Matrix4x4 toCanvas = canvas->GetRootCanvas().GetRect().WorldToLocal() * GetRect().LocalToWorld();
    const Vector2 min = PaddedRect().Min(), max = PaddedRect().Max();
    const Vector3 first = toCanvas.MultiplyPoint3x4({min.x, min.y, 0});
    // Starts at a real corner; an empty box would wrongly take in the origin.
    Bounds box{first, {}};
    for (const Vector3& corner : {Vector3{min.x, max.y, 0}, {max.x, max.y, 0}, {max.x, min.y, 0}})
        box.Encapsulate(toCanvas.MultiplyPoint3x4(corner));
    return {box.Min().x, box.Min().y, box.Size().x, box.Size().y};
}

bool RectMask::IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const {
    const auto point = GetRect().ScreenToLocal(screen, camera);
    return point && PaddedRect().Contains(*point);
}

void RectMask::OnEnable() { Canvas::MarkOrderStale(Owner()); }
void RectMask::OnDisable() { Canvas::MarkOrderStale(Owner()); }

}
