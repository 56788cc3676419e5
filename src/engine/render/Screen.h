#pragma once

#include "engine/math/Vector.h"

namespace engine {

enum class ScreenOrientation : int { Portrait = 1, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

// The surface that cameras and canvases draw on. The host or a test sets its size and orientation.
struct Screen {
    int width = 1334, height = 750;
    ScreenOrientation orientation = ScreenOrientation::LandscapeLeft;
    bool isFullScreen = true;
    bool isKeptAwake = false; // prevents the display from sleeping

    Vector2 Size() const { return {static_cast<float>(width), static_cast<float>(height)}; }
    bool IsPortrait() const { return orientation <= ScreenOrientation::PortraitUpsideDown; }
};
inline Screen theScreen;

}
