#include "actor/Arena.h"
#include "actor/ConfigUtil.h"
#include "Allocations.h"
#include "engine/base/Scoped.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/HeightCollider.h"
#include "render/terrain/TerrainLayerElement.h"
#include "world/terrain/ATerrainLayers.h"
#include "world/terrain/TerrainGridMap.h"

using namespace morvane;

namespace {

// A floor, and on it a ramp that rises by 3 between x = 4 and x = 16.
void AddHill(Arena& arena) {
    // The top of the floor is at y = 0. The height field has three columns and two rows, 12 apart
    // in x and 20 in z: 0 at x = 4, then 3 at x = 16 and x = 28. That makes a slope of one in four
    // with level ground behind it, for z from -10 to 10.
    arena.AddBox({0, -0.5f, 0}, {200, 1, 200});
    arena.AddSolid({4, 0, -10}).Add<HeightCollider>().SetHeights(3, {0, 3, 3, 0, 3, 3}, {12, 20});
}

// The height that a test expects at x, such as 2.5 at x = 14. It has to agree with AddHill.
double HillHeight(FFloat x) { return std::clamp((x.ToDouble() - 4) / 4, 0.0, 3.0); }

class FloatingAgent : public ActorAgent {
    TYPE(FloatingAgent, ActorAgent)
public:
    FFloat height = 2;
    FVector3 GetInnerPosition() const override { return {0, height, 0}; }
};
REGISTER(FloatingAgent)

// Its override can't be called by name from outside.
class HoveringAgent : public ActorAgent {
    TYPE(HoveringAgent, ActorAgent)
private:
    FVector3 GetInnerPosition() const override { return {0, 1, 0}; }
};
REGISTER(HoveringAgent)

class PausingAgent : public ActorAgent {
    // Pauses the game from inside an actor's own update, once for each time that `isDue` is set;
    // the exchange clears the flag before the pause.
    TYPE(PausingAgent, ActorAgent)
public:
    bool isDue = false;

protected:
    void InnerUpdate(FFloat) override {
        if (std::exchange(isDue, false)) GetActor()->GetGameModule()->Pause();
    }
};
REGISTER(PausingAgent)

}

TEST_CASE("actor: a jump matches the closed form, and reports its top and its landing once") {
    for (int speed : {5, 8, 20}) {
        CAPTURE(speed);
        Arena arena;
        arena.State("top", Type::JumpTopRight, 0.1f);
        SpyActor& hero = arena.Spawn();
        hero.SetSpeed({2, speed, 0});

        for (int n = 1;; ++n) {
            // Gravity lowers the speed before the step is made, so frame k moves by (speed - 9.8 *
            // k * Step) * Step, and the sum over n frames has n(n + 1)/2 where a smooth curve
            // would have n²/2. At speed 5 the first frame ends at 0.167 - 0.011 = 0.156.
            double time = n * Arena::Step, height = speed * time - 9.8 * Arena::Step * Arena::Step * n * (n + 1) / 2;
            if (height < 0) break;
            arena.Run(1);
            // The tolerance grows with n because the rounding of the fixed-point numbers adds up
            // from frame to frame.
            REQUIRE(Gap(hero.GetPosition(), Vector3(2 * time, height, 0)) < 0.0002 * n);
            // Near the ground the type may still be Ground, so it is checked only higher up. The
            // jump at speed 5 reaches about 1.19 and skips this check.
            if (height > 1.3 && n > 5) REQUIRE(hero.GetGroundType() == EActorGroundType::Air);
        }

        arena.Run(30);
        CHECK(hero.Spy().begun == "top idle");
        CHECK(hero.Spy().landings == 1);
        CHECK(hero.GetPosition().y == 0);
        CHECK(hero.GetGroundType() == EActorGroundType::Ground);
    }
}

TEST_CASE("actor: a slide matches the closed form, and friction never reverses it") {
    Arena arena;
    SpyActor& hero = arena.Spawn();
    hero.SetSpeed({6, 0, -3});
    hero.SetFraction(4);

    auto slid = [](double speed, int frames) {
        // Friction takes 4/30 from the speed in a frame, on x and z separately: the 6 along x
        // lasts 45 frames, the 3 along z only 22, so the path bends. If rounding makes the 45 a
        // 44, the result stays 4.4, as the last of these frames moves nothing.
        int n = std::min(frames, static_cast<int>(speed / (4 * Arena::Step)));
        return speed * n * Arena::Step - 4 * Arena::Step * Arena::Step * n * (n + 1) / 2;
    };
    for (int n = 1; n <= 60; ++n) {
        arena.Run(1);
        REQUIRE(Gap(hero.GetPosition(), Vector3(slid(6, n), 0, -slid(3, n))) < 0.01);
    }
    CHECK(!hero.HasSpeedXZ());

    // Friction that exceeds the speed gives zero, not -0.2. A speed as small as 0.005 is returned
    // unchanged.
    CHECK(Actor::APPLY_FRACTION(0.3f, 0.5f, 1) == 0);
    CHECK(Actor::APPLY_FRACTION(0.005f, 0.5f, 1) == 0.005f);
    CHECK(Actor::APPLY_FRACTION(0.011f, 0.012f, 1) == 0); // their product is too small for a fixed-point number
}

