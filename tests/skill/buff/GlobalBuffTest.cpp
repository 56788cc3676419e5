/*
 * Adds team buffs to a battle of four actors and checks who gains from them, when they start and
 * how they end. A case first edits the rows that Teams has loaded, then calls AddBuff, and after
 * that steps the battle with Run or hands events straight to the module. Bonuses puts the outcome
 * into one string, so a check covers those who must gain and those who must not. A step is a tenth
 * of a second.
 */
#include "skill/buff/GlobalBuff.h"
#include "skill/Skirmish.h"

using namespace morvane;
using Match = EGlobalBuffMatchType;

namespace {

// Two heroes of camp 2, a hero of another camp, and an enemy of camp 2. The team buff 1 gives 10 attack.
struct Teams : Skirmish {
    // The outsider shares the hero's attack group but not his camp, and the enemy shares the camp
    // but not the group, so a mix-up of the two rules shows in the bonuses.
    Skirmisher &hero = Add(), &mate = Add(0, {3, 0, 0}), &outsider = Add(0, {6, 0, 0}), &enemy = Add(1, {9, 0, 0});
    GlobalBuff& module = *battle.globalBuff();

    Teams()
        : Skirmish(R"("skills": {"1": {"tag": 1}}, "teamBuffs": {"1": {"buffs": [1]}, "2": {"buffs": [1]}},
        "buffs": {"1": {"duration": 9, "attributes": [{"value": 10}]}})") {
        for (Skirmisher* actor : {&hero, &mate, &enemy}) actor->Sheet().SetCamp(2);
        hero.Sheet().SetCareerID(4);
        Run(1);
    }

    TeamBuffRow& Row() { return battle.tables.teamBuffs[1]; }
    // Returns the bonuses of the four actors.
    std::string Bonuses() {
        // The order is hero, mate, outsider, enemy. A blank follows the last number too, so the
        // expected strings end in one.
        std::string text;
        for (Skirmisher* actor : {&hero, &mate, &outsider, &enemy})
            text += std::to_string((actor->Attack() - 100).ToInt()) + " ";
        return text;
    }
};

}

TEST_CASE("global buffs: they reach their own side only, grow with their ticks and leave nothing behind") {
    Teams teams;
    teams.Row().buffs = {1, 2};
    BuffRow& growing = teams.battle.tables.buffs[2];
    growing.duration = 1;
    // The first tick counts when the buff is added, the next ones after 0.4 and 0.8 seconds. With
    // the 10 of buff 1 that makes 11 attack and later 13, and three times 100 lifts the maximum HP
    // from 1000 to 1300.
    growing.interval = 0.4f;
    growing.attributes = {{EBuffAttrType::Attack, 1}, {EBuffAttrType::MaxHp, 100}};

    teams.module.AddBuff(1, &teams.hero, nullptr);
    CHECK(teams.Bonuses() == "11 11 11 0 ");
    teams.Run(9);
    CHECK(teams.Bonuses() == "13 13 13 0 ");
    CHECK(teams.hero.Pools().max_hp == 1300);

    // The first of its two states to end stops counting at once.
    teams.Run(1);
    CHECK(teams.Bonuses() == "10 10 10 0 ");
    teams.Run(80);
    CHECK(teams.Bonuses() == "0 0 0 0 ");
    CHECK(teams.hero.Pools().max_hp == 1000);
    CHECK(!teams.module.FindGlobalBuff(1));
}

TEST_CASE("global buffs: their effects last as long as they do") {
    Teams teams;
    teams.battle.tables.buffs[1].effects = {EBuffEffectBit::Dizzy};
    teams.battle.tables.buffs[1].duration = 1;
    teams.module.AddBuff(1, &teams.hero, nullptr);
    teams.Run(2);
    CHECK(teams.mate.GetCurrentActionStateType() == EActionStateType::Dizzy);
    CHECK(!teams.enemy.HasBuffEffect(EBuffEffectBit::Dizzy));

    teams.Run(10);
    CHECK(!teams.mate.HasBuffEffect(EBuffEffectBit::Dizzy));
    CHECK(teams.mate.GetCurrentActionStateType() == EActionStateType::Idle);
}

TEST_CASE("global buffs: they reach those who join, revive or change sides, and leave all when they are cleared") {
    Teams teams;
    BuffRow& revival = teams.battle.tables.buffs[3];
    // The buff has to stay on the mate through his death, or its Revive effect would not be there
    // to bring him back.
    revival.dieKeep = true;
    revival.effects = {EBuffEffectBit::Revive};
    teams.mate.Buff(3);
    teams.module.AddBuff(1, &teams.hero, nullptr);

    Skirmisher& recruit = teams.Add();
    teams.mate.SetKilled(true);
    teams.Run(15);
    CHECK(recruit.Attack() == 110);
    CHECK(!teams.mate.IsKilled());

    // Both changes count without a step: the enemy gains by entering group 0 and the outsider
    // loses by leaving it.
    teams.enemy.SetAttackGroup(0);
    teams.outsider.SetAttackGroup(1);
    CHECK(teams.Bonuses() == "10 10 0 10 ");
    teams.module.Clear();
    CHECK(teams.Bonuses() == "0 0 0 0 ");
}

