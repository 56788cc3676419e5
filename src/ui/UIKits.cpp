#include "ui/UIKits.h"

#include "engine/render/Screen.h"

#include <cmath>

namespace morvane {

float UIKits::ScaleWithScreenSize(EFitScreenType eType, Vector2& size) {
    const Vector2 resolution = GetReallyResolution();
    const float byWidth = resolution.x / size.x, byHeight = resolution.y / size.y;
    const float heightOff = std::abs(theScreen.height - byWidth * size.y);
    const float widthOff = std::abs(theScreen.width - byHeight * size.x);

    float factor = 1;
    switch (eType) {
    case EFitScreenType::AutoFull: factor = widthOff > heightOff ? byHeight : byWidth; break;
    case EFitScreenType::AutoNearly: factor = widthOff < heightOff ? byHeight : byWidth; break;
    case EFitScreenType::FitWidth: factor = byWidth; break;
    case EFitScreenType::FitHeight: factor = byHeight; break;
    }

    size = size * factor;
    return factor;
}

}
