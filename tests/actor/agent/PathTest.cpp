#include "actor/Arena.h"

using namespace morvane;

TEST_CASE("paths: the points are visited in order, in the sum of length over speed") {
    std::vector<RunPoint> points{{{0, 0, 0}, Type::Run, 0.5f}, {{6, 0, 0}, Type::Run, 4}, {{6, 0, 0}, Type::Run, 4},
        {{6, 0, 8}, Type::Walk, 0}, {{5, 0, 8}, Type::None, 1}};
    const double arrivals[] = {0, 6, 6, 7, 12}; // at speed 2; a scale counts as 0.1 at least

    Arena arena;
    arena.State("walk", Type::Walk, 1, 0);
    SpyActor& hero = arena.Spawn();
    CHECK(hero.RunAlongPathPoint(points, 2, true, true, false) == 12);

    int frame = 0;
    for (size_t i = 1; i < points.size(); ++i) {
        for (; frame * Arena::Step < arrivals[i]; ++frame) {
            REQUIRE(hero.IsRunAlongPath());
            arena.Run(1);
        }
        CHECK((hero.GetPosition() - points[i].position).magnitude() < 0.3f);
    }
    CHECK(!hero.IsRunAlongPath());
    CHECK(hero.Spy().begun == "run walk idle");
    CHECK(Gap(hero.GetDirection(), Vector3(-1, 0, 0)) < 0.01);
}

TEST_CASE("paths: a steering actor keeps up with its path, through a pause and an added point") {
    Arena arena;
    SpyActor& hero = arena.Spawn();
    CHECK(hero.RunAlongPathPoint(std::vector<FVector3>{{0, 0, 0}, {3, 0, 4}, {3, 0, 9}}, 5, false, true, false) == 2);
    CHECK(hero.GetIdleType() == Type::Run);

    arena.Run(30);
    hero.PauseRunAlongPathPoint();
    arena.Run(100);
    CHECK(!hero.IsRunAlongPathPlaying());
    CHECK(Gap(hero.GetPosition(), {3, 0, 4}) < 0.2);

    hero.ResumeRunAlongPathPoint();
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
    CHECK(hero.RunAlongPathPoint({}, {-1, 0, 7}, 0, true, true, false) == FVector3(-1, 0, 7).magnitude());
    arena.Run(10);
    CHECK(Gap(hero.GetDirection(), Vector3(-1, 0, 0)) < 0.01);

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
