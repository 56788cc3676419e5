/*
 * Flies projectiles through a Range and compares their paths with positions worked out by hand or
 * by formula. A case edits the row in range.shot before Launch, steps with Run, and then reads the
 * shot through a handle that turns false once the shot is gone. Targets, owners and walls are
 * moved or added in between where a flight depends on them. There are 30 steps to a second, so 30
 * of them cover a shot's speed in units.
 */
#include "Range.h"

#include "Allocations.h"

using namespace morvane;
using Follow = AProjectile::EFollowType;
constexpr double Dt = Arena::Step;

TEST_CASE("projectile flight: the three plain kinds follow the parabola in their launch frame") {
    for (EProjectileType type : {EProjectileType::Projectile, EProjectileType::Partition, EProjectileType::BlackHole}) {
        Range range;
        range.shot.type = type;
        range.shot.speedLows = {{1, 8, 6}};
        range.shot.accelerations = {{0, -10, 2}};
        const Ref<AProjectile> shot = range.Launch(FVector3::right); // the frame's x is then the world's z

        for (int n = 1; n <= 45; ++n) {
            range.Run(1);
            // The speed changes before the position in each step, so the fall is a sum of 1 to n
            // and not half the square of t. After 45 steps it is 1.15, where the smooth formula
            // gives 1.125, and that gap would break the tolerance.
            const auto t = static_cast<float>(n * Dt), fall = static_cast<float>(Dt * Dt * n * (n + 1) / 2);
            REQUIRE(Gap(shot->position, {6 * t + 2 * fall, 8 * t - 10 * fall, t}) < 0.01);
        }
        CHECK(shot->GetPosition() == shot->position);
        CHECK(Gap(shot->GetDirection(), Normalize(Vector3(shot->speed))) < 0.02);
    }
}

TEST_CASE("projectile flight: the row's settings change the velocity of each step") {
    struct Case {
        const char* name;
        std::function<void(Range&)> arrange;
        Vector3 velocity;
        FVector3 direction = FVector3::forward;
    };
    // With this flag only the sign of the direction's z counts: a shot to the right has z 0 and
    // goes forward, and {5, 0, -1} goes straight back.
    auto snap = [](Range& r) { r.shot.launch_flag = 7; };
    // Only the z of the team's speed is added, so 10 becomes 15 and the two nines must leave no
    // trace.
    auto run = [](Range& r) { r.battle.SetCurrentRunSpeed({9, 9, 5}); };
    const Case cases[] = {
        {"snapped forward", snap, {0, 0, 10}, FVector3::right},
        {"snapped back", snap, {0, 0, -10}, {5, 0, -1}},
        {"capped",
            [](Range& r) {
                r.shot.speedMaxs = {{0, 0, 4}};
            },
            {0, 0, 4}},
        {"caps are upper bounds only",
            [](Range& r) {
                r.shot.speedMaxs = {{0, 0, 4}};
            },
            {0, 0, -10}, FVector3::back},
        {"with the running team", run, {0, 0, 15}},
        {"without the running team",
            [&](Range& r) {
                run(r);
                r.shot.externLogicSpeed = false;
            },
            {0, 0, 10}},
        {"a buffed owner", [](Range& r) { r.shooter->GetActorParameter()->GetBufferValueCache()[53] = 3; }, {0, 0, 13}},
        {"the game's own speed", [](Range& r) { r.hooks.onLaunch = [](AProjectile& p) { p.extern_speed.x = 2; }; },
            {2, 0, 10}},
        {"a trap", [](Range& r) { r.shot.type = EProjectileType::Trap; }, {}},
        {"no accelerations", [](Range& r) { r.shot.accelerations.clear(); }, {0, 0, 10}},
        {"a frozen owner", [](Range& r) { r.shooter->Freezed(true); }, {}},
        {"a pause", [](Range& r) { r.battle.Pause(); }, {}},
    };

    for (const Case& expected : cases) {
        INFO(std::string(expected.name));
        Range range;
        expected.arrange(range);
        const Ref<AProjectile> shot = range.Launch(expected.direction);
        range.Run(30);
        CHECK(Gap(shot->position, expected.velocity * static_cast<float>(30 * Dt)) < 0.01);
    }
}

