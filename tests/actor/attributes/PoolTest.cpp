/*
 * Checks how the HP, SP, shield and posture of a sheet and the HP of its body parts change, by
 * direct calls and as time passes, and what the battle and the listeners hear of it. Damage goes
 * through the timed shield first, then the lasting one, then HP. The calls take effect at once;
 * only regeneration, shield time and posture recovery need frames. The sheet starts from the
 * arena's row, so a test changes the row before it spawns the actor.
 */
#include "actor/Arena.h"
#include "actor/model/AActionGraphBinder.h"

#include <random>

using namespace morvane;

TEST_CASE("pools: damage asked equals shield used, HP lost and overkill") {
    Arena arena;
    arena.row.attributes.MaxHp = 500;
    SpyActor& hero = arena.Spawn();
    ActorParameter& sheet = hero.Sheet();
    std::mt19937 random(5);
    // A plain model of the pools, kept next to the sheet and compared with it after each action.
    int timed = 0, lasting = 0, hp = 500, totalLost = 0;

    for (int i = 0; i < 5000; ++i) {
        int amount = static_cast<int>(random() % 60), action = static_cast<int>(random() % 6);
        if (action == 0) timed += sheet.AppendShield(amount);
        if (action == 1) lasting += sheet.AppendShieldExtern(amount / 2);
        if (action == 2) REQUIRE(sheet.AppendHP(amount * 2) == std::min(amount * 2, 500 - hp));
        if (action == 2) hp = std::min(hp + amount * 2, 500);

        if (action > 2) {
            // Action 3 hits the shields first, 4 is common damage, and 5 goes past the shields
            // straight to HP.
            bool isShielded = action != 5;
            int fromTimed = isShielded ? std::min(amount, timed) : 0;
            int fromLasting = isShielded ? std::min(amount - fromTimed, lasting) : 0;
            int lost = std::min(amount - fromTimed - fromLasting, hp);
            timed -= fromTimed;
            lasting -= fromLasting;
            hp -= lost;
            totalLost += lost;

            // The call returns only what the shields took, but the rest still costs HP, as the
            // model above assumes.
            if (action == 3)
                REQUIRE(sheet.DoShieldDrop(amount, sheet.NoBodyPart, {}, false) == fromTimed + fromLasting);
            else REQUIRE(sheet.DoHpDrop(amount, sheet.NoBodyPart, true, {}, false, isShielded) == lost);
        }
        REQUIRE(hero.Pools().shield == timed);
        REQUIRE(hero.Pools().shield_extern == lasting);
        REQUIRE(hero.Pools().hp == hp);
    }
    CHECK(sheet.GetStatAttr(EAttrType::MaxHp, false) == totalLost);
    // HP gained is what explains the end value: from 500, with 200 lost and 450 left, 150 were
    // gained.
    CHECK(sheet.GetStatAttr(EAttrType::MaxHp, true) == hp - 500 + totalLost);
}

TEST_CASE("pools: what is reported, and in which order") {
    Arena arena;
    arena.row.attributes.MaxSp = 50;
    SpyActor& hero = arena.Spawn();
    ActorParameter& sheet = hero.Sheet();
    // Takes the reports and leaves an empty string, so each check sees only what came after the
    // last one.
    auto reported = [&] { return std::exchange(arena.battle.reports, {}); };

    sheet.AppendShield(30);
    sheet.DoHpDrop(20);
    CHECK(reported() == "52:0/30 52:-30/20 ");
    CHECK(arena.battle.popTexts == 1);
    sheet.DoHpDrop(50);
    CHECK(reported() == "52:-10/0 0:-40/40 ");
    sheet.AppendShieldExtern(35);
    // Here the loss of HP is reported before the shield, while DoHpDrop above reports the shield
    // first.
    sheet.DoShieldDrop(40);
    CHECK(reported() == "52:0/35 0:-5/5 52:-35/40 ");

    sheet.GetBufferRateCache()[IndexOf(EBuffAttrType::SpExtern)] = 0.5f;
    sheet.AppendSP(10);
    sheet.DoSpCost(99);
    sheet.DoSpCost(1);
    sheet.AppendHP(INT32_MAX);
    // The gain of 10 SP grows by half to 15. A cost of 99 can take only those 15, and the next
    // cost, on an empty pool, reports nothing. The HP gained is the 40 + 5 lost before, even for
    // the largest request.
    CHECK(reported() == "1:15/10 1:-15/99 0:45/2147483647 ");
}

