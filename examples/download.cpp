// An update over a bad line: it is interrupted, resumed, and takes effect whole or not at all.
#include "ContentPacker.h"
#include "engine/assets/Folders.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/net/HttpTask.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "SmallGame.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/update/ServerList.h"
#include "startup/update/WebHandler.h"
#include "UpdateServer.h"

#include <cstdio>
#include <filesystem>

using namespace morvane;

static const std::string Folder = std::filesystem::absolute(".run/download/"), Updates = "/updates/linux/1.0.0";

// The host of a game whose bundles are plain files. An update then replaces several files, one by one.
class BundleHost : public SmallHost {
    TYPE(BundleHost, SmallHost)
public:
    EFileSystemType GetFileStreamType() const override { return EFileSystemType::AssetBundle; }
};
REGISTER(BundleHost)

// Authors two assets that only make sense together, and packs them as the shipped game or as its update.
static bool Pack(const std::string& version, const std::string& serverUrl) {
    PackSettings settings;
    settings.version = version;
    settings.packageSize = 0;
    settings.serverUrls = {{"local", serverUrl}};
    WriteFileOrThrow(Folder + "content/pack.json", ToJson(settings));
    WriteFileOrThrow(Folder + "content/Assets/Rules/Rules.txt", "rules " + version);
    WriteFileOrThrow(Folder + "content/Assets/World/Map.txt", "map " + version + "\n" + std::string(1'000'000, '.'));

    ContentPacker packer;
    std::string problem = packer.Read(Folder + "content");
    if (problem.empty())
        problem = version == "1.0.0" ? packer.WriteData(Folder + "data")
                                     : packer.WriteUpdate(Folder + "data", Folder + "server" + Updates);
    if (!problem.empty()) std::puts(problem.c_str());
    return problem.empty();
}

// Steps frames until the condition holds, waiting for the network in real time.
template<class Condition> static void StepUntil(Condition condition) {
    while (!condition()) {
        Engine::Step(0.01);
        FrameworkStartUp::getInstance().Update();
        HttpTask::KeepPace(0.01);
    }
}

// Starts the game as far as the update section: the login server tells it where updates are.
static void Launch() {
    SceneObject& host = Scenes::Persistent().Add("host");
    host.Add<WebHandler>();
    FrameworkStartUp::getInstance().Init(&host.Add<BundleHost>());

    bool hasServerList = false;
    ServerList::ReqList({&host, [&hasServerList](const std::string&, const UserData&) { hasServerList = true; }});
    StepUntil([&] { return hasServerList; });
    FrameworkStartUp::getInstance().SetSection(EStartUpSection::Version);
}

// Finishes the update section, and returns the first lines of the two assets as the game sees them.
static std::string Play() {
    StepUntil([] { return FrameworkStartUp::getInstance().GetSection() == EStartUpSection::AppAwake; });
    AFileSystem& files = *FrameworkStartUp::GetFileSystem();
    SmallFramework::Start(files);

    auto firstLine = [&](const std::string& path) {
        const std::string& text = files.LoadAsset(path, false, true, false)->GetOrigin<TextAsset>()->text;
        return text.substr(0, text.find('\n'));
    };
    return firstLine("Assets/Rules/Rules.txt") + ", " + firstLine("Assets/World/Map.txt");
}

static void Quit() {
    FrameworkStartUp::getInstance().Shutdown();
    Engine::ShutDown();
}

int main() {
    log::SetSink([](LogLevel, std::string_view) {}); // The failures below are intended.
    std::filesystem::remove_all(Folder);
    theFolders = Folders::Of(Folder + "data", Folder + "player");

    // Ship version 1.0.0, and publish 1.0.1 on a server that can be told to misbehave.
    UpdateServer server(Folder + "server");
    WriteFileOrThrow(
        Folder + "server/login/server_list", R"({"canHotUp": true, "hotAddress": ")" + server.Url() + R"(updates"})");
    if (!Pack("1.0.0", server.Url()) || !Pack("1.0.1", server.Url())) return 1;
    const std::string map = Updates + "/1.0.1/assets/world.pkg";

    std::puts("First start: the new rules arrive, the map stalls half-way, and the player quits.");
    server.Expect(map, {{.cutAfter = 500'000, .isStalling = true}});
    Launch();
    const std::string partial = Folder + "player/updates/updates.staged/assets/world.pkg.download";
    StepUntil([&] {
        constexpr int StampSize = 32; // The file ends in the time with which its download can be resumed.
        std::error_code missing;
        return std::filesystem::file_size(partial, missing) == 500'000 + StampSize;
    });
    Quit();
    std::printf("%s\n", server.TakeLog().c_str());

    std::puts("Second start: the update list is unreachable.");
    server.Expect(Updates + "/updates.json", {{.status = 503}});
    Launch();
    const std::string before = Play();
    Quit();
    std::printf("%sThe game is wholly the old one: %s\n\n", server.TakeLog().c_str(), before.c_str());

    // Each attempt asks whether the file has changed, and then for the rest. Attempts that get further do not count
    // towards the limit of three.
    std::puts("Third start: the line breaks four more times, and the download resumes each time.");
    const UpdateServer::Fault unchanged, cut{.cutAfter = 100'000};
    server.Expect(map, {unchanged, cut, unchanged, cut, unchanged, cut, unchanged, cut});
    Launch();
    const std::string after = Play();
    Quit();
    std::printf("%sThe game is wholly the new one: %s\n", server.TakeLog().c_str(), after.c_str());

    return before == "rules 1.0.0, map 1.0.0" && after == "rules 1.0.1, map 1.0.1" ? 0 : 1;
}