TEST_CASE("actor: after standing for ten minutes it still follows a hill") {
    Arena arena;
    AddHill(arena);
    SpyActor& hero = arena.Spawn();
    hero.SetDirectionImmediately(FVector3::right);
    // That is 18000 updates, thirty a second for ten minutes. Standing still must neither shift
    // the actor nor make it stop looking for the ground.
    for (int frame = 0; frame < 10 * 60 * 30; ++frame) arena.battle.world()->Update(0);
    CHECK(Gap(hero.GetPosition(), {}) < 0.001);

    while (hero.GetPosition().x < 20) {
        hero.SetSpeedXZ(5, 0);
        arena.Run(1);
        REQUIRE(std::abs(hero.GetPosition().y.ToDouble() - HillHeight(hero.GetPosition().x)) < 0.02);
    }
    CHECK(Gap(hero.GetDirection(), Vector3::Right) < 0.01);
}

TEST_CASE("actor: it runs down a slope without leaving the ground") {
    for (int angle : {20, 30, 45})
        for (int speed : {5, 8}) {
            CAPTURE(angle);
            CAPTURE(speed);
            // The field falls from length * slope at x = 0 to zero at x = 40. The loop below ends
            // one unit before the edge, so the actor does not run off it.
            const float slope = std::tan(static_cast<float>(angle) * ToRadians), length = 40;
            Arena arena;
            arena.AddSolid({0, 0, -10})
                .Add<HeightCollider>()
                .SetHeights(2, {length * slope, 0, length * slope, 0}, {length, 20});
            SpyActor& hero = arena.Spawn({1, (length - 1) * slope, 0});
            arena.Run(10);

            for (int frame = 0; hero.GetPosition().x < length - 1; ++frame) {
                hero.SetSpeedXZ(speed, 0);
                // Frame 20 takes three times as long as the others. At speed 8 on 45 degrees the
                // ground then drops by 0.8 in one step, and the actor still has to be on it
                // afterwards.
                arena.Run(1, frame == 20 ? 0.1f : 1 / 30.0f);
                const FVector3 place = hero.GetPosition();
                REQUIRE(std::abs(place.y.ToFloat() - (length - place.x.ToFloat()) * slope) < 0.05f);
                REQUIRE(hero.GetGroundType() == EActorGroundType::Ground);
            }
        }
}

TEST_CASE("actor: one that runs along a wall on a slope stays on the ground beside it") {
    const float slope = std::tan(20 * ToRadians), length = 40;
    for (float height : {3, 30}) {
        CAPTURE(height);
        Arena arena;
        arena.AddSolid({0, 0, -10})
            .Add<HeightCollider>()
            .SetHeights(2, {0, length * slope, 0, length * slope}, {length, 20});
        // The wall's face is at x = 9.25, a quarter of a unit from the side of the actor, which is
        // one unit wide and runs at x = 10. The ground found for it must be the slope, not the top
        // of the wall, whether that is 3 or 30 high.
        arena.AddBox({9, 10 * slope + height / 2, 0}, {0.5f, height, 20});

        SpyActor& hero = arena.Spawn({10, 10 * slope, -8});
        for (int frame = 0; frame < 90; ++frame) {
            hero.SetSpeedXZ(0, 5);
            arena.Run(1);
            const Vector3 place(hero.GetPosition());
            REQUIRE(std::abs(place.y - place.x * slope) < 0.05f);
            REQUIRE(std::abs(place.x - 10) < 0.5f);
        }
    }
}

TEST_CASE("actor: one that stands on a slope stays there, and one that runs across it keeps its line") {
    Arena arena;
    AddHill(arena);
    SpyActor& hero = arena.Spawn({14, 2.5f, -8});
    // Twenty seconds without a speed: gravity must not make it creep down the ramp. The run that
    // follows covers 4 * 4 = 16 units along z at a constant height.
    arena.Run(600);
    CHECK(Gap(hero.GetPosition(), {14, 2.5f, -8}) < 0.01);

    hero.SetSpeedXZ(0, 4);
    arena.Run(120);
    CHECK(Gap(hero.GetPosition(), {14, 2.5f, 8}) < 0.05);
}

TEST_CASE("actor: on a slope it leans with the ground and keeps its heading") {
    Arena arena;
    arena.data->stance_desc[0].turn_speed = 0.1f;
    AddHill(arena);
    SpyActor& hero = arena.Spawn({14, 2.5f, 0});
    arena.Run(600);

    // The ramp rises by 1 over 4, so its normal points along (-1, 4, 0). The heading stays +z, and
    // the lean must not count as a turn that is still going on.
    CHECK(Gap(hero.GetUp(), Normalize(Vector3(-1, 4, 0))) < 0.01);
    CHECK(Gap(hero.GetDirection(), Vector3::Forward) < 0.01);
    CHECK(!hero.IsTurnning());
}

