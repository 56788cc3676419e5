// Localization: an open screen follows three language changes with its strings, font and image. Draws each.
#include "Common.h"
#include "config/localization/ADyanmicLoader.h"
#include "config/localization/ALocalizationManager.h"
#include "config/util/GlobalUtil.h"
#include "config/util/TimerUtil.h"
#include "engine/base/Paths.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/text/UIText.h"
#include "SmallGame.h"

#include <cstdio>
#include <filesystem>

using namespace morvane;

static const std::string folder = ".run/languages";

// The game's localization manager. Its hook runs after all localized components have been updated.
class Languages : public ALocalizationManager {
    TYPE(Languages, ALocalizationManager)
protected:
    void OnLanguageChanged() override {
        std::string numbers = ToLocalization(12) + " " + GlobalUtil::GetNumFormat(123450) + "\n";
        numbers += ToLocalization(13) + " " + TimerUtil::GetTimeForStringDayFormat(183600);
        if (SceneObject* shop = Scenes::FindActiveObject("Shop"))
            shop->Find("numbers")->Get<UIText>()->SetText(numbers);
        std::printf("%s\n%s\n", ToLocalization(10).c_str(), numbers.c_str());
    }
};
REGISTER(Languages)

int main() {
    // Fonts are ordinary content. These are copied from the system's packages.
    const std::string content = MergeContent(folder, {"examples/languages"});
    std::filesystem::create_directories(content + "/Assets/Fonts");
    for (std::string font : {"dejavu/DejaVuSerif.ttf", "dejavu/DejaVuSans.ttf", "droid/DroidSansFallbackFull.ttf"})
        std::filesystem::copy("/usr/share/fonts/truetype/" + font, content + "/Assets/Fonts");

    // Start a game and open the screen.
    SmallGame game(folder, content);
    SmallFramework::AddLanguages<Languages>();
    theScreen = {800, 360};
    SceneObject& canvas = Scenes::Active().Add("canvas");
    canvas.Add<Canvas>();
    DynamicLoader loader;
    loader.LoadInstance("Assets/Shop/Shop.prefab", &canvas.GetTransform());
    game.Run(5);

    for (auto language : {SystemLanguage::Greek, SystemLanguage::Chinese, SystemLanguage::English}) {
        ALocalizationManager::SetLanguage(language);
        game.Run(5); // the localized image loads in a later frame

        const std::string file = folder + "/" + std::string(NameOf(language)) + ".png";
        WriteFileOrThrow(file, PaintUI().ToPng());
        std::printf("drawn: %s\n\n", file.c_str());
    }
}
