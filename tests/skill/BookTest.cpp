/*
 * Checks how a skill book queues, times, pays for and performs skills, by running small battles
 * and comparing what they leave behind. A test writes its skills, buffs and action states as JSON
 * into a Skirmish, adds actors, teaches them skills with Learn and makes requests through the
 * Book. The results are read from the used log, the Queue string, the actor's pools and its
 * current state. A frame of Run is 0.1 s, as a speed of 4 covers 4 units in ten of them, so 0.3 s
 * in the JSON means three frames.
 */
#include "actor/ConfigUtil.h"
#include "Allocations.h"
#include "skill/Skirmish.h"

#include <random>

using namespace morvane;

TEST_CASE("book: the queue holds four skills, and a full one loses its head") {
    Skirmish skirmish(
        R"("skills": {"1": {}, "2": {}, "3": {}, "4": {}, "5": {}, "6": {"skillType": 5}, "7": {"skillType": 4}})");
    Skirmisher& hero = skirmish.Add();
    for (uint32_t id = 1; id <= 7; ++id) hero.Learn(id);

    // Each row builds on the queue left by the one before, so their order matters. Asking again
    // for a queued skill never doubles it: without bHead nothing changes, with it the skill moves
    // to the front. When four are held, 5 pushes out the head 2, and 6, whose skillType is 5,
    // takes the front from 3 even without bHead. Skill 7 has the passive skillType 4: it is
    // accepted, but does not show in the queue.
    const struct {
        uint32_t skill;
        bool bHead;
        const char* queue;
    } steps[] = {{1, false, "1 "}, {2, false, "1 2 "}, {3, true, "3 1 2 "}, {2, false, "3 1 2 "}, {2, true, "2 3 1 "},
        {7, true, "2 3 1 "}, {4, false, "2 3 1 4 "}, {5, false, "3 1 4 5 "}, {6, false, "6 1 4 5 "}};
    for (const auto& step : steps) {
        CHECK(hero.Book().CanSkill(step.skill, true, step.bHead));
        CHECK(hero.Book().Queue() == step.queue);
    }

    // One queued skill is performed in a frame, and then the passive ones. A removed skill never is.
    hero.Book().RemoveSkill(1);
    // The removal leaves 6, 4 and 5. The first frame performs 6 and then the passive 7, the next
    // two take 4 and 5, and the fourth has nothing left to do.
    skirmish.Run(4);
    CHECK(hero.Book().used == "6 7 4 5 ");
}

TEST_CASE("book: a queued skill is performed, dropped or deferred") {
    // An answer of 2 lets the skill be performed. With 1, a skill that has a state is dropped, but
    // one without is performed. With 0, a skill that has a state stays queued, but one without is
    // dropped.
    const struct {
        const char *name, *skill;
        int answer;
        const char *running, *used, *queue, *state;
    } cases[] = {
        {"starts its state", R"({"tag": 1})", 2, "idle", "1 ", "", "cast"},
        {"the default result drops it", R"({"tag": 1})", 1, "idle", "", "", "idle"},
        {"the game defers it", R"({"tag": 1})", 0, "idle", "", "1 ", "idle"},
        {"no state has its tag", R"({"tag": 9})", 1, "idle", "1 ", "", "idle"},
        {"without a state it cannot wait", R"({"tag": 9})", 0, "idle", "", "", "idle"},
        {"its state is for the air", R"({"tag": 2})", 2, "idle", "", "1 ", "idle"},
        {"no target", R"({"tag": 1, "lockType": 2})", 2, "idle", "", "", "idle"},
        {"waits for the running attack", R"({"tag": 1})", 2, "slam", "", "1 ", "slam"},
        {"a super skill does not", R"({"tag": 1, "skillType": 5})", 2, "slam", "1 ", "", "cast"},
        {"may start from a jump", R"({"tag": 9})", 2, "jump", "1 ", "", "jump"},
        {"a power skill may not", R"({"tag": 9, "skillType": 2})", 2, "jump", "", "1 ", "jump"},
    };
    Skirmish skirmish("", R"({"id": 4, "name": "dive", "type": 30, "tag": 2, "duration": 1},
        {"id": 5, "name": "slam", "type": 31, "tag": 3, "duration": 1}, {"id": 6, "name": "jump", "type": 16, "duration": 1})");

    for (const auto& row : cases) {
        INFO(std::string(row.name));
        // The rows share the action states but not the skill, so the world is emptied and skill 1
        // is read anew before the next actor learns it.
        skirmish.battle.world()->Clear();
        REQUIRE(skirmish.battle.tables.Read(std::string(R"({"skills": {"1": )") + row.skill + "}}"));
        Skirmisher& hero = skirmish.Add();
        hero.Book().used.clear();
        hero.Book().answer = row.answer;
        hero.StartActionByName(row.running, 0, 1, true);
        hero.Book().AddCommand(&hero.Learn(1), false);
        // One frame is enough for the book to decide. A skill that is still queued was held back,
        // and one that is neither queued nor used was dropped.
        skirmish.Run(1);

        CHECK(hero.Book().used == row.used);
        CHECK(hero.Book().Queue() == row.queue);
        CHECK(hero.GetCurrentActionState()->GetCore()->name == row.state);
    }
}

