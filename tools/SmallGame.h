#pragma once

#include "engine/scene/Component.h"
#include "framework/module/ModuleManager.h"
#include "startup/host/FpsStat.h"
#include "startup/host/GameFramework.h"
#include "startup/native/FileSystem.h"

#include <memory>

namespace morvane {

// A minimal host: forwards the engine's updates to the module manager, and counts the frames, without which the game
// would lower its quality.
class SmallHost : public Component, public IFrameworkCore {
    TYPE(SmallHost, Component)
public:
    void FixedUpdate() override { ModuleManager::getInstance().FixedUpdate(theClock.fixedDeltaTime); }
    void Update() override {
        FpsStat::getInstance().Update();
        ModuleManager::getInstance().Update(theClock.deltaTime);
    }
    void LateUpdate() override { ModuleManager::getInstance().LateUpdate(theClock.deltaTime); }

    bool IsEditor() const override { return false; }
    EFileSystemType GetFileStreamType() const override { return {}; }
    int GetMaxThread() const override { return 4; }
    RoutineRef BeginCoroutine(Routine cortuine) override { return StartRoutine(std::move(cortuine)); }
    void EndCoroutine(const RoutineRef& cortuine) override { StopRoutine(cortuine); }
    void EndAllCoroutine() override { StopAllRoutines(); }
    ActionSystemConfig GetActionSystemConfig() override { return {}; }
};

// A framework with only a file system and, optionally, a localization manager.
class SmallFramework : public GameFramework {
    TYPE(SmallFramework, GameFramework)
public:
    static void Start(AFileSystem& files); // Registers it as the main framework and creates a host.

    template<class Manager> static Manager& AddLanguages() {
        auto* framework = ModuleManager::GetMainFramework<SmallFramework>();
        auto* manager = framework->RegisterModule<Manager>();
        framework->m_pLocalizationMgr = manager;
        return *manager;
    }
};

// Copies content folders over one another into `folder`/content, after emptying `folder`. Returns that path.
std::string MergeContent(const std::string& folder, std::initializer_list<std::string> contents);

// The minimum needed to load and show content, for examples and tests.
//
//     SmallGame game(".run/mine", "examples/mine"); // packs the content and opens it
//     FileSystemUtil::SpawnInstance("Assets/Hero.prefab", true);
//     game.Run(30);
class SmallGame {
public:
    SmallGame() = default;                         // Packs and opens nothing.
    explicit SmallGame(const TypeInfo& framework); // Starts that GameFramework, without a file system.
    SmallGame(const std::string& folder, const std::string& content, const TypeInfo& framework = SmallFramework::type);
    ~SmallGame();

    template<class T> T& Framework() const { return *ModuleManager::GetMainFramework<T>(); }

    void Run(int frames, float seconds = 1 / 30.0f);

    std::unique_ptr<FileSystem> files{Create<FileSystem>()};
};

}
