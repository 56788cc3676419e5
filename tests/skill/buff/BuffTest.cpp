/*
 * Checks buffs in a running battle: their timing, attributes, admission, removal, control effects
 * and looks. A case usually writes its buff rows as JSON, adds an actor, gives it buffs by id,
 * runs frames of 0.1 s and compares pools, attributes or the buff log with worked-out values.
 * Event numbers in the rows lead to scripts, through which a test counts ticks or interferes in
 * the middle of a buff's life. Table-driven cases take a fresh actor for each row, so nothing
 * carries over. Where the global look callback is set, it has to be cleared again at the end.
 */
#include "actor/ConfigUtil.h"
#include "engine/render/Renderer.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/InstanceOperiaon.h"
#include "skill/buff/BuffUtil.h"
#include "skill/Skirmish.h"

#include <random>

using namespace morvane;

namespace {

// Its owner always has one effect, without a buff.
class DizzyAgent : public SkirmishAgent {
    TYPE(DizzyAgent, SkirmishAgent)
public:
    using SkirmishAgent::IsBuffEffect;
    // The using line keeps the mask overload callable, which this override would otherwise hide.
    bool IsBuffEffect(EBuffEffectBit effect) const override { return effect == EBuffEffectBit::Dizzy; }
};
REGISTER(DizzyAgent)

}

TEST_CASE("buffs: tick counts and life times match the closed form") {
    Skirmish skirmish(R"("buffs": {"1": {"tickEvents": [1]}})");
    Skirmisher& hero = skirmish.Add();
    int ticks = 0;
    skirmish.battle.scripts[1] = [&](Actor&) { ++ticks; };
    // The fixed seed makes a failure repeatable. The engine's sequence is set by the standard, and
    // plain remainders keep it so, whereas library distributions may differ between platforms.
    std::mt19937 random(1);

    for (int round = 0; round < 40; ++round) {
        // In hundredths of a second.
        const int step = 2 + random() % 9, duration = 1 + random() % 120,
                  interval = random() % 4 ? 1 + random() % 40 : 0;
        // The row is edited in place, which works because the buff of the previous round has ended
        // before the next one is given.
        BuffRow& row = skirmish.battle.tables.buffs[1];
        row.duration = duration / 100.0f;
        row.interval = interval / 100.0f;
        row.instant = random() % 2;

        ticks = 0;
        int frames = 0;
        // Gives the buff and then runs single frames until it is gone, so `frames` includes the
        // one in which it ends.
        for (hero.Buff(1); hero.GetBuffer(1); ++frames) skirmish.Run(1, step / 100.0f);

        // Time beyond an interval is dropped, and the frame in which the buff ends has no tick.
        auto framesFor = [&](int time) { return (time + step - 1) / step; };
        CHECK(frames == framesFor(duration));
        // With step 9, duration 100 and interval 20, the buff lasts (100 + 8) / 9 = 12 frames and
        // an interval takes 28 / 9 = 3. The last frame has no tick, which leaves 11 / 3 = 3 ticks,
        // plus one at the start if `instant` is set. Without an interval there is one tick,
        // whatever `instant` says.
        CHECK(ticks == (interval == 0 ? 1 : row.instant + (framesFor(duration) - 1) / framesFor(interval)));
    }
}

TEST_CASE("buffs: one that is given again before each tick still ticks") {
    Skirmish skirmish(R"("buffs": {"1": {"duration": 2, "interval": 1, "tickEvents": [1]}})");
    Skirmisher& hero = skirmish.Add();
    int ticks = 0;
    skirmish.battle.scripts[1] = [&](Actor&) { ++ticks; };
    // The buff is given again after 0.9 s, just short of its 1 s interval. If that restarted the
    // interval, no tick would come; as it must not, the 90 frames, or 9 s, hold 9 ticks. They also
    // outlast the duration of 2 s, so each repeat has to renew the lifetime.
    for (int i = 0; i < 10; ++i) {
        hero.Buff(1);
        skirmish.Run(9);
    }
    CHECK(ticks == 9);
}

