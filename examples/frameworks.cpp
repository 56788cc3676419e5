// Frameworks and modules: ten seconds with slow motion, a pause, a lock, timers, background jobs and two fingers.
#include "engine/base/Paths.h"
#include "engine/input/Input.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "framework/data/CsvParser.h"
#include "framework/module/ATouchInput.h"
#include "framework/module/ModuleManager.h"
#include "framework/module/TimerManager.h"
#include "SmallGame.h"

#include <cstdarg>
#include <cstdio>

using namespace morvane;

// The attribute lets the compiler check the arguments against the format. The time in front is
// unscaled, so it runs on through slow motion and pauses. The final puts ends the line, so formats
// need no newline.
[[gnu::format(printf, 1, 2)]] static void Say(const char* format, ...) {
    std::printf("%5.2f  ", theClock.unscaledTime);
    va_list args;
    va_start(args, format);
    std::vprintf(format, args);
    va_end(args);
    std::puts("");
}

// A module that runs one metre per second of game time. One of its timers counts real time, the other game time.
class Runner : public AModule, public IFUpdate, public IPause {
    TYPE(Runner, AModule)
public:
    FFloat way;

    void Awake() override {
        // Intervals are in milliseconds. Tell comes once per second of real time and Lap once per
        // two seconds of game time, so in slow motion Tell goes on at its pace while the metres
        // between two of its lines shrink.
        TimerManager::RegisterTimer(GetFramework(), "second", {this, &Runner::Tell}, 1000, -1, true, false);
        TimerManager::RegisterTimer(GetFramework(), "lap", {this, &Runner::Lap}, 2000, -1);
    }
    void OnDestroy() override { Say("the runner stops after %s m", way.ToString().c_str()); }
    // The frame time is game time in fixed point, so adding it up gives one metre per second.
    void Update(FFloat fFrame) override { way += fFrame; }
    void OnPause(bool bPause) override { Say(bPause ? "the game is paused" : "the game goes on"); }
    void Tell(int, const UserData&) { Say("  the runner is at %s m", way.ToString().c_str()); }
    void Lap(int, const UserData&) { Say("  two seconds of game time have passed"); }
};
REGISTER(Runner)

// A background job: counts the primes of its own range on its slot's thread, 20,000 numbers per pass.
class Search : public AModule, public IJobUpdate {
    TYPE(Search, AModule)
public:
    static constexpr int Range = 100000;
    static inline int slots = 0;
    // The order of these fields matters, because `next` is computed from `slot`. Slot 2, for
    // example, starts at 200,000 and stops before 300,000.
    int slot = slots++, next = slot * Range, found = 0;

    void Awake() override {}
    // `next` is the first number not yet tested, so the count covers the numbers from slot * Range
    // up to it, even if the job is ended early.
    void OnDestroy() override { Say("slot %d found %d primes below %d", slot, found, next); }
    int GetJob() override { return slot; }
    // Each pass goes on where the last one stopped, because `next` is a member. Five passes of
    // 20,000 cover the range, and the result is true while numbers are left. A pass changes only
    // this object's own fields, so the slots share no data here.
    bool JobUpdate(float, const UserData&) override {
        for (int end = next + 20000; next < end; ++next) {
            // Trial division stops at the first divisor that fits or once the square passes the
            // number. For 9 it stops at 3, and 3 * 3 > 9 is false, so 9 is not counted. For 7 it
            // also stops at 3, but 9 > 7 holds, so 7 is prime.
            int divisor = 2;
            while (divisor * divisor <= next && next % divisor) ++divisor;
            // The test for more than 1 is needed because 0 and 1 skip the loop and would pass the
            // test of the square.
            found += next > 1 && divisor * divisor > next;
        }
        return next < (slot + 1) * Range;
    }
};
REGISTER(Search)

// A touch module that prints the distance between two fingers.
class Pinch : public ATouchInput, public IUpdate {
    TYPE(Pinch, ATouchInput)
public:
    void OnAwake() override {
        OnMouseDown.Add(this, [](const TouchData& touch) { Say("finger %d comes down", touch.touchID); });
        OnMouseUp.Add(this, [](const TouchData& touch) { Say("finger %d lifts", touch.touchID); });
        // The distance is taken between the first two touch entries, whichever finger has moved.
        OnMouseMove.Add(this, [this](const TouchData&) {
            Say("the fingers are %g pixels apart", Distance(m_vTouchs[0].position, m_vTouchs[1].position));
        });
    }
    void OnDestroy() override {}
    // This override hides the base's method of the same name, so it has to pass the frame time on
    // itself.
    void Update(float fFrame) override { ATouchInput::Update(fFrame); }
};
REGISTER(Pinch)

