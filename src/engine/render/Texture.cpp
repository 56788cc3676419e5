/*
 * Registers the texture types and implements their sizes, smaller levels and pixel reads. Reduce
 * is the step behind GetPixels: it takes the full image and averages it down to the size that
 * MipSize gives for the requested level. Levels are worked out afresh on each read, not stored.
 */
#include "engine/render/Texture.h"

#include <bit>

namespace engine {

REGISTER(Texture)
REGISTER(Texture2D)
REGISTER(RenderTexture)

int Texture::MipCount() const {
    // A 256 by 64 texture has 9 levels, since 256 takes nine bits: the long side halves from 256
    // down to 1.
    const auto side = static_cast<unsigned>(std::max({Width(), Height(), 1}));
    return mipMaps ? static_cast<int>(std::bit_width(side)) : 1;
}

Vector2Int Texture::MipSize(int mip) const {
    mip = std::clamp(mip, 0, MipCount() - 1);
    if (mip == 0) return {Width(), Height()};
    return {std::max(Width() >> mip, 1), std::max(Height() >> mip, 1)};
}

// Each texel of the level is the mean of the texels that it covers.
std::vector<Color> Texture::Reduce(std::vector<Color> level0, int mip) const {
    const Vector2Int full = MipSize(0), size = MipSize(mip);
    if (size == full) return level0;

    std::vector<Color> sums(static_cast<size_t>(size.x) * size.y, Color::Clear);
    std::vector<int> counts(sums.size());
    for (int64_t y = 0; y < full.y; ++y)
        for (int64_t x = 0; x < full.x; ++x) {
            // Integer division picks the target: from 5 columns to 2, columns 0 to 2 go to texel
            // 0, columns 3 and 4 to texel 1.
            const auto texel = static_cast<size_t>(y * size.y / full.y * size.x + x * size.x / full.x);
            sums[texel] = sums[texel] + level0[static_cast<size_t>(y * full.x + x)];
            ++counts[texel];
        }

    for (size_t i = 0; i < sums.size(); ++i) sums[i] = sums[i] * (1.0f / std::max(counts[i], 1));
    return sums;
}

Color Texture2D::GetPixel(int x, int y) const {
    // Checked first because clamping needs an upper bound of at least 0.
    if (image.pixels.empty()) return Color::Black;
    return image(std::clamp(x, 0, image.width - 1), std::clamp(y, 0, image.height - 1));
}

std::vector<Color> Texture2D::GetPixels(int mip) const {
    return Reduce({image.pixels.begin(), image.pixels.end()}, mip);
}

Texture2D& Texture2D::Make(std::string name, Image image) {
    Texture2D& texture = *Create<Texture2D>();
    texture.name = std::move(name);
    texture.image = std::move(image);
    return texture;
}

Texture2D& Texture2D::Gray() {
    static Ref<Texture2D> texture;
    if (!texture) texture = &Make("Gray", Image(1, 1, Color::Gray));
    return *texture;
}

RenderTexture& RenderTexture::Make(std::string name, int width, int height) {
    RenderTexture& texture = *Create<RenderTexture>();
    texture.name = std::move(name);
    texture.image = Image(width, height);
    return texture;
}

}
