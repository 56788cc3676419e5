/*
 * Creates the frameworks under their keys and takes them through Awake, StartUp, the frame updates
 * and ShutDown. Either starting phase stops at the first framework that fails. In a frame, the
 * manager's own clocks advance first, then the background jobs, then the main framework, while
 * drawing and application events go to all registered frameworks. Unregistering shuts a framework
 * down at once, but its memory is given up only in the manager's ShutDown.
 */
#include "framework/module/ModuleManager.h"

#include "engine/scene/Clock.h"
#include "engine/scene/Destroy.h"

namespace morvane {

AFrameworkBase* ModuleManager::RegisterModule(const TypeInfo& type, int hashCode) {
    int key = AFrameworkBase::KeyOf(type, hashCode);
    // The key alone decides: a known framework is returned even if its class differs from `type`,
    // and nothing is created.
    if (AFrameworkBase* known = m_vAllFramworks.Find(key)) return known;

    assert(type.create && "an abstract framework can't be made");
    auto* framework = static_cast<AFrameworkBase*>(type.create());
    framework->Init(key);
    m_vAllFramworks.Add(key, framework);
    return framework;
}

void ModuleManager::UnRegisterFramework(const TypeInfo& type, int hashCode) {
    int key = AFrameworkBase::KeyOf(type, hashCode);
    AFrameworkBase* framework = m_vAllFramworks.Find(key);
    if (!framework) return;

    // Runs while the framework can still be found by its key. Once removed from the list, it is
    // not shut down a second time by the manager's ShutDown, which only frees it.
    framework->ShutDown();
    m_vAllFramworks.Remove(key);
    m_vRetired.push_back(framework);
}

// Calls `step` for each framework until one returns false or throws. Returns whether all have succeeded.
template<class Step> static bool EachSucceeds(KeyedListeners<int, AFrameworkBase>& frameworks, Step step) {
    bool hasSucceeded = true;
    frameworks.Each([&](AFrameworkBase& framework) {
        // The flag is lowered before the step and raised again only by a step that returns true. A
        // step that throws therefore leaves it down, and the frameworks after it are skipped. With
        // no frameworks, the result is true.
        if (std::exchange(hasSucceeded, false)) hasSucceeded = step(framework);
    });
    return hasSucceeded;
}

bool ModuleManager::Awake(IFrameworkCore* plusSetting) {
    m_lRuntime = m_lRuntimeUnScale = 0;
    // The job slots exist before the first framework awakes, so a framework can add jobs from its
    // Awake.
    m_AsyncJobSystem.StartUp(plusSetting->GetMaxThread());

    return EachSucceeds(
        m_vAllFramworks, [plusSetting](AFrameworkBase& framework) { return framework.Awake(plusSetting); });
}

bool ModuleManager::StartUp(IFrameworkCore* plusSetting) {
    const bool hasStarted = EachSucceeds(
        m_vAllFramworks, [plusSetting](AFrameworkBase& framework) { return framework.StartUp(plusSetting); });
    ms_WatchTime = theClock.WallTime();
    return hasStarted;
}

void ModuleManager::ShutDown() {
    // Jobs go first, because they may work on objects that the frameworks are about to tear down.
    m_AsyncJobSystem.Clear();
    m_vAllFramworks.Call(&AFrameworkBase::ShutDown);

    // Freeing waits until every framework has shut down, so one can still reach another during its
    // own shutdown.
    m_vAllFramworks.Each([](AFrameworkBase& framework) { FreeLater(&framework); });
    m_vAllFramworks.Clear();
    for (AFrameworkBase* framework : std::exchange(m_vRetired, {})) FreeLater(framework);

    m_pMainModule = nullptr;
    // The flag is static and would otherwise hold the frameworks of the next start.
    isFrameworkHeld = false;
    ms_WatchTime.reset();
}

void ModuleManager::Update(float fFrameTime) {
    m_lRuntimeUnScale += (AFrameworkBase::GetFixedFrame(mainFramework(), false) * 1000).ToInt();
    // Seconds become whole milliseconds: a step of 0.5 adds 500.
    m_lRuntime += ToInteger<int>(fFrameTime * 1000);

    // Jobs are outside the hold below: they get their update even while `isFrameworkHeld` stops
    // the main framework.
    m_AsyncJobSystem.Update(fFrameTime);
    if (m_pMainModule && !isFrameworkHeld) m_pMainModule->Update(fFrameTime);
}

void ModuleManager::FixedUpdate(float fFrameTime) {
    if (m_pMainModule && !isFrameworkHeld) m_pMainModule->FixedUpdate(fFrameTime);
}

void ModuleManager::LateUpdate(float fFrameTime) {
    if (m_pMainModule && !isFrameworkHeld) m_pMainModule->LateUpdate(fFrameTime);
}

void ModuleManager::OnGUI() { m_vAllFramworks.Call(&AFrameworkBase::OnGUI); }
void ModuleManager::OnDrawGizmos() { m_vAllFramworks.Call(&AFrameworkBase::OnDrawGizmos); }
void ModuleManager::OnApplicationPause(bool pause) { m_vAllFramworks.Call(&AFrameworkBase::OnApplicationPause, pause); }
void ModuleManager::OnApplicationFocus(bool focus) {
    // This is the same switch that PauseJobs and ResumeJobs use, so a change of focus also acts on
    // jobs paused through those.
    m_AsyncJobSystem.Active(focus);
    m_vAllFramworks.Call(&AFrameworkBase::OnApplicationFocus, focus);
}

int64_t ModuleManager::GetRunTime() const { return m_pMainModule ? m_pMainModule->GetRunTime() : m_lRuntime; }
int64_t ModuleManager::GetRunUnScaleTime() const {
    return m_pMainModule ? m_pMainModule->GetRunUnScaleTime() : m_lRuntimeUnScale;
}

void ModuleManager::AddJob(IJobUpdate* async, int millSleep, const UserData& userData) {
    m_AsyncJobSystem.AddJob(async, millSleep, userData);
}
void ModuleManager::RemoveJob(IJobUpdate* async) {
    if (async) m_AsyncJobSystem.RemoveJob(async);
}

void ModuleManager::StartWatchPlayTime() {
    // A watch that is already running keeps its start; only StartUp sets it anew.
    if (!ms_WatchTime) ms_WatchTime = theClock.WallTime();
}
double ModuleManager::GetPlaySecondTime() { return ms_WatchTime ? theClock.WallTime() - *ms_WatchTime : 0; }

}
