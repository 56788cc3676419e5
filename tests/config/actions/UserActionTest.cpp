/*
 * Follows user action records from the calls that log them to a web server that may refuse them. A
 * game framework swaps in a sender that notes each record as JSON and counts the sends. The
 * fixture can restart the game in the same folders, so records that wait in the cache file pass
 * from one run to the next. The main test plays random runs against good and bad answers and
 * compares the names logged with the names acknowledged.
 */
#include "engine/base/Json.h"
#include "engine/scene/Random.h"
#include "framework/module/TimeHelper.h"
#include "Loader.h"
#include "RealTime.h"
#include "services/RecordSender.h"
#include "startup/update/WebHandler.h"
#include "ui/panel/UIParams.h"
#include "UpdateServer.h"

#include <set>
#include <utility>

using namespace morvane;
using Actions = AUserActionManager;

namespace {

class WatchedSender : public RecordSender {
    TYPE(WatchedSender, RecordSender)
public:
    std::vector<std::string> recorded; // as JSON
    int sends = 0;
    std::function<void()> onRecord;

    void SendToServer() override {
        ++sends;
        RecordSender::SendToServer();
    }
    void OnRecordAction(const SvrUserAction& action) override {
        recorded.push_back(ToJson(action, false, true));
        // Empties the hook before calling it. The hook logs an event itself and so comes back
        // here, and would otherwise call itself without end.
        if (onRecord) std::exchange(onRecord, nullptr)();
    }
};
REGISTER(WatchedSender)

class RecordingGame : public GameFramework {
    TYPE(RecordingGame, GameFramework)
public:
    WatchedSender* sender = nullptr;

    bool OnAwake(IFrameworkCore* host) override {
        const bool isAwake = GameFramework::OnAwake(host);
        // Runs after the base class has woken up, so the watched sender is the one that stays in
        // place as the manager.
        m_pUserActionMgr = sender = RegisterModule<WatchedSender>();
        return isAwake;
    }
};
REGISTER(RecordingGame)

struct Starts {
    Starts() {
        REQUIRE(WriteFile(folder / "content/Assets/Name.txt", "a game"));
        // A fixed clock makes the time in the JSON predictable.
        TimeHelper::clock = [] { return int64_t{77}; };
    }

    WatchedSender& Restart() {
        // The old game has to be gone before the new one starts: closing it writes the waiting
        // records to the cache file, which the new one reads. References to the old sender end
        // here too.
        game.reset();
        game.emplace(folder / "game", folder / "content", RecordingGame::type);
        Scenes::Persistent().Add("web").Add<WebHandler>();
        return *game->Framework<RecordingGame>().sender;
    }

    TempFolder folder;
    const std::string cacheFile = folder / "game/player/UserActionCache.json";
    log::Capture log;
    std::optional<SmallGame> game;
};

}

TEST_CASE_FIXTURE(Starts, "user actions: events are assembled, recorded, and cached only if flagged") {
    // No game runs yet. The value is held for the next event, while the event itself is dropped
    // and does not use the value up.
    Actions::AddActionKV("early", "kept without a manager");
    Actions::LogActionEvent("lost", true);
    WatchedSender& sender = Restart();

    sender.onRecord = [] { Actions::LogActionEvent("nested"); };
    // An empty key adds nothing, and the event without a name below is not recorded but leaves the
    // collected values for "x".
    Actions::AddActionKV("", 1);
    Actions::AddActionKV("float", 1234.56789f);
    Actions::AddActionKV("bool", true);
    Actions::LogActionEvent("", true);
    Actions::LogActionEvent("x", true);
    Actions::AddRecordAction("y", "p", 5, true);
    Actions::AddRecordAction(UserActionData{"z", "", "unused", false});
    Actions::AddRecordAction(UserActionData{"", "p", "v", true});

    // In order: "x", the event logged from within its recording, "y" and "z". The nested event has
    // no properties, so the values of "x" were already cleared when it was logged.
    REQUIRE(sender.recorded.size() == 4);
    CHECK(sender.recorded[0] ==
        R"({"syncServer":true,"eventName":"x","time":77,"propertys":[{"key":"early","value":"kept without a manager"},)"
        R"({"key":"float","value":"1234.568"},{"key":"bool","value":"1"}]})");
    CHECK(sender.recorded[1] == R"({"eventName":"nested","time":77})");
    // Records added directly carry neither the collected values nor a time, and "z" loses its
    // property because the key is empty.
    CHECK(sender.recorded[2] == R"({"eventName":"y","propertys":[{"key":"p","value":"5"}]})");
    CHECK(sender.recorded[3] == R"({"eventName":"z"})");
    // Only "x" was flagged, so only it waits for the server.
    CHECK(sender.WaitingCount() == 1);
    CHECK(sender.sends == 1);

    // 19 steps of half a second make 9.5 seconds. The next one completes the 10 seconds after
    // which the sender sends by itself.
    game->Run(19, 0.5f);
    CHECK(sender.sends == 1);
    game->Run(1, 0.5f);
    CHECK(sender.sends == 2);
}

