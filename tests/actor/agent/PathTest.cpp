/*
 * Sends actors along lists of points and checks their path, timing, facing and what they do when
 * the run ends. RunAlongPathPoint returns the planned duration, or -1 if it refuses the path. One
 * flag chooses between placing the actor on the path and steering it there by speed; a steering
 * actor has Run as its idle type until the run is over. The tests then step frames, pausing,
 * extending or disturbing the run on the way.
 */
#include "actor/Arena.h"

using namespace morvane;

TEST_CASE("paths: the points are visited in order, in the sum of length over speed") {
    std::vector<RunPoint> points{{{0, 0, 0}, Type::Run, 0.5f}, {{6, 0, 0}, Type::Run, 4}, {{6, 0, 0}, Type::Run, 4},
        {{6, 0, 8}, Type::Walk, 0}, {{5, 0, 8}, Type::None, 1}};
    // A stretch uses the scale of the point it starts from. 6 units at 2 × 0.5 take 6 s, the
    // doubled point takes none, 8 units at 2 × 4 take 1 s, and 1 unit at 2 × 0.1 takes 5 s: 12 in
    // all.
    const double arrivals[] = {0, 6, 6, 7, 12}; // at speed 2; a scale counts as 0.1 at least

    Arena arena;
    arena.State("walk", Type::Walk, 1, 0);
    SpyActor& hero = arena.Spawn();
    CHECK(hero.RunAlongPathPoint(points, 2, true, true, false) == 12);

    int frame = 0;
    for (size_t i = 1; i < points.size(); ++i) {
        // The frame count carries on from point to point. The fastest stretch covers 0.27 in a
        // frame, so a tolerance of 0.3 allows for about one frame.
        for (; frame * Arena::Step < arrivals[i]; ++frame) {
            REQUIRE(hero.IsRunAlongPath());
            arena.Run(1);
        }
        CHECK((hero.GetPosition() - points[i].position).magnitude() < 0.3f);
    }
    CHECK(!hero.IsRunAlongPath());
    // The doubled point does not restart the run, and the last point's None leads to idle.
    CHECK(hero.Spy().begun == "run walk idle");
    CHECK(Gap(hero.GetDirection(), Vector3(-1, 0, 0)) < 0.01);
}

TEST_CASE("paths: a steering actor keeps up with its path, through a pause and an added point") {
    Arena arena;
    SpyActor& hero = arena.Spawn();
    CHECK(hero.RunAlongPathPoint(std::vector<FVector3>{{0, 0, 0}, {3, 0, 4}, {3, 0, 9}}, 5, false, true, false) == 2);
    CHECK(hero.GetIdleType() == Type::Run);

    // 30 frames, 1 s at speed 5, bring the actor to the corner 5 units away. The pause must keep
    // it there, however long.
    arena.Run(30);
    hero.PauseRunAlongPathPoint();
    arena.Run(100);
    CHECK(!hero.IsRunAlongPathPlaying());
    CHECK(Gap(hero.GetPosition(), {3, 0, 4}) < 0.2);

    hero.ResumeRunAlongPathPoint();
    // One second of the old path is left and the added point takes another, so the run lasts 60
    // frames and one more to end. The 100 paused frames don't count.
    hero.AppendRunAlongPathByTimeStep({8, 0, 9}, 1, -1);
    CHECK(arena.RunUntil([&] { return !hero.IsRunAlongPath(); }) == 31 + 30);
    CHECK(Gap(hero.GetPosition(), {8, 0, 9}) < 0.3);
    CHECK(!hero.HasSpeedXZ());
    CHECK(hero.GetIdleType() == Type::Idle);
}

TEST_CASE("paths: a local run shifts the actor by its offsets, and faces the way they change") {
    Arena arena;
    SpyActor& hero = arena.Spawn({20, 0, 20});
    hero.RunAlongPathPoint({}, {4, 0, 0}, 2, false, true, true);
    // After 1 s at speed 2 the offset is 2. It is added to the actor's own place, which stays at
    // 20, and is gone once the 2 s are over.
    arena.Run(30);
    CHECK(Gap(hero.GetPosition(), {22, 0, 20}) < 0.01);
    CHECK(Gap(hero.GetDirection(), Vector3::Right) < 0.01);
    CHECK(hero.GetPositionNoAgent(false) == FVector3(20, 0, 20));

    arena.Run(35);
    CHECK(hero.GetPosition() == FVector3(20, 0, 20));
}

TEST_CASE("paths: a locked facing is kept, and degenerate paths end at once") {
    Arena arena;
    SpyActor& hero = arena.Spawn();
    hero.Spy().SetForword(true);
    // A speed of 0 counts as 1, so the duration equals the length. The path leads mostly along z,
    // but the locked facing only follows the sign of x.
    CHECK(hero.RunAlongPathPoint({}, {-1, 0, 7}, 0, true, true, false) == FVector3(-1, 0, 7).magnitude());
    arena.Run(10);
    CHECK(Gap(hero.GetDirection(), Vector3(-1, 0, 0)) < 0.01);

    // Equal ends and a single point are refused with -1. Three points in one place are accepted
    // with a duration of 0, and that run is over after the next frame.
    CHECK(hero.RunAlongPathPoint(FVector3::one, FVector3::one, 1, true, true, false) == -1);
    CHECK(!hero.IsRunAlongPath());
    CHECK(hero.RunAlongPathPoint(std::vector<FVector3>{{}}, 1, true, true, false) == -1);

    CHECK(hero.RunAlongPathPoint(std::vector<FVector3>(3), 1, false, true, false) == 0);
    CHECK(hero.GetIdleType() == Type::Idle);
    arena.Run(1);
    CHECK(!hero.IsRunAlongPath());

    hero.RunAlongPathPoint(std::vector<FVector3>{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}, -1, true, true, false);
    arena.Run(1);
    CHECK(!hero.IsRunAlongPath());
}

