// The start-up screens: no network, a large update and a notice. Draws each.
#include "Common.h"
#include "engine/assets/Folders.h"
#include "engine/assets/Resources.h"
#include "engine/base/Paths.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/net/HttpTask.h"
#include "engine/render/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "startup/host/FrameworkMain.h"
#include "startup/screens/StartUpLoading.h"
#include "UpdateServer.h"

#include <cstdio>

using namespace morvane;

// Drives the sample game's start-up screens by hand and saves a picture of each under
// .run/screens. The screens come from the host scene, so main loads it first and takes its
// FrameworkMain, whose panels the later steps use. Each part shows a screen, steps the engine,
// draws, and sends clicks through the simulated mouse, so that the callbacks print what the game
// would receive. Nothing moves between calls to Engine::Step.
static void Draw(const char* name) {
    for (int frame = 0; frame < 10; ++frame) Engine::Step(1 / 30.0); // lets colour transitions finish

    const std::string file = std::string(".run/screens/") + name + ".png";
    WriteFileOrThrow(file, PaintUI().ToPng());
    std::printf("  drawn: %s\n", file.c_str());
}

// Projects the widget's world position to the screen, then holds the button for one engine step
// and releases it for the next. With both changes in a single step, the input would never be seen
// held.
static void Click(const SceneObject& widget) {
    std::printf("click on %s\n", widget.Name().c_str());
    theInput.MoveMouse(WorldToScreen(widget.GetTransform().Position()));
    for (bool isHeld : {true, false}) {
        theInput.SetMouseButton(0, isHeld);
        Engine::Step(1 / 30.0);
    }
}

int main() {
    LogOnlyProblems();

    // Load the sample game's host scene, which holds the screens.
    theFolders = Folders::Of("game/content/data", ".run/screens");
    Scenes::Define("host", theResources.Text("host").value_or(""));
    if (!Scenes::Load("host")) return 1;
    auto& host = *Scenes::Persistent().Find("System")->Get<FrameworkMain>();
    host.SetEnabled(false); // the example shows the screens itself, without running start-up
    LogoUI::Stop();

    // The callbacks are bound to this object. Being static, it outlives all locals of main.
    static Tracked player;
    // Only the pointer is captured, so the text must live as long as the callback. The string
    // literals passed below do.
    auto says = [](const char* text) {
        return Callback<>(&player, [text] { std::printf("  the game receives: %s\n", text); });
    };

    std::puts("The network is gone.");
    theDevice.network = NetworkReachability::None;
    StartUpUpdateUI::Show();
    StartUpUpdateUI::ShowBG(true);
    UIPreTip::Show(says("try again"), 80010201);
    Draw("tip");
    // The same button is clicked twice, with only the device's network changed in between.
    const SceneObject& button = host.preTipPanel->checkBtn->Owner();
    Click(button);
    std::puts("It is back.");
    theDevice.network = NetworkReachability::CarrierData;
    Click(button);

    std::puts("There is an update.");
    StartUpUpdateUI::ShowTips(
        true, "The update takes 48.00 MB of mobile data. Download it now?", says("download it"), says("rather not"));
    Draw("question");
    Click(*host.versionUpdateUI->CommonTipsUI->Find("panel/ConfirmBtn"));

    StartUpLoading loading;
    StartUpUpdateUI::Hide();
    loading.Show();
    loading.ShowLoadTexts(true);
    loading.ShowBG(true);
    loading.SetProgressTip(80010238, TextAnchor::MiddleRight);
    // 48 << 20 is 50,331,648 bytes, the 48 MB named in the question above.
    loading.SetTotalProgress(48 << 20);
    // Each second raises the target by 9 MB and plays 30 frames towards it. The last target is 36
    // of 48 MB, so the picture shows an unfinished download at three quarters.
    for (int second = 1; second <= 4; ++second) {
        loading.SetToProgress(second * (9 << 20));
        for (int frame = 0; frame < 30; ++frame) Engine::Step(1 / 30.0);
    }
    Draw("update");

    std::puts("There is a notice. Its page is fetched, but only the page's background is drawn.");
    UpdateServer server(".run/screens/server");
    // The answer is set up before the panel asks for the page.
    server.Expect("/notice", {{.text = "<h1>The road is closed on Sunday</h1>"}});
    host.webViewPanel->GetWidget<WebView>("Web")->pageFinished.Add(
        &player, [](int status, auto&&) { std::printf("  the page has arrived: status %d\n", status); });
    WebViewPanel::Show(server.Url() + "notice",
        {&player, [](const std::string& answer) { std::printf("  the game receives: %s\n", answer.c_str()); }}, 1, 1);
    // The page arrives over several frames, so the engine is stepped until no request is left.
    while (HttpTask::UnderWay()) {
        Engine::Step(1 / 30.0);
        HttpTask::KeepPace(1 / 30.0);
    }
    Draw("notice");
    Click(*host.webViewPanel->Owner().Find("Yes"));
    // The loading screen and the server are locals of main and still exist at this point.
    Engine::ShutDown();
}
