#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/device/Device.h"
#include "engine/scene/Scene.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/text/UIText.h"
#include "framework/filesystem/AFileSystem.h"
#include "RealTime.h"
#include "startup/host/FrameworkMain.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/native/GameDelegate.h"
#include "startup/update/ServerList.h"
#include "startup/update/VersionData.h"
#include "TempFolder.h"
#include "UpdateServer.h"

#include <cstring>
#include <doctest/doctest.h>
#include <sstream>

using namespace morvane;

namespace {
std::string Md5Of(const std::string& text) { return GameDelegate::Md5(AsBytes(text)); }

// Runs start-up from the section `Version` on, for a program of version 1.0.5.
struct Update : Tracked {
    explicit Update(bool isPacked) {
        theFolders = {"game/content/data", folder / "data/StreamingAssets", folder / "player"};
        Scenes::Define("host", theResources.Text("host").value());
        REQUIRE(Scenes::Load("host"));
        host = Scenes::Persistent().Find("System")->Get<FrameworkMain>();
        host->SetEnabled(false); // the test does its work
        host->eFileStreamType = isPacked ? EFileSystemType::EncrptyPak : EFileSystemType::AssetBundle;
        VersionData::Config config;
        config.version = "1.0.5";
        config.serverUrls = {{"", server.Url()}};
        VersionData::SetConfig(config);
        WriteFileOrThrow(
            folder / "server/login/server_list", R"({"canHotUp": true, "hotAddress": ")" + server.Url() + R"(hot"})");
    }
    ~Update() {
        startUp.Shutdown();
        Engine::ShutDown();
    }

    void Publish(const std::string& name, const std::string& contents) {
        WriteFileOrThrow(folder / "server/hot/linux/1.0.5/" + name, contents);
    }
    Package::UpdateItem Item(const std::string& name, const std::string& contents) {
        return {"", name, Md5Of(contents), static_cast<int64_t>(contents.size()), {}};
    }
    // Enters the section.
    void Start() {
        startUp.Shutdown();
        startUp.SetSection(EStartUpSection::None);
        startUp.Init(host.Get());
        bool hasList = false;
        ServerList::ReqList({this, [&hasList](const std::string&, const UserData&) { hasList = true; }});
        REQUIRE(::StepUntil([&] { return hasList; }));
        server.TakeLog();
        startUp.SetSection(EStartUpSection::Version);
    }
    template<class Condition> bool StepUntil(Condition isSo) {
        return ::StepUntil([&] {
            startUp.Update();
            return isSo();
        });
    }
    // Goes on to the end; answers what was fetched.
    std::string Finish() {
        REQUIRE(StepUntil([&] { return startUp.GetSection() == EStartUpSection::AppAwake; }));
        std::string fetched, line;
        for (std::istringstream lines(server.TakeLog()); std::getline(lines, line);)
            fetched += line.substr(std::string("GET /hot/linux/1.0.5/").size()) + " ";
        return fetched;
    }
    std::string Run() {
        Start();
        return Finish();
    }
    // What the player is asked; empty: nothing.
    std::string Question() {
        const SceneObject* panel = host->Owner().Find("screens/VersionCheckUpdate/question");
        return panel->IsActiveInHierarchy() ? panel->Find("panel/content")->Get<UIText>()->GetText() : "";
    }
    void Answer(const std::string& button) {
        host->Owner().Find("screens/VersionCheckUpdate/question/panel/" + button)->Get<Button>()->clicked.Raise();
    }
    std::string Local(const std::string& name) {
        std::string contents;
        return engine::ReadFile(folder / "player/" + name, contents) ? contents : "-";
    }

    TempFolder folder;
    log::Capture log;
    UpdateServer server{folder / "server"};
    FrameworkStartUp& startUp = FrameworkStartUp::getInstance();
    Ref<FrameworkMain> host;
};
}