TEST_CASE("actor: running along +z it stops at a wall ahead, not at one behind") {
    Arena arena;
    arena.AddBox({0, -0.5f, 0}, {200, 1, 200});
    // This wall spans z from -0.25 to -0.15 and so overlaps the actor, which reaches back to -0.5.
    // A test for mere contact would hold the actor here. The wall ahead begins at z = 10, where
    // the actor stops half a unit short; its speed along x goes on.
    arena.AddBox({0, 1, -0.2f}, {50, 4, 0.1f});
    arena.AddBox({0, 1, 10.5f}, {50, 4, 1});
    SpyActor& hero = arena.Spawn();
    hero.SetSpeedXZ(1, 3);
    arena.Run(150);

    CHECK(hero.GetPosition().z.ToDouble() == doctest::Approx(9.5).epsilon(0.01)); // it is one unit wide
    CHECK(hero.GetSpeed().z == 0);
    CHECK(hero.GetSpeed().x == 1);
}

TEST_CASE("actor: a long frame leads it across no row of blocked cells") {
    // Scoped puts the old cell size back at the end of the test, which matters because the setting
    // is global.
    const Scoped cellsOfOneUnit(TerrainGridSpace::TerrainGridSize, Vector2Int{2, 2});
    for (float seconds : {1 / 30.0f, 0.1f, 0.3f}) {
        CAPTURE(seconds);
        Arena arena;
        arena.battle.AddGround();
        auto map = std::make_shared<TerrainGridMap>(
            1, 0, Vector2Int{-1200, -1200}, Vector2Int{1200, 1200}, Vector2Int{100, 100});
        map->Build(false, false);
        // Grid coordinates are hundredths of a unit: the blocked row lies at x = 2. At 0.3 s a
        // frame moves the actor by 3 units, more than a cell, so a check of the end point alone
        // would let it jump across.
        for (int z = -1200; z <= 1200; z += 50) map->SetGridStateByWorld({200, 0, z}, EGridState::Obstacle);
        ATerrainLayers::AddGridMap(&arena.battle, map);

        SpyActor& hero = arena.Spawn();
        for (int frame = 0; frame < 30; ++frame) {
            hero.SetSpeedXZ(10, 0);
            arena.Run(1, seconds);
        }
        CHECK(hero.GetPosition().x < 2.5f);
    }
}

// A bridge of the scene, or one that comes from the instance pools.
TEST_CASE("actor: a bridge is ground for one that is on it, and none for one that passes below") {
    for (const auto& [height, isPooled] : {std::pair(2.5f, false), {4.0f, false}, {2.5f, true}, {4.0f, true}})
        for (bool isAbove : {false, true}) {
            CAPTURE(height);
            CAPTURE(isPooled);
            CAPTURE(isAbove);
            Arena arena;
            arena.AddBox({0, -0.5f, 0}, {200, 1, 200});
            // The deck is half a unit thick and its top is at `height`, so the lower bridge leaves
            // 2 units of room beneath it. It reaches from x = -4 to 4, and the run from -3 to 2
            // stays on or under it.
            SceneObject& bridge = arena.AddSolid({0, height - 0.25f, 0});
            auto& deck = bridge.Add<BoxCollider>();
            deck.SetSize({8, 0.5f, 8});
            if (isPooled) {
                bridge.layer = 0;
                auto& element = bridge.Add<TerrainLayerElement>();
                element.m_Collider = {&deck};
                element.layerHeight = 0.25f; // from the object's origin, which is the middle of the box
                // The object was made by AddSolid and not by a pool, so the test makes the pool's
                // calls itself, ready before start.
                element.OnPoolReady();
                element.OnPoolStart();
            }
            const FFloat level = isAbove ? height : 0.0f;
            SpyActor& hero = arena.Spawn({-3, level, 0});
            for (int frame = 0; frame < 30; ++frame) {
                hero.SetSpeedXZ(5, 0);
                arena.Run(1);
                REQUIRE(FMath::Abs(hero.GetPosition().y - level) < 0.01f);
            }
        }
}

TEST_CASE("actor: a launch without friction ends where it lands, also for one that dies on the way") {
    for (bool dies : {false, true}) {
        CAPTURE(dies);
        Arena arena;
        arena.State("flight", Type::Fly01Hurt, 0.5f);
        arena.State("dead", Type::Dead, 9);
        SpyActor& hero = arena.Spawn();
        hero.StartActionByType(Type::Fly01Hurt);
        hero.SetGroundType(EActorGroundType::Air);
        hero.Push({4, 5, 0});
        arena.Run(10);
        hero.SetKilled(dies);
        arena.Run(60);
        // Up at 5 and down again takes 2 * 5 / 9.8 = 1.02 s, which at speed 4 gives 4.08 units.
        // The flight state ends after 0.5 s, or is replaced by death, while the actor is still in
        // the air; neither may cut the flight short.
        CHECK(hero.GetPosition().x.ToDouble() == doctest::Approx(4 * 2 * 5 / 9.8).epsilon(0.05));
        CHECK(!hero.HasSpeedXZ());
    }
}

