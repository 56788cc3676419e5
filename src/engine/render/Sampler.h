#pragma once

#include "engine/render/Image.h"

namespace engine {

enum class TextureFilter : uint8_t { Point, Bilinear };
enum class TextureWrap : uint8_t { Repeat, Clamp };

// Reads colours of a picture by texture coordinates: (0, 0) is its lower left corner, (1, 1) its upper right one.
struct Sampler {
    const Image* image = nullptr; // none: white everywhere
    TextureFilter filter = TextureFilter::Bilinear;
    TextureWrap wrap = TextureWrap::Clamp;

    bool IsWhite() const { return !image || image->pixels.empty(); }
    Color32 operator()(const Vector2& uv) const;
};

}
