/*
 * Checks the two buff types that move attributes between the actor who gives a buff and the one
 * who owns it. With type 7 the owner loses to the giver until the buff ends; with type 8 the giver
 * loses to the owner for good. A case fills in the buff row, applies it with Buff, steps to the
 * moment of interest and compares both actors. Unless a case changes them, they start with 100
 * attack and maxima of 1000 HP and 100 SP, and a step lasts a tenth of a second.
 */
#include "skill/Skirmish.h"

using namespace morvane;

TEST_CASE("steal: each application moves attributes to the giver, and the end moves all of them back") {
    Skirmish skirmish(R"("buffs": {"1": {"buffType": 7, "duration": 1, "interval": 0.3,
        "attributes": [{"value": 4}, {"value": 1000, "valueType": 2}, {"type": 3, "value": 2}]}})");
    Skirmisher &victim = skirmish.Add(), &thief = skirmish.Add(1, {5, 0, 0});
    victim.Buff(1, &thief);

    double left = 100;
    for (int tick = 1; tick <= 3; ++tick) {
        skirmish.Run(3);
        // The flat entry goes first, and the rate of 1000 ten-thousandths is taken from what it
        // leaves: 100 becomes 86.4, then 74.16, then 63.144.
        left = (left - 4) * 0.9;
        CHECK(victim.Attack().ToDouble() == doctest::Approx(left));
        // This is exact, unlike the check above: however the theft is rounded, what leaves one
        // actor has to reach the other.
        CHECK(victim.Attack() + thief.Attack() == 200);
    }

    skirmish.Run(1);
    for (Skirmisher* actor : {&victim, &thief}) {
        CHECK(actor->Attack() == 100);
        CHECK(actor->Sheet().GetAttr(EAttrType::Defense) == 0);
    }
}

TEST_CASE("steal: pools follow their maxima, and the end gives all back, even if the thief has died") {
    Skirmish skirmish(R"("buffs": {"1": {"buffType": 7, "duration": 0.5,
        "attributes": [{"type": 0, "value": 300}, {"type": 1, "value": 10}, {"value": 10}]}})");
    for (bool isKilled : {false, true}) {
        Skirmisher &victim = skirmish.Add(), &thief = skirmish.Add(1, {5, 0, 0});
        thief.Pools().hp = 200;
        thief.Pools().sp = 0;
        victim.Buff(1, &thief);
        skirmish.Run(3);
        CHECK(victim.Pools().hp == 700);
        CHECK(victim.Pools().max_hp == 700);
        // A pool keeps its share of the maximum, so 200 of 1000 becomes 260 of 1300. The victim's
        // full pool likewise stays full at 700.
        CHECK(thief.Pools().hp == 260);
        CHECK(thief.Pools().max_hp == 1300);
        CHECK(thief.Pools().max_sp == 110);

        // The thief is dead only while the half second of the buff runs out, and alive again when
        // his values are read.
        thief.SetKilled(isKilled);
        skirmish.Run(5);
        thief.SetKilled(false);
        for (Skirmisher* actor : {&victim, &thief}) {
            CHECK(actor->Attack() == 100);
            CHECK(actor->Pools().max_hp == 1000);
            CHECK(actor->Pools().max_sp == 100);
        }
    }
}

TEST_CASE("steal: a change of level keeps the theft, and the end gives back exactly what was taken") {
    Skirmish skirmish(R"("buffs": {"1": {"buffType": 7, "duration": 1, "interval": 0.3,
        "attributes": [{"value": 10}, {"type": 0, "value": 1234, "valueType": 2}]}})");
    // 12.34 percent of this is about 11011686.86, so the theft is no whole number, and a return
    // worked out anew from the reduced maximum would miss the old value. The number also lies
    // above 16777216, beyond which a 32-bit float cannot hold every integer.
    skirmish.row.attributes.MaxHp = 89235712;
    for (bool levelsUp : {false, true}) {
        Skirmisher &victim = skirmish.Add(), &thief = skirmish.Add(1, {5, 0, 0});
        const int maxHp = victim.Pools().max_hp;
        victim.Buff(1, &thief);
        // Five steps fall between the first application and the second, hence 90 below and not 80.
        skirmish.Run(5);
        for (Skirmisher* actor : {&victim, &thief})
            if (levelsUp) actor->Sheet().SetLevel(2, true);
        CHECK(victim.Attack() == 90);
        CHECK(thief.Attack() == 110);

        skirmish.Run(7);
        for (Skirmisher* actor : {&victim, &thief}) {
            CHECK(actor->Attack() == 100);
            CHECK(actor->Pools().max_hp == maxHp);
        }
    }
}

