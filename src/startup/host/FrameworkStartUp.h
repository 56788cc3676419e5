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
    Logo,       // Shows the logo, checks the device and fetches the server list.
    Version,    // Downloads updates.
    AppAwake,   // Starts the native library and the script modules.
    AppStartUp, // Entered by the scripts. From now on the module manager runs the game.
};

// The state machine that takes the program from its first frame to the game's scripts. FrameworkMain calls it every
// frame.
class FrameworkStartUp : public Singleton<FrameworkStartUp>, public Tracked {
public:
    FrameworkStartUp();
    ~FrameworkStartUp();

    // Raised for each section entered. The scripts enter AppStartUp from within AppAwake, so listeners may receive
    // AppStartUp before AppAwake.
    static inline Event<EStartUpSection> OnStartupSectionChange;

    void Init(IFrameworkCore* pMain); // Reads the version record and prepares the file system.
    void SetSection(EStartUpSection section);
    EStartUpSection GetSection() const { return m_eSection; }
    bool HasFailed() const; // Returns true if the scripts could not be started.

    void Update();
    void LateUpdate();
    void FixedUpdate();
    void GUI() {} // No section draws immediate-mode UI.
    void Pause(bool bPause);
    void Focus(bool bFocus); // Called by the scripts; the host does not forward focus changes.
    void Shutdown();

    static AFileSystem* GetFileSystem();
    static IFrameworkCore* GetFrameworkMain();
    StartUpLoading& GetStartUpLoading() { return m_StartUpLoading; }
    HotScriptsModule* GetHotScripts() { return m_pHotScripts.get(); }
    // The scripts report their loading progress here, from 0 to 1.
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
