#include "render/terrain/TerrainManager.h"
#include "Spies.h"

#include <random>

using namespace morvane;
using AIState = EAILogicType;

// 24 by 24 units around the origin, with a wall across the middle that leaves both ends open.
static void AddYard(CombatGame& game) {
    game.AddGround().GetTerrains()->SetInlineSearch(1);
    TerrainGridSpace::TerrainGridSize = {2, 2}; // cells of one unit

    auto yard =
        std::make_shared<TerrainGridMap>(1, 0, Vector2Int{-1200, -1200}, Vector2Int{1200, 1200}, Vector2Int{100, 100});
    yard->Build(false, false);
    for (int x = 8; x < 16; ++x) yard->SetGridState({x, 12}, EGridState::Obstacle);
    ATerrainLayers::AddGridMap(&game, yard);
}

static void ApproachFromRandomStarts(bool hasGridMaps) {
    Battlefield field;
    std::mt19937 random(hasGridMaps);
    auto place = [&] {
        for (;;) {
            auto coordinate = [&] { return FFloat::Raw(static_cast<int>(random() % 120000) - 60000); };
            const FVector3 position{coordinate(), 0, coordinate()};
            if (!hasGridMaps || !ATerrainLayers::IsTerrainBlock(&field.game, position)) return position;
        }
    };

    for (int start = 0; start < 1000; ++start) {
        field.Restart(start);
        if (hasGridMaps) AddYard(field.game);
        const FVector3 from = place(), to = place();
        CAPTURE(from.ToString());
        CAPTURE(to.ToString());
        Actor& fighter = *field.game.Spawn(start % 4 == 0 ? Battlefield::Ogre : Battlefield::Knight, from, 0);
        Actor& target = field.Dummy(1, to);
        REQUIRE(fighter.GetPhysicRadius() >= 0.5f);

        for (int frame = 0; frame < 150 && Pools(target).hp == 1000; ++frame)
            field.Run(1, start % 10 == 0 ? 1 / 30.0f : 0.1f);
        if (Pools(target).hp == 1000 && start % 10 == 0) field.Run(150);
        REQUIRE(Pools(target).hp < 1000);
    }
}

TEST_CASE("runner: a melee fighter reaches and hits its target from anywhere on open ground") {
    ApproachFromRandomStarts(false);
}
TEST_CASE("runner: a melee fighter reaches and hits its target from anywhere on grid maps") {
    ApproachFromRandomStarts(true);
}

TEST_CASE("runner: it goes to the nearest living target, the last of equals") {
    Battlefield field;
    Actor& runner = field.Dummy(0);
    Actor &dead = field.Dummy(1, {0, 0, -3}), &hidden = field.Dummy(1, {0, 0, 3});
    dead.SetKilled(true);
    hidden.SetActived(false); // an active actor shows itself again
    hidden.SetVisible(false);
    for (Actor* target :
        {&dead, &field.Dummy(1, {0, 0, 9}), &field.Dummy(1, {-6, 0, 0}), &field.Dummy(1, {6, 0, 0}), &hidden})
        Runner(runner).AddLockTarget(target, false, false);

    field.Run(5);
    CHECK(Runner(runner).GetAIState() == AIState::GoTarget);
    CHECK(runner.IsRuning());
    CHECK(!runner.IsAICanDoAttacking());

    field.Run(40);
    CHECK(Runner(runner).GetAIState() == AIState::Attack);
    CHECK(runner.IsAICanDoAttacking());
    CHECK(runner.GetPosition().x.ToFloat() == doctest::Approx(4.1).epsilon(0.03));
    CHECK(!runner.HasSpeedXZ());
}

TEST_CASE("runner: it backs away from a target that is too near, with or without grid maps") {
    for (bool hasGridMaps : {false, true}) {
        Battlefield field;
        if (hasGridMaps) AddYard(field.game);
        CAPTURE(hasGridMaps);
        ActionGraphData& graph = *ActionStateManager::getInstance().FindActionGraph("Fighter");
        graph.min_attack_distance = 3;
        graph.max_attack_distance = 3.3f;

        Actor& runner = field.Dummy(0, {1.5f, 0, -5});
        Runner(runner).AddLockTarget(&field.Dummy(1, {0, 0, -5}), false, false);
        field.Run(30);
        CHECK(runner.IsAICanDoAttacking());
        CHECK(runner.GetPosition().x >= 3);
    }
}

