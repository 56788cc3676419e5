/*
 * Feeds the battle statistics by direct calls and by real hits, and compares the totals with what
 * listeners were told on the way. StatsSpy collects the reports of the statistics as text and
 * AISpy the events that reach an actor's AI, so the order of the reports is checked along with
 * their numbers.
 */
#include "core/Variables.h"
#include "skill/projectile/ProjectileManager.h"
#include "Spies.h"

using namespace morvane;

namespace {

struct StatsSpy : Tracked, IBattleStatsCallback {
    std::string changes, countdown; // "kind=value " and "milliseconds "
    // Runs inside the report, before the call that caused it has returned.
    std::function<void()> onChange;

    explicit StatsSpy(BattleStats& stats) { stats.Register(this); }
    virtual ~StatsSpy() = default;

    void OnBattleGlobalTimedown(BattleStats*, int millSecond, bool) override {
        countdown += std::to_string(millSecond) + " ";
    }
    void OnBattleStatsChange(BattleStats*, EDungonPassBit type, AWorldNode*, const UserData& data) override {
        changes += std::to_string(static_cast<int>(type)) + "=" + std::to_string(VariableUtil::ToInt(data)) + " ";
        if (onChange) onChange();
    }
};

}

TEST_CASE("statistics: amounts count for their owner, and for the battle if that is the local actor or none") {
    Battlefield field;
    BattleStats& stats = field.stats;
    Actor &local = field.Dummy(0), &other = field.Dummy(0);
    field.battle.SetLocalStatID(local.GetInstanceID());
    field.battle.SetStatIdMapGUID(other.GetInstanceID(), 777);
    StatsSpy spy(stats);
    AISpy ai(field.game, {58}, {&local});

    // The battle's gold takes the 5 and the 9 and makes 14, while the 7 goes to the other actor
    // alone. The last argument that the AI hears is 1 for the local actor or no owner, and 2 for
    // the other.
    stats.OnGold(5, &local);
    stats.OnGold(7, &other);
    stats.OnGold(9, nullptr);
    // An amount of zero is not reported.
    stats.OnFoodUp(0, nullptr);
    stats.OnRunDistance(30, 100, &other);
    stats.OnRunDistance(20, 100, &local);
    // A distance is a total and not an addend: the same 20 again is no change, and 26 reaches the
    // AI as a gain of 6.
    stats.OnRunDistance(20, 100, nullptr);
    stats.OnRunDistance(26, 100, nullptr);
    stats.OnRunTime(4, &other);

    CHECK(spy.changes == "3=5 3=7 3=14 0=30 0=20 0=26 2=4 ");
    CHECK(ai.heard == "58(3,5,5,1) 58(3,7,7,2) 58(3,9,14,1) 58(0,30,30,2) 58(0,20,20,1) 58(0,6,26,1) 58(2,4,4,2) ");
    CHECK(stats.GetGold() == 14);
    CHECK(stats.GetDistance() == 26);
    CHECK(stats.GetStatDataByGUID(777)->gold == 7);

    // Restarts the battle in the middle of OnGold. The coin must vanish with the old battle, so
    // the total is 0 and neither 15 nor 1.
    spy.onChange = [&] { field.Restart(); };
    stats.OnGold(1, &local);
    CHECK(stats.GetGold() == 0);
}

TEST_CASE("statistics: the score power raises a score, unless it is exactly 1") {
    Battlefield field;
    for (auto [power, score] : {std::pair{0.5f, 15}, {1, 10}, {2, 30}}) {
        field.Restart();
        // The power adds its share to the score: 10 + 10 * 0.5 = 15, and 10 + 10 * 2 = 30. By that
        // rule a power of 1 would give 20, but it leaves the 10 as it is.
        field.status.SetScorePower(power, false, nullptr);
        field.stats.OnScore(10, nullptr);
        CHECK(field.stats.GetScore() == score);
    }
}

TEST_CASE("statistics: clock and countdown run only while the battle does") {
    Battlefield field;
    StatsSpy spy(field.stats);
    field.stats.StartGlobalTimeDown(600, true);
    field.Run(2, 0.25f);
    field.battle.Pause(true);
    field.Run(8, 0.25f);
    CHECK(field.stats.GetTime() == 0);

    // A length of zero drops the countdown, of which 100 are left: the next two frames report
    // nothing.
    field.stats.StartGlobalTimeDown(0, true);
    field.battle.Pause(false);
    field.Run(2, 0.25f);
    field.stats.StartGlobalTimeDown(300, true);
    field.Run(3, 0.25f);
    field.battle.ForceVictory();
    field.Run(8, 0.25f);
    // The start itself is reported, and the last step stops at 0 instead of -200. Seven frames of
    // 0.25 ran outside the pause and before the victory, which makes 1.75 seconds; the clock gives
    // the whole ones.
    CHECK(spy.countdown == "600 350 100 300 50 0 ");
    CHECK(field.stats.GetTime() == 1);
}

