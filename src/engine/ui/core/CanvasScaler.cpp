/*
 * Derives a scale factor from the ratios of the screen's width and height to the reference
 * resolution.
 */
#include "engine/ui/core/CanvasScaler.h"

namespace engine {

REGISTER(CanvasScaler)

float CanvasScaler::ScaleFactorFor(const Vector2& screen) const {
    if (!(referenceResolution.x > 0 && referenceResolution.y > 0)) return 1;

    const float byWidth = screen.x / referenceResolution.x, byHeight = screen.y / referenceResolution.y;
    switch (screenMatchMode) {
    case ScreenMatchMode::Expand: return std::min(byWidth, byHeight);
    case ScreenMatchMode::Shrink: return std::max(byWidth, byHeight);
    // Blending exponents lets opposite ratios cancel: 2 and 0.5, blended equally, give 1 instead
    // of 1.25.
    default: return std::exp2(Lerp(std::log2(byWidth), std::log2(byHeight), matchWidthOrHeight));
    }
}

}
