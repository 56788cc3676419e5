/*
 * Turns a text into characters, lines and finally a mesh. Populate reads the characters with their
 * tag styles, breaks them into lines, measures these and places them in the rectangle, and skips
 * the steps whose input is unchanged. BuildMesh needs that result and fetches the glyphs from the
 * font. Best fit runs the line breaking repeatedly, so each run rebuilds the lines and character
 * positions from scratch.
 */
#include "engine/ui/text/TextGenerator.h"

#include "engine/base/Utf8.h"
#include "engine/ui/graphics/MeshBuilder.h"
#include "engine/ui/text/RichText.h"

namespace engine {

static constexpr float Tolerance = 0.01f; // lets a text fit into exactly its preferred size

static bool IsBlank(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000; }

void TextGenerator::Populate(std::string_view newText, const Rect& newArea, const TextSettings& newSettings) {
    // A finished layout has at least one line, so an empty list means that nothing has been laid
    // out yet, even if the text is empty.
    const bool isSameText = !lines.empty() && text == newText && settings == newSettings;
    if (isSameText && area == newArea) return;

    // Line breaks depend only on the width, so a moved or higher rectangle just needs its lines
    // placed again. Best fit also depends on the height.
    const bool areSameLines = isSameText && area.width == newArea.width && !settings.resizeTextForBestFit;
    area = newArea;
    if (!areSameLines) {
        text = newText;
        settings = newSettings;
        ReadCharacters();
        if (settings.resizeTextForBestFit) FindBestSize();
        else BreakLines(settings.fontSize);
    }
    PlaceLines();
}

void TextGenerator::ReadCharacters() {
    characters.clear();
    RichText tags;
    std::string_view rest = text;
    while (!rest.empty()) {
        const size_t tag = settings.supportRichText ? tags.TakeTag(rest) : 0;
        if (tag) {
            rest.remove_prefix(tag);
            continue;
        }

        Character& character = characters.emplace_back();
        // The offset counts the bytes already consumed, tags included: in "<b>Hi", the H starts at
        // 3.
        character.start = static_cast<int>(text.size() - rest.size());
        character.code = TakeCharacter(rest);
        const RichText::Style& style = tags.Now();
        character.hasOwnColor = style.color.has_value();
        if (style.color) character.color = *style.color;
        character.style = static_cast<FontStyle>(
            static_cast<int>(settings.fontStyle) | (style.isBold ? 1 : 0) | (style.isItalic ? 2 : 0));
        character.size = style.size;
    }
}

// A line may start behind the last character, when the text is empty or ends in a line feed. It
// then starts at the end of the text.
void TextGenerator::AddLine(size_t firstCharacter) {
    const bool isAtEnd = firstCharacter == characters.size();
    lines.push_back(
        {isAtEnd ? static_cast<int>(text.size()) : characters[firstCharacter].start, static_cast<int>(firstCharacter)});
}

// Greedy line breaking. A line breaks after the last blank or next to the last wide character; a word that is longer
// than the line breaks anywhere.
void TextGenerator::BreakLines(int size) {
    fontSize = size;
    Font& font = settings.GetFont();
    const bool isBroken = settings.horizontalOverflow == HorizontalWrapMode::Wrap && area.width > 0;
    const float end = isBroken ? area.width + Tolerance : std::numeric_limits<float>::infinity();
    const float blank = font.Advance(' ');

    lines.clear();
    hasBrokenWord = false;
    AddLine(0);
    size_t lineStart = 0, lastBreak = 0;
    float x = 0;
    for (size_t i = 0; i < characters.size(); ++i) {
        Character& c = characters[i];
        const float scale = c.size > 0 ? c.size : static_cast<float>(size);
        c.width = (c.code == '\t' ? 4 * blank : c.code < ' ' ? 0 : font.Advance(c.code, c.style)) * scale;
        if (i > lineStart) {
            const char32_t before = characters[i - 1].code;
            // A blank never starts a new line by itself, so blanks stay at the end of the upper
            // line, even beyond its width.
            if (!IsBlank(c.code) && (IsBlank(before) || IsWide(before) || IsWide(c.code))) lastBreak = i;
        }

        // The part of a word that moves to the next line may still be too long together with this character.
        while (x + c.width > end && i > lineStart && !IsBlank(c.code) && c.code != '\n') {
            // With characters 5 wide and a line of 20, "ab cd" overflows at the d. The last break
            // is at the c, so c moves to x = 0 on the new line and d follows at 5. If no break
            // lies within the line, it breaks right before this character. A single character that
            // is too wide stays, since then i equals lineStart.
            const bool isBetweenWords = lastBreak > lineStart;
            const size_t next = isBetweenWords ? lastBreak : i;
            hasBrokenWord = hasBrokenWord || !isBetweenWords;
            AddLine(next);
            lineStart = next;
            x = 0;
            for (size_t j = next; j < i; ++j) {
                characters[j].x = x;
                characters[j].line = static_cast<int>(lines.size()) - 1;
                x += characters[j].width;
            }
        }

        c.x = x;
        c.line = static_cast<int>(lines.size()) - 1;
        x += c.width;
        if (c.code == '\n') {
            AddLine(i + 1);
            lineStart = i + 1;
            x = 0;
        }
    }
    MeasureLines();
}

void TextGenerator::MeasureLines() {
    const Font& font = settings.GetFont();
    const auto ordinary = static_cast<float>(fontSize);
    // Line spacing scales the height but not the ascent, so extra room appears below the
    // characters.
    const float lineHeight = (font.Ascent() + font.Descent()) * settings.lineSpacing;
    for (size_t i = 0; i < lines.size(); ++i) {
        Line& line = lines[i];
        const size_t next = i + 1 < lines.size() ? static_cast<size_t>(lines[i + 1].firstCharacter) : characters.size();
        float largest = 0;
        for (size_t j = static_cast<size_t>(line.firstCharacter); j < next; ++j) {
            const Character& c = characters[j];
            largest = std::max(largest, c.size > 0 ? c.size : ordinary);
            // The last character that is not blank decides the width. Lines arrive here with width
            // 0, which a line of blanks keeps.
            if (!IsBlank(c.code) && c.code != '\n') line.width = c.x + c.width;
        }
        // An empty line has no character to take a size from, but still needs a height.
        if (largest == 0) largest = ordinary;
        line.height = largest * lineHeight;
        line.ascent = largest * font.Ascent();
    }
}

// Words stay whole, unless one is too long for the line even at the smallest size.
void TextGenerator::FindBestSize() {
    // The search leaves the lines of the last size it tried, so they are broken again at the size
    // it returns. If a word is still broken then, not even the smallest size kept it whole.
    BreakLines(LargestSize(false));
    if (hasBrokenWord) BreakLines(LargestSize(true));
}

// A binary search that expects every size below a fitting one to fit as well. The minimum is
// returned untested if nothing larger fits.
int TextGenerator::LargestSize(bool mayBreakWords) {
    int low = std::max(settings.resizeTextMinSize, 1), high = std::max(settings.resizeTextMaxSize, low);
    while (low < high) {
        // Rounding up is needed for progress: with 10 and 11 left, rounding down would try 10
        // forever.
        const int middle = low + (high - low + 1) / 2;
        BreakLines(middle);
        const bool fits = Height() <= area.height + Tolerance && Width() <= area.width + Tolerance;
        if (fits && (mayBreakWords || !hasBrokenWord)) low = middle;
        else high = middle - 1;
    }
    return low;
}

float TextGenerator::Width() const {
    float width = 0;
    for (const Line& line : lines) width = std::max(width, line.width);
    return width;
}
float TextGenerator::Height() const {
    float height = 0;
    for (const Line& line : lines) height += line.height;
    return height;
}

// Aligns the visible lines as a block in the rectangle. Truncated lines continue below it.
void TextGenerator::PlaceLines() {
    float height = 0;
    shownLines = 0;
    for (const Line& line : lines) {
        // Counting stops at the first line that doesn't fit, and shownLines is 0 if that is the
        // first line of all.
        if (settings.verticalOverflow == VerticalWrapMode::Truncate && height + line.height > area.height + Tolerance)
            break;
        height += line.height;
        ++shownLines;
    }

    const int anchor = static_cast<int>(settings.alignment);
    // LowerCenter is 7, which gives column 0.5 and row 1. In a height of 100, a block of 40 then
    // starts 60 below the top and ends at the bottom edge.
    const float column = static_cast<float>(anchor % 3) / 2, row = static_cast<float>(anchor / 3) / 2;
    float top = area.y + area.height - (area.height - height) * row;
    for (Line& line : lines) {
        line.left = area.x + (area.width - line.width) * column;
        line.top = top;
        line.baseLine = top - line.ascent;
        top -= line.height;
    }
}

void TextGenerator::BuildMesh(MeshBuilder& mesh, const Color32& color, float pixelsPerUnit) {
    Font& font = settings.GetFont();

    // Adding a glyph can invalidate the texture coordinates of the others, so build again if that happens. The rounds
    // are limited, because a huge text may never fit into the texture.
    int version = -1;
    bool isOneColored = true;
    // The atlas counts its versions up from 0, so -1 makes the first round run.
    for (int round = 0; round < 3 && font.TextureVersion() != version; ++round) {
        version = font.TextureVersion();
        mesh.Clear();
        quadCharacters.clear();
        for (size_t i = 0; i < characters.size(); ++i) {
            const Character& c = characters[i];
            // Characters are in line order, so all the following ones are hidden too.
            if (c.line >= shownLines) break;
            if (IsBlank(c.code) || c.code < ' ') continue;
            const float size = c.size > 0 ? c.size : static_cast<float>(fontSize);
            // The glyph is rasterized for screen pixels, but its box is for size 1 and is scaled
            // by the size in canvas units. The pixel density thus changes the sharpness and not
            // the layout.
            const Glyph glyph = font.Find(c.code, ToInteger<int>(size * pixelsPerUnit + 0.5f), c.style);
            if (glyph.box.width <= 0) continue;

            Color32 own = c.hasOwnColor ? c.color : color;
            isOneColored = isOneColored && !c.hasOwnColor;
            // The alpha of the whole text also fades characters with their own color: 128 and 128
            // give 64.
            if (c.hasOwnColor) own.a = static_cast<uint8_t>(own.a * color.a / 255);

            const Line& line = lines[static_cast<size_t>(c.line)];
            const Vector2 pen{line.left + c.x, line.baseLine}, a = pen + glyph.box.Min() * size,
                                                               b = a + glyph.box.Size() * size;
            // Both lists of corners below must keep the same order, or the glyph would appear
            // flipped.
            const Vector2 s = glyph.uv.Min(), t = glyph.uv.Max();
            mesh.AddQuad({{a.x, b.y}, b, {b.x, a.y}, a}, own, {{s.x, t.y}, t, {t.x, s.y}, s});
            quadCharacters.push_back(static_cast<int>(i));
        }
    }
    if (isOneColored) mesh.MarkOneColored();
}

}
