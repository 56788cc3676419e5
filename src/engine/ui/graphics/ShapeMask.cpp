/*
 * Limits pointer hits to the mask's rectangle and marks the canvas's order stale when the mask is
 * switched.
 */
#include "engine/ui/graphics/ShapeMask.h"

#include "engine/ui/core/Canvas.h"

namespace engine {

REGISTER(ShapeMask)

bool ShapeMask::IsRaycastLocationValid(const Vector2& screen, const Camera* camera) const {
    return GetRect().ContainsScreenPoint(screen, camera);
}

void ShapeMask::OnEnable() { Canvas::MarkOrderStale(Owner()); }
void ShapeMask::OnDisable() { Canvas::MarkOrderStale(Owner()); }

}
