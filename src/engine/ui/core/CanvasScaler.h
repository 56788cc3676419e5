#pragma once

#include "engine/ui/core/Canvas.h"

namespace engine {

enum class ScreenMatchMode : int {
    MatchWidthOrHeight = 0,
    Expand = 1, // the canvas is never smaller than the reference resolution
    Shrink = 2, // the canvas is never larger than the reference resolution
};

// Scales a root canvas, so that a UI designed for one resolution fits any screen.
class CanvasScaler : public Component {
    TYPE(CanvasScaler, Component)
public:
    Vector2 referenceResolution{1334, 750};
    ScreenMatchMode screenMatchMode = ScreenMatchMode::MatchWidthOrHeight;
    float matchWidthOrHeight = 0; // 0 matches the width, 1 the height; blended logarithmically

    float ScaleFactorFor(const Vector2& screen) const; // 1 if the reference resolution is not positive

    // The canvas reads these every frame, so they need no setters.
    FIELDS(referenceResolution, screenMatchMode, matchWidthOrHeight)
};

}
