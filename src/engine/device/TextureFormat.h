#pragma once

#include <cstdint>

namespace engine {

// How textures store their pixels. Half: a float of 16 bits.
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
