#pragma once

#include "engine/base/Event.h"
#include "engine/base/Pool.h"
#include "framework/module/AModule.h"

#include <string>

namespace morvane {

class TimerEvent;
using IBaseTimerEvent = TimerEvent; // the name used in ITimerTicker

// An object that a timer calls.
struct ITimerTicker {
    virtual bool OnTimerTick(IBaseTimerEvent& hHandle, const UserData& param) = 0;
    virtual bool IsTimerValid() = 0; // false ends the timer
};

// A named timer, created and recycled by a TimerManager. Hold it through a Ref, which expires when the timer ends.
class TimerEvent : public Tracked {
public:
    using EventFunction = Callback<int, const UserData&>; // receives the timer's id

    void Set(ITimerTicker* pTicker, const EventFunction& Function, const UserData& param);
    void Clear();
    bool Call(int nHashID); // calls the ticker, then the function; always returns true

    void SetFlag(uint32_t nFlag) { m_nFlag = nFlag; }
    uint32_t GetFlag() const { return m_nFlag; }
    const std::string& GetEventName() const { return eventName; }
    bool IsTimeScale() const { return bTimerScale; }

private:
    friend class TimerManager;

    bool Update(int64_t dwNow); // returns false once the timer has ended
    bool HasLostListener() const { return m_bHasListener && !m_pTicker && !m_pFunc; }

    Ref<ITimerTicker> m_pTicker;
    EventFunction m_pFunc;
    UserData m_pParam;
    bool m_bHasListener = false; // a ticker or function was given; the timer ends when both are gone
    uint32_t m_nFlag = 0;        // free for the caller's use; not reset when the record is recycled
    std::string eventName;
    int eventHash = 0;   // the timer's id; 0 until AddTimer starts it
    bool m_bNew = false; // started or restarted since it was last due

    // Times are in milliseconds of the timer's clock.
    int64_t interval = 0;
    int64_t callTime = 0;    // when the next call is due
    int64_t exeTimes = 0;    // calls left; negative: unlimited
    bool bDelta = false;     // schedule from the due time instead of the call time, and catch up on missed calls
    bool bTimerScale = true; // use the scaled clock
};

// A framework's named timers, and the game server's clock. A timer runs on the framework's scaled or unscaled run time
// and first fires one interval after it was added:
//
//     timers.AddTimer("respawn", this, {}, 3000, 1);              // calls this->OnTimerTick once
//     TimerManager::RegisterTimer(framework, "blink", {this, &Lamp::Toggle}, 500, -1);
class TimerManager : public AModule {
    TYPE(TimerManager, AModule)
public:
    using EventFunction = TimerEvent::EventFunction;

    void Awake() override;
    void OnDestroy() override;

    // Returns null if the name is taken. With `bReplace`, the existing timer is instead restarted with the new timing
    // and returned; it keeps its ticker and function.
    TimerEvent* AddTimer(std::string_view strEventName, ITimerTicker* pTicker, const EventFunction& Function,
        int64_t Interval, int64_t ExeTimes, bool bDelta = false, bool bTimerScale = true, const UserData& param = {},
        bool bReplace = false);
    // Reserves a name without starting the timer. The next update removes it unless AddTimer has started it.
    TimerEvent* RegisterTimerEvent(std::string_view strEventName, ITimerTicker* pTicker, const EventFunction& Function,
        const UserData& param = {});
    TimerEvent* GetTimerEvent(std::string_view strEventName);
    bool IsTimerEvent(std::string_view strEventName) { return GetTimerEvent(strEventName); }
    bool FindTimer(std::string_view strEventName) { return GetTimerEvent(strEventName); }
    void RemoveTimer(std::string_view strEventName);
    void RemoveTimerEvent(std::string_view strEventName) { RemoveTimer(strEventName); }
    void ClearTimer();
    void ClearTimerEvent() { ClearTimer(); }

    // Timers are addressed by name only: these two overloads do nothing.
    bool CallTimerEvent(int /*nHashID*/) { return false; }
    void RemoveTimerEvent(int /*nHashID*/) {}

    void Update(int64_t lRuntime, int64_t lUnScaleRunTime, bool bProcess);

    // Sets the server clock: it read `SynTime` seconds when the scaled run time was `localTime` milliseconds. After
    // GameStart it advances with the scaled run time.
    void SynchronousTime(int64_t SynTime, int64_t localTime);
    int64_t GetGameTime() const { return m_dwCurrentSeverTime; }
    void GameStart(int64_t StartTime) { m_dwStartGameTime = StartTime; }
    int64_t GetGameStart() const { return m_dwStartGameTime; }
    int64_t GetDiffSeconds() const { return 0; } // no offset from local time is tracked

    // The pool of timer records, shared by all frameworks. Recycling a running timer ends it.
    static TimerEvent* NewPool(ITimerTicker* pTicker, const EventFunction& Function, const UserData& param);
    static void RecylePool(IBaseTimerEvent& timer);

    // Shortcuts to a framework's timer manager. They do nothing if `framework` is null.
    static TimerEvent* RegisterTimer(AFrameworkBase* framework, std::string_view strEventName, ITimerTicker* pTicker,
        int64_t Interval, int64_t ExeTimes, bool bDelta = false, bool bTimeScale = true, const UserData& param = {},
        bool bReplace = false);
    static TimerEvent* RegisterTimer(AFrameworkBase* framework, std::string_view strEventName,
        const EventFunction& Function, int64_t Interval, int64_t ExeTimes, bool bDelta = false, bool bTimeScale = true,
        const UserData& param = {}, bool bReplace = false);
    static void UnRegisterTimer(AFrameworkBase* framework, std::string_view strEventName);
    static bool HasTimer(AFrameworkBase* framework, std::string_view strEventName);

private:
    void Recyle(TimerEvent& timer);

    Listeners<TimerEvent> m_vTimerEvents;
    int m_nAutoHash = 0; // the last timer id issued
    int64_t m_dwStartGameTime = 0;
    int64_t m_dwCurrentSeverTime = 0; // seconds
    int64_t m_dwLastCountTime = 0;    // the scaled run time when the server clock last advanced
    int64_t m_dwServerTimeDelta = 0;  // milliseconds not yet added to the server clock
};

}
