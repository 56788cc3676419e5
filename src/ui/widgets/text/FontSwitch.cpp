/*
 * Loads one shared font and hands it to the FontSwitch components found in the scenes. Those that
 * wake or are enabled later take it from the static asset.
 */
#include "ui/widgets/text/FontSwitch.h"

#include "core/Logger.h"
#include "engine/scene/Scene.h"
#include "framework/filesystem/FileSystemUtil.h"

namespace morvane {

REGISTER(FontSwitch)

void FontSwitch::SwitchFont(const std::string& strFont) {
    if (strFont.empty() || (ms_pSwitchFontAsset && ms_pSwitchFontAsset->Path == strFont)) return;

    const Ref<Asset> asset = FileSystemUtil::LoadAsset(strFont, false, true, false);
    Font* font = asset ? asset->GetOrigin<Font>() : nullptr;
    if (!font) return Logger::Error("cannot load the font " + strFont);

    // The new asset is held before any text uses it, and the old one is released only after the
    // switch.
    asset->Grab();
    for (FontSwitch* fontSwitch : Scenes::FindAll<FontSwitch>(true)) fontSwitch->UpdateFont(font);

    if (ms_pSwitchFontAsset) ms_pSwitchFontAsset->Release(60);
    ms_pSwitchFontAsset = asset;
}

void FontSwitch::UpdateFont(Font* font) {
    if (font && text && bCheckFont && &text->GetFont() != font) text->SetFont(font);
}

void FontSwitch::TakeFont() {
    if (ms_pSwitchFontAsset) UpdateFont(ms_pSwitchFontAsset->GetOrigin<Font>());
}

}
