#include "startup/native/JniPlugin.h"
#include "engine/assets/Folders.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/device/Device.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "SmallGame.h"
#include "startup/native/GameDelegate.h"
#include "startup/native/PluginVelmo.h"
#include "TempFolder.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {
// Records the messages it receives.
class Listener : public Component {
    TYPE(Listener, Component)
public:
    std::string heard;
    bool OnMessage(std::string_view method, const std::string& text) override {
        heard += std::string(method) + " " + text;
        return true;
    }
};
REGISTER(Listener)

struct Game {
    explicit Game(EFileSystemType type) {
        theFolders = {folder / "data", folder / "streaming", folder / "player"};
        WriteFileOrThrow(folder / "streaming/raws/notes.txt", "\xef\xbb\xbfplain");
        files->PreBuild();
        files->Init(type, "1.0.0", 0, false);
        SmallFramework::Start(*files);
    }
    ~Game() { Engine::ShutDown(); }
    TempFolder folder;
    std::unique_ptr<FileSystem> files{Create<FileSystem>()};
};
}

TEST_CASE("plug-in: calls fail or fall back when it is missing") {
    Game game(EFileSystemType::AssetBundle);
    const std::string notes = game.folder / "streaming/raws/notes.txt";
    CHECK(!JniPlugin::ReadFile(notes, true)); // The bridge does not exist yet.
    CHECK(JniPlugin::ReadFileAllText(notes, true) == "plain");
    CHECK(JniPlugin::GetRemainMemory() == -1);
    JavaClasses().erase("com.velmo3d.plugin.PluginVelmo");
    log::Capture log;
    JniPlugin::Create();
    CHECK(log.Text() == "error: JniPlugin-Failed!\n");
    CHECK(JniPlugin::ReadFile(notes, true) == "\xef\xbb\xbfplain");
    CHECK(JniPlugin::GetUDID() == theDevice.id);
    CHECK(!JniPlugin::GetNetowrkState());
    CHECK(!JniPlugin::CopyTextToClipboard("text"));
    CHECK(!JniPlugin::ShowAlertDialog("", "", "", "", nullptr));
}

TEST_CASE("plug-in: supplies files, device information and the player's choice") {
    Game game(EFileSystemType::AssetBundle);
    JniPlugin::Create();
    WriteFileOrThrow(game.folder / "streaming/more/inside.txt", "inside");
    CHECK(JniPlugin::ReadFileAllText("more/inside.txt", true) == "inside"); // Only the plug-in resolves this path.
    CHECK(!JniPlugin::ReadFileAllText("../notes.txt", false));
    CHECK(JniPlugin::GetRemainMemory() > 1 << 20);
    CHECK(JniPlugin::GetNetowrkState() == "wifi");
    CHECK(JniPlugin::CopyTextToClipboard("code 7"));
    CHECK(PluginVelmo::clipboard == "code 7");

    auto& listener = Scenes::Active().Add("asker").Add<Listener>();
    CHECK(JniPlugin::ShowAlertDialog("title", "Agree?", "Yes", "No", &listener.Owner()));
    REQUIRE(PluginVelmo::dialogs.size() == 1);
    CHECK(PluginVelmo::dialogs[0].content == "Agree?");
    PluginVelmo::dialogs[0].Answer(true);
    Engine::Step(0.01);
    CHECK(listener.heard == "OnAlertDlgCallback yes");
    CHECK(JniPlugin::ShowAlertDialog("", "", "", "", nullptr));
    CHECK(PluginVelmo::dialogs[1].listener == "");

    std::string address;
    CHECK(JniPlugin::GetIPType("::1", address) == JniPlugin::AddressFamily::IPv4);
    CHECK(address == "::1");
}

TEST_CASE("plug-in: is bypassed with packed storage") {
    Game game(EFileSystemType::EncrptyPak);
    GameDelegate::StartUp(game.files.get()); // Creates the bridge.
    void* package = GameDelegate::CreateEmptyPackage();
    const std::string text = "packed";
    GameDelegate::CreatePackageEntry(package, AsBytes(text), "raws/a.txt", true);
    GameDelegate::SetPackageAbsFilePath(package, game.folder / "streaming/package_1.pak");
    REQUIRE(GameDelegate::SavePackage(package, true));
    REQUIRE(GameDelegate::LoadPackage(game.folder / "streaming/package_1.pak"));
    CHECK(JniPlugin::ReadFileAllText("a.txt", false) == "packed");
    CHECK(JniPlugin::ReadFile("a.txt", false) == "packed");
    CHECK(JniPlugin::ExistFile("a.txt", false));
    CHECK(!JniPlugin::ReadFileAllText("more/inside.txt", false));

    CHECK(JniPlugin::ReadFileAllBytes(game.folder / "streaming/raws/notes.txt", true));
    GameDelegate::DeleteAllPackages();
}
