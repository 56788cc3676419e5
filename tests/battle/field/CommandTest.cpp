/*
 * Checks the battle AI's numbered commands through two entry points: a node whose ports hold
 * inputs followed by results, and a query that takes the inputs and returns the full list.
 * CommandField stages three actors with known buffs, binds an agent to the knight and wraps both
 * entry points, so that a test names just an ID and its values. Reading commands share one field
 * in a table, while commands that change something get a fresh field for each subcase or case. The
 * last test feeds random values to both entry points.
 */
#include "../rules/Arena.h"
#include "../Spies.h"
#include "ai/AIExcude.h"
#include "ai/AITimer.h"
#include "ai/AIUtil.h"
#include "ai/battle/AICmdArgvHandler.h"
#include "ai/battle/AIExcuderHandler.h"
#include "engine/scene/Random.h"
#include "skill/buff/BufferState.h"
#include "skill/projectile/ProjectileManager.h"

using namespace morvane;
using Values = std::vector<int>;

namespace {

constexpr int Unset = -7; // in a port before the command writes it
constexpr int Nobody = 999;

// The agent of a knight at a quarter of its HP, with a friend 3 units away and a foe 5 units away.
//
//     buff  type    group  dispel level  effect   layers
//     1     Buff    10     2             -        3
//     2     Debuff  11     0             Silence  1
//     3     Buff    12     0             -        1, and waits for an AI call
//
// Buffs 4 and 5 have no group. The stage gives them to no actor.
struct CommandField : Battlefield {
    Actor &own = *game.Spawn(Knight, {}, 0), &ally = Dummy(0, {3, 0, 0}), &foe = Dummy(1, {-3, 0, 4});
    const int ownID = own.GetInstanceID(), allyID = ally.GetInstanceID(), foeID = foe.GetInstanceID();
    AIAgent* agent = game.aiSystem()->Load(std::make_shared<AIData>());
    // A deque leaves its elements in place as it grows, so a later command can neither move an
    // earlier port nor reuse its address. With a vector or a local node, an old value could turn
    // up in a new port.
    std::deque<AIExcude> nodes; // the agent keeps its values by the address of the port

    CommandField() {
        Tables(R"({"buffs": {
            "1": {"buffType": 3, "group": 10, "dispelLevel": 2, "maxLayer": 5, "duration": 10,
                "attributes": [{"type": 2, "value": 200}]},
            "2": {"buffType": 4, "group": 11, "effects": [6], "duration": 10},
            "3": {"buffType": 3, "group": 12, "duration": 10, "waitsFor": [{"type": 4, "value": 5}]},
            "4": {"duration": 10}, "5": {"duration": 10}}})");
        agent->bindTrigger(&own);
        own.EnableAI(false);
        Pools(own).hp = 150;

        // Starting buff 1 three times stacks its three layers. The two frames afterwards let the
        // buffs take hold before anything reads them.
        for (uint32_t id : {1, 1, 1, 2}) own.BeginBuffer(id, 1, &own, nullptr);
        for (Actor* other : {&ally, &foe}) other->BeginBuffer(2, 1, &own, nullptr);
        Run(2);
    }

    // Runs a command node, and replaces the values by those that its ports have afterwards.
    bool Command(int id, Values& values) {
        AIExcude& node = nodes.emplace_back();
        node.type = id;
        for (int value : values) node.Vars.emplace_back().value = value;

        const bool result = AIExcuderHandler::OnExcude(&game, agent, &node);
        // Results are read back through the agent, which keeps them, and not from the value field
        // that the ports were filled from.
        for (size_t i = 0; i < values.size(); ++i) values[i] = node.Vars[i].GetValue(agent);
        return result;
    }
    bool Do(int id, Values values) { return Command(id, values); }
    Values Ports(int id, Values values) {
        Command(id, values);
        return values;
    }

    std::optional<Values> Query(int id, const Values& supplied) {
        // Begin comes before the build, and GetArgvs then gives the supplied values followed by
        // the results. A refused build becomes nullopt, which a test can tell from an empty list.
        AICmdArgvHandler::Begin(&game);
        if (!AICmdArgvHandler::BuildArgv(&game, agent, id, supplied)) return std::nullopt;
        return AICmdArgvHandler::GetArgvs(&game);
    }

    Values Shared() const {
        Values values;
        for (int i = 0; i < agent->GetShareListCount(); ++i) values.push_back(agent->GetShareList(i));
        return values;
    }
};

