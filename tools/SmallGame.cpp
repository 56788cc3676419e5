#include "SmallGame.h"

#include "ContentPacker.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "startup/native/GameDelegate.h"

#include <filesystem>

namespace morvane {

REGISTER(SmallHost)
REGISTER(SmallFramework)

static void StartFramework(const TypeInfo& type, AFileSystem* files) {
    auto& manager = ModuleManager::getInstance();
    auto* framework = As<GameFramework>(manager.RegisterModule(type));
    assert(framework && "the framework of a game derives from GameFramework");
    ModuleManager::mainFramework(framework);
    framework->SetFileSystem(files);

    auto& host = Scenes::Persistent().Add("System").Add<SmallHost>();
    if (!manager.Awake(&host) || !manager.StartUp(&host)) log::Error(std::string(type.name) + " did not start");
}

// Without its notice about the storage, which belongs in the log of a real game.
static void InitFiles(AFileSystem& files, int packageCount) {
    std::vector<std::pair<LogLevel, std::string>> messages;
    log::Sink previous = log::SetSink([&](LogLevel level, std::string_view message) {
        if (level != LogLevel::Info) messages.emplace_back(level, message);
    });
    const auto storage = packageCount > 0 ? EFileSystemType::EncrptyPak : EFileSystemType::AssetBundle;
    files.Init(storage, "1.0.0", packageCount, false);
    log::SetSink(std::move(previous));
    for (const auto& [level, message] : messages) log::Write(level, message);
}

std::string MergeContent(const std::string& folder, std::initializer_list<std::string> contents) {
    namespace fs = std::filesystem;
    const std::string merged = folder + "/content";
    fs::remove_all(folder);
    fs::create_directories(merged);
    for (const std::string& content : contents)
        fs::copy(content, merged, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    return merged;
}

void SmallFramework::Start(AFileSystem& files) { StartFramework(SmallFramework::type, &files); }

SmallGame::SmallGame(const TypeInfo& framework) { StartFramework(framework, nullptr); }

SmallGame::SmallGame(const std::string& folder, const std::string& content, const TypeInfo& framework) {
    theFolders = Folders::Of(folder + "/data", folder + "/player");
    files->PreBuild();

    ContentPacker packer;
    std::string problem = packer.Read(content);
    if (problem.empty()) problem = packer.WriteData(theFolders.applicationData);
    if (!problem.empty()) log::Error(problem);

    InitFiles(*files, packer.PackageCount());
    GameDelegate::StartUp(files.get());
    StartFramework(framework, files.get());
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
