#pragma once

#include "engine/math/Color.h"
#include "engine/ui/text/Font.h"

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
    VerticalWrapMode verticalOverflow = VerticalWrapMode::Truncate; // lines that do not wholly fit are not shown
    bool resizeTextForBestFit = false; // the largest size between these two at which all of it fits
    int resizeTextMinSize = 10, resizeTextMaxSize = 40;
    bool operator==(const TextSettings&) const = default;
    FIELDS(font, fontSize, fontStyle, lineSpacing, supportRichText, alignment, horizontalOverflow, verticalOverflow,
        resizeTextForBestFit, resizeTextMinSize, resizeTextMaxSize)

    Font& GetFont() const { return font ? *font : Font::Default(); }
};

// Breaks a text into lines and places its characters. Texts are UTF-8, and all positions in them count bytes of the raw
// text, tags included. Lengths are units of the canvas, y up.
class TextGenerator {
public:
    struct Line {
        int start; // its first character; tags between two lines belong to the upper one
        int firstCharacter;
        float left, width; // without blanks at its end
        float top, height, baseLine;
    };
    // What a caret can stand before and behind: all but tags.
    struct Character {
        int start;
        char32_t code;
        Color32 color; // if a tag gives one; `hasOwnColor`
        bool hasOwnColor;
        FontStyle style;
        float size;
        float x, width; // from the left end of its line
        int line;
    };

    // Lays a text out in a rectangle. Nothing is done if all is as it was last time. A rectangle without width breaks
    // no lines.
    void Populate(std::string_view text, const Rect& area, const TextSettings& settings);

    const std::vector<Line>& Lines() const { return lines; } // at least one
    const std::vector<Character>& Characters() const { return characters; }
    int ShownLineCount() const { return shownLines; }
    int FontSizeUsed() const { return fontSize; }
    float Width() const;  // of the widest line
    float Height() const; // of all lines

    // One quad for each character that can be seen: upper left, upper right, lower right, lower left.
    void BuildMesh(MeshBuilder& mesh, const Color32& color, float pixelsPerUnit);
    const std::vector<int>& QuadCharacters() const { return quadCharacters; } // which one each quad shows

private:
    void ReadCharacters();
    void BreakLines(int size);
    void FindBestSize();
    void PlaceLines();
    void AddLine(size_t firstCharacter);

    std::string text;
    Rect area;
    TextSettings settings;
    int fontSize = 0, shownLines = 0;
    std::vector<Line> lines;
    std::vector<Character> characters;
    std::vector<int> quadCharacters;
};

}