TEST_CASE("book: a skill that is performed beside a run does not stop it") {
    Skirmish skirmish(
        R"("skills": {"1": {"tag": 2}})", R"({"id": 4, "name": "run", "type": 1, "duration": 1, "loop": 0},
        {"id": 5, "name": "shoot", "type": 31, "tag": 2, "duration": 0.5, "bOverride": true})");
    Skirmisher& hero = skirmish.Add();
    hero.StartActionByName("run");
    hero.SetSpeedXZ(0, 4);
    hero.Book().AddCommand(&hero.Learn(1), false);
    skirmish.Run(1);
    REQUIRE(hero.Book().used == "1 ");
    const FVector3 before = hero.GetPosition();
    // The shot lasts 0.5 s, so these ten frames cover the time beside it and the time after its
    // end. The tolerance is 0.01 * (1 + 4) = 0.05, less than the 0.4 units of a single frame, so
    // even one frame without speed fails.
    skirmish.Run(10);
    CHECK((hero.GetPosition() - before).z.ToDouble() == doctest::Approx(4).epsilon(0.01));
}

TEST_CASE("book: a dash beside the main state lasts as long as its skill, also when a run begins") {
    const std::string dash = R"({"id": 5, "name": "dash", "type": 31, "tag": 2, "duration": 1, "bOverride": true, )",
                      push = R"("physic": {"bUseHorSpeed": true, "fHorSpeed": 4})";
    // The same push comes once as property data of the state and once as an event in it. Each
    // string also closes the brace that dash leaves open.
    for (const std::string& motion : {R"("action_property_data": [{)" + push + "}]}",
             R"("action_event_core": {"ActionStatePropertys": [{"property": {)" + push + "}}]}}"}) {
        CAPTURE(motion);
        Skirmish skirmish(R"("skills": {"1": {"tag": 2}})",
            R"({"id": 4, "name": "run", "type": 1, "duration": 1, "loop": 0}, )" + dash + motion);
        Skirmisher& hero = skirmish.Add();
        skirmish.Run(1);
        hero.Book().AddCommand(&hero.Learn(1), false);
        skirmish.Run(2);
        REQUIRE(hero.Book().used == "1 ");
        hero.StartActionByName("run");
        hero.SetSpeedXZ(0, 4);
        // The push goes along x and the run along z, so they can be measured apart. The dash moves
        // at 4 for 1 s, so x must stop near 4, though 20 frames of push would reach 8. The
        // tolerance of 0.1 * (1 + 4) = 0.5 leaves room for one frame of 0.4.
        skirmish.Run(20);
        CHECK(hero.GetPosition().x.ToDouble() == doctest::Approx(4).epsilon(0.1));
        CHECK(hero.GetPosition().z > 3);
    }
}

TEST_CASE("book: a runner that uses a skill in the air runs on where it lands") {
    Skirmish skirmish(
        R"("skills": {"1": {"tag": 2}})", R"({"id": 4, "name": "run", "type": 1, "duration": 1, "loop": 0},
        {"id": 5, "name": "stab", "type": 30, "tag": 2, "duration": 0.3})");
    Skirmisher& hero = skirmish.Add();
    // The idle type is what the actor falls back to, so the way out of the stab leads to running
    // and not to standing.
    hero.SetIdleType(EActionStateType::Run);
    hero.StartActionByName("run");
    hero.SetSpeed({0, 5, 4});
    hero.SetGroundType(EActorGroundType::Air);
    skirmish.Run(2);
    hero.Book().AddCommand(&hero.Learn(1), false);
    skirmish.Run(20);
    REQUIRE(hero.Book().used == "1 ");
    // The flight and the stab of 0.3 s must both be over here, so that the next ten frames measure
    // plain running at speed 4.
    const FVector3 before = hero.GetPosition();
    skirmish.Run(10);
    CHECK((hero.GetPosition() - before).z.ToDouble() == doctest::Approx(4).epsilon(0.01));
}

