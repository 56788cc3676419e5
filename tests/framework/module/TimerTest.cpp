/*
 * Checks TimerManager through clocks that the tests set by hand: when timers fire, how their names
 * are reserved, replaced and released, and what callbacks may do to timers while an update is
 * running. Clockwork.GoTo sets the run time and updates the timers at once, so one call stands for
 * one frame, and Ticker counts the calls it gets. The last two cases cover a timer registered
 * before the first frame of an ordinary Game, and the server clock.
 */
#include "engine/base/Log.h"
#include "engine/scene/Clock.h"
#include "framework/module/ModuleManager.h"
#include "framework/module/TimerManager.h"
#include "Game.h"

#include <array>
#include <doctest/doctest.h>
#include <functional>

namespace {

// A framework whose clocks are set by hand.
class Clockwork : public Game {
    TYPE(Clockwork, Game)
public:
    int64_t now = 0, unscaledNow = 0;
    // Declared after the clocks, so that they are already 0 when the module is registered.
    TimerManager& timers = *RegisterModule<TimerManager>();

    int64_t GetRunTime() const override { return now; }
    int64_t GetRunUnScaleTime() const override { return unscaledNow; }
    // Leaves the unscaled clock alone; a test that needs it sets it before the call.
    void GoTo(int64_t time) {
        now = time;
        timers.Update(now, unscaledNow, true);
    }
};
REGISTER(Clockwork)

class Ticker : public Object, public ITimerTicker {
    TYPE(Ticker, Object)
public:
    std::function<void(IBaseTimerEvent&)> onTick;
    bool isValid = true;
    int ticks = 0;

    bool OnTimerTick(IBaseTimerEvent& hHandle, const UserData&) override {
        // Counted before the callback, so that a callback sees its own call included and one that
        // throws still counts.
        ++ticks;
        if (onTick) onTick(hHandle);
        return true;
    }
    bool IsTimerValid() override { return isValid; }
};
REGISTER(Ticker)

}

TEST_CASE("timers: fire according to interval and count") {
    struct Row {
        int interval, count;
        bool makesUp;
        std::vector<int64_t> frames;
        std::vector<int> calls; // after each frame
        // Whether the name is still taken after the last frame.
        bool isLeft;
    } rows[] = {
        {100, 2, false, {50, 99, 100, 150, 200, 300}, {0, 0, 1, 1, 2, 2}, false},
        {100, -1, false, {450, 549, 550}, {1, 1, 2}, true}, // missed calls are dropped
        {100, -1, true, {450, 499, 500}, {4, 4, 5}, true},  // missed calls are caught up
        {100, 3, true, {1000, 1100}, {3, 3}, false},        // catching up respects the count
        {100, 0, false, {50, 100, 200}, {0, 1, 1}, false},  // a count of 0 means 1
        {0, -1, false, {1, 2, 2}, {1, 2, 3}, true},         // no interval: once a frame
        {0, -1, true, {1, 2, 2}, {1, 2, 3}, true},
        {0, 3, false, {1, 2}, {3, 3}, false},
    };
    // With an interval of 100 and a first frame at 450, a timer that drops missed calls fires once
    // and is next due at 550. One that makes them up fires for 100, 200, 300 and 400, and is next
    // due at 500. Without an interval, an endless timer fires once a frame, but a count of 3 is
    // used up in the first frame.
    for (auto& row : rows) {
        auto clockwork = Make<Clockwork>();
        auto ticker = Make<Ticker>();
        CHECK(TimerManager::RegisterTimer(clockwork.get(), "t", ticker.get(), 0, 1) ==
            nullptr); // its own timers start with Awake
        // A fresh framework and ticker for each row start at time 0 with no calls.
        clockwork->timers.AddTimer("t", ticker.get(), nullptr, row.interval, row.count, row.makesUp);
        std::vector<int> calls;
        for (int64_t time : row.frames) {
            clockwork->GoTo(time);
            calls.push_back(ticker->ticks);
        }
        CAPTURE(row.interval);
        CAPTURE(row.count);
        CAPTURE(row.makesUp);
        CHECK(calls == row.calls);
        CHECK(clockwork->timers.FindTimer("t") == row.isLeft);
    }
}

