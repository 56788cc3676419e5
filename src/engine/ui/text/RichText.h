#pragma once

#include "engine/math/Color.h"
#include "engine/ui/text/Font.h"

#include <optional>

namespace engine {

// Parses rich text tags: <color=#RRGGBB>, <color=red>, <b>, <i>, <size=20> and their closing tags. Anything else,
// including a closing tag that does not match the innermost open tag, is literal text.
class RichText {
public:
    struct Style {
        std::optional<Color32> color;
        bool isBold = false, isItalic = false;
        float size = 0; // 0 means the text's own size
    };

    // If `text` starts with a tag, applies it to the current style and returns its length. Otherwise returns 0.
    size_t TakeTag(std::string_view text);
    const Style& Now() const { return now; }

private:
    struct Open {
        std::string_view name;
        Style before;
    };
    std::vector<Open> open;
    Style now;
};

}
