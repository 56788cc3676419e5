#include "SampleGame.h"

#include "battle/Stage.h"
#include "battle/Story.h"
#include "engine/scene/Engine.h"
#include "framework/module/ModuleManager.h"
#include "scene/GameCamera.h"
#include "scene/Presentation.h"
#include "services/SoundService.h"
#include "startup/host/FrameworkMain.h"
#include "startup/host/FrameworkStartUp.h"
#include "ui/HomePanel.h"
#include "ui/PanelIds.h"
#include "ui/Player.h"

#include <cstdio>

namespace morvane {

REGISTER(SampleTexts)
REGISTER(SampleGame)

bool SampleGame::OnAwake(IFrameworkCore* plusSetting) {
    if (!ServiceGame::OnAwake(plusSetting)) return false;
    m_pLocalizationMgr = RegisterModule<SampleTexts>();
    localizationMgr()->RefreshLanguage();

    ui.Register(*this);
    ui.DefinePanels();
    m_UIFramework = ui.screens;
    m_pUnlockMgr = ui.locks;
    m_pRedDotMgr = ui.dots;
    m_pItemTweenMgr = &ui.screens->coins;
    ModuleManager::startUpGame = true; // or effects that have played out stay out of their pools

    if (const auto* host = dynamic_cast<FrameworkMain*>(plusSetting)) {
        if (host->CameraPrefab) m_pCameraController = GameCamera::Spawn(*host->CameraPrefab);
        if (host->CustomLightSystem) host->CustomLightSystem->Clone();
    }
    if (Camera* camera = m_pCameraController ? m_pCameraController->GetCamera(ECameraType::Force) : nullptr)
        camera->Owner().Add<DebugShapes>();
    return true;
}

void SampleGame::OnStart(IFrameworkCore* plusSetting) {
    ServiceGame::OnStart(plusSetting);
    SoundService::Play(ESound::TownMusic);
    ui.screens->StartUp();
    ui.tutor->LoadGuides();
    ui.locks->Init();
    StartCoroutine(Play());
}

Routine SampleGame::Play() {
    // The loading screen stays until the title can be seen.
    const Ref<Panel> title = ui.screens->ShowUI(PanelId::Title);
    while (title && title->IsLoading()) co_await NextFrame();
    FrameworkStartUp::getInstance().GetStartUpLoading().Hide();
    co_await Seconds(1);

    const Vector2 anywhere = Player::CenterOf(nullptr);
    co_await Player::Tap(anywhere);
    const Ref<HomePanel> home = ui.screens->CastGetUI<HomePanel>(0, false);
    if (home) home->fightChosen.Add(this, [this] { isFightChosen = true; });
    while (home && home->IsLoading()) co_await NextFrame();
    co_await Seconds(0.5);

    // On the first visit, the tutorial leads to the button.
    co_await Player::FollowGuides(ui.tutor);
    if (home && !isFightChosen) {
        const Vector2 button = Player::CenterOf(home->Widget("fight"));
        co_await Player::Tap(button);
    }
    if (!isFightChosen) Logger::Error("the player did not get to the battle");

    ui.screens->HideAll();
    const Ref<Campaign> campaign = RegisterModule<Campaign>();
    RegisterModule<Story>();
    if (campaign->Load()) {
        co_await ShowBattle(campaign, campaign->plan.level.replay);
        co_await ShowBattle(campaign, campaign->plan.duel.replay);
    }

    std::printf("\nScripts %s: %s\n", version.c_str(), ALocalizationManager::ToLocalization(1001).c_str());
    Engine::Quit();
}

}
