/*
 * Checks the battle-wide skill queue and the timer locks between two nodes. A case builds a
 * Skirmish, adds actors to it, calls the static functions of Global with the battle, and steps
 * time with Run before it looks at the outcome. Requests and locks are kept for the battle and not
 * in an actor, so several cases check what remains once an actor or the whole world is gone.
 */
#include "actionevent/EffectEvents.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "skill/GlobalSkillInfomation.h"
#include "skill/LockSearcher.h"
#include "skill/Skirmish.h"

using namespace morvane;
using Global = GlobalSkillInfomation;

// A mask of lock types with only the Enemy bit set, so a search of type AllEnemy passes the lock
// by.
constexpr uint32_t EnemyLocks = 1 << static_cast<int>(ELockHitType::Enemy);

TEST_CASE("global skills: a group releases its requests by weight, one for each command cooldown") {
    Skirmish skirmish(R"("skills": {"5": {}, "7": {"initialCooldown": 99}, "8": {}, "9": {}})");
    skirmish.row.skills = {5, 7, 8, 9};
    Skirmisher &hero = skirmish.Add(), &enemy = skirmish.Add(1, {0, 0, 5});
    AFramework* battle = &skirmish.battle;

    for (int id : {5, 9, 8, 7}) CHECK(Global::AddQueueSkill(battle, 0, &hero.Book(), id, id));
    // Were the weight 100 taken over, skill 5 would come out before skill 9.
    CHECK(Global::AddQueueSkill(battle, 0, &hero.Book(), 5, 100)); // keeps its first weight
    Global::AddQueueSkill(battle, 1, &enemy.Book(), 5, 1);
    hero.Book().RemoveSkill(8);

    skirmish.Run(2);
    CHECK(hero.Book().used == "9 ");
    CHECK(enemy.Book().used == "5 ");

    // Skill 7 is not ready, but takes its turn. The skill lock stops the clock.
    skirmish.battle.SkillLock(true);
    // Longer than the 42 steps that follow, so a clock that ran on under the lock would release
    // skill 5 too early.
    skirmish.Run(50);
    skirmish.battle.SkillLock(false);
    skirmish.Run(40);
    CHECK(hero.Book().used == "9 ");
    skirmish.Run(2);
    CHECK(hero.Book().used == "9 5 ");
}

TEST_CASE("global skills: a reused actor does not inherit requests") {
    Skirmish skirmish(R"("skills": {"1": {}})");
    skirmish.row.skills = {1};
    Global::AddQueueSkill(&skirmish.battle, 0, &skirmish.Add().Book(), 1, 0);
    // The actor goes before the first step, so the request has no one to serve. A cooldown of 0
    // shows that nothing was released.
    skirmish.battle.world()->Clear();
    skirmish.Run(1);
    CHECK(skirmish.battle.globalSkillSystem()->GetCmdCD(0) == 0);
}

TEST_CASE("global skills: the skills of a group cool down until they are cleared") {
    Skirmish skirmish(R"("skills": {"1": {"initialCooldown": 0.5}})");
    Global::AddSkill(&skirmish.battle, 1, 3, &skirmish.battle.tables.skills[1]);
    const Ref<Skill> skill = Global::GetSkills(&skirmish.battle, 1)->at(0);
    skill->runingCD = 1;

    skirmish.Run(8);
    skirmish.battle.Pause();
    skirmish.Run(5);
    skirmish.battle.Resume();
    CHECK(skill->runingCD == 0.7f);
    Global::ClearSkills(&skirmish.battle);
    CHECK(!skill);
}

TEST_CASE("timer locks: two nodes find only each other until time, death or a newer lock ends that") {
    Skirmish skirmish;
    Skirmisher &a = skirmish.Add(), &near = skirmish.Add(1, {0, 0, 2}), &b = skirmish.Add(1, {0, 0, 9}),
               &c = skirmish.Add(0, {0, 0, 12});
    auto lock = [&](Actor& first, Actor& second) {
        Global::AddTimerLockTarget(&skirmish.battle, &first, &second, EnemyLocks, 1);
    };
    auto targetOf = [&](Actor& caller, ELockHitType type = ELockHitType::Enemy) {
        return skirmish.battle.lockSearcher()->LockHitTarget(&caller, nullptr, type, 0, {}, 1)->at(0);
    };

    lock(a, b);
    skirmish.Run(9);
    CHECK(targetOf(a) == &b);
    // Without the lock b would find c, which is 3 away, while a is 9 away.
    CHECK(targetOf(b) == &a);
    CHECK(targetOf(a, ELockHitType::AllEnemy) == &near);
    skirmish.Run(1);
    CHECK(targetOf(a) == &near);

    lock(a, b);
    // A node is locked to one other at a time, so this ends the lock of a at once, without a step.
    lock(c, b);
    CHECK(targetOf(a) == &near);
    b.SetKilled(true);
    skirmish.Run(1);
    CHECK(targetOf(c) == &near);
}

TEST_CASE("timer locks: particles follow both nodes, and none is left behind") {
    Skirmish skirmish;
    Skirmisher& plain = skirmish.Add(1, {5, 0, 0});
    skirmish.row.model = Skirmish::Model;
    Skirmisher& shown = skirmish.Add();
    skirmish.Run(10);

    const ParticleParam effect{Skirmish::Spark, "hand", {0, 0, 2}, {}};
    auto lock = [&](FFloat seconds) {
        Global::AddTimerLockTarget(&skirmish.battle, &shown, &plain, EnemyLocks, seconds, effect);
    };

    // The second lock replaces the first before any particle has come.
    lock(2);
    lock(2);
    skirmish.Run(10);
    // The offset of 2 along z is added to the hand of the one with a model, and to the bare
    // position of the other.
    CHECK(Skirmish::SparkPlaces() == "(0, 1, 2) (5, 0, 2) ");
    skirmish.Run(20);
    CHECK(FileSystemUtil::StatsInstanceCount(Skirmish::Spark) == 0);

    lock(2);
    Global::ClearSkills(&skirmish.battle);
    skirmish.Run(5);
    CHECK(FileSystemUtil::StatsInstanceCount(Skirmish::Spark) == 0);
}
