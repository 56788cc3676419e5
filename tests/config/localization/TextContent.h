#pragma once

#include "config/localization/ALocalizationManager.h"

#include "Loader.h"

namespace morvane {

class Texts : public ALocalizationManager {
    TYPE(Texts, ALocalizationManager)
public:
    std::string changes;

protected:
    void OnLanguageChanged() override { changes += GetLocalization(5, "-") + " "; }
};

// A game with a localization manager, running on the test's own packed content.
struct TextContent : Loader {
    static std::string Table(const std::string& lines) { return "notes,\n,\n,\nid,any title\n" + lines; }
    void WriteLanguage(const std::string& name, const std::string& lines) {
        Write("raws/Binarys/languages/" + name, Table(lines));
    }
    // The language is English until it is changed.
    void StartGame(bool isPacked = true) {
        Start(isPacked);
        texts = &SmallFramework::AddLanguages<Texts>();
        texts->RefreshLanguage();
    }
    Texts* texts = nullptr;
};

}
