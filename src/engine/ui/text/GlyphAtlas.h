#pragma once

#include "engine/render/Texture.h"
#include "engine/scene/Destroy.h"

#include <unordered_map>

namespace engine {

// A rasterized glyph: the coverage of each pixel, bottom row first. `left` and `bottom` are the offset of its lower
// left corner from the pen position on the baseline.
struct GlyphBitmap {
    int left = 0, bottom = 0, width = 0, height = 0;
    std::vector<uint8_t> coverage;
};

// A font's glyph texture: white, with the coverage in alpha. It grows in height, and is cleared when it is full at its
// maximum size.
class GlyphAtlas {
public:
    struct Place {
        int left, bottom, width, height; // as in GlyphBitmap
        int x, y;
    };

    explicit GlyphAtlas(const std::string& fontName);
    ~GlyphAtlas() { DestroyNow(&texture); }
    GlyphAtlas(const GlyphAtlas&) = delete;

    const Place* Find(uint64_t key) const;
    const Place& Add(uint64_t key, const GlyphBitmap& bitmap);
    Texture2D& GetTexture() const { return texture; }
    int Version() const { return version; } // changes whenever existing texture coordinates become invalid

private:
    static constexpr int Width = 1024, FirstHeight = 256, MostHeight = 4096;
    static constexpr int Gap = 1; // keeps neighbouring glyphs from bleeding into each other

    Texture2D& texture;
    std::unordered_map<uint64_t, Place> places;
    int nextX = Gap, rowY = Gap, rowHeight = 0;
    int version = 0;
};

}
