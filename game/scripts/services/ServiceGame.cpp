#include "services/ServiceGame.h"

#include "agenttree/AgentTreeManager.h"
#include "config/quality/GameQuality.h"
#include "config/settings/DebugConfig.h"
#include "config/sound/AudioManager.h"
#include "engine/render/pipeline/CameraLoop.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "Loading.h"
#include "render/camera/CameraLook.h"
#include "render/scene/LODNodeManager.h"
#include "scene/Presentation.h"
#include "services/AccountService.h"
#include "services/RecordSender.h"
#include "services/SoundService.h"

namespace morvane {

REGISTER(ServiceGame)

bool ServiceGame::OnAwake(IFrameworkCore* plusSetting) {
    if (!CombatGame::OnAwake(plusSetting)) return false;

    // The worker gets its logics when the passes are created, and an earlier framework's pipeline may still be in use.
    m_URPWorker = RegisterModule<URPPostWorker>();
    CameraLoop::RebuildFeatures();
    presentation = RegisterModule<Presentation>();

    sounds = RegisterModule<SoundService>();
    if (const auto* prefab = BuiltIn<SceneObject>("SoundSystem")) m_pAudioManager = sounds->CreateManager(*prefab);

    records = RegisterModule<RecordSender>();
    m_pUserActionMgr = records;
    account = RegisterModule<AccountService>();
    return true;
}

// Quality comes after Awake, which resets the frame rate; the consent dialog after the language has been chosen.
void ServiceGame::OnStart(IFrameworkCore* plusSetting) {
    CombatGame::OnStart(plusSetting);
    if (BuiltIn<GameQuality>("GameQuality")) GameQuality::Init();
    BuiltIn<ThemeTable>("Themes"); // loading makes it the current table
    BuiltIn<DebugConfig>("DebugConfig");

    const auto* setting = BuiltIn<SDKSetting>("SDKSetting");
    auto* host = dynamic_cast<Component*>(plusSetting);
    if (setting && host) account->Start(*setting, *host);
}

// The system leaves these updates to the game's scripts.
void ServiceGame::InnerUpdate(float fFrame) {
    FileSystemUtil::Update(fFrame, true);
    AT::AgentTreeManager::getInstance().Update(fFrame);
    GameQuality::Update(fFrame);
    DebugConfig::Update();
}

IDSoundData ServiceGame::GetSoundByID(uint32_t nId) { return sounds ? sounds->Row(nId) : IDSoundData::Null; }

void ServiceGame::OnGameQuality(int, AConfig* qualityConfig) {
    const auto* config = dynamic_cast<const QualityConfig*>(qualityConfig);
    if (!config) return;

    FileSystemUtil::SetCapability(config->OneFrameCost, config->MaxInstanceCount, config->DestroyDelayTime);
    AURPPostWorker::SetPassFlags(config->nURPPassFlags);
    if (lodMgr()) lodMgr()->ForceLowerLOD(config->bForceLOWLOD);
    CameraLook::Refresh();
    CameraLoop::UpdateFeatures(); // so that a fade can begin before the next frame is drawn
}

}
