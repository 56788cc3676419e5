#pragma once

#include "core/FVector.h"
#include "engine/base/Event.h"
#include "framework/module/AModule.h"
#include "framework/module/CountLock.h"
#include "framework/module/FrameworkListeners.h"
#include "framework/module/IFrameworkCore.h"
#include "framework/module/Random.h"

namespace engine {
class Transform;
}

namespace morvane {

class AConfig;
class AFileSystem;
class AISystem;
class AURPPostWorker;
class BaseShareFrameParams;
class CoroutineSystem;
class IAudioManager;
class TimerManager;
class UIBaseFramework;

// A set of modules and listeners that are called once a frame with the logic step. The ModuleManager owns all
// frameworks and updates the main one.
//
//     framework.RegisterModule<World>();         // created, initialized and registered as a listener
//     framework.RegisterFunction(&watcher);      // any other listener; the caller keeps ownership
//
// Modules and listeners may be added or removed at any time, even during a callback.
class AFrameworkBase : public Object {
    TYPE(AFrameworkBase, Object)
public:
    AFrameworkBase();
    ~AFrameworkBase() override;

    void Init(int hashId) { m_nHashID = hashId; }
    int GetHashID() const { return m_nHashID; }

    // ---- Modules, one per key. The default key is the hash of the module's class.

    static int KeyOf(const TypeInfo& type, int hashCode) { return hashCode ? hashCode : static_cast<int>(type.hash); }

    // Returns the module with that key, creating it if needed. A module passed in `pModule` is initialized and called
    // like the others, but the caller keeps ownership and Get does not find it.
    template<class T> T* RegisterModule(int hashCode = 0, T* pModule = nullptr) {
        return static_cast<T*>(RegisterModule(T::type, hashCode, pModule));
    }
    template<class T> T* RegisterModule(T* pModule) { return RegisterModule<T>(0, pModule); }
    template<class T> T* Get(bool bAuto = false, int hashCode = 0) {
        return bAuto ? RegisterModule<T>(hashCode) : As<T>(m_vAllModules.Find(KeyOf(T::type, hashCode)));
    }
    void UnRegisterModule(const TypeInfo& type, int hashCode = 0);

    // ---- Listeners. An object is registered for every interface of FrameworkListeners.h that it implements.

    void RegisterFunction(IUserData* pointer, int hashCode = 0);
    void UnRegisterFunction(IUserData* pointer, int hashCode = 0);
    static void RegisterFunction(AFrameworkBase* pFramwork, IUserData* pointer, int hashCode = 0);
    static void UnRegisterFunction(AFrameworkBase* pFramwork, IUserData* pointer, int hashCode = 0);

    // A listener is ignored if its key is already in use.
    void AddFixedUpdate(int key, IFixedUpdate* listener);
    void AddLateUpdate(int key, ILateUpdate* listener);
    void AddTouchInput(int key, ITouchInput* listener);
    void AddKeyInput(int key, IKeyInput* listener);
    void AddOnPause(int key, IPause* listener);
    void AddOnAppStatus(int key, IAppStatus* listener);
    void RemoveFixedUpdate(int key) { m_vAllFixedUpdates.Remove(key); }
    void RemoveLateUpdate(int key) { m_vAllLateUpdates.Remove(key); }
    void RemoveTouchInput(int key) { m_vAllTouchInputs.Remove(key); }
    void RemoveKeyInput(int key) { m_vAllKeyInputs.Remove(key); }
    void RemoveOnPause(int key) { m_vAllPauses.Remove(key); }
    void RemoveOnAppStatus(int key) { m_vAllAppStatus.Remove(key); }

    void AddJob(IJobUpdate* async, int millSleep, const UserData& userData = {});
    void RemoveJob(IJobUpdate* async);

    // ---- Lifetime, driven by the ModuleManager

    [[nodiscard]] bool Awake(IFrameworkCore* plusSetting);
    [[nodiscard]] bool StartUp(IFrameworkCore* plusSetting);
    [[nodiscard]] bool InitResource(IFrameworkCore* plusSetting) { return OnInitResource(plusSetting); }
    void ShutDown();
    void Destroy() final;

    void Update(float fFrameTime);
    void FixedUpdate(float fFrameTime);
    void LateUpdate(float fFrameTime);

    // Pauses are counted. Each call notifies the listeners with the resulting state, which is false only after the last
    // Resume.
    virtual void Pause();
    virtual void Resume();
    virtual void OnPause(bool bPause);
    bool IsPause() const { return m_bPause.IsLocked(); }

