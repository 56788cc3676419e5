// The shader of GuideHighlightMask: draws the image, except in a hole whose centre and half-size are in canvas units.
#include "engine/render/Material.h"
#include "ui/guide/GuideHighlightMask.h"

#include <algorithm>
#include <cmath>

namespace morvane::Guide {

// Has the rounded corners of a button. A click counts in the whole box.
static bool IsInRoundedBox(const Vector2& offset, const Vector2& half) {
    constexpr float CornerRadius = 12; // canvas units
    const float radius = std::min({CornerRadius, half.x, half.y});
    const Vector2 beyond{std::abs(offset.x) - half.x + radius, std::abs(offset.y) - half.y + radius};
    if (beyond.x > 0 && beyond.y > 0) return SquaredLength(beyond) < radius * radius;
    return Rect::FromCorners(-half, half).Contains(offset);
}

// The circle lies around the widget's box; the diamond and the small circle lie inside it.
static bool IsInHole(GuideHighlightMask::EShape shape, const Vector2& offset, const Vector2& half) {
    using enum GuideHighlightMask::EShape;
    const float x = std::abs(offset.x), y = std::abs(offset.y);
    switch (shape) {
    case Box: return IsInRoundedBox(offset, half);
    case Circle: return SquaredLength(offset) < SquaredLength(half);
    case Diamond: return x * half.y + y * half.x < half.x * half.y;
    case SmallCircle: return Length(offset) < std::min(half.x, half.y);
    default: return false;
    }
}

static PassFunctions GuideMaskPass(const Material& material) {
    const auto shape = static_cast<GuideHighlightMask::EShape>(material.Get<int>("_MaskType"));
    const auto center = material.Get<Vector4>("_Center");
    const Vector2 half{material.Get<float>("_SliderX"), material.Get<float>("_SliderY")};
    return {.pixel = [=](const RasterPixel& pixel) {
        return IsInHole(shape, pixel.canvas - Vector2{center.x, center.y}, half) ? Color32{0, 0, 0, 0} : pixel.color;
    }};
}

static CodedShader guideMaskShader("UI/GuideMask", [](Shader& shader) {
    shader.properties = {{"_Center", Vector4()}, {"_SliderX", 0.0f}, {"_SliderY", 0.0f}, {"_MaskType", 0}};
    shader.passes = {GuideMaskPass};
});

}
