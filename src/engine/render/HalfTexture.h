#pragma once

#include "engine/render/Texture.h"

#include <span>

namespace engine {

// Conversions between float and the bits of a 16-bit float. ToHalf rounds to the nearest; too large a value gives
// infinity.
uint16_t ToHalf(float value);
float FromHalf(uint16_t bits);

// A table of numbers for shaders, such as bone matrices: four 16-bit floats per pixel, linear and unfiltered. It has no
// image to show.
class HalfTexture : public Texture {
    TYPE(HalfTexture, Texture)
public:
    static constexpr size_t BytesPerPixel = 8;

    // `bytes` holds the pixels row by row, little-endian. Returns null if it is too short or a side is below 1.
    static HalfTexture* Make(std::string name, int width, int height, std::span<const uint8_t> bytes);
    static bool Fits(int width, int height, size_t byteCount);

    std::span<const Vector4> Pixels() const { return pixels; } // row by row

    const Image& GetImage() const override;
    int Width() const override { return width; }
    int Height() const override { return height; }

private:
    int width = 0, height = 0;
    std::vector<Vector4> pixels;
};

}
