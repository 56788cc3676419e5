/*
 * Tests the web requests, the server list, the version record and the address probe, mostly
 * against a local HTTP server. `Web` provides a scene object with the handler, a folder that the
 * server serves and a captured log. A test writes a file there or scripts faults with `Expect`,
 * sends a request, and steps the engine until the callback has changed `answer`. The
 * configuration, the parsed list and the handler are global state, so later steps of a test build
 * on what earlier ones left.
 */
#include "startup/update/ServerList.h"

#include "core/BinaryUtil.h"
#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/scene/Scene.h"
#include "RealTime.h"
#include "startup/native/GameDelegate.h"
#include "startup/update/URLVerify.h"
#include "startup/update/VersionData.h"
#include "startup/update/WebHandler.h"
#include "TempFolder.h"
#include "UpdateServer.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {
struct Web : Tracked {
    Web() { Scenes::Active().Add("web").Add<WebHandler>(); }
    ~Web() { Engine::ShutDown(); }

    // The dash stands for no answer yet, and `Wait` steps until it is gone, so `answer` has to be
    // reset for each request that is waited for.
    WebHandler::ResponseCallback Listen() {
        answer = "-";
        return {this, [this](const std::string& text) { answer = text; }};
    }
    std::string Wait() {
        REQUIRE(StepUntil([this] { return answer != "-"; }));
        return answer;
    }
    // Sends a `Variable` along as user data and records whether the callback gets an object of
    // that type back.
    std::string AskList() {
        answer = "-";
        ServerList::ReqList({this,
                                [this](const std::string& text, const UserData& data) {
                                    answer = text;
                                    hasData = data.Get<Variable>() != nullptr;
                                }},
            Variable{});
        return Wait();
    }

    struct Variable {};
    // Declared before `server`, which is built from it, since members are constructed in this
    // order.
    TempFolder folder;
    log::Capture log;
    UpdateServer server{folder / ""};
    std::string answer;
    bool hasData = false;
};

void SetServers(std::vector<VersionData::Server> servers, bool isOffline = false) {
    VersionData::Config config;
    config.serverUrls = std::move(servers);
    config.offline = isOffline;
    VersionData::SetConfig(config);
}
}

TEST_CASE("web requests: the callback receives the response or a failure sentinel") {
    using Faults = std::vector<UpdateServer::Fault>;
    // The faults apply to successive requests, and `requests` is how many the server should see. A
    // bad status, an empty body, silence and a cut lead to another attempt, up to three requests
    // here, while a body that begins with "Fail" ends the matter at once. "Error: x" is an
    // ordinary answer to GET but a failure for PUT.
    const struct {
        const char* method;
        Faults faults;
        const char* answer;
        int requests;
        const char* heard = ""; // What the SetPosCallback listener receives.
    } cases[] = {
        {"GET", {{.text = "hello"}}, "hello", 1},
        {"GET", {{.text = "Fail: busy"}}, "Fail", 1},
        {"GET", {{.text = "Error: x"}}, "Error: x", 1},
        {"GET", {{.status = 500, .text = "sorry"}, {.text = "hello"}}, "hello", 2},
        {"GET", {{.status = 200}, {.isSilent = true}, {.cutAfter = 1}}, "Fail",
            3}, // An empty body counts as a failure.
        {"POST", {{.text = "hello"}}, "hello", 1, "hello"},
        {"POST", {{.text = "Fail: busy"}}, "Fail", 1},
        {"PUT", {{.text = "Error: x"}}, "Fail", 1},
        {"PUT", {{.status = 404}, {.text = "hello"}}, "hello", 2, "hello"},
    };
    Web web;
    theClock.timeScale = 0; // a pause menu asks a server, too
    WriteFileOrThrow(web.folder / "page", "a page");
    std::string heard;
    WebHandler::SetPosCallback({&web, [&heard](const std::string& text) { heard = text; }});
    for (auto& test : cases) {
        CAPTURE(test.method);
        CAPTURE(test.answer);
        web.server.Expect("/page", test.faults);
        heard.clear();
        const std::string url = web.server.Url() + "page", method = test.method;
        // The return value does not tell success: `PosHttp` and `PutHttp` return false although
        // the request is sent and answered.
        if (method == "GET") CHECK(WebHandler::ReqHttp(url, web.Listen(), 3, 1));
        else if (method == "POST") CHECK(!WebHandler::PosHttp(url, "{}", web.Listen(), 3, 1));
        else CHECK(!WebHandler::PutHttp(url, "{}", web.Listen(), 3, 1));
        CHECK(web.Wait() == test.answer);
        CHECK(heard == test.heard);
        const std::string log = web.server.TakeLog();
        CHECK(std::count(log.begin(), log.end(), '\n') == test.requests);
        CHECK(log.starts_with(method + " /page"));
    }
    CHECK(web.log.Has("http request error:[" + web.server.Url() + "page] error:status 500"));
    CHECK(WebHandler::ReqHttp("", web.Listen(), 3, 1));
    // An empty address is answered inside the call, without a step of the engine, and with another
    // word than a failed request.
    CHECK(web.answer == "Faild");
    WebHandler::Init(nullptr);
    CHECK(!WebHandler::ReqHttp(web.server.Url(), web.Listen(), 3, 1));
    CHECK(web.log.Has("the host has no WebHandler"));
}

