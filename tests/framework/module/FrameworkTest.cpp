/*
 * Drives frameworks through engine steps and compares the trace their listeners write with the
 * expected order of calls. Listener is a module that hears the per-frame calls, Plain is an object
 * registered by hand, and Sleeper is a game that fails to wake. Most traces are read with
 * TakeTrace, which also empties them, so each check covers just the calls since the previous one.
 * The later tests cover time scaling, random numbers, scratch containers, routines and
 * allocations.
 */
#include "agenttree/AgentTreeManager.h"
#include "Allocations.h"
#include "engine/base/Log.h"
#include "engine/scene/Engine.h"
#include "framework/module/CoroutineSystem.h"
#include "framework/module/ShareFrameParams.h"
#include "framework/module/TimerManager.h"
#include "Game.h"

#include <array>
#include <doctest/doctest.h>
#include <functional>

namespace {

// Implements all per-frame listener interfaces.
class Listener : public AModule,
                 public IUpdate,
                 public IFUpdate,
                 public IFixedUpdate,
                 public IFFixedUpdate,
                 public ILateUpdate,
                 public IFLateUpdate,
                 public IPause,
                 public IStart,
                 public IStartUp {
    TYPE(Listener, AModule)
public:
    // Hooks that let a test run code, or throw, from inside a callback.
    std::function<void()> onUpdate, onDestroy;
    // -1 means that no call has come yet. It can't be mistaken for a paused step, which is 0.
    float step = -1, fixedStep = -1;

    void Awake() override { Trace("Awake"); }
    void Start() override { Trace("Start"); }
    void StartUp() override { Trace("StartUp"); }
    void OnDestroy() override {
        Trace("Destroy");
        // The trace is written before the hook runs, so a hook that throws still leaves its
        // "Destroy" behind.
        if (onDestroy) onDestroy();
    }
    void Update(float fFrame) override {
        Trace("Update");
        step = fFrame;
        if (onUpdate) onUpdate();
    }
    // The fixed-point overloads write their own words, so a trace shows that each one follows its
    // float twin.
    void Update(FFloat) override { Trace("FUpdate"); }
    void FixedUpdate(float fFrame) override {
        Trace("Fixed");
        fixedStep = fFrame;
    }
    void FixedUpdate(FFloat) override { Trace("FFixed"); }
    void LateUpdate(float) override { Trace("Late"); }
    void LateUpdate(FFloat) override { Trace("FLate"); }
    void OnPause(bool bPause) override { Trace(bPause ? "paused" : "resumed"); }
};
REGISTER(Listener)

class Other : public Listener {
    // Behaves like Listener but has a type of its own, so both can be registered in one game
    // without sharing a key.
    TYPE(Other, Listener)
};
REGISTER(Other)

class Plain : public Object, public IUpdate, public IFUpdate, public ILateUpdate {
    TYPE(Plain, Object)
public:
    // Written to the trace as it is for the float update, with "F" for the fixed-point one and "L"
    // for the late one. Its first letter also serves as the key for registration.
    std::string name;
    std::function<void()> onUpdate;
    void Update(float) override {
        Trace(name);
        if (onUpdate) onUpdate();
    }
    void Update(FFloat) override { Trace(name + "F"); }
    void LateUpdate(float) override { Trace(name + "L"); }
};
REGISTER(Plain)

class Sleeper : public Game {
    TYPE(Sleeper, Game)
protected:
    bool OnAwake(IFrameworkCore*) override { throw std::runtime_error("can't wake"); }
};
REGISTER(Sleeper)

std::unique_ptr<Plain> NewPlain(std::string name) {
    auto plain = Make<Plain>();
    plain->name = std::move(name);
    return plain;
}

}

