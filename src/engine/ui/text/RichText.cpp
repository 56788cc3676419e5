/*
 * Keeps a stack of open tags, each with the style that was in force before it, so that a closing
 * tag just restores that style.
 */
#include "engine/ui/text/RichText.h"

#include "engine/base/Numbers.h"

namespace engine {

size_t RichText::TakeTag(std::string_view text) {
    if (!text.starts_with('<')) return 0;
    const size_t end = text.find_first_of("<>", 1); // stopping at the next '<' keeps a whole text's scan linear
    // A '<' before the closing '>' makes the first one literal text.
    if (end == text.npos || text[end] != '>') return 0;

    std::string_view name = text.substr(1, end - 1);
    if (name.starts_with('/')) {
        if (open.empty() || open.back().name != name.substr(1)) return 0;
        now = open.back().before;
        open.pop_back();
        return end + 1;
    }

    std::string_view value;
    if (const size_t equals = name.find('='); equals != name.npos) {
        value = name.substr(equals + 1);
        name = name.substr(0, equals);
        if (value.size() >= 2 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    }

    // Changes go to a copy, so a tag with a bad value leaves the current style untouched.
    Style style = now;
    if (name == "b" && value.empty()) style.isBold = true;
    else if (name == "i" && value.empty()) style.isItalic = true;
    else if (name == "color") {
        const auto color = Color::FromHtml(value);
        if (!color) return 0;
        style.color = *color;
    } else if (name == "size") {
        const auto size = ParseNumber<int>(value);
        if (!size || *size <= 0) return 0;
        style.size = static_cast<float>(*size);
    } else return 0;

    // The name is a view into the caller's text, which must therefore outlive the open tags.
    open.push_back({name, now});
    now = style;
    return end + 1;
}

}
