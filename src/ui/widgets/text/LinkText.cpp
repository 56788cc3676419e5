/*
 * Turns link tags into coloured text and makes that text clickable. SetVerticesDirty rewrites the
 * source text for display. Once the mesh is built, OnPopulateMesh parses the source again and
 * stores boxes for each link, which OnPointerClick tests. Both passes have to give the same
 * output, because link offsets are looked up in its layout.
 */
#include "ui/widgets/text/LinkText.h"

#include "engine/base/Assign.h"
#include "engine/base/Trim.h"

#include <algorithm>

namespace morvane {

REGISTER(LinkText)

namespace {
constexpr std::string_view LinkOpening = "<a href=", LinkClosing = "</a>";

// A link of the output text. `begin` and `end` enclose what it shows.
struct LinkSpan {
    // A view into the source text, which has to outlive the span.
    std::string_view name;
    size_t begin, end;
};

// Takes linear time and no stack, since texts can come from a server.
std::string ReplaceLinks(std::string_view text, const std::string& color, std::vector<LinkSpan>& links) {
    const std::string nameEnds = std::string(Whitespace) + '>';
    std::string output;
    size_t copied = 0;

    for (size_t at = text.find(LinkOpening); at != text.npos; at = text.find(LinkOpening, std::max(at + 1, copied))) {
        const size_t name = at + LinkOpening.size(), nameEnd = text.find_first_of(nameEnds, name);
        // If no end follows here, none follows any later opening either, so the search can stop.
        // The same holds for a missing closing tag below.
        if (nameEnd == text.npos) break;
        // An empty name, or one followed by whitespace, is no link and stays in the text as it is.
        if (nameEnd == name || text[nameEnd] != '>') continue;
        const size_t shown = nameEnd + 1, closing = text.find(LinkClosing, shown);
        if (closing == text.npos) break;

        output += text.substr(copied, at - copied);
        output += "<color=" + color + ">";
        // The offsets count in the output: after "Go ", a link showing "here" in #ff0000 follows a
        // colour tag of 15 characters, so it begins at 18 and ends at 22.
        links.push_back({text.substr(name, nameEnd - name), output.size(), output.size() + closing - shown});
        output += text.substr(shown, closing - shown);
        output += "</color>";
        copied = closing + LinkClosing.size();
    }

    output += text.substr(copied);
    return output;
}

// Returns a box for each line of the characters from `first` up to `end`.
std::vector<Rect> BoxesAround(const TextGenerator& layout, int first, int end, int lineCount, float lineSpacing) {
    std::vector<Rect> boxes;
    int boxLine = -1;
    for (int i = first; i < end && layout.Characters()[i].line < lineCount; ++i) {
        const TextGenerator::Character& character = layout.Characters()[i];
        if (character.width <= 0) continue;

        const TextGenerator::Line& line = layout.Lines()[character.line];
        const float left = line.left + character.x, height = line.height / std::max(lineSpacing, 1.0f);
        // A change of line opens a new box. As boxLine starts at -1, the first visible character
        // opens one too, so back() has a box to widen.
        if (Assign(boxLine, character.line)) boxes.push_back({left, line.top - height, 0, height});
        boxes.back().width = left + character.width - boxes.back().x;
    }
    return boxes;
}
}

void LinkText::SetLinkColor(const std::string& hexColor) {
    if (Trim(hexColor).empty()) return;

    m_LinkColor = hexColor;
    SetVerticesDirty();
}

void LinkText::SetLinkColor(const Color& linkColor) { SetLinkColor("#" + linkColor.ToHtml().substr(0, 6)); }

std::string LinkText::GetOutputText(const std::string& outputText) const {
    std::vector<LinkSpan> links;
    return ReplaceLinks(outputText, m_LinkColor, links);
}

std::string LinkText::CalcHrefInfo(const std::string& originText, int lineCount) {
    constexpr int QuadVertices = 4;

    const TextGenerator& layout = Layout();
    const auto characterAt = [&](size_t offset) {
        const auto& all = layout.Characters();
        // An offset at which no character starts gives the next character.
        const auto found =
            std::ranges::lower_bound(all, static_cast<int>(offset), {}, &TextGenerator::Character::start);
        return static_cast<int>(found - all.begin());
    };
    const auto vertexOf = [&](int character) {
        const auto& quads = layout.QuadCharacters();
        // Counts the quads before the character: if characters 0, 1 and 3 have quads, character 3
        // starts at vertex 8.
        return static_cast<int>(std::ranges::lower_bound(quads, character) - quads.begin()) * QuadVertices;
    };

    std::vector<LinkSpan> links;
    std::string output = ReplaceLinks(originText, m_LinkColor, links);
    m_HrefInfos.clear();
    for (const LinkSpan& link : links) {
        const int first = characterAt(link.begin), end = characterAt(link.end);
        m_HrefInfos.push_back({vertexOf(first), vertexOf(end) - 1, std::string(link.name),
            BoxesAround(layout, first, end, lineCount, Settings().lineSpacing)});
    }
    return output;
}

void LinkText::SetVerticesDirty() {
    // The output has to be renewed before the base class marks the text for rebuilding.
    m_OutputText = GetOutputText(text);
    UIText::SetVerticesDirty();
}

void LinkText::OnPopulateMesh(MeshBuilder& mesh) {
    UIText::OnPopulateMesh(mesh);
    CalcHrefInfo(text, Layout().ShownLineCount());
}

void LinkText::OnPointerClick(PointerData& pointer) {
    const auto point = GetRect().ScreenToLocal(pointer.position, pointer.pressHit.camera.Get());
    if (!point) return;

    // The name is passed as a copy and the loops end at once, since a listener may change the text
    // and with it m_HrefInfos.
    for (const HyperlinkInfo& link : m_HrefInfos)
        for (const Rect& box : link.boxes)
            if (box.Contains(*point)) return m_OnHrefClick.Raise(std::string(link.name));
}

}
