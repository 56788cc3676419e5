/*
 * Runs a game with languages on content that a test writes itself. The tables come first, because
 * StartGame packs them, opens the files, wakes the framework and only then joins the file system
 * and the localization manager.
 */
#pragma once

#include "config/localization/ALocalizationManager.h"
#include "engine/device/Device.h"
#include "startup/host/GameFramework.h"

#include "Loader.h"

namespace morvane {

class Texts : public ALocalizationManager {
    TYPE(Texts, ALocalizationManager)
public:
    std::string changes;

protected:
    // Adds one entry for each change, such as "five " or, without a string 5, "- ", so tests can
    // compare number and order.
    void OnLanguageChanged() override { changes += GetLocalization(5, "-") + " "; }
};

// A game with languages, on packed content of its own.
class TextGame : public GameFramework {
    TYPE(TextGame, GameFramework)
public:
    void Join(AFileSystem& files) {
        m_pFileSystem = &files;
        files.Init(this);
        m_pLocalizationMgr = RegisterModule<Texts>();
    }
    Transform* GetCameraControllerTransform() override { return nullptr; }
};

struct TextContent : Loader {
    static std::string Table(const std::string& lines) { return "notes,\n,\n,\nid,any title\n" + lines; }
    void WriteLanguage(const std::string& name, const std::string& lines) {
        Write("raws/Binarys/languages/" + name, Table(lines));
    }
    // The language is English until it is changed.
    void StartGame(bool isPacked = true) {
        Pack(isPacked);
        Open(isPacked);
        auto& manager = ModuleManager::getInstance();
        auto* game = manager.RegisterModule<TextGame>();
        ModuleManager::mainFramework(game);
        REQUIRE(manager.Awake(&Scenes::Persistent().Add("System").Add<SmallHost>()));
        // The manager is registered in Join, so the cast and the refresh below have to come after
        // it.
        game->Join(*files);
        texts = static_cast<Texts*>(game->localizationMgr());
        texts->RefreshLanguage();
    }
    Texts* texts = nullptr;
};

}
