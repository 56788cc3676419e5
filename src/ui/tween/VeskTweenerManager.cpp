/*
 * Advances every running tween by the elapsed milliseconds: addTween stores a copy of the caller's
 * record, and update steps each copy, which raises its listeners, computes the eased value and
 * applies it. Removal only marks an entry, and Sweep returns marked entries to the pool once no
 * update is in progress. Listeners can therefore add and remove tweens in the middle of an update.
 */
#include "ui/tween/VeskTweenerManager.h"

#include "core/BaseUtil.h"
#include "engine/base/Log.h"
#include "engine/base/Scoped.h"

#include <algorithm>

namespace morvane {

static void ShowStartValue(VeskTweenerParam& tween) {
    tween.BackUp();
    tween.tweeningValue = tween.from;
    tween.Apply();
}

static void ShowEndValue(VeskTweenerParam& tween) {
    // A round trip ends where it began.
    tween.tweeningValue = tween.pingpong ? tween.from : tween.to;
    tween.Apply();
}

void VeskTweenerManager::Running::Set(const VeskTweenerParam& param) {
    tween = param;
    wait = VeskTweenUtil::Milliseconds(tween.delay);
    duration = VeskTweenUtil::Milliseconds(tween.time);
    isRemoved = false;
}

int VeskTweenerManager::addTween(VeskTweenerParam& param, float fDelay) {
    param.Reset();
    const int id = param.tweenerID = BuildTweeneID();
    // The extra delay is in the record only while it is backed up and copied: with 0.25 in the
    // record and fDelay 0.5, the copy waits 0.75 seconds and the caller gets 0.25 back.
    const Scoped delay(param.delay, param.delay + std::max(fDelay, 0.0f));
    ShowStartValue(param);

    Running& running = m_Pool.Take();
    running.Set(param);
    m_listTweens.push_back(&running);
    return id;
}

void VeskTweenerManager::update(int64_t currentMillis) {
    if (m_bUpdating) return;

    // A tween that a listener adds takes part in this update. One that its listeners add in turn waits for the next
    // update, or a short tween that restarts itself would never let the frame end.
    {
        const Scoped updating(m_bUpdating, true);
        // An index stays good when a listener's new tween makes the list reallocate, and nothing
        // is erased before Sweep.
        size_t next = 0;
        for (int generation = 0; generation < 2; ++generation)
            for (const size_t end = m_listTweens.size(); next < end; ++next)
                if (!m_listTweens[next]->isRemoved)
                    log::Guard("a tween", [&] { Step(*m_listTweens[next], currentMillis); });
    }
    Sweep();
}

void VeskTweenerManager::Step(Running& running, int64_t milliseconds) {
    VeskTweenerParam& tween = running.tween;
    if (!tween.started) {
        // The start value was already shown by addTween, but the value at rest may have changed
        // since, so it is backed up again.
        ShowStartValue(tween);
        tween.listerner.Raise(tween, ETweenStatus::Start);
        if (running.isRemoved) return;
        tween.started = true;
    }

    tween.runtime += milliseconds;
    if (tween.delay > 0 && tween.runtime < running.wait) return;

    // Raised before the new value is computed, so listeners see the value of the previous step, or
    // the start value on the first.
    tween.listerner.Raise(tween, ETweenStatus::Steping);
    if (running.isRemoved) return;

    const int64_t duration = running.duration, elapsed = tween.runtime - running.wait;
    // Capped at the duration, so a late frame cannot overshoot: 310 ms into a 300 ms cycle counts
    // as 300.
    const auto t = static_cast<float>(std::min(elapsed, duration)), d = static_cast<float>(duration);
    // The test of the duration also keeps t / d from dividing by zero.
    const bool hasCurve = tween.lerpCurve && duration >= 1 && BaseUtil::IsValidCurve(tween.lerpCurve.get());
    const float progress = VeskTweenUtil::runEquation(tween.transition, tween.equation, t, tween.runtime_initialValue,
        tween.runtime_finalValue - tween.runtime_initialValue, d);
    tween.tweeningValue = tween.from.Toward(tween.to, progress, hasCurve ? tween.lerpCurve->Evaluate(t / d) : 1);
    tween.Apply();

    // At exactly the duration the last value shows, and the cycle ends in a later step.
    if (elapsed > duration && !running.isRemoved) EndCycle(running);
}

void VeskTweenerManager::EndCycle(Running& running) {
    VeskTweenerParam& tween = running.tween;
    if (tween.loop == 0 && tween.property != ETweenPropertyType::UserDef && !tween.GetController())
        return Remove(running); // an endless one lives as long as its object
    if (tween.loop >= 0) ++tween.runtimeLoop;

    // A loop of 2 with pingpong makes 4 cycles. A negative loop gives a negative limit, which the
    // uncounted 0 already meets after one cycle.
    const int64_t cycles = int64_t{tween.loop} * (tween.pingpong ? 2 : 1);
    if (tween.loop != 0 && tween.runtimeLoop >= cycles) {
        ShowEndValue(tween);
        tween.Keep();
        // Marked as removed before the listeners hear of the completion, so they no longer find
        // it. The entry itself stays readable because an update is in progress.
        Remove(running);
        tween.listerner.Raise(tween, ETweenStatus::Complete);
        return;
    }

    // Time beyond the end of the cycle is dropped.
    if (tween.pingpong) std::swap(tween.runtime_finalValue, tween.runtime_initialValue);
    // With delay_times 3, two cycle ends start the next cycle just past the delay and the third
    // waits again; with 0 or 1 every cycle waits.
    const bool skipsDelay = ++tween.runtime_delay_times < tween.delay_times;
    tween.runtime = skipsDelay ? running.wait : 0;
    if (!skipsDelay) tween.runtime_delay_times = 0;
}

VeskTweenerManager::Running* VeskTweenerManager::Find(int id) const {
    // Covers records that were reset (0) or never added (-1).
    if (id <= 0) return nullptr;
    for (Running* running : m_listTweens)
        if (running->tween.tweenerID == id && !running->isRemoved) return running;
    return nullptr;
}

void VeskTweenerManager::removeTween(const VeskTweenerParam& param) { removeTween(param.tweenerID); }

void VeskTweenerManager::removeTween(int id) {
    Running* running = Find(id);
    if (!running) return;

    const VeskTweenerParam tween = running->tween; // restoring a colour calls the graphic's listeners
    Remove(*running);
    Sweep();
    // The tween is already out of reach here, so listeners called by the restoring do not find it.
    if (tween.backupReover) tween.Recover();
    else tween.Keep();
}

void VeskTweenerManager::FinishTween(int id) {
    Running* running = Find(id);
    if (!running || running->tween.loop == 0) return;

    VeskTweenerParam tween = running->tween;
    Remove(*running);
    Sweep();

    tween.delay = 0; // it may still be waiting
    ShowEndValue(tween);
    tween.Keep();
    tween.listerner.Raise(tween, ETweenStatus::Complete);
    if (tween.backupReover) tween.Recover();
}

void VeskTweenerManager::UpdateTween(const VeskTweenerParam& param) {
    // The record's clock replaces the running one too, so a record unchanged since addTween starts
    // the tween over, with another Start.
    if (Running* running = Find(param.tweenerID)) running->Set(param);
}

bool VeskTweenerManager::IsAnyRunning(const std::vector<VeskTweenerParam>& params) const {
    return std::ranges::any_of(params, [this](const VeskTweenerParam& param) { return findTween(param); });
}

bool VeskTweenerManager::IsTweening(const EngineObject* pController) const {
    // A tween that acts on its pBy is still looked up by its pController.
    return std::ranges::any_of(m_listTweens,
        [&](const Running* running) { return !running->isRemoved && running->tween.pController.Get() == pController; });
}

bool VeskTweenerManager::IsTweening() const { return !std::ranges::all_of(m_listTweens, &Running::isRemoved); }

void VeskTweenerManager::clear() {
    for (size_t i = 0; i < m_listTweens.size(); ++i) {
        m_listTweens[i]->tween.Keep();
        Remove(*m_listTweens[i]);
    }
    Sweep();
}

void VeskTweenerManager::LetGo(const AInstanceAble& instance) {
    for (Running* running : m_listTweens) {
        VeskTweenerParam& tween = running->tween;
        tween.LetGo(instance); // it may fade a cell of a panel
        if (tween.property == ETweenPropertyType::UserDef || !IsPartOf(tween.GetController(), instance)) continue;

        // Both are cleared, since GetController falls back to pController when pBy is empty.
        tween.pBy = tween.pController = nullptr;
        tween.ForgetBackUp();
    }
}

void VeskTweenerManager::Remove(Running& running) { running.isRemoved = m_bHasRemoved = true; }

void VeskTweenerManager::Sweep() {
    // During an update the flag is left set, so the sweep after the loop still finds its work.
    if (m_bUpdating || !std::exchange(m_bHasRemoved, false)) return;

    std::erase_if(m_listTweens, [this](Running* running) {
        if (!running->isRemoved) return false;
        // Emptied before pooling, so an idle entry holds on to no listeners, curve or user data.
        running->tween = {};
        m_Pool.Return(*running);
        return true;
    });
}

}
