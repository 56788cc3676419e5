#pragma once

#include <cstdint>

namespace engine {

// Pixel formats of textures. "Half" means 16-bit float channels.
enum class TextureFormat : uint8_t {
    R8,
    RG16,
    RGHalf,
    RGB24,
    RGBA32,
    RGBAHalf,
    RGBA4444,
    RGB111110Float,
    ETC1,
    ETC2,
};

}