TEST_CASE("framework: a frame calls its listeners in their order") {
    Game& game = StartGame();
    auto& listener = *game.RegisterModule<Listener>();
    // A module that joins a running game wakes and starts at once, but gets no StartUp.
    CHECK(TakeTrace() == "Awake Start ");

    Engine::Step(0.04); // two fixed steps of 0.02
    CHECK(TakeTrace() ==
        "Fixed FFixed InnerFixedUpdate Fixed FFixed InnerFixedUpdate "
        "Update FUpdate InnerUpdate Late FLate InnerLateUpdate ");
    CHECK(listener.fixedStep == doctest::Approx(0.02));
    CHECK(listener.step == doctest::Approx(0.04));
    // Run time is in milliseconds: one step of 0.04 s gives 40.
    CHECK(game.GetRunTime() == 40);

    game.Pause();
    CHECK(TakeTrace() == "paused ");
    Engine::Step(0.02); // listeners are still called, with a zero step
    CHECK(TakeTrace() == "Fixed FFixed InnerFixedUpdate Update FUpdate InnerUpdate Late FLate InnerLateUpdate ");
    CHECK(listener.step == 0);
    // The pause zeroes the step that listeners get, but this framework's run time still goes from
    // 40 to 60.
    CHECK(game.GetRunTime() == 60);

    game.Pause();
    for (int i = 0; i < 3; ++i) game.Resume();
    // Pauses are counted. The second Pause makes the count 2, the first Resume leaves 1 and so
    // reports "paused" again, the next one reports "resumed", and the last has nothing left to
    // undo.
    CHECK(TakeTrace() == "paused paused resumed ");

    game.LogicLock(true);
    game.LogicLock(true);
    game.LogicLock(false);
    Engine::Step(0.02);
    // Locks are counted too: two locks and one unlock leave the game locked. A locked frame drops
    // the fixed and late calls and runs the update with a zero step.
    CHECK(TakeTrace() == "Update FUpdate InnerUpdate ");
    CHECK(listener.step == 0);
    game.LogicLock(false);
    game.LogicLock(false); // an extra unlock is ignored
    CHECK(AFrameworkBase::GetRealFrame(&game) == 0.02f);
    // A single lock must work again here. If the extra unlock had taken the count below zero, this
    // one would only bring it back to zero.
    game.LogicLock(true);
    CHECK(game.IsLogicLock());
    CHECK(AFrameworkBase::GetRealFrame(&game) == 0);
    // Without a framework there is no frame to measure, so a fixed default is returned.
    CHECK(AFrameworkBase::GetRealFrame(nullptr) == FFloat::FRAMEFPS30);
}

TEST_CASE("framework: the reset before a battle also ends a pause for its listeners") {
    Game& game = StartGame();
    game.RegisterModule<Listener>();
    game.Pause();
    game.Pause();
    TakeTrace();
    // Both pauses are dropped by the first reset with a single notice. The second reset finds no
    // pause and stays silent.
    for (const char* heard : {"resumed ", ""}) {
        game.ResetRuntime(~0u);
        CHECK(TakeTrace() == heard);
    }
}

TEST_CASE("framework: frames go to the main framework and other notifications to all") {
    auto& manager = ModuleManager::getInstance();
    Game& game = StartGame();
    Game& second = *manager.RegisterModule<Game>(7);
    CHECK(&second != &game);
    // The key is taken, so the existing framework is returned and no second one is made.
    CHECK(manager.RegisterModule<Game>(7) == &second);
    CHECK(ModuleManager::GetMainFramework<Game>() == &game);
    auto& first = *game.RegisterModule<Listener>();
    auto& other = *second.RegisterModule<Other>();
    Engine::Step(0.02);
    CHECK(first.step > 0);
    // Still the initial value: the second framework woke its module but got no frame.
    CHECK(other.step == -1);

    // An unregistered framework is shut down but remains the main one.
    manager.UnRegisterFramework(Game::type);
    TakeTrace();
    Engine::Step(0.02);
    // The inner calls still come, but the listener has gone with the shutdown.
    CHECK(TakeTrace() == "InnerFixedUpdate InnerUpdate InnerLateUpdate ");
    CHECK(ModuleManager::mainFramework() == &game);

    // Without a main framework the manager keeps the time.
    ModuleManager::mainFramework(nullptr);
    int64_t before = manager.GetRunTime();
    Engine::Step(0.05);
    // 0.05 s adds 50 ms to the manager's own clock.
    CHECK(manager.GetRunTime() == before + 50);
    CHECK(manager.GetRunUnScaleTime() >= 50);
}