std::string Joined(const Values& values) {
    std::string text;
    for (int value : values) text += std::to_string(value) + " ";
    return text;
}

}

// The rows share one field, so a command that changes the stage would disturb the rows after it.
// Several results follow from the fixture: 55 gives the 5 units to the foe as 500, 102 gives 150
// of 670 HP as 22 percent with the fraction cut, and 422 finds group 11 on two actors for side 0
// but on three for -1.
TEST_CASE("battle AI: reading commands write the values that the queries return") {
    constexpr int Silence = 6, Silenced = 1 << Silence;
    CommandField field;
    const int foe = field.foeID, ally = field.allyID;
    field.own.AddLockTarget(&field.foe, true);

    enum Use { Node = 1, Query = 2, Both = 3 };
    const struct {
        int id;
        Use use;
        // Unset among the written values demands that the node leaves that port alone. Row 102
        // with {foe, 2} needs this, as the node skips its first result where the query answers 0.
        Values given, written;
        bool result = true; // of the node
    } cases[] = {
        {3, Node, {foe}, {Unset}}, {5, Query, {}, {AFrameworkModule::NoRode}}, {32, Query, {1}, {1}},
        {50, Query, {static_cast<int>(EActorType::Monster)}, {1}}, {55, Node, {0, foe}, {500}},
        {55, Node, {ally, Nobody}, {INT32_MAX}, false}, {59, Node, {3, foe, 0}, {0}}, {59, Node, {11, 0, 0}, {-1}},
        {59, Node, {3, Nobody, 0}, {-1}, false}, {102, Both, {-1, 0}, {150, 670, 22}},
        {102, Both, {foe, 0}, {1000, 1000, 100}}, {102, Node, {foe, 2}, {Unset, 100, 0}},
        {102, Query, {foe, 2}, {0, 100, 0}}, {201, Query, {1}, {0}}, {302, Both, {}, {0, 0, 0}},
        {315, Both, {11, 0, 0}, {1}}, {315, Both, {0, 2, -1}, {1}}, {315, Both, {0, 0, 0}, {0}},
        {315, Both, {11, 0, foe}, {0}}, {315, Node, {11, 0, Nobody}, {0}, false}, {316, Both, {0, 11, 0}, {1}},
        {316, Both, {0, 77, 2}, {0}}, {402, Both, {2}, {1}}, {402, Both, {3}, {0}}, {403, Both, {4}, {1}},
        {403, Both, {5}, {0}}, {404, Both, {Silence}, {1}}, {404, Both, {Silence + 1}, {0}},
        {405, Both, {0, 4, Silenced, 1}, {1, 5, 10, 2}}, {405, Both, {0, 5, 0, 1}, {0, 3, 10, 2}},
        {405, Both, {foe, 0, 0, 1}, {0, 0, 0, 0}}, {406, Both, {0, 3, 0, 2}, {1, 3, 0, 0}},
        {406, Both, {Nobody, 5, 0, 1}, {1, 3, 10, 2}}, {406, Both, {foe, 3, 0, 0}, {0, 0, 0, 0}},
        {415, Both, {0, 2}, {11, Silenced, 1, 0}, false}, {415, Node, {0, 3}, {0, 0, 0, 0}, false},
        {416, Both, {0, 10}, {1}}, {416, Both, {foe, 10}, {0}}, {417, Both, {0, 10}, {1, 3}},
        {422, Node, {0, 11}, {2, 2}}, {422, Node, {-1, 11}, {3, 3}}, {5009, Node, {foe}, {1}},
        {5009, Node, {ally}, {0}}, {5014, Node, {0}, {1}}, {5014, Node, {Nobody}, {0}, false},
        {5015, Node, {-1, 0}, {foe}}, {5015, Node, {0, 1}, {0}, false}, {5016, Node, {foe}, {1}},
        {55, Node, {0}, {Unset}, false}, // a port is missing
    };

    for (const auto& each : cases) {
        INFO(each.id, ": ", Joined(each.given));
        Values ports = each.given, expected = each.given;
        // The inputs stay at the front of both lists, so the comparison also catches a command
        // that overwrites one of them.
        ports.resize(ports.size() + each.written.size(), Unset);
        expected.insert(expected.end(), each.written.begin(), each.written.end());

        if (each.use & Node) {
            CHECK(field.Command(each.id, ports) == each.result);
            CHECK(Joined(ports) == Joined(expected));
        }
        if (each.use & Query) CHECK(Joined(field.Query(each.id, each.given).value_or(Values())) == Joined(expected));
    }
    // The knight does not carry buff 3. The node form of 415 fills its ports with zeros in that
    // case, while the query form gives no list at all.
    CHECK_FALSE(field.Query(415, {0, 3}));
    CHECK_FALSE(field.Query(5016, {0}));

    field.agent->bindTrigger(&field.foe);
    CHECK(field.Query(5, {}) == Values{-3});
}

