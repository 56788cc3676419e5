#pragma once

#include "engine/math/Color.h"
#include "engine/ui/text/Font.h"

#include <optional>

namespace engine {

// Reads the tags of a rich text: <color=#RRGGBB>, <color=red>, <b>, <i>, <size=20>, and their ends </color> and so on.
// Anything else, and an end that does not fit the tag opened last, is text.
class RichText {
public:
    struct Style {
        std::optional<Color32> color;
        bool isBold = false, isItalic = false;
        float size = 0; // 0: that of the text
    };

    // The length of the tag that begins here, which then holds for what follows; 0 if there is none.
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
