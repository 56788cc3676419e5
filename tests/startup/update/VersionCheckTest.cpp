/*
 * Tests how start-up downloads an update, installs it or falls back to what it had, from the
 * section `Version` until `AppAwake`. The fixture `Update` gives each test its own folder, server
 * and signing key. A test publishes files and an updates.json, `Start` restarts the start-up
 * singleton and enters the section, and `Finish` steps it to the end and returns the requests that
 * the server saw. `Local` reads what is on disk, and `InForce` what the game would use. Repeated
 * runs in one test act as restarts of the game on the same player folder.
 */
#include "startup/update/VersionCheck.h"
#include "ContentPacker.h"
#include "DiskLimit.h"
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
#include "ModuleKey.h"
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
#include <fcntl.h>
#include <sstream>
#include <sys/wait.h>
#include <unistd.h>

using namespace morvane;

// Replaces the C library's rename, so that a test can kill the process just before the nth one.
static std::atomic<int> renamesUntilKill = 0;
extern "C" int rename(const char* from, const char* to) noexcept {
    // Zero switches the counter off. With 2, the first rename lowers it to 1 and goes through; the
    // second lowers it to 0, and the process dies with that file still under its old name. The
    // work is left to `renameat`, as calling `rename` would come back here.
    if (renamesUntilKill > 0 && --renamesUntilKill == 0) raise(SIGKILL);
    return renameat(AT_FDCWD, from, AT_FDCWD, to);
}

namespace {
std::string Md5Of(const std::string& text) { return GameDelegate::Md5(AsBytes(text)); }

// Runs start-up from the section `Version` on, for a build of version 1.0.5.
struct Update : Tracked {
    explicit Update(bool isPacked) {
        // This is static and set anew by each fixture, so a test that needs a longer pause changes
        // it after building the fixture.
        VersionCheck::ms_fRetryPause = 0.05f;
        theFolders = {"game/content/data", folder / "data/StreamingAssets", folder / "player"};
        Scenes::Define("host", theResources.Text("host").value());
        REQUIRE(Scenes::Load("host"));
        host = Scenes::Persistent().Find("System")->Get<FrameworkMain>();
        host->SetEnabled(false); // The test drives start-up itself.
        // The form of updates.json has to match: tests with packages publish `PakUpdateFiles`, the
        // others `UpdateFiles` with sets.
        host->eFileStreamType = isPacked ? EFileSystemType::EncrptyPak : EFileSystemType::AssetBundle;
        theResources.replacements["modulekey"] = key.Public();
        SetBuild("1.0.5");
        AllowUpdates(true);
    }
    ~Update() {
        startUp.Shutdown();
        Engine::ShutDown();
    }

