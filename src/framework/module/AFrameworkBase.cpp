/*
 * Drives a game's modules and listeners from Awake and StartUp through the frames to ShutDown.
 * Registration sorts an object into one list per interface; the frame methods walk some of these
 * lists with a common step, the notifications walk the others. Update decides once whether the
 * frame is stopped, and the steps up to the end of LateUpdate follow that answer, unless
 * ResetRuntime drops it. A module's listener entries carry the module's own key, so that
 * unregistering it finds them again. Routines go to the host and jobs to the ModuleManager.
 */
#include "framework/module/AFrameworkBase.h"

#include "agenttree/AgentTreeManager.h"
#include "ai/AISystem.h"
#include "config/sound/IAudioManager.h"
#include "engine/base/Log.h"
#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"
#include "engine/scene/Random.h"
#include "framework/instance/AURPPostWorker.h"
#include "framework/module/ATouchInput.h"
#include "framework/module/CoroutineSystem.h"
#include "framework/module/ModuleManager.h"
#include "framework/module/ShareFrameParams.h"
#include "framework/module/TimerManager.h"
#include "ui/UIBaseFramework.h"

namespace morvane {

REGISTER(AFrameworkBase)

AFrameworkBase::AFrameworkBase() = default;

// ShutDown leaves the map empty and the pointer null. This frees what a framework still holds if
// it is deleted without ShutDown; the modules then get no Destroy from here.
AFrameworkBase::~AFrameworkBase() {
    m_vAllModules.Each([](AModule& module) { FreeLater(&module); });
    FreeLater(m_pCoroutineSystem);
}

// ---- Modules

AModule* AFrameworkBase::RegisterModule(const TypeInfo& type, int hashCode, AModule* pModule) {
    int key = KeyOf(type, hashCode);
    // If the key is taken, a module passed in `pModule` is neither initialized nor registered; the
    // caller gets the known one. With an explicit key, that may be of a class derived from `type`.
    if (AModule* known = m_vAllModules.Find(key)) {
        if (known->Type().IsA(type)) return known;
        Logger::Error(std::string("the key of the module ") + type.name + " belongs to a " + known->Type().name);
        return nullptr;
    }

    if (!pModule) {
        assert(type.create && "an abstract module must be created by the caller");
        pModule = static_cast<AModule*>(type.create());
        // Added before Init, so that a request for the same key from within Init or Start finds
        // this module instead of creating a second one.
        m_vAllModules.Add(key, pModule);
    }

    pModule->Init(this);
    // The resolved key is passed on, not the class's own hash: an object of a derived class would
    // otherwise be listed under a key that UnRegisterModule does not use.
    RegisterFunction(pModule, key);
    if (auto* start = As<IStart>(pModule)) start->Start();
    AT::AgentTreeManager::getInstance().RegisterClass(pModule);
    return pModule;
}

// Finds only modules that the framework owns. One that the caller passed in is not in the map and
// must be taken out with UnRegisterFunction.
void AFrameworkBase::UnRegisterModule(const TypeInfo& type, int hashCode) {
    int key = KeyOf(type, hashCode);
    AModule* module = m_vAllModules.Find(key);
    if (!module) return;

    // Leaves the map first, so that Get no longer returns the module while its Destroy runs.
    m_vAllModules.Remove(key);
    UnRegisterFunction(module, key);
    AT::AgentTreeManager::getInstance().UnRegisterClass(module);
    End<AModule>(module);
    FreeLater(module);
}

// ---- Listeners

void AFrameworkBase::UpdateListeners::Remove(const IUpdate* listener) {
    // Takes out one entry, so a listener that was added twice is still called once. The entry is
    // nulled instead of erased, which keeps the positions of the others during a running Call. For
    // an object without IUpdate the argument is null and at most matches an entry that is already
    // cleared.
    auto found = std::find_if(entries.begin(), entries.end(), [&](auto& entry) { return entry.Get() == listener; });
    if (found != entries.end()) *found = nullptr;
    Close();
}

template<class I> static void AddTo(Listeners<I>& listeners, IUserData* pointer) {
    if (I* listener = As<I>(pointer)) listeners.Add(listener);
}

// Without a hash code, the key is that of the object's class. A second object of the same class
// then gets its Update calls, but is ignored by the keyed lists, such as late update, input and
// pause. Give each such object its own hash code.
void AFrameworkBase::RegisterFunction(IUserData* pointer, int hashCode) {
    if (!pointer) return;

    int key = KeyOf(pointer->Type(), hashCode);
    if (auto* listener = As<IUpdate>(pointer)) m_vAllUpdates.Add(listener);
    AddTo(m_vAllFUpdates, pointer);
    AddFixedUpdate(key, As<IFixedUpdate>(pointer));
    AddTo(m_vAllFFixedUpdates, pointer);
    AddLateUpdate(key, As<ILateUpdate>(pointer));
    AddTo(m_vAllFLateUpdates, pointer);
    AddKeyInput(key, As<IKeyInput>(pointer));
    AddTouchInput(key, As<ITouchInput>(pointer));
    AddOnPause(key, As<IPause>(pointer));
    AddOnAppStatus(key, As<IAppStatus>(pointer));

    if (auto* job = As<IJobUpdate>(pointer)) AddJob(job, 500);
    // A pass that is registered before the derived framework has set m_URPWorker is not handed on.
    if (auto* pass = As<IBasePostPassRender>(pointer); pass && m_URPWorker)
        AURPPostWorker::RegisterPostRenderPass(pass);
    OnInnerRegisterFunction(pointer, key);
}

// Needs the hash code of the registration: the keyed lists remove whatever is stored under the
// key, without comparing the object.
void AFrameworkBase::UnRegisterFunction(IUserData* pointer, int hashCode) {
    if (!pointer) return;

    int key = KeyOf(pointer->Type(), hashCode);
    m_vAllUpdates.Remove(As<IUpdate>(pointer));
    m_vAllFUpdates.Remove(As<IFUpdate>(pointer));
    RemoveFixedUpdate(key);
    m_vAllFFixedUpdates.Remove(As<IFFixedUpdate>(pointer));
    RemoveLateUpdate(key);
    m_vAllFLateUpdates.Remove(As<IFLateUpdate>(pointer));
    RemoveKeyInput(key);
    RemoveTouchInput(key);
    RemoveOnPause(key);
    RemoveOnAppStatus(key);

    RemoveJob(As<IJobUpdate>(pointer));
    if (auto* pass = As<IBasePostPassRender>(pointer); pass && m_URPWorker)
        AURPPostWorker::UnRegisterPostRenderPass(pass);
    OnInnerUnRegisterFunction(pointer, key);
}

void AFrameworkBase::RegisterFunction(AFrameworkBase* pFramwork, IUserData* pointer, int hashCode) {
    if (pFramwork) pFramwork->RegisterFunction(pointer, hashCode);
}

void AFrameworkBase::UnRegisterFunction(AFrameworkBase* pFramwork, IUserData* pointer, int hashCode) {
    if (pFramwork) pFramwork->UnRegisterFunction(pointer, hashCode);
}

template<class I> static void AddTo(KeyedListeners<int, I>& listeners, int key, I* listener) {
    // An interface that the object lacks arrives as null and must not occupy the key.
    if (listener) listeners.Add(key, listener);
}
void AFrameworkBase::AddFixedUpdate(int key, IFixedUpdate* listener) { AddTo(m_vAllFixedUpdates, key, listener); }
void AFrameworkBase::AddLateUpdate(int key, ILateUpdate* listener) { AddTo(m_vAllLateUpdates, key, listener); }
void AFrameworkBase::AddTouchInput(int key, ITouchInput* listener) { AddTo(m_vAllTouchInputs, key, listener); }
void AFrameworkBase::AddKeyInput(int key, IKeyInput* listener) { AddTo(m_vAllKeyInputs, key, listener); }
void AFrameworkBase::AddOnPause(int key, IPause* listener) { AddTo(m_vAllPauses, key, listener); }
void AFrameworkBase::AddOnAppStatus(int key, IAppStatus* listener) { AddTo(m_vAllAppStatus, key, listener); }

void AFrameworkBase::AddJob(IJobUpdate* async, int millSleep, const UserData& userData) {
    ModuleManager::getInstance().AddJob(async, millSleep, userData);
}
void AFrameworkBase::RemoveJob(IJobUpdate* async) { ModuleManager::getInstance().RemoveJob(async); }

// ---- Lifetime

bool AFrameworkBase::Awake(IFrameworkCore* plusSetting) {
    // Set before the modules are created, because StartCoroutine returns null without a host.
    m_pMainPlus = plusSetting;
    ReadClocks(); // timers may be added before the first frame

    // Not a module, so it is missing from the map and ShutDown handles it separately. It exists
    // before the first module, whose Init can already use it.
    m_pCoroutineSystem = Create<CoroutineSystem>();
    m_pCoroutineSystem->Init(this);
    m_pTimerMgr = RegisterModule<TimerManager>();
    m_pAISystem = RegisterModule<AISystem>();

    TargetFrameRate(30);
    ResetTimeScale();
    m_bPause = {};
    // Comes last, so the derived framework finds timers, AI and clocks ready.
    return OnAwake(plusSetting);
}

// IStart::Start has already run when a module was registered. IStartUp::StartUp follows here,
// after OnStart, when the modules from OnAwake and OnStart are all in the map. A module registered
// later gets only Start.
bool AFrameworkBase::StartUp(IFrameworkCore* plusSetting) {
    if (!OnInitResource(plusSetting)) return false;

    if (m_pAudioManager) m_pAudioManager->StartUp();
    OnStart(plusSetting);
    m_vAllModules.Each([](AModule& module) {
        if (auto* startUp = As<IStartUp>(&module)) startUp->StartUp();
    });
    return true;
}

// Routines are stopped first, while the host is still known. Modules are freed last, because they may use each other
// during their destruction.
void AFrameworkBase::ShutDown() {
    if (m_pCoroutineSystem) m_pCoroutineSystem->Destroy();
    m_pMainPlus = nullptr;

    log::Guard(Type().name, [this] { OnDestroy(); });
    // A module that OnDestroy has already ended, like the world of AFramework, gets a second
    // Destroy here, so Destroy must tolerate a repeated call. Jobs are held by the ModuleManager
    // and not by the lists below, so they are removed one by one.
    m_vAllModules.Each([this](AModule& module) {
        RemoveJob(As<IJobUpdate>(&module));
        module.Destroy();
    });

    m_vAllLateUpdates.Clear();
    m_vAllFixedUpdates.Clear();
    m_vAllUpdates.Clear();
    m_vAllFUpdates.Clear();
    m_vAllFLateUpdates.Clear();
    m_vAllFFixedUpdates.Clear();
    m_vAllTouchInputs.Clear();
    m_vAllKeyInputs.Clear();
    m_vAllPauses.Clear();
    m_vAllAppStatus.Clear();

    // These three may not be modules of this framework.
    End<Object>(dynamic_cast<Object*>(m_UIFramework.Get()));
    End(m_URPWorker);
    End(m_pAudioManager);
    m_UIFramework = nullptr;
    m_URPWorker = nullptr;
    m_pAudioManager = nullptr;

    m_vAllModules.Each([](AModule& module) { FreeLater(&module); });
    m_vAllModules.Clear();
    // Leaves null behind, so that the destructor does not free the system a second time.
    FreeLater(std::exchange(m_pCoroutineSystem, nullptr));
}

// Unlike ShutDown, this neither stops routines nor destroys modules; they stay in the map until
// the destructor or ShutDown frees them.
void AFrameworkBase::Destroy() {
    m_pMainPlus = nullptr;
    OnDestroy();
}

// ---- The frame

void AFrameworkBase::ReadClocks() {
    // Seconds become whole milliseconds: 2.5 gives 2500. Update reads them once, so the run time
    // does not change in the course of a frame.
    m_lRuntime = ToInteger<int64_t>(theClock.time * 1000);
    m_lRuntimeUnScale = ToInteger<int64_t>(theClock.unscaledTime * 1000);
}

void AFrameworkBase::Update(float) {
    // IsStopped returns the stored answer if there is one, so the old one must go before the
    // question is asked anew. It would otherwise persist if no LateUpdate had cleared it.
    m_bFrameStopped.reset();
    m_bFrameStopped = IsStopped();
    ReadClocks();
    AdvanceClocks();

    FFloat step = GetFixedFrame(this, true);
    // Listeners are also called in a stopped frame, then with a step of zero.
    m_vAllUpdates.Call(&IUpdate::Update, step.ToFloat());
    m_vAllFUpdates.Call(&IFUpdate::Update, step);
    if (m_pTimerMgr) m_pTimerMgr->Update(GetTimerTime(true), GetTimerTime(false), true);

    // At a target rate of 30, a duration of 0.05 falls to about 0.017 and then to -0.017, so the
    // factor ends in the second update. After that the duration is negative and this block is
    // skipped: a factor set without a new duration stays until it is changed. A logic lock does
    // not halt the countdown.
    if (m_TimeScale.y >= 0 && !IsPause()) {
        m_TimeScale.y -= m_fInvTargetFrame;
        if (m_TimeScale.y <= 0) m_TimeScale.z = 1;
    }
    // Overwrites whatever else has set the engine's time scale. The step of this frame was taken
    // before.
    theClock.timeScale = TimeScale().ToFloat();
    log::Guard(Type().name, [&] { InnerUpdate(step.ToFloat()); });
}

void AFrameworkBase::FixedUpdate(float) {
    // Only a logic lock skips the fixed update. During a pause the listeners still run, with a
    // step of zero.
    if (IsLogicLock()) return;

    FFloat step = GetFixedFrame(this, true);
    m_vAllFixedUpdates.Call(&IFixedUpdate::FixedUpdate, step.ToFloat());
    m_vAllFFixedUpdates.Call(&IFFixedUpdate::FixedUpdate, step);
    log::Guard(Type().name, [&] { InnerFixedUpdate(step.ToFloat()); });
}

void AFrameworkBase::LateUpdate(float) {
    // A lock released since Update lets the late update run, but its step is still zero, because
    // the stored answer says stopped. A pause alone does not skip it either.
    const bool wasLocked = IsLogicLock() && IsStopped(); // a lock that this frame has set counts from the next one on
    if (!wasLocked) {
        FFloat step = GetFixedFrame(this, true);
        m_vAllLateUpdates.Call(&ILateUpdate::LateUpdate, step.ToFloat());
        m_vAllFLateUpdates.Call(&IFLateUpdate::LateUpdate, step);
        // Cleared after the listeners, which can still read the values, and before
        // InnerLateUpdate. A skipped late update keeps them.
        if (m_pShareParams) m_pShareParams->ClearLogicTemp();
        log::Guard(Type().name, [&] { InnerLateUpdate(step.ToFloat()); });
    }
    // Also done in a skipped frame. Until the next Update, IsStopped then reads the locks
    // directly.
    m_bFrameStopped.reset();
}

// ---- Notifications

void AFrameworkBase::Pause() {
    m_bPause.Lock(true);
    OnPause(IsPause());
}

void AFrameworkBase::Resume() {
    // A surplus Resume changes no count and notifies nobody. After two calls of Pause, the first
    // Resume reports true and the second false.
    if (!IsPause()) return;
    m_bPause.Lock(false);
    OnPause(IsPause());
}

// Only notifies; a direct call leaves the pause count as it is. An override must call this version
// to reach the listeners.
void AFrameworkBase::OnPause(bool bPause) { m_vAllPauses.Call(&IPause::OnPause, bPause); }
void AFrameworkBase::OnApplicationPause(bool bPause) { m_vAllAppStatus.Call(&IAppStatus::OnApplicationPause, bPause); }

void AFrameworkBase::OnApplicationFocus(bool focus) {
    m_vAllAppStatus.Call(&IAppStatus::OnApplicationFocus, focus);
    OnInnerApplicationFocus(focus);
}

void AFrameworkBase::OnApplicationQuit() { m_vAllAppStatus.Call(&IAppStatus::OnApplicationQuit); }

// Input is passed on during pauses and locks too.
void AFrameworkBase::OnTouchBegin(const TouchData& touch) { m_vAllTouchInputs.Call(&ITouchInput::OnTouchBegin, touch); }
void AFrameworkBase::OnTouchMove(const TouchData& touch) { m_vAllTouchInputs.Call(&ITouchInput::OnTouchMove, touch); }
void AFrameworkBase::OnTouchWheel(float wheel, Vector2 mouse) {
    m_vAllTouchInputs.Call(&ITouchInput::OnTouchWheel, wheel, mouse);
}
void AFrameworkBase::OnTouchEnd(const TouchData& touch) { m_vAllTouchInputs.Call(&ITouchInput::OnTouchEnd, touch); }
void AFrameworkBase::OnKeyDown(KeyCode button) { m_vAllKeyInputs.Call(&IKeyInput::OnKeyDown, button); }
void AFrameworkBase::OnKeyUp(KeyCode button) { m_vAllKeyInputs.Call(&IKeyInput::OnKeyUp, button); }

// ---- Services

FFloat AFrameworkBase::GetFixedFrame(const AFrameworkBase* frameWork, bool bTimeScale) {
    // A stop zeroes the unscaled step as well.
    if (frameWork && frameWork->IsStopped()) return 0;
    return bTimeScale ? theClock.deltaTime : theClock.unscaledDeltaTime;
}

FFloat AFrameworkBase::GetRealFrame(const AFrameworkBase* frameWork) {
    if (!frameWork) return FFloat::FRAMEFPS30;
    return frameWork->IsStopped() ? 0 : frameWork->GetDeltaTime();
}

void AFrameworkBase::TargetFrameRate(int value) {
    // The engine gets the value as it is, but the countdown of the time scale needs a positive
    // rate: -1 is passed on, while the framework reckons with 30 and 1/30.
    theClock.targetFrameRate = value;
    m_nTargetFrame = value > 0 ? value : 30;
    m_fInvTargetFrame = 1.0f / static_cast<float>(m_nTargetFrame);
}

FFloat AFrameworkBase::GetDeltaTime() const { return theClock.deltaTime; }
int AFrameworkBase::GetFrameCount() const { return theClock.frameCount; }

// Pauses remain in force.
void AFrameworkBase::ClearLock() { m_nLogicLock = m_nTouchLock = {}; }

void AFrameworkBase::ResetRuntime(uint32_t) {
    // Read before the counts are dropped, since the listeners are told only if a pause really
    // ends. Touch locks are kept.
    const bool wasPaused = IsPause();
    m_bPause = m_nLogicLock = {};
    // Makes the cleared locks count at once, even in the middle of a frame.
    m_bFrameStopped.reset();
    ResetTimeScale();
    if (m_pAISystem) m_pAISystem->Clear();
    if (wasPaused) OnPause(false);
}

static int Thousandths(float value) { return ToInteger<int>(value * 1000); }

void AFrameworkBase::SetRandomSeed(uint32_t seed) {
    m_pRandom.randSeed = seed;
    theRandom.Seed(seed);
}

float AFrameworkBase::GetRamdom(float min, float max) {
    // Draws whole thousandths: for 0.5 to 1.25 the range is 500 to 1250, and a draw of 730 gives
    // 0.73. Finer differences between the limits are lost.
    return static_cast<float>(m_pRandom.Range(Thousandths(min), Thousandths(max))) * 0.001f;
}
FFloat AFrameworkBase::GetRamdom(FFloat min, FFloat max) { return GetRamdom(min.ToFloat(), max.ToFloat()); }

bool AFrameworkBase::CheckerRandom(int cur, int min, int max) {
    // A chance of 0.25 arrives as 250 of 1000: a draw of 250 succeeds, 251 fails. As certain
    // results draw nothing, changing a chance to 0 or 1 shifts the later numbers of the same seed.
    return cur > 0 && (cur >= max || m_pRandom.Range(min, max) <= cur);
}
bool AFrameworkBase::CheckerRandom(float cur) { return CheckerRandom(Thousandths(cur), 0, 1000); }

RoutineRef AFrameworkBase::StartCoroutine(Routine coroutine) {
    // Before Awake and after ShutDown there is no host; the routine is then dropped and the caller
    // gets null.
    return m_pMainPlus ? m_pMainPlus->BeginCoroutine(std::move(coroutine)) : nullptr;
}

void AFrameworkBase::StopCoroutine(const RoutineRef& coroutine) {
    if (m_pMainPlus) m_pMainPlus->EndCoroutine(coroutine);
}

void AFrameworkBase::StopAllCoroutine() {
    if (m_pMainPlus) m_pMainPlus->EndAllCoroutine();
}

BaseShareFrameParams& AFrameworkBase::baseShareParams() {
    // Created on first use. The constructor could not do it, because a virtual call there does not
    // reach the derived class's CreateShareParam. The back reference is set afterwards, so the
    // constructor of the parameters cannot rely on it.
    if (!m_pShareParams) {
        m_pShareParams = CreateShareParam();
        m_pShareParams->m_pFramework = this;
    }
    return *m_pShareParams;
}

std::unique_ptr<BaseShareFrameParams> AFrameworkBase::CreateShareParam() {
    return std::unique_ptr<BaseShareFrameParams>(Create<BaseShareFrameParams>());
}

}
