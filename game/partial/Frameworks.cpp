// Frameworks that run a part of the sample game, for examples, tests and benchmarks. The game does not ship with them.
#include "Loading.h"
#include "partial/BattleScreensFramework.h"
#include "partial/CityFramework.h"
#include "partial/ScreensFramework.h"
#include "scene/GameCamera.h"

namespace morvane {

REGISTER(ScreensFramework)
REGISTER(BattleScreensFramework)
REGISTER(CityFramework)

bool ScreensFramework::OnAwake(IFrameworkCore* plusSetting) {
    if (!GameFramework::OnAwake(plusSetting)) return false;

    AddUI();
    return true;
}

bool BattleScreensFramework::OnAwake(IFrameworkCore* plusSetting) {
    if (!CombatGame::OnAwake(plusSetting)) return false;

    AddUI();
    ui.DefinePanels();
    return true;
}

bool CityFramework::OnAwake(IFrameworkCore* plusSetting) {
    if (!ServiceGame::OnAwake(plusSetting)) return false;

    AddUI();
    ui.DefinePanels();

    // The small host brings neither a camera nor an event system.
    m_pCameraController = GameCamera::Spawn(*BuiltIn<SceneObject>("CameraSystem"));
    BuiltIn<SceneObject>("EventSystem")->Clone().SetActive(true);
    return true;
}

void CityFramework::OnStart(IFrameworkCore* plusSetting) {
    ServiceGame::OnStart(plusSetting);
    ui.screens->StartUp();
    ui.locks->Init();
}

}