    void SetBuild(const std::string& version) {
        VersionData::Config config;
        config.version = version;
        config.serverUrls = {{"", server.Url()}};
        VersionData::SetConfig(config);
    }
    void AllowUpdates(bool isAllowed) {
        WriteFileOrThrow(folder / "server/login/server_list",
            R"({"canHotUp": )" + ToJson(isAllowed) + R"(, "hotAddress": ")" + server.Url() + R"(hot"})");
    }
    // Ships plain bundles, so that the file system has an index to apply updates to.
    void Ship() {
        WriteFileOrThrow(folder / "content/Assets/a.txt", "a");
        WriteFileOrThrow(folder / "content/pack.json", R"({"packageSize": 0})");
        ContentPacker packer;
        REQUIRE(packer.Read(folder / "content") == "");
        REQUIRE(packer.WriteData(folder / "data") == "");
    }
    void Publish(const std::string& name, const std::string& contents) {
        // The folder is fixed to build 1.0.5, so after `SetBuild` with another version the server
        // has nothing to offer.
        WriteFileOrThrow(folder / "server/hot/linux/1.0.5/" + name, contents);
    }
    Package::UpdateItem Item(const std::string& name, const std::string& contents) {
        return {"", name, Md5Of(contents), static_cast<int64_t>(contents.size()), {}};
    }
    // Enters the section.
    void Start() {
        // The singleton may still be running from an earlier call. The server list has to arrive
        // before the section begins, since it holds the address of the updates. Its own request is
        // then taken out of the log, so that `Finish` returns the requests of the section.
        startUp.Shutdown();
        startUp.Init(host.Get());
        bool hasList = false;
        ServerList::ReqList({this, [&hasList](const std::string&, const UserData&) { hasList = true; }});
        REQUIRE(::StepUntil([&] { return hasList; }));
        server.TakeLog();
        startUp.SetSection(EStartUpSection::Version);
    }
    // Updates start-up along with each step, as the disabled host does not. The `::` keeps the
    // call from finding this method again.
    template<class Condition> bool StepUntil(Condition condition) {
        return ::StepUntil([&] {
            startUp.Update();
            return condition();
        });
    }
    // Runs the section to its end, and returns the names that were requested.
    std::string Finish() {
        REQUIRE(StepUntil([&] { return startUp.GetSection() == EStartUpSection::AppAwake; }));
        std::string fetched, line;
        // Cuts the common beginning off each line: "GET /hot/linux/1.0.5/3/a" becomes "3/a ". A
        // resumed download keeps its offset, as in "large from 12000 ".
        for (std::istringstream lines(server.TakeLog()); std::getline(lines, line);)
            fetched += line.substr(std::string("GET /hot/linux/1.0.5/").size()) + " ";
        return fetched;
    }
    std::string Run() {
        Start();
        return Finish();
    }
    // Returns the question being shown, or an empty string.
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
    // Returns the contents of an updated file if the update in force has it, and otherwise "-".
    std::string InForce(const std::string& name) {
        const bool isInForce = FrameworkStartUp::GetFileSystem()->GetPackages()->GetUpdatedMd5(name);
        return isInForce ? Local("updates/" + name) : "-";
    }

    TempFolder folder;
    log::Capture log;
    UpdateServer server{folder / "server"};
    ModuleKey key;
    FrameworkStartUp& startUp = FrameworkStartUp::getInstance();
    Ref<FrameworkMain> host;
};
}

TEST_CASE("updates: the newest set supplies each bundle, and only missing files are downloaded") {
    Update update(false);
    for (const char* name : {"1/old", "2/a", "2/raws/r", "3/a", "3/b"}) update.Publish(name, name);
    Package::UpdateFiles list;
    list.version = "1.0.10";
    // Bundle a is in two sets and comes from the newer one, so 2/a is not requested. The set 1.0.4
    // is older than the build, so 1/old is left out. Versions compare by number: as text, 1.0.10
    // would come before 1.0.5.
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
    // The files are installed, but nothing was shipped here, so there is no index to apply them
    // to, and the file system reports the new version from the next start on.
    CHECK(FrameworkStartUp::GetFileSystem()->GetVersion() == "1.0.5");

    CHECK(update.Run() == "updates.json ");
    CHECK(FrameworkStartUp::GetFileSystem()->GetVersion() == "1.0.10");

    // A deleted raw file is not downloaded again, also when the cache begins with a byte order mark.
    WriteFileOrThrow(update.folder / "player/updates/download.catch", "\xef\xbb\xbf" + Md5Of("2/raws/r") + "\r\n");
    std::filesystem::remove_all(update.folder / "player/updates/raws");
    std::filesystem::remove(update.folder / "player/updates/a");
    CHECK(update.Run() == "updates.json 3/a ");

    // This path would leave the update folder. The digest changes too, so that accepting the list
    // would show up as a request for the file.
    list.datas[0].rootDir = "../3";
    list.datas[0].datas[0].md5 = Md5Of("new");
    update.Publish("updates.json", ToJson(list));
    CHECK(update.Run() == "updates.json ");
    CHECK(update.log.Has("is rejected"));
}

