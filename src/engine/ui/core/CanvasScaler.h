#pragma once

#include "engine/ui/core/Canvas.h"

namespace engine {

enum class ScreenMatchMode : int {
    MatchWidthOrHeight = 0,
    Expand = 1, // the canvas is never smaller than the reference resolution
    Shrink = 2, // nor larger
};

// Scales the topmost canvas so that what was laid out for one resolution fits every screen.
class CanvasScaler : public Component {
    TYPE(CanvasScaler, Component)
public:
    Vector2 referenceResolution{1334, 750};
    ScreenMatchMode screenMatchMode = ScreenMatchMode::MatchWidthOrHeight;
    float matchWidthOrHeight = 0; // 0: the width decides; 1: the height; between: their weighted mean, as powers of two

    float ScaleFactorFor(const Vector2& screen) const;

    // Screen and settings are read whenever the canvas fits itself to the screen.
    FIELDS(referenceResolution, screenMatchMode, matchWidthOrHeight)
};

}
