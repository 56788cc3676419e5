/*
 * Drives the SDK hub through consent, login, payment, analytics, advertising and crashes, and
 * checks what leaves the game. The fixture Hub supplies the settings and is itself the callback
 * that receives results. Device messages enter through Engine::SendMessage to the System object,
 * and a Step then returns the results as short texts. The other outputs are the calls recorded by
 * WatchedHandler, the dialogs of PluginVelmo, the log and the files under player/sdk. Consent must
 * be required before the hub starts, since starting decides whether to ask.
 */
#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/assets/Settings.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "startup/native/JniPlugin.h"
#include "startup/native/PluginVelmo.h"
#include "startup/sdk/Bugly.h"
#include "startup/sdk/device/SDKHandler.h"
#include "startup/sdk/GameSDK.h"
#include "startup/sdk/InactiveAgents.h"
#include "startup/sdk/TalkingDataVelmo.h"
#include "startup/update/VersionData.h"
#include "TempFolder.h"

#include <csignal>
#include <doctest/doctest.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

using namespace morvane;
using Texts = std::vector<std::string>;

namespace {

// The device's handler, with a record of the calls it gets.
struct WatchedHandler : SDKHandler {
    static inline Texts calls;
    static inline std::string lastText;
    static inline bool refusesInit = false;

    // Records the call and passes it on to the real handler, so the tests see its actual results.
    // A refused Init is the exception and goes no further.
    JavaValue CallStatic(std::string_view method, std::span<const JavaValue> arguments) override {
        calls.emplace_back(method);
        // The last argument must be a string, or std::get throws.
        lastText = std::get<std::string>(arguments.back());
        return method == "Init" && refusesInit ? JavaValue(false) : SDKHandler::CallStatic(method, arguments);
    }
};

struct Hub : Tracked, ISDKCallback {
    Hub() {
        theFolders.persistent = folder / "player";
        theResources.replacements = {{"tracking", "We count."}, {"shop", "We sell."}};
        JavaClasses()[GameSDK::HandlerClass].create = [] { return std::make_shared<WatchedHandler>(); };
        // Order matters here. The channel is the first entry and Policy is the last pair of each,
        // and some tests remove them by position.
        setting->Params = {{"QuenbySdk", {{"Asset", "shop.cfg"}, {"Policy", "shop"}}},
            {"TalkingData", {{"TALKING_APPID", "app"}, {"Policy", "tracking"}}}};
        GameSDK::SetCallback(this);
    }
    ~Hub() {
        // The setting is an engine object, so it goes before the engine shuts down.
        DestroyNow(setting);
        Engine::ShutDown();
    }

    void OnStartUp(ISDKAgent*) override {}
    // Tells the kinds of parameter apart by their dynamic type and turns them into texts that a
    // test can compare in one piece.
    void OnSDKAction(ISDKAgent*, const ISDKParam& param) override {
        if (auto* ad = dynamic_cast<const Advertising::AdParam*>(&param))
            results.push_back("ad " + std::to_string(static_cast<int>(ad->action)));
        if (auto* result = dynamic_cast<const SDKCallbackParam*>(&param)) {
            // The order number is appended only if there is one, as in " order:42".
            results.push_back(result->ToString() + result->orderId +
                (result->cpOrderId.empty() ? "" : " order:" + result->cpOrderId));
            ranks = result->statisticRanks;
        }
    }

    // To be called before the hub starts. Without it the fixture's build does not ask for consent.
    static void RequireConsent() {
        VersionData::Config version;
        version.popPrivacy = true;
        VersionData::SetConfig(version);
    }
    bool Start() {
        hub.Awake(setting, &host);
        return hub.Start(setting, &host);
    }
    // Results that arrived since the previous step are included, and the list is left empty for
    // the next one.
    Texts Step() { // returns the results of the frame
        Engine::Step(0.02);
        return std::exchange(results, {});
    }
    // Delivers the player's answer as a message from the dialog. The results of that frame are
    // dropped.
    void Answer(const std::string& text) {
        Engine::SendMessage("System", "OnAlertDlgCallback", text);
        Step();
    }
    // The file is removed after reading, so the next call returns only newer lines. A missing file
    // gives an empty text.
    std::string Take(const std::string& name) { // what the device wrote
        std::string text;
        if (ReadFile(folder / "player/sdk/" + name, text)) std::filesystem::remove(folder / "player/sdk/" + name);
        return text;
    }

