#include "ContentPacker.h"
#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/ui/core/UIRect.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/InputModule.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/module/ModuleManager.h"
#include "RealTime.h"
#include "startup/host/FpsStat.h"
#include "startup/host/FrameworkMainEditor.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/host/GameFramework.h"
#include "TempFolder.h"
#include "ui/panel/UISerialized.h"
#include "ui/widgets/editor/EditorWidgetMgr.h"
#include "UpdateServer.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {
// A framework that counts the calls it receives.
class CountingGame : public GameFramework {
    TYPE(CountingGame, GameFramework)
public:
    static inline int updates = 0, fixed = 0, late = 0, ends = 0;

protected:
    void InnerUpdate(float) override { ++updates; }
    void InnerFixedUpdate(float) override { ++fixed; }
    void InnerLateUpdate(float) override { ++late; }
    void OnDestroy() override {
        ++ends;
        GameFramework::OnDestroy();
    }
};
REGISTER(CountingGame)

class StatusListener : public Object, public IAppStatus {
    TYPE(StatusListener, Object)
public:
    std::string heard;
    void OnApplicationPause(bool bPause) override { heard += bPause ? "pause " : "resume "; }
    void OnApplicationFocus(bool) override { heard += "focus "; }
    void OnApplicationQuit() override { heard += "quit "; }
};
REGISTER(StatusListener)

struct StartUp : Tracked {
    explicit StartUp(EditorWidgetConfig* editorWidgets = nullptr) {
        theFolders = Folders::Of(folder / "data", folder / "player");
        WriteFileOrThrow(folder / "server/login/server_list", "{}");
        const auto program = std::filesystem::read_symlink("/proc/self/exe");
        std::filesystem::create_directories(folder / "data/StreamingAssets/HotScripts");
        std::filesystem::copy(
            program.parent_path() / "TestScripts.dll", folder / "data/StreamingAssets/HotScripts/MainScripts.dll");
        PackSettings settings;
        settings.serverUrls = {{"", server.Url()}};
        WriteFileOrThrow(folder / "content/pack.json", ToJson(settings));
        WriteFileOrThrow(folder / "content/Assets/a.txt", "a");
        ContentPacker packer;
        REQUIRE(packer.Read(folder / "content") == "");
        REQUIRE(packer.WriteData(folder / "data") == "");
        theResources.replacements["hotdlls"] = R"({"hotDlls": ["MainScripts.dll"]})";
        FrameworkStartUp::OnStartupSectionChange.Add(this, [this](EStartUpSection section) {
            sections += std::to_string(static_cast<int>(section)) + " ";
            if (section == EStartUpSection::AppStartUp) StartGame();
        });
        SceneObject& host = Scenes::Active().Add("host", false);
        SceneObject& events = Scenes::Active().Add("events", false); // Used as the prefab.
        events.Add<InputModule>();
        events.Add<EventSystem>();
        host.Add<WebHandler>();
        if (editorWidgets) {
            auto& editor = host.Add<FrameworkMainEditor>();
            editor.editorWidgetConfig = editorWidgets;
            editor.logo = &host.AddChild("logo").Add<LogoUI>();
        }
        host.GetOrAdd<FrameworkMain>().eventSystemPrefab = &events;
        host.SetActive(true);
    }
    // Does what the scripts' entry point would do.
    void StartGame() {
        auto& manager = ModuleManager::getInstance();
        ModuleManager::mainFramework(manager.RegisterModule<CountingGame>());
        CHECK(manager.Awake(FrameworkStartUp::GetFrameworkMain()));
        CHECK(manager.StartUp(FrameworkStartUp::GetFrameworkMain()));
    }

    TempFolder folder;
    log::Capture log;
    UpdateServer server{folder / "server"};
    std::string sections;
};
}