TEST_CASE("framework: listeners and modules can be added and removed during a callback") {
    Game& game = StartGame();
    std::array plains{NewPlain("a"), NewPlain("b"), NewPlain("c"), NewPlain("d")};
    Plain &a = *plains[0], &b = *plains[1], &c = *plains[2], &d = *plains[3];
    struct {
        Game& game;
        Plain &a, &b, &d;
    } all{game, a, b, d};
    for (Plain* plain : {&a, &b, &c}) game.RegisterFunction(plain, static_cast<int>(plain->name[0]));
    game.RegisterFunction(&a, 'a'); // only IUpdate listeners can be registered twice
    auto once = [&] {
        if (!all.a.onUpdate) return;
        all.a.onUpdate = nullptr;
        // Takes away the entry whose call is running now. The other one, added last, must still
        // get its turn this frame.
        all.game.UnRegisterFunction(&all.a, 'a'); // removes one of its two entries
        all.game.UnRegisterFunction(&all.b, 'b'); // before its turn
        all.game.RegisterFunction(&all.d, 'd');
        all.game.RegisterModule<Listener>();
    };
    a.onUpdate = once;
    Engine::Step(0.01);
    // The update list was a, b, c, a. The first a removes itself and b and adds d and the
    // Listener, so c, the second a, d and the Listener follow in the same frame. There is no aF or
    // aL, because a had just one entry in those lists. The step of 0.01 is too short for a fixed
    // step.
    CHECK(TakeTrace() == "a Awake Start c a d Update cF dF FUpdate InnerUpdate cL dL Late FLate InnerLateUpdate ");

    auto& listener = *game.Get<Listener>();
    // A Ref becomes null when its object goes, which lets the callback see the removal from inside
    // the module's own update.
    Ref<Listener> module = &listener;
    listener.onUpdate = [&] {
        game.UnRegisterModule(Listener::type); // unregisters itself while its call is running
        CHECK(!module);
        Trace("gone");
    };
    Engine::Step(0.001);
    // "gone" after "Destroy" shows that the callback finished after its module was removed. The
    // module gets no FUpdate, Late or FLate in the rest of the frame.
    CHECK(TakeTrace() == "c a d Update Destroy gone cF dF InnerUpdate cL dL InnerLateUpdate ");
    CHECK(game.Get<Listener>() == nullptr);
    // The listeners are destroyed without being unregistered, and the next frame must not call
    // them.
    for (auto& plain : plains) plain = nullptr;
    Engine::Step(0.001);
    CHECK(TakeTrace() == "InnerUpdate InnerLateUpdate ");
}

TEST_CASE("framework: keeps one module for each key") {
    Game& game = StartGame();
    auto* module = game.RegisterModule<Listener>();
    CHECK(game.RegisterModule<Listener>() == module);
    CHECK(game.Get<Listener>(true) == module);
    CHECK(game.Get<Other>() == nullptr);
    log::Capture logged;
    // The Listener registered without a key sits under its type hash. Asking for an Other under
    // that same key must fail rather than return a module of the wrong class.
    CHECK(game.RegisterModule<Other>(static_cast<int>(Listener::TypeHash)) == nullptr);
    CHECK(logged.Has("belongs to a Listener"));

    // A module that is passed in stays owned by the caller.
    TakeTrace();
    auto own = Make<Other>();
    CHECK(game.RegisterModule(own.get()) == own.get());
    CHECK(own->GetFramework<Game>() == &game);
    // The module has joined the game and knows its framework, yet a lookup by type does not find
    // it.
    CHECK(game.Get<Other>() == nullptr);
    CHECK(TakeTrace() == "Awake Start ");
    game.ShutDown();
    // Two modules were registered but there is one Destroy, as the game ends just the one it owns.
    CHECK(TakeTrace() == "OnDestroy Destroy ");
}

TEST_CASE("framework: agent trees find modules by class") {
    Game& game = StartGame();
    auto find = [](const TypeInfo& type) {
        return AT::AgentTreeManager::getInstance().FindUserClass(static_cast<int>(type.hash), nullptr);
    };
    CHECK(find(TimerManager::type) == game.timerManager());
    auto own = Make<Other>();
    game.RegisterModule(own.get());
    CHECK(find(Other::type) == own.get());
    auto* module = game.RegisterModule<Listener>(5);
    // The class is enough to find the module, although it was registered under key 5 and not under
    // its type hash.
    CHECK(find(Listener::type) == module);
    game.UnRegisterModule(Listener::type, 5);
    CHECK(find(Listener::type) == nullptr);
    game.ShutDown();
    CHECK(find(TimerManager::type) == nullptr);
}