TEST_CASE("book: a power skill cancels an attack only inside its window and with a higher priority") {
    Skirmish skirmish(R"("skills": {"1": {"tag": 2, "skillType": 2, "triggers": [{"type": 1}]}})",
        R"({"id": 4, "name": "low", "type": 31, "tag": 3, "duration": 1, "cancle_begin": 0.3, "cancle_end": 0.6},
           {"id": 5, "name": "high", "type": 31, "tag": 4, "duration": 1, "cancle_priority": 5},
           {"id": 6, "name": "power", "type": 31, "tag": 2, "duration": 1, "cancle_priority": 5})");
    Skirmisher& hero = skirmish.Add();
    hero.Learn(1);

    // Equal priority is not enough: high and power both have 5. Against low, which sets none, only
    // the window stands in the way, as it opens at 0.3 s and the state has just begun. The refused
    // request still waits in the queue.
    hero.StartActionByName("high", 0, 1, true);
    CHECK(!hero.Book().CanPowerSkill(true, true));
    hero.StartActionByName("low", 0, 1, true);
    CHECK(!hero.Book().CanPowerSkill(true, true));
    CHECK(hero.Book().Queue() == "1 ");
    CHECK(hero.Book().used == "");

    // Four frames make 0.4 s, which lies between cancle_begin 0.3 and cancle_end 0.6.
    skirmish.Run(4);
    CHECK(hero.Book().CanPowerSkill(true, true));
    CHECK(hero.GetCurrentActionState()->GetCore()->name == "power");
}

TEST_CASE("book: under random requests, uses lie a cooldown apart and SP balances") {
    Skirmish skirmish(R"("skills": {
        "1": {"tag": 1, "cooldown": 0.8, "triggers": [{"type": 0}], "spGain": 7},
        "2": {"tag": 2, "cooldown": 2.5, "triggers": [{"type": 0}, {"type": 1}], "costs": [{"value": 12}]},
        "3": {"cooldown": 1.5, "initialCooldown": 4, "triggers": [{"type": 3, "chance": 50}], "spGain": 3},
        "4": {"tag": 1, "skillType": 5, "cooldown": 6, "triggers": [{"type": 1}], "costs": [{"value": 5}]}})",
        R"({"id": 4, "name": "chain", "type": 31, "tag": 2, "duration": 0.4,
            "action_event_core": {"Skills": [{"skillId": 3}, {"triggetTime": 0.2, "skillId": 2}]}})");
    // The maximum has to stay out of reach, because a gain cut off there would break the sum kept
    // below. Skill 1 fits at most 125 uses into 1000 frames, which bring 875 SP.
    skirmish.row.attributes.MaxSp = 100000;
    skirmish.row.attributes.InitSp = 500;
    skirmish.row.skills = {1, 2, 3, 4};
    Skirmisher& hero = skirmish.Add();

    int frame = 0, sp = 500;
    std::map<uint32_t, std::vector<int>> uses;
    // Keeps a second account of SP from the gains and costs in the JSON, indexed by skill id with
    // an unused entry for 0. A use that pays twice or not at all makes the comparison after that
    // frame fail.
    hero.Book().onUse = [&](Skill& skill) {
        uses[skill.nGuid].push_back(frame);
        sp += std::array{0, 7, -12, 3, -5}[skill.nGuid];
    };

    std::mt19937 random(3);
    // Requests come from buttons, from hits that fire skill 3 half of the time, and from the
    // events of chain, which play 3 and 2. The cooldown has to hold across all these sources.
    for (frame = 1; frame <= 1000; ++frame) {
        if (random() % 3 == 0) hero.Book().CanBtnSkill(1 + random() % 4, true, random() % 2 == 0);
        if (random() % 4 == 0) hero.OnHited(nullptr, EDamageType::AttackDamage, 1);
        skirmish.Run(1);
        REQUIRE(hero.Pools().sp == sp);
    }

    for (uint32_t id = 1; id <= 4; ++id) {
        CAPTURE(id);
        REQUIRE(uses[id].size() >= 10);
        // Rounds to the nearest frame, since a quotient such as 0.8 / 0.1 may land just below 8
        // and would be cut to 7. The ten uses required above keep the loop from passing with
        // nothing to compare; skill 4, at 60 frames, can reach 17 at most.
        const long cooldown = std::lround(skirmish.battle.tables.skills[id].cooldown / Skirmish::Step);
        for (size_t i = 1; i < uses[id].size(); ++i) REQUIRE(uses[id][i] - uses[id][i - 1] >= cooldown);
    }
    // The initial cooldown of 4 s is 40 frames.
    CHECK(uses[3][0] >= 40);
}

