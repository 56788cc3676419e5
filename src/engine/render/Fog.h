#pragma once

#include "engine/math/Color.h"

namespace engine {

// The linear fog of the scene, between two distances along the view direction. There is none unless end > start.
struct Fog {
    bool isOn = false;
    Color color = Color::Gray;
    float start = 0, end = 0;
    float density = 1; // only stored: linear fog has no use for it
};
inline Fog theFog;

}