TEST_CASE("battle AI: commands act on nodes, attributes, skills and targets") {
    CommandField field;
    Actor &own = field.own, &foe = field.foe;

    SUBCASE("agents and statistics") {
        const AISpy spy(field.game, {}, {&foe});
        field.agent = foe.GetAI();
        CHECK(field.Ports(3, {Nobody, Unset})[1] == foe.GetAI()->GUID());
        field.stats.OnGold(12, &own);
        CHECK(field.Ports(59, {3, field.ownID, 0, Unset})[3] == 12);
    }
    SUBCASE("the share list") {
        // The fifth port returns the length of the agent's list, which lasts from one command to
        // the next: the ally and the knight make 2, the foe makes 3, the third call leaves it at
        // 3, and 426 appends 100 as the fourth entry.
        CHECK(field.Ports(56, {3, -1, 1, -1, Unset, 0})[4] == 2);
        CHECK(field.Ports(56, {5, 1, 0, -1, Unset, 0})[4] == 3);
        CHECK(field.Ports(56, {9, -2, 0, 1 << static_cast<int>(EActorType::Monster), Unset, 0})[4] == 3);
        CHECK(field.Ports(426, {0, 11, 20, 100, Unset})[4] == 4);
        CHECK(field.Shared() == Values{field.allyID, field.ownID, field.foeID, 100});
    }
    SUBCASE("attributes") {
        // Mode 1 adds a plain amount and mode 2 a share in units of 1/10000, so the order matters:
        // 100 + 20 is 120, and half of that more is 180, where the other order would give 170. The
        // node returns false although its change counts.
        CHECK_FALSE(field.Do(107, {field.foeID, 2, 1, 20}));
        CHECK(field.Query(107, {field.foeID, 2, 2, 5000}));
        CHECK(Sheet(foe).GetBaseAttr(EAttrType::Attack) == 180);

        CHECK(field.Do(5012, {field.foeID, 0, 30}));
        CHECK(field.Query(5012, {field.foeID, 0, 5}));
        field.Run(1);
        CHECK(Sheet(foe).GetStatAttr(EAttrType::MaxHp, false) == 35);
        CHECK(field.Do(5003, {field.foeID, 0, 1}));
        CHECK(Sheet(foe).GetStatAttr(EAttrType::MaxHp, false) == 35);
        CHECK(field.Do(5003, {field.foeID, 0, 2}));
        CHECK(Sheet(foe).GetStatAttr(EAttrType::MaxHp, false) == 0);

        CHECK(field.Do(5008, {field.foeID}));
        CHECK(Pools(foe).frenzy_trigger == 2);
    }
    SUBCASE("skills") {
        Skill& shield = *own.GetSkill()->GetSkill(11); // its cooldown is 5 s
        const struct {
            int before, mode, value, after;
        } cases[] = {{3, 1, 5000, 3}, {3, 1, 25000, 5}, {0, 1, 25000, 0}, {3, 2, -5000, 1}, {3, 1, -90000, 0}};
        // The amounts fit a scale of 10000 with the fraction of the result cut: 3 + 0.5 leaves 3,
        // and half of 3 leaves 1. The result stays between 0 and the full 5 s, and an increase
        // does not put a ready skill on cooldown.
        for (const auto& each : cases) {
            shield.runingCD = each.before;
            CHECK(field.Do(319, {0, 11, 0, each.mode, each.value}));
            CHECK(shield.runingCD == each.after);
        }

        CHECK(field.Do(5004, {0, 2, 150}));
        CHECK(shield.skillPowerRate == 1.5f);

        own.StartActionState(own.GetActionStateGraph()->GetActionState(EActionStateType::AttackGround, 2, true), 0, 1,
            true, false, true, 0, &shield);
        CHECK(field.Ports(302, {0, 0, 0}) == Values{31, 2, 11});
    }
    SUBCASE("targets") {
        CHECK(field.Do(5000, {field.allyID}));
        CHECK(field.Do(5006, {field.foeID, 0}));
        // A refused 5005 has to keep the list as it is. The ally has no buff of group 77, so the
        // foe stays locked; with group 11, which its buff 2 has, the ally takes the foe's place.
        CHECK_FALSE(field.Do(5005, {field.allyID, 77}));
        CHECK(*own.GetLockTargets() == LockTargets{&foe});
        CHECK(field.Do(5005, {field.allyID, 11}));
        CHECK(*own.GetLockTargets() == LockTargets{&field.ally});
        CHECK(field.Do(5007, {0}));
        CHECK(own.GetLockTargets()->empty());
    }
    SUBCASE("projectiles") {
        ProjectileManager::Projectiles shots;
        field.game.GetProjectileManager()->LaunchProjectile(
            3, &own, nullptr, nullptr, 0, {0, 1, 0}, FVector3::forward, nullptr, 0, 0, nullptr, &shots);
        CHECK(field.Query(201, {3}) == Values{3, 1});
        CHECK(field.Do(5001, {shots.at(0)->GetInstanceID(), 150}));
        CHECK(field.Do(5002, {shots.at(0)->GetInstanceID(), 50}));
        CHECK(shots[0]->damage_power == 2);
        CHECK_FALSE(field.Do(5001, {Nobody, 1}));
    }
}