TEST_CASE("steal: a change of level in an end event of the buff returns the theft once") {
    for (bool isVictim : {true, false})
        for (int event : {1, 2, 3}) {
            CAPTURE(isVictim);
            CAPTURE(event);
            Skirmish skirmish(R"("buffs": {"1": {"buffType": 7, "duration": 0.5, "endEvents": [1],
                "attributes": [{"value": 10}, {"type": 0, "value": 200}]}})");
            Skirmisher &victim = skirmish.Add(), &thief = skirmish.Add(1, {5, 0, 0});
            // Event 1 comes from the row and event 2 from this list on the state itself, while 3
            // stands for the battle's own hook, so the level changes at three different points of
            // the ending.
            victim.Buff(1, &thief)->endEventByTrigger = {2};
            skirmish.Run(3);
            REQUIRE(victim.Attack() == 90);

            auto levelUp = [&](auto&) { (isVictim ? victim : thief).Sheet().SetLevel(2, true); };
            if (event == 3) skirmish.battle.onEndBuff = levelUp;
            else skirmish.battle.scripts[event] = levelUp;
            skirmish.Run(5);
            // The level proves that the event has run. An attack of 110 on the victim would then
            // mean a second return, and 90 none at all.
            CHECK((isVictim ? victim : thief).Sheet().GetLevel() == 2);
            for (Skirmisher* actor : {&victim, &thief}) {
                CHECK(actor->Attack() == 100);
                CHECK(actor->Pools().max_hp == 1000);
            }
        }
}

TEST_CASE(
    "steal: the end events of the buff still see the theft, and the thief returns it even if they free the victim") {
    for (bool frees : {false, true}) {
        CAPTURE(frees);
        Skirmish skirmish(R"("buffs": {"1": {"buffType": 7, "duration": 0.5, "endEvents": [1],
            "attributes": [{"value": 10}]}})");
        Skirmisher &victim = skirmish.Add(), &thief = skirmish.Add(1, {5, 0, 0});
        victim.Buff(1, &thief);

        FFloat seen;
        skirmish.battle.scripts[1] = [&](Actor& actor) {
            // Seeing 90 here means that the event runs before the return. If it also destroys the
            // owner, the thief is the only one left to check afterwards.
            seen = victim.Attack();
            if (frees) actor.Destroy();
        };
        skirmish.Run(8);
        CHECK(seen == 90);
        CHECK(thief.Attack() == 100);
    }
}

TEST_CASE("steal: a buff that waits steals nothing, also when it is given again") {
    Skirmish skirmish(R"("buffs": {"1": {"buffType": 7, "maxLayer": 3, "waitsFor": [{"type": 4}],
        "attributes": [{"value": 10}]}})");
    Skirmisher &victim = skirmish.Add(), &thief = skirmish.Add(1, {5, 0, 0});
    for (int i = 0; i < 2; ++i) victim.Buff(1, &thief);
    skirmish.Run(2);
    CHECK(victim.Attack() == 100);
}

TEST_CASE("steal: nothing stays stolen when the buff ends early or is destroyed") {
    // The first duration is shorter than one step, so the theft is over within the two steps. Buff
    // 2 has no duration, so its return can come only from Destroy.
    Skirmish skirmish(R"("buffs": {"1": {"buffType": 7, "duration": 0.01, "attributes": [{"value": 30}]},
        "2": {"buffType": 7, "attributes": [{"value": 30}]}})");
    Skirmisher &victim = skirmish.Add(), &thief = skirmish.Add(1, {5, 0, 0});
    victim.Buff(1, &thief);
    skirmish.Run(2);
    CHECK(victim.Attack() == 100);

    BufferState* lasting = victim.Buff(2, &thief);
    skirmish.Run(2);
    CHECK(victim.Attack() == 70);
    lasting->Destroy(); // as the action event that owns it does
    skirmish.Run(1);
    CHECK(victim.Attack() == 100);
}

