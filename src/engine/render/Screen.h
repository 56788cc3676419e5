#pragma once

#include "engine/math/Vector.h"

namespace engine {

// The pixels that cameras and canvases draw on. Whoever resizes the window, or plays without one, sets them.
struct Screen {
    int width = 1334, height = 750;

    Vector2 Size() const { return {static_cast<float>(width), static_cast<float>(height)}; }
};
inline Screen theScreen;

}