TEST_CASE("paths: a steering actor keeps the pace of each stretch, and stands during a pause") {
    struct Case {
        float firstScale;
        FVector3 end;
    };
    // The stretches change from speed 10 to 5 straight ahead, from 10 to 5 around a corner, and
    // from 0.5 to 5 around it.
    for (const Case& c : {Case{2, {20, 0, 0}}, Case{2, {10, 0, 8}}, Case{0.1f, {10, 0, 8}}}) {
        CAPTURE(c.firstScale);
        CAPTURE(c.end.ToString());
        Arena arena;
        SpyActor& hero = arena.Spawn();
        hero.RunAlongPathPoint(
            std::vector<RunPoint>{{{}, Type::Run, c.firstScale}, {{10, 0, 0}, Type::Run, 1}, {c.end, Type::Run, 1}}, 5,
            false, true, false);

        for (int frame = 0; hero.IsRunAlongPath(); ++frame) {
            const FVector3 before = hero.GetPosition();
            if (frame % 20 == 19) {
                hero.PauseRunAlongPathPoint();
                arena.Run(5);
                REQUIRE(hero.GetPosition() == before);
                hero.ResumeRunAlongPathPoint();
            }
            arena.Run(1);
            const FVector3 place = hero.GetPosition(), step = place - before;
            // A step back would mean that the actor had overshot a point and was correcting
            // itself.
            REQUIRE(step.x >= 0);
            REQUIRE(step.z >= 0);
            REQUIRE((place.z < 0.01f || place.x > 9.5f)); // it does not cut the corner
        }
        CHECK(Gap(hero.GetPosition(), Vector3(c.end)) < 0.2);
    }
}

TEST_CASE("paths: an actor that can't rest when its run ends does so as soon as it can") {
    Arena arena;
    SpyActor& hero = arena.Spawn({0, 8, 0});
    // The run takes 0.4 s, but a fall from 8 units about 1.3 s, so the run is over while the actor
    // is still in the air.
    hero.RunAlongPathPoint({0, 8, 0}, {2, 8, 0}, 5, false, true, false);
    hero.StartActionByType(Type::Run);

    SUBCASE("since it falls") {}
    SUBCASE("since it is in a hit-stop") {
        hero.GetCurrentActionState()->Stuck(0.2f, 1);
        hero.StopRunAlongPathPoint();
    }
    SUBCASE("since its agent is reset") { hero.ResetRuntime(); }
    arena.Run(100);
    CHECK(hero.Spy().begun == "run idle");
    CHECK(!hero.HasSpeedXZ());
}

TEST_CASE("paths: a blow that pushes or launches the actor ends its run") {
    for (bool isPlaced : {false, true}) {
        CAPTURE(isPlaced);
        Arena arena;
        arena.State("hurt", Type::HurtGroup, 1);
        SpyActor &hero = arena.Spawn(), &foe = arena.Spawn({0, 0, 9});
        hero.RunAlongPathPoint({}, {0, 0, 9}, 5, isPlaced, true, false);
        arena.Run(10);

        ActionStatePropertyData blow;
        hero.StartActionByType(Type::HurtGroup);
        // The actor runs towards +z while the blow drives it towards -z, so moving back by more
        // than 1 shows that the path no longer leads it. In 10 frames a launch at 8 rises about
        // 2.1.
        blow.physic = {.bUseVerSpeed = true, .fVerSpeed = 8, .bUseDeepSpeed = true, .fDeepSpeed = -8};
        const FVector3 before = hero.GetPosition();
        hero.ApplyActionStateProperty(blow, &foe);
        arena.Run(10);
        CHECK(before.z - hero.GetPosition().z > 1);
        CHECK(hero.GetPosition().y > 2);
    }
}

namespace {

class FaultyAgent : public SpyAgent {
    TYPE(FaultyAgent, SpyAgent)
public:
    // Throws out of the hook that is called while a run is being stopped.
    void OnStopAlongPathPoint() override { throw std::runtime_error("stop"); }
};
REGISTER(FaultyAgent)

}

TEST_CASE("paths: a hook that throws does not keep the actor running") {
    Arena arena;
    SpyActor& hero = arena.Spawn();
    hero.SetActorAgent(Create<FaultyAgent>());
    hero.RunAlongPathPoint({}, {9, 0, 0}, 5, false, true, false);
    arena.Run(10);
    // The error must end up in the log under the agent's type name, and the stop must still clear
    // both the path and the speed.
    hero.StopRunAlongPathPoint();
    CHECK(arena.log.Has("FaultyAgent"));
    CHECK(!hero.IsRunAlongPath());
    CHECK(!hero.HasSpeedXZ());
}