TEST_CASE("buffs: attributes equal the sum over the live buffs, and are as before when all are gone") {
    Skirmish skirmish(R"("buffs": {
        "1": {"duration": 1.3, "maxLayer": 3, "attributes": [{"value": 10}]},
        "2": {"duration": 2.1, "interval": 0.4, "attributes": [{"value": -3}, {"value": 500, "valueType": 2}]},
        "3": {"group": 1, "priority": 1, "attributes": [{"value": 2500, "valueType": 2}], "effects": [6]},
        "4": {"group": 1, "priority": 2, "duration": 0.7, "attributes": [{"value": 7}, {"type": 0, "value": 500}]},
        "5": {"hitFinish": 2, "attributes": [{"type": 1, "value": 100}, {"type": 99, "value": 1}]}})");
    Skirmisher& hero = skirmish.Add();
    std::mt19937 random(2);

    for (int frame = 0; frame < 400; ++frame) {
        const uint32_t id = 1 + random() % 5;
        // Gives, dispels and hits come at random and may fall in the same frame, so buffs overlap,
        // stack, replace each other in group 1 and end early in many orders.
        if (random() % 3 == 0) hero.Buff(id);
        if (random() % 12 == 0) hero.EndBuffer(id, 1, true, 0, 0);
        if (random() % 6 == 0) hero.OnHited(nullptr, EDamageType::MagicDamage, 1);
        skirmish.Run(1);

        // Recomputes the attack from the buffs that are live now, without using earlier frames, so
        // a change that is applied twice or not taken back shows up as a difference.
        double value = 0, rate = 0;
        for (const auto& [key, buff] : hero.Agent().GetBufferData())
            for (const BuffRow::Attribute& entry : skirmish.battle.tables.buffs[key].attributes)
                if (entry.type == EBuffAttrType::Attack)
                    (entry.valueType == EValueType::Rate ? rate : value) +=
                        entry.value * buff->layer * buff->tick_count;
        // Rates are in ten-thousandths and apply to the base of 100, while flat values are added
        // afterwards. Three layers of buff 1 with a tick count of 1 give 30, and buff 3 gives 25%,
        // so the two together make 100 * 1.25 + 30 = 155.
        REQUIRE(hero.Attack().ToDouble() == doctest::Approx(100 * (1 + rate / 10000) + value).epsilon(0.001));
        REQUIRE(hero.Pools().max_hp == (hero.GetBuffer(4) ? 1500 : 1000));
        REQUIRE(hero.HasBuffEffect(EBuffEffectBit::Silence) == (hero.GetBuffer(3) != nullptr));
    }

    // No row names a `buffType`, so one call for the default type is expected to reach them all.
    // The frame after it lets the ended buffs be removed before the totals are compared.
    hero.StopBuffers(EBuffType::Buff, 0, true, 0, 0);
    skirmish.Run(1);
    CHECK(hero.Attack() == 100);
    CHECK(hero.Pools().hp == 1000);
    CHECK(hero.Pools().max_sp == 100);
    CHECK(hero.Pools().sp == 50);
    CHECK(std::ranges::count(skirmish.battle.buffs, '+') == std::ranges::count(skirmish.battle.buffs, '-'));
}

TEST_CASE("buffs: each ends once, whatever its start, tick or end does to its owner") {
    const std::pair<const char*, std::function<void(Actor&)>> deeds[] = {
        {"kills", [](Actor& owner) { owner.GetActorParameter()->DoHpDrop(5000); }},
        {"clears the buffs", [](Actor& owner) { owner.GetActorAgent()->ClearBuffer(); }},
        {"replaces the agent", [](Actor& owner) { owner.SetActorAgent(Create<SkirmishAgent>()); }},
        {"clears the world", [](Actor& owner) { owner.GetWorld()->Clear(); }},
        {"resets the actor", [](Actor& owner) { owner.ResetFlag(); }},
        {"gives the buff again", [](Actor& owner) { owner.BeginBuffer(2, 1, nullptr, nullptr); }},
    };
    Skirmish skirmish(R"("buffs": {"1": {"duration": 0.5, "interval": 0.2}, "3": {"duration": 0.5, "interval": 0.2},
        "2": {"duration": 0.5, "interval": 0.2, "startEvents": [1], "tickEvents": [2], "endEvents": [3]}})");

    // Each deed is tried at the start, at a tick and at the end of buff 2, whose events are
    // numbered 1, 2 and 3 in that order.
    for (const auto& deed : deeds)
        for (int when : {1, 2, 3}) {
            INFO(std::string(deed.first), " at ", when);
            bool isDone = false;
            for (int event : {1, 2, 3})
                skirmish.battle.scripts[event] = [&, event](Actor& owner) {
                    // The flag limits the deed to one time. Otherwise giving the buff again at its
                    // end would start a new one at each end, and the chain would not stop.
                    if (event == when && !std::exchange(isDone, true)) deed.second(owner);
                };

            std::vector<Ref<BufferState>> created;
            // Counted by life id and not by address, because a later buff could be given the
            // address of one that is gone.
            std::map<LifeId, int> ends;
            skirmish.battle.onCreateBuff = [&](BufferState& buff) { created.push_back(&buff); };
            skirmish.battle.onEndBuff = [&](BufferState& buff) { ++ends[buff.Life()]; };

            Skirmisher& hero = skirmish.Add();
            // Buff 2 comes last for two reasons: the other two are then live when its start event
            // fires, and that event may clear the world, after which `hero` must not be used.
            for (uint32_t id : {1, 3, 2}) hero.Buff(id);
            // These 1.2 s cover two lifetimes of 0.5 s, enough for a buff that is given again at
            // its end.
            skirmish.Run(12);

            CHECK(isDone);
            // A reference turns empty when its object is destroyed, so this shows that no buff is
            // left behind.
            for (const Ref<BufferState>& buff : created) CHECK(!buff);
            for (const auto& [buff, count] : ends) CHECK(count == 1);
            CHECK(ends.size() >= 2); // the end of the buff that frees the agent is not reported
            // Empties the world while `ends` and `created` still exist, since the callbacks hold
            // references to them.
            skirmish.battle.world()->Clear();
        }
}

