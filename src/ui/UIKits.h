#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"

namespace morvane {

// How an image is scaled to fit the screen. The aspect ratio is always kept.
enum class EFitScreenType : int {
    AutoFull,   // Fits the width or the height, whichever leaves the other further from the screen's size.
    AutoNearly, // Fits the width or the height, whichever leaves the other closer to the screen's size.
    FitWidth,
    FitHeight,
};

// UI-wide helpers for panels.
class UIKits {
public:
    UIKits() = delete;

    static Vector2 GetReallyResolution() { return {750, 1334}; } // The resolution that the UI is designed for.
    // Scales `size` to fit the screen, and returns the scale factor.
    static float ScaleWithScreenSize(EFitScreenType eType, Vector2& size);
};

}