TEST_CASE("projectile flight: it waits at its owner's slot, and its life starts after the delay") {
    Range range;
    range.shooter = &range.SpawnWithModel({5, 0, 0});
    range.shot.launch_delay = 0.5f;
    range.shot.life_time = 1;
    const Ref<AProjectile> shot = range.LaunchAll()[0];
    shot->owner_bind_slot = "hand"; // at (0.5, 1, 0), turned to +x
    shot->start_bind_offset = {1, 2, 3};
    shot->SetVisible(false);

    range.shooter->SetFinalPosition({7, 0, 0});
    range.Run(16);
    // The hand is now at (7.5, 1, 0) and faces +x. The offset's 3 therefore goes along x, its 2 up
    // and its 1 to -z, which gives (10.5, 3, -1).
    CHECK(Gap(shot->position, {10.5f, 3, -1}) < 0.01);
    CHECK_FALSE(shot->IsVisible());

    range.Run(2);
    CHECK(shot->IsVisible());
    // That makes 47 steps since the launch: about 15 of delay and 30 of life. Had the life begun
    // at the launch, the shot would have ended near step 30.
    CHECK(range.RunUntil([&] { return !shot->projectile; }) == 29);

    // Without a slot, it keeps its distance from the owner.
    Ref<AProjectile> free;
    {
        ProjectileManager::Projectiles shots;
        range.manager.LaunchProjectile(1, range.shooter.Get(), nullptr, nullptr, 0,
            range.shooter->GetPosition() + FVector3(0, 1.5f, 0.5f), FVector3::forward, nullptr, 0, 0, nullptr, &shots);
        free = shots.at(0);
    }
    range.shooter->SetFinalPosition({9, 0, 0});
    range.Run(2);
    CHECK(Gap(free->position, {9, 1.5f, 0.5f}) < 0.01);
}

TEST_CASE("projectile flight: bounces follow the restitution series") {
    constexpr double Up = 10, Kept = 0.6, Gravity = 9.8;
    Range range;
    range.shot.type = EProjectileType::Bounce;
    range.shot.speedLows = {{0, Up, 4}};
    // The first number is cut to a count of 2, and the second is the share of speed kept at each
    // bounce.
    range.shot.speedLerp = {2.7f, Kept};
    const Ref<AProjectile> shot = range.Launch();
    CHECK(shot->m_nBounceTypeBounceCount == 2);

    for (int bounce = 0; bounce < 3; ++bounce) {
        const double share = std::pow(Kept, bounce), start = shot->position.z.ToDouble();
        double top = 0;
        // The forward speed changes only at a bounce, so this loop runs for exactly one arc. The
        // short step keeps the error of the summed motion within the tolerances. The tops of the
        // three arcs are about 5.1, 1.84 and 0.66.
        for (FFloat forward = shot->speed.z; shot->speed.z == forward; range.Run(1, 0.01f))
            top = std::max(top, shot->position.y.ToDouble());

        CHECK(std::abs(top - std::pow(Up * share, 2) / (2 * Gravity)) < 0.12);
        CHECK(std::abs(shot->position.z.ToDouble() - start - 4 * share * 2 * Up * share / Gravity) < 0.1);
    }
    CHECK(shot->m_nBounceTypeBounceCount == 0);
}

namespace {

Vector3 DeCasteljau(std::array<Vector3, 4> points, double t) {
    for (int count = 3; count > 0; --count)
        for (int i = 0; i < count; ++i) points[i] += (points[i + 1] - points[i]) * static_cast<float>(t);
    return points[0];
}

void MakePath(
    ProjectileData& row, EProjectileParabolicType shape, std::initializer_list<std::array<FVector3, 3>> points) {
    row.type = EProjectileType::TrackPath;
    row.launch_flag = 0;
    row.speedLerp = {10, 10};
    row.speedLows = row.accelerations = {};
    for (const auto& [point, inTan, outTan] : points) row.AddTrackPoint(point, inTan, outTan);
    // The shape lives in the first acceleration, which exists only after a point has been added,
    // so this comes last and needs at least one point.
    row.accelerations[0].y = static_cast<float>(shape);
}

}

