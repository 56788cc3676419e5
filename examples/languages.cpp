// Localization: an open screen follows three language changes with its texts, font and image. Draws each.
#include "config/localization/ADyanmicLoader.h"
#include "config/localization/ALocalizationManager.h"
#include "config/util/GlobalUtil.h"
#include "config/util/TimerUtil.h"
#include "engine/base/Paths.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/Canvas.h"
#include "engine/ui/graphics/CanvasPainter.h"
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
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder + "/content/Assets/Fonts");
    std::filesystem::copy("examples/languages", folder + "/content", std::filesystem::copy_options::recursive);
    for (std::string font : {"dejavu/DejaVuSerif.ttf", "dejavu/DejaVuSans.ttf", "droid/DroidSansFallbackFull.ttf"})
        std::filesystem::copy("/usr/share/fonts/truetype/" + font, folder + "/content/Assets/Fonts");

    // Start a game and open the screen.
    SmallGame game(folder, folder + "/content");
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

        Image picture(theScreen.width, theScreen.height);
        CanvasPainter().Paint(picture);
        const std::string file = folder + "/" + std::string(NameOf(language)) + ".png";
        WriteFileOrThrow(file, picture.ToPng());
        std::printf("drawn: %s\n\n", file.c_str());
    }
}
