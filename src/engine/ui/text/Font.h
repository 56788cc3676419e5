#pragma once

#include "engine/base/Event.h"
#include "engine/math/Shapes.h"
#include "engine/scene/EngineObject.h"

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

struct FT_FaceRec_;

namespace engine {

class GlyphAtlas;
class Texture2D;
struct GlyphBitmap;

enum class FontStyle : int { Normal = 0, Bold = 1, Italic = 2, BoldAndItalic = 3 };

// A character's image in the font's texture.
struct Glyph {
    Rect box; // relative to the pen position on the baseline, at font size 1
    Rect uv;  // box and uv are empty for an invisible character
};

// A dynamic font that rasterizes glyphs into one texture on demand. Metrics are given for font size 1 and scale
// linearly, so that lines break in the same places on every screen.
class Font : public NamedObject {
    TYPE(Font, NamedObject)
public:
    // Each character comes from the first file that has it, or else from the default font. Logs the reason and returns
    // null if a file is unreadable.
    static Font* FromFiles(std::string name, const std::vector<std::string>& files);
    static Font* FromBytes(std::string name, std::string file); // takes the file's contents; null if damaged
    // A font with exact metrics, for tests: lines are 1 high, CJK and full-width characters 1 wide, and all others 0.5.
    // Every character is drawn as a box.
    static Font& Metric();
    // The font of texts that name no font. It covers Latin, Greek, Cyrillic, Chinese, Japanese and more.
    static Font& Default();

    Font();
    ~Font() override;

    float Ascent() const { return ascent; }   // line height above the baseline
    float Descent() const { return descent; } // line height below the baseline, as a positive number
    bool Has(char32_t character);
    float Advance(char32_t character, FontStyle style = FontStyle::Normal); // a missing character is a box of width 1

    // Returns a glyph, rasterizing it if needed. `pixelSize` is the font size in screen pixels.
    Glyph Find(char32_t character, int pixelSize, FontStyle style = FontStyle::Normal);
    void Request(std::string_view text, int pixelSize, FontStyle style = FontStyle::Normal);
    Texture2D& GetTexture() const;
    int TextureVersion() const; // changes whenever existing texture coordinates become invalid
    Event<> textureRebuilt;     // raised when TextureVersion changes

private:
    struct Source {                  // where a character's outline comes from
        FT_FaceRec_* face = nullptr; // null draws a box
        uint32_t glyph = 0;
        float advance = 1;
    };
    const Source& FindSource(char32_t character);
    GlyphBitmap Draw(char32_t character, int pixelSize, FontStyle style);

    bool AddFace(FT_FaceRec_* face); // returns false if the face is null or not scalable
    void Finish(std::string newName);

    std::string bytes;               // the font file, if loaded by FromBytes
    std::vector<FT_FaceRec_*> faces; // empty for the metric font
    std::unordered_map<char32_t, Source> sources;
    std::unique_ptr<GlyphAtlas> atlas;
    float ascent = 0.8f, descent = 0.2f;
};

// Returns true for CJK and full-width characters. A line may break before and after each of them.
bool IsWide(char32_t character);

}
