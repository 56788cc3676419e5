#pragma once

#include "engine/math/Color.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// An RGBA image in memory. Pixel (0, 0) is at the lower left, as in screen and texture coordinates.
struct Image {
    int width = 0, height = 0;
    std::vector<Color32> pixels; // row by row, bottom row first

    Image() = default;
    Image(int width, int height, Color32 fill = {0, 0, 0, 0})
        : width(width), height(height), pixels(static_cast<size_t>(width) * height, fill) {}

    Color32& operator()(int x, int y) { return pixels[static_cast<size_t>(y) * width + x]; }
    const Color32& operator()(int x, int y) const { return pixels[static_cast<size_t>(y) * width + x]; }
    bool operator==(const Image&) const = default;

    // Returns an error message, or an empty string on success. On failure the image is unchanged.
    [[nodiscard]] std::string FromPng(std::string_view file);
    std::string ToPng() const;
};

}