TEST_CASE("projectile flight: an arc is the Bezier curve from the start to the target, turned towards it") {
    Range range({20, 0, 0});
    MakePath(
        range.shot, EProjectileParabolicType::StartEnd, {{{{0, 1, 0}, {}, {0, 6, 5}}}, {{{0, 2, 0}, {3, 6, -5}, {}}}});
    const Ref<AProjectile> shot = range.Launch();
    CHECK(shot->life_time == 2);

    int steps = 0;
    range.hooks.onStep = [&](AProjectile& flying) {
        const double share = steps < 59 ? steps * Dt / 2 : 1; // it ends its path in the last frame of its life
        ++steps;
        // The path faces the target along +x, so a tangent's z runs along x and its x along -z.
        // The end's {3, 6, -5} thus puts the third control point at (15, 8, -3).
        const Vector3 expected = DeCasteljau({{{0, 1, 0}, {5, 7, 0}, {15, 8, -3}, {20, 2, 0}}}, share);
        CHECK(Gap(flying.position, expected) < 0.03);
    };
    range.Run(70);
    CHECK(steps == 61);
}

TEST_CASE("projectile flight: a path is timed by its chords, skips repeated points and can end at a moving target") {
    Range range({0, 0, 30});
    MakePath(range.shot, EProjectileParabolicType::TrackPathLinkEnd,
        {{{{6, 0, 8}, {0, 1, 0}, {0, 2, 0}}}, {{{6, 0, 8}, {}, {}}}, {{{0, 0, 16}, {0, 3, 0}, {}}}});

    FVector3 point;
    FFloat pace;
    Ref<AProjectile> shot = range.Launch();
    CHECK(shot->GetTrackKeyframes().size() == 4);
    // The chords from the start are 10, 10 and 14 long at a speed of 10. The repeated point adds
    // neither time nor a keyframe.
    CHECK(shot->life_time.ToFloat() == doctest::Approx(1 + 1 + 1.4).epsilon(0.001));
    REQUIRE(shot->EvaluateTrackPath(1.25f, point, pace));
    // A quarter into the second chord. The curve leaves with the tangent of the first of the two
    // equal points, not with the empty one of its repeat.
    CHECK(Gap(point, DeCasteljau({{{6, 0, 8}, {6, 2, 8}, {0, 3, 16}, {0, 0, 16}}}, 0.25)) < 0.02);

    range.target->SetFinalPosition({5, 0, 30});
    shot->EvaluateTrackPath(99, point, pace);
    CHECK(point == FVector3(0, 0, 30));
    // A time of 99 is past the end and yields the end point, which follows the target only once
    // this flag is set.
    shot->launch_flag = static_cast<uint32_t>(ELaunchFlag::RefreshEndPoint);
    shot->EvaluateTrackPath(99, point, pace);
    CHECK(point == FVector3(5, 0, 30));

    range.shot.accelerations[0].y = static_cast<float>(EProjectileParabolicType::TrackPath);
    range.shot.RemoveTrackPoint(2);
    CHECK(range.Launch()->life_time.ToFloat() == doctest::Approx(1).epsilon(0.001));
}

TEST_CASE("projectile flight: a path that cannot be built stands still and ends with the row's life") {
    Range range(FVector3{});
    MakePath(range.shot, EProjectileParabolicType::StartEnd, {{{{}, {}, {}}}, {{{}, {}, {}}}});
    range.shot.life_time = 1;
    range.Launch();
    CHECK(range.RunUntil([&] { return range.hooks.stopped == 1; }) == 30);

    range.shot.speedUppers.pop_back();
    CHECK(range.LaunchAll().empty());
}

TEST_CASE("projectile flight: a homing shot reaches a standing target, and is still there for the hit pass") {
    for (EProjectileType type : {EProjectileType::Track, EProjectileType::TrackPoint}) {
        for (float seconds : {1 / 30.0f, 1 / 200.0f}) {
            Range range({4, 0, 6});
            range.shot.type = type;
            range.shot.life_time = 3;
            range.shot.speedLerp = {2, 0};

            for (const FVector3& direction : {FVector3::forward, FVector3::left, FVector3::back}) {
                const Ref<AProjectile> shot = range.Launch(direction);
                while (shot->projectile && !shot->track_end) range.Run(1, seconds);
                // The loop also stops if the shot runs out of life, so this tells an arrival from
                // a miss.
                REQUIRE(shot->track_end);
                CHECK(Gap(shot->position, {4, 0, 6}) <= 1);

                range.Run(2, seconds);
                CHECK(range.RunningCount() == 0);
            }
        }
    }
}

