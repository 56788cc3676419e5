/*
 * Fires named timers on two clocks, the scaled and the unscaled run time. AddTimer finds or
 * registers a record and sets its next call; Update fires the records that are due and recycles
 * those that have ended. Records come from one pool and go back to it cleared. Update also carries
 * the server time forward from the last synchronization. The static functions at the end forward
 * to a given framework's timers and have no effect without them.
 */
#include "framework/module/TimerManager.h"

#include "framework/module/AFrameworkBase.h"

namespace morvane {

REGISTER(TimerManager)

// Shared by the timers of all frameworks.
static Pool<TimerEvent>& TimerPool() {
    // Never destroyed, so a timer recycled while the program exits still finds its pool.
    static auto& pool = *new Pool<TimerEvent>(32);
    return pool;
}

// ---- TimerEvent

void TimerEvent::Set(ITimerTicker* pTicker, const EventFunction& Function, const UserData& param) {
    m_pTicker = pTicker;
    m_pFunc = Function;
    m_pParam = param;
    // Remembers that there was a listener, so a ticker that is gone later can be told from one
    // that was never given.
    m_bHasListener = pTicker || Function;
}

void TimerEvent::Clear() {
    m_pTicker = nullptr;
    m_pFunc = nullptr;
    m_pParam = nullptr;
    eventName.clear();
    interval = exeTimes = callTime = 0;
    eventHash = 0;
    m_bHasListener = bDelta = false;
    bTimerScale = true;
}

bool TimerEvent::Update(int64_t dwNow) {
    // A record made by RegisterTimerEvent alone still has the number 0, so the next processed
    // update ends it unless AddTimer has started it by then.
    if (eventHash == 0) return false; // never started
    if (HasLostListener()) return false;
    if (m_pTicker && !m_pTicker->IsTimerValid()) return false;
    if (dwNow < callTime) return true;

    // A callback may restart this timer, or remove it and reuse its record. So the next call is scheduled first, and
    // the record is read afterwards only if it still exists.
    Ref<TimerEvent> self = this;
    // AddTimer sets this flag again, which is how the loop notices that the callback restarted the
    // timer.
    m_bNew = false;
    do {
        // With `bDelta`, the next call counts from the planned time, otherwise from now. With an
        // interval of 100, a call due at 1000 and an update at 1250, the first way fires for 1000,
        // 1100 and 1200 and plans 1300; the second fires once and plans 1350.
        callTime = (bDelta ? callTime : dwNow) + interval;
        // A negative count is never changed, so it can't reach 0 and the timer repeats until it is
        // removed or loses its listener.
        if (exeTimes > 0) --exeTimes;
        Call(eventHash);
        // Returns true even if the record is gone, because false would make the manager recycle a
        // record that was already returned and may serve another timer.
        if (!self || m_bNew) return true;
        // Catch up on missed calls. An endless timer without an interval fires once per update.
    } while (exeTimes != 0 && callTime <= dwNow && (interval > 0 || exeTimes > 0));
    return exeTimes != 0;
}

bool TimerEvent::Call(int nHashID) {
    // Local copies, since the ticker may remove this timer, and clearing the record would wipe
    // these fields in the middle of the call. The function is then skipped.
    Ref<TimerEvent> self = this;
    const Ref<ITimerTicker> ticker = m_pTicker;
    EventFunction function = m_pFunc;
    UserData param = m_pParam;

    if (ticker) CallListener(ticker, [&](ITimerTicker& target) { target.OnTimerTick(*this, param); });
    if (self) function(nHashID, param);
    return true;
}

// ---- TimerManager

void TimerManager::Awake() { m_nAutoHash = 0; }

void TimerManager::OnDestroy() {
    // The timers must go before the numbering restarts, or new timers could get the numbers of old
    // ones.
    ClearTimer();
    m_nAutoHash = 0;
}

TimerEvent* TimerManager::AddTimer(std::string_view strEventName, ITimerTicker* pTicker, const EventFunction& Function,
    int64_t Interval, int64_t ExeTimes, bool bDelta, bool bTimerScale, const UserData& param, bool bReplace) {
    TimerEvent* timer = GetTimerEvent(strEventName);
    if (timer && !bReplace) return nullptr;

    if (!timer) timer = RegisterTimerEvent(strEventName, pTicker, Function, param);
    // Numbers rise with each newly started timer, which lets Update recognize those added while it
    // runs. A restarted timer keeps its number.
    if (timer->eventHash == 0) timer->eventHash = ++m_nAutoHash;

    timer->m_bNew = true;
    timer->interval = Interval;
    // 0 means a single call; negative counts pass through and mean endless.
    timer->exeTimes = ExeTimes == 0 ? 1 : ExeTimes;
    timer->bDelta = bDelta;
    timer->bTimerScale = bTimerScale;
    // The first call comes one interval from now, measured on the same clock that Update will
    // compare with for this `bTimerScale`.
    timer->callTime = Interval + m_pFramework->GetTimerTime(bTimerScale);
    return timer;
}

TimerEvent* TimerManager::RegisterTimerEvent(
    std::string_view strEventName, ITimerTicker* pTicker, const EventFunction& Function, const UserData& param) {
    // AddTimer gets here only after finding the name free, so it never receives this null.
    if (GetTimerEvent(strEventName)) return nullptr;

    TimerEvent& timer = *NewPool(pTicker, Function, param);
    timer.eventName = strEventName;
    m_vTimerEvents.Add(&timer);
    return &timer;
}

// A timer whose listener is gone ends in the next update, but its name is free at once.
TimerEvent* TimerManager::GetTimerEvent(std::string_view strEventName) {
    TimerEvent* found = nullptr;
    m_vTimerEvents.Each([&](TimerEvent& timer) {
        if (timer.eventName == strEventName && !timer.HasLostListener()) found = &timer;
    });
    return found;
}

void TimerManager::RemoveTimer(std::string_view strEventName) {
    if (TimerEvent* timer = GetTimerEvent(strEventName)) Recyle(*timer);
}

void TimerManager::ClearTimer() {
    // Recyle removes the entry being visited, so this loop and the one in Update need an Each that
    // permits removal during the walk.
    m_vTimerEvents.Each([this](TimerEvent& timer) { Recyle(timer); });
}

void TimerManager::Recyle(TimerEvent& timer) {
    // Taken off the list first: the pool is shared, so another framework may soon use the record.
    m_vTimerEvents.Remove(&timer);
    RecylePool(timer);
}

TimerEvent* TimerManager::NewPool(ITimerTicker* pTicker, const EventFunction& Function, const UserData& param) {
    TimerEvent& timer = TimerPool().Take();
    timer.Set(pTicker, Function, param);
    return &timer;
}

void TimerManager::RecylePool(IBaseTimerEvent& timer) {
    // Set fills in only the listener and its parameter. Without this, a reused record would keep
    // its old number and count as started.
    timer.Clear();
    TimerPool().Return(timer);
}

void TimerManager::Update(int64_t lRuntime, int64_t lUnScaleRunTime, bool bProcess) {
    if (m_dwStartGameTime > 0 && m_dwCurrentSeverTime > 0) {
        // Run time is in milliseconds, server time in whole seconds, and the remainder is kept for
        // the next update. With a remainder of 400 and 1700 ms since the last count, `passed` is
        // 2100: 2 seconds are added and 100 ms remain.
        int64_t passed = m_dwServerTimeDelta + lRuntime - m_dwLastCountTime;
        m_dwCurrentSeverTime += passed / 1000;
        m_dwServerTimeDelta = passed % 1000;
        m_dwLastCountTime = lRuntime;
    }

    // Comes after the server time, which therefore advances even while timers are not processed.
    if (!bProcess) return;
    m_vTimerEvents.Each([&, newest = m_nAutoHash](TimerEvent& timer) {
        if (timer.eventHash > newest) return; // added during this update: it fires next frame at the earliest
        if (!timer.Update(timer.bTimerScale ? lRuntime : lUnScaleRunTime)) Recyle(timer);
    });
}

void TimerManager::SynchronousTime(int64_t SynTime, int64_t localTime) {
    // A time of 0 is ignored and leaves the previous synchronization in force.
    if (SynTime == 0) return;

    m_dwCurrentSeverTime = SynTime;
    // Must be on the same clock as the `lRuntime` passed to Update, which subtracts one from the
    // other.
    m_dwLastCountTime = localTime;
    m_dwServerTimeDelta = 0;
}

// ---- On a framework's timers

static TimerManager* TimersOf(AFrameworkBase* framework) { return framework ? framework->timerManager() : nullptr; }

TimerEvent* TimerManager::RegisterTimer(AFrameworkBase* framework, std::string_view strEventName, ITimerTicker* pTicker,
    int64_t Interval, int64_t ExeTimes, bool bDelta, bool bTimeScale, const UserData& param, bool bReplace) {
    TimerManager* timers = TimersOf(framework);
    if (!timers) return nullptr;
    return timers->AddTimer(strEventName, pTicker, nullptr, Interval, ExeTimes, bDelta, bTimeScale, param, bReplace);
}

TimerEvent* TimerManager::RegisterTimer(AFrameworkBase* framework, std::string_view strEventName,
    const EventFunction& Function, int64_t Interval, int64_t ExeTimes, bool bDelta, bool bTimeScale,
    const UserData& param, bool bReplace) {
    TimerManager* timers = TimersOf(framework);
    if (!timers) return nullptr;
    return timers->AddTimer(strEventName, nullptr, Function, Interval, ExeTimes, bDelta, bTimeScale, param, bReplace);
}

void TimerManager::UnRegisterTimer(AFrameworkBase* framework, std::string_view strEventName) {
    if (TimerManager* timers = TimersOf(framework)) timers->RemoveTimer(strEventName);
}

bool TimerManager::HasTimer(AFrameworkBase* framework, std::string_view strEventName) {
    TimerManager* timers = TimersOf(framework);
    return timers && timers->FindTimer(strEventName);
}

}