TEST_CASE("buffs: admission by wards, groups, callbacks and the skill book") {
    Skirmish skirmish(
        R"("buffs": {"1": {"wards": [1], "wardCount": 2}, "2": {"wards": [1, 2], "wardCount": 1}, "3": {"effects": [1]},
        "4": {"group": 7, "priority": 5}, "5": {"group": 7, "priority": 5}, "6": {"group": 7, "priority": 6}})");
    Skirmisher& hero = skirmish.Add();
    // Both wards match effect 1, and a refusal is charged to each of them. The first attempt
    // leaves them at 1 and 0, the second at 0 and 0, and the third gets through. If just one ward
    // paid, there would be three refusals.
    hero.Buff(1);
    hero.Buff(2);
    CHECK(!hero.Buff(3));
    CHECK(!hero.Buff(3));
    CHECK(hero.Buff(3));
    skirmish.Run(1);
    CHECK(skirmish.TakeBuffLog() == "+1 +2 +3 -1 -2 ");

    // The replaced buff must not take the group's entry with it.
    hero.Buff(4);
    // An equal priority does not replace the buff that holds the group; buff 6, with 6 against 5,
    // does.
    CHECK(!hero.Buff(5));
    hero.Buff(6);
    skirmish.Run(1);
    CHECK(!hero.Buff(5));
    CHECK(skirmish.TakeBuffLog() == "+4 +6 -4 ");
    // The group is free at once, without a frame in between.
    hero.EndBuffer(6, 1, true, 0, 0);
    CHECK(hero.Buff(5));

    // The book's refusal also hides a stun that is already there: buff 3 is still live, so the
    // agent's mask query finds its effect while the actor's own query says no.
    hero.Book().canInterrupt = false;
    CHECK(!hero.Buff(1));
    CHECK(!hero.HasBuffEffect(EBuffEffectBit::Dizzy));
    CHECK(hero.Agent().IsBuffEffect(EffectMask(EBuffEffectBit::Dizzy)));

    hero.Book().canInterrupt = true;
    skirmish.battle.allowsBuffs = false;
    CHECK(!hero.Buff(1));
}

TEST_CASE("buffs: ending by id, type, group and effect respects count, dispel level and layers") {
    using End = std::function<bool(Skirmisher&)>;
    // The last argument is the number of layers to take, where 0 takes the whole buff. In the
    // calls by type and by effect, the second is the number of buffs to touch, with 0 for no
    // limit. So the type call with 2 and 1 takes a layer from buffs 1 and 2 and does not get to 3,
    // which gives "2011". A dispel level of 2 cannot end buff 3, whose level is 3. The mask 64
    // stands for effect 6.
    const struct {
        End end;
        bool result;
        const char* layers; // of the four buffs afterwards; 0 for one that has gone
    } cases[] = {
        {[](Skirmisher& hero) { return hero.EndBuffer(1, 1, true, 0, 1); }, true, "2111"},
        {[](Skirmisher& hero) { return hero.EndBuffer(1, 1, true, 0, 3); }, true, "0111"},
        {[](Skirmisher& hero) { return hero.EndBuffer(3, 1, true, 2, 0); }, false, "3111"},
        {[](Skirmisher& hero) { return hero.EndBuffer(9, 1, true, 0, 0); }, false, "3111"},
        {[](Skirmisher& hero) { return hero.StopBuffers(EBuffType::Debuff, 2, true, 0, 1); }, true, "2011"},
        {[](Skirmisher& hero) { return hero.StopBuffers(EBuffType::Debuff, 0, true, 2, 0); }, true, "0011"},
        {[](Skirmisher& hero) { return hero.StopBufferByGroup(4, 0, true, 0, 0); }, true, "3110"},
        {[](Skirmisher& hero) { return hero.StopEffectsBuffers(64, 0, true, 0, 0); }, true, "0111"},
        {[](Skirmisher& hero) { return hero.StopEffectsBuffers(64, 5, true, 3, 2); }, true, "1101"},
        {[](Skirmisher& hero) { return hero.Buff(5) != nullptr; }, true, "0010"},
    };
    Skirmish skirmish(R"("buffs": {"1": {"buffType": 4, "maxLayer": 3, "effects": [6]}, "2": {"buffType": 4},
        "3": {"buffType": 4, "dispelLevel": 3, "effects": [6]}, "4": {"group": 4, "dispelLevel": 2},
        "5": {"buffType": 6, "dispelLevel": 2, "effects": [0], "interval": 0.1}})");

    for (const auto& row : cases) {
        Skirmisher& hero = skirmish.Add();
        // Buff 1 is given four times but holds at most three layers, so a row starts from "3111".
        for (uint32_t id : {1, 1, 1, 1, 2, 3, 4}) hero.Buff(id);
        CHECK(row.end(hero) == row.result);
        // The frames let ended buffs go and give buff 5, which acts at its ticks, time to reach
        // its interval of 0.1 s.
        skirmish.Run(2);

        std::string layers;
        for (uint32_t id = 1; id <= 4; ++id)
            layers += std::to_string(hero.GetBuffer(id) ? hero.GetBuffer(id)->GetLayer() : 0);
        CHECK(layers == row.layers);
    }
}

