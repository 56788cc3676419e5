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
struct GlyphPicture;

enum class FontStyle : int { Normal = 0, Bold = 1, Italic = 2, BoldAndItalic = 3 };

// A character as it stands in the font's texture.
struct Glyph {
    Rect box; // relative to the pen on the base line, for text of size 1
    Rect uv;  // both without size if there is nothing to see
};

// Shows characters, through one texture that fills with what has been asked for. Lengths are those of text of size 1:
// they grow evenly with it, so that a text breaks its lines alike on every screen.
class Font : public NamedObject {
    TYPE(Font, NamedObject)
public:
    // Each character is shown by the first file that has it, else by the default font. Null, with the reason in the
    // log, if a file can't be read.
    static Font* FromFiles(std::string name, const std::vector<std::string>& files);
    static Font* FromBytes(std::string name, std::string file); // one file, read before; null if it is damaged
    // Made for exact tests: a line is 1 high, a character 0.5 wide or, if it is Chinese, Japanese, Korean or
    // full-width, 1. Every character shows as a box.
    static Font& Metric();
    // What texts use that name no font. Has Latin, Greek, Cyrillic, Chinese, Japanese and more.
    static Font& Default();

    Font();
    ~Font() override;

    float Ascent() const { return ascent; }   // of a line above its base line,
    float Descent() const { return descent; } // and below it; both positive
    bool Has(char32_t character);
    float Advance(char32_t character, FontStyle style = FontStyle::Normal); // a character it lacks is a box, 1 wide

    // Draws it into the texture if it is not there. `pixelSize` is how large the text will be on the screen.
    Glyph Find(char32_t character, int pixelSize, FontStyle style = FontStyle::Normal);
    void Request(std::string_view text, int pixelSize, FontStyle style = FontStyle::Normal);
    Texture2D& GetTexture() const;
    int TextureVersion() const; // another one once all texture coordinates have changed;
    Event<> textureRebuilt;     // raised at the same time

private:
    struct Source {                  // of a character
        FT_FaceRec_* face = nullptr; // none: a box stands for it
        uint32_t glyph = 0;
        float advance = 1;
    };
    const Source& Look(char32_t character);
    GlyphPicture Draw(char32_t character, int pixelSize, FontStyle style);

    bool AddFace(FT_FaceRec_* face); // false if it has no outlines
    void Finish(std::string newName);

    std::string bytes;               // of the font file, if it came as such
    std::vector<FT_FaceRec_*> faces; // none: the metric font
    std::unordered_map<char32_t, Source> sources;
    std::unique_ptr<GlyphAtlas> atlas;
    float ascent = 0.8f, descent = 0.2f;
};

// Characters as wide as a line is high; a line may be broken before and after each of them.
bool IsWide(char32_t character);

}