TEST_CASE("projectile flight: homing starts after the straight stretch, and does not arrive while time stands still") {
    Range range({10, 0, 3});
    range.shot.type = EProjectileType::Track;
    range.shot.speedLerp = {1000, 3};
    const Ref<AProjectile> shot = range.Launch();
    range.RunUntil([&] { return shot->track_begin; });
    // The turn begins after 3 units. A step covers a third of a unit, so the place is known only
    // roughly, and the turning rate of 1000 swings the shot round at once.
    CHECK(Gap(shot->last_position, {0, 0, 3.2f}) < 0.2);
    CHECK(shot->direction.x > 0.99f);

    // The target now stands on the shot, so distance alone would count as an arrival; the frozen
    // owner has to prevent it.
    range.target->SetFinalPosition(shot->position);
    range.shooter->Freezed(true);
    range.Run(5);
    REQUIRE(shot);
    CHECK_FALSE(shot->track_end);
}

TEST_CASE("projectile flight: a homing shot steers to its aim point") {
    Range range;
    range.target = &range.SpawnWithModel({4, 0, 20});
    range.shot.track_target_slot = {"hand"}; // at (0.5, 1, 0), with an offset of 3 along +x
    range.shot.track_target_offset = {0, 2, 0};
    range.shot.type = EProjectileType::Track;
    const Ref<AProjectile> track = range.Launch(), inLane = range.Launch();
    inLane->targetPosRode = -1;
    range.shot.type = EProjectileType::TrackPoint;
    // A copy under id 2 lets shot 99 be a TrackPoint while the row of the others goes back to
    // Track.
    range.table[2] = range.shot;
    range.shot.type = EProjectileType::Track;
    range.manager.LaunchProjectile(2, range.shooter.Get(), nullptr, nullptr, 0, {}, {}, range.target.Get(), 99);

    range.target->SetFinalPosition({14, 0, 30});
    for (const bool isVisible : {true, false}) { // a hidden model is parked elsewhere
        CAPTURE(isVisible);
        range.target->SetVisible(isVisible);
        range.Run(2);
        // The hand is at x 14.5, and its offset adds 3. The shot in a lane takes x from lane -1
        // instead, and the TrackPoint shot keeps the 7.5 it had at launch and follows only in z.
        CHECK(Gap(track->targetPosition, {17.5f, 3, 30}) < 0.01);
        CHECK(Gap(inLane->targetPosition, {-3, 3, 30}) < 0.01);
        CHECK(Gap(range.manager.FindProjectile(99)->targetPosition, {7.5f, 3, 30}) < 0.01);
    }

    // The model goes back to its pool, and its bones with it.
    range.target->SetDestroy();
    range.Run(3);
    CHECK(Gap(track->targetPosition, {17.5f, 3, 30}) < 0.01);
    CHECK(range.manager.FindProjectile(99)->targetPosition.z > 0);
}

