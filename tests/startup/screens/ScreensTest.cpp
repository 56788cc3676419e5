/*
 * Plays through the start-up screens by stepping the engine and reading the texts and active flags
 * of scene objects. The Screens fixture prepares folders, a small logo video, a local server and
 * the host scene, but leaves the host disabled, so a test can still change the device, the server
 * or the video. Start then supplies the server address, listens for section changes and enables
 * the host. From there the tests step until something shows, click like a player and check what
 * follows. The clock, the device and the resources are global, so changes to them can outlive a
 * test body.
 */
#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/device/Device.h"
#include "engine/device/Java.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "RealTime.h"
#include "startup/host/FrameworkMain.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/native/JniPlugin.h"
#include "startup/update/VersionData.h"
#include "TempFolder.h"
#include "UpdateServer.h"
#include "VideoWriter.h"

#include <doctest/doctest.h>
#include <set>

using namespace morvane;

namespace {
// The sample game's host scene, with a four-second logo. The host is disabled until Start.
struct Screens : Tracked {
    Screens() {
        // The first path is relative, so the tests must run from the directory that contains game.
        theFolders = {"game/content/data", folder / "streaming", folder / "player"};
        VideoWriter video(2, 2, 10);
        // Forty frames at ten per second give the four seconds.
        for (int i = 0; i < 40; ++i) video.Add(Image(2, 2, {255, 255, 255, 255}));
        WriteFileOrThrow(folder / "streaming/Video/studio_logo.mp4", video.Bytes());
        WriteFileOrThrow(folder / "server/login/server_list", "{}");
        Scenes::Define("host", theResources.Text("host").value());
        REQUIRE(Scenes::Load("host"));
        host = Scenes::Persistent().Find("System")->Get<FrameworkMain>();
        host->SetEnabled(false);
    }
    ~Screens() {
        // The section belongs to a singleton, which outlives this fixture, so it is set back for
        // the next test.
        FrameworkStartUp::getInstance().SetSection(EStartUpSection::None);
        Engine::ShutDown();
    }

    void Start() {
        VersionData::Config config;
        config.serverUrls = {{"", server.Url()}};
        theResources.replacements["version"] = "none";
        VersionData::SetConfig(config);
        // Only the latest section is kept. The tests compare with >=, because more than one
        // section can pass within a step.
        FrameworkStartUp::OnStartupSectionChange.Add(this, [this](EStartUpSection section) { entered = section; });
        // Enabling comes last, since it sets the checks going, and they need the server address
        // and the listener.
        host->SetEnabled(true);
    }
    // The path must exist. Inactive objects are found too, which the checks for hidden screens
    // depend on.
    SceneObject& Find(const std::string& path) { return *host->Owner().Find("screens/" + path); }
    std::string Text(const std::string& path) { return Find(path).Get<UIText>()->GetText(); }
    // Presses and releases at the center of the rectangle, with a step after each, because the
    // engine samples input once per frame. The steps are 5 ms long, so a click hardly moves the
    // clock.
    void Click(const std::string& path) {
        const UIRect& rect = UIRect::Of(Find(path));
        const Vector2 center = rect.LocalRect().Center();
        theInput.MoveMouse(WorldToScreen(rect.TransformPoint({center.x, center.y, 0})));
        for (bool isHeld : {true, false}) {
            theInput.SetMouseButton(0, isHeld);
            Engine::Step(0.005);
        }
    }

    // Declared before the server, which is built on its path, and therefore removed after it.
    TempFolder folder;
    log::Capture log;
    UpdateServer server{folder / "server"};
    Ref<FrameworkMain> host;
    EStartUpSection entered = EStartUpSection::None;
};

// A Java plug-in that reports the free memory that the test sets.
struct Memory : JavaObject {
    // Static, because a factory creates the plug-in and the tests hold no pointer to it.
    static inline int64_t free = 0;
    JavaValue Call(std::string_view method, std::span<const JavaValue>) override {
        return method == "GetRemainMemory" ? JavaValue(free) : JavaValue();
    }
};
}