TEST_CASE("updates: packages are downloaded when their digest changes, and older lists are ignored") {
    Update update(true);
    // A plain file sits where the staging folder belongs, and the update has to get past it.
    WriteFileOrThrow(update.folder / "player/updates/updates.staged", "not a folder");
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
    CHECK(update.Local("localversion.txt") == "-"); // The version is still the shipped one.
    publish("1.0.6", {"1.pak", "2.pak"});
    CHECK(update.Run() == "updates.json 2.pak ");
    CHECK(update.Local("localversion.txt") == "1.0.6");

    // Back and forth: having downloaded a digest once does not mean that the file is still here.
    for (const char* contents : {"new", "1.pak", "new"}) {
        // The version stays at 1.0.6, and a list of equal version is accepted: what counts is the
        // digest of the file that is on disk now.
        update.Publish("1.pak", contents);
        update.Publish("updates.json",
            ToJson(Package::PakUpdateFiles{
                "1.0.6", 0, {{"1.pak", Md5Of(contents), static_cast<int64_t>(strlen(contents))}}}));
        CHECK(update.Run() == "updates.json 1.pak ");
        CHECK(update.Local("updates/1.pak") == contents);
        CHECK(update.Run() == "updates.json ");
    }

    // Neither of the next two lists may replace this one: the first is older, the second has no
    // `datas`. An empty `datas`, on the other hand, is valid and removes the installed files.
    const std::string list = update.Local("updates/updates.json");
    publish("1.0.5", {"3.pak"}); // Older than the installed version.
    CHECK(update.Run() == "updates.json ");
    CHECK(update.Local("updates/updates.json") == list);
    CHECK(update.Local("localversion.txt") == "1.0.6");
    CHECK(update.log.Has(R"(its version "1.0.5" is older than 1.0.6)"));

    update.Publish("updates.json", R"({"version": "1.0.7"})");
    update.Run();
    CHECK(update.Local("updates/updates.json") == list);
    CHECK(update.Local("localversion.txt") == "1.0.6");

    update.Publish("updates.json", R"({"version": "1.0.7", "datas": []})"); // Withdraws everything.
    update.Run();
    CHECK(update.Local("updates/1.pak") == "-");
    CHECK(update.Local("localversion.txt") == "1.0.7");
}

TEST_CASE("updates: a digest may be in capitals, and a package's size may be missing") {
    Update update(true);
    // One byte above the body limit of `HttpClient`. The list gives no size, and the package has
    // to arrive complete all the same.
    const std::string contents(HttpClient::MaxBodySize + 1, 'x');
    std::string md5 = Md5Of(contents);
    for (char& digit : md5) digit = static_cast<char>(std::toupper(digit));
    update.Publish("a.pak", contents);
    update.Publish(
        "updates.json", R"({"version": "1.0.6", "datas": [{"remotePath": "a.pak", "md5": ")" + md5 + "\"}]}");

    CHECK(update.Run() == "updates.json a.pak ");
    CHECK(update.Local("updates/a.pak").size() == contents.size());
    CHECK(update.Run() == "updates.json ");
}

