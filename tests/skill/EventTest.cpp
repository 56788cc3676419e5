/*
 * Checks what events do to buffs, targets, locks and skills. Some tests put their events into a
 * state built by ActWith, others fire them by id with TriggertEvent, and one hands an event
 * straight to the event system. The outcome is read from the buff log, the lock counters and the
 * actors. Frames last 0.1 s, so a state from ActWith is over after five.
 */
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "skill/GlobalSkillInfomation.h"
#include "skill/Skirmish.h"

using namespace morvane;

// A state of half a second with the tag 2 and these events.
static std::string ActWith(const std::string& events) {
    // The text goes between the braces of action_event_core, so it must be a list of members
    // without braces of its own.
    return R"({"id": 4, "name": "act", "type": 31, "tag": 2, "duration": 0.5, "action_event_core": {)" + events + "}}";
}

TEST_CASE("events: a buff goes to the actor, its team or its targets") {
    // 99 is no known ctl and falls back to the actor, like 4. The target is the nearest enemy, so
    // the one at 6 gets nothing.
    const struct {
        int ctl;
        const char* receivers; // the actor, its mate, its target, another enemy
    } cases[] = {{4, "1000"}, {99, "1000"}, {3, "1100"}, {7, "0010"}, {8, "1010"}};

    Skirmish skirmish(R"("skills": {"1": {"lockType": 2}}, "buffs": {"1": {}})");
    for (const auto& row : cases) {
        CAPTURE(row.ctl);
        skirmish.battle.world()->Clear();
        const std::array actors{
            &skirmish.Add(), &skirmish.Add(0, {2, 0, 0}), &skirmish.Add(1, {0, 0, 3}), &skirmish.Add(1, {0, 0, 6})};

        const EventPtr event = BuildEventUtl::BuildEventByType(nullptr, EEventType::Buff);
        As<BuffEventParameter>(event.get())->ctl = BuffEventParameter::ECtl(row.ctl);
        As<BuffEventParameter>(event.get())->buffId = 1;
        AEventSystemTrigger& trigger = *skirmish.battle.eventSystem();
        // The actor and the skill are set before the event runs, because the buff takes its
        // triggerActor from the one and its level 3 from the other.
        trigger.Begin();
        trigger.ATuserData(actors[0]);
        trigger.TriggerActorActionStateParam = &actors[0]->Learn(1, 3);
        trigger.OnTriggerEvent(event.get());
        trigger.End();

        std::string receivers;
        for (Skirmisher* actor : actors) {
            const BufferState* buff = actor->GetBuffer(1);
            receivers += buff && buff->level == 3 && buff->triggerActor == actors[0]->GetInstanceID() ? '1' : '0';
        }
        CHECK(receivers == row.receivers);
    }
}

TEST_CASE("events: buffs are ended and stretched") {
    Skirmish skirmish(R"("buffs": {"1": {}, "2": {"buffType": 4}, "3": {"effects": [6]}, "4": {"group": 5},
            "5": {"buffType": 4, "dispelLevel": 3}, "6": {"duration": 10}, "7": {"dispelLevel": 2, "startEvents": [1]}},
        "events": {"1": {"Buffs": [{"ctl": 1, "buffId": 1, "buffType": 4, "buffEffect": 64, "ctlCount": 0},
                                   {"ctl": 9, "buffEffect": 5}]},
                   "2": {"Buffs": [{"ctl": 5, "buffId": 6, "externParam": 5000}, {"ctl": 6, "externParam": 2000}]},
                   "3": {"Buffs": [{"ctl": 2, "buffEffect": 64}], "Invincibles": [{"fDuration": 2}, {"fDuration": 3, "bAbs": false},
                                                                                 {"fDuration": 9, "groupBit": 1}]}})");
    Skirmisher &hero = skirmish.Add(), &enemy = skirmish.Add(1, {0, 0, 5});
    for (uint32_t id = 1; id <= 6; ++id) hero.Buff(id);
    enemy.Buff(6);

    // The first entry sets 2 s and the second adds 3, as its bAbs is false. The 9 s with groupBit
    // 1 do not apply to this actor.
    skirmish.battle.TriggertEvent(3, &hero);
    CHECK(!hero.HasBuffEffect(EBuffEffectBit::Silence));
    CHECK(hero.GetInvincibleDuration() == 5);

    // The event dispels with the level of the buff that fires it.
    hero.Buff(7);
    skirmish.TakeBuffLog();
    skirmish.Run(20);
    // Buff 1 ends by its id, 2 by buffType 4 and 3 by its effect, as 64 is 1 << 6. Buff 5 has that
    // type too, but its dispelLevel 3 is above the 2 of buff 7. With ctl 9, buffEffect is read as
    // a group, which ends 4.
    CHECK(skirmish.TakeBuffLog() == "-1 -2 -3 -4 ");

    // Buff 6 has run for 2 of its 10 s. ctl 5 adds half of the time run, 2 + 1 = 3, and ctl 6 a
    // fifth of the duration, 10 + 2 = 12, also for the enemy.
    skirmish.battle.TriggertEvent(2, &hero);
    CHECK(hero.GetBuffer(6)->running_delta == 3);
    CHECK(hero.GetBuffer(6)->running_duration == 12);
    CHECK(enemy.GetBuffer(6)->running_duration == 12);
}