    // Holds 1 after the player agreed and 0 after a refusal.
    static inline const std::string ConsentKey = "com.velmo3d.morvane_Policy";
    TempFolder folder;
    log::Capture log;
    GameSDK& hub = GameSDK::getInstance();
    SDKSetting* setting = Create<SDKSetting>();
    Component& host = Scenes::Persistent().Add("System").GetTransform();
    Texts results;
    std::vector<SDKStatisticRank> ranks;
};

}

TEST_CASE_FIXTURE(Hub, "sdk: analytics and channel receive nothing before consent, and the listener takes one answer") {
    RequireConsent();
    JniPlugin::Create();
    hub.Awake(setting, &host);
    // A second start before the answer must not open a second dialog.
    for (int i = 0; i < 2; ++i) CHECK(hub.Start(setting, &host));
    REQUIRE(PluginVelmo::dialogs.size() == 1);
    // The texts are joined with analytics first, although the settings list the channel first.
    CHECK(PluginVelmo::dialogs[0].content == "We count.\nWe sell.\n");

    // While the question is open, these calls may show up in the local log but must not reach the
    // handler or the analytics file.
    GameSDK::AddEventKV("uid", "7");
    GameSDK::LogEvent("Login");
    GameSDK::PayLog("7", "o", 1, "USD", "card", "gems", 1);
    GameSDK::ShowAds(EAdType::Reward, "pos", "7");
    CHECK(!GameSDK::Login());
    CHECK(!GameSDK::Pay("7", "o", 1, "g", "n", "d", "e", "c"));
    Step();
    CHECK(WatchedHandler::calls.empty());
    CHECK(Take("analytics.jsonl") == "");
    CHECK(log.Has("AddEventUtil:eventName: Login\nuid:7\n"));

    Answer("yes");
    // SetRuntimeData comes first after an answered dialog. The starts without a dialog further
    // down begin with SetListener.
    CHECK(WatchedHandler::calls == Texts{"SetRuntimeData", "SetListener", "Init"});
    // The login event from before the answer is not sent afterwards.
    CHECK(Take("analytics.jsonl") ==
        R"({"call":"Init","values":{"appId":"app","channelId":"Unknown","custom":"Linux"}})"
        "\n");
    CHECK(log.Has("sdk pay channel:quenbysdk_android"));

    // The question is already settled, so a late refusal must neither quit nor replace the stored
    // 1.
    Answer("no");
    Answer("yes");
    CHECK(!Engine::HasQuit());
    CHECK(theSettings.GetInt(ConsentKey) == 1);
    // The two agents from the settings, and advertising, which needs no entry.
    CHECK(hub.Agents().size() == 3);
}

TEST_CASE_FIXTURE(Hub, "sdk: declining quits, and the next start asks again") {
    RequireConsent();
    JniPlugin::Create();
    Start();
    // The answer is compared exactly, so capital letters count as a refusal.
    Answer("YES");
    CHECK(Engine::HasQuit());
    // The default of -1 tells a stored 0 from a missing entry.
    CHECK(theSettings.GetInt(ConsentKey, -1) == 0);

    // A stored refusal does not count as an answer, so the dialog comes up once more.
    Start();
    CHECK(PluginVelmo::dialogs.size() == 2);
    CHECK(WatchedHandler::calls.empty());
    CHECK(!GameSDK::HasLogEvent());
}

