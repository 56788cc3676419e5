/*
 * Runs four scenarios on a Battlefield of dummy actors: links that share a hit, AI commands fed
 * with random arguments, coins dropped at a death, and a projectile that explodes. Each scenario
 * builds its own field, so none depends on actors left by another. They act through hits, direct
 * handler calls or a run of the field, and then compare health, gold or argument counts with the
 * expected numbers.
 */
#include "ai/AIData.h"
#include "ai/AISystem.h"
#include "ai/AIUtil.h"
#include "ai/battle/AICmdArgvHandler.h"
#include "ai/battle/AIExcuderHandler.h"
#include "battle/combat/links/BattleLinker.h"
#include "battle/rules/level/ADropItemManager.h"
#include "Battlefield.h"
#include "engine/scene/Random.h"
#include "skill/projectile/ProjectileManager.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("links: each link that holds the target divides the hit again") {
    Battlefield field;
    Actor &target = field.Dummy(1), &first = field.Dummy(1), &second = field.Dummy(1), &third = field.Dummy(1);
    BattleLinker& links = *field.battle.GetLogic<BattleLinker>();
    links.AddLinker({&first, &target}, 5, "", "", "", "");
    links.AddLinker({&second, &third, &target}, 5, "", "", "", "");

    // The first link halves 100, so first loses 50. The second link splits the other 50 by three
    // and drops the fraction, so its members, target included, lose 16 each.
    field.Hit(nullptr, target, Battlefield::Fixed(100));
    CHECK(Pools(first).hp == 950);
    CHECK(Pools(second).hp == 984);
    CHECK(Pools(third).hp == 984);
    CHECK(Pools(target).hp == 984);

    // Half of 1940 is 970, more than the 950 health that first has left, so it dies and its link
    // goes with it.
    field.Hit(nullptr, first, Battlefield::Fixed(1940));
    CHECK(first.IsKilled());
    CHECK_FALSE(links.HasLinkerByMaster(&first));
    CHECK(links.HasLinkerByMaster(&second));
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
        // Ids without ports skip the rounds altogether.
        for (int round = 0; round < 60 && !ports.empty(); ++round) {
            std::vector<int> values;
            for (AI::DummyPort& port : ports) {
                // When the first draw is 0, a raw random number goes in instead of a small one, so
                // ports also see values far out of range.
                values.push_back(random.Range(0, 4) ? random.Range(-1, 4) : static_cast<int>(random.Next()));
                port.SetValue(values.back(), agent);
            }
            AIExcuderHandler::DoHandle(&field.game, agent, id, ports);

            // The count asked for with true can differ from the number of ports, so the list is
            // cut or padded with zeros to the length passed to BuildArgv.
            values.resize(AIUtil::GetTypeArgvCount(id, true));
            AICmdArgvHandler::Begin(&field.game);
            if (AICmdArgvHandler::BuildArgv(&field.game, agent, id, values))
                CHECK(AICmdArgvHandler::GetArgvs(&field.game).size() == ports.size());
        }
    }
}

TEST_CASE("drops: each coin is counted once, and only for its own monster") {
    Battlefield field;
    field.Tables(R"({"drops": {"1": {"coins": 3}}})");
    for (int i = 0; i < 3; ++i) field.Dummy(0);
    Actor &poor = field.Dummy(1), &rich = field.Dummy(1); // their ids differ only in the bit of their type
    field.game.dropManager()->AddDrop(EActorType::Monster, rich.GetInstanceID(), 1, 1, -1);

    // Only rich was given a drop, and poor dies first, so a drop matched to the wrong monster
    // would be released by the wrong death.
    field.Hit(nullptr, poor, Battlefield::Fixed(1000));
    field.Hit(nullptr, rich, Battlefield::Fixed(1000));
    field.Run(5);
    CHECK(field.stats.GetGold() == 0);

    field.Run(120);
    CHECK(field.stats.GetGold() == 3);
    // The coins are already in the total, so a forced pickup must not pay them again.
    field.game.dropManager()->ForceQuickPickDrops();
    CHECK(field.stats.GetGold() == 3);
}

TEST_CASE("projectile pass: one direct hit, and an explosion on the others in its range") {
    Battlefield field;
    field.Tables(R"({"damages": {"1": {"amount": 10}, "2": {"amount": 3}},
        "projectiles": {"1": {"life_time": 2, "speedLows": [[0, 0, 10]], "accelerations": [[0, 0, 0]], "hit_count": 1,
            "aabb_min": [-0.2, -0.2, -0.2], "aabb_max": [0.2, 0.2, 0.2], "attack_type_filer": 2, "damage": 1,
            "explode_range": 4, "explode_damage_id": 2}}})");
    Actor &archer = field.Dummy(0), &direct = field.Dummy(1, {0, 0, 8}), &ally = field.Dummy(0, {-2, 0, 8});
    Actor &inside = field.Dummy(1, {2, 0, 8}), &outside = field.Dummy(1, {6, 0, 8});
    field.Run(2);

    // At speed 10 the 8 units to direct are covered well within life_time 2. Direct loses 10 and
    // not 13, because the explosion leaves out the actor already hit. Inside is 2 away and within
    // the range of 4, outside is 6 away, and ally is near enough but on the archer's side.
    field.game.GetProjectileManager()->LaunchProjectile(1, &archer, nullptr, nullptr, 0, {0, 1, 0}, FVector3::forward);
    field.Run(60);
    CHECK(Pools(direct).hp == 990);
    CHECK(Pools(inside).hp == 997);
    CHECK(Pools(outside).hp == 1000);
    CHECK(Pools(ally).hp == 1000);
}
