/*
 * Packs glyphs into the texture from left to right in rows, each as high as its highest glyph.
 * When a row goes past the image, the height doubles, or at the maximum all places are forgotten
 * and packing restarts. Both raise the version, because texture coordinates are fractions of the
 * height.
 */
#include "engine/ui/text/GlyphAtlas.h"

#include "engine/base/FindIn.h"

namespace engine {

static constexpr Color32 Uncovered{255, 255, 255, 0};

GlyphAtlas::GlyphAtlas(const std::string& fontName)
    : texture(Texture2D::Make(fontName, Image(Width, FirstHeight, Uncovered))) {}

const GlyphAtlas::Place* GlyphAtlas::Find(uint64_t key) const { return FindIn(places, key); }

const GlyphAtlas::Place& GlyphAtlas::Add(uint64_t key, const GlyphBitmap& bitmap) {
    Image& image = texture.image;
    // A bitmap too big for the texture is cropped at the right and top, so the growth below ends
    // at MostHeight at the latest.
    const int width = std::min(bitmap.width, Width - 2 * Gap), height = std::min(bitmap.height, MostHeight - 2 * Gap);

    if (nextX + width + Gap > Width) {
        rowY += rowHeight;
        nextX = Gap;
        rowHeight = 0;
    }

    if (rowY + height + Gap > image.height) {
        ++version;
        if (rowY + height + Gap > MostHeight) {
            places.clear();
            nextX = rowY = Gap;
            rowHeight = 0;
            std::fill(image.pixels.begin(), image.pixels.end(), Uncovered);
        }
        while (rowY + height + Gap > image.height) image.height *= 2;
        // The width never changes, so existing pixels keep their positions.
        image.pixels.resize(static_cast<size_t>(image.width) * static_cast<size_t>(image.height), Uncovered);
    }

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            image(nextX + x, rowY + y).a = bitmap.coverage[static_cast<size_t>(y * bitmap.width + x)];

    const Place place{bitmap.left, bitmap.bottom, width, height, nextX, rowY};
    nextX += width + Gap;
    rowHeight = std::max(rowHeight, height + Gap);
    return places[key] = place;
}

}
