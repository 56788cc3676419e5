#pragma once

#include "framework/module/AFrameworkBase.h"
#include "framework/module/AsyncJobSystem.h"
#include "framework/module/Singleton.h"

#include <optional>

namespace morvane {

// Owns the frameworks and the background jobs. The host calls it once a frame; frames go to the main framework only,
// all else to every framework.
//
//     auto& manager = ModuleManager::getInstance();
//     ModuleManager::mainFramework(manager.RegisterModule<Game>());
//     manager.Awake(&host) && manager.StartUp(&host);
class ModuleManager : public Singleton<ModuleManager> {
public:
    static AFrameworkBase* mainFramework() { return getInstance().m_pMainModule.Get(); }
    static void mainFramework(AFrameworkBase* framework) { getInstance().m_pMainModule = framework; }
    static AFrameworkBase* mainModule() { return mainFramework(); }
    static void mainModule(AFrameworkBase* framework) { mainFramework(framework); }
    template<class T> static T* GetMainFramework() { return As<T>(mainFramework()); }

    // The framework of that key (without one: of that class), made if there is none. None if the key belongs to another
    // class.
    template<class T> T* RegisterModule(int hashCode = 0) { return As<T>(RegisterModule(T::type, hashCode)); }
    // Shuts it down. If it was the main framework it stays so, until another is named.
    void UnRegisterFramework(const TypeInfo& type, int hashCode = 0);

    bool Awake(IFrameworkCore* plusSetting);
    bool StartUp(IFrameworkCore* plusSetting);
    void ShutDown();

    void Update(float fFrameTime);
    void FixedUpdate(float fFrameTime);
    void LateUpdate(float fFrameTime);
    void OnGUI();
    void OnDrawGizmos();
    void OnApplicationPause(bool pause);
    void OnApplicationFocus(bool focus);

    // Milliseconds since the program started, scaled and not.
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
    AFrameworkBase* RegisterModule(const TypeInfo& type, int hashCode);

    KeyedListeners<int, AFrameworkBase> m_vAllFramworks; // owned
    std::vector<AFrameworkBase*> retired; // unregistered ones, kept until ShutDown as they may still be named main
    Ref<AFrameworkBase> m_pMainModule;
    AsyncJobSystem m_AsyncJobSystem;
    int64_t m_lRuntime = 0, m_lRuntimeUnScale = 0;    // used while there is no main framework
    static inline std::optional<double> ms_WatchTime; // when play began
};

}
