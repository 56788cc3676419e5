#pragma once

#include "engine/base/Event.h"
#include "engine/math/Shapes.h"
#include "engine/scene/EngineObject.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Texture2D;

enum class FontStyle : int { Normal = 0, Bold = 1, Italic = 2, BoldAndItalic = 3 };

// Lengths in units of text of size 1. They are the same at every size, so a text breaks its lines alike on all screens.
struct GlyphMetrics {
    float advance = 0;
    bool isMissing = false; // no file of the font has the character: a box stands for it
};

// A character as it stands in the font's texture.
struct Glyph {
    Rect box; // relative to the pen on the base line, in units of text of size 1
    Rect uv;  // empty for what shows nothing, such as a blank
};

// Characters as pictures, in one texture that grows with what has been asked for.
class Font : public NamedObject {
    TYPE(Font, NamedObject)
public:
    // The first file that has a character shows it. Null, with the reason in the log, if the first file can't be read.
    static Font* FromFiles(std::string name, const std::vector<std::string>& files);
    // Made for exact tests: half the size wide, and the whole size for Chinese, Japanese, Korean and full-width
    // characters; one size high; every character a box.
    static Font& Metric();
    // What texts use that name no other: Latin, Greek, Cyrillic, Chinese and more.
    static Font& Default();

    Font();
    ~Font() override;

    float Ascent() const { return ascent; }   // of a line above its base line,
    float Descent() const { return descent; } // and below it, both positive
    GlyphMetrics MetricsOf(char32_t character, FontStyle style);
    // Draws it into the texture if it is not there yet. `pixelSize` is how large it will be on the screen.
    const Glyph& Find(char32_t character, int pixelSize, FontStyle style);
    bool Has(char32_t character) const;
    // Keeps characters in the texture, also when it is built anew.
    void Request(std::string_view text, int pixelSize, FontStyle style);

    Texture2D& GetTexture() const;
    Event<> textureRebuilt; // every character has moved in the texture

private:
    struct Files;
    struct Atlas;
    std::unique_ptr<Files> files; // none: the metric font
    std::unique_ptr<Atlas> atlas;
    float ascent = 0.8f, descent = 0.2f;
};

}
