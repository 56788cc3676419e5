#pragma once

namespace engine {

// The fog of the scene.
struct Fog {
    bool isOn = false;
};
inline Fog theFog;

}