TEST_CASE("statistics: count kills, heals and team totals") {
    Battlefield field;
    BattleStats& stats = field.stats;
    Actor &hero = field.Dummy(0), &rival = field.Dummy(1, {}, EActorType::Player);
    Actor& ogre = *field.game.Spawn(Battlefield::Ogre, {}, 1);
    AISpy ai(field.game, {58}, {&hero});

    field.Hit(&ogre, hero, Battlefield::Fixed(750));
    field.Hit(&hero, hero, Battlefield::Fixed(250, EDamageType::Cure));
    // Rates are in ten-thousandths. The hero fell to 250 of 1000 and was healed to 500, so the
    // lowest rate stays 2500 while the current one is 5000.
    CHECK(stats.GetTeamLowerHpRate(0) == 2500);
    CHECK(stats.GetTeamCurveHpRate(0) == 5000);
    CHECK(stats.GetTeamLowerHpRate(1) == 10000);
    CHECK(stats.GetStatData(&hero)->battleDetial.RecHP == 250);
    CHECK(stats.GetStatData(&hero)->battleDetial.AttackerCurveDamage == 250);

    const IBattleWorldPlayerGet::Players team{&hero, &rival}, rest{&hero};
    stats.OnTeam(&team);
    // The rival leaves the team, but its hit points stay in the whole: 500 of 2000 are 25 percent.
    stats.OnTeam(&rest);
    CHECK(stats.GetTeamHP() == 25);
    CHECK(stats.GetLiveMemeber() == 1);

    // The second blow to the dead ogre must not count again, and the first counts for 600 instead
    // of its full 5000.
    for (Actor* victim : {&rival, &ogre, &ogre}) field.Hit(&hero, *victim, Battlefield::Fixed(5000));
    CHECK(stats.GetTeamDeadTotalCnt(1) == 1);
    CHECK(stats.GetKillEnemyHeroDeadTotalCnt(0) == 1);
    CHECK(stats.GetMonsterTypeKillCount(EMonsterType::Boss) == 1);
    CHECK(stats.GetKillMonsterDamageStats().Get(Battlefield::Ogre) == 600);
    CHECK(ai.heard == "58(7,201,1,1) 58(9,201,1,1) ");
}

TEST_CASE("statistics: a collect trigger fires each time that all its objects have been picked") {
    Battlefield field(SpyGame::type);
    Actor &hero = field.Dummy(0), &apple = field.Dummy(1), &pear = field.Dummy(2);
    // Wants two of 1001, the apple, and one of 1002, then fires 5 and 6. The fourth pick completes
    // the set. The spare pear does not carry over, or the sixth pick would fire instead of the
    // seventh.
    field.stats.AddCollectTrigger(&hero, 1, {1001, 1002}, {2, 1}, {5, 6});

    std::string fired;
    for (Actor* object : {&apple, &pear, &pear, &apple, &apple, &apple, &pear}) {
        field.stats.OnPickObject(&hero, object);
        fired += std::exchange(field.small.Framework<SpyGame>().events, "") + "|";
    }
    CHECK(fired == "|||5 6 |||5 6 |");
    CHECK(field.stats.GetStatData(&hero)->GetPickObjectStat(1001) == 4);
}

TEST_CASE("statistics: live projectiles, with those launched before the start") {
    Battlefield field;
    field.Tables(R"({"projectiles": {"3": {"speeds": [[0, 0, 1]], "life_time": 9, "hit_count": 1}}})");
    // A new field comes with a running battle, so this one is replaced by a battle that has yet to
    // start.
    field.game.EndBattle();
    field.game.OpenBattle(1);
    Actor& archer = field.Dummy(0);
    ProjectileManager& manager = *field.game.GetProjectileManager();
    auto launch = [&] { manager.LaunchProjectile(3, &archer, nullptr, nullptr, 0, {0, 1, 0}, FVector3::forward); };

    launch();
    field.battle.Prepare();
    field.battle.Start();
    launch();
    CHECK(field.stats.GetProjectileCount(3) == 2);
    manager.StopAllProjectiles();
    CHECK(field.stats.GetProjectileCount(3) == 0);
}