TEST_CASE_FIXTURE(Hub, "sdk: consent is skipped only if it is stored or not required") {
    // Doctest runs the whole case again for each subcase with a new fixture. This one leaves the
    // fixture's defaults as they are.
    SUBCASE("the build does not ask") {}
    SUBCASE("no policy is named") {
        RequireConsent();
        // Policy is the last pair, so the entries keep their other values.
        for (SDKParam& entry : setting->Params) entry.Params.pop_back();
    }
    SUBCASE("it is stored, though a policy is missing") {
        RequireConsent();
        // A stored agreement has to be enough, so the missing text must not stop the start.
        theResources.replacements.erase("shop");
        theSettings.Set(ConsentKey, 1);
    }

    CHECK(Start());
    // The handler starts without SetRuntimeData in all three subcases.
    CHECK(std::exchange(WatchedHandler::calls, {}) == Texts{"SetListener", "Init"});
    CHECK(Take("analytics.jsonl") != "");
}

TEST_CASE_FIXTURE(Hub, "sdk: start-up stops if the dialog or a policy cannot be shown") {
    RequireConsent();
    // No plug-in has been created yet, so nothing could show the dialog.
    CHECK(!Start());
    CHECK(log.Has("the dialog cannot be shown"));

    JniPlugin::Create();
    // Now the dialog would work, but one of the two texts is gone. Asking with an incomplete text
    // is not allowed.
    theResources.replacements.erase("shop");
    CHECK(!Start());
    CHECK(log.Has("the policy 'shop' is missing"));

    // Without settings there is nothing to ask or to start, and this counts as success.
    CHECK(hub.Start(nullptr, &host));
    CHECK(PluginVelmo::dialogs.empty());
    CHECK(WatchedHandler::calls.empty());
    CHECK(!GameSDK::HasLogEvent());
}

TEST_CASE_FIXTURE(Hub, "sdk: each message of the handler gives exactly its result, and no log holds the token") {
    Start();
    // Uses up the results of the start itself, so that each case below hears only its own.
    Step();

    struct Case {
        // An empty action means that no result may arrive.
        std::string message, text, action, uid = "", name = "", rest = "";
    };
    // Login text that is cut off, has a token of the wrong type or is no JSON gives no result at
    // all. Readable text without a uid is a failed login, and an empty nickname is replaced by the
    // uid.
    const Case cases[] = {
        {"onInitSuccess", "", "InitSucces", "", "shop.cfg"},
        {"onInitFailure", "why", "InitFail", "", "", "why"},
        {"onLoginSuccess", R"({"uid": "7", "token": "SECRET", "nickName": "Ann"})", "LoginSucces", "7", "Ann"},
        {"onLoginSuccess", R"({"uid": "7", "token": "SECRET", "nickName": ""})", "LoginSucces", "7", "7"},
        {"onLoginSuccess", R"({"token": "SECRET"})", "LoginFail", "", "", "the channel named no user"},
        {"onLoginSuccess", R"({"uid": "7", "token": "SECRET)", ""},
        {"onLoginSuccess", R"({"uid": "7", "token": ["SECRET"]})", ""},
        {"onLoginSuccess", "SECRET", ""},
        {"onLoginFailure", "why", "LoginFail", "", "", "why"},
        {"onLogoutSuccess", "", "LogoutSucces"},
        {"onLogoutFailure", "why", "LogoutFail"},
        {"onExitSuccess", "", "Exit"},
        {"onExitError", "why", "Message", "", "", "why"},
        {"onPayEnd", "42", "PaySucces", "", "", " order:42"},
        {"onPayFailure", "why", "PayFail", "", "", "why"},
        {"onSomethingElse", "", ""},
    };
    for (const Case& test : cases) {
        INFO(test.message, " ", test.text);
        Engine::SendMessage("System", test.message, test.text);
        const Texts heard = Step();
        // The negation gives 0 or 1, so a repeated result fails as well.
        REQUIRE(heard.size() == !test.action.empty());
        if (!heard.empty())
            CHECK(heard[0] ==
                "action:" + test.action + ", uid:" + test.uid + ", name:" + test.name +
                    ",channelQuenbySdk, msg:" + test.rest);
    }
    CHECK(log.Has("login text is unreadable"));
    // The token must not slip out through the message about unreadable text either.
    CHECK(!log.Has("SECRET"));
}

