/*
 * Checks what follows when actors and crates touch, and how monsters and obstacles show, wake and
 * move as the player nears. The collision tests put a CollisionRule ahead of the game's own rules
 * and read its outcome from health, buffs, stats and the crate's log of states. The movement tests
 * set a speed, path or move type, run a known number of frames, by default a thirtieth of a second
 * each, and compare the place reached.
 */
#include "battle/Rules.h"
#include "battle/rules/level/ADropItemManager.h"
#include "core/Variables.h"
#include "Crate.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/HeightCollider.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "render/terrain/TerrainManager.h"

using namespace morvane;

namespace {

// Decides every collision, in place of the sample's rules.
struct CollisionRule : Tracked, IBattleDamagerCallback {
    CollisonParam outcome;
    std::function<void()> onCollision;
    int collisions = 0;

    // The game's rules are taken out and put back behind this callback, so that it is asked first
    // while they stay registered for the other events.
    explicit CollisionRule(Battlefield& field) {
        Rules* rules = field.game.Get<Rules>();
        field.damager.UnRegisterCallback(rules);
        field.damager.RegisterCallback(this);
        field.damager.RegisterCallback(rules);
    }
    virtual ~CollisionRule() = default;

    bool OnBatleFrameCollision(AWorldNode*, AWorldNode*, CollisonParam& param) override {
        ++collisions;
        param = outcome;
        if (onCollision) onCollision();
        return true;
    }
};

float DistanceOf(const AWorldNode& node, const FVector3& place) {
    return (node.GetPosition() - place).magnitude().ToFloat();
}

}

TEST_CASE("collisions: the outcome is carried out once in each gap, until the obstacle breaks") {
    constexpr uint32_t Rage = 201, Coins[] = {1}, Events[] = {8, 9};
    CrateField field;
    field.Tables(R"({"damages": {"1": {"amount": 10}}})");
    Actor& hero = field.Dummy(0);
    field.battle.SetLocalStatID(hero.GetInstanceID());

    Variable3 rewards;
    // These values end up in the stats: intVal0 as gold and intVal2 as foodUp. intVal1 is left at
    // 0, which the score must show.
    rewards.intVal0 = 5;
    rewards.intVal2 = 2;
    CollisionRule rule(field);
    rule.outcome.pDoDamage = &field.game.tables.damages.at(1);
    rule.outcome.nDoTargetBuffId = Rage;
    rule.outcome.arrDrops = Coins;
    rule.outcome.arrTargetEvenntIDs = Events;
    rule.outcome.extarnVar = rewards;

    // chest touches the hero at once, while aside is out of reach and must stay whole. A count of
    // 2 lets the chest outlive its first collision and break at the second.
    Crate &chest = field.Put(CrateField::Chest, {0, 0, 0.5f}), &aside = field.Put(CrateField::Chest, {0, 0, 2});
    chest.nCollisionCnt = chest.nElementCollisionCnt = 2;
    const Ref<Crate> watched = &chest;
    field.Run(25);
    CHECK(rule.collisions == 1);
    CHECK(Pools(hero).hp == 990);
    CHECK(hero.GetBuffer(Rage));
    CHECK(As<SpyGame>(&field.game)->events == "8 9 ");

    const ActorStatData& record = *field.stats.GetStatData(&hero);
    CHECK(record.gold == 5);
    CHECK(record.score == 0);
    CHECK(record.foodUp == 2);
    CHECK(record.GetPickObjectStat(CrateField::Chest) == 1);

    field.Run(15);
    CHECK(rule.collisions == 2);
    CHECK(chest.states.ends_with("dead "));

    field.Run(120);
    CHECK_FALSE(watched);
    CHECK_FALSE(aside.IsKilled());
    CHECK(*field.game.dropManager()->GetPicked().Find(1) == 6);
}

TEST_CASE("collisions: a fast move meets what it crosses, but neither a birth nor an old move does") {
    CrateField field;
    // The hero is born at 10, with a chest at 5. If its birth counted as a move from the origin,
    // it would cross that chest.
    Actor& hero = field.Dummy(0, {0, 0, 10});
    field.Put(CrateField::Chest, {0, -0.2f, 5});
    CollisionRule rule(field);
    field.Run(5);
    CHECK(rule.collisions == 0);

    field.Put(CrateField::Chest, {0, -0.2f, 13});
    // The jump from 10 to 16 crosses 13 between two frames. The chest put there afterwards meets
    // no new move, so the total stays at 1.
    hero.SetPosition({0, 0, 16});
    field.Run(5);
    CHECK(rule.collisions == 1);

    field.Put(CrateField::Chest, {0, -0.2f, 13});
    field.Run(5);
    CHECK(rule.collisions == 1);
}

