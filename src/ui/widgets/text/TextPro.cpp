#include "ui/widgets/text/TextPro.h"

#include "engine/base/Utf8.h"

namespace morvane {

REGISTER(TextPro)

static std::u32string ReadMarks(std::string_view list) {
    constexpr std::u32string_view Syntax = U"()|[]";

    std::u32string marks;
    while (!list.empty()) {
        const char32_t character = TakeCharacter(list);
        if (character == '\\' && !list.empty()) marks += TakeCharacter(list);
        else if (Syntax.find(character) == Syntax.npos) marks += character;
    }
    return marks;
}

// Returns the offset at which the next line feed goes, or nullopt if no character can move down.
static std::optional<size_t> FindBreak(std::string_view text, const TextGenerator& layout, std::u32string_view marks) {
    const auto& lines = layout.Lines();
    const auto& characters = layout.Characters();
    const auto isMark = [&](int index) { return marks.find(characters[index].code) != marks.npos; };

    std::optional<size_t> found;
    for (size_t i = 1; i < lines.size() && lines[i].firstCharacter < std::ssize(characters); ++i) {
        const int above = lines[i - 1].firstCharacter, first = lines[i].firstCharacter;
        if (!isMark(first) || characters[first - 1].code == '\n') continue;

        // A line keeps its first character, which also makes the passes end.
        int moved = first - 1;
        while (moved > above && isMark(moved)) --moved;
        if (moved == above) continue;

        // A character that takes marks or tags along goes first. Of the others, the last one does.
        found = characters[moved].start;
        std::string_view trail = text.substr(*found, lines[i].start - *found);
        TakeCharacter(trail);
        if (!trail.empty()) break;
    }
    return found;
}

void TextPro::InsertBreaks() {
    constexpr size_t MostBytes = 4 << 20; // in all layouts together

    const std::u32string marks = ReadMarks(cnMarkList);
    text = m_strPlain;
    for (size_t bytes = 0; bytes < MostBytes; bytes += text.size()) {
        const auto place = FindBreak(text, Layout(), marks);
        if (!place) break;
        text.insert(*place, 1, '\n');
    }
}

void TextPro::SetVerticesDirty() {
    if (text != m_strBroken && text != m_strPlain) {
        m_strPlain = text;
        m_BrokenFor.reset();
    }

    const Vector2 size = GetRect().Size();
    if (m_BrokenFor && m_BrokenFor->size == size && m_BrokenFor->settings == Settings() &&
        m_BrokenFor->marks == cnMarkList) {
        text = m_strBroken;
    } else {
        InsertBreaks();
        m_strBroken = text;
        m_BrokenFor = {size, Settings(), cnMarkList};
    }
    UIText::SetVerticesDirty();
}

// The preferred width is that of the owner's text, or a fitter would keep the width that the breaks were made for.
LayoutSizes TextPro::GetLayoutSizes(Axis axis) const {
    m_bMeasuringWidth = axis == Axis::Horizontal && text == m_strBroken;
    const LayoutSizes sizes = UIText::GetLayoutSizes(axis);
    m_bMeasuringWidth = false;
    return sizes;
}

}
