/*
 * Carries a feature's lock state between the unlock manager and one widget. Register hands the
 * listener to the manager, and OnLock and OnUnlock store the new state and ask the manager to
 * refresh the look. The reveal is separate from the state change: OnUnlock raises m_bPlayUnlock
 * when the state moves, and LateUpdate restarts the tween once the manager permits it.
 */
#include "config/city/unlock/UnLockListener.h"

#include "framework/module/ModuleManager.h"
#include "startup/host/GameFramework.h"
#include "ui/guide/GuideSystem.h"
#include "ui/tween/TweenAnimation.h"
#include "ui/UIKits.h"

#include <algorithm>

namespace morvane {

REGISTER(UnLockListener)

AUnLockManager* UnLockListener::getUnlockMgr() {
    const auto* framework = ModuleManager::GetMainFramework<GameFramework>();
    return framework ? framework->unlockMgr() : nullptr;
}

const IContextData* UnLockListener::cfg() {
    AUnLockManager* manager = getUnlockMgr();
    return manager ? manager->GetUnlockData(info.id) : nullptr;
}

bool UnLockListener::IsContain(const SceneObject* go) const {
    return go && std::ranges::find(controlGo, go, &Ref<SceneObject>::Get) != controlGo.end();
}

void UnLockListener::Register() {
    const Ref<AUnLockManager> manager = getUnlockMgr();
    if (!manager) return;
    if (unlockTween) unlockTween->autoPlay = false;

    // The manager calls below may end this listener, so the Ref is tested before members are used
    // again.
    const Ref<UnLockListener> self = this;
    manager->AddUnLockUIItem(this);
    if (self) RefreshState();
    if (self && manager && !manager->IsEnable()) m_bPlayUnlock = true;
}

void UnLockListener::OnDestroy() {
    if (AUnLockManager* manager = getUnlockMgr()) manager->RemoveUnlockListener(this);
}

void UnLockListener::RefreshState() {
    if (AUnLockManager* manager = getUnlockMgr()) manager->RefreshState(this);
}

bool UnLockListener::OnUnlock() {
    using enum EModuleLockState;
    AUnLockManager* manager = getUnlockMgr();
    if (!manager) return false;

    const EModuleLockState oldState = moduleLockState;
    // From Lock with the panel hidden, the state becomes UnlockWaitShow. A later call with the
    // panel shown moves it on to Unlock. A call that leaves the state as it was goes to
    // SkipReveal.
    const bool isWaiting = oldState == None || oldState == Lock || oldState == UnlockWaitShow;
    moduleLockState = isWaiting ? UnlockWaitShow : Unlock;

    if (isWaiting && UIKits::IsShowUI(info.binderUI)) {
        const Ref<UnLockListener> self = this;
        if (!Guide::GuideSystem::getInstance().bDoing()) manager->PopUnlockTipPanel(this);
        if (!self) return true;
        moduleLockState = Unlock;
    }

    if (moduleLockState != oldState) m_bPlayUnlock = true;
    else SkipReveal();
    RefreshState();
    return true;
}

// Plays only the last moment of the tween, so that the unlocked look shows and the tween still completes.
void UnLockListener::SkipReveal() {
    constexpr float LastMoment = 0.01f;
    if (!unlockTween) return;

    unlockTween->CreateTween();
    // A tween of 0.5 seconds starts at 0.49.
    if (unlockTween->FullDuration() > LastMoment) unlockTween->Goto(unlockTween->FullDuration() - LastMoment);
    unlockTween->Play();
}

void UnLockListener::OnLock() {
    moduleLockState = EModuleLockState::Lock;
    if (cfg()) RefreshState();
}

// Without a manager cfg() is null as well, so the click proceeds.
bool UnLockListener::OnClickBtn() {
    const IContextData* row = cfg();
    if (!row) return true;

    AUnLockManager* manager = getUnlockMgr();
    return manager && !manager->IsLockAndTip(info.id, row);
}

void UnLockListener::LateUpdate() {
    AUnLockManager* manager = m_bPlayUnlock ? getUnlockMgr() : nullptr;
    if (!manager || !manager->CanShowTweenEffect()) return;

    m_bPlayUnlock = false;
    if (unlockTween) unlockTween->Restart();
}

}
