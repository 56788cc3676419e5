/*
 * Applies property data to actors and checks the motion that follows, both from key frames and
 * from physics speeds. Key frames shift and turn the actor relative to its facing at the start,
 * and bUseEnd decides whether the result stays. Physics values become speed, gravity and friction
 * along the axes of the actor that triggers them. Other tests put slopes, walls and a bounded area
 * in the way and check the place after every frame.
 */
#include "actor/Arena.h"
#include "engine/physics/HeightCollider.h"
#include "world/terrain/ATerrainLayers.h"

using namespace morvane;

namespace {

// Four units forward and a quarter turn, in a second.
ActionStatePropertyData Lunge(bool keepsEnd) {
    // The first key frame keeps its defaults, so the motion starts from the actor's own place and
    // facing. With keepsEnd false the actor returns there when its state ends.
    ActionStatePropertyData data;
    data.bUseFrame = true;
    data.bUseEnd = keepsEnd;
    data.Frames.resize(2);
    data.Frames[1].time = 1;
    data.Frames[1].position = {0, 0, 4};
    data.Frames[1].eulerAngle = {0, 90, 0};
    return data;
}

}

TEST_CASE("property motion: key frames move the actor along its facing, and their end may stay") {
    Arena arena;
    // The state lasts 1.2 s, longer than the motion of 1 s. The 40 frames below take 1.33 s and so
    // pass the end of both.
    arena.State("lunge", Type::AttackGround, 1.2f).action_property_data = {Lunge(false)};
    SpyActor& hero = arena.Spawn();
    hero.SetDirectionImmediately(FVector3::right);
    arena.Run(1);

    // Without tangents the curve is 3t² − 2t³.
    hero.StartActionByName("lunge");
    for (int n = 1; n <= 30; ++n) {
        arena.Run(1);
        // At t = 0.5 the curve gives 4 × 0.25 × 2 = 2, half the way. The actor faces +x, so its
        // forward 4 becomes x, and its yaw goes from 90 to 180.
        double t = n * Arena::Step;
        REQUIRE(Gap(hero.GetPosition(), Vector3(4 * t * t * (3 - 2 * t), 0, 0)) < 0.02);
        REQUIRE(hero.GetEulerAngle().y.ToDouble() == doctest::Approx(90 + 90 * t).epsilon(0.002));
    }
    arena.Run(10);
    CHECK(hero.GetPosition() == FVector3::zero);

    // The second lunge goes the way that the first has turned the actor.
    for (int time = 0; time < 2; ++time) {
        // The first lunge leads 4 along +x and leaves the yaw at 180, so the second leads 4 along
        // -z, to (4, 0, -4).
        hero.ApplyActionStateProperty(Lunge(true), nullptr);
        arena.Run(40);
    }
    CHECK(Gap(hero.GetPosition(), {4, 0, -4}) < 0.05);

    // What is kept has become the actor's own place: a reset leaves it there, and a placement is exact.
    ActionStatePropertyData restart = Lunge(true);
    restart.propertyFlags = ActionStatePropertyData::FrameReset;
    hero.ApplyActionStateProperty(restart, nullptr);
    CHECK(Gap(hero.GetPosition(), {4, 0, -4}) < 0.05);
    arena.Run(40);

    hero.RunAlongPathPoint(hero.GetPosition(), {0, 0, 10}, 20, true, false, false);
    arena.Run(60);
    CHECK(Gap(hero.GetPosition(), {0, 0, 10}) < 0.01);
    hero.SetPosition({0, 0, 20});
    hero.SetDirectionImmediately(FVector3::left);
    arena.Run(1);
    CHECK(Gap(hero.GetPosition(), {0, 0, 20}) < 0.01);
    CHECK(Gap(hero.GetDirection(), {-1, 0, 0}) < 0.01);
}

TEST_CASE("property motion: one lunge goes on from where another has led, also before its end") {
    // Halfway, at the end, and one frame past it. The new lunge must not move the actor when it is
    // applied, and must then add its full 4 units to whatever was reached.
    for (int frames : {15, 30, 31}) {
        CAPTURE(frames);
        Arena arena;
        SpyActor& hero = arena.Spawn();
        hero.ApplyActionStateProperty(Lunge(true), nullptr);
        arena.Run(frames);
        const FVector3 before = hero.GetPosition();
        hero.ApplyActionStateProperty(Lunge(true), nullptr);
        CHECK(hero.GetPosition() == before);
        arena.Run(40);
        CHECK((hero.GetPosition() - before).magnitude().ToFloat() == doctest::Approx(4).epsilon(0.01));
    }
}

