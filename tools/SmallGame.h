#pragma once

#include "engine/scene/Component.h"
#include "framework/module/ModuleManager.h"
#include "startup/host/GameFramework.h"
#include "startup/native/FileSystem.h"

#include <memory>

namespace morvane {

// The component through which the engine steps the frameworks.
class SmallHost : public Component, public IFrameworkCore {
    TYPE(SmallHost, Component)
public:
    void FixedUpdate() override { ModuleManager::getInstance().FixedUpdate(theClock.fixedDeltaTime); }
    void Update() override { ModuleManager::getInstance().Update(theClock.deltaTime); }
    void LateUpdate() override { ModuleManager::getInstance().LateUpdate(theClock.deltaTime); }

    bool IsEditor() const override { return false; }
    EFileSystemType GetFileStreamType() const override { return {}; }
    int GetMaxThread() const override { return 4; }
    RoutineRef BeginCoroutine(Routine cortuine) override { return StartRoutine(std::move(cortuine)); }
    void EndCoroutine(const RoutineRef& cortuine) override { StopRoutine(cortuine); }
    void EndAllCoroutine() override { StopAllRoutines(); }
    ActionSystemConfig* GetActionSystemConfig() override { return nullptr; }
};

// A framework with nothing in it but a file system and, if wanted, languages.
class SmallFramework : public GameFramework {
    TYPE(SmallFramework, GameFramework)
public:
    static void Start(AFileSystem& files); // as the main framework, with a host

    template<class Manager> static Manager& AddLanguages() {
        auto* framework = ModuleManager::GetMainFramework<SmallFramework>();
        auto* manager = framework->RegisterModule<Manager>();
        framework->m_pLocalizationMgr = manager;
        return *manager;
    }
};

// The least that a game needs to show content: for examples and tests.
//
//     SmallGame game(".run/mine", "examples/mine");        // packs that content and opens it
//     FileSystemUtil::SpawnInstance("Assets/Hero.prefab", true);
//     game.Run(30);
class SmallGame {
public:
    SmallGame() = default; // nothing is packed or opened
    SmallGame(const std::string& folder, const std::string& content);
    ~SmallGame();

    void Run(int frames, float seconds = 1 / 30.0f);

    std::unique_ptr<FileSystem> files{Create<FileSystem>()};
};

}
