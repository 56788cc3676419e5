/*
 * Adds a lock check and a repeating hold timer to the events of the base listener. Each press and
 * each click reads the lock anew: a locked feature stops the event here, while a missing manager
 * lets it through to the base without timing it. An open press starts the timer that Update
 * advances, and the click uses the accumulated time to tell a short press from a held one.
 */
#include "ui/input/LongPressTrigger.h"

#include "config/city/unlock/AUnLockManager.h"
#include "config/city/unlock/UnLockListener.h"
#include "core/Logger.h"
#include "engine/scene/Clock.h"
#include "framework/instance/PooledPart.h"
#include "framework/module/ModuleManager.h"
#include "startup/host/GameFramework.h"
#include "ui/guide/GuideSystem.h"
#include "ui/input/UIPenetrate.h"

namespace morvane {

REGISTER(LongPressTrigger)

LongPressTrigger::Lock LongPressTrigger::ReadLock() const {
    const auto* framework = ModuleManager::GetMainFramework<GameFramework>();
    AUnLockManager* manager = framework ? framework->unlockMgr() : nullptr;
    if (!manager) return Lock::NoManager;
    return unlockID != 0 && manager->IsLocked(unlockID) ? Lock::Locked : Lock::Open;
}

void LongPressTrigger::Reset() {
    m_bIsPointDown = false;
    m_fCumulateTime = 0;
}

void LongPressTrigger::OnPooled() {
    EventTriggerListener::OnPooled();
    DropOutside(*this, OnLongpress, OnNormalClick);
}

void LongPressTrigger::OnDisable() {
    Reset();
    EventTriggerListener::OnDisable();
}

void LongPressTrigger::OnPointerDown(PointerData& pointer) {
    const Lock lock = ReadLock();
    // Remembered until the release, so that the base does not receive an up without its down.
    m_bPressRefused = lock == Lock::Locked;
    if (m_bPressRefused) return;

    if (lock == Lock::Open) {
        m_fCumulateTime = -theClock.deltaTime; // Update adds this frame, which has passed before the press
        m_bIsPointDown = true;
        m_fLastInvokeTime = theClock.time;
    }
    EventTriggerListener::OnPointerDown(pointer);
}

void LongPressTrigger::Update() {
    // A running guide stops both the accumulation and the repeated event.
    if (!m_bIsPointDown || Guide::GuideSystem::getInstance().bDoing()) return;

    m_fCumulateTime += theClock.deltaTime;
    if (theClock.time - m_fLastInvokeTime > IntervalTime) {
        // Restarting from the current time gives at most one event per frame, however long the
        // frame was. Pressed at 10.0 with an interval of 0.3, a frame at 10.32 raises the first
        // event, and the next needs a time beyond 10.62.
        m_fLastInvokeTime = theClock.time;
        OnLongpress.Raise(&Owner());
    }
}

void LongPressTrigger::OnPointerUp(PointerData& pointer) {
    // m_fCumulateTime is kept, because OnPointerClick still compares it with IntervalTime.
    m_bIsPointDown = false;
    if (!std::exchange(m_bPressRefused, false)) EventTriggerListener::OnPointerUp(pointer);
}

void LongPressTrigger::OnPointerClick(PointerData& pointer) {
    const Lock lock = ReadLock();
    if (lock == Lock::Locked) return;

    // A handler of OnNormalClick may destroy this component; the reference is then null and the
    // base call is skipped.
    const Ref<LongPressTrigger> self = this;
    m_bIsPointDown = false;
    // A longer hold raises no OnNormalClick, but its click still reaches the base. A short press
    // that turned into a drag reaches neither.
    if (lock == Lock::Open && m_fCumulateTime < IntervalTime) {
        if (pointer.isDragging) return Logger::Warning("过滤点击按钮后,拖拽的操作");
        OnNormalClick.Raise(&Owner());
        isPlayCommonClickSound = false;
    }
    if (self) EventTriggerListener::OnPointerClick(pointer);
}

void LongPressTrigger::OnPointerExit(PointerData& pointer) {
    m_bIsPointDown = false;
    EventTriggerListener::OnPointerExit(pointer);
}

void LongPressTrigger::OnPointerGone(const PointerData& pointer) {
    m_bIsPointDown = false;
    EventTriggerListener::OnPointerGone(pointer);
}

}
