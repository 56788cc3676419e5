#pragma once

#include "engine/render/Texture.h"
#include "engine/scene/Destroy.h"

#include <unordered_map>

namespace engine {

// A glyph drawn at some size: how much of each pixel it covers, the lowest row first. `left` and `bottom` lead from the
// pen on the base line to its lower left corner.
struct GlyphPicture {
    int left = 0, bottom = 0, width = 0, height = 0;
    std::vector<uint8_t> coverage;
};

// The texture in which a font keeps its glyphs, white where they cover it. It grows upwards; once it is at its largest,
// it is emptied.
class GlyphAtlas {
public:
    struct Place {
        int left, bottom, width, height; // as in GlyphPicture
        int x, y;
    };

    explicit GlyphAtlas(const std::string& fontName);
    ~GlyphAtlas() { DestroyNow(&texture); }
    GlyphAtlas(const GlyphAtlas&) = delete;

    const Place* Find(uint64_t key) const;
    const Place& Add(uint64_t key, const GlyphPicture& picture);
    Texture2D& GetTexture() const { return texture; }
    int Version() const { return version; } // another one when all texture coordinates have changed

private:
    static constexpr int Width = 1024, FirstHeight = 256, MostHeight = 4096;
    static constexpr int Gap = 1; // so that no glyph shows at the edge of another

    Texture2D& texture;
    std::unordered_map<uint64_t, Place> places;
    int nextX = Gap, rowY = Gap, rowHeight = 0;
    int version = 0;
};

}