TEST_CASE("buffs: a waiting buff does nothing until all its conditions are met") {
    Skirmish skirmish(
        R"("buffs": {"1": {"duration": 1, "waitsFor": [{"type": 2, "value": 30}], "attributes": [{"value": 50}]},
        "2": {"waitsFor": [{"type": 1}], "attributes": [{"type": 72, "value": 200}], "duration": 0.15},
        "3": {"waitsFor": [{"type": 4}, {"type": 3, "value": 8}]}, "4": {"group": 8}, "5": {"waitsFor": [{"type": 1}]}})");
    Skirmisher& hero = skirmish.Add();
    for (uint32_t id : {1, 2, 3}) hero.Buff(id);

    // This leaves exactly 30% of the HP, which does not yet meet the condition. The 2 s that
    // follow exceed the buff's duration of 1 s, so time spent waiting must not count towards it.
    // The next 10 points bring 29% and wake the buff within the drop itself, before another frame
    // runs.
    hero.Sheet().DoHpDrop(700);
    skirmish.Run(20);
    CHECK(hero.Attack() == 100);
    hero.Sheet().DoHpDrop(10);
    CHECK(hero.Attack() == 150);

    // The near-death buff saves it once, and heals.
    hero.Sheet().DoHpDrop(5000);
    CHECK(hero.Pools().hp == 1);
    skirmish.Run(10);
    // The saved actor has 1 HP and gets 200 from one tick. By now buff 1 has used up its second,
    // so the attack is back at 100.
    CHECK(hero.Pools().hp == 201);
    CHECK(hero.Attack() == 100);

    // The call meets one of two conditions, hence the false. It is remembered, though: once buff 4
    // brings group 8, no second call is needed.
    CHECK(!hero.OnActiveBuffCondition(hero.GetBuffer(3), EBuffActiveType::AICall, {}));
    skirmish.Run(1);
    CHECK(!hero.GetBuffer(3)->isActived());
    hero.Buff(4);
    skirmish.Run(1);
    CHECK(hero.GetBuffer(3)->isActived());

    // A buff that is dispelled while it waits is removed, and saves no actor.
    hero.Buff(5);
    hero.EndBuffer(5, 1, true, 0, 0);
    skirmish.Run(1);
    CHECK(!hero.GetBuffer(5));
}

TEST_CASE("buffs: a buff that a poison's damage wakes still reaches the pools") {
    Skirmish skirmish(R"("buffs": {"1": {"duration": 0.15, "attributes": [{"type": 72, "value": -800}]},
        "2": {"waitsFor": [{"type": 2, "value": 50}], "attributes": [{"type": 1, "value": 100}]}})");
    Skirmisher& hero = skirmish.Add();
    hero.Buff(2);
    hero.Buff(1);
    skirmish.Run(2);
    // Buff 1 takes 800 HP, which drops the actor below the 50% that buff 2 waits for, so buff 2
    // wakes while the first is still being handled. The SP going from 50 to 100 shows that its
    // change was not lost.
    CHECK(hero.Pools().hp == 200);
    CHECK(hero.Pools().sp == 100);
}

TEST_CASE("buffs: a lower maximum keeps the share of HP, but leaves a living actor at least 1") {
    Skirmish skirmish(R"("buffs": {"1": {"attributes": [{"type": 0, "value": -600}]}})");
    // A maximum of 400 instead of 1000 turns 500 HP into 200. One HP would become 0.4, and
    // rounding that down would kill the actor, so 1 stays.
    for (const auto& [before, after] : {std::pair(500, 200), std::pair(1, 1)}) {
        Skirmisher& hero = skirmish.Add();
        hero.Pools().hp = before;
        hero.Buff(1);
        skirmish.Run(1);
        CHECK(hero.Pools().hp == after);
    }
}

TEST_CASE("buffs: the maximum HP follows a new level, and one that comes and goes costs nothing") {
    Skirmish skirmish(
        R"("buffs": {"1": {"duration": 0.25, "attributes": [{"type": 0, "valueType": 2, "value": 1000}]}})");
    Skirmisher& hero = skirmish.Add();
    // 333 does not scale evenly: with 10% more it is 366.3. Rounding on the way up and down would
    // add up over the 20 rounds if the old share were not kept.
    hero.Pools().hp = 333;
    for (int i = 0; i < 20; ++i) {
        hero.Buff(1);
        skirmish.Run(5);
    }
    CHECK(hero.Pools().hp == 333);

    // Edits the row that the hero was spawned from; the new level makes the actor read it again.
    // The share of 333 in 1000 becomes 666 in 2000.
    skirmish.rows.back().attributes.MaxHp = 2000;
    hero.Sheet().SetLevel(2, true);
    skirmish.Run(1);
    CHECK(hero.Pools().max_hp == 2000);
    CHECK(hero.Pools().hp == 666);
}

