/*
 * Loads outline fonts through FreeType and turns their characters into glyphs in a shared texture.
 * A font is built by adding faces and then finishing it, which sets the line metrics and creates
 * the atlas. FindSource picks the face for a character and caches the choice; Advance, Has and
 * Draw all rely on it. Find serves a glyph from the atlas, or draws and adds it first, and raises
 * textureRebuilt when that invalidates earlier texture coordinates.
 */
#include "engine/ui/text/Font.h"

#include "engine/base/Log.h"
#include "engine/base/Utf8.h"
#include "engine/ui/text/GlyphAtlas.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace engine {

REGISTER(Font)

// Bold and italic are synthesized: bold thickens the outline by BoldGrowth, and italic shears it by Slant.
static constexpr float BoldGrowth = 1 / 24.0f, Slant = 0.2f;

Font::Font() = default;
Font::~Font() {
    for (FT_Face face : faces) FT_Done_Face(face);
}

// The library is created at the first call and shared by all fonts, since faces can only be made
// from a library.
static FT_Library FontLibrary() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// A face that isn't scalable is still stored, so that the destructor releases it when the caller
// deletes the rejected font.
bool Font::AddFace(FT_Face face) {
    if (face) faces.push_back(face);
    return face && FT_IS_SCALABLE(face);
}

// Only the first face sets the line metrics, so characters taken from later faces don't change the
// line height. Without faces, the defaults of 0.8 and 0.2 remain and add up to a line height of 1.
void Font::Finish(std::string newName) {
    name = std::move(newName);
    if (!faces.empty()) {
        const FT_Face first = faces[0];
        ascent = static_cast<float>(first->ascender) / first->units_per_EM;
        descent = static_cast<float>(-first->descender) / first->units_per_EM;
    }
    atlas = std::make_unique<GlyphAtlas>(name);
}

Font* Font::FromFiles(std::string name, const std::vector<std::string>& files) {
    Font* font = Create<Font>();
    for (const std::string& file : files) {
        FT_Face face = nullptr;
        FT_New_Face(FontLibrary(), file.c_str(), 0, &face);
        if (font->AddFace(face)) continue;
        log::Error("the font file '" + file + "' can't be read");
        delete font;
        return nullptr;
    }

    font->Finish(std::move(name));
    return font;
}

Font* Font::FromBytes(std::string name, std::string file) {
    Font* font = Create<Font>();
    // FreeType reads from this memory for as long as the face exists and makes no copy, so the
    // bytes must be in their final place before the face is opened. The destructor closes the
    // faces before the member is destroyed.
    font->bytes = std::move(file);

    FT_Face face = nullptr;
    FT_New_Memory_Face(FontLibrary(), reinterpret_cast<const FT_Byte*>(font->bytes.data()),
        static_cast<FT_Long>(font->bytes.size()), 0, &face);
    if (!font->AddFace(face)) {
        delete font;
        return nullptr;
    }

    font->Finish(std::move(name));
    return font;
}

Font& Font::Metric() {
    static Font& font = *FromFiles("Metric", {});
    return font;
}

// If either file fails to load, FromFiles returns null and the metric font takes over, so callers
// always get a font.
Font& Font::Default() {
    static Font& font = []() -> Font& {
        const std::string folder = "/usr/share/fonts/truetype/";
        Font* found =
            FromFiles("Default", {folder + "dejavu/DejaVuSans.ttf", folder + "droid/DroidSansFallbackFull.ttf"});
        return found ? *found : Metric();
    }();
    return font;
}

bool IsWide(char32_t c) {
    static constexpr char32_t Ranges[][2] = {{0x1100, 0x115f}, {0x2e80, 0xa4cf}, {0xac00, 0xd7a3}, {0xf900, 0xfaff},
        {0xfe30, 0xfe4f}, {0xff01, 0xff60}, {0xffe0, 0xffe6}, {0x20000, 0x3ffff}};
    for (auto& [first, last] : Ranges)
        if (c >= first && c <= last) return true;
    return false;
}

// Failures are cached as well: a character found nowhere keeps a null face and is not searched for
// again. References into the map stay valid when it grows, so the result can be held while other
// characters are added.
const Font::Source& Font::FindSource(char32_t character) {
    auto [found, isNew] = sources.try_emplace(character);
    Source& source = found->second;
    if (!isNew) return source;

    if (faces.empty() && !IsWide(character)) source.advance = 0.5f;
    for (FT_Face face : faces) {
        source.glyph = FT_Get_Char_Index(face, character);
        // Index 0 means that the face lacks the character. FT_LOAD_NO_SCALE yields font units, so
        // dividing the advance by units_per_EM gives it for size 1: 1229 units of 2048 become
        // about 0.6.
        if (!source.glyph || FT_Load_Glyph(face, source.glyph, FT_LOAD_NO_SCALE)) continue;
        source.face = face;
        source.advance = static_cast<float>(face->glyph->metrics.horiAdvance) / face->units_per_EM;
        return source;
    }
    // The default font must not ask itself, or the search would recurse without end. The copied
    // source may point to a face owned by the default font.
    if (!faces.empty() && this != &Default()) source = Default().FindSource(character);
    return source;
}

// This is also true for a character that only the default font supplies, because FindSource falls
// back to it.
bool Font::Has(char32_t character) { return faces.empty() || FindSource(character).face; }

static bool IsBold(FontStyle style) { return static_cast<int>(style) & static_cast<int>(FontStyle::Bold); }
static bool IsItalic(FontStyle style) { return static_cast<int>(style) & static_cast<int>(FontStyle::Italic); }