TEST_CASE("book: costs are checked and paid, and a use grants SP") {
    // hp and sp are what a forced use leaves of 800000 HP and 50 SP. Rates are in ten-thousandths:
    // CurHpRate 7500 takes 600000 of the current HP, MaxHpRate 7500 takes 750000 of the maximum. A
    // forced use also pays what it cannot afford, down to 0. The value 0xFFFFFFFF must stay a huge
    // unsigned cost, as a signed -1 would look affordable. The unknown type 9 costs nothing.
    const struct {
        ESkillCostType type;
        uint32_t value;
        bool isAffordable;
        int hp, sp;
    } costs[] = {{ESkillCostType::Sp, 50, true, 800000, 0}, {ESkillCostType::Sp, 51, false, 800000, 0},
        {ESkillCostType::Hp, 300, true, 799700, 50}, {ESkillCostType::CurHpRate, 7500, true, 200000, 50},
        {ESkillCostType::MaxHpRate, 7500, true, 50000, 50}, {ESkillCostType::MaxHpRate, 9000, false, 0, 50},
        {ESkillCostType::Hp, 0xFFFFFFFF, false, 0, 50}, {ESkillCostType(9), 5, true, 800000, 50}};

    Skirmish skirmish(R"("skills": {"1": {}, "2": {}})");
    skirmish.row.attributes.MaxHp = 1000000;
    for (const auto& cost : costs) {
        CAPTURE(cost.value);
        Skirmisher& hero = skirmish.Add();
        hero.Pools().hp = 800000;
        Skill& skill = hero.Learn(1);
        skill.costType = {cost.type};
        skill.costValue = {cost.value};

        CHECK(hero.Book().CanSkill(1, false, false) == cost.isAffordable);
        hero.Book().ForceDoSkill(1);
        skirmish.Run(1);
        CHECK(hero.Pools().hp == cost.hp);
        CHECK(hero.Pools().sp == cost.sp);
    }

    // A queued skill is dropped if another one has spent what it costs, unless it was forced.
    Skirmisher& miser = skirmish.Add();
    // Queueing checks the cost but does not pay it, so both skills pass with the same 50 SP. The
    // first use leaves 10, too little for the second when its turn comes.
    for (Skill* skill : {&miser.Learn(1), &miser.Learn(2)}) {
        skill->costType = {ESkillCostType::Sp};
        skill->costValue = {40};
        CHECK(miser.Book().CanSkill(skill->nGuid, true, false));
    }
    skirmish.Run(20);
    CHECK(miser.Book().used == "1 ");
    miser.Book().ForceDoSkill(2);
    skirmish.Run(20);
    CHECK(miser.Book().used == "1 2 ");

    Skirmisher& hero = skirmish.Add();
    Skill& skill = hero.Learn(1);
    skill.gainSpType = {ESpGainType::Value, ESpGainType::MaxRate, ESpGainType::CurRate, ESpGainType::MaxHpRate};
    skill.gainSpValue = {4, 1000, 2000, 5000};
    hero.Sheet().SetAttackSpcCoefficient(15000);
    hero.Book().SetTrigger(&skill);
    // The gains are 4 as a plain value, 10 as a tenth of the maximum and 10 as a fifth of the 50
    // held before; MaxHpRate adds nothing here. The coefficient 15000 stands for 1.5, so 24 become
    // 36 and the actor ends with 86.
    CHECK(hero.Pools().sp == 50 + (4 + 10 + 10) * 3 / 2);
}