TEST_CASE("framework: starting up and shutting down") {
    auto& manager = ModuleManager::getInstance();
    // Registers by hand instead of using StartGame, because the stages of waking and starting up
    // are what is checked here.
    Game& game = *manager.RegisterModule<Game>();
    Game& second = *manager.RegisterModule<Game>(2);
    ModuleManager::mainFramework(&game);
    auto host = Make<SmallHost>();
    game.RegisterModule<Listener>();
    CHECK(manager.Awake(host.get()));
    CHECK(TakeTrace() == "Awake Start OnAwake OnAwake ");
    second.canInit = false;
    CHECK(!manager.StartUp(host.get()));
    // The first game goes through all its stages. The second stops after OnInitResource, which is
    // enough to make the whole start-up report failure.
    CHECK(TakeTrace() == "OnInitResource OnStart StartUp OnInitResource ");

    Ref<Game> ref = &game;
    manager.ShutDown();
    CHECK(TakeTrace() == "OnDestroy Destroy OnDestroy ");
    // The manager owned the game, so its shutdown also destroyed it.
    CHECK(!ref);
    CHECK(ModuleManager::mainFramework() == nullptr);
    CHECK(ModuleManager::GetPlaySecondTime() == 0);
}

TEST_CASE("framework: a module that throws is logged under its class, and the others go on") {
    Game& game = StartGame();
    Listener &faulty = *game.RegisterModule<Listener>(), &sound = *game.RegisterModule<Other>();
    faulty.onUpdate = faulty.onDestroy = [] { throw std::out_of_range("map::at"); };
    int updates = 0;
    sound.onUpdate = [&updates] { ++updates; };

    log::Capture log;
    for (int frame = 0; frame < 3; ++frame) Engine::Step(0.01);
    // One update for each of the three frames, although the module before it threw every time.
    CHECK(updates == 3);
    CHECK(log.Text().starts_with("error: Listener failed: map::at\n"));

    TakeTrace();
    ModuleManager::getInstance().ShutDown();
    // Both modules get their Destroy, so the throw in the first one does not cut the shutdown
    // short.
    CHECK(TakeTrace() == "OnDestroy Destroy Destroy ");
}

TEST_CASE("framework: one that throws while it wakes has not woken") {
    auto& manager = ModuleManager::getInstance();
    manager.RegisterModule<Sleeper>();
    auto host = Make<SmallHost>();
    log::Capture log;
    // An exception while waking counts as a failed Awake and does not leave the manager.
    CHECK(!manager.Awake(host.get()));
    CHECK(log.Has("Sleeper failed: can't wake"));
}

TEST_CASE("framework: a slow-down ends by itself, but not during a pause") {
    Game& game = StartGame();
    game.TimeScale(2);
    game.TimeScaleFactor(0.5f);
    game.TimeScaleDuration(0.1f);
    game.Pause();
    // A third of a second passes, more than three times the slow-down's 0.1 s, so a duration that
    // ran on in the pause would be over by now.
    for (int frame = 0; frame < 10; ++frame) Engine::Step(1 / 30.0);
    game.Resume();
    // The scale of 2 times the factor of 0.5.
    CHECK(game.TimeScale() == 1);
    std::string scales;
    for (int frame = 0; frame < 5; ++frame) {
        Engine::Step(1 / 30.0);
        scales += FormatNumber(theClock.timeScale) + " ";
    }
    // Three frames of 1/30 s use up the 0.1 s at scale 1. From the fourth on the factor is gone
    // and the scale of 2 is back.
    CHECK(scales == "1 1 1 2 2 ");
    CHECK(game.TimeScale() == 2);

    struct {
        int wished, frames, interval;
    } rates[] = {{60, 60, 167}, {30, 30, 333}, {0, 30, 333}};
    // The interval is in ten-thousandths of a second: 1/60 s rounds to 167 and 1/30 s to 333. A
    // wish of 0 reaches the engine as it is, but the game then reckons with 30.
    for (auto [wished, frames, interval] : rates) {
        game.TargetFrameRate(wished);
        CHECK(theClock.targetFrameRate == wished);
        CHECK(game.TargetFrameRate() == frames);
        CHECK(game.InvTargetFrameRate()._val == interval);
    }
}