// Bold widens the advance by the same share of the size as Draw thickens the outline, so bold
// characters don't run together. Boxes are not thickened.
float Font::Advance(char32_t character, FontStyle style) {
    const Source& source = FindSource(character);
    return source.advance + (source.face && IsBold(style) ? BoldGrowth : 0);
}

// Draws a hollow box slightly smaller than the character's cell.
static GlyphBitmap DrawBox(float advance, int pixelSize) {
    GlyphBitmap box;
    // At 32 pixels and an advance of 0.5, the line is 2 thick and the box 12 wide and 22 high,
    // which leaves a margin of 2 on both sides. The bottom stays 0, so the box stands on the
    // baseline.
    const int line = std::max(1, pixelSize / 16);
    box.left = line;
    box.width = std::max(ToInteger<int>(advance * static_cast<float>(pixelSize)) - 2 * line, 1);
    box.height = std::max(pixelSize * 7 / 10, 1);

    for (int y = 0; y < box.height; ++y)
        for (int x = 0; x < box.width; ++x) {
            const bool isEdge = std::min({x, y, box.width - 1 - x, box.height - 1 - y}) < line;
            box.coverage.push_back(isEdge ? 255 : 0);
        }
    return box;
}

GlyphBitmap Font::Draw(char32_t character, int pixelSize, FontStyle style) {
    const Source& source = FindSource(character);
    if (!source.face) return character == ' ' ? GlyphBitmap() : DrawBox(source.advance, pixelSize);

    FT_Set_Pixel_Sizes(source.face, 0, static_cast<FT_UInt>(pixelSize));
    // Hinting would distort the outline at small sizes, away from the linear metrics. Embedded
    // bitmaps are refused because the steps below need an outline.
    if (FT_Load_Glyph(source.face, source.glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return {};

    const FT_GlyphSlot slot = source.face->glyph;
    if (IsBold(style))
        FT_Outline_Embolden(&slot->outline, std::lround(static_cast<float>(pixelSize) * 64 * BoldGrowth));
    // The matrix is in 16.16 fixed point and moves each point right by 0.2 of its height, so the
    // baseline stays in place and a point 10 pixels above it moves by 2.
    if (IsItalic(style)) {
        const FT_Matrix lean{0x10000, std::lround(Slant * 0x10000), 0, 0x10000};
        FT_Outline_Transform(&slot->outline, &lean);
    }

    // Without a limit, a damaged font could ask for a bitmap of a gigabyte.
    constexpr FT_Pos LongestSide = 4096 * 64; // In 64ths of a pixel.
    FT_BBox bounds;
    FT_Outline_Get_CBox(&slot->outline, &bounds);
    if (std::max(bounds.xMax - bounds.xMin, bounds.yMax - bounds.yMin) > LongestSide) return {};
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return {};

    const FT_Bitmap& bitmap = slot->bitmap;
    GlyphBitmap glyph;
    glyph.width = static_cast<int>(bitmap.width);
    glyph.height = static_cast<int>(bitmap.rows);
    glyph.left = slot->bitmap_left;
    // bitmap_top is the distance from the baseline up to the top row. With a top of 10 and a
    // height of 13, the bottom is -3.
    glyph.bottom = slot->bitmap_top - glyph.height;
    // FreeType stores the top row first here, while GlyphBitmap wants the bottom row first. Rows
    // are pitch bytes apart, which can exceed the width.
    for (int y = glyph.height - 1; y >= 0; --y) {
        const uint8_t* row = bitmap.buffer + y * bitmap.pitch;
        glyph.coverage.insert(glyph.coverage.end(), row, row + glyph.width);
    }
    return glyph;
}

Glyph Font::Find(char32_t character, int pixelSize, FontStyle style) {
    // Larger text reuses the glyph of 500 pixels and stretches it, as the box is divided by the
    // limited size.
    pixelSize = std::clamp(pixelSize, 1, 500);
    // The size, style and character occupy separate bits: a bold 'A' at 16 pixels gives
    // 0x100100000041.
    const uint64_t key = static_cast<uint64_t>(pixelSize) << 40 | static_cast<uint64_t>(style) << 32 | character;
    const GlyphAtlas::Place* place = atlas->Find(key);
    if (!place) {
        const int version = atlas->Version();
        place = &atlas->Add(key, Draw(character, pixelSize, style));
        if (atlas->Version() != version) {
            textureRebuilt.Raise();
            // Handlers of the event may use this font themselves, so the place is looked up again.
            place = atlas->Find(key);
        }
    }

    auto scaled = [&](float scaleX, float scaleY, int x, int y) {
        return Rect{static_cast<float>(x) / scaleX, static_cast<float>(y) / scaleY,
            static_cast<float>(place->width) / scaleX, static_cast<float>(place->height) / scaleY};
    };
    const float size = static_cast<float>(pixelSize);
    // The size is read after Add, which may have made the texture higher.
    const Vector2 texture = GetTexture().Size();
    return {scaled(size, size, place->left, place->bottom), scaled(texture.x, texture.y, place->x, place->y)};
}

void Font::Request(std::string_view text, int pixelSize, FontStyle style) {
    while (!text.empty()) Find(TakeCharacter(text), pixelSize, style);
}

Texture2D& Font::GetTexture() const { return atlas->GetTexture(); }
int Font::TextureVersion() const { return atlas->Version(); }

}
