#include "SampleGame.h"

#include "engine/scene/Engine.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "startup/host/FrameworkStartUp.h"

#include <cstdio>

namespace morvane {

REGISTER(SampleTexts)
REGISTER(SampleGame)

bool SampleGame::OnAwake(IFrameworkCore* plusSetting) {
    if (!GameFramework::OnAwake(plusSetting)) return false;
    m_pLocalizationMgr = RegisterModule<SampleTexts>();
    localizationMgr()->RefreshLanguage();
    return true;
}

void SampleGame::OnStart(IFrameworkCore* plusSetting) {
    GameFramework::OnStart(plusSetting);
    if (InstanceOperiaon* title = FileSystemUtil::SpawnInstance("Assets/Screens/Title.prefab", true))
        title->OnCallback = {this, &SampleGame::OnTitle};
}

// The scripts must drive the file system, or nothing loads.
void SampleGame::InnerUpdate(float fFrame) { FileSystemUtil::Update(fFrame, true); }

void SampleGame::OnTitle(InstanceOperiaon&) {
    FrameworkStartUp::getInstance().GetStartUpLoading().Hide();
    StartCoroutine(EndSoon());
}

Routine SampleGame::EndSoon() {
    co_await Seconds(1);
    std::printf("Scripts %s: %s\n", version.c_str(), ALocalizationManager::ToLocalization(1001).c_str());
    Engine::Quit();
}

}