TEST_CASE("logo: start-up continues before the video ends, and requests the server list") {
    Screens screens;
    screens.Start();
    double gaveWay = 0;
    REQUIRE(StepUntil([&] {
        if (theClock.time < 1) CHECK(screens.Text("VersionCheckUpdate/tip") == "Getting ready…");
        // Only the first moment is recorded, since the condition stays true in later frames.
        if (gaveWay == 0 && LogoUI::CanFadeInNext()) gaveWay = theClock.time;
        // The first request of any kind ends the wait, so the clock now shows when it was sent.
        return !screens.server.TakeLog().empty();
    }));
    CHECK(gaveWay == doctest::Approx(1.6).epsilon(0.02));
    CHECK(theClock.time > gaveWay + 0.74); // Half a second after the checks, plus the request's real time.
    CHECK(theClock.time < gaveWay + 1.5);
    // The request went out while the video was still playing.
    CHECK(screens.host->logo);
    REQUIRE(StepUntil([&] { return screens.entered >= EStartUpSection::Version; }));
    REQUIRE(StepUntil([&] { return !screens.host->logo; }));
    // The logo itself stays for the full length of the video, although the next screen could fade
    // in at 1.6 seconds.
    CHECK(theClock.time == doctest::Approx(4).epsilon(0.02));
}

TEST_CASE("logo: a failed check shows a tip, whose button retries") {
    struct {
        const char* name;
        GraphicsInterface graphics;
        NetworkReachability network;
        int status; // of the server
        const char* text;
        bool hasButton;
    } cases[] = {
        {"graphics", GraphicsInterface::OpenGLES2, NetworkReachability::LocalArea, 200,
            "Your device can't run this game.", false},
        {"network", GraphicsInterface::Vulkan, NetworkReachability::None, 200,
            "There is no connection to the servers. Check your network, then try again.", true},
        {"server", GraphicsInterface::Vulkan, NetworkReachability::LocalArea, 404,
            "There is no connection to the servers. Check your network, then try again.", true},
    };
    for (auto& one : cases) {
        CAPTURE(one.name);
        // A new fixture for each case, so that no tip or server state carries over.
        Screens screens;
        // Without a logo the checks begin at once.
        std::filesystem::remove(screens.folder / "streaming/Video/studio_logo.mp4");
        theDevice.graphics = one.graphics;
        theDevice.network = one.network;
        // Without this the server would deliver the file that the fixture wrote.
        if (one.status != 200) screens.server.Expect("/login/server_list", {9, {.status = one.status}});
        screens.Start();
        const SceneObject& tip = screens.Find("tip");
        REQUIRE(StepUntil([&] { return tip.IsActiveSelf(); }));
        CHECK(screens.Text("tip/panel/text") == one.text);
        CHECK(screens.Find("tip/panel/button").IsActiveSelf() == one.hasButton);
        // A device with unsuitable graphics can't be helped by a retry, so this case ends at the
        // tip.
        if (!one.hasButton) continue;

        if (one.network == NetworkReachability::None) {
            // The first retry still has no network, so the tip has to be there after the click as
            // well.
            screens.Click("tip/panel/button");
            CHECK(tip.IsActiveSelf());
            // Mobile data is as good as a local network for this check.
            theDevice.network = NetworkReachability::CarrierData;
        }
        // Takes back the refusal, so that the retry finds the server list.
        screens.server.Expect("/login/server_list", {});
        screens.Click("tip/panel/button");
        CHECK(!tip.IsActiveSelf());
        REQUIRE(StepUntil([&] { return screens.entered >= EStartUpSection::Version; }));
    }
}

TEST_CASE("logo: low memory is reported once") {
    // The factory is registered before the plug-in is created, so that its calls reach Memory.
    JavaClasses()["com.velmo3d.plugin.PluginVelmo"].create = [] { return std::make_shared<Memory>(); };
    JniPlugin::Create();
    Screens screens;
    // With the logo stopped, the checks need not wait for the video.
    LogoUI::Stop();
    // One byte below the limit of 80 * 1,048,576 = 83,886,080 bytes.
    Memory::free = (80 << 20) - 1;
    screens.Start();
    const SceneObject& tip = screens.Find("tip");
    REQUIRE(StepUntil([&] { return tip.IsActiveSelf(); }));
    CHECK(screens.Text("tip/panel/text") == "Your device is low on memory, so the game may end unexpectedly.");
    screens.Click("tip/panel/button");
    // Waits for either outcome, so a second tip fails the check below instead of running into a
    // timeout.
    REQUIRE(StepUntil([&] { return tip.IsActiveSelf() || screens.entered >= EStartUpSection::Version; }));
    CHECK(!tip.IsActiveSelf());
}

