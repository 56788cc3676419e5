/*
 * Exercises the battle framework through what it leaves visible: traces, clocks, asset validity
 * and state getters. Taste notes down each buff callback and can veto a buff, and LoadingGame
 * hands its game a file system directly, so shutdown can be tested without starting the game up.
 * The pause test drives a whole small game frame by frame, while the others call the framework's
 * methods themselves.
 */
#include "BattleGame.h"
#include "framework/module/TimerManager.h"
#include "Game.h"
#include "Loader.h"
#include "world/terrain/RunPoint.h"

#include <array>
#include <doctest/doctest.h>

REGISTER(BattleGame)

namespace {

class Taste : public Object, public IBuffCallback {
    TYPE(Taste, Object)
public:
    bool allowsBuff = true;
    bool OnCheckAddBuff(Actor*, int buff) override {
        Trace("asked" + std::to_string(buff));
        return allowsBuff;
    }
    void OnBeginBuff(Actor*, BufferState*) override { Trace("begin"); }
    void OnEndBuff(Actor*, BufferState*) override { Trace("end"); }
};
REGISTER(Taste)

class LoadingGame : public BattleGame {
    TYPE(LoadingGame, BattleGame)
public:
    void Join(AFileSystem& files) {
        m_pFileSystem = &files;
        files.Init(this);
    }
};
REGISTER(LoadingGame)

}

TEST_CASE("battle framework: any callback can reject a buff") {
    auto game = Make<BattleGame>();
    // With no callback registered nothing can object, so the buff is allowed.
    CHECK(game->OnCheckAddBuff(nullptr, 1));
    std::array<std::unique_ptr<Taste>, 3> tastes{Make<Taste>(), Make<Taste>(), Make<Taste>()};
    for (auto& taste : tastes) game->RegisterFunction(taste.get());
    tastes[1]->allowsBuff = false;
    CHECK(!game->OnCheckAddBuff(nullptr, 5)); // the third callback is not called
    game->UnRegisterFunction(tastes[1].get());
    CHECK(game->OnCheckAddBuff(nullptr, 6));
    game->OnBeginBuff(nullptr, nullptr);
    // Buff 5 stops at the second callback's refusal. Buff 6 asks the two that are left, and the
    // same two hear the begin.
    CHECK(TakeTrace() == "asked5 asked5 asked6 asked6 begin begin ");
}

TEST_CASE("battle framework: shutting down ends pending loads and frees unused assets") {
    struct Asker : Tracked {
        int answers = 0;
        void Count(AssetOperiaon&) { ++answers; }
    } asker;
    Loader content;
    content.Write("Assets/a.txt", "a");
    content.Pack(true);
    content.Open(true);
    auto game = Make<LoadingGame>();
    game->Join(*content.files);
    Asset* asset = content.files->LoadAsset("Assets/a.txt", false, true, false);
    REQUIRE(asset->IsValid());
    content.files->AsyncReadFile("Assets/a.txt", {&asker, &Asker::Count});
    game->ShutDown();
    CHECK(!asset->IsValid());
    // The loader keeps running after the shutdown, so an answer that was still pending would have
    // time to arrive and be counted.
    content.Run(5);
    CHECK(asker.answers == 0);
}

TEST_CASE("battle framework: in a pause its clocks stand still, but timers and the server's time go on") {
    SmallGame small(SmallFramework::type);
    auto& game = small.Framework<SmallFramework>();
    struct : Tracked {
        int ticks = 0;
    } counter;
    TimerManager::RegisterTimer(&game, "t", {&counter, [&counter](int, const UserData&) { ++counter.ticks; }}, 100, -1);
    game.SynchronousTime(5000);
    CHECK(game.GetRunTime() >= 1000); // timed rules take 0 for "not started"

    small.Run(20, 0.1f);
    const int64_t time = game.GetRunTime(), unscaledTime = game.GetRunUnScaleTime();
    game.Pause();
    small.Run(30, 0.1f);
    CHECK(game.GetRunTime() == time);
    CHECK(game.GetRunUnScaleTime() == unscaledTime);
    // 20 frames before the pause and 30 during it make 5 s, or 50 ticks of 100 ms. Had the timer
    // stopped with the pause, only about 20 would be counted.
    CHECK(counter.ticks == doctest::Approx(50).epsilon(0.05));
    // The server's time counts in seconds: 5000 plus the same 5 s, with a tolerance of about 1.5
    // s.
    CHECK(game.timerManager()->GetGameTime() == doctest::Approx(5005).epsilon(0.0003));

    game.Resume();
    small.Run(10, 0.1f);
    // Ten frames of 0.1 s add 1000 ms to the frozen value, so the paused time is not caught up.
    CHECK(game.GetRunTime() == time + 1000);
}

TEST_CASE("battle framework: a battle begins with a fresh state") {
    auto game = Make<BattleGame>();
    CHECK(game->GetPlayerDirection() == FVector3::forward);
    CHECK(game->GetCurrentRode() == 255);
    // Each value is first moved away from its default, because otherwise a reset that skipped one
    // would go unnoticed.
    game->SkillLock(true);
    game->LogicLock(true);
    game->TouchLock(true);
    game->Pause();
    game->TimeScale(3);
    game->SetPlayerPosition({1, 2, 3}, nullptr);
    game->SetPlayerDirection(FVector3::left);
    game->SetCurrentRunSpeed({4, 0, 0});
    game->ResetRuntime(0);
    CHECK(!(game->IsSkillLock() || game->IsLogicLock() || game->IsTouchLock() || game->IsPause()));
    CHECK(game->TimeScale() == 1);
    CHECK(game->GetPlayerPosition() == FVector3::zero);
    CHECK(game->GetPlayerDirection() == FVector3::forward);
    CHECK(game->GetCurrentRunSpeed() == FVector3::zero);

    game->shareParams().arrAttrs[36] = 5; // never cleared
    game->shareParams().catchNodeList.push_back(nullptr);
    game->shareParams().catchRunPoints.push_back(FVector3::up);
    game->LateUpdate(0);
    CHECK(game->shareParams().arrAttrs[36] == 5);
    CHECK(game->shareParams().catchNodeList.empty());
    CHECK(game->shareParams().catchRunPoints.empty());
}
