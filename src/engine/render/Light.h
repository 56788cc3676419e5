#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"

namespace engine {

enum class LightType : uint8_t { Spot, Directional, Point };
enum class LightShadows : uint8_t { None, Hard, Soft };

// Shines along its object's forward direction, or all around. Pictures are lit by the brightest directional one.
class Light : public Component {
    TYPE(Light, Component)
public:
    LightType kind = LightType::Directional;
    Color color = Color::White;
    float intensity = 1;
    LightShadows shadows = LightShadows::None;
    uint32_t cullingMask = ~0u; // a bit for each layer it shines on

    FIELDS(kind, color, intensity, shadows, cullingMask)
};

}