TEST_CASE("book: cooldowns run in order, and follow buffs and the coefficient") {
    Skirmish skirmish(R"("skills": {"1": {"cooldown": 8, "initialCooldown": 0.4}},
        "buffs": {"1": {"attributes": [{"type": 57, "value": -2}]}})");
    skirmish.row.attributes.Quickness = 100;
    skirmish.row.attributes.Retard = 50;
    Skirmisher& hero = skirmish.Add();
    Skill& skill = hero.Learn(1);
    skill.trigger_config_cd = 0.2f;

    // The rate is the share of the cooldown that is left: after one frame 0.3 of 0.4 s.
    skirmish.Run(1);
    CHECK(skill.GetCDRate(&hero) == doctest::Approx(0.75));
    skirmish.Run(3);
    hero.Book().SetUsedCD(&skill);
    CHECK(skill.GetCDRate(&hero) == 0);
    // The trigger cooldown of 0.2 s runs first and the main one of 8 s after it, so 2.2 s leave
    // exactly 6. Side by side they would leave 5.8. This is also why the rate is 0 right after the
    // use.
    skirmish.Run(22);
    CHECK(skill.runingCD == 6);

    // Must be set before Buff creates the buff: the flag names the skill type whose cooldown the
    // buff's attribute changes.
    skirmish.battle.onCreateBuff = [](BufferState& buff) {
        buff.skillTypeCDFlag = 1 << static_cast<int>(ESkillType::Skill);
    };
    hero.Buff(1);
    ConfigUtil::SkillCDCoefficient = {1, 100, 1, 100, 0};
    hero.Book().SetUsedCD(&skill);
    // The buff takes 2 from the 8 s, Quickness 100 divides by 1 + 100 / 100 and Retard 50
    // multiplies by 1 + 50 / 100, which gives 4.5.
    CHECK(skill.max_cd == FFloat((8.0 - 2) / (1 + 1) * (1 + 0.5)));
}

TEST_CASE("book: a state with a cooldown event starts the cooldown itself") {
    Skirmish skirmish(
        R"("skills": {"1": {"tag": 2, "cooldown": 5, "triggers": [{"type": 0}], "costs": [{"type": 1, "value": 30}]}})",
        R"({"id": 4, "name": "charge", "type": 31, "tag": 2, "duration": 1,
            "action_event_core": {"SkillCDs": [{"triggetTime": 0.55}]}})");
    Skirmisher& hero = skirmish.Add();
    Skill& skill = hero.Learn(1);

    // The event is due at 0.55 s. After 0.4 s the skill has been paid for, 50 - 30 = 20 SP, but
    // its cooldown does not run yet.
    skirmish.Run(4);
    CHECK(hero.IsAttacking());
    CHECK(skill.runingCD == 0);
    CHECK(hero.Pools().sp == 20);
    skirmish.Run(30);
    CHECK(hero.Book().used == "1 ");
    CHECK(hero.Pools().sp == 20);
}

TEST_CASE("book: a use that throws is over") {
    Skirmish skirmish(R"("skills": {"1": {"skillType": 4}, "2": {"skillType": 4}, "3": {"tag": 1}})");
    skirmish.row.skills = {1, 2, 3};
    Skirmisher& hero = skirmish.Add();
    hero.Book().onUse = [](Skill& skill) {
        // Skills 1 and 3 throw. The passive 2 must still get its turn after 1 has failed, and 20
        // frames would show a failed use that is tried again.
        if (skill.configId != 2) throw std::runtime_error("no such row");
    };
    for (uint32_t id : {1, 2, 3}) hero.Book().ForceDoSkill(id);
    skirmish.Run(20);
    CHECK(hero.Book().used == "3 1 2 ");
}