TEST_CASE("updates: bundles") {
    Update update(false);
    for (const char* name : {"1/old", "2/a", "2/raws/r", "3/a", "3/b"}) update.Publish(name, name);
    Package::UpdateFiles list;
    list.version = "1.0.10";
    list.datas = {
        {0, "3", "1.0.10", {update.Item("a", "3/a"), update.Item("b", "3/b")}, {}},
        {0, "2", "1.0.9", {update.Item("a", "2/a")}, {update.Item("raws/r", "2/raws/r")}},
        {0, "1", "1.0.4", {update.Item("old", "1/old")}, {}},
    };
    update.Publish("updates.json", ToJson(list));
    CHECK(update.Run() == "updates.json 3/a 2/raws/r 3/b ");
    CHECK(update.Local("updates/a") == "3/a");
    CHECK(update.Local("updates/raws/r") == "2/raws/r");
    CHECK(update.Local("localversion.txt") == "1.0.10");
    CHECK(update.Local("updates/updates.json") == ToJson(list));
    CHECK(FrameworkStartUp::GetFileSystem()->GetVersion() == "1.0.5");

    CHECK(update.Run() == "updates.json ");
    CHECK(FrameworkStartUp::GetFileSystem()->GetVersion() == "1.0.10");
    std::filesystem::remove_all(update.folder / "player/updates/raws"); // raw files are fetched once
    std::filesystem::remove(update.folder / "player/updates/a");
    CHECK(update.Run() == "updates.json 3/a ");

    list.datas[0].rootDir = "../3";
    list.datas[0].datas[0].md5 = Md5Of("new");
    update.Publish("updates.json", ToJson(list));
    CHECK(update.Run() == "updates.json ");
    CHECK(update.log.Has("the list of updates is refused"));
}

TEST_CASE("updates: packages") {
    Update update(true);
    auto publish = [&](const std::string& version, const std::vector<const char*>& names) {
        Package::PakUpdateFiles list{version, 0, {}};
        for (const char* name : names) {
            update.Publish(name, name);
            list.datas.push_back({name, Md5Of(name), static_cast<int64_t>(strlen(name))});
        }
        update.Publish("updates.json", ToJson(list));
    };
    publish("1.0.5", {"1.pak"});
    CHECK(update.Run() == "updates.json 1.pak ");
    CHECK(update.Local("localversion.txt") == "-"); // it is still the one that was shipped
    publish("1.0.6", {"1.pak", "2.pak"});
    CHECK(update.Run() == "updates.json 2.pak ");
    CHECK(update.Local("localversion.txt") == "1.0.6");

    // Back and forth: that something like it was downloaded once does not mean that it is still here.
    for (const char* contents : {"new", "1.pak", "new"}) {
        update.Publish("1.pak", contents);
        update.Publish("updates.json",
            ToJson(Package::PakUpdateFiles{
                "1.0.6", 0, {{"1.pak", Md5Of(contents), static_cast<int64_t>(strlen(contents))}}}));
        CHECK(update.Run() == "updates.json 1.pak ");
        CHECK(update.Local("updates/1.pak") == contents);
        CHECK(update.Run() == "updates.json ");
    }

    const std::string list = update.Local("updates/updates.json");
    publish("1.0.5", {"3.pak"}); // older than what is here
    CHECK(update.Run() == "updates.json ");
    CHECK(update.Local("updates/updates.json") == list);
    CHECK(update.Local("localversion.txt") == "1.0.6");
}