TEST_CASE("global buffs: each condition is met by its own event, on the buff's own side") {
    using Event = std::function<void(Teams&, Skirmisher&)>;
    // The rows share one set of actors, so the row that kills them stands last; a row after it
    // would work with dead ones. A bonus of 20 means two layers of 10, and 30 means three.
    // HpRateLower counts in ten-thousandths, and a drop of 500 from 1000 HP reaches its 5000
    // exactly, which is enough.
    const struct {
        TeamBuffRow::Condition condition;
        Event event;
        const char* bonuses; // the camp condition beside it makes the multi layer 2
    } cases[] = {
        {{Match::ActorHit}, [](Teams& teams, Skirmisher& actor) { teams.module.OnActorHited(nullptr, &actor); },
            "30 30 0 0 "},
        {{Match::ActorAttack}, [](Teams& teams, Skirmisher& actor) { teams.module.OnActorAttack(&actor, nullptr); },
            "30 30 0 0 "},
        {{Match::ActorAttack}, [](Teams&, Skirmisher& actor) { actor.StartActionByName("cast", 0, 1, true); },
            "20 20 0 0 "},
        {{Match::HpRateLower, 5000}, [](Teams&, Skirmisher& actor) { actor.Sheet().DoHpDrop(500); }, "20 20 0 0 "},
        {{Match::ObstacleCollision},
            [](Teams& teams, Skirmisher& actor) {
                CHECK(teams.module.HashObstacleCollisionSafe(&actor, nullptr) == (&actor != &teams.enemy));
            },
            "20 20 0 0 "},
        {{Match::MonsterCollision},
            [](Teams& teams, Skirmisher& actor) {
                Skirmisher& monster = teams.Add(2);
                teams.module.OnCollisionElementMonster(&actor, &monster);
                CHECK(monster.IsKilled() == (&actor != &teams.enemy));
            },
            "20 20 0 0 "},
        {{Match::ActorDead}, [](Teams&, Skirmisher& actor) { actor.SetKilled(true); }, "30 30 0 0 "},
    };

    Teams teams;
    for (const auto& row : cases) {
        CAPTURE(static_cast<int>(row.condition.type));
        teams.Row().conditions = {row.condition, {Match::TeamCamp, 2}};
        teams.module.AddBuff(1, &teams.hero, nullptr);

        // The enemy goes first, because after the outsider's event the bonuses are there and could
        // no longer show that the enemy's event does nothing. The outsider meets the condition for
        // his side without gaining himself, as the camp condition shuts him out.
        row.event(teams, teams.enemy);
        CHECK(teams.Bonuses() == "0 0 0 0 ");
        row.event(teams, teams.outsider);
        CHECK(teams.Bonuses() == row.bonuses);

        teams.module.RemoveBuff(1);
        CHECK(teams.Bonuses() == "0 0 0 0 ");
    }
}

TEST_CASE("global buffs: lanes switch one on and off, and a loss of HP removes a safe one") {
    Teams teams;
    teams.Row().conditions = {
        {Match::AssingRode, 1}, {Match::BattleSafe}, {Match::AssignCarrer, 4}, {Match::HpRateUpper, 9000}};
    teams.module.AddBuff(1, &teams.hero, nullptr);

    // The second 1 shows that leaving the lane suspends the buff and does not remove it.
    for (int lane : {1, 0, 1}) {
        teams.battle.SetCurrentRode(lane);
        CHECK(teams.Bonuses() == (lane == 1 ? "10 0 0 0 " : "0 0 0 0 "));
    }

    // A gain of HP does not count, nor does a loss on the other side. The mate's loss does, though
    // he gets no bonus, and it is BattleSafe that acts: 995 of 1000 HP is still above the 9000
    // ten-thousandths of the last condition.
    teams.mate.Sheet().AppendHP(5);
    teams.enemy.Sheet().DoHpDrop(5);
    CHECK(teams.module.FindGlobalBuff(1));
    teams.mate.Sheet().DoHpDrop(5);
    CHECK(!teams.module.FindGlobalBuff(1));
    CHECK(teams.Bonuses() == "0 0 0 0 ");
}