TEST_CASE("book: each gate alone blocks a skill") {
    // Each row gets a new actor, so the blocks do not add up. The skill lock is different: it is
    // set on the game module and not taken back, so it has to stay last, or the REQUIRE of a later
    // row would fail.
    const std::pair<const char*, std::function<void(Skirmisher&, Skill&)>> gates[] = {
        {"not learned", [](Skirmisher&, Skill& skill) { skill.bLearned = false; }},
        {"used up", [](Skirmisher&, Skill& skill) { skill.triggerTimes = 0; }},
        {"trigger cooldown", [](Skirmisher&, Skill& skill) { skill.trigger_cd = 1; }},
        {"blocking effect", [](Skirmisher& hero, Skill&) { hero.Buff(1); }},
        {"forbidden type", [](Skirmisher& hero, Skill&) { hero.Buff(2); }},
        {"disabled", [](Skirmisher& hero, Skill&) { hero.EnableSkill(false); }},
        {"no AI", [](Skirmisher& hero, Skill&) { hero.EnableAI(false); }},
        {"dead", [](Skirmisher& hero, Skill&) { hero.SetKilled(true); }},
        {"skill lock", [](Skirmisher& hero, Skill&) { hero.GetGameModule()->SkillLock(true); }},
    };
    Skirmish skirmish(R"("skills": {"1": {"blockedBy": 64}}, "buffs": {"1": {"effects": [6]}, "2": {}})");
    // Buff 1 blocks through effect 6, as blockedBy 64 is 1 << 6, and gets another forbid flag than
    // buff 2, which has no effects and blocks by its flag alone.
    skirmish.battle.onCreateBuff = [](BufferState& buff) { buff.skillForbidFlags = buff.id == 2 ? 2 : 1; };

    for (const auto& [name, block] : gates) {
        Skirmisher& hero = skirmish.Add();
        Skill& skill = hero.Learn(1);
        REQUIRE(hero.Book().CanSkillLevel(1, 1, false, false));
        block(hero, skill);
        CHECK_MESSAGE(!hero.Book().CanSkill(1, false, false), std::string(name));
    }
}

TEST_CASE("book: hits, attacks and losses of HP fire their skills at the thresholds") {
    Skirmish skirmish(
        R"("skills": {"1": {"triggers": [{"type": 14, "value": 3}]}, "2": {"triggers": [{"type": 14, "value": 2}]},
        "3": {"triggers": [{"type": 12, "value": 2}]}, "4": {"triggers": [{"type": 10, "value": 30}]},
        "5": {"triggers": [{"type": 3, "chance": 0}]}})");
    skirmish.row.skills = {1, 2, 3, 4, 5};
    Skirmisher& hero = skirmish.Add();
    SkirmishBook& book = hero.Book();
    book.RemoveSkill(2); // the hits must still be counted for skill 1

    // The cure does not count, so skill 1 has seen two of its three hits. Skill 3 has one of two
    // attacks, and a loss of 690 from 1000 HP leaves 31 percent, just above the 30 of skill 4.
    // Skill 5 has a chance of 0 and stays silent.
    for (EDamageType type : {EDamageType::AttackDamage, EDamageType::Cure, EDamageType::MagicDamage})
        hero.OnHited(nullptr, type, 5);
    hero.OnAttacked(nullptr, EDamageType::AttackDamage, 5);
    hero.Sheet().DoHpDrop(690);
    CHECK(book.Queue() == "");

    hero.OnHited(nullptr, EDamageType::AttackDamage, 5);
    hero.OnAttacked(nullptr, EDamageType::AttackDamage, 5);
    hero.Sheet().DoHpDrop(10);
    // Skill 4 stands in front although its event came last.
    CHECK(book.Queue() == "4 1 3 ");

    book.ClearCommand();
    // The count starts anew once a skill has fired, so a single further hit is not enough.
    hero.OnHited(nullptr, EDamageType::AttackDamage, 5);
    CHECK(book.Queue() == "");
}

TEST_CASE("book: range and follower triggers look at the world") {
    Skirmish skirmish(R"("skills": {"20": {"triggers": [{"type": 20, "value": 50000}]},
        "21": {"triggers": [{"type": 21, "value": 50000}]}, "22": {"triggers": [{"type": 22}], "costs": [{"value": 999}]},
        "23": {"triggers": [{"type": 23, "value": 30000}]}})");
    skirmish.row.skills = {20, 21, 22, 23};
    Skirmisher &hero = skirmish.Add(), &leader = skirmish.Add(0, {0, 0, 8}), &enemy = skirmish.Add(1, {0, 0, 5});
    hero.Agent().leader = &leader;
    // The skill ids double as trigger types, so each skill is asked about its own trigger. Skill
    // 22 costs 999 SP, more than the actor has, and is still listed below, so this check leaves
    // costs out.
    auto ready = [&] {
        std::string ids;
        for (const auto& [id, skill] : hero.Book().GetSkills())
            if (hero.Book().InnerCheckSkill(skill, ESkillTriggerType(id), -1, true)) ids += std::to_string(id) + " ";
        return ids;
    };

    // Trigger values are ten-thousandths of a unit. The leader at 8 is farther off than the 5 of
    // trigger 21, and stands exactly 3 from the enemy, the limit of trigger 23.
    CHECK(ready() == "21 23 ");
    enemy.SetFinalPosition({0, 0, 20});
    leader.SetFinalPosition({0, 0, 5});
    CHECK(ready() == "20 ");
    // A dead leader counts as lost, so 21 is ready again although the distance is still 5.
    leader.SetKilled(true);
    CHECK(ready() == "20 21 22 ");
}

