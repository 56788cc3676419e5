#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"

namespace engine {

enum class LightType : uint8_t { Spot, Directional, Point };
enum class LightShadows : uint8_t { None, Hard, Soft };

// A light source. Each layer is lit by the brightest directional light that reaches it, which shines along its object's
// forward direction.
class Light : public Component {
    TYPE(Light, Component)
public:
    LightType kind = LightType::Directional;
    Color color = Color::White;
    float intensity = 1;
    LightShadows shadows = LightShadows::None;
    uint32_t cullingMask = ~0u; // one bit for each lit layer

    FIELDS(kind, color, intensity, shadows, cullingMask)
};

}