TEST_CASE("server list: a response fills the addresses and servers") {
    Web web;
    // The first server that has an address is used, so "none" is skipped and "second" is not
    // needed.
    SetServers({{"none", ""}, {"first", web.server.Url()}, {"second", "http://127.0.0.1:1"}});
    const std::string list = web.folder / "login/server_list";
    WriteFileOrThrow(
        list, R"({"canHotUp": true, "hotAddress": "http://hot", "matchAddress": "h:80", "loginNotice": "Hi",
        "more": 1, "servers": [{"id": 1, "type": 1, "name": "A", "ip": "1.2.3.4", "port": "80"},
                               {"id": 2, "type": 7}, {"id": 3, "type": 1}]})");
    CHECK(web.AskList().starts_with("{\"canHotUp\""));
    CHECK(web.hasData);
    CHECK(ServerList::GetVersionIsUpdate());
    CHECK(ServerList::GetHotAddress() == "http://hot");
    CHECK(ServerList::GetMatchAddress() == "h:80");
    CHECK(ServerList::GetLoginNotice() == "Hi");
    CHECK(ServerList::GetLoginAddress() == web.server.Url());
    // Servers are grouped by type: ids 1 and 3 have type 1, which is `Login`, and id 2 has type 7.
    REQUIRE(ServerList::GetServers(EServerType::Login).size() == 2);
    CHECK(ServerList::GetServers(EServerType::Login)[0].port == "80");
    CHECK(ServerList::GetServers(EServerType::Login)[1].id == 3);

    WriteFileOrThrow(list, R"({"canHotUp": true, "matchAddress": "no address", "servers": [{"id": 4, "type": 1}]})");
    ServerList::RefreshServerList({&web, [&web](const std::string& text, const UserData&) { web.answer = text; }});
    // Reset after the request was made, which relies on the response arriving while `Wait` steps.
    web.answer = "-";
    web.Wait();
    CHECK(ServerList::GetServers(EServerType::Login).size() == 1);
    // A new list replaces the servers of the types that it contains. This one has none of type 7,
    // so id 2 stays from the first list.
    CHECK(ServerList::GetServers(EServerType{7}).size() == 1);
    CHECK(ServerList::GetMatchAddress() == "");
    CHECK(web.log.Has("login/server_list has no hotAddress"));

    WriteFileOrThrow(list, R"({"canHotUp": true, "servers": 5})");
    // The callback still gets the text, as the download worked. The list is dropped as a whole,
    // though, so its `canHotUp` of true does not count.
    CHECK(web.AskList() != "Fail");
    CHECK(!ServerList::GetVersionIsUpdate());
    CHECK(web.log.Has("login/server_list is ignored, so there are no updates: line 1"));

    for (auto& [text, match] : {std::pair("1.2.3.4:900", "1.2.3.4:900"), {"nowhere", ""}}) {
        WriteFileOrThrow(web.folder / "match/server", text);
        ServerList::ReqMatchServer(web.Listen());
        CHECK(web.Wait() == match);
    }
    // The answer "nowhere" came last but has no port, so the address before it is kept.
    CHECK(ServerList::GetMatchAddress() == "1.2.3.4:900");

    // Two requests are under way at once. If the second took the place of the first, the count
    // would stop at 1.
    int responses = 0;
    for (int i = 0; i < 2; ++i) ServerList::ReqMatchServer({&web, [&responses](const std::string&) { ++responses; }});
    CHECK(StepUntil([&] { return responses == 2; }));
}