TEST_CASE("updates: after a kill at any step the game is wholly old or wholly new") {
    Update update(false);
    update.Ship();
    // The version doubles as the contents of the files and as their folder, so one character tells
    // which update a file comes from. Each update also has a file that the other lacks, `old` or
    // `new`, to show that files are removed and added together with the rest.
    auto publish = [&](const std::string& version, const std::string& ownFile) {
        Package::UpdateData set{0, version, version, {}, {}};
        for (const std::string& name : {std::string("a"), std::string("b/c"), ownFile})
            set.datas.push_back(update.Item(name, version));
        for (auto& item : set.datas) update.Publish(version + "/" + item.abName, version);
        const std::string script = "HotScripts/Main.dll", contents = update.key.Signed(version);
        set.rawDatas = {update.Item(script, contents)};
        update.Publish(version + "/" + script, contents);
        update.Publish("updates.json", ToJson(Package::UpdateFiles{version, {set}, {}}));
    };
    auto state = [&] {
        // The installed version, then the first character of each file in force, which is enough
        // for the signed script too, as it begins with its contents. "2 2 2 2 2 -" is version 2
        // with a, b/c, the script and `old`, and without `new`.
        std::string text = update.Local("localversion.txt");
        for (const char* name : {"a", "b/c", "HotScripts/Main.dll", "old", "new"})
            text += " " + update.InForce(name).substr(0, 1);
        return text;
    };
    const std::string whollyOld = "2 2 2 2 2 -", whollyNew = "3 3 3 3 - 3";

    int oldOutcomes = 0, newOutcomes = 0;
    // Round `step` dies just before the rename of that number, so the rounds go through the
    // installation one rename at a time. Each begins with update 2 freshly installed in an empty
    // player folder.
    for (int step = 1;; ++step) {
        CAPTURE(step);
        std::filesystem::remove_all(update.folder / "player");
        publish("2", "old");
        update.Run();
        REQUIRE(state() == whollyOld);

        publish("3", "new");
        // The child has its own copy of the counter, so the parent's renames are not counted.
        // `_exit` skips the destructors, as the folder and the server are still in use by the
        // parent.
        const pid_t child = fork();
        if (child == 0) {
            renamesUntilKill = step;
            update.Start();
            update.StepUntil([&] { return update.startUp.GetSection() == EStartUpSection::AppAwake; });
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        // A child that was not killed got through with fewer renames than `step`, so there is no
        // later point to try.
        if (!WIFSIGNALED(status)) break;

        // With updates off, the run has to settle on one side using what is on disk. The version
        // tells which side that should be, and a mixture such as "3 3 2 2 2 -" fits neither text.
        update.AllowUpdates(false);
        update.Run();
        CHECK(state() == (state()[0] == '2' ? whollyOld : whollyNew));
        ++(state() == whollyOld ? oldOutcomes : newOutcomes);

        update.AllowUpdates(true);
        update.Run();
        CHECK(state() == whollyNew);
        CHECK(update.Local("updates/old") == "-");
    }
    // These counts also prove that kills took place: had the replaced `rename` not been called,
    // the first child would have ended normally and both would be 0.
    CHECK(oldOutcomes >= 6); // The list, four downloads and the commit.
    CHECK(newOutcomes >= 6); // Four files, the version and the list.
}

TEST_CASE("updates: an update ends with the build that it was made for") {
    Update update(false);
    update.Ship();
    update.Publish("2/a", "a");
    update.Publish(
        "updates.json", ToJson(Package::UpdateFiles{"1.0.9", {{0, "2", "1.0.9", {update.Item("a", "a")}, {}}}, {}}));
    update.Run();
    CHECK(update.InForce("a") == "a");
    CHECK(FrameworkStartUp::GetFileSystem()->GetVersion() == "1.0.9");

    // The installed 1.0.9 is newer than this build as well, but it was made for 1.0.5. It
    // therefore goes, files included, although there is no new list.
    update.SetBuild("1.0.7"); // The server has nothing for it yet.
    update.Run();
    CHECK(update.InForce("a") == "-");
    CHECK(update.Local("updates/a") == "-");
    CHECK(FrameworkStartUp::GetFileSystem()->GetVersion() == "1.0.7");
}

TEST_CASE("updates: an update is refused whole if one of its scripts would not run") {
    Update update(false);
    update.Ship();
    update.Publish("2/a", "a");
    auto run = [&](const std::string& script, const std::string& contents) {
        const std::string name = "HotScripts/" + script;
        update.Publish("2/" + name, contents);
        // The unsigned script in this set does no harm, because 1.0.4 is older than the build and
        // the set is left out.
        const Package::UpdateData skipped{0, "1", "1.0.4", {}, {update.Item("HotScripts/Old.json", "unsigned")}};
        const Package::UpdateData set{0, "2", "2", {update.Item("a", "a")}, {update.Item(name, contents)}};
        update.Publish("updates.json", ToJson(Package::UpdateFiles{"2", {skipped, set}, {}}));
        update.Run();
        // Joins the bundle and the version: "--" means that neither was installed, "a2" that both
        // were.
        return update.InForce("a") + update.Local("localversion.txt");
    };
    // Refused in turn are a script without signature, one signed with another key, and a library
    // that does not fit the build. The type list in the last call needs nothing but the right
    // signature.
    CHECK(run("Types.json", "{}") == "--");
    CHECK(run("Types.json", ModuleKey().Signed("{}")) == "--");
    CHECK(run("MainScripts.dll", update.key.Signed("for another build")) == "--");
    CHECK(run("Types.json", update.key.Signed("{}")) == "a2");

    // The same holds for what is installed already.
    theResources.replacements["modulekey"] = ModuleKey().Public();
    update.AllowUpdates(false);
    update.Run();
    CHECK(update.InForce("a") == "-");
}

TEST_CASE("updates: trying again gets the update that the server has by then") {
    Update update(true);
    auto list = [&](const std::string& version, const std::string& contents) {
        update.Publish("updates.json", ToJson(Package::PakUpdateFiles{version, 0, {{"a", Md5Of(contents), 3}}}));
    };
    const char* question = "The network is gone. Try again?";
    update.Publish("a", "new");
    // The digest is that of "old" while the server has "new", of the same size, so the file
    // arrives and fails its check.
    list("1.0.6", "old");
    update.Start();
    REQUIRE(update.StepUntil([&] { return update.Question() == question; }));

    // First the server answers 503, then with a page that is no list. The question has to close on
    // the answer and come back both times.
    for (const char* unusable : {"", "<html>"}) {
        if (*unusable) update.Publish("updates.json", unusable);
        else update.server.Expect("/hot/linux/1.0.5/updates.json", {{.status = 503}});
        update.Answer("ConfirmBtn");
        CHECK(update.Question() == "");
        REQUIRE(update.StepUntil([&] { return update.Question() == question; }));
    }

    list("1.0.7", "new");
    update.server.TakeLog();
    update.Answer("ConfirmBtn");
    CHECK(update.Finish() == "updates.json a ");
    CHECK(update.Local("updates/a") == "new");
    CHECK(update.Local("localversion.txt") == "1.0.7");
}

TEST_CASE("updates: one that comes out during a download is installed instead, without a question") {
    Update update(true);
    auto publish = [&](const std::string& version) {
        Package::PakUpdateFiles list{version, 0, {{"a", Md5Of("a"), 1}, {"b", Md5Of(version), 5}}};
        update.Publish("a", "a");
        update.Publish("b", version);
        update.Publish("updates.json", ToJson(list));
    };
    publish("1.0.6");
    update.Start();
    // The list has been saved by now, and b is replaced before it is fetched. Its digest then does
    // not fit 1.0.6, which leads to the new list; a is unchanged there and not requested twice.
    REQUIRE(update.StepUntil([&] { return update.Local("updates/updates.next") != "-"; }));
    publish("1.0.7");
    CHECK(update.Finish() == "updates.json a b updates.json b ");
    CHECK(update.Local("updates/b") == "1.0.7");
}

TEST_CASE("updates: a large one that comes out during a download on mobile data needs consent") {
    Update update(true);
    theDevice.network = NetworkReachability::CarrierData;
    // 20,000 * 1,024 bytes are 20,480,000, which divided by 1,048,576 gives the 19.53 MB of the
    // question.
    const std::string large(20'000 * 1024, 'x');
    auto list = [&](const std::string& version, int64_t size) {
        update.Publish("updates.json", ToJson(Package::PakUpdateFiles{version, 0, {{"a", Md5Of(large), size}}}));
    };
    update.Publish("a", large);
    // The list claims 3 bytes, so the download begins without a question. The mismatch is noticed
    // on the way, and the next list, which states the true size, leads to the question.
    list("1.0.6", 3);
    update.Start();
    REQUIRE(update.StepUntil([&] { return update.log.Has("expected size"); }));
    list("1.0.7", static_cast<int64_t>(large.size()));
    REQUIRE(update.StepUntil([&] { return update.Question() != ""; }));
    CHECK(update.Question() == "The update takes 19.53 MB of mobile data. Download it now?");

    // So does going on after a failure. The answer holds until the download begins.
    update.server.Expect("/hot/linux/1.0.5/a", {{.cutAfter = 1'000}});
    update.Answer("ConfirmBtn");
    REQUIRE(update.StepUntil([&] { return update.Question() != ""; }));
    update.server.Expect("/hot/linux/1.0.5/updates.json", {{.status = 503}});
    // The failed request for the list must not use up the consent: `Finish` gives no answers, so
    // another question would keep it from ending.
    update.Answer("ConfirmBtn");
    update.Finish();
    theDevice.network = NetworkReachability::LocalArea;
}

TEST_CASE("updates: a short outage does not cost what has been downloaded") {
    Update update(true);
    VersionCheck::ms_fRetryPause = 0.5f;
    const std::string large(20'000, 'x');
    update.Publish("large", large);
    update.Publish("updates.json", ToJson(Package::PakUpdateFiles{"1.0.6", 0, {{"large", Md5Of(large), 20'000}}}));
    auto server = std::make_unique<UpdateServer>(update.folder / "server");
    const std::string url = server->Url();
    WriteFileOrThrow(
        update.folder / "server/login/server_list", R"({"canHotUp": true, "hotAddress": ")" + url + R"(hot"})");
    server->Expect("/hot/linux/1.0.5/large", {{.cutAfter = 12'000}});

    update.Start();
    REQUIRE(update.StepUntil([&] { return update.Local("updates/updates.staged/large.download").size() > 12'000; }));
    server.reset();
    update.log.Clear();
    REQUIRE(update.StepUntil([&] { return update.log.Has("updates.json\"download failed!"); }));
    // The address in the server list must stay valid, so the new server takes over the port: the
    // text after the last colon, where `stoi` stops at the slash.
    server = std::make_unique<UpdateServer>(update.folder / "server", std::stoi(url.substr(url.rfind(':') + 1)));
    update.Finish();
    CHECK(update.Local("updates/large") == large);
    // This server's log began with the restart, so the download went on from the 12,000 bytes that
    // the first server had sent.
    CHECK(server->TakeLog().find("large from 12000") != std::string::npos);
}

TEST_CASE("updates: a list whose download broke is downloaded anew at the next start") {
    Update update(true);
    update.Publish("a", "a");
    update.Publish("updates.json", ToJson(Package::PakUpdateFiles{"1.0.6", 0, {{"a", Md5Of("a"), 1}}}));
    update.server.Expect("/hot/linux/1.0.5/updates.json", {{.cutAfter = 20}});
    CHECK(update.Run() == "updates.json ");
    // A resumed list would appear with its offset, as "updates.json from 20 ", so the exact text
    // also shows that it began anew.
    CHECK(update.Run() == "updates.json a ");
}

TEST_CASE("updates: a file is hashed again only when its size or time changes, and damage disables the update") {
    Update update(false);
    update.Ship();
    for (const char* name : {"a", "b"}) update.Publish(std::string("2/") + name, "good");
    update.Publish("updates.json",
        ToJson(
            Package::UpdateFiles{"2", {{0, "2", "2", {update.Item("a", "good"), update.Item("b", "good")}, {}}}, {}}));
    update.Run();

    const std::string path = update.folder / "player/updates/a";
    const auto time = std::filesystem::last_write_time(path);
    WriteFileOrThrow(path, "evil");
    // "evil" is as long as "good" and gets the old time back, so neither of the two signs of a
    // change is there.
    std::filesystem::last_write_time(path, time);
    CHECK(update.Run() == "updates.json ");
    CHECK(update.InForce("a") == "evil"); // It was not read.

    // One second is enough to have the file hashed again. The damage to a puts b and the version
    // out of force too, as an update counts as a whole.
    std::filesystem::last_write_time(path, time + std::chrono::seconds(1));
    update.AllowUpdates(false);
    update.Run();
    CHECK(update.InForce("a") == "-");
    CHECK(update.InForce("b") == "-");
    CHECK(FrameworkStartUp::GetFileSystem()->GetVersion() == "1.0.5");

    update.AllowUpdates(true);
    CHECK(update.Run() == "updates.json 2/a ");
    CHECK(update.InForce("a") == "good");
}

TEST_CASE("updates: without a valid list the game starts with what it has") {
    auto named = [](const std::string& name) {
        return R"([{"remotePath": ")" + name + R"(", "md5": "MD5", "size": 1}])";
    };
    // The real digest is put in for MD5 below, so that it is the named flaw that gets a list
    // rejected. The last list begins with a good entry, which must not be fetched either.
    const struct {
        const char* name;
        std::string list;
    } cases[] = {
        {"no JSON", "<html>"},
        {"a file elsewhere", named("../a")},
        {"an absolute path", named("/etc/a")},
        {"a name too long for the file system", named(std::string(256, 'a'))},
        {"the next list", named("updates.next")},
        {"the download cache", named("download.catch")},
        {"the list by another path", named("./updates.json")},
        {"a file inside a file", R"([{"remotePath": "a", "md5": "MD5"}, {"remotePath": "a/b", "md5": "MD5"}])"},
        {"no name", R"([{"md5": "MD5", "size": 1}])"},
        {"no digest", R"([{"remotePath": "a", "size": 1}])"},
        {"a negative size", R"([{"remotePath": "a", "md5": "MD5", "size": -1}])"},
        {"more than there can be", R"([{"remotePath": "a", "md5": "MD5", "size": 9223372036854775807}])"},
        {"a good one before a bad one", R"([{"remotePath": "a", "md5": "MD5", "size": 1}, {"remotePath": ".."}])"},
    };
    Update update(true);
    update.Publish("a", "a");
    for (auto& test : cases) {
        CAPTURE(test.name);
        std::string list = R"({"version": "1.0.9", "datas": )" + test.list + "}";
        // Ends because a digest has no letter M, so a replaced spot does not match again.
        for (size_t at; (at = list.find("MD5")) != list.npos;) list.replace(at, 3, Md5Of("a"));
        update.Publish("updates.json", list);
        update.log.Clear();
        CHECK(update.Run() == "updates.json ");
        CHECK(update.log.Has("is rejected"));
        CHECK(update.Local("localversion.txt") == "-");
        CHECK(update.Local("updates/updates.json") == "-");
    }
    update.server.Expect("/hot/linux/1.0.5/updates.json", {{.status = 404}});
    CHECK(update.Run() == "updates.json ");
    CHECK(update.log.Has("status 404 (" + update.server.Url() + "hot/linux/1.0.5/updates.json)"));
    update.AllowUpdates(false);
    CHECK(update.Run() == "");
}

TEST_CASE("updates: a list whose sets all lack their datas or their version is ignored") {
    Update update(false);
    // One set each: without `datas`, without a version, and with a version that is no number. With
    // no set left, the 9.0.0 of the list itself must not be recorded.
    for (const char* set : {R"("version": "9.0.0")", R"("datas": [])", R"("version": "new", "datas": [])"}) {
        CAPTURE(set);
        update.Publish("updates.json", R"({"version": "9.0.0", "datas": [{)" + std::string(set) + "}]}");
        CHECK(update.Run() == "updates.json ");
        CHECK(update.Local("localversion.txt") == "-");
        CHECK(update.Local("updates/updates.json") == "-");
    }
}

TEST_CASE("updates: only attempts without progress count, with a pause between them") {
    Update update(true);
    const std::string large(20'000, 'x');
    update.Publish("a", "a");
    update.Publish("large", large);
    Package::PakUpdateFiles list{"1.0.9", 0, {{"a", Md5Of("a"), 1}, {"large", Md5Of(large), 20'000}}};
    update.Publish("updates.json", ToJson(list));
    const std::string path = "/hot/linux/1.0.5/large";
    const UpdateServer::Fault fine, cut{.cutAfter = 2'000}, down{.status = 503},
        noRanges{.cutAfter = 2'000, .hasNoLength = true};

    SUBCASE("six cuts") {
        // Six cuts of 2,000 bytes give 12,000, where the last request goes on. So many failures in
        // a row would bring up the question, so progress must reset the count.
        update.server.Expect(path, {cut, fine, cut, fine, cut, fine, cut, fine, cut, fine, cut});
        CHECK(update.Run().ends_with("large from 12000 "));
    }
    SUBCASE("a short outage") {
        VersionCheck::ms_fRetryPause = 0.3f;
        update.server.Expect(path, {down, down, down});
        const auto start = std::chrono::steady_clock::now();
        update.Run();
        // Three failures mean three pauses of 0.3 s, 900 ms in all. No question comes up, or `Run`
        // would not end without an answer.
        CHECK(std::chrono::steady_clock::now() - start > std::chrono::milliseconds(800));
    }
    SUBCASE("a server that cannot resume and always breaks") {
        // Breaking at the same 2,000 bytes again is no progress, so the attempts run out and the
        // question comes. By then the faults are used up, and trying again succeeds.
        update.server.Expect(path, {cut, fine, noRanges, fine, noRanges, fine, noRanges});
        update.Start();
        REQUIRE(update.StepUntil([&] { return update.Question() == "The network is gone. Try again?"; }));
        update.Answer("ConfirmBtn");
        update.Finish();
    }
    SUBCASE("a full disk") {
        {
            // The limit is below the 20,000 bytes of the file. It ends with the block, before the
            // question is answered, so the next attempt has room.
            DiskLimit limit(10'000);
            update.Start();
            REQUIRE(update.StepUntil([&] { return update.Question() != ""; }));
        }
        CHECK(update.Question().starts_with("The update cannot be saved."));
        update.Answer("ConfirmBtn");
        update.Finish();
    }
    CHECK(update.Local("updates/large") == large);
}

TEST_CASE("updates: the player is asked before large mobile downloads and without a network") {
    // The limit itself already needs consent: 20,480,000 bytes lead to the question, and one byte
    // less does not.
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
        // Filled with the first letter of the case's name, which differs between the cases, so
        // each has its own digest and is downloaded anew.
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

    // The question closes when the network improves, and cancelling it quits the game.
    update.Publish("a", "new");
    update.Publish("updates.json", ToJson(Package::PakUpdateFiles{"1.0.9", 0, {{"a", Md5Of("new"), 3}}}));
    update.Start();
    REQUIRE(update.StepUntil([&] { return update.Question() != ""; }));
    theDevice.network = NetworkReachability::LocalArea;
    // Four failures in a row, one more than in the short outage above, use up the attempts. The
    // second question thus belongs to the download that began when the first one closed.
    update.server.Expect("/hot/linux/1.0.5/a", {4, {.status = 500}});
    REQUIRE(update.StepUntil([&] { return update.Question() == ""; }));
    REQUIRE(update.StepUntil([&] { return update.Question() != ""; })); // After three attempts.
    update.Answer("CancelBtn");
    CHECK(Engine::HasQuit());
}