TEST_CASE("logo: exactly the required memory passes") {
    JavaClasses()["com.velmo3d.plugin.PluginVelmo"].create = [] { return std::make_shared<Memory>(); };
    JniPlugin::Create();
    Screens screens;
    LogoUI::Stop();
    // The limit itself is enough, while one byte less brings the tip in the test before.
    Memory::free = 80 << 20;
    screens.Start();
    REQUIRE(
        StepUntil([&] { return screens.Find("tip").IsActiveSelf() || screens.entered >= EStartUpSection::Version; }));
    CHECK(!screens.Find("tip").IsActiveSelf());
}

TEST_CASE("update screen: the bar follows the progress, and hides half a second after completion") {
    Screens screens;
    StartUpLoading loading;
    StartUpUpdateUI::Show();
    StartUpUpdateUI::StopScrollingText();
    loading.Show();
    CHECK(screens.Text("VersionCheckUpdate/hint") != "");
    loading.ShowLoadTexts(true);
    loading.ShowProgressBar(true);
    loading.SetTotalProgress(4 << 20);
    loading.SetTotalProgress(200); // The total only grows.
    const UIImage& bar = *screens.Find("VersionCheckUpdate/bar/filled").Get<UIImage>();
    const UIRect& runner = UIRect::Of(screens.Find("VersionCheckUpdate/runner"));
    CHECK(screens.Text("VersionCheckUpdate/size") == "0.00 B/4.00 MB");
    CHECK(bar.FillAmount() == 0);

    loading.SetToProgress(2 << 20);
    // A model of the bar: each frame closes a twentieth of the gap to the target, here 2 MB of 4
    // MB = 0.5. The first frame gives 0.025 and the second 0.04875.
    double part = 0;
    for (int frame = 0; frame < 60; ++frame) {
        Engine::Step(1 / 30.0);
        part += (0.5 - part) * 0.05;
        CHECK(bar.FillAmount() == doctest::Approx(part).epsilon(1e-4));
        // The runner follows the bar from x = -280 when empty to 590 - 280 = 310 when full.
        CHECK(runner.AnchoredPosition().x == doctest::Approx(part * 590 - 280).epsilon(1e-3));
    }
    CHECK(screens.Text("VersionCheckUpdate/speed").ends_with("/S"));

    // This alone equals the total of 4 MB, so the bar can fill up.
    loading.SetExternProgress(4 << 20);
    loading.SetToProgress(0); // Progress never goes back.
    while (bar.FillAmount() < 0.99f) Engine::Step(1 / 30.0);
    // Thirteen frames are 0.43 seconds, still within the delay. Three more make 0.53 seconds and
    // pass it.
    for (int frame = 0; frame < 13; ++frame) Engine::Step(1 / 30.0);
    CHECK(StartUpUpdateUI::IsShow());
    for (int frame = 0; frame < 3; ++frame) Engine::Step(1 / 30.0);
    CHECK(!StartUpUpdateUI::IsShow());
    CHECK(!screens.Find("VersionCheckUpdate").IsActiveSelf());

    loading.Show();
    theClock.timeScale = 0; // as in a game that begins with a pause
    loading.SetToProgress(1);
    // Ten seconds of frames at a time scale of 0: filling and hiding must run on unscaled time, or
    // the screen would stay forever.
    for (int frame = 0; frame < 300; ++frame) Engine::Step(1 / 30.0);
    CHECK(!StartUpUpdateUI::IsShow());
    // The clock is global, so the scale is restored for what follows.
    theClock.timeScale = 1;

    loading.Show();
    StartUpLoading::SetAutoHide(false);
    loading.SetToProgress(1); // With a total of 0 this completes the bar.
    // Far longer than the delay, which shows that the screen now waits for Hide.
    for (int frame = 0; frame < 300; ++frame) Engine::Step(1 / 30.0);
    CHECK(StartUpUpdateUI::IsShow());
    loading.Hide();
    CHECK(!StartUpUpdateUI::IsShow());
}

TEST_CASE("update screen: hints rotate without immediate repeats") {
    for (size_t count : {3, 2, 1, 0}) {
        CAPTURE(count);
        Screens screens;
        // The number of hints is set before Show, which already picks the first one.
        StartUpUpdateUI::getInstance()->ScrolIDList.resize(count);
        StartUpUpdateUI::Show();
        std::string last;
        std::set<std::string> seen;
        for (int turn = 0; turn < 12; ++turn) {
            const std::string hint = screens.Text("VersionCheckUpdate/hint");
            // With a single hint a repeat can't be avoided, so the rule holds from two on.
            if (count > 1) CHECK(hint != last);
            CHECK(hint.empty() == (count == 0));
            seen.insert(last = hint);
            // Five seconds are enough for the next hint to appear.
            Engine::Step(5);
        }
        // Twelve turns must bring up every hint. Without hints the set still holds one entry, the
        // empty text, hence the minimum of 1.
        CHECK(seen.size() == std::max(count, size_t(1)));
        StartUpUpdateUI::StopScrollingText();
        CHECK(screens.Text("VersionCheckUpdate/hint") == "");
    }
}

