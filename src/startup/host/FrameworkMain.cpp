/*
 * Awake prepares what the sections rely on: the UI event system, video, the web handler, the
 * panels and the default materials. Start then sets up FrameworkStartUp and enters the first
 * section, and from there the engine's callbacks are passed on to it. Quitting runs the other way:
 * the main framework is told first, then the start-up object is shut down.
 */
#include "startup/host/FrameworkMain.h"

#include "config/quality/GameQuality.h"
#include "config/settings/GlobalDefaultResources.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/InputModule.h"
#include "framework/module/ModuleManager.h"
#include "render/video/VideoController.h"
#include "startup/host/FpsStat.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/sdk/SDKSetting.h"
#include "ui/UISystem.h"

namespace morvane {

REGISTER(FrameworkMain)

void FrameworkMain::Awake() {
    SetName("System");
    Owner().MakePersistent();

    SceneObject& events =
        eventSystemPrefab ? eventSystemPrefab->Clone(&Owner()) : Owner().AddChild("EventSystem", false);
    if (!eventSystemPrefab) {
        events.Add<InputModule>();
        events.Add<EventSystem>();
    }
    // Activation waits until the components are attached, and it also covers a prefab that was
    // saved inactive.
    events.SetActive(true);
    eventSystem = &events;

    VideoController::getInstance().Init();
    if (webHandler) WebHandler::Init(webHandler.Get());
    UIPreTip::InitInstance(preTipPanel.Get());
    WebViewPanel::InitInstance(webViewPanel.Get());
    GlobalDefaultResources::DefaultMaterials(initMaterials);
}

void FrameworkMain::Start() { BeginStartUp(EStartUpSection::Logo); }

void FrameworkMain::BeginStartUp(EStartUpSection firstSection) {
    m_bStarted = true;
    // Init must come first, since SetSection calls into the section objects that it creates.
    FrameworkStartUp::getInstance().Init(this);
    FrameworkStartUp::getInstance().SetSection(firstSection);
}

void FrameworkMain::Update() {
    FpsStat::getInstance().Update();
    FrameworkStartUp::getInstance().Update();
}
void FrameworkMain::LateUpdate() { FrameworkStartUp::getInstance().LateUpdate(); }
void FrameworkMain::FixedUpdate() { FrameworkStartUp::getInstance().FixedUpdate(); }
void FrameworkMain::OnApplicationPause(bool isPaused) { FrameworkStartUp::getInstance().Pause(isPaused); }

// Called on quit and again on destruction; only the first call shuts the game down.
void FrameworkMain::OnApplicationQuit() {
    // The flag is read and cleared in one step, so a repeated call, or a destruction before
    // start-up began, ends here.
    if (!std::exchange(m_bStarted, false)) return;

    if (AFrameworkBase* game = ModuleManager::mainFramework()) game->OnApplicationQuit();
    FrameworkStartUp::getInstance().Shutdown();
}
void FrameworkMain::OnDestroy() { OnApplicationQuit(); }

}