TEST_CASE_FIXTURE(
    Starts, "user actions: over restarts and a failing server, each record is acknowledged exactly once") {
    UpdateServer server(folder / "server");
    // Only the first answer acknowledges the records. The others are an HTTP error and two replies
    // with a good status but the wrong text.
    const UpdateServer::Fault answers[] = {{.text = "ok"}, {.status = 500}, {.text = "Fail: busy"}, {.text = "<html>"}};
    engine::Random random(3);
    std::multiset<std::string> logged, acknowledged;
    auto logOne = [&] {
        // The number makes each name unique, and the quotes check that names survive being written
        // as JSON and read back.
        const std::string name = "event \"" + std::to_string(logged.size()) + '"';
        logged.insert(name);
        Actions::LogActionEvent(name, true);
    };

    auto send = [&](WatchedSender& sender, const UpdateServer::Fault& answer, bool logsMeanwhile) {
        server.Expect("/records", {answer});
        sender.url = server.Url() + "records";
        sender.SendToServer();
        // This record comes too late for the request under way, so an "ok" to that request must
        // not remove it.
        if (logsMeanwhile) logOne();
        sender.SendToServer(); // must not send the same records again
        sender.url.clear();
        for (int pass = 0; pass < 3; ++pass) {
            REQUIRE(StepUntil([] { return HttpTask::UnderWay() == 0; }));
            game->Run(1, 1.1f);
        }

        const std::string request = server.TakeLog();
        Actions::AllSaveDataStruct batch;
        // The log is empty if nothing was waiting. Otherwise the JSON body starts at the first
        // brace.
        if (!request.empty()) REQUIRE(FromJson(request.substr(request.find('{')), batch) == "");
        if (answer.text == "ok")
            for (const auto& action : batch.datas) acknowledged.insert(action.eventName);
    };

    for (int start = 0; start < 8; ++start) {
        WatchedSender& sender = Restart();
        for (int round = random.Range(0, 4); round > 0; --round) {
            logOne();
            send(sender, answers[random.Range(0, 4)], round % 2);
        }
    }
    // Some records must still be waiting, or the runs below would have nothing left to deliver.
    CHECK(acknowledged.size() < logged.size());

    for (int start = 0; start < 2; ++start) send(Restart(), answers[0], false);
    // These are multisets, so a record delivered twice would show up here just as a lost one
    // would.
    CHECK(acknowledged == logged);
    CHECK(!std::filesystem::exists(cacheFile));
}

TEST_CASE_FIXTURE(Starts, "user actions: the cache file is up to date while the app is paused") {
    WatchedSender& sender = Restart();
    Actions::LogActionEvent("saved", true);
    CHECK(!std::filesystem::exists(cacheFile));
    ModuleManager::getInstance().OnApplicationPause(true);
    CHECK(std::filesystem::exists(cacheFile));
    ModuleManager::getInstance().OnApplicationPause(false);

    UpdateServer server(folder / "server");
    server.Expect("/records", {{.text = "ok"}});
    sender.url = server.Url() + "records";
    sender.SendToServer();
    REQUIRE(StepUntil([&] { return sender.WaitingCount() == 0; }));
    // Nothing is waiting any more, so pausing removes the file instead of writing an empty one.
    ModuleManager::getInstance().OnApplicationPause(true);
    CHECK(!std::filesystem::exists(cacheFile));
}

TEST_CASE_FIXTURE(Starts, "user actions: a damaged cache file is reported and stops nothing") {
    Restart();
    Actions::LogActionEvent("saved", true);
    game.reset();
    std::string text;
    REQUIRE(ReadFile(cacheFile, text));
    // The file starts with the UTF-8 byte order mark.
    CHECK(text.starts_with("\xEF\xBB\xBF{\n"));

    // Cuts off the last 9 bytes, so the JSON is never closed.
    REQUIRE(WriteFile(cacheFile, text.substr(0, text.size() - 9)));
    CHECK(Restart().WaitingCount() == 0);
    CHECK(log.Has("UserActionCache.json is damaged"));

    Actions::LogActionEvent("later", true);
    // The damaged file has been replaced by a whole one, which holds "later" but not "saved".
    CHECK(Restart().WaitingCount() == 1);
}
