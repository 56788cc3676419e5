#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"

namespace morvane {

// How a picture is made to fit the screen. Its proportions stay.
enum class EFitScreenType : int {
    AutoFull,   // by width or height, whichever leaves the other one farther off: large enough for the screen
    AutoNearly, // whichever leaves it nearer
    FitWidth,
    FitHeight,
};

// What all panels need of the interface as a whole.
class UIKits {
public:
    UIKits() = delete;

    static Vector2 GetReallyResolution() { return {750, 1334}; } // for which the interface is laid out
    // Scales a picture's size, and answers by how much.
    static float ScaleWithScreenSize(EFitScreenType eType, Vector2& size);
};

}
