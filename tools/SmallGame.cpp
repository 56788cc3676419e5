#include "SmallGame.h"

#include "ContentPacker.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "startup/native/GameDelegate.h"

namespace morvane {

REGISTER(SmallHost)
REGISTER(SmallFramework)

void SmallFramework::Start(AFileSystem& files) {
    auto& manager = ModuleManager::getInstance();
    auto* framework = manager.RegisterModule<SmallFramework>();
    ModuleManager::mainFramework(framework);
    if (!manager.Awake(&Scenes::Persistent().Add("System").Add<SmallHost>()))
        log::Error("a framework failed to wake up");

    framework->m_pFileSystem = &files;
    files.Init(framework);
    if (!framework->InitResource(framework->frameworkVelmo())) log::Error("the framework failed to load its resources");
}

SmallGame::SmallGame(const std::string& folder, const std::string& content) {
    theFolders = Folders::Of(folder + "/data", folder + "/player");
    files->PreBuild();

    ContentPacker packer;
    std::string problem = packer.Read(content);
    if (problem.empty()) problem = packer.WriteData(theFolders.applicationData);
    if (!problem.empty()) log::Error(problem);

    files->Init(EFileSystemType::EncrptyPak, "1.0.0", packer.PackageCount(), false);
    GameDelegate::StartUp(files.get());
    SmallFramework::Start(*files);
}

SmallGame::~SmallGame() {
    ModuleManager::getInstance().ShutDown();
    files->Shutdown();
    files = nullptr;
    Engine::ShutDown();
}

void SmallGame::Run(int frames, float seconds) {
    for (; frames > 0; --frames) {
        Engine::Step(seconds);
        files->Update(seconds, true);
    }
}

}