TEST_CASE("actor: its walk waits for the end of whatever else moves it") {
    const struct {
        const char* name;
        Type state; // Idle: none
        float speed, lift, friction;
        // While a state lasts, a push without friction goes on: 3 * 0.5 s = 1.5. A lift of 4.9
        // keeps it in the air for a second, beyond the state's end: 3. Friction of 9 stops a speed
        // of 3 after 3² / (2 * 9) = 0.5. With neither a state, a lift nor friction, the push has
        // nothing to last for: 0.
        double way; // that it is pushed
    } pushes[] = {{"attack", Type::AttackGround, 0, 0, 0, 0}, {"dash", Type::AttackGround, 3, 0, 0, 1.5},
        {"leap", Type::AttackGround, 3, 4.9f, 0, 3}, {"blow", Type::HurtGroup, -3, 0, 0, -1.5},
        {"blow that lets it slide", Type::HurtGroup, -3, 0, 9, -0.5}, {"throw", Type::Fly01Hurt, -3, 4.9f, 0, -3},
        {"push without a state", Type::Idle, -3, 0, 9, -0.5}, {"one that nothing slows", Type::Idle, -3, 0, 0, 0},
        {"stun", Type::Dizzy, 0, 0, 0, 0}};

    // The walk is asked for before the push, during it, or before it and then withdrawn during it.
    // In the first two cases it must start when the push is over, in the last it must not.
    enum Order { Before, Meanwhile, None };
    for (const auto& push : pushes)
        for (Order order : {Before, Meanwhile, None}) {
            CAPTURE(std::string(push.name));
            CAPTURE(order);
            Arena arena;
            if (push.state != Type::Idle) arena.State("action", push.state, 0.5f);
            SpyActor& hero = arena.Spawn();
            hero.SetIdleType(Type::Run);
            hero.StartActionByType(Type::Run);
            if (order != Meanwhile) hero.SetSpeedXZ(4, 0);
            arena.Run(10);

            const double before = hero.GetPosition().x.ToDouble();
            if (push.state != Type::Idle) hero.StartActionByType(push.state);
            ActionStatePropertyData data;
            data.physic = {.bUseHorSpeed = true,
                .fHorSpeed = push.speed,
                .bUseVerSpeed = push.lift > 0,
                .fVerSpeed = push.lift,
                .bUseFraction = true,
                .fFraction = push.friction};
            hero.ApplyActionStateProperty(data, nullptr);
            if (order == Meanwhile) hero.SetSpeedXZ(4, 0);
            if (order == None) hero.SetSpeedXZ(0, 0);
            double way = 0;
            // The lambda runs after each frame and keeps the latest distance, so `way` is what the
            // actor had covered when the push ended.
            arena.RunUntil([&] {
                way = hero.GetPosition().x.ToDouble() - before;
                return !hero.IsPushed();
            });
            CHECK(std::abs(way - push.way) < 0.35);

            // One frame for the change from push to walk, so that the measured second holds
            // nothing but the walk: 4 units, or 0 if it was withdrawn.
            arena.Run(1);
            const FFloat start = hero.GetPosition().x;
            arena.Run(30);
            CHECK((hero.GetPosition().x - start).ToDouble() == doctest::Approx(order == None ? 0 : 4).epsilon(0.01));
            CHECK(hero.GetFraction() == 0);
        }
}

TEST_CASE("actor: a state beside that does not move the actor keeps no dash, blow or hop going") {
    for (Type type : {Type::AttackGround, Type::HurtGroup, Type::Fly01Hurt}) {
        CAPTURE(ToString(type));
        Arena arena;
        arena.State("aura", Type::Show, 9).bDummy = true;
        arena.State("push", type, 0.5f);
        SpyActor& hero = arena.Spawn();
        hero.StartActionByType(Type::Show);
        hero.StartActionByType(type);
        // The first two pushes last as long as their state, 3 * 0.5 s = 1.5. The hop with a lift
        // of 2.5 lands after 0.51 s and so comes out nearly the same. The aura lasts 9 s; if it
        // counted as the state of the push, the actor would go much further.
        hero.Push({3, type == Type::Fly01Hurt ? 2.5f : 0.0f, 0});
        arena.Run(60);
        CHECK(hero.GetPosition().x.ToDouble() == doctest::Approx(1.5).epsilon(0.1));
    }
}