TEST_CASE("runner: disabled states are passed through, and hits and control effects interrupt it") {
    Battlefield field;
    field.Tables(R"({"buffs": {"1": {"effects": [8]}}})");
    Actor &runner = field.Dummy(0), &enemy = field.Dummy(1, {0, 0, 20});
    RunerAgent& agent = Runner(runner);
    for (AIState state : {AIState::Search, AIState::GoTarget, AIState::Attack}) agent.EnableAIType(state, false);
    for (AIState expected : {AIState::Search, AIState::Attack, AIState::None, AIState::Search}) {
        field.Run(1);
        CHECK(agent.GetAIState() == expected);
    }

    for (AIState state : {AIState::Search, AIState::GoTarget, AIState::Attack}) agent.EnableAIType(state, true);
    agent.AddLockTarget(&enemy, true, false);
    field.Run(5);
    field.Hit(&enemy, runner, Battlefield::Fixed(1));
    CHECK(agent.GetAIState() == AIState::Hited);

    runner.BeginBuffer(1, 1, nullptr, nullptr);
    field.Run(1);
    const FVector3 rooted = runner.GetPosition();
    field.Run(10);
    CHECK(rooted.z > 0);
    CHECK(runner.GetPosition() == rooted);
}

TEST_CASE("runner: it remembers its five latest attackers") {
    Battlefield field;
    Actor& runner = field.Dummy(0);
    std::vector<Actor*> attackers;
    for (int i = 0; i < 6; ++i) attackers.push_back(&field.Dummy(1));
    for (int i : {0, 1, 2, 3, 4, 0, 5}) field.Hit(attackers[i], runner, Battlefield::Fixed(1));
    field.Hit(nullptr, runner, Battlefield::Fixed(1));
    attackers[2]->SetKilled(true);

    CHECK(*Runner(runner).GetLastAttackHits() == LockTargets{attackers[1], attackers[3], attackers[4], attackers[5]});
}

TEST_CASE("summon: it joins and follows its master, and gives its slot back when its time is over") {
    Battlefield field;
    Actor& master = field.Dummy(1, {5, 0, 5});
    Sheet(master).SetLevel(3, false);
    master.SetSummonPosition(2, true);
    const Ref<ASummon> wolf = As<ASummon>(field.game.Spawn(Battlefield::Wolf, {}, 0));
    wolf->SetFollow(&master, true, {0.5f, 0, 0}, {}, 1, 2);

    CHECK(wolf->GetAttackGroup() == 1);
    CHECK(Sheet(*wolf).GetLevel() == 4);
    CHECK(Sheet(*wolf).GetAttr(EAttrType::Attack) == 65);
    CHECK(wolf->GetPosition().x == 6.1f);
    CHECK(field.stats.AttackGroupStat(0) == 0);
    CHECK(field.stats.AttackGroupStat(1) == 2);

    master.SetFinalPosition({5, 0, 15});
    field.Run(30);
    CHECK(wolf->GetPosition().z > 14);

    wolf->SetLifeTime(1);
    field.Run(3, 0.25f);
    CHECK(!wolf->IsDestroy());
    field.Run(1, 0.25f);
    CHECK(wolf->IsDestroy());
    CHECK(master.GetSummonPositionFlags() == 0);
    CHECK(field.stats.AttackGroupStat(1) == 1);
}

TEST_CASE("monster: the choice of a lane") {
    Battlefield field;
    const struct {
        int allowed;
        std::map<int, int> percentByLane;
    } rows[] = {{0, {{255, 100}}}, {1 << 5, {{255, 100}}}, {0b001, {{-1, 100}}}, {0b101, {{-1, 50}, {1, 50}}},
        {0b111, {{-1, 50}, {0, 25}, {1, 25}}}};

    for (const auto& row : rows) {
        MoveData data;
        data.roadRandom = {row.allowed, 0, 100};
        std::map<int, int> counts;
        for (int i = 0; i < 4000; ++i) {
            data.RandomRoad(&field.game, 0.1f);
            const int16_t lane = data.finalRoad;
            data.RandomRoad(&field.game, 0.05f); // too early for another choice
            REQUIRE(data.finalRoad == lane);
            REQUIRE(data.IsValidRoad() == (lane != 255));
            ++counts[lane];
        }
        CHECK(counts.size() == row.percentByLane.size());
        for (auto [lane, percent] : row.percentByLane) CHECK(std::abs(counts[lane] / 40 - percent) <= 3);
    }
}

TEST_CASE("agent: a buff with a layer for each enemy follows their number, and so do the attributes") {
    Battlefield field(SpyGame::type);
    field.Tables(R"({"buffs": {"1": {"effects": [26], "maxLayer": 3, "attributes": [{"type": 2, "value": 10}]}}})");
    Actor& hero = field.Dummy(0);
    hero.BeginBuffer(1, 1, nullptr, nullptr)->layersMaxEvent = {8};

    std::vector<Actor*> enemies;
    for (int attack : {120, 130, 130}) {
        enemies.push_back(&field.Dummy(1));
        field.Run(2);
        CHECK(Sheet(hero).GetAttr(EAttrType::Attack) == attack);
    }
    CHECK(field.small.Framework<SpyGame>().events == "8 ");

    for (Actor* enemy : enemies) enemy->SetDestroy();
    field.Run(1);
    CHECK(Sheet(hero).GetAttr(EAttrType::Attack) == 110);
}