TEST_CASE("framework: random numbers match reference values") {
    // Reference values, computed separately with big integers.
    struct {
        uint64_t seed;
        std::vector<uint32_t> numbers;
    } rows[] = {{0, {0, 608755290, 2107098010, 729915528}}, {12345, {207868892, 2263003522, 3570660091}}};
    for (auto& [seed, numbers] : rows) {
        morvane::Random random{seed};
        for (uint32_t number : numbers) CHECK(random.Next() == number);
    }

    Game& game = StartGame();
    game.SetRandomSeed(5);
    // The seed that is read back changes with each draw, so an equal value later proves that
    // nothing was drawn.
    uint64_t start = game.GetRandomSeed();
    // The upper bound is excluded, so 5 is the only choice here. An empty or reversed range gives
    // its lower bound.
    CHECK(game.GetRamdom(5, 6) == 5); // these calls do not advance the generator
    CHECK(game.GetRamdom(5, 5) == 5);
    CHECK(game.GetRamdom(7, 3) == 7);
    CHECK(game.GetRamdom(0.0f, 0.0015f) == 0);
    CHECK(game.CheckerRandom(1000, 0, 1000));
    CHECK(!game.CheckerRandom(0, 0, 1000));
    CHECK(game.CheckerRandom(1.0f));
    CHECK(!game.CheckerRandom(0.0004f));
    CHECK(game.GetRandomSeed() == start);
    // Two results are possible here, so a number has to be drawn.
    game.GetRamdom(0, 2);
    CHECK(game.GetRandomSeed() != start);

    int hits = 0;
    for (int i = 0; i < 100000; ++i) {
        int number = game.GetRamdom(-3, 4);
        // The extra parentheses are needed because doctest can't take apart an expression with &&
        // in it.
        REQUIRE((number >= -3 && number < 4));
        FFloat real = game.GetRamdom(FFloat(-1.5f), FFloat(2));
        REQUIRE((real >= -1.5f && real < 2));
        hits += game.CheckerRandom(0.25f);
    }
    // A quarter of 100000 tries, give or take about 750.
    CHECK(hits == doctest::Approx(25000).epsilon(0.03));
    CHECK(game.AutoGUID() == 1);
    CHECK(game.AutoGUID() == 2);
}

TEST_CASE("framework: scratch containers are emptied by the late step") {
    Game& game = StartGame();
    auto& scratch = game.baseShareParams();
    scratch.catchIntList = {1, 2};
    scratch.intCatchSet.Add(3);
    scratch.stringCatchStatsMap["a"] = 4;
    game.LogicLock(true);
    Engine::Step(0.01);
    CHECK(scratch.catchIntList.size() == 2); // no late step while locked
    game.LogicLock(false);
    Engine::Step(0.01);
    CHECK(scratch.catchIntList.empty());
    CHECK(scratch.intCatchSet.IsEmpty());
    CHECK(!scratch.stringCatchStatsMap.Has("a"));
    // The containers are emptied in place, so a reference taken earlier stays good across frames.
    CHECK(&scratch == &game.baseShareParams());
    CHECK(game.GetShareParams<ShareFrameParams>() == nullptr);
}

// Counts once as soon as it starts and then once a frame, without end. It holds a reference, so
// the counter must outlive the routine.
static Routine Count(int& count) {
    while (true) {
        ++count;
        co_await NextFrame();
    }
}

TEST_CASE("framework: routines run on the host and end with the framework") {
    int own = 0, hosts = 0;
    // No framework exists yet, so the routine is refused before its first count. That is why own
    // is 2 later and not 3.
    CHECK(!CoroutineSystem::StartCoroutine(Count(own)));
    Game& game = StartGame();
    CHECK(CoroutineSystem::StartCoroutine(Count(own)));
    RoutineRef routine = game.StartCoroutine(Count(hosts));
    Engine::Step(0.01);
    // One count at the start and one in the step.
    CHECK(own == 2);
    game.ShutDown();
    Engine::Step(0.01);
    CHECK(own == 2);
    CHECK(hosts == 3); // the host's own routine keeps running
    // After the shutdown the game refuses new routines, again without running their first part.
    CHECK(!game.StartCoroutine(Count(own)));
    CHECK(own == 2);
    // The routine would go on by itself and write to a local of this test, so it has to be stopped
    // before the test returns.
    StopRoutine(routine);
}

TEST_CASE("framework: a steady frame with 80 listeners allocates nothing") {
    Game& game = StartGame();
    for (int i = 1; i <= 80; ++i) game.RegisterModule<Listener>(i);
    // A long name needs memory of its own, so copying it in a frame would show up in the count.
    TimerManager::RegisterTimer(&game, "a timer with a name that does not fit in place", nullptr, 10, -1);
    auto frame = [&] {
        game.baseShareParams().catchIntList.push_back(1);
        // Filling the containers anew each frame checks that emptying them does not give up their
        // memory.
        for (int i = 0; i < 100; ++i) game.baseShareParams().intCatchSet.Add(i);
        Engine::Step(0.02);
        // Keeps the trace from growing from frame to frame, which would itself allocate.
        trace.clear();
    };
    // The first frames may allocate while the buffers reach their full size. Counting begins after
    // them.
    for (int i = 0; i < 3; ++i) frame();
    CHECK(CountAllocations([&] {
        for (int i = 0; i < 10; ++i) frame();
    }) == 0);
}