TEST_CASE("global buffs: layers are capped, hits wear states out, and a cooldown ends the match") {
    Teams teams;
    teams.Row().conditions = {{Match::ActorHit}, {Match::AssignCarrer, 4}};
    teams.Row().maxLayer = 3;
    teams.battle.tables.buffs[1].hitFinish = 4;
    teams.module.AddBuff(1, &teams.hero, nullptr);
    // The hits land on the mate but work on the hero's state: the first makes two layers, the
    // second three, the third is held at maxLayer, and the fourth reaches hitFinish and ends the
    // state.
    for (int bonus : {20, 30, 30, 0}) {
        teams.module.OnActorHited(nullptr, &teams.mate);
        CHECK(teams.hero.Attack() == 100 + bonus);
    }

    teams.module.AddBuff(2, &teams.hero, nullptr);
    GlobalBufferState& timed = *teams.module.FindGlobalBuff(2);
    // In milliseconds: four steps stay below it and the fifth reaches it, long before the 9
    // seconds of the state are over. The team buff itself remains, so Begin can start the same
    // stretch again.
    timed.nCooldown = 500;
    teams.Run(4);
    CHECK(timed.CanMatch(&teams.hero));
    CHECK(teams.hero.Attack() == 110);
    teams.Run(1);
    CHECK(!timed.CanMatch(&teams.hero));
    CHECK(teams.hero.Attack() == 100);

    timed.Begin(false);
    CHECK(teams.hero.Attack() == 110);
    teams.Run(5);
    CHECK(teams.hero.Attack() == 100);
}

TEST_CASE("global buffs: the battle's start checks counts and deals entry damage, its end meets the result") {
    Teams teams;
    teams.Row().conditions = {{Match::AssignBuffQuality, 5}, {Match::AssignCarrer, 4}};
    teams.battle.tables.teamBuffs[2].conditions = {{Match::BattleResult, 10}};
    teams.battle.tables.teamBuffs[2].quality = 5;
    teams.Row().entryDamage = 30;
    teams.module.AddBuff(1, &teams.hero, nullptr);
    teams.module.AddBuff(2, &teams.hero, nullptr);
    CHECK(teams.Bonuses() == "0 0 0 0 ");

    // Buff 1 looks for buffs of quality 5 in this call, not when buff 2 is added, so it has been
    // inactive up to here.
    teams.module.OnBatteStart();
    CHECK(teams.Bonuses() == "10 0 0 0 ");
    teams.module.OnActiveActor(&teams.mate);
    teams.module.OnActiveActor(&teams.enemy);
    CHECK(teams.mate.Pools().hp == 970);
    CHECK(teams.enemy.Pools().hp == 1000);

    teams.module.OnBattleEnd(10);
    CHECK(!teams.module.FindGlobalBuff(2)->isActived());
    teams.module.OnBattleEnd(1);
    CHECK(teams.module.FindGlobalBuff(2)->isActived());
}

TEST_CASE("global buffs: a theft from a team is returned to each victim, however the buff ends") {
    const std::function<void(Teams&)> ends[] = {[](Teams& teams) { teams.Run(10); },
        [](Teams& teams) { teams.module.RemoveBuff(1); }, [](Teams& teams) { teams.module.Clear(); },
        [](Teams& teams) { teams.battle.SetCurrentRode(0); }};
    for (const auto& end : ends) {
        // The index of the ending. It holds only because the loop takes a reference; a copy would
        // lie outside the array.
        CAPTURE(&end - ends);
        Teams teams;
        BuffRow& theft = teams.battle.tables.buffs[1];
        theft.buffType = EBuffType::Steal;
        theft.duration = 1;
        teams.Row().conditions = {{Match::AssingRode, 1}, {Match::TeamCamp, 2}};
        teams.hero.Sheet().SetCamp(2);
        teams.outsider.Sheet().SetCamp(2);
        teams.module.AddBuff(1, &teams.hero, nullptr);
        teams.battle.SetCurrentRode(1);
        teams.Run(2);
        // The mate and the outsider lose three layers of 10 each. The hero is the giver and a
        // member of the team at once, so his own share cancels out and he is left with their 60.
        CHECK(teams.Bonuses() == "60 -30 -30 0 ");

        teams.mate.Sheet().SetLevel(2, true);
        CHECK(teams.Bonuses() == "60 -30 -30 0 ");
        end(teams);
        CHECK(teams.Bonuses() == "0 0 0 0 ");
    }
}

TEST_CASE("global buffs: an end event may remove any of them, or clear the module") {
    Teams teams;
    teams.battle.tables.buffs[1].duration = 0.2f;
    // Both team buffs use this row, so their states run out together, and a script may remove the
    // buff that is ending or the one beside it.
    teams.battle.tables.buffs[1].endEvents = {1};
    const std::function<void(Actor&)> deeds[] = {[&](Actor&) { teams.module.RemoveBuff(1); },
        [&](Actor&) { teams.module.RemoveBuff(2); }, [&](Actor&) { teams.module.Clear(); }};

    for (const auto& deed : deeds) {
        teams.battle.scripts[1] = deed;
        for (uint32_t id : {1, 2}) teams.module.AddBuff(id, &teams.hero, nullptr);
        // These handles turn false once their object is gone, where plain pointers would dangle.
        const Ref<GlobalBufferState> first = teams.module.FindGlobalBuff(1), second = teams.module.FindGlobalBuff(2);

        teams.Run(3);
        CHECK(!first);
        CHECK(!second);
    }
}
