#pragma once

#include "engine/math/Vector.h"

namespace engine {

enum class ScreenOrientation : int { Portrait = 1, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

// The pixels that cameras and canvases draw on. Whoever resizes the window, or plays without one, sets them.
struct Screen {
    int width = 1334, height = 750;
    ScreenOrientation orientation = ScreenOrientation::LandscapeLeft;
    bool isFullScreen = true;
    bool isKeptAwake = false; // never goes dark, however long nobody touches it

    Vector2 Size() const { return {static_cast<float>(width), static_cast<float>(height)}; }
    bool IsPortrait() const { return orientation <= ScreenOrientation::PortraitUpsideDown; }
};
inline Screen theScreen;

}