TEST_CASE("buffs: a shield and its buff end together") {
    Skirmish skirmish(R"("buffs": {"1": {"buffType": 5, "duration": 1}, "2": {"interval": 0.1}})");
    // The shield is down to 60 when these run, so the first two use it up exactly and the HP stay
    // full. The last one waits: 2 frames before, 7 here and 1 after make up the buff's 1 s.
    const std::function<void(Skirmisher&)> endings[] = {[](Skirmisher& hero) { hero.Sheet().DoHpDrop(60); },
        [](Skirmisher& hero) { hero.Sheet().DoShieldDrop(60); },
        [](Skirmisher& hero) { hero.EndBuffer(1, 1, true, 0, 0); }, [&](Skirmisher&) { skirmish.Run(7); }};

    for (const auto& end : endings) {
        Skirmisher& hero = skirmish.Add();
        hero.Buff(1);
        hero.Sheet().AppendShield(100);
        hero.Sheet().DoHpDrop(40);
        skirmish.Run(2);
        REQUIRE(hero.Pools().shield == 60);

        end(hero);
        skirmish.Run(1);
        CHECK(!hero.Sheet().IsShielded());
        CHECK(!hero.GetBuffer(1));
        CHECK(hero.Pools().hp == 1000);
    }

    // Other buffs do not touch a shield that no buff has given.
    Skirmisher& hero = skirmish.Add();
    hero.Sheet().AppendShield(100);
    hero.Buff(2);
    skirmish.Run(5);
    CHECK(hero.Pools().shield == 100);
}

TEST_CASE("buffs: what a buff does once is not repeated by the ticks of another") {
    using enum EBuffAttrType;
    // The values are those after ten ticks of buff 2. A loss of 50 that each tick repeated would
    // empty the 500 HP, whereas done once it leaves 450. Stealing 10 attack moves the owner to 90
    // and the giver to 110.
    const struct {
        EBuffType type;
        BuffRow::Attribute entry;
        int hp, sp, attack, giverAttack;
    } cases[] = {{EBuffType::Buff, {CurHp, -50}, 450, 0, 100, 100}, {EBuffType::Buff, {CurHp, 50}, 550, 0, 100, 100},
        {EBuffType::Buff, {InitSp, 10}, 500, 10, 100, 100}, {EBuffType::Steal, {Attack, 10}, 500, 0, 90, 110},
        {EBuffType::Steal, {CurHp, 50}, 450, 0, 100, 100},
        {EBuffType::AttrTransfer, {Attack, 5, EValueType::Value, 5}, 500, 0, 105, 95}};
    Skirmish skirmish(R"("buffs": {"1": {"duration": 10, "instant": true},
        "2": {"duration": 10, "interval": 0.1, "attributes": [{"type": 3, "value": 1}]}})");

    for (const auto& row : cases) {
        CAPTURE(&row - cases);
        // The table row is rewritten before the buff is given, so one id serves for each case.
        skirmish.battle.tables.buffs[1].buffType = row.type;
        skirmish.battle.tables.buffs[1].attributes = {row.entry};
        Skirmisher &owner = skirmish.Add(), &giver = skirmish.Add();
        owner.Pools().hp = 500;
        owner.Pools().sp = 0;
        owner.Buff(2);
        owner.Buff(1, &giver);
        skirmish.Run(10);

        CHECK(owner.Pools().hp == row.hp);
        CHECK(owner.Pools().sp == row.sp);
        CHECK(owner.Attack() == row.attack);
        CHECK(giver.Attack() == row.giverAttack);
    }
}

TEST_CASE("buffs: an event that throws costs neither the other buffs nor the next ones") {
    Skirmish skirmish(R"("buffs": {"1": {"duration": 3, "interval": 1, "tickEvents": [1]},
        "2": {"duration": 3, "interval": 1, "tickEvents": [2]}, "3": {"endEvents": [1]}})");
    Skirmisher& hero = skirmish.Add();
    int ticks = 0;
    // The test does not catch this, so an exception that left the battle's own update would fail
    // the case at `Run`.
    skirmish.battle.scripts[1] = [](Actor&) { throw std::runtime_error("no such row"); };
    skirmish.battle.scripts[2] = [&](Actor&) { ++ticks; };

    for (uint32_t id : {1, 2}) hero.Buff(id);
    skirmish.Run(50);
    // The ticks come at 1 s and 2 s; at 3 s the buff ends instead.
    CHECK(ticks == 2);
    CHECK(skirmish.TakeBuffLog() == "+1 +2 -1 -2 ");

    hero.Buff(3);
    // Here the end event throws during the clearing, and the agent must still be able to take the
    // same buff afterwards.
    hero.Agent().ClearBuffer();
    CHECK(hero.Buff(3));
}

TEST_CASE("buffs: a negative regeneration drains the pools to 0, and kills") {
    Skirmish skirmish(R"("buffs": {"1": {"attributes": [{"type": 4, "value": -100}, {"type": 5, "value": -30}]}})");
    Skirmisher& hero = skirmish.Add();
    hero.Buff(1);
    // The numbers fit a loss per second: 5 s take 500 of 1000 HP, but 150 SP from a pool of 50,
    // which has to stop at 0. After 15 s the HP are used up as well.
    skirmish.Run(50);
    CHECK(hero.Pools().sp == 0);
    CHECK(!hero.IsKilled());
    skirmish.Run(100);
    CHECK(hero.Pools().hp == 0);
    CHECK(hero.IsKilled());
}

