#pragma once

#include "engine/ui/text/UIText.h"
#include "framework/filesystem/Asset.h"

namespace morvane {

// Lets the font of a text follow the language: each may need letters of its own.
class FontSwitch : public Component {
    TYPE(FontSwitch, Component)
public:
    bool bCheckFont = true; // false: the text keeps its font
    Ref<UIText> text;
    FIELDS(bCheckFont, text)

    // Loads the font at that path and gives it to all those texts, now and later. If it can't be loaded, they keep
    // theirs.
    static void SwitchFont(const std::string& strFont);
    void UpdateFont(Font* font);

    void Awake() override { TakeFont(); }
    void OnEnable() override { TakeFont(); }

private:
    void TakeFont();

    static inline Ref<Asset> ms_pSwitchFontAsset; // of the font now in force
};

}