TEST_CASE("timers: names are taken once unless a timer is replaced") {
    auto owner = Make<Clockwork>();
    Clockwork& clockwork = *owner;
    TimerManager& timers = clockwork.timers;
    auto tickers = std::pair(Make<Ticker>(), Make<Ticker>());
    Ticker &first = *tickers.first, &second = *tickers.second;
    // The last argument, false, puts the timer on the unscaled clock, so the jump of the run time
    // to 1000 below does not make it fire.
    auto* timer = timers.AddTimer("t", &first, nullptr, 100, 1, false, false);
    CHECK(timers.AddTimer("t", &second, nullptr, 100, 1) == nullptr);
    clockwork.unscaledNow = 90;
    // The final true allows a taken name. The same timer starts again at 90 and is due at 190, not
    // 100, and it keeps its first ticker: the second one gets no call.
    CHECK(timers.AddTimer("t", &second, nullptr, 100, 1, false, false, {}, true) == timer); // restarted
    clockwork.unscaledNow = 189;
    clockwork.GoTo(1000);
    CHECK(first.ticks == 0);
    clockwork.unscaledNow = 190;
    clockwork.GoTo(1000);
    CHECK(first.ticks == 1);
    CHECK(second.ticks == 0);
    CHECK(!timers.FindTimer("t"));

    // A reserved name is released by the next update, unless AddTimer starts its timer.
    timers.RegisterTimerEvent("a", &first, nullptr);
    timers.RegisterTimerEvent("b", &second, nullptr);
    // No ticker is passed, so the one given with the reserved name is used. The timer starts at
    // 1000 and is due at 1010.
    CHECK(timers.AddTimer("b", nullptr, nullptr, 10, 1, false, true, {}, true) != nullptr);
    clockwork.GoTo(1005);
    CHECK(!timers.FindTimer("a"));
    CHECK(timers.FindTimer("b"));
    clockwork.GoTo(1010);
    CHECK(second.ticks == 1);
    CHECK(!timers.FindTimer("b"));

    // A timer ends when its ticker is destroyed or reports itself invalid.
    timers.AddTimer("dies", &second, nullptr, 10, -1);
    timers.AddTimer("tires", &first, nullptr, 10, -1);
    timers.AddTimer("passes on", &second, nullptr, 10, -1);
    tickers.second = nullptr;
    // The first attempt succeeds, because the ticker that held the name is gone. The second
    // returns null, because the name now belongs to a living timer.
    for (bool replaces : {false, true}) CHECK(!timers.AddTimer("passes on", &first, nullptr, 10, -1) == replaces);
    first.isValid = false;
    clockwork.GoTo(1100);
    CHECK(!timers.FindTimer("dies"));
    CHECK(!timers.FindTimer("tires"));
    // The timers were long due at 1100, but an invalid ticker gets no further call; the one
    // counted here dates from the start of the test.
    CHECK(first.ticks == 1);
}

TEST_CASE("timers: callbacks may change any timer and their own") {
    auto owner = Make<Clockwork>();
    Clockwork& clockwork = *owner;
    TimerManager& timers = clockwork.timers;
    std::array tickers{Make<Ticker>(), Make<Ticker>(), Make<Ticker>()};
    Ticker &ticker = *tickers[0], &victim = *tickers[1], &late = *tickers[2];

    // The timer removes itself, and its record is reused at once.
    ticker.onTick = [&](IBaseTimerEvent& timer) {
        CHECK(timer.GetEventName() == "own");
        timers.RemoveTimer("own");
        timers.RemoveTimer("victim"); // before its turn
        timers.AddTimer("late", &late, nullptr, 10, 2);
    };
    // Makes up for missed calls, so ten would be owed at 100. Removing itself in the first must
    // cancel the other nine.
    timers.AddTimer("own", &ticker, nullptr, 10, -1, true);
    timers.AddTimer("victim", &victim, nullptr, 10, -1);
    clockwork.GoTo(100);
    CHECK(ticker.ticks == 1);
    CHECK(victim.ticks == 0);
    // A timer added during an update does not fire in that same update. It starts at 100 and is
    // due at 110 and 120.
    CHECK(late.ticks == 0);
    clockwork.GoTo(110);
    clockwork.GoTo(120);
    CHECK(late.ticks == 2);
    CHECK(!timers.FindTimer("late"));

    // The timer restarts itself in its last call.
    ticker.onTick = [&](IBaseTimerEvent&) {
        // The ticker already has one call from above. The calls at 130 and 140 raise it to 2 and 3
        // and restart the timer, the one at 150 makes it 4 and lets the timer end.
        if (ticker.ticks < 4) timers.AddTimer("again", nullptr, nullptr, 10, 1, false, true, {}, true);
    };
    timers.AddTimer("again", &ticker, nullptr, 10, 1);
    for (int time = 130; time <= 200; time += 10) clockwork.GoTo(time);
    CHECK(ticker.ticks == 4);
    CHECK(!timers.FindTimer("again"));

    // A timer without an interval that is restarted or re-added fires in the next frame.
    for (bool isKept : {true, false}) {
        ticker.ticks = 0;
        ticker.onTick = [&](IBaseTimerEvent&) {
            if (ticker.ticks == 3) return;
            // Covers both ways to go on: restarting the timer in place, or removing it and adding
            // it anew under the same name.
            if (!isKept) timers.RemoveTimer("next frame");
            timers.AddTimer("next frame", &ticker, nullptr, 0, 1, false, true, {}, true);
        };
        timers.AddTimer("next frame", &ticker, nullptr, 0, 1);
        for (int ticks = 1; ticks <= 3; ++ticks) {
            // The time stands still, so each further call comes from a new frame and not from a
            // passing interval. A timer that fired again within the same update would make the
            // count jump.
            clockwork.GoTo(200);
            CHECK(ticker.ticks == ticks);
        }
        CHECK(!timers.FindTimer("next frame"));
    }

    // A function callback receives the user data.
    int heard = 0;
    // The timer has no ticker, just a function with the object it belongs to. Added at 200, it is
    // due at 210.
    timers.AddTimer("f", nullptr, {&ticker, [&heard](int, const UserData& data) { heard = data.GetOr(Vector2()).x; }},
        10, 1, false, true, Vector2{7, 0});
    clockwork.GoTo(210);
    CHECK(heard == 7);
}

