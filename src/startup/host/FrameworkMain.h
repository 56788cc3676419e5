#pragma once

#include "engine/base/Event.h"
#include "engine/render/Material.h"
#include "engine/scene/SceneObject.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/module/IFrameworkCore.h"
#include "startup/screens/LogoUI.h"
#include "startup/screens/StartUpUpdateUI.h"
#include "startup/screens/UIPreTip.h"
#include "startup/screens/WebViewPanel.h"
#include "startup/update/WebHandler.h"

namespace morvane {

class GameQuality;
class SDKSetting;
class UISystem;
enum class EStartUpSection : int;

// The game's entry point, a component of the first scene. Begins start-up, and forwards the engine's callbacks to
// FrameworkStartUp and through it to the frameworks.
class FrameworkMain : public Component, public IFrameworkCore {
    TYPE(FrameworkMain, Component)
public:
    int maxThread = 4; // The number of slots for background jobs.
    EFileSystemType eFileStreamType = EFileSystemType::EncrptyPak;
    Ref<SceneObject> eventSystemPrefab; // If null, a default UI event system is created.
    Ref<WebHandler> webHandler;
    std::vector<Ref<Material>> initMaterials; // The game's default materials.
    Ref<StartUpUpdateUI> versionUpdateUI;
    Ref<LogoUI> logo;
    Ref<UIPreTip> preTipPanel;
    Ref<WebViewPanel> webViewPanel;
    Ref<SceneObject> CameraPrefab, VRCameraPrefab, SoundSystem, CustomLightSystem; // Prefabs for the scripts.
    Ref<ARootsHandler> rootHandler;
    Ref<morvane::UISystem> UISystem;
    Ref<SceneObject> videoPanel;
    Ref<GameQuality> gameQuality; // This and the next are built-in resources, since no bundle is open yet.
    Ref<SDKSetting> SDKConfig;
    Ref<SceneObject> eventSystem; // The live UI event system, created by Awake.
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
    ActionSystemConfig GetActionSystemConfig() override { return {}; }

protected:
    void BeginStartUp(EStartUpSection firstSection);

private:
    bool m_bStarted = false;

    FIELDS(maxThread, eFileStreamType, eventSystemPrefab, webHandler, initMaterials, versionUpdateUI, logo, preTipPanel,
        webViewPanel, CameraPrefab, VRCameraPrefab, SoundSystem, CustomLightSystem, rootHandler, UISystem, videoPanel,
        gameQuality, SDKConfig)
};

}