TEST_CASE("buffs: death ends all but those that outlast it, and a revival uses one up") {
    Skirmish skirmish(R"("buffs": {"1": {}, "2": {"dieKeep": true, "attributes": [{"value": 5}]},
        "3": {"dieKeep": true, "effects": [5]}, "4": {"attackFinish": 2}})");
    Skirmisher& hero = skirmish.Add();
    for (uint32_t id : {1, 2, 3, 4}) hero.Buff(id);
    skirmish.TakeBuffLog();
    for (EDamageType type : {EDamageType::AttackDamage, EDamageType::Cure, EDamageType::MagicDamage}) {
        // Buff 4 ends with the second attack that counts. It is still live before the third call,
        // so the cure in between was not counted.
        CHECK(!hero.GetBuffer(4)->end);
        hero.OnAttacked(nullptr, type, 1);
    }
    skirmish.Run(1);

    hero.Sheet().DoHpDrop(1000);
    CHECK(!hero.Buff(1));
    // Buff 4 went in the frame before, and buff 1 went with the death. Buffs 2 and 3 are kept, and
    // the dead actor takes no new one.
    CHECK(skirmish.TakeBuffLog() == "-4 -1 ");
    skirmish.Run(15);
    CHECK(hero.Pools().hp == 1000);
    // Buff 2 has lasted through death and revival, while buff 3 was spent on the revival, as the
    // log then shows.
    CHECK(hero.Attack() == 105);
    CHECK(skirmish.TakeBuffLog() == "-3 ");
}

TEST_CASE("buffs: a moved buff keeps its level and the time that it has left") {
    Skirmish skirmish(R"("buffs": {"1": {"duration": 2}})");
    Skirmisher &hero = skirmish.Add(), &other = skirmish.Add(1, {5, 0, 0});
    hero.BeginBuffer(1, 6, nullptr, nullptr);
    // The argument is a share of the lifetime: 2 s become 3 s. One second is used up before the
    // move, so 20 frames are left, and the buff must be there after 19 and gone after one more.
    hero.Agent().AdjustBuffLifeTime(0.5f);
    skirmish.Run(10);

    CHECK(!hero.TranslateBuffer(2, &other));
    CHECK(hero.TranslateBuffer(1, &other));
    skirmish.Run(19);
    CHECK(!hero.GetBuffer(1));
    CHECK(other.GetBuffer(1)->level == 6);
    skirmish.Run(1);
    CHECK(!other.GetBuffer(1));
}

TEST_CASE("buffs: one that loses its whole lifetime ends, and does not become endless") {
    Skirmish skirmish(R"("buffs": {"1": {"duration": 1}, "2": {}})");
    Skirmisher& hero = skirmish.Add();
    hero.BeginBuffer(1, 1, nullptr, nullptr);
    hero.BeginBuffer(2, 1, nullptr, nullptr);
    // Takes away the full share, which leaves 0 s. A row without a duration means endless, as for
    // buff 2, so the two cases must not be confused.
    hero.Agent().AdjustBuffLifeTime(-1);
    skirmish.Run(1);
    CHECK(!hero.GetBuffer(1));
    CHECK(hero.GetBuffer(2));
}

TEST_CASE("buffs: each control effect bars what it should, and chooses an action") {
    using enum EBuffEffectBit;
    using Action = EActionStateType;
    // Pairs show how effects combine. HardBody next to Dizzy makes the owner a target again and
    // drops the dizzy action, and HitFly wins over Enwind when the action is chosen. Frozen bars
    // attack and movement without choosing an action.
    const struct {
        std::vector<EBuffEffectBit> effects;
        const char* may; // attack, move, be locked on to, change lanes, jump
        Action action;
    } cases[] = {{{Silence}, "11111", Action::None}, {{Dizzy, Stiff}, "00011", Action::Dizzy},
        {{Dizzy, HardBody}, "00111", Action::None}, {{Frozen}, "00111", Action::None},
        {{HitFly, Enwind}, "00100", Action::Fly01Hurt}, {{Enwind}, "10100", Action::Enwind},
        {{Exhaustion}, "11111", Action::Exhaustion}, {{Repulse}, "00111", Action::BackHurt},
        {{Imprison}, "00101", Action::Imprison}, {{Revive}, "11011", Action::None}};
    Skirmish skirmish(R"("buffs": {"1": {}})");

    for (const auto& row : cases) {
        skirmish.battle.tables.buffs[1].effects = row.effects;
        Skirmisher& hero = skirmish.Add();
        hero.Buff(1);

        // The rules are listed in the order of the columns in `may`; change both together.
        std::string may;
        for (auto rule :
            {BuffUtil::CanDoSkill, BuffUtil::CanDoMove, BuffUtil::CanLockHit, BuffUtil::CanDoRoad, BuffUtil::CanDoJump})
            may += rule(&hero) ? '1' : '0';
        CHECK(may == row.may);
        CHECK(BuffUtil::GetBuffEffectAction(&hero) == row.action);
    }
}

