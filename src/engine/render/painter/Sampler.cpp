/*
 * Samples a single point by giving the four-pixel reader one coordinate pair and keeping its first
 * result.
 */
#include "engine/render/painter/Sampler.h"

#include "engine/render/painter/FourPixels.h"

namespace engine {

Color32 Sampler::operator()(const Vector2& uv) const {
    if (IsWhite()) return Color::White;
    return std::bit_cast<Color32>(TextureReader(*this).Read(Floats{} + uv.x, Floats{} + uv.y)[0]);
}

}
