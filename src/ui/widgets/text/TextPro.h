#pragma once

#include "core/Engine.h"
#include "engine/ui/text/UIText.h"

namespace morvane {

// A text in which no line but the first begins with a punctuation mark: it inserts line feeds that take the character
// before the mark down with it. GetText returns the text with them, so build no new text from it. They are
// inserted again for another width.
//
// Each break costs one layout, so it is meant for short texts. In one of many kilobytes, it gives up after a while.
class TextPro : public UIText {
    TYPE(TextPro, UIText)
public:
    // Single characters between "|", each optionally escaped with a backslash.
    std::string cnMarkList = R"((\。|\？|\！|\，|\、|\；|\：|\「|\」|\『|\』|\‘|\’|\“|\”|\（|\）|)"
                             R"(\〔|\〕|\【|\】|\—|\…|\–|\．|\《|\》|\〈|\〉))";

    void SetVerticesDirty() override;
    LayoutSizes GetLayoutSizes(Axis axis) const override;

protected:
    const std::string& ShownText() const override { return m_bMeasuringWidth ? m_strPlain : text; }

private:
    // The inputs on which a text's line breaks depend.
    struct Conditions {
        Vector2 size;
        TextSettings settings;
        std::string marks;
    };

    void InsertBreaks();

    std::string m_strPlain, m_strBroken; // the owner's text, and the same with the breaks
    std::optional<Conditions> m_BrokenFor;
    mutable bool m_bMeasuringWidth = false;

    FIELDS(cnMarkList, m_strPlain, m_strBroken) // a clone has to know which line feeds were inserted
};

}
