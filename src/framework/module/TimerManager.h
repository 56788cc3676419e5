#pragma once

#include "engine/base/Event.h"
#include "engine/base/Pool.h"
#include "framework/module/AModule.h"

#include <string>

namespace morvane {

class TimerEvent;
using IBaseTimerEvent = TimerEvent; // what tickers call it

// An object that a timer calls.
struct ITimerTicker {
    virtual bool OnTimerTick(IBaseTimerEvent& hHandle, const UserData& param) = 0;
    virtual bool IsTimerValid() = 0; // false ends the timer
};

// A named timer of a TimerManager, which makes and recycles it. Keep it as a Ref: it is gone once the timer has ended.
class TimerEvent : public Tracked {
public:
    using EventFunction = Callback<int, const UserData&>; // gets the timer's number

    void SetFlag(uint32_t nFlag) { m_nFlag = nFlag; }
    uint32_t GetFlag() const { return m_nFlag; }
    const std::string& GetEventName() const { return eventName; }
    bool IsTimeScale() const { return bTimerScale; }

private:
    friend class TimerManager;

    bool Update(int64_t dwNow); // false: it has ended
    void Call();
    void Clear();

    Ref<ITimerTicker> m_pTicker;
    EventFunction m_pFunc;
    UserData m_pParam;
    bool hasListener = false; // there was one to call: the timer ends with it
    uint32_t m_nFlag = 0;     // the caller's own; survives the recycling of the record
    std::string eventName;
    int eventHash = 0;  // the timer's number; 0 until AddTimer starts it
    bool isNew = false; // started since its last turn

    // In milliseconds of its clock.
    int64_t interval = 0;
    int64_t callTime = 0;    // when the next call is due
    int64_t exeTimes = 0;    // calls left; below 0: without end
    bool bDelta = false;     // counts on from when a call was due, not from when it came, and makes up for missed ones
    bool bTimerScale = true; // its clock is the scaled one
};

// The timers of a framework, by name, and the clock of the game server. A timer runs on the framework's scaled or
// unscaled run time and first calls one interval after it was added:
//
//     timers.AddTimer("respawn", this, {}, 3000, 1);              // calls this->OnTimerTick once
//     TimerManager::RegisterTimer(framework, "blink", {this, &Lamp::Toggle}, 500, -1);
class TimerManager : public AModule {
    TYPE(TimerManager, AModule)
public:
    using EventFunction = TimerEvent::EventFunction;

    void Awake() override;
    void OnDestroy() override;

    // None if the name is taken. With `bReplace` a timer of that name gets the new times instead and is answered; whom
    // it calls stays.
    TimerEvent* AddTimer(std::string_view strEventName, ITimerTicker* pTicker, const EventFunction& Function,
        int64_t Interval, int64_t ExeTimes, bool bDelta = false, bool bTimerScale = true, const UserData& param = {},
        bool bReplace = false);
    // Takes a name without starting the timer: unless AddTimer does, it ends with the next update.
    TimerEvent* RegisterTimerEvent(std::string_view strEventName, ITimerTicker* pTicker, const EventFunction& Function,
        const UserData& param = {});
    TimerEvent* GetTimerEvent(std::string_view strEventName);
    bool IsTimerEvent(std::string_view strEventName) { return GetTimerEvent(strEventName); }
    bool FindTimer(std::string_view strEventName) { return GetTimerEvent(strEventName); }
    void RemoveTimer(std::string_view strEventName);
    void RemoveTimerEvent(std::string_view strEventName) { RemoveTimer(strEventName); }
    void ClearTimer();
    void ClearTimerEvent() { ClearTimer(); }

    void Update(int64_t lRuntime, int64_t lUnScaleRunTime, bool bProcess);

    // The server's time was `SynTime` seconds when the scaled run time was `localTime` milliseconds. It runs on with
    // the scaled run time once the game has started.
    void SynchronousTime(int64_t SynTime, int64_t localTime);
    int64_t GetGameTime() const { return m_dwCurrentSeverTime; }
    void GameStart(int64_t StartTime) { m_dwStartGameTime = StartTime; }
    int64_t GetGameStart() const { return m_dwStartGameTime; }

    // On a framework's timers; without a framework nothing happens.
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
    int m_nAutoHash = 0; // last number given
    int64_t m_dwStartGameTime = 0;
    int64_t m_dwCurrentSeverTime = 0; // seconds
    int64_t m_dwLastCountTime = 0;    // scaled run time when the server's clock was last moved
    int64_t m_dwServerTimeDelta = 0;  // milliseconds it has not counted yet
};

}
