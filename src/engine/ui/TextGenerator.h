#pragma once

#include "engine/math/Color.h"
#include "engine/ui/Font.h"

namespace engine {

class MeshBuilder;

// The nine places of a text in its rectangle, row by row from the top.
enum class TextAnchor : int {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight,
};
enum class HorizontalWrapMode : int { Wrap, Overflow };
enum class VerticalWrapMode : int { Truncate, Overflow };

struct TextSettings {
    Ref<Font> font; // null: the default one
    int fontSize = 14;
    FontStyle fontStyle = FontStyle::Normal;
    float lineSpacing = 1; // in line heights
    bool supportRichText = true;
    TextAnchor alignment = TextAnchor::UpperLeft;
    HorizontalWrapMode horizontalOverflow = HorizontalWrapMode::Wrap;
    VerticalWrapMode verticalOverflow = VerticalWrapMode::Truncate;
    bool resizeTextForBestFit = false; // the largest size between these two at which all of it fits
    int resizeTextMinSize = 10, resizeTextMaxSize = 40;
    bool operator==(const TextSettings&) const = default;
    FIELDS(font, fontSize, fontStyle, lineSpacing, supportRichText, alignment, horizontalOverflow, verticalOverflow,
        resizeTextForBestFit, resizeTextMinSize, resizeTextMaxSize)
};

// Breaks a text into lines and places its characters. Texts are UTF-8, and all positions in them count bytes of the raw
// text, tags included. Lengths are units of the canvas.
class TextGenerator {
public:
    struct Line {
        int start;         // the first byte of the line
        float top, height; // `top` as in the coordinates of the rectangle, y up
    };
    // Everything between two places of a caret: characters that show, blanks and line feeds, but no tags.
    struct Character {
        int start; // its first byte
        int line;
        char32_t code;
        float x, width; // of its cell, from the left edge
        float size;
        FontStyle style;
        Color32 color;
        bool hasOwnColor; // from a tag
    };

    // Lays the text out in a rectangle. Nothing happens if it is the same as last time.
    void Populate(std::string_view text, const Rect& area, const TextSettings& settings);
    const std::vector<Line>& Lines() const { return lines; } // at least one
    const std::vector<Character>& Characters() const { return characters; }
    int FontSizeUsed() const { return fontSize; }

    // Quads from the upper left corner on, clockwise, one for each character that shows; `quadCharacters` then tells
    // which one.
    void BuildMesh(MeshBuilder& mesh, const Color32& color, float pixelsPerUnit);
    const std::vector<int>& QuadCharacters() const { return quadCharacters; }

    // The size of the text alone: in one line but for its line feeds, and broken at a width.
    static float PreferredWidth(std::string_view text, const TextSettings& settings);
    static float PreferredHeight(std::string_view text, float width, const TextSettings& settings);

private:
    std::string text;
    Rect area;
    TextSettings settings;
    bool isPopulated = false;
    int fontSize = 0;
    std::vector<Line> lines;
    std::vector<Character> characters;
    std::vector<int> quadCharacters;
};

}
