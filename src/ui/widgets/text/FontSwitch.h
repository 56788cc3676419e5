#pragma once

#include "engine/ui/text/UIText.h"
#include "framework/filesystem/Asset.h"

namespace morvane {

// Switches a text's font with the language, since each language may need its own glyphs.
class FontSwitch : public Component {
    TYPE(FontSwitch, Component)
public:
    bool bCheckFont = true; // If false, the text keeps its font.
    Ref<UIText> text;
    FIELDS(bCheckFont, text)

    // Loads a font and applies it to every FontSwitch, present and future. If loading fails, nothing changes.
    static void SwitchFont(const std::string& strFont);
    void UpdateFont(Font* font);

    void Awake() override { TakeFont(); }
    void OnEnable() override { TakeFont(); }

private:
    void TakeFont();

    static inline Ref<Asset> ms_pSwitchFontAsset; // The current font.
};

}