TEST_CASE("pools: a listener may heal the actor before it dies, or clear the world") {
    Arena arena;
    SpyActor& hero = arena.Spawn();
    Tracked owner;
    hero.Sheet().AddAttrEvent(EAttrType::MaxHp, {&owner, [&hero](FFloat, FFloat, bool isGain) {
                                                     // Healing raises the same event again, so without
                                                     // this test for a gain the listener would call
                                                     // itself without end.
                                                     if (!isGain) hero.Sheet().AppendHP(1);
                                                 }});
    // All 100 HP were lost, but the listener brought one back before death was decided.
    CHECK(hero.Sheet().DoHpDrop(500) == 100);
    CHECK(!hero.IsKilled());

    hero.Sheet().DelAttrEvent(EAttrType::MaxHp, &owner);
    // The world is cleared while DoHpDrop still runs, so the call must be able to finish after
    // that, and a frame must pass as well.
    hero.Sheet().AddAttrEvent(
        EAttrType::MaxHp, {&owner, [&arena](FFloat, FFloat, bool) { arena.battle.world()->Clear(); }});
    CHECK(hero.Sheet().DoHpDrop(500) == 1);
    CHECK(!hero.IsKilled());
    arena.Run(1);
}

TEST_CASE("pools: regeneration comes once a second, and a shield ends with its time") {
    Arena arena;
    arena.row.attributes.MaxSp = 50;
    arena.row.attributes.HpRec = 4;
    arena.row.attributes.SpRec = 2;
    SpyActor& hero = arena.Spawn();
    hero.Sheet().DoHpDrop(50);
    hero.Sheet().AppendShield(10);
    hero.Sheet().AppendShieldExtern(5);
    hero.Sheet().AppendShieldDuration(1.55f, false);

    arena.Run(15, 0.1f);
    CHECK(hero.Sheet().GetShieldedTime() == 0.05f);
    arena.Run(20, 0.1f);
    CHECK(hero.Pools().GetSheild() == 5);
    // In 3.5 s regeneration comes three times: 50 + 3 × 4 HP, and 3 × 2 SP.
    CHECK(hero.Pools().hp == 62);
    CHECK(hero.Pools().sp == 6);

    // Without AI there is no regeneration.
    hero.EnableAI(false);
    arena.Run(20, 0.1f);
    CHECK(hero.Pools().hp == 62);
}

TEST_CASE("pools: posture breaks lead through exhaustion to frenzy") {
    Arena arena;
    arena.row.attributes.Posture = 80;
    SpyActor& hero = arena.Spawn();
    ActorParameter& sheet = hero.Sheet();
    ActorRuntimeParameter& pools = hero.Pools();
    // A full recovery takes 2 s, so each frame of 0.1 s gives back 80 / 20 = 4.
    pools.posture_idleDuration = 1;
    pools.posture_recDuration = 2;
    pools.frenzy_count = 2;
    pools.exhaustionBuffs = {1, 2};
    pools.freezy_buffs = {9};

    hero.SetInvincibleByDuration(0.2f, true);
    CHECK(sheet.DropPosture(10) == 0);
    arena.Run(2, 0.1f);
    CHECK(sheet.DropPosture(50) == 50);
    // Only 30 are left to take. This empties the pool, and exhaustion begins with its two buffs.
    CHECK(sheet.DropPosture(50) == 30);
    CHECK(hero.Spy().buffs == std::vector<uint32_t>{1, 2});

    // Recovery begins in the frame in which the idle time ends.
    arena.Run(9 + 5, 0.1f);
    // Nine frames of idling and five of recovery at 4 each. Until the pool is full again, posture
    // cannot be dropped.
    CHECK(pools.posture == 20);
    CHECK(sheet.DropPosture(10) == 0);
    arena.Run(15, 0.1f);
    CHECK(!sheet.IsExhaustioning());

    // The second break reaches frenzy_count, so frenzy is due, but its buff comes only after this
    // recovery.
    CHECK(sheet.DropPosture(500) == 80);
    CHECK(pools.frenzy_trigger == pools.FrenzyPending);
    arena.Run(60, 0.1f);
    CHECK(hero.Spy().buffs == std::vector<uint32_t>{1, 2, 9});
    CHECK(pools.posture == 80);
    CHECK(sheet.DropPosture(10) == 0);
}