TEST_CASE("actor: its walk waits for a state beside it that forbids moving, and for such an entrance") {
    enum Case { Speed, Path, Entrance };
    for (Case kind : {Speed, Path, Entrance}) {
        CAPTURE(kind);
        const Type type = kind == Entrance ? Type::Enter : Type::Show;
        Arena arena;
        ActionStateCore& guard = arena.State("guard", type, 0.5f);
        // The entrance is tried without the override flag, the other two cases with it.
        guard.bOverride = kind != Entrance;
        guard.forbidMove = true;
        SpyActor& hero = arena.Spawn();
        hero.SetIdleType(Type::Run);
        hero.StartActionByType(Type::Run);
        if (kind == Path) hero.RunAlongPathPoint({}, {40, 0, 0}, 4, false, true, false);
        else hero.SetSpeedXZ(4, 0);
        arena.Run(10);

        hero.StartActionByType(type);
        // One frame for the guard to take hold, then 13 in which the actor may not move at all.
        // That makes 14 of the 15 frames that the guard lasts. After 10 more it is over, and the
        // run or the path goes on at 4 units a second.
        arena.Run(1);
        FFloat before = hero.GetPosition().x;
        arena.Run(13);
        CHECK(hero.GetPosition().x == before);

        arena.Run(10);
        before = hero.GetPosition().x;
        arena.Run(30);
        CHECK((hero.GetPosition().x - before).ToDouble() == doctest::Approx(4).epsilon(0.01));
    }
}

TEST_CASE("actor: one whose momentum is reset stays where it is, also after the next blow") {
    Arena arena;
    arena.State("hurt", Type::HurtGroup, 0.3f);
    SpyActor& hero = arena.Spawn();
    hero.SetIdleType(Type::Run);
    hero.StartActionByType(Type::Run);
    hero.SetSpeedXZ(4, 0);
    arena.Run(10);
    // This has to drop the remembered walk along with the current speed. Otherwise the walk would
    // start again when the 0.3 s of the blow are over.
    hero.ResetMomentum(false);
    const FVector3 before = hero.GetPosition();
    hero.StartActionByType(Type::HurtGroup);
    arena.Run(30);
    CHECK(hero.GetPosition() == before);
}

TEST_CASE("actor: one that jumps or runs over a ledge runs on where it lands") {
    for (bool jumps : {false, true}) {
        CAPTURE(jumps);
        Arena arena;
        arena.State("jump", Type::JumpStartLeft, 0.3f);
        arena.State("land", Type::JumpEndLeft, 0.3f);
        arena.AddBox({0, -0.5f, 0}, {10, 1, 10});
        // The upper floor ends at x = 5 and the lower one begins there, its top one unit below. In
        // both cases the actor runs for 120 frames, 4 s at speed 4, so it has to come to x = 16:
        // neither the fall nor the jumping and landing states may cost it any way.
        arena.AddBox({50, -1.5f, 0}, {90, 1, 10});
        SpyActor& hero = arena.Spawn();
        hero.SetIdleType(Type::Run);
        hero.StartActionByType(Type::Run);
        hero.SetSpeedXZ(4, 0);
        arena.Run(30);
        if (jumps) {
            hero.SetSpeedY(5);
            hero.StartActionByType(Type::JumpStartLeft);
        }
        arena.Run(90);
        CHECK(hero.GetPosition().x.ToDouble() == doctest::Approx(16).epsilon(0.01));
        CHECK(hero.GetPosition().y == -1);
    }
}

TEST_CASE("actor: the world's limits, forbidding states and the Logic flag stop it") {
    Arena arena;
    ActionStateCore& root = arena.State("root", Type::Enwind, 1);
    root.forbidMove = root.forbidJump = true;
    arena.AddBox({0, -0.5f, 0}, {200, 1, 200});
    arena.battle.world()->SetLimitRegion({-2, 0, -50}, {2, 10, 50});
    SpyActor& hero = arena.Spawn();

    hero.SetSpeedXZ(3, -1);
    arena.Run(60);
    CHECK(hero.GetPosition().x <= 2);
    CHECK(hero.GetPosition().x > 1.8f);
    // The limit takes away the part of the speed that leads out of the region, and the part along
    // it stays.
    CHECK(hero.GetSpeed() == FVector3(0, 0, -1));

    hero.StartActionByType(Type::Enwind);
    hero.SetSpeed({-1, 5, 1});
    arena.Run(1);
    CHECK(hero.GetSpeed() == FVector3::zero);

    hero.StartActionByType(Type::Idle);
    hero.EnableLogic(false);
    // Here the speed may be set, but with the logic switched off it moves nothing.
    hero.SetSpeed({-1, 5, 1});
    FVector3 before = hero.GetPosition();
    arena.Run(3);
    CHECK(hero.GetPosition() == before);
}

TEST_CASE("actor: it slides along the end of a zone into the corner, and not through the side") {
    Arena arena;
    arena.AddBox({0, -0.5f, 0}, {200, 1, 200});
    ATerrainLayers::AddTerrainZoom(&arena.battle, 1, {{-3, 0, -3}, {-3, 0, 3}, {3, 0, 3}, {3, 0, -3}}, {}, false);
    SpyActor& hero = arena.Spawn();

    for (int frame = 0; frame < 120; ++frame) {
        // At z speed 4 it reaches the end of the zone after 0.75 s, slides along it at 2 and is in
        // the corner after 1.5 s. For the remaining 2.5 s it pushes against both sides at once and
        // has to stay.
        hero.SetSpeedXZ(2, 4);
        arena.Run(1);
    }
    CHECK(Gap(hero.GetPosition(), {3, 0, 3}) < 0.2);
}