TEST_CASE("book: automatic skills take turns, and Initiative ones need auto mode") {
    Skirmish skirmish(R"("skills": {"1": {"triggers": [{"type": 0}]}, "2": {"triggers": [{"type": 0}]},
        "3": {"triggers": [{"type": 1}], "cooldown": 9}})");
    Skirmisher& hero = skirmish.Add();
    hero.Learn(1);
    hero.Learn(2);
    skirmish.Run(4);
    // Both skills are ready in every frame, so this order shows that the turn passes on. The
    // exchange also empties the log for the next part.
    CHECK(std::exchange(hero.Book().used, "") == "1 2 1 2 ");

    hero.Book().RemoveSkill(1);
    hero.Book().RemoveSkill(2);
    hero.Learn(3);
    skirmish.Run(3);
    CHECK(hero.Book().used == "");
    hero.Book().AutoSkill(true);
    skirmish.Run(3);
    CHECK(hero.Book().used == "3 ");
}

TEST_CASE("book: targets are kept, searched again or filtered before a use") {
    Skirmish skirmish(R"("skills": {"1": {"lockType": 2}, "2": {},
        "3": {"lockType": 5, "lockCount": 9, "triggers": [{"type": 19, "value": 5000}]},
        "4": {"lockType": 5, "lockCount": 9, "triggers": [{"type": 18, "value": 1000}]}},
        "buffs": {"1": {"effects": [13]}, "2": {"effects": [9]}, "3": {"attributes": [{"type": 54, "value": 1}]}})");
    Skirmisher &hero = skirmish.Add(), &mate = skirmish.Add(), &first = skirmish.Add(1, {0, 0, 3}),
               &second = skirmish.Add(1, {0, 0, 6});
    // Returns an empty list if the skill may not start, so an empty result below means a refusal.
    auto prepare = [&](Skill& skill) {
        return hero.Book().DoPrepareSkill(&skill) == SkillInformation::StartSkill ? skill.GetLockedTargets()
                                                                                  : LockTargets();
    };

    Skill& strike = hero.Learn(1);
    // Without lockReset a skill keeps its target, even when second comes nearer, from 6 to 1.
    strike.lockReset = false;
    CHECK(prepare(strike) == LockTargets{&first});
    second.SetFinalPosition({0, 0, 1});
    CHECK(prepare(strike) == LockTargets{&first});
    prepare(hero.Learn(2));
    hero.Buff(3);
    // Attribute 54 raises the number of targets by one, so first alone no longer fills the lock.
    // The list is ordered by distance, 1 before 3.
    CHECK(prepare(strike) == LockTargets{&second, &first});
    // The second argument is the giver of the buff. Effect 13 forces the hero onto that giver,
    // though two targets are allowed.
    hero.Buff(1, &first);
    CHECK(prepare(strike) == LockTargets{&first});
    hero.Agent().ClearBuffer();

    Skill &rescue = hero.Learn(3), &praise = hero.Learn(4);
    CHECK(prepare(rescue).empty());
    // Trigger 19 wants an ally with at most half its HP, which losing 500 of 1000 just reaches.
    // Trigger 18 wants a heal of a tenth, the 100 below, and the first prepare uses that heal up.
    mate.Sheet().DoHpDrop(500);
    CHECK(prepare(rescue) == LockTargets{&mate});
    mate.Sheet().AppendHP(100);
    CHECK(prepare(praise) == LockTargets{&mate});
    CHECK(prepare(praise).empty());

    // A charm makes it forget its plans, and turn on its own side.
    hero.Book().AddCommand(&strike, false);
    hero.Buff(2, &first);
    CHECK(!hero.Book().HasCommands());
    CHECK(prepare(strike) == LockTargets{&mate});
}

