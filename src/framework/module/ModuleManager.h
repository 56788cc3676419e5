#pragma once

#include "framework/module/AFrameworkBase.h"
#include "framework/module/AsyncJobSystem.h"
#include "framework/module/Singleton.h"

#include <optional>

namespace morvane {

// Owns the frameworks and the background jobs, and is driven by the host. Frame updates go to the main framework only;
// all other notifications go to every framework.
//
//     auto& manager = ModuleManager::getInstance();
//     ModuleManager::mainFramework(manager.RegisterModule<Game>());
//     if (manager.Awake(&host)) started = manager.StartUp(&host);
class ModuleManager : public Singleton<ModuleManager> {
public:
    static AFrameworkBase* mainFramework() { return getInstance().m_pMainModule.Get(); }
    static void mainFramework(AFrameworkBase* framework) { getInstance().m_pMainModule = framework; }
    static AFrameworkBase* mainModule() { return mainFramework(); }
    static void mainModule(AFrameworkBase* framework) { mainFramework(framework); }
    template<class T> static T* GetMainFramework() { return As<T>(mainFramework()); }

    // Returns the framework with that key (by default, the hash of T), creating it if needed. Returns null if the key
    // belongs to a framework of another class.
    template<class T> T* RegisterModule(int hashCode = 0) { return As<T>(RegisterModule(T::type, hashCode)); }
    AFrameworkBase* RegisterModule(const TypeInfo& type, int hashCode = 0);
    // Shuts the framework down. If it is the main framework, it stays so until another is set.
    void UnRegisterFramework(const TypeInfo& type, int hashCode = 0);

    [[nodiscard]] bool Awake(IFrameworkCore* plusSetting);
    [[nodiscard]] bool StartUp(IFrameworkCore* plusSetting);
    void ShutDown();

    // While this is set, the main framework gets none of the three updates. Unlike a logic lock, whose steps of no
    // length still remove nodes and start actions, it cannot change a battle's course.
    static inline bool isFrameworkHeld = false;

    void Update(float fFrameTime);
    void FixedUpdate(float fFrameTime);
    void LateUpdate(float fFrameTime);
    void OnGUI();
    void OnDrawGizmos();
    void OnApplicationPause(bool pause);
    void OnApplicationFocus(bool focus);

    // The main framework's run times. Without one, the scaled and unscaled milliseconds since the program started.
    int64_t GetRunTime() const;
    int64_t GetRunUnScaleTime() const;

    AsyncJobSystem& GetJobSystem() { return m_AsyncJobSystem; }
    void PauseJobs() { m_AsyncJobSystem.Active(false); }
    void ResumeJobs() { m_AsyncJobSystem.Active(true); }
    void AddJob(IJobUpdate* async, int millSleep, const UserData& userData = {});
    void RemoveJob(IJobUpdate* async);

    // Real seconds of play since StartUp.
    static void StartWatchPlayTime();
    static double GetPlaySecondTime();

    static inline bool startUpGame = false; // set by the game's scripts once the game runs

private:
    KeyedListeners<int, AFrameworkBase> m_vAllFramworks; // owned
    // Unregistered frameworks are kept until ShutDown, because one of them may still be the main framework.
    std::vector<AFrameworkBase*> m_vRetired;
    Ref<AFrameworkBase> m_pMainModule;
    AsyncJobSystem m_AsyncJobSystem;
    int64_t m_lRuntime = 0, m_lRuntimeUnScale = 0;    // used while there is no main framework
    static inline std::optional<double> ms_WatchTime; // when play began
};

}
