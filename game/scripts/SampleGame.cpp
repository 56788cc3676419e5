/*
 * Brings up the whole sample in two phases: waking prepares the texts, the UI, the camera and the
 * light, and starting sets the UI going and then runs the Journey.
 */
#include "SampleGame.h"

#include "Journey.h"
#include "scene/GameCamera.h"
#include "scene/Presentation.h"
#include "startup/host/FrameworkMain.h"

namespace morvane {

REGISTER(SampleTexts)
REGISTER(SampleGame)

bool SampleGame::OnAwake(IFrameworkCore* plusSetting) {
    if (!ServiceGame::OnAwake(plusSetting)) return false;

    auto* texts = RegisterModule<SampleTexts>();
    m_pLocalizationMgr = texts;
    if (!texts->RefreshLanguage()) {
        Logger::Warning("there is no language table for " + std::string(NameOf(texts->GetLocalSaveLanguage())));
        texts->SetCurrentLanguage(SystemLanguage::English);
    }
    texts->UpdateFont();

    AddUI();
    ui.DefinePanels();

    // A host of another type brings no prefabs here, so the camera may be missing and is checked
    // for below.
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
    ui.screens->StartUp();
    ui.tutor->LoadGuides();
    ui.locks->Init();
    // Comes last, as the Journey shows screens and unlocks features, which the calls above make
    // ready.
    StartCoroutine(RegisterModule<Journey>()->Run());
}

}