TEST_CASE("property motion: a lunge follows the ground, and stops at walls and at the end of the playable area") {
    const float rise = std::tan(20 * ToRadians);
    const struct {
        float rise;
        bool hasWall, hasZone;
        // The bounds on z allow for a shorter way on a slope. The wall is 0.5 thick around z = 3,
        // so its near face is at 2.75; the zone ends at 3.
        float least, most; // the end's z
    } cases[] = {{rise, false, false, 3.1f, 4}, {-rise, false, false, 3.1f, 4}, {0, true, false, 1, 2.7f},
        {0, false, true, 2, 3}};

    for (int at = 0; at < 2 * std::ssize(cases); ++at) {
        const auto& each = cases[at / 2];
        // Each case runs twice, the second time with one frame of 0.3 s. That frame alone would
        // take the lunge from z = 2 to about 3.6, past the wall's face and the zone's end, so
        // checking only the place reached would not be enough.
        const int longFrame = at % 2 ? 15 : -1; // at the lunge's highest speed
        CAPTURE(at);
        Arena arena;
        // The field is 40 long and centred on the origin, so these heights make the ground 20 + z
        // × rise. It is 20 at the start, and the height check in the loop uses the same formula.
        const float start = 20 * (1 - each.rise), end = 20 * (1 + each.rise);
        arena.AddSolid({-20, 0, -20}).Add<HeightCollider>().SetHeights(2, {start, start, end, end}, {40, 40});
        if (each.hasWall) arena.AddBox({0, 22, 3}, {20, 4, 0.5f});
        if (each.hasZone)
            ATerrainLayers::AddTerrainZoom(
                &arena.battle, 1, {{-3, 0, -3}, {-3, 0, 3}, {3, 0, 3}, {3, 0, -3}}, {}, false);

        SpyActor& hero = arena.Spawn({0, 20, 0});
        arena.Run(10);
        hero.ApplyActionStateProperty(Lunge(true), nullptr);
        for (int frame = 0; frame < 40; ++frame) {
            arena.Run(1, frame == longFrame ? 0.3f : 1 / 30.0f);
            const Vector3 place(hero.GetPosition());
            REQUIRE(place.y == doctest::Approx(20 + place.z * each.rise).epsilon(0.002));
            REQUIRE(place.z <= each.most);
        }
        CHECK(hero.GetPosition().z >= each.least);
    }
}

TEST_CASE("property motion: an attack's speed carries the actor through no wall, whatever its direction") {
    for (float height : {4, 12})
        for (const FVector3& direction : {FVector3::forward, FVector3::back, FVector3::left, FVector3::right}) {
            CAPTURE(height);
            CAPTURE(direction.ToString());
            Arena arena;
            // The ground's top is at 0. The wall is 1 thick and 3 units away, so its near face is
            // at 2.5, which is the limit in the loop.
            arena.AddBox({0, -0.5f, 0}, {200, 1, 200});
            arena.AddBox(Vector3(direction * 3) + Vector3(0, height / 2, 0), {1, height, 1});

            arena.State("rush", Type::AttackGround, 1);
            SpyActor& hero = arena.Spawn();
            hero.SetDirectionImmediately(direction);
            arena.Run(2);

            // The second one begins at the wall, and would cross it within two frames.
            for (float speed : {8, 30}) {
                // Without the wall, 25 frames at speed 8 would carry the actor nearly 7 units. The
                // actor is its own trigger, so the deep speed points along its own facing.
                ActionStatePropertyData rush;
                rush.physic = {.bUseHorSpeed = true, .bUseDeepSpeed = true, .fDeepSpeed = speed};
                hero.StartActionByName("rush", 0, 1, true);
                hero.ApplyActionStateProperty(rush, &hero);
                for (int frame = 0; frame < 25; ++frame) {
                    arena.Run(1);
                    REQUIRE(Gap(hero.GetPosition(), {}) < 2.5);
                }
            }
        }
}

TEST_CASE("property motion: physics values follow the trigger's axes, and are drawn in a fixed order") {
    Arena arena;
    SpyActor &hero = arena.Spawn(), &foe = arena.Spawn();
    foe.SetDirectionImmediately(FVector3::right);
    arena.Run(1);

    ActionStatePropertyData blow;
    // Each group is a switch and a range: side 1 to 2, up 3 to 4, deep 5 to 6, gravity 7 to 8,
    // friction 9 to 10.
    blow.physic = {true, 1, 2, true, 3, 4, true, 5, 6, true, 7, 8, true, 9, 10};
    arena.battle.SetRandomSeed(3);
    // Draws the expected values from the same seed. Deep comes before side and up, unlike in the
    // data, and a changed order would give other numbers.
    float deep = arena.battle.GetRamdom(5.0f, 6.0f), side = arena.battle.GetRamdom(1.0f, 2.0f);
    float up = arena.battle.GetRamdom(3.0f, 4.0f), gravity = arena.battle.GetRamdom(7.0f, 8.0f);
    float friction = arena.battle.GetRamdom(9.0f, 10.0f);

    arena.battle.SetRandomSeed(3);
    hero.ApplyActionStateProperty(blow, &foe);
    // The foe faces +x, so deep goes to x, and side, to the foe's right, goes to -z.
    CHECK(Gap(hero.GetSpeed(), {deep, up, -side}) < 0.02);
    CHECK(hero.GetGravity() == gravity);
    CHECK(hero.GetFraction() == friction);

    // A hard body ignores others, but not its own states.
    ActionStatePropertyData back;
    back.physic = {.bUseHorSpeed = true, .fHorSpeed = 3, .bUseVerSpeed = true, .fVerSpeed = 4};
    back.propertyFlags = ActionStatePropertyData::IngoreDir;
    hero.ResetMomentum(false);
    hero.Spy().effects = EffectMask(EBuffEffectBit::HardBody);
    hero.ApplyActionStateProperty(back, &foe);
    CHECK(hero.GetSpeed() == FVector3::zero);

    // Side 3 and up 4 combine to a length of 5, which lies wholly along -z and leaves no height.
    // The gravity and friction drawn for the first blow must be gone.
    hero.ApplyActionStateProperty(back, &hero);
    CHECK(hero.GetSpeed() == FVector3(0, 0, -5));
    CHECK(hero.GetGravity() == 9.8f);
    CHECK(hero.GetFraction() == 0);
}