TEST_CASE("buffs: the rules respect an effect that only the game's agent reports") {
    Skirmish skirmish(R"("buffs": {})");
    Skirmisher& hero = skirmish.Add();
    // Makes sure that the later refusal comes from the new agent and not from the actor's starting
    // state.
    REQUIRE(BuffUtil::CanDoMove(&hero));
    hero.SetActorAgent(Create<DizzyAgent>());
    CHECK(!BuffUtil::CanDoMove(&hero));
    CHECK(BuffUtil::GetBuffEffectAction(&hero) == EActionStateType::Dizzy);
}

TEST_CASE("buffs: an actor is dizzy until its last stun ends") {
    Skirmish skirmish(R"("buffs": {"1": {"duration": 0.5, "effects": [1]}, "2": {"duration": 1, "effects": [1]}})");
    Skirmisher& hero = skirmish.Add();
    hero.Buff(1);
    hero.Buff(2);

    // At 0.9 s the first stun has been over for some time, and the second has one frame left. The
    // end of the first must not release the actor.
    skirmish.Run(9);
    CHECK(hero.GetCurrentActionStateType() == EActionStateType::Dizzy);
    skirmish.Run(1);
    CHECK(hero.GetCurrentActionStateType() == EActionStateType::Idle);
}

TEST_CASE("buffs: only the end of a control effect ends the action that its owner plays") {
    Skirmish skirmish(
        R"("buffs": {"1": {"duration": 0.5, "attributes": [{"value": 5}]}, "2": {"duration": 0.5, "effects": [4]}})",
        R"({"id": 20, "name": "thrown", "type": 65, "duration": 3})");
    for (uint32_t buff : {1, 2}) {
        CAPTURE(buff);
        Skirmisher& actor = skirmish.Add();
        skirmish.Run(2);
        actor.Buff(buff);
        actor.StartActionByName("thrown", 0, 1, true);
        // After 1 s the buff of 0.5 s is gone, but the action of 3 s would still be playing, so
        // its absence means that the end of the buff cut it short.
        skirmish.Run(10);
        CHECK((actor.GetCurrentActionState()->GetCore()->name == "thrown") == (buff == 1));
    }
}

TEST_CASE("buffs: a detonation hurts at each skill but the plain attack, while its giver lives") {
    Skirmish skirmish(R"("skills": {"1": {"tag": 1}, "2": {"tag": 1, "skillType": 0}},
        "buffs": {"1": {"effects": [22], "attributes": [{"type": 68, "value": 5000, "valueType": 2}]}})");
    Skirmisher& hero = skirmish.Add();
    // Set after the hero was added, so just the giver has 40 attack, which tells whose attack the
    // damage uses.
    skirmish.row.attributes.Attack = 40;
    Skirmisher& giver = skirmish.Add(1, {5, 0, 0});
    hero.Buff(1, &giver);
    auto hpAfter = [&](uint32_t skill) {
        // Eight frames leave room for the cast of half a second to finish before the next skill is
        // queued.
        hero.Book().AddCommand(&hero.Learn(skill), false);
        skirmish.Run(8);
        return hero.Pools().hp;
    };

    CHECK(hpAfter(2) == 1000);
    // The loss is 150% of the giver's attack: 40 * 1.5 = 60. A killed giver causes none. With the
    // target group changed, the hero's own 100 counts, giver alive or not, and 940 - 150 = 790.
    CHECK(hpAfter(1) == 940);
    giver.SetKilled(true);
    CHECK(hpAfter(1) == 940);
    hero.GetBuffer(1)->targetGroupType = EBuffGroupType::Targeter;
    CHECK(hpAfter(1) == 790);
}

TEST_CASE("buffs: effect and material show while the buff lasts, and not if they arrive after it") {
    Skirmish skirmish(
        R"("buffs": {"1": {"duration": 2, "effect": "Assets/Spark.prefab", "slot": "hand", "material": "Assets/Ice.mat"}})");
    skirmish.row.model = Skirmish::Model;
    Skirmisher& hero = skirmish.Add();
    skirmish.Run(10);
    auto isBlue = [&] { return hero.ShownColor().b > 0.5f; };

    // Clears the buff before its effect and material have loaded, so both arrive when nothing
    // wants them any more.
    hero.Buff(1);
    hero.Agent().ClearBuffer();
    skirmish.Run(15);
    CHECK(!isBlue());

    hero.Buff(1);
    skirmish.Run(15);
    CHECK(isBlue());
    // The hero stands at the origin and the slot is the model's hand, 1 above it.
    CHECK(Skirmish::SparkPlaces() == "(0, 1, 0) ");
    skirmish.Run(15);
    CHECK(!isBlue());
    CHECK(FileSystemUtil::StatsInstanceCount(Skirmish::Spark) == 0);
}

