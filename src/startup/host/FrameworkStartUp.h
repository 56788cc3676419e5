#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"
#include "framework/module/Singleton.h"
#include "startup/screens/StartUpLoading.h"

#include <memory>

namespace morvane {

class AFileSystem;
class FileSystem;
class HotScriptsModule;
class LogoSplash;
class VersionCheck;
struct IFrameworkCore;

enum class EStartUpSection : int {
    None,
    Logo,       // the logo, checks of the device, the list of servers
    Version,    // updates of the content
    AppAwake,   // the native library and the script modules start
    AppStartUp, // entered by the scripts: from now on the module manager runs the game
};

// Leads the program from its first frame to the game's own scripts, section by section. Its host calls it every frame.
class FrameworkStartUp : public Singleton<FrameworkStartUp>, public Tracked {
public:
    FrameworkStartUp();
    ~FrameworkStartUp();

    // Told about each section that was entered. A section may enter the next one at once: the scripts' entry enters
    // AppStartUp, so that AppStartUp is told before AppAwake.
    static inline Event<EStartUpSection> OnStartupSectionChange;

    void Init(IFrameworkCore* pMain); // reads the version record and prepares the file system
    void SetSection(EStartUpSection section);
    EStartUpSection GetSection() const { return m_eSection; }
    bool HasFailed() const; // there are no scripts that could go on

    void Update();
    void LateUpdate();
    void FixedUpdate();
    void Pause(bool bPause);
    void Focus(bool bFocus); // called by the scripts: the host is not told
    void Shutdown();

    static AFileSystem* GetFileSystem();
    static IFrameworkCore* GetFrameworkMain();
    StartUpLoading& GetStartUpLoading() { return m_StartUpLoading; }
    HotScriptsModule* GetHotScripts() { return m_pHotScripts.get(); }
    // For the scripts, while they load: 0 to 1.
    static void UpdateLoadProgress(float fProgress) { ms_fLoadProgress = fProgress; }

private:
    bool IsStarted() const { return m_eSection == EStartUpSection::AppStartUp; }

    static inline float ms_fLoadProgress = 0;

    std::unique_ptr<LogoSplash> m_pLogoSplash;
    std::unique_ptr<VersionCheck> m_pVersionCheck;
    std::unique_ptr<HotScriptsModule> m_pHotScripts;
    EStartUpSection m_eSection = EStartUpSection::None;
    std::unique_ptr<FileSystem> m_pFileSystem;
    Ref<IFrameworkCore> m_pFrameworkMain;
    StartUpLoading m_StartUpLoading;
};

}
