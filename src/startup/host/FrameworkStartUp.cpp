/*
 * Init creates the section objects, reads the version record and opens the file system with its
 * values. SetSection then leaves the old section, stores the new one and starts it, and Update
 * drives whichever section is current. Until AppStartUp the sections do their own work; from then
 * on the frame callbacks go to the ModuleManager. Shutdown ends the modules before the file system
 * they use and returns the state to None.
 */
#include "startup/host/FrameworkStartUp.h"

#include "config/localization/ALocalizationManager.h"
#include "engine/assets/Settings.h"
#include "engine/base/Log.h"
#include "engine/render/Screen.h"
#include "engine/render/Shader.h"
#include "framework/instance/InstancePools.h"
#include "framework/module/ModuleManager.h"
#include "startup/native/FileSystem.h"
#include "startup/native/GameDelegate.h"
#include "startup/screens/LogoSplash.h"
#include "startup/update/HotScriptsModule.h"
#include "startup/update/VersionCheck.h"
#include "startup/update/VersionData.h"

namespace morvane {

// Both are defined here because the header only forward-declares the types held by unique_ptr, and
// destroying those needs the complete types.
FrameworkStartUp::FrameworkStartUp() = default;
FrameworkStartUp::~FrameworkStartUp() = default;

AFileSystem* FrameworkStartUp::GetFileSystem() { return getInstance().m_pFileSystem.get(); }
IFrameworkCore* FrameworkStartUp::GetFrameworkMain() { return getInstance().m_pFrameworkMain.Get(); }

void FrameworkStartUp::Init(IFrameworkCore* pMain) {
    ms_fLoadProgress = 0;
    m_pFrameworkMain = pMain;
    m_pHotScripts = std::make_unique<HotScriptsModule>();
    m_pLogoSplash = std::make_unique<LogoSplash>(*this);
    m_pVersionCheck = std::make_unique<VersionCheck>(*this);

    theScreen.isKeptAwake = true;
    theClock.timeScale = 1; // a game before this one may have left it at 0
    EFileSystemType type = pMain->GetFileStreamType();
    // AssetData changes the frame rate and shader detail here, but the file system itself is then
    // opened as AssetBundle.
    if (type == EFileSystemType::AssetData) {
        theClock.targetFrameRate = 30;
        theShaderGlobals.maximumLevelOfDetail = 300;
        type = EFileSystemType::AssetBundle;
    }

    std::ignore = VersionData::Parser(); // without a record, the defaults stay
    const std::string& language = ALocalizationManager::LUMO_LANGUAGE_KEY();
    // A default of -1 means that none is set, and a language already stored in the settings is
    // kept.
    if (VersionData::defaultLanguage() != -1 && !theSettings.Has(language))
        theSettings.Set(language, VersionData::defaultLanguage());

    m_pFileSystem.reset(Create<FileSystem>());
    m_pFileSystem->PreBuild();
    m_pFileSystem->Init(type, VersionData::version(), VersionData::base_pack_cnt(), VersionData::sceneStreamAB());
}

void FrameworkStartUp::SetSection(EStartUpSection section) {
    // Entering the current section again does nothing, so it neither restarts nor raises the event
    // twice.
    if (section == m_eSection) return;

    if (m_eSection == EStartUpSection::Logo) m_pLogoSplash->Exit();
    if (m_eSection == EStartUpSection::Version) m_pVersionCheck->Exit();
    // Stored before the section starts, because the start may call SetSection again. When the
    // scripts enter AppStartUp from within AppAwake, the nested value must remain after this call
    // returns.
    m_eSection = section;

    switch (section) {
    case EStartUpSection::None: return;
    case EStartUpSection::Logo: OnStartupSectionChange.Raise(section); return m_pLogoSplash->Start();
    case EStartUpSection::Version: OnStartupSectionChange.Raise(section); return m_pVersionCheck->Start();
    case EStartUpSection::AppAwake:
        log::Info("awake game");
        // The native library has to run before the scripts wake, since the file system they are
        // given reads through it.
        GameDelegate::StartUp(m_pFileSystem.get());
        m_StartUpLoading.SetExternProgress(0);
        // Of the 200 steps, AppAwake covers the first 100 and AppStartUp begins at 100.
        m_StartUpLoading.SetTotalProgress(200);
        m_pHotScripts->Awake(*m_pFileSystem);
        m_pHotScripts->Start();
        return OnStartupSectionChange.Raise(section);
    case EStartUpSection::AppStartUp:
        m_StartUpLoading.SetExternProgress(100);
        log::Info("startup game");
        return OnStartupSectionChange.Raise(section);
    }
}

bool FrameworkStartUp::HasFailed() const {
    // The scripts leave AppAwake themselves, so being in it without running scripts means that
    // they did not start.
    return m_eSection == EStartUpSection::AppAwake && !m_pHotScripts->IsRunning();
}

void FrameworkStartUp::Update() {
    switch (m_eSection) {
    case EStartUpSection::None: return;
    case EStartUpSection::Logo: return m_pLogoSplash->Update(theClock.deltaTime);
    case EStartUpSection::Version: return m_pVersionCheck->Update(theClock.unscaledDeltaTime);
    case EStartUpSection::AppAwake:
        m_pFileSystem->Update(theClock.deltaTime, true);
        // A reported progress of 0.5 becomes step 50 of the 200.
        return m_StartUpLoading.SetExternProgress(static_cast<int64_t>(ms_fLoadProgress * 100));
    case EStartUpSection::AppStartUp:
        if (InstancePools* pools = m_pFileSystem->GetInstancePool()) pools->CheckUpdates();
        return ModuleManager::getInstance().Update(theClock.deltaTime);
    }
}

void FrameworkStartUp::LateUpdate() {
    if (IsStarted()) ModuleManager::getInstance().LateUpdate(theClock.deltaTime);
}
void FrameworkStartUp::FixedUpdate() {
    if (IsStarted()) ModuleManager::getInstance().FixedUpdate(theClock.fixedDeltaTime);
}
void FrameworkStartUp::Pause(bool bPause) {
    if (IsStarted()) ModuleManager::getInstance().OnApplicationPause(bPause);
}
void FrameworkStartUp::Focus(bool bFocus) {
    if (IsStarted()) ModuleManager::getInstance().OnApplicationFocus(bFocus);
}

// The frameworks release their assets to the file system, so they shut down before it.
void FrameworkStartUp::Shutdown() {
    // With None set first, a frame callback that arrives during the shutdown reaches neither a
    // section nor the modules.
    m_eSection = EStartUpSection::None;
    m_StartUpLoading.Hide();
    m_pLogoSplash = nullptr;
    if (m_pVersionCheck) m_pVersionCheck->Shutdown();
    m_pVersionCheck = nullptr;

    ModuleManager::getInstance().ShutDown();
    if (m_pFileSystem) m_pFileSystem->Shutdown();
    m_pFileSystem = nullptr;
    m_pFrameworkMain = nullptr;
    // The event is static and would otherwise keep its listeners for the next start.
    OnStartupSectionChange.Clear();
}

}