TEST_CASE("pools: a body part loses its share of the HP, breaks, and goes with the model") {
    Arena arena;
    StateFrame& frame = arena.data->frames.emplace_back();
    frame.bodyPartID = 4;
    frame.bind_slot = "horn";
    SpyActor& hero = arena.SpawnWithModel();
    ActorParameter& sheet = hero.Sheet();
    IBodyPart* horn = hero.GetActionStateGraph()->GetBodyPartFrameByBodyID(4);
    REQUIRE(horn);
    sheet.AddBodyPart(horn, false);
    sheet.AddBodyPart(horn, false);
    // A Ref does not keep its target alive: it turns empty when the part goes, which the end of
    // the test relies on.
    Ref<BodyPartParameter> part = sheet.FindBodyPart(4);
    REQUIRE(part);

    part->rodeLines = {-1, 1};
    CHECK(part->IsInRode(1));
    CHECK(!part->IsInRode(0));
    // A disabled part is in no line, not even in one of its own.
    sheet.EnableBodyPart(4, false);
    CHECK(!part->IsInRode(1));
    sheet.EnableBodyPart(4, true);

    sheet.DoHpDrop(20, 4);
    CHECK(part->hp_rate == 1000);
    CHECK(!sheet.IsBoydPartBroken(4));
    sheet.DoHpDrop(20, 4);
    CHECK(part->IsBroken());
    CHECK(!part->Enable());
    CHECK(!part->GetTransform());

    hero.GetObjectAble()->RecyleDestroy();
    CHECK(!part);
    CHECK(!hero.GetActionStateGraph()->GetBodyPartFrameByBodyID(4));
}

TEST_CASE("sheet: a clone takes the identity, pools and statistics, but not the lasting shield or the attributes") {
    Arena arena;
    SpyActor& copy = arena.Spawn();
    const FFloat ownMaxHp = copy.Sheet().GetAttr(EAttrType::MaxHp);
    // Changed after the copy was spawned, so only the source gets the larger maximum.
    arena.row.attributes.MaxHp = 777;
    ActorParameter& source = arena.Spawn().Sheet();
    source.SetName("twin");
    source.SetCamp(3);
    // Comes before the shields, so all 77 fall on HP and 700 remain.
    source.DoHpDrop(77);
    source.AppendShield(20);
    source.AppendShieldExtern(30);

    copy.Sheet().Clone(source);
    CHECK(copy.Sheet().GetName() == "twin");
    CHECK(copy.Sheet().GetCamp() == 3);
    CHECK(copy.Sheet().IsAvatarModelUpdate());
    CHECK(copy.Pools().max_hp == 777);
    CHECK(copy.Pools().hp == 700);
    CHECK(copy.Pools().shield == 20);
    CHECK(copy.Pools().shield_extern == 0);
    CHECK(copy.Sheet().GetStatAttr(EAttrType::MaxHp, false) == 77);
    CHECK(copy.Sheet().GetAttr(EAttrType::MaxHp) == ownMaxHp);
}