TEST_CASE("server list: fails without a server, except in an offline build") {
    Web web;
    SetServers({{"first", web.server.Url()}}); // This server has no list.
    CHECK(web.AskList() == "Fail");
    SetServers({{"none", ""}});
    CHECK(web.AskList() == "Fail");
    WebHandler::Init(nullptr);
    SetServers({{"first", web.server.Url()}});
    CHECK(web.AskList() == "Fail");
    // The handler is still gone here, so the answer comes without a request, and the hot address
    // is that of the configured server.
    SetServers({{"first", "http://content"}}, true);
    CHECK(web.AskList() == "offline");
    CHECK(ServerList::GetHotAddress() == "http://content");
    CHECK(!ServerList::GetVersionIsUpdate());
}

TEST_CASE("server list: addresses need a host and a port") {
    // "::1:80" passes because the port is what follows the last colon, and "a:-1" because the port
    // has to be a whole number but may be negative.
    for (const char* address : {"a:1", "1.2.3.4:80", "::1:80", "a:-1"}) CHECK(ServerList::IsValidIPPort(address));
    for (const char* address : {"", ":", ":80", "a", "a:", "a:b", "a:80b", "Fail"})
        CHECK(!ServerList::IsValidIPPort(address));
}

TEST_CASE("version record: is parsed, and rejected when invalid") {
    // Builds a record field by field, in the order in which it is parsed. Bytes are cut off before
    // encrypting, so the parser gets a properly encrypted but short record. `servers` is the count
    // that the record claims; two servers follow it in any case.
    auto store = [](int magic, int servers, size_t missing = 0) {
        BinaryUtil record;
        record.WriteInt32(magic);
        record.WriteByte(9);
        record.WriteString("2.3.4");
        record.WriteShort(7);
        record.WriteString("key");
        record.WriteShort(10);
        for (bool flag : {true, false, true}) record.WriteBool(flag);
        record.WriteString("shop");
        record.WriteByte(static_cast<uint8_t>(servers));
        // A server is stored as address, then name, the reverse of `VersionData::Server`: "A" has
        // no address and "B" has "url". `GetServerUrl` skips the empty one.
        for (const char* text : {"", "A", "url", "B"}) record.WriteString(text);
        std::string bytes(record.GetBuffer());
        bytes.resize(bytes.size() - missing);
        GameDelegate::EncryptBuffer(AsBytes(bytes), 1);
        theResources.replacements["version"] = bytes;
    };
    constexpr int Magic = 0x30726576;
    for (auto [magic, servers] : {std::pair(Magic, 0), {Magic + 1, 2}}) {
        store(magic, servers);
        CHECK(!VersionData::Parser());
        CHECK(VersionData::version() == "1.0.0");
        CHECK(VersionData::defaultLanguage() == -1);
    }
    store(Magic, 2);
    CHECK(VersionData::Parser());
    CHECK(VersionData::version() == "2.3.4");
    CHECK(VersionData::base_pack_cnt() == 7);
    CHECK(VersionData::defaultLanguage() == 10);
    CHECK(VersionData::sceneStreamAB());
    CHECK(!VersionData::offline());
    CHECK(VersionData::popPrivacy());
    CHECK(VersionData::channel() == "shop");
    CHECK(VersionData::serverUrls()[1].name == "B");
    CHECK(VersionData::GetServerUrl() == "url");
    for (size_t missing = 1; missing < 35; ++missing) { // Truncated records must not crash.
        store(Magic, 2, missing);
        (void)VersionData::Parser();
    }
}

TEST_CASE("address probe: finds the first address that responds with 200") {
    Web web;
    WriteFileOrThrow(web.folder / "here", "1");
    const std::string url = web.server.Url();
    auto wait = [](URLVerify& probe) {
        REQUIRE(StepUntil([&] { return probe.isDone(); }));
        return probe.curURL();
    };
    web.server.Expect("/moved", {{.status = 301}});
    // The log below shows the search: the first address does not reach this server, a missing file
    // and a redirect do not count as found, and "later" is not asked once "here" has answered.
    URLVerify probe({"http://127.0.0.1:1/", url + "nothing", url + "moved", url + "here", url + "later"});
    CHECK(!probe.isDone());
    probe.Start();
    CHECK(wait(probe) == url + "here");
    CHECK(web.server.TakeLog() == "HEAD /nothing\nHEAD /moved\nHEAD /here\n");

    URLVerify none({url + "nothing"}), empty({}), stopped({url + "silent"});
    none.Start();
    CHECK(wait(none) == "");
    empty.Start();
    CHECK(!empty.isDone());
    // A silent server would keep the probe waiting, so it is `Abort` that ends it, at once and
    // without an address.
    web.server.Expect("/silent", {{.isSilent = true}});
    stopped.Start();
    stopped.Abort();
    CHECK(stopped.isDone());
    CHECK(stopped.curURL() == "");
}