// The base of both frameworks. Only the main framework is updated.
class Game : public AFrameworkBase {
    TYPE(Game, AFrameworkBase)
public:
    Transform* GetCameraControllerTransform() override { return nullptr; }

protected:
    bool OnInitResource(IFrameworkCore*) override { return true; }
    bool OnAwake(IFrameworkCore*) override { return true; }
    // The name comes from the object's actual type, so Match and Lobby share these two messages.
    void OnStart(IFrameworkCore*) override { Say("%s starts", Type().name); }
    void OnDestroy() override { Say("%s ends", Type().name); }
    void OnInnerRegisterFunction(IUserData*, int) override {}
    void OnInnerUnRegisterFunction(IUserData*, int) override {}
};

class Match : public Game {
    TYPE(Match, Game)
protected:
    bool OnAwake(IFrameworkCore*) override {
        RegisterModule<Runner>();
        RegisterModule<Pinch>();
        // Each of the four searches has its own key. The slot comes from Search's counter, not
        // from this key.
        for (int key = 1; key <= 4; ++key) RegisterModule<Search>(key);
        return true;
    }
};
REGISTER(Match)

class Lobby : public Game {
    TYPE(Lobby, Game)
protected:
    void InnerUpdate(float) override {
        // At 30 steps per second this prints about once a second, and only while the lobby is the
        // main framework.
        if (GetFrameCount() % 30 == 0) Say("  the lobby is quiet");
    }
};
REGISTER(Lobby)
REGISTER(Game)

// Executes one line of frameworks.csv.
static void Do(std::string_view what, float amount, float seconds) {
    // The main framework is looked up for each line, so lines after "go to lobby" act on the
    // lobby.
    AFrameworkBase& match = *ModuleManager::mainFramework();
    // A string_view need not end in a zero, which %s relies on, hence the copy.
    Say("%s", std::string(what).c_str());
    // `amount` is the time scale here, but a finger's x in the touch lines. Both fingers have y
    // 200, so x values of 300 and 500 put them 200 pixels apart. An unknown command is printed and
    // does nothing else.
    if (what == "slow motion") {
        match.TimeScaleFactor(amount);
        match.TimeScaleDuration(seconds);
    } else if (what == "pause") match.Pause();
    else if (what == "resume") match.Resume();
    else if (what == "logic lock") match.LogicLock(true);
    else if (what == "logic unlock") match.LogicLock(false);
    else if (what == "press first finger") theInput.PressTouch(1, {amount, 200});
    else if (what == "press second finger") theInput.PressTouch(2, {amount, 200});
    else if (what == "move first finger") theInput.MoveTouch(1, {amount, 200});
    else if (what == "move second finger") theInput.MoveTouch(2, {amount, 200});
    else if (what == "lift first finger") theInput.ReleaseTouch(1);
    else if (what == "lift second finger") theInput.ReleaseTouch(2);
    else if (what == "go to lobby") ModuleManager::mainFramework(ModuleManager::getInstance().RegisterModule<Lobby>());
}

int main() {
    std::string text;
    CsvParser script;
    if (!ReadFile("examples/frameworks.csv", text) || !script.LoadTableString(text)) return 1;

    // Register both frameworks, name the main one, and start them.
    auto& manager = ModuleManager::getInstance();
    ModuleManager::mainFramework(manager.RegisterModule<Match>());
    manager.RegisterModule<Lobby>();
    SmallHost& host = Scenes::Active().Add("System").Add<SmallHost>(); // steps the frameworks
    if (!manager.Awake(&host) || !manager.StartUp(&host)) return 1;

    // Before each frame, execute the lines that are due.
    int line = script.GetTitleLine() + 1;
    // 300 steps of a thirtieth of a second make the ten seconds.
    for (int frame = 0; frame < 300; ++frame) {
        // The rows must be sorted by time, because the first one that is not due ends the loop.
        // Unscaled time is compared so that "resume" can still come due while the game is paused.
        for (; line < script.GetLineCount() && script[line]["time"].Double() <= theClock.unscaledTime; ++line)
            Do(script[line]["do"].String(), script[line]["amount"].Float(), script[line]["seconds"].Float());
        Engine::Step(1 / 30.0);
    }

    // The frameworks end first, while the host that steps them and its scene still exist.
    manager.ShutDown();
    Engine::ShutDown();
}