TEST_CASE_FIXTURE(Hub, "sdk: role and order strings have the channel's exact format, and hostile values parse back") {
    Start();
    Step();
    // The empty name falls back to the user id and the empty server to 0. The level is sent as a
    // string, while isNewCreate stays a bare boolean.
    GameSDK::UpdateGameData("7", "", 12, "", true, false);
    CHECK(WatchedHandler::lastText ==
        "{\n\t\"userId\":\"7\",\n\t\"userName\":\"7\",\n\t\"svrName\":\"0\",\n\t\"svrId\":\"0\",\n\t\"level\":\"12\",\n"
        "\t\"isNewCreate\":true\n}\n");
    // The price gets two decimals, and the sixth argument must not appear in the text.
    GameSDK::Pay("7", "o", 6, "g", "n", "unsent", "e", "c");
    CHECK(WatchedHandler::lastText ==
        "{\n\t\"order\":\"o\",\n\t\"goodsId\":\"g\",\n\t\"price\":\"6.00\",\n\t\"userId\":\"7\",\n\t\"count\":\"1\",\n"
        "\t\"goodsName\":\"n\",\n\t\"extInfo\":\"e\",\n\t\"callback\":\"c\"\n}\n");

    using Values = std::map<std::string, std::string>;
    // The 32 control characters from 0 to 31, including the null character, which a std::string
    // can hold.
    std::string controls;
    for (char c = 0; c < ' '; ++c) controls += c;
    // Without escaping, the first text would close its string and add a price of 0.01 to the
    // order, and the lone backslash would swallow the closing quote.
    for (const std::string& text :
        {std::string(R"(","price":"0.01)"), std::string("\\"), std::string("}\\u0022 剑"), controls}) {
        Values role, order;
        GameSDK::UpdateGameData(text, text, 1, text, false, false);
        // FromJson returns an error text, so an empty one means success.
        REQUIRE(FromJson(WatchedHandler::lastText, role) == "");
        CHECK(role ==
            Values{{"userId", text}, {"userName", text}, {"svrName", text}, {"svrId", "0"}, {"level", "1"},
                {"isNewCreate", "false"}});

        // The value 0.125 is exact in binary and thus a true tie. The expected 0.13 rounds it up,
        // where rounding to the even digit would give 0.12.
        GameSDK::Pay(text, text, 0.125, text, text, "", text, text);
        REQUIRE(FromJson(WatchedHandler::lastText, order) == "");
        CHECK(order ==
            Values{{"order", text}, {"goodsId", text}, {"price", "0.13"}, {"userId", text}, {"count", "1"},
                {"goodsName", text}, {"extInfo", text}, {"callback", text}});
    }
}

TEST_CASE_FIXTURE(Hub, "sdk: the sandbox channel takes valid payments from a player who is logged in") {
    auto pay = [&](double amount) {
        GameSDK::Pay("7", "o", amount, "g", "n", "", "", "");
        // If no result arrives, at throws and the test fails.
        return Step().at(0);
    };
    // Names the player whom the sandbox will log in, and has to exist before the login.
    REQUIRE(WriteFile(folder / "player/sdk/player.json", R"({"uid": "7", "nickName": "Ann"})"));
    Start();
    Step();
    // Nobody is logged in yet, so even a valid amount is refused.
    CHECK(pay(1).starts_with("action:PayFail"));

    GameSDK::Login();
    CHECK(Step().at(0).starts_with("action:LoginSucces, uid:7, name:Ann"));
    // NaN is less than nothing and greater than nothing, so a comparison with 0 alone would not be
    // enough to catch it.
    for (double amount : {0.0, -1.0, double{NAN}, double{INFINITY}}) CHECK(pay(amount).starts_with("action:PayFail"));
    // The refused payments have left no trace in the channel's file.
    CHECK(Take("channel.jsonl") == "");
    CHECK(pay(4.99).ends_with("order:o"));
    CHECK(Take("channel.jsonl").find(R"("price":"4.99")") != std::string::npos);

    GameSDK::Logout();
    CHECK(Step().at(0).starts_with("action:LogoutSucces"));
}