TEST_CASE("transfer: the giver loses and the owner gains for good, unless the giver would be left with nothing") {
    using enum EBuffAttrType;
    // The owner gets the first amount and the giver pays the last one, independently: 20 and 10
    // make 120 and 90. Rates are ten-thousandths, so 2500 takes 25 of 100. If the giver would be
    // left with exactly 0, as with 100 of 100 attack, neither side changes. Negative amounts turn
    // the direction round.
    const struct {
        BuffRow::Attribute entry;
        int giver, owner;
    } cases[] = {{{Attack, 20, EValueType::Value, 10}, 90, 120}, {{Attack, 5000, EValueType::Rate, 2500}, 75, 150},
        {{Attack, 20, EValueType::Value, 100}, 100, 100}, {{CurHp, 50, EValueType::Value, 300}, 200, 550},
        {{CurHp, -50, EValueType::Value, -30}, 530, 450}, {{CurHp, 50, EValueType::Value, 500}, 500, 500},
        {{InitSp, 15, EValueType::Value, 20}, 30, 65}, {{MaxSp, 10, EValueType::Value, 70}, 30, 110},
        {{MaxHp, 100, EValueType::Value, 600}, 400, 1100}, {{MaxHp, 100, EValueType::Value, 1000}, 1000, 1000}};
    Skirmish skirmish(R"("buffs": {"1": {"buffType": 8, "duration": 0.01}})");

    for (const auto& row : cases) {
        CAPTURE(row.giver);
        skirmish.battle.tables.buffs[1].attributes = {row.entry};
        Skirmisher &owner = skirmish.Add(), &giver = skirmish.Add();
        // Half-full pools leave room below the maximum for the owner's gain.
        owner.Pools().hp = giver.Pools().hp = 500;
        owner.Buff(1, &giver);
        skirmish.Run(2);

        auto valueOf = [&](Skirmisher& actor) {
            const ActorRuntimeParameter& pools = actor.Pools();
            const std::map<EBuffAttrType, int> values = {{Attack, actor.Attack().ToInt()}, {CurHp, pools.hp},
                {InitSp, pools.sp}, {MaxSp, pools.max_sp}, {MaxHp, pools.max_hp}};
            return values.at(row.entry.type);
        };
        CHECK(valueOf(giver) == row.giver);
        CHECK(valueOf(owner) == row.owner);
        // This matters where the maximum falls to 400 while the pool still holds 500.
        CHECK(giver.Pools().hp <= giver.Pools().max_hp);
    }
}

TEST_CASE("transfer: what has been moved outlasts later buffs and levels, and takes no pool below its least") {
    Skirmish skirmish(R"("buffs": {"1": {"buffType": 8, "duration": 0.01, "attributes": [
        {"value": 20, "giverValue": 10}, {"type": 0, "value": 100, "giverValue": 600},
        {"type": 1, "value": -300, "giverValue": 30}]}, "2": {"duration": 0.2}})");
    Skirmisher &owner = skirmish.Add(), &giver = skirmish.Add();
    owner.Buff(1, &giver);
    // The same values are read after the transfer, after buff 2 has come and gone, and after a new
    // level. The owner's maximum SP would be 100 less 300 and stops at 0, while the giver still
    // pays his 30.
    for (int time = 0; time < 3; ++time) {
        CAPTURE(time);
        skirmish.Run(4);
        CHECK(owner.Attack() == 120);
        CHECK(giver.Attack() == 90);
        CHECK(owner.Pools().max_hp == 1100);
        CHECK(giver.Pools().max_hp == 400);
        CHECK(owner.Pools().max_sp == 0);
        CHECK(owner.Pools().sp == 0);
        CHECK(giver.Pools().max_sp == 70);

        for (Skirmisher* actor : {&owner, &giver}) {
            if (time == 0) actor->Buff(2);
            else actor->Sheet().SetLevel(2, true);
        }
    }
}

TEST_CASE("transfer: each tick moves the amount times the ticks so far") {
    Skirmish skirmish(
        R"("buffs": {"1": {"buffType": 8, "interval": 0.2, "attributes": [{"value": 20, "giverValue": 10}]}})");
    Skirmisher &owner = skirmish.Add(), &giver = skirmish.Add();
    owner.Buff(1, &giver);
    skirmish.Run(6);
    // Three ticks fall into the 0.6 seconds and weigh 1, 2 and 3, so the giver pays 60 and the
    // owner gets 120.
    CHECK(giver.Attack() == 100 - 10 * (1 + 2 + 3));
    CHECK(owner.Attack() == 100 + 20 * (1 + 2 + 3));
}
