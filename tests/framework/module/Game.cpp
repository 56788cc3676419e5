/*
 * Brings a Game through registration, waking and start-up on a new host, as the main framework.
 */
#include "Game.h"

#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include <doctest/doctest.h>

REGISTER(Game)

Game& StartGame() {
    auto& manager = ModuleManager::getInstance();
    Game* game = manager.RegisterModule<Game>();
    ModuleManager::mainFramework(game);
    SmallHost& host = Scenes::Active().Add("System").Add<SmallHost>();
    REQUIRE(manager.Awake(&host));
    REQUIRE(manager.StartUp(&host));
    Engine::Step(0); // the host starts
    // Drops the start-up trace, so tests see only their own calls.
    TakeTrace();
    return *game;
}