TEST_CASE("projectile flight: the eleven follow modes") {
    struct Case {
        Follow mode;
        FVector3 place;
        bool takesLane;
    };
    // The offset is (1, 2, 3), the start (10, 5, 10), the team at (50, 0, 60), the owner at (20, 0, 30).
    const Case cases[] = {{Follow::FollowTeam, {51, 2, 63}, false}, {Follow::FollowTeamX, {51, 2, 63}, false},
        {Follow::FollowTrigger, {21, 2, 33}, true}, {Follow::FollowTarget, {5, 2, 23}, true},
        {Follow::FollowTargetPositionZ, {1, 2, 23}, true}, {Follow::FollowTriggerPositionZ, {1, 2, 33}, true},
        {Follow::FollowTargetThenPosition, {1, 2, 3}, true}, {Follow::StartTargetPosition, {11, 7, 13}, false},
        {Follow::StartTriggerPosition, {11, 7, 13}, false}, {Follow::StartTargetPositionZ, {1, 2, 13}, false},
        {Follow::StartTriggerPositionZ, {1, 2, 13}, false}};

    Range range;
    range.battle.SetPlayerPosition({50, 0, 60}, nullptr);
    range.shooter->SetFinalPosition({20, 0, 30});
    for (const Case& expected : cases) {
        CAPTURE(static_cast<int>(expected.mode));
        const Ref<AProjectile> shot = range.Launch();
        // These fields are set after the launch, so that they replace what the launch has filled
        // in.
        shot->eFollowType = expected.mode;
        shot->FollowOffset = {1, 2, 3};
        shot->init_position = {10, 5, 10};
        shot->targetPosRode = 3; // there is no such lane
        range.Run(2);
        CHECK(shot->GetPosition() == expected.place);
        CHECK(shot->last_position == expected.place); // or it would hit all that stands between it and its launcher

        shot->targetPosRode = 1;
        shot->launch_flag = static_cast<uint32_t>(ELaunchFlag::KeepBornHeight);
        range.Run(1);
        // Lane 1 lies at x 3, and the offset makes it 4. The height is that of the start, 5,
        // without the offset's 2.
        CHECK(shot->position == FVector3(expected.takesLane ? 4 : expected.place.x, 5, expected.place.z));
    }

    // Two of them end with their target, and two with their owner.
    range.target->SetKilled(true);
    range.Run(1);
    CHECK(range.hooks.stopped == 2);
    range.shooter->SetKilled(true);
    range.Run(1);
    CHECK(range.hooks.stopped == 4);
}

TEST_CASE("projectile flight: walls reflect it as often as its count allows") {
    Range range;
    range.AddBox({0, 5, 5.5f}, {100, 4, 1});
    range.AddBox({0, 5, -5.5f}, {100, 4, 1});
    range.shot.bound_flag = static_cast<uint16_t>(EBoundFlag::PhysicReflectBound);
    range.shot.bound_count = 2;
    // For a forward shot the launch frame's x is the world's -x, so the shot drifts with +2, and
    // the walls turn only z.
    range.shot.speedLows = {{-2, 0, 10}};
    const Ref<AProjectile> shot = range.Launch();
    shot->position.y = 5;

    range.Run(30);
    CHECK(Gap(shot->speed, {2, 0, -10}) < 0.02);
    range.Run(60);
    CHECK(Gap(shot->speed, {2, 0, 10}) < 0.05);
    // The shot meets the walls after about 0.5 and 1.5 seconds. At 2.5 seconds its two reflections
    // are used up, so it passes through the first wall and is near z 10 after three seconds.
    CHECK(shot->position.z > 8);
}

TEST_CASE("projectile flight: the predicted drop is where it comes down, to within one coarse step") {
    Range range;
    range.shot.speedLows = {{0, 10, 4}};
    range.shot.accelerations = {{0, -10, 0}};
    range.shot.life_time = 2.5f;
    CHECK_FALSE(range.Launch()->TestFinalDropPos());

    range.shot.waring_effect = "ring";
    range.shot.waring_duration = 1;
    const Ref<AProjectile> shot = range.Launch();
    REQUIRE(shot->TestFinalDropPos());
    // Rising at 10 against a pull of 10, it is back down after 2 seconds, at z 8. One coarse step
    // is a quarter of a second, or 1 unit at this speed.
    CHECK(std::abs(shot->final_drop_pos.z - 8) <= 4 * 0.25);

    // Without a pull the shot climbs for ever, so there is no drop to predict.
    shot->acceleration.y = 0;
    CHECK_FALSE(shot->TestFinalDropPos());
}

TEST_CASE("projectile flight: a steady stream of shots allocates nothing") {
    Range range;
    range.shot.life_time = 0.5f;
    range.shot.target_effect_hit = "a name that is too long to be stored in place";
    range.shot.OverEventID = 1;
    auto stream = [&] {
        for (int frame = 0; frame < 40; ++frame) {
            range.manager.LaunchProjectile(1, range.shooter.Get(), nullptr, nullptr, 0, {}, FVector3::forward);
            range.Run(1);
        }
    };
    // The first pass may allocate. Its 40 launches outlast the 15 steps of a shot's life, so it
    // reaches the greatest number of shots in flight, and the second pass can live on what is
    // already there.
    stream();
    CHECK(CountAllocations(stream) == 0);
}
