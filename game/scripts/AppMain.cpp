#include "framework/module/ModuleManager.h"
#include "Playthrough.h"
#include "SampleGame.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/update/ScriptModule.h"

namespace morvane {

// The scripts' entry point, called as the last step of start-up.
static bool Main() {
    auto& manager = ModuleManager::getInstance();
    auto* game = manager.RegisterModule<SampleGame>();
    game->version = GAME_VERSION;
    ModuleManager::mainFramework(game);

    IFrameworkCore* host = FrameworkStartUp::GetFrameworkMain();
    if (!manager.Awake(host) || !manager.StartUp(host)) return false;
    FrameworkStartUp::getInstance().SetSection(EStartUpSection::AppStartUp);

    game->StartCoroutine(PlayThrough(game)); // stands in for the person who holds the phone
    return true;
}

}

SCRIPT_METHODS({"Morvane.AppMain", "Main", &morvane::Main})
SCRIPT_VERSION(GAME_VERSION)
