#pragma once

#include "engine/math/Color.h"
#include "engine/ui/text/Font.h"

namespace engine {

class MeshBuilder;

// The nine alignments of content within a rectangle, row by row from the top.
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
    Ref<Font> font; // null means the default font
    int fontSize = 14;
    FontStyle fontStyle = FontStyle::Normal;
    float lineSpacing = 1; // in line heights
    bool supportRichText = true;
    TextAnchor alignment = TextAnchor::UpperLeft;
    HorizontalWrapMode horizontalOverflow = HorizontalWrapMode::Wrap;
    VerticalWrapMode verticalOverflow = VerticalWrapMode::Truncate; // Truncate hides lines that do not fit entirely
    bool resizeTextForBestFit = false; // uses the largest size from min to max at which the text fits
    int resizeTextMinSize = 10, resizeTextMaxSize = 40;
    bool operator==(const TextSettings&) const = default;
    FIELDS(font, fontSize, fontStyle, lineSpacing, supportRichText, alignment, horizontalOverflow, verticalOverflow,
        resizeTextForBestFit, resizeTextMinSize, resizeTextMaxSize)

    Font& GetFont() const { return font ? *font : Font::Default(); }
};

// Breaks a text into lines and positions its characters. Texts are UTF-8, and positions are byte offsets into the raw
// text, tags included. Lengths are in canvas units, with y up.
class TextGenerator {
public:
    struct Line {
        int start; // offset of its first character; tags between lines belong to the upper line
        int firstCharacter;
        float left = 0, width = 0; // the width excludes trailing blanks
        float top = 0, height = 0, baseLine = 0;
        float ascent = 0; // from the top to the base line
    };
    // A laid-out character, including blanks and line feeds but not tags.
    struct Character {
        int start;
        char32_t code;
        Color32 color; // valid only if hasOwnColor
        bool hasOwnColor;
        FontStyle style;
        float size;
        float x, width; // x is relative to the left end of its line
        int line;
    };

    // Lays out a text in a rectangle, unless the arguments equal those of the last call. A rectangle of width 0
    // disables wrapping.
    void Populate(std::string_view text, const Rect& area, const TextSettings& settings);

    const std::vector<Line>& Lines() const { return lines; } // at least one
    const std::vector<Character>& Characters() const { return characters; }
    int ShownLineCount() const { return shownLines; }
    int FontSizeUsed() const { return fontSize; }
    float Width() const;  // the widest line
    float Height() const; // all lines together

    // Builds one quad per visible character, with vertices upper left, upper right, lower right, lower left.
    void BuildMesh(MeshBuilder& mesh, const Color32& color, float pixelsPerUnit);
    const std::vector<int>& QuadCharacters() const { return quadCharacters; } // the character index of each quad

private:
    void ReadCharacters();
    void BreakLines(int size);
    void MeasureLines();
    void FindBestSize();
    int LargestSize(bool mayBreakWords);
    void PlaceLines();
    void AddLine(size_t firstCharacter);

    std::string text;
    Rect area;
    TextSettings settings;
    int fontSize = 0, shownLines = 0;
    bool hasBrokenWord = false;
    std::vector<Line> lines;
    std::vector<Character> characters;
    std::vector<int> quadCharacters;
};

}