TEST_CASE("update screen: an answer closes the question, unless it shows another") {
    Screens screens;
    LogoUI::Stop();
    StartUpUpdateUI::Show();
    Engine::Step(0.1);
    std::string answers;
    StartUpUpdateUI::ShowTips(true, "Once?",
        {&screens,
            [&] {
                answers += "yes ";
                // Runs while the first question is being answered. Closing that question must not
                // hide the one opened here.
                StartUpUpdateUI::ShowTips(true, "Again?", {}, {&screens, [&] { answers += "no "; }});
            }},
        {});
    const SceneObject& question = screens.Find("VersionCheckUpdate/question");
    CHECK(screens.Text("VersionCheckUpdate/question/panel/content") == "Once?");
    screens.Click("VersionCheckUpdate/question/panel/ConfirmBtn");
    CHECK(screens.Text("VersionCheckUpdate/question/panel/content") == "Again?");
    // The panel is the same object for both questions, so a late close would show here.
    CHECK(question.IsActiveSelf());
    screens.Click("VersionCheckUpdate/question/panel/CancelBtn");
    CHECK(!question.IsActiveSelf());
    CHECK(answers == "yes no ");
}

TEST_CASE("web panel: shows a page until it is answered") {
    Screens screens;
    LogoUI::Stop();
    WriteFileOrThrow(screens.folder / "server/notice", "<p>Hello</p>");
    std::string answer;
    // The two numbers choose the button labels by text id. An id of 0 leaves the button out.
    auto show = [&](int yes, int no) {
        WebViewPanel::Show(
            screens.server.Url() + "notice", {&screens, [&](const std::string& text) { answer = text; }}, yes, no);
    };
    show(80010238, 1);
    CHECK(screens.Text("web/Yes/label") == "Updating…");
    CHECK(screens.Text("web/No/label") == "No"); // The string is missing.
    // The page comes from the local server in real time, so its end is awaited through the log.
    REQUIRE(StepUntil([&] { return screens.log.Has("web page finished with 200"); }));
    // Press and release get a frame each, so that another call counts as a new press.
    auto back = [] {
        theInput.SetKey(KeyCode::Back, true);
        Engine::Step(0.01);
        theInput.SetKey(KeyCode::Back, false);
        Engine::Step(0.01);
    };
    // While there are buttons, the Back key must not dismiss the page without an answer.
    back();
    CHECK(screens.Find("web/Web").IsActiveSelf());
    screens.Click("web/No");
    CHECK(answer == "no");
    CHECK(!screens.Find("web").IsActiveSelf());

    show(0, 0);
    CHECK(!screens.Find("web/Yes").IsActiveSelf());
    // Without buttons nothing is left to answer, and Back closes the panel.
    back();
    CHECK(!screens.Find("web").IsActiveSelf());

    show(0, 0);
    // The page was closed before, so this checks that showing it again activates its parents as
    // well.
    CHECK(screens.Find("web/Web").IsActiveInHierarchy());
    WebViewPanel::Hide();
    CHECK(!screens.Find("web").IsActiveSelf());
}

TEST_CASE("logo: an offline game starts without a network, also when memory is low") {
    JavaClasses()["com.velmo3d.plugin.PluginVelmo"].create = [] { return std::make_shared<Memory>(); };
    JniPlugin::Create();
    Screens screens;
    LogoUI::Stop();
    // This is below the 80 MB limit, so the tip awaited below is the one about memory.
    Memory::free = 60 << 20;
    theDevice.network = NetworkReachability::None;
    screens.Start();
    // Set after Start, which installs a configuration of its own and would overwrite this one.
    VersionData::Config config;
    config.offline = true;
    VersionData::SetConfig(config);
    REQUIRE(StepUntil([&] { return screens.Find("tip").IsActiveSelf(); }));
    // The missing network must not bring up another tip after this click.
    screens.Click("tip/panel/button");
    CHECK(StepUntil([&] { return screens.entered >= EStartUpSection::Version; }));
    // The device is global, so the connection is restored for later tests.
    theDevice.network = NetworkReachability::LocalArea;
}