    void OnApplicationPause(bool bPause);
    void OnApplicationFocus(bool focus);
    void OnApplicationQuit();
    void OnTouchBegin(const TouchData& touch);
    void OnTouchMove(const TouchData& touch);
    void OnTouchWheel(float wheel, Vector2 mouse);
    void OnTouchEnd(const TouchData& touch);
    void OnKeyDown(KeyCode button);
    void OnKeyUp(KeyCode button);
    virtual void OnGUI() {}
    virtual void OnDrawGizmos() {}

    // ---- Time

    // The step of the game logic in seconds: zero while the framework is paused or logic-locked. Without a framework,
    // the engine's frame time.
    static FFloat GetFixedFrame(const AFrameworkBase* frameWork, bool bTimeScale);
    static FFloat GetRealFixedFrame(const AFrameworkBase* frameWork, bool bTimeScale) {
        return GetFixedFrame(frameWork, bTimeScale);
    }
    // Like GetFixedFrame, but based on GetDeltaTime. Returns 1/30 without a framework.
    static FFloat GetRealFrame(const AFrameworkBase* frameWork);
    // Then both steps are zero. What stops the game during a frame counts from the next one on, so that all nodes have
    // the same frames.
    bool IsStopped() const { return m_bFrameStopped.value_or(IsLogicLock() || IsPause()); }

    // The game's speed: the base scale times a temporary factor, which returns to 1 after TimeScaleDuration.
    FFloat TimeScale() const { return m_TimeScale.x * m_TimeScale.z; }
    void TimeScale(FFloat value) { m_TimeScale.x = value; }
    // Counted in frames of the target rate, and not while the framework is paused. It lasts longer on a phone that
    // misses its rate.
    FFloat TimeScaleDuration() const { return m_TimeScale.y; }
    void TimeScaleDuration(FFloat value) { m_TimeScale.y = value; }
    FFloat TimeScaleFactor() const { return m_TimeScale.z; }
    void TimeScaleFactor(FFloat value) { m_TimeScale.z = value; }
    void ResetTimeScale() { m_TimeScale = FVector3::zZero; }

    int TargetFrameRate() const { return m_nTargetFrame; }
    void TargetFrameRate(int value);
    FFloat InvTargetFrameRate() const { return m_fInvTargetFrame; }

    FFloat TimeDelta() const { return GetDeltaTime(); }
    virtual FFloat GetDeltaTime() const;                      // not affected by pauses or locks
    virtual int64_t GetRunTime() const { return m_lRuntime; } // scaled milliseconds since the program started
    virtual int64_t GetRunUnScaleTime() const { return m_lRuntimeUnScale; }
    // The clock of the timers and of the game server's time, which also go on while the framework is paused.
    virtual int64_t GetTimerTime(bool bTimeScale) const { return bTimeScale ? GetRunTime() : GetRunUnScaleTime(); }
    virtual int GetFrameCount() const;

    // ---- Locks, counted

    // Stops the game logic: the step becomes zero, and fixed and late updates are skipped.
    void LogicLock(bool bLock) { m_nLogicLock.Lock(bLock); }
    bool IsLogicLock() const { return m_nLogicLock.IsLocked(); }
    int LogicLockCount() const { return m_nLogicLock.count; }
    void LogicLockCount(int value) { m_nLogicLock.count = value; }
    // The touch lock is advisory: touch handlers check it before they act.
    void TouchLock(bool bLock) { m_nTouchLock.Lock(bLock); }
    bool IsTouchLock() const { return m_nTouchLock.IsLocked(); }
    int TouchLockCount() const { return m_nTouchLock.count; }
    void TouchLockCount(int value) { m_nTouchLock.count = value; }
    virtual void ClearLock();

    // ---- Random numbers of the game logic, all from one source

    void SetRandomSeed(uint32_t seed); // also seeds the engine's source, which picks the successors of action states
    uint64_t GetRandomSeed() const { return m_pRandom.randSeed; }
    int GetRamdom(int min, int max) { return m_pRandom.Range(min, max); }
    float GetRamdom(float min, float max); // in steps of 0.001
    FFloat GetRamdom(FFloat min, FFloat max);
    // Rolls a chance. Returns false for 0 and true from `max` (or 1.0) on, in both cases without drawing a number.
    bool CheckerRandom(int cur, int min, int max);
    bool CheckerRandom(float cur);

    int AutoGUID() { return ++m_nAutoGUID; }

    // ---- Routines, run by the host

    RoutineRef StartCoroutine(Routine coroutine);
    void StopCoroutine(const RoutineRef& coroutine);
    void EndCoroutine(const RoutineRef& coroutine) { StopCoroutine(coroutine); }
    void StopAllCoroutine();

    // ---- Services; null if the framework does not have them