// The commands run inside DoDamage, from the spy's handler for event 312, because they alter the
// hit while it is being worked out. None of the expected damages is the plain 50, so a handler
// that was not called fails the test too.
TEST_CASE("battle AI: commands on the hit that is being resolved") {
    constexpr uint32_t Bite = 4;
    // Without a command the hit does 100 x 100 / 200 = 50. The last port of 313 caps what it adds:
    // 0 leaves the 66 and 5 cuts it to 5. 407 adds 200 to the attack and 408 puts it at 300, and
    // both lead to 300 x 300 / 400 = 225.
    const struct {
        int id;
        Values ports;
        int damage; // attack x attack / (attack + defence), where both are 100
    } cases[] = {
        {313, {305, 10, 3, 2, 0}, 50 + 66},
        {313, {305, 10, 3, 2, 5}, 50 + 5},
        {407, {2, 1, 200, 0, 0}, 225},
        {408, {2, 0, 300, 0}, 225},
    };

    for (const auto& each : cases) {
        CAPTURE(each.id);
        CommandField field;
        AISpy spy(field.game, {312}, {&field.ally});
        field.agent = field.ally.GetAI();
        spy.onEvent = [&](int) {
            CHECK_FALSE(field.Do(each.id, each.ports));
            // Starting from Unset shows that the zeros are written and not left over. The 4 is
            // Bite, and the last 3 is the frame_attack_index set below.
            CHECK(Joined(field.Ports(5013, Values(8, Unset))) == "4 1 0 0 0 0 0 3 ");
            CHECK(field.Query(5013, {}) == field.Ports(5013, Values(8)));
        };

        ActorAttackData attack = Battlefield::Attack(&field.ally, field.foe);
        attack.frame_attack_index = 3;
        CHECK(field.damager.DoDamage(&field.game.tables.damages.at(Bite), attack, PostAll) == each.damage);
    }
}

