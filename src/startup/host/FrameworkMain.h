#pragma once

#include "engine/base/Event.h"
#include "engine/render/Material.h"
#include "engine/scene/SceneObject.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/module/IFrameworkCore.h"
#include "startup/screens/LogoUI.h"
#include "startup/screens/StartUpUpdateUI.h"
#include "startup/screens/UIPreTip.h"
#include "startup/screens/WebViewPanel.h"
#include "startup/update/WebHandler.h"

namespace morvane {

// The entry of the program: a component of its first scene. Starts the sections of start-up, and hands on to them and
// to the frameworks whatever the engine calls.
class FrameworkMain : public Component, public IFrameworkCore {
    TYPE(FrameworkMain, Component)
public:
    int maxThread = 4; // slots for background jobs
    EFileSystemType eFileStreamType = EFileSystemType::EncrptyPak;
    Ref<SceneObject> eventSystemPrefab; // leads input to the interface; a plain one is made if there is none
    Ref<WebHandler> webHandler;
    std::vector<Ref<Material>> initMaterials; // the default ones of the game
    Ref<StartUpUpdateUI> versionUpdateUI;     // the screens of start-up
    Ref<LogoUI> logo;
    Ref<UIPreTip> preTipPanel;
    Ref<WebViewPanel> webViewPanel;
    Event<> OnGUIAction;

    void Awake() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void FixedUpdate() override;
    void OnGUI() override { OnGUIAction.Raise(); }
    void OnApplicationPause(bool isPaused) override;
    void OnApplicationQuit() override;
    void OnDestroy() override;

    bool IsEditor() const override { return false; }
    EFileSystemType GetFileStreamType() const override { return eFileStreamType; }
    int GetMaxThread() const override { return maxThread; }
    RoutineRef BeginCoroutine(Routine cortuine) override { return StartRoutine(std::move(cortuine)); }
    void EndCoroutine(const RoutineRef& cortuine) override { StopRoutine(cortuine); }
    void EndAllCoroutine() override { StopAllRoutines(); }
    ActionSystemConfig* GetActionSystemConfig() override { return nullptr; }

private:
    bool hasStarted = false;

    FIELDS(maxThread, eFileStreamType, eventSystemPrefab, webHandler, initMaterials, versionUpdateUI, logo, preTipPanel,
        webViewPanel)
};

}