TEST_CASE("buffs: the newest look shows, and the one before it returns") {
    Material& frost = Material::Make("frost");
    frost.Set("_Color", Color{0, 1, 1, 1});
    Skirmish skirmish(R"("buffs": {"1": {"duration": 2, "effects": [2]}, "2": {"duration": 0.5},
        "3": {"duration": 2, "material": "Assets/Ice.mat"}, "4": {"duration": 8, "material": "Assets/Moss.mat"}})");
    // This callback is global and refers to `frost`, so it is cleared below before that material
    // is destroyed.
    ConfigUtil::OnBuffEffectFunc = {
        &skirmish.battle, [&frost](EBuffEffectBit effect, Material*& material, std::string&) {
            if (effect == EBuffEffectBit::Frozen) material = &frost;
            return material != nullptr;
        }};
    skirmish.row.model = Skirmish::Model;

    const Color skin = Color::Red, blue{0, 0, 1, 1}, green{0, 1, 0, 1}, icy{0, 1, 1, 1};
    // The steps in `shown` add up. For the shorter look over the longer, Ice comes at 0.5 s and
    // lasts until 2.5 s: blue at 1.5 s, green again at 3.5 s, and skin at 9.5 s, as Moss ended at
    // 8 s.
    const struct {
        const char* what;
        uint32_t first;
        int delay; // in steps of 0.1 s
        uint32_t second;
        std::vector<std::pair<int, Color>> shown; // after so many further steps
    } cases[] = {
        {"a buff without a look", 1, 10, 2, {{8, icy}, {12, skin}}},
        {"the same freeze", 1, 10, 1, {{15, icy}, {15, skin}}},
        {"a longer look over a shorter", 3, 5, 4, {{7, green}, {20, green}, {65, skin}}},
        {"a shorter look over a longer", 4, 5, 3, {{10, blue}, {20, green}, {60, skin}}},
        {"a freeze over a look", 4, 5, 1, {{10, icy}, {20, green}, {60, skin}}},
        {"a freeze over a look that still loads", 4, 0, 1, {{10, icy}, {20, green}, {60, skin}}},
    };
    for (auto& test : cases) {
        CAPTURE(test.what);
        Skirmisher& hero = skirmish.Add();
        // Lets the model arrive first, so the delays below are measured from a model that is
        // already shown.
        skirmish.Run(10);
        hero.Buff(test.first);
        skirmish.Run(test.delay);
        hero.Buff(test.second);
        for (const auto& [steps, color] : test.shown) {
            CAPTURE(steps);
            skirmish.Run(steps);
            CHECK(hero.ShownColor() == color);
        }
        hero.SetDestroy();
    }
    ConfigUtil::OnBuffEffectFunc = nullptr;
    DestroyNow(&frost);
}

TEST_CASE("buffs: the look of a buff that another one gives at its start is the newer one") {
    Skirmish skirmish(
        R"("buffs": {"1": {"material": "Assets/Ice.mat", "startEvents": [7]}, "2": {"material": "Assets/Moss.mat"}})");
    // The cast holds because the test framework creates each actor as a Skirmisher.
    skirmish.battle.scripts[7] = [](Actor& actor) { static_cast<Skirmisher&>(actor).Buff(2); };
    skirmish.row.model = Skirmish::Model;
    Skirmisher& hero = skirmish.Add();
    skirmish.Run(10);
    hero.Buff(1);
    skirmish.Run(15);
    // Buff 2 begins while buff 1 is still in its start, so buff 1 must not cover it with its own
    // look once the event returns.
    CHECK(hero.ShownColor() == Color::Green);
}

TEST_CASE("buffs: a look returns with its model, and stays above an older effect that comes up again") {
    Material &frost = Material::Make("frost"), &stone = Material::Make("stone");
    Skirmish skirmish(R"("buffs": {"1": {"duration": 1, "effects": [2]}, "2": {"duration": 9, "effects": [11]},
        "3": {"duration": 4, "material": "Assets/Ice.mat"}})");
    ConfigUtil::OnBuffEffectFunc = {&skirmish.battle, [&](EBuffEffectBit effect, Material*& material, std::string&) {
                                        if (effect == EBuffEffectBit::Frozen) material = &frost;
                                        if (effect == EBuffEffectBit::Stiff) material = &stone;
                                        return material != nullptr;
                                    }};
    skirmish.row.model = Skirmish::Model;
    Skirmisher& hero = skirmish.Add();
    skirmish.Run(10);
    // From oldest to newest these are stone for 9 s, frost for 1 s and Ice for 4 s. After 2 s the
    // frost is gone and stone is the leading effect again, yet Ice is newer and must stay on top.
    for (uint32_t id : {2, 1, 3}) hero.Buff(id);
    skirmish.Run(20);
    const Color blue{0, 0, 1, 1};
    CHECK(hero.ShownColor() == blue);

    // The pool hands out the same instance again.
    AInstanceAble* model = hero.GetObjectAble();
    hero.SetObjectAble(nullptr);
    Ref<AInstanceAble> spawned;
    FileSystemUtil::SpawnInstance(Skirmish::Model, true)->OnCallback = {
        &skirmish.battle, [&](InstanceOperiaon& request) { spawned = request.pPoolAble; }};
    skirmish.Run(1);
    // Without the same instance, the case would not show that a look is put back on a model that
    // had been given up.
    REQUIRE(spawned.Get() == model);
    hero.SetObjectAble(model);
    // This brings the time to 3.1 s, still within the 4 s of the Ice buff.
    skirmish.Run(10);
    CHECK(hero.ShownColor() == blue);

    // Cleared first, because the callback refers to both materials.
    ConfigUtil::OnBuffEffectFunc = nullptr;
    DestroyNow(&frost);
    DestroyNow(&stone);
}