TEST_CASE("actor: it slides along a zone's side of any direction, and stops if it faces it") {
    Arena arena;
    arena.AddBox({0, -0.5f, 0}, {200, 1, 200});
    SpyActor& hero = arena.Spawn();
    auto at = [](double angle, double length) {
        return Vector3(static_cast<float>(std::sin(angle) * length), 0, static_cast<float>(std::cos(angle) * length));
    };
    for (const float frame : {0.05f, 0.0167f})
        for (const double out : {0.0, 0.3, 0.8, 1.3})    // the way out of the zone, in radians from +z
            for (const double walk : {0.0, 0.7, -1.2}) { // from there to the way that it walks
                CAPTURE(frame);
                CAPTURE(out);
                CAPTURE(walk);
                // The zone is 60 wide and 30 deep. The side under test runs through the origin,
                // and 1.5708 is a right angle, so `side` points along it. The actor starts 0.1
                // inside, and its longest slide stays well short of the corners.
                const Vector3 side = at(out + 1.5708, 30), depth = at(out, 30);
                ATerrainLayers::AddTerrainZoom(&arena.battle, 1, {side, -side, -side - depth, side - depth}, {}, true);
                hero.SetFinalPosition(at(out, -0.1));

                auto wayAfter = [&](float seconds) {
                    for (float time = 0; time < seconds; time += frame) {
                        hero.SetSpeedXZ(at(out + walk, 5));
                        arena.Run(1, frame);
                        // The distance beyond the side, measured along the way out. It is checked
                        // after each frame, so that a short step outside can't go unnoticed.
                        REQUIRE(Dot(static_cast<Vector3>(hero.GetPosition()), at(out, 1)) < 0.01f);
                    }
                    return Dot(static_cast<Vector3>(hero.GetPosition()), at(out + 1.5708, 1));
                };
                const float start = wayAfter(0.5f); // it has come to the side
                // Of the speed of 5, the part along the side is 5 * sin(walk), which in 2 s makes
                // 10 * sin(walk): 0 if the actor faces the side, about -9.3 for a walk of -1.2.
                CHECK(wayAfter(2) - start == doctest::Approx(std::sin(walk) * 10).epsilon(0.05));
            }
}

TEST_CASE("actor: it slides along a row of blocked cells") {
    Arena arena;
    arena.AddBox({0, -0.5f, 0}, {200, 1, 200});
    auto map =
        std::make_shared<TerrainGridMap>(1, 0, Vector2Int{-2000, -2000}, Vector2Int{2000, 2000}, Vector2Int{100, 100});
    map->Build(false, false);
    for (int x = -2000; x < 2000; x += 100) map->SetGridStateByWorld({x, 0, 200}, EGridState::Obstacle);
    ATerrainLayers::AddGridMap(&arena.battle, map);
    SpyActor& hero = arena.Spawn();
    for (int frame = 0; frame < 60; ++frame) {
        hero.SetSpeedXZ(4, 3);
        arena.Run(1);
    }
    // The row blocks z at 2 units, which the actor reaches within the first second. Its speed of 4
    // along x must not suffer: 8 units in 2 s.
    CHECK(hero.GetPosition().x.ToDouble() == doctest::Approx(8).epsilon(0.05));
}

TEST_CASE("actor: a turn takes its time, and a new target may keep its timer") {
    Arena arena;
    SpyActor& hero = arena.Spawn();
    hero.SetDirection(FVector3::right, 0.4f, true);
    CHECK(Gap(hero.GetFinalDirection(), Vector3::Right) < 0.001);

    arena.Run(2, 0.1f);
    CHECK(hero.GetEulerAngle().y.ToDouble() == doctest::Approx(45).epsilon(0.01));

    // With false the new duration of 5 is ignored and the old timer runs on. Half of its 0.4 s is
    // left, so the turn to the back ends after two more frames of 0.1 s.
    hero.SetDirection(FVector3::back, 5, false);
    arena.Run(1, 0.1f);
    CHECK(hero.IsTurnning());
    arena.Run(1, 0.1f);
    CHECK(!hero.IsTurnning());
    CHECK(Gap(hero.GetDirection(), Vector3(0, 0, -1)) < 0.01);
}

TEST_CASE("actor: a crowd pushes a standing actor on the ground, and slows a runner to its run speed") {
    Arena arena;
    arena.data->physics_push_force = 2;
    SpyActor &pushed = arena.Spawn(), &floating = arena.Spawn({50, 0, 0}), &runner = arena.Spawn({100, 0, 0});
    floating.EnableGravity(false);
    floating.SetFinalPosition({50, 0.2f, 0});
    arena.battle.Spawn(arena.row, {0.3f, 0, 0});
    arena.battle.Spawn(arena.row, {50.3f, 0, 0});
    arena.battle.Spawn(arena.row, {100, 0, 1.5f});
    runner.SetSpeedXZ(9, 0);
    arena.Run(3);

    CHECK(pushed.GetPosition().x < 0);
    // At a force of 2 it is pushed by no more than 2 * Step in a frame, 0.2 in three. The floating
    // actor has a neighbour just as close but is not on the ground, so it must not move at all.
    CHECK(pushed.GetPosition().magnitude().ToDouble() <= 3 * 2 * Arena::Step + 0.001);
    CHECK(floating.GetPosition() == FVector3(50, 0.2f, 0));
    CHECK(runner.GetSpeed().x.ToDouble() == doctest::Approx(5).epsilon(0.001));
}