TEST_CASE("book: a skill's last use keeps its level and targets until its state ends") {
    Skirmish skirmish(R"("skills": {"1": {"tag": 2, "uses": 1, "lockType": 2, "damageID": 77}, "2": {},
        "3": {"skillType": 4, "uses": 1}}, "buffs": {"1": {}})",
        R"({"id": 4, "name": "curse", "type": 31, "tag": 2, "duration": 0.5,
            "action_event_core": {"Buffs": [{"triggetTime": 0.35, "ctl": 7, "buffId": 1}]}})");
    Skirmisher &hero = skirmish.Add(), &enemy = skirmish.Add(1, {0, 0, 3});
    // This Ref does not keep the skill alive; it turns null when the last holder lets go. So the
    // record must not pass to skill 2 while the state still needs it, and must be free once the
    // buff is gone.
    const Ref<Skill> skill = &hero.Learn(1, 4);
    hero.Book().ForceDoSkill(1);
    skirmish.Run(1);
    CHECK(!hero.Book().GetSkill(1));
    CHECK(&hero.Learn(2) != skill.Get());

    skirmish.Run(10);
    REQUIRE(enemy.GetBuffer(1));
    CHECK(enemy.GetBuffer(1)->level == 4);
    CHECK(enemy.GetBuffer(1)->triggerStateParam->GetDamageID() == 77);
    enemy.Agent().ClearBuffer(); // the last holder
    CHECK(!skill);

    // A passive skill that is listed twice has still only one use.
    hero.Learn(3);
    hero.Book().ForceDoSkill(3);
    hero.Book().ForceDoSkill(3);
    skirmish.Run(2);
    CHECK(hero.Book().used == "1 3 ");
}

TEST_CASE("book: a use survives whatever its own callbacks do") {
    const std::pair<const char*, std::function<void(Skirmisher&)>> deeds[] = {
        {"removes the skill", [](Skirmisher& hero) { hero.Book().RemoveSkill(1); }},
        {"replaces the skill", [](Skirmisher& hero) { hero.Learn(1); }},
        {"resets the skills", [](Skirmisher& hero) { hero.Sheet().SetLevel(9, true); }},
        {"replaces the book", [](Skirmisher& hero) { hero.Sheet().SetSkill(Create<SkirmishBook>()); }},
        {"kills the actor", [](Skirmisher& hero) { hero.SetKilled(true); }},
        {"clears the world", [](Skirmisher& hero) { hero.GetWorld()->Clear(); }},
        {"queues another skill in front", [](Skirmisher& hero) { hero.Book().ForceDoSkill(2); }},
    };
    Skirmish skirmish(R"("skills": {"1": {"tag": 1, "uses": 2}, "2": {}})");
    skirmish.row.skills = {1, 2};

    // The pair is taken whole because a lambda cannot capture a structured binding before C++20.
    for (const auto& deed : deeds) {
        INFO(std::string(deed.first));
        skirmish.battle.world()->Clear();
        Skirmisher& hero = skirmish.Add();
        int uses = 0;
        hero.Book().onUse = [&](Skill& skill) {
            // The deed is done on the first use only, but counting goes on, so a second use within
            // the 15 frames is noticed.
            if (skill.configId == 1 && ++uses == 1) deed.second(hero);
        };
        hero.Book().ForceDoSkill(1);
        skirmish.Run(15);
        // Only the local counter is read here, because the hero may be gone, as after clearing the
        // world.
        CHECK(uses == 1);
    }
}

TEST_CASE("book: skills and buffs do not allocate in a steady fight") {
    Skirmish skirmish(R"("skills": {"1": {"tag": 2, "cooldown": 0.7, "triggers": [{"type": 0}], "lockType": 2}},
        "buffs": {"1": {"duration": 0.5, "interval": 0.2, "buffType": 7, "attributes": [{"value": 1}]}})",
        R"({"id": 4, "name": "curse", "type": 31, "tag": 2, "duration": 0.3,
            "action_event_core": {"Buffs": [{"ctl": 7, "buffId": 1}]}})");
    skirmish.row.skills = {1};
    // The test's own logs grow during the fight, so their room is reserved in advance; otherwise
    // they would be counted too.
    for (uint8_t group : {0, 1}) skirmish.Add(group, {0, 0, 3 * group}).Book().used.reserve(1000);
    skirmish.battle.buffs.reserve(1000);

    // The first 50 frames let storage grow to its steady size, and only the next 50 are counted.
    // Clearing the buff log keeps its capacity, and its size afterwards proves that buffs were at
    // work.
    skirmish.Run(50);
    skirmish.battle.buffs.clear();
    CHECK(CountAllocations([&] { skirmish.Run(50); }) == 0);
    CHECK(skirmish.battle.buffs.size() > 50);
}