    AFileSystem* FileSystem() const { return m_pFileSystem.Get(); }
    virtual CoroutineSystem* coroutineSystem() const { return m_pCoroutineSystem; }
    AISystem* aiSystem() const { return m_pAISystem.Get(); }
    virtual UIBaseFramework* uiFramework() const { return m_UIFramework.Get(); }
    virtual IAudioManager* audioManager() const { return m_pAudioManager.Get(); }
    TimerManager* timerManager() const { return m_pTimerMgr.Get(); }
    IFrameworkCore* frameworkVelmo() const { return m_pMainPlus.Get(); }
    BaseShareFrameParams& baseShareParams();
    template<class T> T* GetShareParams() { return As<T>(&baseShareParams()); }

    // ---- Hooks for derived frameworks

    virtual int GetID() const { return 0; }
    virtual void ResetRuntime(uint32_t nResetFlags); // called before a battle
    virtual int GetReaminMemory() { return -1; }     // -1: unknown
    virtual void OnGameQuality(int /*level*/, AConfig* /*qualityConfig*/) {}
    virtual int64_t OnAddStaticObstacle(Vector3 /*position*/, const std::vector<Vector3>& /*vVertics*/) { return 0; }
    virtual void OnRemoveStaticObstacle(int64_t /*key*/) {}
    virtual Transform* GetCameraControllerTransform() = 0;

protected:
    virtual bool OnInitResource(IFrameworkCore* plusSetting) = 0;
    virtual void OnStart(IFrameworkCore* plusSetting) = 0;
    virtual bool OnAwake(IFrameworkCore* plusSetting) = 0;
    virtual void OnDestroy() = 0;
    virtual void AdvanceClocks() {} // the first step of Update, for a framework that overrides GetRunTime
    virtual void InnerUpdate(float /*fFrame*/) {}
    virtual void InnerFixedUpdate(float /*fFrame*/) {}
    virtual void InnerLateUpdate(float /*fFrame*/) {}
    virtual void OnInnerApplicationFocus(bool /*focus*/) {}
    // Lets a derived framework support additional listener interfaces.
    virtual void OnInnerRegisterFunction(IUserData* pointer, int hashCode) = 0;
    virtual void OnInnerUnRegisterFunction(IUserData* pointer, int hashCode) = 0;
    virtual std::unique_ptr<BaseShareFrameParams> CreateShareParam();

    // Destroys a module or service, if there is one. An exception does not keep the others from being destroyed.
    template<class T> static void End(const Ref<T>& module) {
        if (module) CallListener(module, [](T& target) { target.Destroy(); });
    }

    Ref<AISystem> m_pAISystem;
    // The derived framework sets the following four references.
    Ref<AFileSystem> m_pFileSystem;
    Ref<UIBaseFramework> m_UIFramework;
    Ref<AURPPostWorker> m_URPWorker;
    Ref<IAudioManager> m_pAudioManager;

private:
    // An IUpdate listener that is registered several times is called that many times.
    struct UpdateListeners : Listeners<IUpdate> {
        void Add(IUpdate* listener) { entries.push_back(listener); }
        void Remove(const IUpdate* listener);
    };

    AModule* RegisterModule(const TypeInfo& type, int hashCode, AModule* pModule);
    void ReadClocks();

    KeyedListeners<int, AModule> m_vAllModules; // owned: a module that leaves is freed
    UpdateListeners m_vAllUpdates;
    Listeners<IFUpdate> m_vAllFUpdates;
    KeyedListeners<int, IFixedUpdate> m_vAllFixedUpdates;
    Listeners<IFFixedUpdate> m_vAllFFixedUpdates;
    KeyedListeners<int, ILateUpdate> m_vAllLateUpdates;
    Listeners<IFLateUpdate> m_vAllFLateUpdates;
    KeyedListeners<int, ITouchInput> m_vAllTouchInputs;
    KeyedListeners<int, IKeyInput> m_vAllKeyInputs;
    KeyedListeners<int, IPause> m_vAllPauses;
    KeyedListeners<int, IAppStatus> m_vAllAppStatus;

    CoroutineSystem* m_pCoroutineSystem = nullptr; // owned
    Ref<TimerManager> m_pTimerMgr;
    std::unique_ptr<BaseShareFrameParams> m_pShareParams;
    Ref<IFrameworkCore> m_pMainPlus; // the host

    int m_nHashID = 0; // its key in the manager
    int m_nAutoGUID = 0;
    Random m_pRandom;
    CountLock m_nLogicLock, m_nTouchLock, m_bPause;
    std::optional<bool> m_bFrameStopped; // from the update to the late update: as it was before

    int m_nTargetFrame = 30;
    FFloat m_fInvTargetFrame = 1.0f / 30;
    FVector3 m_TimeScale = FVector3::zZero; // x: base scale; y: seconds left of the factor; z: the factor
    int64_t m_lRuntime = 0, m_lRuntimeUnScale = 0;
};

}