TEST_CASE("actor: one that is sent off once goes round whoever stands in its way, and then on as before") {
    Arena arena;
    arena.data->physics_push_force = 2;
    SpyActor& hero = arena.Spawn();
    for (float x : {-1, 0, 1}) arena.battle.Spawn(arena.row, {x, 0, 6});
    arena.battle.Spawn(arena.row, {0.1f, 0, 9});
    hero.SetSpeedXZ(0, 4);
    // Five seconds at speed 4 would give 20 units, so the way round the others may cost 2 at the
    // most. The speed was set once, so afterwards it must be exactly the old one, with no sideways
    // rest from the detour.
    arena.Run(150);
    CHECK(hero.GetPosition().z > 18);
    CHECK(hero.GetSpeed() == FVector3(0, 0, 4));
}

TEST_CASE("actor: quickness adds to its speeds by the coefficients") {
    Arena arena;
    arena.row.attributes.Quickness = 300;
    arena.row.attributes.Retard = 100;
    arena.State("swing", Type::AttackGround, 1);
    SpyActor& hero = arena.Spawn();
    CHECK(hero.GetRunSpeed() == 5);

    ConfigUtil::SpeedCoefficient = {.K1 = 40, .K2 = 100};
    hero.Sheet().SetExternAttr(EBuffAttrType::RunSpeedRate, 50, false);
    CHECK(hero.GetRunSpeed() == 7.5f);
    CHECK(hero.GetAttackSpeed() == 6);
    hero.StartActionByType(Type::AttackGround);
    // The state runs at 4 although the attack speed is 6, so it does not simply take over the
    // actor's value. At the other end it is held at 0.05, which lets the attack come to its end.
    CHECK(hero.GetCurrentActionState()->GetSpeed() == 4);

    // However slowed it is, it does not move backwards, and its attack ends.
    hero.Sheet().SetExternAttr(EBuffAttrType::RunSpeedRate, -5000, false);
    hero.Sheet().SetExternAttr(EBuffAttrType::AttackSpeedRate, -5000, false);
    CHECK(hero.GetRunSpeed() == 0);
    hero.StartActionByType(Type::AttackGround, 0, 1, true);
    CHECK(hero.GetCurrentActionState()->GetSpeed() == 0.05f);
    // The coefficients are global, so they are put back for the tests that follow. The checks
    // above do not leave the test when they fail, so this line is still reached.
    ConfigUtil::SpeedCoefficient = {};
}

TEST_CASE("actor: a pause changes no position and no HP, and leaves no trace") {
    auto play = [](bool isPausing) {
        Arena arena;
        arena.data->physics_push_force = 1;
        arena.row.attributes.HpRec = 7;
        arena.State("top", Type::JumpTopRight, 0.1f);
        AddHill(arena);
        std::vector<SpyActor*> actors{&arena.Spawn({8, 1, 0}), &arena.Spawn({3, 0, 1}), &arena.Spawn({12, 2, 1.2f})};
        actors[0]->SetSpeed({1, 9, 0});
        actors[1]->RunAlongPathPoint({3, 0, 1}, {15, 3, 1}, 4, false, true, false);
        actors[2]->Sheet().DoHpDrop(60);

        auto describe = [&] {
            std::string text;
            for (SpyActor* actor : actors) {
                FVector3 position = actor->GetPosition();
                // The raw numbers of the fixed-point type are compared, so even a difference in
                // the last digit is found.
                for (int64_t number : {position.x._val, position.y._val, position.z._val, int64_t{actor->Pools().hp}})
                    text += std::to_string(number) + " ";
            }
            return text;
        };
        std::string trace;
        for (int frame = 0; frame < 100; ++frame) {
            arena.Run(1);
            std::string before = describe();
            trace += before + actors[0]->Spy().begun + "\n";
            if (!isPausing) continue;

            arena.battle.Pause();
            // The pause at frame 50 lasts 3 s, long enough for a timer of whole seconds, such as
            // the one for HP, to show that it kept running.
            arena.Run(frame == 50 ? 90 : 2);
            arena.battle.Resume();
            REQUIRE(describe() == before);
        }
        // 100 HP less 60 are 40. The 100 frames take 3.3 s, in which 7 are restored three times,
        // which makes 61.
        CHECK(actors[2]->Pools().hp == 40 + 3 * 7);
        return trace;
    };
    CHECK(play(true) == play(false));
}

