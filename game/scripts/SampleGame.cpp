#include "SampleGame.h"

#include "engine/scene/Engine.h"
#include "scene/GameCamera.h"
#include "services/SoundService.h"
#include "startup/host/FrameworkMain.h"
#include "startup/host/FrameworkStartUp.h"
#include "ui/PanelIds.h"
#include "ui/TitlePanel.h"

#include <cstdio>

namespace morvane {

REGISTER(SampleTexts)
REGISTER(SampleGame)

bool SampleGame::OnAwake(IFrameworkCore* plusSetting) {
    if (!ServiceGame::OnAwake(plusSetting)) return false;
    m_pLocalizationMgr = RegisterModule<SampleTexts>();
    localizationMgr()->RefreshLanguage();

    screens = RegisterModule<Screens>();
    screens->Define<TitlePanel>(PanelId::Title);
    m_UIFramework = screens;

    if (const auto* host = dynamic_cast<FrameworkMain*>(plusSetting)) {
        if (host->CameraPrefab) m_pCameraController = GameCamera::Spawn(*host->CameraPrefab);
        if (host->CustomLightSystem) host->CustomLightSystem->Clone();
    }
    return true;
}

void SampleGame::OnStart(IFrameworkCore* plusSetting) {
    ServiceGame::OnStart(plusSetting);
    SoundService::Play(ESound::TownMusic);
    screens->StartUp();
    StartCoroutine(Play());
}

Routine SampleGame::Play() {
    // The loading screen stays until the title can be seen.
    const Ref<Panel> title = screens->ShowUI(PanelId::Title);
    while (title && title->IsLoading()) co_await NextFrame();
    FrameworkStartUp::getInstance().GetStartUpLoading().Hide();
    co_await Seconds(1);

    screens->ShowUI(PanelId::Home);
    co_await Seconds(1);

    std::printf("Scripts %s: %s\n", version.c_str(), ALocalizationManager::ToLocalization(1001).c_str());
    Engine::Quit();
}

}