TEST_CASE("collisions: a callback may remove either side, or begin the next battle") {
    for (int deed = 0; deed < 3; ++deed) {
        CAPTURE(deed);
        CrateField field;
        Actor& hero = field.Dummy(0);
        Crate& chest = field.Put(CrateField::Chest, {0, 0, 0.5f});
        field.Put(CrateField::Chest, {0, 0, -0.5f});

        CollisionRule rule(field);
        // Both chests touch the hero. Removing one side still leaves two contacts reported. After
        // a restart the second contact belongs to the old battle and must be dropped, which leaves
        // one.
        rule.onCollision = [&] {
            if (deed == 0) chest.SetDestroy();
            if (deed == 1) hero.SetDestroy();
            if (deed == 2) field.Restart();
        };
        field.Run(10);
        CHECK(rule.collisions == (deed == 2 ? 1 : 2));
    }
}

TEST_CASE("obstacles: one shows and then wakes as the player comes near, at any height") {
    CrateField field;
    Crate& crate = field.Put(CrateField::Barrel, {});
    crate.visibleRadius = 10;
    crate.activeRadius = 5;
    crate.states.clear();

    const struct {
        int distance;
        const char* states;
    } steps[] = {{12, ""}, {10, "enter "}, {6, "enter "}, {5, "enter amazing "}};
    for (const auto& step : steps) {
        // The player is 50 up, yet only the distance along the ground counts. Both radii include
        // their border: 10 shows the crate and 5 wakes it. The log grows, so an expected text
        // holds the earlier ones too.
        field.game.SetPlayerPosition({0, 50, step.distance}, nullptr);
        field.Run(2);
        CHECK(crate.states == step.states);
        CHECK(crate.IsVisible() == (step.distance <= 10));
    }
    CHECK(crate.IsActived());
}

TEST_CASE("obstacles: a rolling one stops before the wall ahead, but not at a slope or for a wall behind") {
    const struct {
        float wallZ, slope;
        bool isStopped;
    } cases[] = {{6, 0, true}, {-2, 0, false}, {90, 0.3f, false}};
    for (const auto& row : cases) {
        CAPTURE(row.wallZ);
        CrateField field;
        field.game.AddGround();
        SceneObject &ground = Scenes::Active().Add("ground"), &wall = Scenes::Active().Add("wall");
        for (SceneObject* solid : {&ground, &wall}) solid->layer = Layers::Index("PhysicLayer");
        ground.GetTransform().SetPosition({-10, 0, -10});
        // The height is z times slope, from -10 * slope at the near edge to 90 * slope at the far
        // one, so the ground passes through the barrel's start in each case.
        ground.Add<HeightCollider>().SetHeights(
            2, {-10 * row.slope, -10 * row.slope, 90 * row.slope, 90 * row.slope}, {20, 100});
        wall.GetTransform().SetPosition({0, 0, row.wallZ});
        wall.Add<BoxCollider>().SetSize({20, 8, 1});

        Crate& barrel = field.Put(CrateField::Barrel, {});
        field.Run(2);
        // Four units a second for 60 frames would bring it to about 8. The wall at 6 begins at
        // 5.5, so z stays below 6 only if the barrel has stopped.
        barrel.SetSpeedXZ({0, 0, 4});
        field.Run(60);
        CHECK((barrel.GetPosition().z < 6) == row.isStopped);
        for (SceneObject* solid : {&ground, &wall}) DestroyNow(solid);
    }
}

TEST_CASE("obstacles: path runs, in the world and as an offset") {
    CrateField field;
    Crate& crate = field.Put(CrateField::Barrel, {5, 0, 0});
    // The result is the duration: 4 units at speed 0, which counts as 1, take 4 seconds, and 6
    // units at speed 2 take 3. A path without length gives -1 and leaves no run behind.
    CHECK(crate.RunAlongPathPoint({}, {0, 0, 4}, 0, true, false, false) == 4);
    CHECK(crate.RunAlongPathPoint({}, {}, 1, true, false, false) == -1);
    CHECK_FALSE(crate.IsRunAlongPath());

    CHECK(crate.RunAlongPathPoint({}, {0, 0, 6}, 2, true, false, true) == 3);
    field.Run(45);
    CHECK(DistanceOf(crate, {5, 0, 3}) < 0.05f);
    crate.PauseRunAlongPathPoint();
    field.Run(30);
    CHECK(DistanceOf(crate, {5, 0, 3}) < 0.05f);

    crate.RunAlongPathPoint({}, {6, 0, 0}, 6, true, true, false);
    crate.AppendRunAlongPathByTimeStep({6, 0, 6}, 1, -1);
    field.Run(70);
    CHECK(DistanceOf(crate, {6, 0, 6}) < 0.05f);
    CHECK_FALSE(crate.IsRunAlongPath());
}