TEST_CASE("battle AI: commands change buffs") {
    CommandField field;
    Actor &own = field.own, &foe = field.foe;
    // These refer to live buffs, so they must not be used once the buff is removed. After a
    // removal the subcases ask has, which runs two frames for the change to take effect and looks
    // the buff up by ID.
    BufferState &boost = *own.GetBuffer(1), &curse = *own.GetBuffer(2);
    auto has = [&](Actor& actor, uint32_t id) {
        field.Run(2);
        return actor.GetBuffer(id) != nullptr;
    };

    SUBCASE("attributes") {
        CHECK_FALSE(field.Do(409, {1, 2, 2, 5000, 0, 1}));
        CHECK(boost.values == Values{300});
        // Half more raises 200 to 300, which counts once for each of the 3 layers.
        CHECK(Sheet(own).GetAttr(EAttrType::Attack) == 100 + 3 * 300);
        field.Do(409, {1, 76, 1, 5, 0, 0});
        field.Do(409, {1, 2, 1, 0, 0, 0});
        field.Do(410, {3, 3, 1, 9, 0, 0});
        CHECK(boost.values == Values{300, 9});
        CHECK(curse.values.empty());
    }
    SUBCASE("times") {
        CHECK_FALSE(field.Do(413, {0, 1, 1, 2500, 0}));
        CHECK(boost.running_duration == 2.5f);
        CHECK_FALSE(field.Do(425, {0, 4, 1 << 6, 0, 2, 5000, 1}));
        CHECK(curse.running_duration == 25);
        CHECK(boost.running_duration == 2.5f);

        CHECK(field.Do(421, {field.ownID, 1, 50, 0, 2}));
        CHECK(field.Do(421, {field.ownID, 1, 25, 1, 1}));
        CHECK(boost.tick_step_duration == 3);
        CHECK(boost.tick_step_offset == 0.75f);

        field.Do(413, {0, 1, 1, -4000, 1}); // more than it has
        CHECK_FALSE(has(own, 1));
    }
    SUBCASE("chances") {
        CHECK_FALSE(field.Do(411, {10, 300, 0}));
        CHECK_FALSE(field.Do(412, {3, 40, 0}));
        // The lookup names both a type and a group, so the 300 for group 10 and the 40 for type 3
        // are added.
        CHECK(field.status.GetBuffTriggerProbability(field.ownID, EBuffType::Buff, 10) == 340);
    }
    SUBCASE("dispelling a side") {
        // A limit of 1 ends the search at the knight, so the ally on the same side keeps its
        // debuff until the call without a limit. The foe is on the other side and keeps its own
        // throughout.
        CHECK(field.Ports(418, {0, 0, 4, 0, 0, 1, Unset})[6] == 1);
        CHECK_FALSE(has(own, 2));
        CHECK(has(field.ally, 2));
        CHECK(field.Query(418, {0, 11, 0, 0, 0, 0})->back() == 0); // without a limit nothing is counted
        CHECK_FALSE(has(field.ally, 2));
        CHECK(has(foe, 2));
    }
    SUBCASE("dispelling an actor") {
        // Buff 1 has dispel level 2, so a call of strength 1 removes nothing and one of strength 2
        // does.
        CHECK(field.Ports(419, {field.ownID, 10, 0, 0, 1, -1, Unset})[6] == 0);
        CHECK(field.Query(419, {field.ownID, 10, 0, 0, 2, -1})->back() == 1);
        CHECK_FALSE(has(own, 1));
        CHECK(has(own, 2));
    }
    SUBCASE("moving") {
        Actor& bare = field.Dummy(1, {9, 0, 9});
        CHECK_FALSE(field.Do(420, {0, field.ownID, 1, 11, 0, 0, 0, 0}));
        CHECK(field.Do(420, {0, bare.GetInstanceID(), 1, 11, 0, 0, 1, 0}));
        // The limit of 1 moves one of the two matches, buff 1 by its ID or buff 2 by its group 11.
        // Which of them goes is left open, and the comparison asks for exactly one.
        CHECK(has(bare, 1) != has(bare, 2));
        CHECK(field.Do(420, {0, bare.GetInstanceID(), 1, 11, 0, 0, 0, 0}));
        for (uint32_t id : {1, 2}) {
            CHECK(has(bare, id));
            CHECK_FALSE(has(own, id));
        }

        // A port of 0 names no group, not the buffs without one.
        for (uint32_t id : {4, 5}) own.BeginBuffer(id, 1, &own, nullptr);
        field.Do(420, {0, bare.GetInstanceID(), 4, 0, 0, 0, 0, 0});
        CHECK(has(bare, 4));
        CHECK(has(own, 5));
    }
    SUBCASE("giving and activating") {
        CHECK(field.Do(423, {0, field.foeID, 3, 0}));
        REQUIRE(has(foe, 3));
        CHECK(foe.GetBuffer(3)->level == 1);
        CHECK(foe.GetBuffer(3)->triggerActor == field.ownID);
        CHECK_FALSE(foe.GetBuffer(3)->isActived());

        // Type 4 and value 5 are what buff 3 waits for in the table, and group 12 finds it. The
        // call returns false although it wakes the buff.
        CHECK_FALSE(field.Do(427, {field.foeID, 12, 0, 4, 5, 0}));
        CHECK(foe.GetBuffer(3)->isActived());
        field.Do(427, {0, 0, 1, 0, 0, 1});
        CHECK(boost.layer == 4);
    }
}

