#pragma once

#include "engine/ui/text/UIText.h"
#include "framework/instance/PooledPart.h"

namespace morvane {

// A text with clickable links:
//
//     text.SetText("Read <a href=terms>the terms</a> first.");
//     text.onHrefClick().Add(this, [](const std::string& name) { ... });
//
// Below a widget that takes presses, it needs an EventTriggerListener of its own.
class LinkText : public UIText {
    TYPE(LinkText, UIText)
public:
    using HrefClickEvent = Event<const std::string& /*name*/>;

    struct HyperlinkInfo {
        int startIndex = 0, endIndex = 0; // its first and last vertex
        std::string name;
        std::vector<Rect> boxes; // one for each shown line that it covers, in local coordinates
    };

    HrefClickEvent& onHrefClick() { return m_OnHrefClick; }
    void onHrefClick(const HrefClickEvent& event) { m_OnHrefClick = event; }
    void SetLinkColor(const std::string& hexColor); // such as "#FFFF00"; ignores a blank string
    void SetLinkColor(const Color& linkColor);
    const std::vector<HyperlinkInfo>& GetLinkInfo() const { return m_HrefInfos; } // as of the last mesh

    virtual std::string GetOutputText(const std::string& outputText) const; // with colour tags in place of the links
    // Finds the links of a text in the first `lineCount` lines of the current layout. Returns its output text.
    std::string CalcHrefInfo(const std::string& originText, int lineCount);

    void OnPooled() override { DropOutside(*this, m_OnHrefClick); }
    void SetVerticesDirty() override;
    void OnPopulateMesh(MeshBuilder& mesh) override;
    void OnPointerClick(PointerData& pointer) override;

protected:
    const std::string& ShownText() const override { return m_OutputText; }

private:
    std::string m_OutputText;
    std::vector<HyperlinkInfo> m_HrefInfos;
    HrefClickEvent m_OnHrefClick;
    std::string m_LinkColor = "#FFFF00";

    FIELDS(m_LinkColor)
};

}