TEST_CASE("updates: without a sound list the game starts with what it has") {
    const struct {
        const char* name;
        std::string list;
    } cases[] = {
        {"no JSON", "<html>"},
        {"a file elsewhere", R"([{"remotePath": "../a", "md5": "MD5", "size": 1}])"},
        {"an absolute path", R"([{"remotePath": "/etc/a", "md5": "MD5", "size": 1}])"},
        {"no name", R"([{"md5": "MD5", "size": 1}])"},
        {"no digest", R"([{"remotePath": "a", "size": 1}])"},
        {"no size", R"([{"remotePath": "a", "md5": "MD5", "size": -1}])"},
        {"more than there can be", R"([{"remotePath": "a", "md5": "MD5", "size": 9223372036854775807}])"},
        {"a good one before a bad one", R"([{"remotePath": "a", "md5": "MD5", "size": 1}, {"remotePath": ".."}])"},
    };
    Update update(true);
    update.Publish("a", "a");
    for (auto& test : cases) {
        CAPTURE(test.name);
        std::string list = R"({"version": "1.0.9", "datas": )" + test.list + "}";
        if (size_t at = list.find("MD5"); at != list.npos) list.replace(at, 3, Md5Of("a"));
        update.Publish("updates.json", list);
        update.log.Clear();
        CHECK(update.Run() == "updates.json ");
        CHECK(update.log.Has("the list of updates is refused"));
        CHECK(update.Local("localversion.txt") == "-");
        CHECK(update.Local("updates/updates.json") == "-");
    }
    update.server.Expect("/hot/linux/1.0.5/updates.json", {{.status = 404}});
    CHECK(update.Run() == "updates.json ");
    WriteFileOrThrow(update.folder / "server/login/server_list", R"({"canHotUp": false, "hotAddress": "http://a"})");
    CHECK(update.Run() == "");
}

TEST_CASE("updates: what fails is tried again, and goes on where it was") {
    Update update(true);
    const std::string large(20'000, 'x');
    update.Publish("a", "a");
    update.Publish("large", large);
    Package::PakUpdateFiles list{"1.0.9", 0, {{"a", Md5Of("a"), 1}, {"large", Md5Of(large), 20'000}}};
    update.Publish("updates.json", ToJson(list));
    update.server.Expect("/hot/linux/1.0.5/large", {{.cutAfter = 10'000}, {.status = 500}, {.cutAfter = 10'000}});
    CHECK(update.Run() == "updates.json a large large if newer large large if newer large from 10000 ");
    CHECK(update.Local("updates/large") == large);
}

TEST_CASE("updates: the player is asked where that is called for") {
    constexpr int64_t Limit = 20'000 * 1024;
    const struct {
        const char* name;
        NetworkReachability network;
        int64_t size;
        const char* question;
    } cases[] = {
        {"Wi-Fi", NetworkReachability::LocalArea, Limit, ""},
        {"little mobile data", NetworkReachability::CarrierData, Limit - 1, ""},
        {"much mobile data", NetworkReachability::CarrierData, Limit,
            "The update takes 19.53 MB of mobile data. Download it now?"},
        {"no network", NetworkReachability::None, 1, "The network is gone. Try again?"},
    };
    Update update(true);
    for (auto& test : cases) {
        CAPTURE(test.name);
        const std::string contents(static_cast<size_t>(test.size), test.name[0]);
        update.Publish("a", contents);
        update.Publish(
            "updates.json", ToJson(Package::PakUpdateFiles{"1.0.9", 0, {{"a", Md5Of(contents), test.size}}}));
        theDevice.network = test.network;
        update.Start();
        if (*test.question) {
            REQUIRE(update.StepUntil([&] { return update.Question() == test.question; }));
            CHECK(!Engine::HasQuit());
            update.Answer("ConfirmBtn");
        }
        CHECK(update.Finish() == "updates.json a ");
        CHECK(update.Question() == "");
    }

    // The question goes when the network changes for the better, and the program when the player has enough.
    update.Publish("a", "new");
    update.Publish("updates.json", ToJson(Package::PakUpdateFiles{"1.0.9", 0, {{"a", Md5Of("new"), 3}}}));
    update.Start();
    REQUIRE(update.StepUntil([&] { return update.Question() != ""; }));
    theDevice.network = NetworkReachability::LocalArea;
    update.server.Expect("/hot/linux/1.0.5/a", {4, {.status = 500}});
    REQUIRE(update.StepUntil([&] { return update.Question() == ""; }));
    REQUIRE(update.StepUntil([&] { return update.Question() != ""; })); // after three attempts
    update.Answer("CancelBtn");
    CHECK(Engine::HasQuit());
}
