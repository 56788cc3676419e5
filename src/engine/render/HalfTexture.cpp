/*
 * Converts between floats and 16-bit floats and builds a texture of vectors from packed bytes.
 * Make lets Fits check the size before it reads anything, then decodes each pixel's four numbers
 * with FromHalf.
 */
#include "engine/render/HalfTexture.h"

namespace engine {

REGISTER(HalfTexture)

static constexpr int HalfSign = 0x8000, HalfInfinity = 0x7C00, HalfMantissaBits = 10, HalfLeastExponent = -14;

uint16_t ToHalf(float value) {
    if (std::isnan(value)) return HalfInfinity | 1;

    const int sign = std::signbit(value) ? HalfSign : 0;
    // The limit is 2 to the 16th, which encodes exactly as infinity: (30 << 10) + 1024 is 0x7C00.
    const float size = std::min(std::abs(value), 65536.0f);
    const int exponent = size > 0 ? std::max(std::ilogb(size), HalfLeastExponent) : HalfLeastExponent;

    // The leading 1 of the mantissa carries into the exponent.
    const auto mantissa = static_cast<int>(std::nearbyint(std::ldexp(size, HalfMantissaBits - exponent)));
    // For 1.0 the exponent is 0 and the mantissa 1024, so (14 << 10) + 1024 gives 0x3C00. Below
    // the least exponent the mantissa stays under 1024, which gives a subnormal.
    return static_cast<uint16_t>(sign | (((exponent - HalfLeastExponent) << HalfMantissaBits) + mantissa));
}

float FromHalf(uint16_t bits) {
    constexpr int LeadingOne = 1 << HalfMantissaBits;
    const int exponent = (bits & HalfInfinity) >> HalfMantissaBits, mantissa = bits & (LeadingOne - 1);

    // An exponent field of 0 has no leading 1 and shares the scale of field 1.
    float size = std::ldexp(static_cast<float>(exponent ? LeadingOne + mantissa : mantissa),
        std::max(exponent - 1, 0) + HalfLeastExponent - HalfMantissaBits);
    if ((bits & HalfInfinity) == HalfInfinity) size = mantissa ? NAN : INFINITY;
    return bits & HalfSign ? -size : size;
}

bool HalfTexture::Fits(int width, int height, size_t byteCount) {
    // Dividing the byte count avoids an overflow in the product: 4 x 4 pixels need 128 bytes.
    return width > 0 && height > 0 && static_cast<uint64_t>(width) * height <= byteCount / BytesPerPixel;
}

HalfTexture* HalfTexture::Make(std::string name, int width, int height, std::span<const uint8_t> bytes) {
    if (!Fits(width, height, bytes.size())) return nullptr;

    auto* texture = Create<HalfTexture>();
    texture->name = std::move(name);
    texture->filter = TextureFilter::Point;
    texture->width = width;
    texture->height = height;

    auto at = [&](size_t offset) { return FromHalf(static_cast<uint16_t>(bytes[offset] | bytes[offset + 1] << 8)); };
    for (size_t i = 0; i < BytesPerPixel * width * height; i += BytesPerPixel)
        texture->pixels.push_back({at(i), at(i + 2), at(i + 4), at(i + 6)});
    return texture;
}

const Image& HalfTexture::GetImage() const {
    static const Image none;
    return none;
}

}