TEST_CASE_FIXTURE(Hub, "sdk: without a handler no channel starts, and a refused Init leaves the hub idle") {
    // Acts like a device on which the handler's class can't be created. The exception must end up
    // in the log and not stop the start.
    JavaClasses()[GameSDK::HandlerClass].create = []() -> std::shared_ptr<JavaObject> {
        throw std::runtime_error("no class");
    };
    Start();
    CHECK(log.Has("no class"));
    CHECK(log.Has("unfind \"com.velmo.sdks.SDKHandler\""));
    CHECK(!GameSDK::Login());

    JavaClasses()[GameSDK::HandlerClass].create = [] { return std::make_shared<WatchedHandler>(); };
    // From here the handler exists but turns Init down.
    WatchedHandler::refusesInit = true;
    Start();
    // A message claiming success must not wake up a channel whose Init was refused.
    Engine::SendMessage("System", "onInitSuccess", "");
    CHECK(Step().empty());
    // Login reports true here and Pay false, yet the list of calls below shows that neither
    // reached the handler.
    CHECK(GameSDK::Login());
    CHECK(!GameSDK::Pay("7", "o", 1, "g", "n", "", "", ""));
    CHECK(WatchedHandler::calls == Texts{"SetListener", "Init"});
}

TEST_CASE_FIXTURE(Hub, "sdk: events map to the calls of analytics, and use their pairs up") {
    Start();
    // Drops the Init line, so that the cases compare their own lines alone.
    Take("analytics.jsonl");

    // The pairs come out sorted by key, and the one with an empty value is left out.
    const std::string pairs = R"("parameters":{"id":"3","name":"Ann","ui":"Shop","uid":"7","url":"game://x"})";
    // An event name and the rest of the line it should write after the opening call key.
    // ChapterEnd writes two lines, one for the level and one for the event itself.
    const std::pair<std::string, std::string> cases[] = {
        {"Pause", R"("OnPause")"},
        {"AdTracking", R"("OnReceiveDeepLink","values":{"url":"game://x"})"},
        {"ShowUI", R"("OnPageBegin","values":{"pageName":"Shop"})"},
        {"HideUI", R"("OnPageEnd","values":{"pageName":"Shop"})"},
        {"Register",
            R"("OnRegister","values":{"gender":"unknown","invitationCode":"","name":"Ann","profileId":"7","type":"anonymous"})"},
        {"Login", R"("OnLogin","values":{"name":"Ann","profileId":"7"})"},
        {"DaySign", R"("OnPunch","values":{"profileId":"7","punchId":"3"})"},
        {"NoviceGuidance", R"("OnGuideFinished","values":{"content":"3","profileId":"7"})"},
        {"Task", R"("OnAchievementUnlock","values":{"achievementId":"3","profileId":"7"})"},
        {"Other", R"("OnEvent","values":{"eventId":"Other"},)" + pairs},
        {"ChapterEnd",
            R"("OnLevelPass","values":{"levelId":"3","profileId":"7"}})"
            "\n"
            R"({"call":"OnEvent","values":{"eventId":"ChapterEnd"},)" +
                pairs},
    };
    for (const auto& [event, call] : cases) {
        GameSDK::AddEventKV("dropped", "by the next");
        // The third argument starts a new set, so the pair added just before must not appear in
        // the output.
        GameSDK::AddEventKV("uid", "7", true);
        for (auto [key, value] :
            {std::pair{"id", "3"}, {"name", "Ann"}, {"ui", "Shop"}, {"url", "game://x"}, {"empty", ""}})
            GameSDK::AddEventKV(key, value);
        GameSDK::LogEvent(event);
        // The event before has used up the pairs. This one finds none and must write nothing, or
        // the comparison below would see another line.
        GameSDK::LogEvent("WithoutPairs");
        CHECK(Take("analytics.jsonl") == R"({"call":)" + call + "}\n");
    }
}

TEST_CASE_FIXTURE(Hub, "sdk: advertising asks its plug-ins, and analytics that starts late does not displace it") {
    struct PlugIn : Tracked, IPlatformAdSDK {
        bool takesOver = false;
        void Init(Advertising*, const AdvConfig&) override {}
        void Update(float) override {}
        // Takes over the start of a video and leaves other actions alone.
        bool AdCheck(Advertising::AdParam param) override {
            return takesOver && param.action == Advertising::EAction::BeginVideo;
        }
        bool IsChecking() override { return takesOver; }
    } plugIn;

    RequireConsent();
    JniPlugin::Create();
    // Removes the channel, which is the first entry, and keeps analytics, which must wait for the
    // answer.
    setting->Params.erase(setting->Params.begin());
    Start();
    Answer("yes");
    REQUIRE(GameSDK::HasLogEvent());
    // Analytics started a moment ago, after advertising, and must not have replaced it.
    REQUIRE(Advertising::This());

    // A null entry in the list has to be skipped.
    Advertising::This()->m_vAdSdks = {nullptr, &plugIn};
    CHECK(!Advertising::CheckVideo({}));
    // No plug-in took the request, so it went to the game's callback. Once one takes over, the
    // callback hears nothing.
    CHECK(Step() == Texts{"ad 4"});
    plugIn.takesOver = true;
    CHECK(Advertising::CheckVideo({}));
    CHECK(Advertising::IsCheckingAds());
    CHECK(Step().empty());
}

TEST_CASE_FIXTURE(Hub, "sdk: ranks are numbered, and travel with a ranking result") {
    GameSDK::AddStatisticRank("ann-00001", "Ann", 9.5);
    GameSDK::AddStatisticRank("bob-00002", "Bob", 3);
    // The ranks added before are collected and delivered with this result.
    GameSDK::DoCallback(nullptr, SDKCallbackParam(ESDKActionType::StatisticsRank));
    REQUIRE(ranks.size() == 2);
    // Numbers start at 1, so the second entry has rank 2.
    CHECK(ranks[1].rank == 2);
    CHECK(ranks[1].userId != ranks[0].userId);
}

TEST_CASE_FIXTURE(Hub, "sdk: inactive agents have their entries read, and never start") {
    // A flag counts as set either through the text 1 with the number 0 or through an empty text
    // with the number 2.
    const SDKParam entry{
        "Vivo", {{"appId", "id"}, {"passPrivacy", "1", 0}, {"testQualification", "", 2}, {"Asset", "file"}}};
    const auto vivo = entry.Read<VivoCfg>(&host);
    // The key appId fills the field appID, and a field without an entry keeps its empty default.
    CHECK(vivo.appID == "id");
    CHECK(vivo.appKey == "");
    CHECK(vivo.passPrivacy);
    CHECK(vivo.monoBinder.Get() == &host);
    CHECK(entry.Read<TaptapCfg>(nullptr).testQualification);
    CHECK(entry.Read<QuickSDKCfg>(&host).pMainGO.Get() == &host.Owner());

    setting->Params.clear();
    for (std::string key :
        {"AppsFlyer", "FireBase", "GameAnalytics", "AIHelp", "Admobile", "ToBid", "QuickSDK", "InnerQuickSDK", "Taptap",
            "Oppo", "Vivo", "Xiaomi", "Huawei", "Yingyongbao", "Apple", "SpareChannel", "Operate"})
        setting->Params.push_back({key, entry.Params});
    // None of these entries may lead to an agent, even though their keys are known and their
    // values readable.
    Start();
    REQUIRE(hub.Agents().size() == 1);
    CHECK(hub.Agents()[0].get() == Advertising::This());
}

template<class... Agents> static int CountStartingAgents() {
    // Tries both ways in, the static StartUp and then Init on an object. The second is tried only
    // if the first refuses, so an agent counts at most once.
    const auto starts = []<class Agent>(Agent agent) {
        const typename Agent::Config config;
        return Agent::StartUp(config, nullptr) || agent.Init(config);
    };
    // The fold adds the booleans as 0 or 1, which gives the number of agents that started.
    return (starts(Agents()) + ...);
}

TEST_CASE("sdk: inactive agents also refuse a script that starts them itself") {
    const int started =
        CountStartingAgents<VelmoQuickSDK, InnerQuickSDKVelmo, TaptapVelmo, OppoVelmo, VivoVelmo, XiaomiVelmo,
            HuaweiVelmo, YingyongbaoVelmo, AppleVelmo, SpareChannelVelmo, OperateVelmo, Velmo233, AppsFlyerVelmo,
            FireBaseVelmo, GameAnalyticsVelmo, ThinkingDataVelmo, AIHelpVelmo, AdmobileVelmo, ToBidVelmo, TopOnVelmo>();
    CHECK(started == 0);
}

TEST_CASE("sdk: the help desk has a code for each language, and advertising a reward id without settings") {
    using enum SystemLanguage;
    // Unknown stands for the languages without a code of their own, which fall back to English.
    for (const auto& [language, code] : {std::pair(Portuguese, "pt"), {ChineseTraditional, "zh-TW"}, {Unknown, "en"}}) {
        theDevice.language = language;
        CHECK(AIHelpVelmo().GetSystemLanuage() == code);
    }

    GoogleAdCfg ads;
    // A default id is returned until the settings name one, which then takes precedence.
    CHECK(!ads.getRewardedID().empty());
    ads.rewardedAndroidID = "ours";
    CHECK(ads.getRewardedID() == "ours");
}

TEST_CASE_FIXTURE(Hub, "sdk: an uncaught exception leaves a crash report, and still ends the program") {
    setting->Params = {{"bugly", {{"android", "app"}}}};
    // The crash happens in a child process, so the test survives it and can read the exit status
    // and the report from the shared folder.
    if (fork() == 0) {
        // Keeps the child's crash output out of the test's own.
        close(STDERR_FILENO);
        std::signal(SIGABRT, SIG_DFL); // in place of the test runner's handler
        Start();
        Bugly::SetCurrentScene(3);
        Bugly::SetCurrentUserID("Ann");
        // The exception is caught here because doctest would otherwise catch it. Ending the
        // program inside the handler keeps it current, so the report can quote its message.
        try {
            throw std::runtime_error("out of gems");
        } catch (...) { std::terminate(); }
    }

    int status = 0;
    wait(&status);
    // Writing the report must not swallow the signal, so the parent still sees the abort.
    CHECK(WTERMSIG(status) == SIGABRT);
    CHECK(Take("crashes.txt")
              .starts_with("info: Init the bugly sdk\nerror: uncaught exception: out of gems\n"
                           "crash: SIGABRT app=\"app\" scene=3 user=\"Ann\"\n"));
}

static int Recurse(int depth) {
    volatile int kept = depth; // read after the call, so that the compiler can't make this a loop
    // The depth counts up from 0, so the end condition doesn't apply before the stack is full.
    const int deeper = depth < 0 ? 0 : Recurse(depth + 1);
    return deeper + kept;
}

TEST_CASE_FIXTURE(Hub, "sdk: an endless recursion leaves a crash report") {
    setting->Params = {{"bugly", {{"android", "app"}}}};
    if (fork() == 0) {
        // Without the signal handler and the spare stack of the test runner.
        std::signal(SIGSEGV, SIG_DFL);
        // The hub is started after this, so a handler that it installs does not depend on the
        // runner's stack. After an overflow, a signal handler can run only on a separate one.
        const stack_t none{nullptr, SS_DISABLE, 0};
        sigaltstack(&none, nullptr);
        Start();
        // If the recursion did return, the child would exit normally and the check for SIGSEGV
        // would fail.
        std::exit(Recurse(0));
    }

    int status = 0;
    wait(&status);
    CHECK(WTERMSIG(status) == SIGSEGV);
    const std::string report = Take("crashes.txt");
    CHECK(report.starts_with("info: Init the bugly sdk\ncrash: SIGSEGV app=\"app\"\n"));
    CHECK(std::ranges::count(report, '\n') > 60); // the backtrace
}