TEST_CASE("battle AI: the levels of a team's companions") {
    Arena arena;
    arena.PrepareRun();
    Actor& leader = arena.Join();
    auto& wingman = arena.Make<AWingman>(Arena::Knight, EActorType::Wingman);
    REQUIRE(arena.players.AddWingman(&wingman, 0, {}));
    Sheet(wingman).SetLevel(7, false);

    AIAgent* agent = arena.game.aiSystem()->Load(std::make_shared<AIData>());
    agent->bindTrigger(&leader);
    std::vector<AI::DummyPort> ports(2);
    CHECK(AIExcuderHandler::DoHandle(&arena.game, agent, 5010, ports));
    CHECK(ports[0].GetValue(agent) == 7);
    // The same ports are used again, so the 7 from before would show if a failing command left
    // them alone.
    CHECK_FALSE(AIExcuderHandler::DoHandle(&arena.game, agent, 5011, ports));
    CHECK(ports[0].GetValue(agent) == 0);
}

TEST_CASE("battle AI: a node's queries end at a malformed one, one without a subject keeps its values, and no timer of "
          "the dead fires") {
    CommandField field;
    AINode node;
    AITimer timer;
    CHECK_FALSE(AINodeExcude::OnExcude(&field.game, field.agent, &node));
    CHECK(AITimerExcude::OnExcude(&field.game, field.agent, &timer));

    std::vector<CmdArgv>& queries = node.cmdTypes.emplace(3);
    for (CmdArgv& query : queries) {
        query.type = 415;
        query.reqArgvs = {0, 1};
    }
    // One input too many makes the second query malformed. The first has been answered by then,
    // and the third is not reached in this run or the next.
    queries[1].reqArgvs->push_back(0);
    CHECK_FALSE(AINodeExcude::OnExcude(&field.game, field.agent, &node));

    queries[0].reqArgvs = {0, Nobody};
    AINodeExcude::OnExcude(&field.game, field.agent, &node);
    int group = 0;
    // Index 2 is the first result, after the two inputs. It still holds the group of buff 1 from
    // the first run, since a query whose subject is not found does not erase it.
    CHECK(queries[0].GetValue(field.agent, group, 2));
    CHECK(group == 10);
    CHECK_FALSE(queries[2].GetValue(field.agent, group, 2));

    field.own.SetKilled(true);
    CHECK_FALSE(AITimerExcude::OnExcude(&field.game, field.agent, &timer));
}

TEST_CASE("battle AI: commands and queries survive random ports") {
    Battlefield field;
    Actor& own = field.Dummy(0);
    own.BeginBuffer(1, 1, &field.Dummy(1), nullptr);
    AIAgent* agent = field.game.aiSystem()->Load(std::make_shared<AIData>());
    agent->bindTrigger(&own);

    engine::Random random;
    for (int id = 1; id <= 5016; ++id) {
        std::vector<AI::DummyPort> ports(AIUtil::GetTypeArgvCount(id, false));
        for (int round = 0; round < 60 && !ports.empty(); ++round) {
            std::vector<int> values;
            for (AI::DummyPort& port : ports) {
                values.push_back(random.Range(0, 4) ? random.Range(-1, 4) : static_cast<int>(random.Next()));
                port.SetValue(values.back(), agent);
            }
            AIExcuderHandler::DoHandle(&field.game, agent, id, ports);

            // The query takes the inputs alone. It may refuse them, but a list that it does build
            // has to be as long as the node's, inputs and results together.
            values.resize(AIUtil::GetTypeArgvCount(id, true));
            AICmdArgvHandler::Begin(&field.game);
            if (AICmdArgvHandler::BuildArgv(&field.game, agent, id, values))
                CHECK(AICmdArgvHandler::GetArgvs(&field.game).size() == ports.size());
        }
    }
}