TEST_CASE_TEMPLATE("move types: monsters and obstacles move alike", Mover, AMonster, Crate) {
    CrateField field;
    const FVector3 spawn(1, 0, 20);
    auto start = [&](EMoveType type, float speed, const Vector4& userData, const Vector3Int& lanes = {}) -> Mover& {
        field.Restart();
        field.game.SetPlayerPosition({}, nullptr);
        // A crate is not an AMonster, so for that type a dummy takes its place. Each start also
        // restarts the battle, so a mover from an earlier start must not be used again.
        AWorldNode* node = &field.Put(CrateField::Barrel, spawn);
        if (!node->Is<Mover>()) node = &field.Dummy(1, spawn);

        Mover& mover = *As<Mover>(node);
        mover.SetMoveType(type);
        mover.SetMoveParam(speed, {0, 0, 6}, userData, lanes, static_cast<Vector3>(spawn));
        return mover;
    };

    SUBCASE("fixed") {
        REQUIRE(ConfigUtil::RoadCount == 3);
        constexpr int RightLane = 4;
        Mover& snapped = start(EMoveType::Fixed, 1, {}, {RightLane, 0, 0});
        field.Run(3, 0.1f);
        CHECK(DistanceOf(snapped, {4, 0, 20}) < 0.01f);

        // One second takes it only from x 1 to 1.15 on its way to 4, whereas snapped, with 0 in
        // place of the 50, is there within three frames.
        Mover& blended = start(EMoveType::Fixed, 1, {}, {RightLane, 50, 0});
        field.Run(10, 0.1f);
        CHECK(DistanceOf(blended, {1.15f, 0, 20}) < 0.02f);
    }
    SUBCASE("rush") {
        for (EMoveType next : {EMoveType::None, EMoveType::Wander}) {
            Mover& mover = start(EMoveType::Rush, 3, {});
            field.Run(60);
            CHECK(DistanceOf(mover, {1, 0, 26}) < 0.4f);

            mover.SetMoveType(next);
            mover.SetMoveParam(3, {}, {0, 0, 2000, 2000}, {}, {1, 0, 26});
            field.Run(90);
            CHECK(DistanceOf(mover, {1, 0, 26}) < 0.4f);
        }
    }
    SUBCASE("wander") {
        // Six units at speed 6 take one second, so after two the mover is waiting at the far end,
        // and after five it is back at its start.
        Mover& mover = start(EMoveType::Wander, 6, {0, 0, 2000, 2000});
        field.Run(60);
        CHECK(DistanceOf(mover, {1, 0, 26}) < 0.3f);
        field.Run(90);
        CHECK(DistanceOf(mover, spawn) < 0.3f);
    }
    SUBCASE("standoff") {
        Mover& mover = start(EMoveType::Standoff, 100, {8, 0, 1000, 0});
        field.game.SetPlayerPosition({2, 7, 3}, nullptr);
        // It takes the player's x and keeps 8 ahead in z, 3 + 8 = 11, but ignores the height of 7.
        // Ten frames later the move has ended by itself.
        field.Run(25);
        CHECK(DistanceOf(mover, {2, 0, 11}) < 0.05f);
        field.Run(10);
        CHECK(mover.GetMoveType() == EMoveType::None);
    }
    SUBCASE("damaged values") {
        for (float value : {-1.0f, 1e30f, std::numeric_limits<float>::quiet_NaN()}) {
            for (EMoveType type : {EMoveType::Fixed, EMoveType::Rush, EMoveType::Wander, EMoveType::Standoff}) {
                const Ref<Mover> mover = &start(type, value, {value, value, value, value}, {-1, INT32_MAX, INT32_MIN});
                field.Run(5);
                CHECK(mover);
            }
        }
    }
}

TEST_CASE("monsters: one waits for the player, and can be fought once its last radius is reached") {
    for (int activeRadius : {0, 3}) {
        CAPTURE(activeRadius);
        Battlefield field;
        auto& monster = *As<AMonster>(&field.Dummy(1));
        monster.SetVisible(false);
        monster.EnableAI(false);
        monster.SetVisibleRadius(5);
        monster.SetActiveRadius(activeRadius);

        for (int distance : {6, 5, 3}) {
            CAPTURE(distance);
            field.game.SetPlayerPosition({0, 50, distance}, nullptr);
            field.Run(3);
            // With an active radius of 0 the visible one takes its part: at distance 5 the monster
            // is then awake, while with 3 it is only visible.
            const bool isAwake = distance <= (activeRadius > 0 ? activeRadius : 5);
            CHECK(monster.IsVisible() == (distance <= 5));
            CHECK(monster.IsCanLogic() == isAwake);
            CHECK(monster.IsEnableAI() == isAwake);
        }
    }
}

TEST_CASE("collisions: one actor hurts another only if the rules name an attack frame") {
    Battlefield field;
    field.Tables(R"({"damages": {"1": {"amount": 10}}})");
    Actor &hero = field.Dummy(0), &grunt = field.Dummy(1);
    CollisionRule rule(field);
    rule.outcome.pDoDamage = &field.game.tables.damages.at(1);

    // The damage row alone does nothing. Once userData holds an AttackFrameParameter, the second
    // actor loses 10 and the first, the attacker, nothing.
    field.damager.OnCollision(&hero, &grunt, {});
    CHECK(Pools(grunt).hp == 1000);

    AttackFrameParameter frame;
    rule.outcome.userData = frame;
    field.damager.OnCollision(&hero, &grunt, {});
    CHECK(Pools(grunt).hp == 990);
    CHECK(Pools(hero).hp == 1000);
}
