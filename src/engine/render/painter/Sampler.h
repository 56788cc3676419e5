#pragma once

#include "engine/render/Image.h"

namespace engine {

enum class TextureFilter : uint8_t { Point, Bilinear };
enum class TextureWrap : uint8_t { Repeat, Clamp };

// Samples an image by texture coordinates: (0, 0) is the lower left corner, (1, 1) the upper right.
struct Sampler {
    const Image* image = nullptr; // null samples as white
    TextureFilter filter = TextureFilter::Bilinear;
    TextureWrap wrap = TextureWrap::Clamp;

    bool IsWhite() const { return !image || image->pixels.empty(); }
    Color32 operator()(const Vector2& uv) const;
};

}
