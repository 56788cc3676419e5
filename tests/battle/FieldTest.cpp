#include "ai/AIData.h"
#include "ai/AISystem.h"
#include "ai/AIUtil.h"
#include "ai/battle/AICmdArgvHandler.h"
#include "ai/battle/AIExcuderHandler.h"
#include "battle/combat/links/BattleLinker.h"
#include "Battlefield.h"
#include "engine/scene/Random.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("links: each link that holds the target divides the hit again") {
    Battlefield field;
    Actor &target = field.Dummy(1), &first = field.Dummy(1), &second = field.Dummy(1), &third = field.Dummy(1);
    BattleLinker& links = *field.battle.GetLogic<BattleLinker>();
    links.AddLinker({&first, &target}, 5, "", "", "", "");
    links.AddLinker({&second, &third, &target}, 5, "", "", "", "");

    field.Hit(nullptr, target, Battlefield::Fixed(100));
    CHECK(Pools(first).hp == 950);
    CHECK(Pools(second).hp == 984);
    CHECK(Pools(third).hp == 984);
    CHECK(Pools(target).hp == 984);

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
        for (int round = 0; round < 60 && !ports.empty(); ++round) {
            std::vector<int> values;
            for (AI::DummyPort& port : ports) {
                values.push_back(random.Range(0, 4) ? random.Range(-1, 4) : static_cast<int>(random.Next()));
                port.SetValue(values.back(), agent);
            }
            AIExcuderHandler::DoHandle(&field.game, agent, id, ports);

            values.resize(AIUtil::GetTypeArgvCount(id, true));
            AICmdArgvHandler::Begin(&field.game);
            if (AICmdArgvHandler::BuildArgv(&field.game, agent, id, values))
                CHECK(AICmdArgvHandler::GetArgvs(&field.game).size() == ports.size());
        }
    }
}