TEST_CASE("start-up: runs through its sections, steps the game and shuts down once") {
    StartUp startUp;
    auto& machine = FrameworkStartUp::getInstance();
    REQUIRE(StepUntil([&] { return machine.GetSection() == EStartUpSection::AppStartUp; }));
    CHECK(startUp.sections == "1 2 4 3 "); // The scripts enter AppStartUp from within AppAwake.
    CHECK(Scenes::FindAll<EventSystem>().size() == 1);
    CHECK(startUp.log.Has("scripts are called"));
    machine.SetSection(EStartUpSection::AppStartUp);
    CHECK(startUp.sections == "1 2 4 3 ");

    CountingGame::updates = CountingGame::fixed = CountingGame::late = 0;
    for (int i = 0; i < 10; ++i) Engine::Step(0.02);
    CHECK(CountingGame::updates == 10);
    CHECK(CountingGame::fixed == 10);
    CHECK(CountingGame::late == 10);
    CHECK(ModuleManager::mainFramework()->FileSystem() == FrameworkStartUp::GetFileSystem());

    const std::unique_ptr<StatusListener> listener(Create<StatusListener>());
    ModuleManager::mainFramework()->RegisterFunction(listener.get());
    for (bool isPaused : {true, false}) Engine::SetPaused(isPaused);
    Engine::ShutDown(); // The host receives both the quit and the destroy call.
    CHECK(CountingGame::ends == 1);
    CHECK(listener->heard == "pause resume quit ");
    CHECK(!FrameworkStartUp::GetFileSystem());
    CHECK(FrameworkStartUp::OnStartupSectionChange.IsEmpty());
}

TEST_CASE("start-up: a game that requests instances without updating the file system is told so once") {
    StartUp startUp;
    REQUIRE(StepUntil([] { return FrameworkStartUp::getInstance().GetSection() == EStartUpSection::AppStartUp; }));
    auto run = [&](bool updates) {
        startUp.log.Clear();
        for (int frame = 0; frame < 400; ++frame) {
            if (updates) FileSystemUtil::Update(0.02f, false);
            Engine::Step(0.02);
        }
        return startUp.log.Text();
    };
    CHECK(run(false) == "");
    FileSystemUtil::SpawnInstance("Assets/Hero.prefab", true);
    CHECK(run(false) == "warning: instances are requested, but nothing calls FileSystemUtil::Update\n");
    CHECK(run(false) == "");
    run(true);
    CHECK(run(false) == "");
    Engine::ShutDown();
}

TEST_CASE("start-up: the editor host reaches the scripts without logo or server") {
    std::unique_ptr<EditorWidgetConfig> widgets(Create<EditorWidgetConfig>());
    SceneObject& prefab = Scenes::Active().Add("widget", false);
    prefab.Add<UIRect>();
    widgets->Widgets = {&prefab.Add<UISerialized>()};

    StartUp startUp(widgets.get());
    CHECK(startUp.sections == "4 3 ");
    CHECK(startUp.log.Has("scripts are called"));
    CHECK(FrameworkStartUp::GetFrameworkMain()->IsEditor());
    CHECK(EditorWidgetMgr::getInstance().CreateWidget(&Scenes::Active().Add("parent").Add<UIRect>(), {}));

    CountingGame::updates = CountingGame::ends = 0;
    for (int i = 0; i < 10; ++i) Engine::Step(0.02);
    CHECK(CountingGame::updates == 10);
    CHECK(startUp.sections == "4 3 ");
    CHECK(startUp.server.TakeLog() == "");
    CHECK(Scenes::FindAll<LogoUI>().empty());

    Engine::ShutDown();
    CHECK(CountingGame::ends == 1);
}

TEST_CASE("start-up: the frame rate is measured four times a second") {
    FpsStat stat;
    for (int frame = 1; frame <= 8; ++frame) {
        Engine::Step(1 / 32.0);
        stat.Update();
        CHECK(stat.fFps == 0);
    }
    Engine::Step(1 / 32.0);
    stat.Update();
    CHECK(stat.fFps == doctest::Approx(32));
    for (int frame = 0; frame < 5; ++frame) {
        Engine::Step(1 / 16.0);
        stat.Update();
    }
    CHECK(stat.fFps == doctest::Approx(16));
}

TEST_CASE("start-up: runs again in the same process, also after a game that was quit while its time stood still") {
    for (int session = 0; session < 2; ++session) {
        CAPTURE(session);
        StartUp startUp;
        REQUIRE(StepUntil([] { return FrameworkStartUp::getInstance().GetSection() == EStartUpSection::AppStartUp; }));
        CHECK(startUp.sections == "1 2 4 3 ");
        CountingGame::updates = 0;
        ModuleManager::mainFramework()->TimeScale(0);
        for (int frame = 0; frame < 3; ++frame) Engine::Step(0.02);
        CHECK(CountingGame::updates == 3);
        CHECK(theClock.deltaTime == 0);
        ModuleManager::isFrameworkHeld = true;
        CHECK(!Engine::HasQuit());
        CHECK(theInput.Touches().empty());
        theInput.PressTouch(0, {});
        Engine::Quit();
        Engine::ShutDown();
        theClock.timeScale = 0; // as a pause that ends with its screen may restore it
    }
}