TEST_CASE("actor: a pause that begins while the actors are updated stops all of them from the next frame on") {
    Arena arena;
    SpyActor* actors[] = {&arena.Spawn(), &arena.Spawn({0, 0, 9}), &arena.Spawn({0, 0, 18})};
    auto* agent = Create<PausingAgent>();
    actors[1]->SetActorAgent(agent);
    for (SpyActor* actor : actors) actor->SetSpeedXZ(3, 0);
    arena.Run(10);

    agent->isDue = true;
    arena.Run(10);
    // Ten frames at speed 3 give 1.0, and the frame in which the pause begins adds 0.1 for all
    // three. If the pause took effect at once, actors whose turn comes later in that frame would
    // stay at 1.0 and fall out of step.
    for (SpyActor* actor : actors) CHECK(actor->GetPosition().x.ToDouble() == doctest::Approx(1.1).epsilon(0.001));
}

TEST_CASE("actor: under physics control its model's controller moves it") {
    Arena arena;
    arena.row.modelHeight = 3;
    arena.AddBox({0, -0.5f, 0}, {200, 1, 200});
    arena.AddBox({5.5f, 2, 0}, {1, 4, 50});
    SpyActor& hero = arena.SpawnWithModel();
    hero.SetPhysicCtl(true);
    REQUIRE(hero.Spy().GetPhysicCtl());
    // The controller takes its height from the row, and its center is at half of that, which puts
    // its lower end at the actor's feet.
    CHECK(hero.Spy().GetPhysicCtl()->center.y == doctest::Approx(1.5));
    CHECK(hero.Spy().GetPhysicCtl()->height == doctest::Approx(3));

    // These speeds are units per frame.
    hero.SetSpeedXZ(0.2f, 0);
    arena.Run(5);
    CHECK(Gap(hero.GetPosition(), {1, 0, 0}) < 0.05);

    hero.Freezed(true);
    arena.Run(5);
    CHECK(Gap(hero.GetPosition(), {1, 0, 0}) < 0.05);

    hero.Freezed(false);
    arena.Run(100);
    // The wall's face is at x = 5, and the actor stops half its width before it, where 100 frames
    // at 0.2 would have led 20 units further. The check below makes sure that gravity does not
    // pile up in the speed while it stands on the floor.
    CHECK(Gap(hero.GetPosition(), {4.5f, 0, 0}) < 0.1);
    CHECK(hero.GetSpeed().y > -1);
}

TEST_CASE("actor: it follows a transform, also under physics control, until that one's model is recycled") {
    for (bool isPhysical : {false, true}) {
        CAPTURE(isPhysical);
        Arena arena;
        SpyActor &carrier = arena.SpawnWithModel({10, 0, 0}), &rider = arena.SpawnWithModel();
        rider.SetPhysicCtl(isPhysical);
        rider.SetFollowTo(carrier.FindBindSlot("hand"));
        arena.Run(2);
        CHECK(Gap(rider.GetPosition(), {10.5f, 1, 0}) < 0.01);
        CHECK(Gap(rider.GetDirection(), Vector3::Right) < 0.01);

        carrier.SetDestroy();
        arena.Run(2);
        // The hand goes back with the recycled model, which may be parked or used elsewhere. The
        // rider has to let go of it and stay where it was.
        CHECK(rider.GetPosition().x.ToDouble() == doctest::Approx(10.5).epsilon(0.01));
    }
}

TEST_CASE("actor: its position includes its agent's inner position, as long as it has that agent") {
    Arena arena;
    SpyActor& hero = arena.Spawn({3, 0, 0});
    auto* agent = Create<FloatingAgent>();
    hero.SetActorAgent(agent);
    CHECK(hero.GetPosition() == FVector3(3, 2, 0));
    agent->height = 1;
    // The new height shows without a frame in between, so the position must be asked of the agent
    // and not be kept from an earlier call.
    CHECK(hero.GetPosition() == FVector3(3, 1, 0));

    hero.SetActorAgent(nullptr);
    CHECK(hero.GetPosition() == FVector3(3, 0, 0));
    hero.SetActorAgent(Create<HoveringAgent>());
    CHECK(hero.GetPosition() == FVector3(3, 1, 0));
    hero.SetActorAgent(Create<SpyAgent>());
    // This agent replaces one that lifts the actor by 1, and that lift has to go with the old
    // agent.
    CHECK(hero.GetPosition() == FVector3(3, 0, 0));
}

TEST_CASE("actor: a steady frame allocates nothing") {
    Arena arena;
    arena.data->physics_push_force = 1;
    AddHill(arena);
    for (int i = 0; i < 6; ++i) arena.Spawn({0, 0, i}).RunAlongPathPoint({0, 0, i}, {90, 0, -i}, 3, false, true, false);
    // The first two seconds let buffers grow to their full size. The goals are 90 units away, so
    // during the count the six are still on their way, up the hill and close enough together to
    // push one another.
    arena.Run(60);

    CHECK(CountAllocations([&] { arena.Run(60); }) == 0);
}
