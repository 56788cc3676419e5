/*
 * Starts a small host for the city: OnAwake creates the UI modules, the camera and the event
 * system, and OnStart sets the screens and locks going.
 */
#include "city/CityFramework.h"

#include "engine/assets/Resources.h"
#include "scene/GameCamera.h"

namespace morvane {

REGISTER(CityFramework)

bool CityFramework::OnAwake(IFrameworkCore* plusSetting) {
    if (!ServiceGame::OnAwake(plusSetting)) return false;

    ui.Register(*this);
    ui.DefinePanels();
    // The framework shares the UI's own modules, as HomeCity refuses to open without screens,
    // locks and red dots.
    m_UIFramework = ui.screens;
    m_pUnlockMgr = ui.locks;
    m_pRedDotMgr = ui.dots;

    // The small host brings neither of these.
    m_pCameraController = GameCamera::Spawn(*As<SceneObject>(theResources.Objects("CameraSystem").front()));
    As<SceneObject>(theResources.Objects("EventSystem").front())->Clone().SetActive(true);
    return true;
}

void CityFramework::OnStart(IFrameworkCore* plusSetting) {
    ServiceGame::OnStart(plusSetting);
    ui.screens->StartUp();
    ui.locks->Init();
}

}