TEST_CASE("events: a state ends the buff that it began, and never the next user of its record") {
    Skirmish skirmish(R"("buffs": {"1": {"startEvents": [1]}, "2": {"duration": 0.1}, "3": {}}, "events": {"1": {}})",
        ActWith(R"("Buffs": [{"buffId": 1, "actionWithBit": 1}, {"buffId": 2, "actionWithBit": 1}])"));
    Skirmisher &hero = skirmish.Add(), &other = skirmish.Add(0, {5, 0, 0});
    hero.StartActionByName("act", 0, 1, true);

    // Buff 2 runs out after 0.1 s, so its record is free for buff 3. A -3 in the log would mean
    // that the ending state went by the old record.
    skirmish.Run(3);
    other.Buff(3);
    skirmish.Run(5);
    CHECK(skirmish.TakeBuffLog() == "+1 +2 -2 +3 -1 ");
}

TEST_CASE("events: searches set a state's targets, link two actors and change elements") {
    Skirmish skirmish(R"("skills": {"1": {"tag": 2, "lockType": 2}})", ActWith(R"(
        "LockHitTargets": [{"LockType": 4, "nMaxLockCount": 9}, {"triggetTime": 0.15, "ConditionType": 1, "nMaxLockCount": 1, "bOverride": false},
                           {"triggetTime": 0.15}],
        "TimerLockHitTargets": [{"triggetTime": 0.25, "lockFlags": 4, "keepDuration": 900, "nMaxLockCount": 1}],
        "ChangeTargetElements": [{"nMaxLockCount": 9, "fLockDistance": 5, "elementFlags": 6}, {"LockType": 3, "elementFlags": 8}])"));
    Skirmisher &hero = skirmish.Add(), &mate = skirmish.Add(0, {3, 0, 0}), &near = skirmish.Add(1, {0, 0, 3}),
               &far = skirmish.Add(1, {0, 0, 9});
    Skill& skill = hero.Learn(1);
    hero.Book().ForceDoSkill(1);

    // The first search finds the mate, and the second adds far, the most distant enemy, because
    // its bOverride is false. The elements 6 reach near but not far, which stands 9 away with a
    // limit of 5.
    skirmish.Run(3);
    CHECK(skill.GetLockedTargets() == LockTargets{&mate, &far});
    CHECK(hero.GetElementFlags() == 8);
    CHECK(near.GetElementFlags() == 6);
    CHECK(far.GetElementFlags() == 0);

    skirmish.Run(1);
    // Even when asked for an enemy, the timed lock gives the mate that the search with lockFlags 4
    // has stored.
    CHECK(GlobalSkillInfomation::GetTimerLockTarget(&skirmish.battle, ELockHitType::Enemy, &hero) == &mate);
}

TEST_CASE("events: a lock is released once, when its state ends, or its graph or its actor goes") {
    Skirmish skirmish("", ActWith(R"("Locks": [{"nLockBit": 32}])"));
    // This outside lock makes a surplus release visible, as the count would fall below 1.
    skirmish.battle.TouchLock(true); // held by something else
    Skirmisher &first = skirmish.Add(), &second = skirmish.Add(0, {5, 0, 0});

    first.StartActionByName("act", 0, 1, true);
    skirmish.Run(1);
    CHECK(skirmish.battle.TouchLockCount() == 2);
    first.SetActionStateGraph(ActionStateManager::getInstance().CreateActionStateGraph("Caster", &skirmish.battle));
    skirmish.Run(1);
    CHECK(skirmish.battle.TouchLockCount() == 1);

    first.StartActionByName("act", 0, 1, true);
    skirmish.Run(3);
    second.StartActionByName("act", 0, 1, true);
    skirmish.Run(1);
    CHECK(skirmish.battle.TouchLockCount() == 3);
    // first has now run six frames and is over, second only three, so one of their two locks
    // remains.
    skirmish.Run(2);
    CHECK(skirmish.battle.TouchLockCount() == 2);

    skirmish.battle.world()->Clear();
    CHECK(skirmish.battle.TouchLockCount() == 1);
}

TEST_CASE("events: a lock of the logic ends when its state would have ended, though that stands still") {
    // 128 is the logic lock alone, and 160 adds the touch lock, 128 + 32.
    for (const char* bits : {"128", "160"}) {
        CAPTURE(bits);
        Skirmish skirmish("", ActWith(R"("Locks": [{"triggetTime": 0.2, "nLockBit": )" + std::string(bits) + "}]"));
        Skirmisher& hero = skirmish.Add();
        skirmish.Run(1);
        hero.StartActionByName("act", 0, 1, true);
        skirmish.Run(3);
        CHECK(skirmish.battle.IsLogicLock());

        // Paused frames must not use up the lock's time, although 20 of them would outlast the
        // state.
        skirmish.battle.Pause();
        skirmish.Run(20);
        skirmish.battle.Resume();
        skirmish.Run(1);
        CHECK(skirmish.battle.IsLogicLock());

        skirmish.Run(3);
        CHECK(!skirmish.battle.IsLogicLock());
        CHECK(!skirmish.battle.IsTouchLock());
        // The lock kept its own time while the state stood still. When the state later reaches its
        // end, it must not release the lock again.
        CHECK(hero.GetCurrentActionState()->GetDelta() < 0.4f);
        skirmish.Run(20);
        CHECK(skirmish.battle.LogicLockCount() == 0);
        CHECK(skirmish.battle.TouchLockCount() == 0);
    }
}

TEST_CASE("events: a lock that fails its trigger rate releases nothing") {
    Skirmish skirmish("", ActWith(R"("Locks": [{"nLockBit": 32, "triggerRate": 0}])"));
    skirmish.battle.TouchLock(true);
    // A rate of 0 means that the lock is never taken, so the end of the state must leave the
    // outside one alone.
    skirmish.Add().StartActionByName("act", 0, 1, true);
    skirmish.Run(10);
    CHECK(skirmish.battle.TouchLockCount() == 1);
}

TEST_CASE("events: skills are added, played, forced, switched off and removed") {
    Skirmish skirmish(R"("skills": {"1": {"cooldown": 9, "tag": 7}},
        "events": {"0": {"Skills": [{"skillId": 1}]}, "1": {"Skills": [{"ctlType": 1, "skillId": 5, "skillTag": 7}]},
                   "2": {"Skills": [{"ctlType": 2}]}, "3": {"Skills": [{"ctlType": 3}]}, "4": {"Skills": [{"ctlType": 4, "skillId": 1}]},
                   "5": {"Skills": [{"ctlType": 5, "skillId": 1, "skillLevel": 2}]}})");
    Skirmisher& hero = skirmish.Add();
    // The values equal the event ids and ctlTypes in the JSON, so their order is fixed.
    enum { Play, Force, Enable, Disable, Remove, Add };
    // The second number is the total of uses so far. Play fails before Add and again during the
    // cooldown of 9 s, which Force ignores. Force finds skill 1 by its tag 7, as there is no skill
    // 5.
    const std::pair<int, size_t> eventsAndUses[] = {{Play, 0}, {Add, 0}, {Play, 1}, {Play, 1}, {Force, 2}, {Disable, 2},
        {Force, 2}, {Enable, 2}, {Force, 3}, {Remove, 3}, {Force, 3}};

    for (const auto& [event, uses] : eventsAndUses) {
        skirmish.battle.TriggertEvent(event, &hero);
        skirmish.Run(1);
        // Each use logs two characters, the id and a space.
        REQUIRE(hero.Book().used.size() == 2 * uses);
    }
}