TEST_CASE("timers: one that throws has used up its call, and does not delay the others") {
    auto clockwork = Make<Clockwork>();
    auto faulty = Make<Ticker>(), sound = Make<Ticker>();
    faulty->onTick = [](IBaseTimerEvent&) { throw std::runtime_error("broken"); };
    int calls = 0;
    // The timer gets a function besides its ticker, and that function must still be called after
    // the ticker has thrown.
    const TimerManager::EventFunction count{faulty.get(), [&calls](int, const UserData&) { ++calls; }};
    clockwork->timers.AddTimer("faulty", faulty.get(), count, 100, 1);
    clockwork->timers.AddTimer("sound", sound.get(), nullptr, 100, -1);

    log::Capture log;
    for (int time = 100; time <= 2000; time += 100) clockwork->GoTo(time);
    CHECK(faulty->ticks == 1);
    CHECK(calls == 1);
    CHECK(sound->ticks == 20);
    // Comparing the whole text also proves that the failure was reported once.
    CHECK(log.Text() == "error: Ticker failed: broken\n");
}

TEST_CASE("timers: one added before the first frame waits its full interval") {
    // The clock counts seconds and the interval milliseconds, so the timer is due at 11. Were it
    // measured from 0, it would already fire at 10.5.
    theClock.time = theClock.unscaledTime = 10;
    Game* game = ModuleManager::getInstance().RegisterModule<Game>();
    // Timers can be registered from here on; before Awake the call returns null.
    REQUIRE(game->Awake(nullptr));
    std::unique_ptr<Ticker> ticker(Create<Ticker>());
    TimerManager::RegisterTimer(game, "t", ticker.get(), 1000, 1);

    for (double time : {10.5, 11.0}) {
        theClock.time = time;
        game->Update(0);
        CHECK(ticker->ticks == (time == 11));
    }
}

TEST_CASE("timers: the server clock advances once the game has started") {
    auto owner = Make<Clockwork>();
    Clockwork& clockwork = *owner;
    TimerManager& timers = clockwork.timers;
    timers.SynchronousTime(1000, 5000);
    clockwork.GoTo(9000);
    CHECK(timers.GetGameTime() == 1000); // the game has not started
    timers.GameStart(1);
    // The later call replaces this one, so the rows below count from server time 1000 at run time
    // 5000.
    timers.SynchronousTime(0, 9000);
    timers.SynchronousTime(1000, 5000);
    struct {
        // The server time is in seconds and the run time in milliseconds, with fractions dropped:
        // at 6999 the game is 1.999 seconds past 5000, which still gives 1001.
        int64_t now, server;
    } rows[] = {{5400, 1000}, {6900, 1001}, {6999, 1001}, {7000, 1002}, {17000, 1012}};
    for (auto [now, server] : rows) {
        clockwork.GoTo(now);
        CHECK(timers.GetGameTime() == server);
    }
}
