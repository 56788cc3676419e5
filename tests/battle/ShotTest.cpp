/*
 * Launches projectiles at dummies and judges the hits by the hit points that are left. Each test
 * adjusts the one projectile row of its range, spawns its actors, shoots and runs some frames; the
 * row has to be set before the launch. A dummy starts with 1000, so 990 means exactly one hit of
 * 10.
 */
#include "battle/Battlefield.h"
#include "skill/projectile/ProjectileManager.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {

// A shot from chest height of the first actor, which deals 10 damage.
struct ShootingRange : Battlefield {
    // A reference into the table and no copy, so what a test writes here is what projectile 900
    // flies with.
    ProjectileData& row = game.tables.projectiles[900];

    ShootingRange() {
        Tables(R"({"damages": {"90": {"amount": 10}}})");
        row.id = 900;
        row.damage = 90;
        row.launch_flag = static_cast<uint32_t>(ELaunchFlag::DirectionLuanch);
        row.speedLows = {{0, 0, 20}};
        row.accelerations = {{}};
        row.life_time = 3;
        row.hit_count = 1;
        row.attack_type_filer = 2;
        row.aabb_min = {-0.2f, -0.2f, -0.2f};
        row.aabb_max = {0.2f, 0.2f, 0.2f};
    }
    void Shoot(Actor& shooter, AWorldNode* target = nullptr) {
        // Gives the new actors a few frames before the shooter's position is read.
        Run(3);
        const FVector3 chest = shooter.GetPosition() + FVector3::up;
        game.GetProjectileManager()->LaunchProjectile(
            900, &shooter, nullptr, nullptr, 0, chest, FVector3::forward, target);
    }
};

}

TEST_CASE("shots: a fast one hits what it passes in a long frame") {
    // At speed 80 a frame of 0.2 covers 16 units. The bodies at 9 and 14 lie inside the first
    // stretch and the one at 21 inside the second, so a look at the end points alone would miss
    // them.
    for (int distance : {9, 14, 21}) {
        ShootingRange range;
        range.row.speedLows = {{0, 0, 80}};
        Actor &archer = range.Dummy(0), &enemy = range.Dummy(1, {0, 0, distance});
        range.Shoot(archer);
        range.Run(8, 0.2f);
        CHECK(Pools(enemy).hp == 990);
    }
}

TEST_CASE("shots: an arc that ends at its target hits it") {
    for (int distance : {5, 8, 11}) {
        ShootingRange range;
        range.row.type = EProjectileType::TrackPath;
        range.row.speedLerp = {20, 20};
        range.row.speedLows = {{0, 0, 0}, {0, 2, -3}};
        range.row.speedUppers = {{0, 2, 3}, {0, 0, 0}};
        range.row.speedMaxs = {{0, 0, 0}, {0, 1, 0}};
        range.row.accelerations = {{1, 0, 0}, {1, 0, 0}};
        Actor &archer = range.Dummy(0), &enemy = range.Dummy(1, {0, 0, distance});
        range.Shoot(archer, &enemy);
        range.Run(60);
        CHECK(Pools(enemy).hp == 990);
    }
}

TEST_CASE("shots: one for friends passes its shooter, unless that is its target") {
    for (bool aimsAtShooter : {false, true}) {
        ShootingRange range;
        range.row.attack_type_filer = 1;
        range.row.speedLows = {{0, 0, 5}};
        Actor &healer = range.Dummy(0), &friendly = range.Dummy(0, {0, 0, 6});
        // The shot starts at the healer's chest, so it meets the healer first in both passes; the
        // target decides whether that counts as a hit.
        range.Shoot(healer, aimsAtShooter ? &healer : &friendly);
        range.Run(60);
        CHECK(Pools(healer).hp == (aimsAtShooter ? 990 : 1000));
        CHECK(Pools(friendly).hp == (aimsAtShooter ? 1000 : 990));
    }
}

TEST_CASE("shots: an explosion hits a body that it only touches") {
    ShootingRange range;
    range.row.explode_range = 1.5f;
    Actor &archer = range.Dummy(0), &enemy = range.Dummy(1, {0, 0, 6});
    // 1.7 is outside the range of 1.5, but this body reaches into it; at 2.5 the whole body is
    // outside.
    Actor &touched = range.Dummy(1, {1.7f, 0, 6}), &spared = range.Dummy(1, {-2.5f, 0, 6});
    range.Shoot(archer);
    range.Run(30);
    // Leaves open whether the blast adds to the direct hit.
    CHECK(Pools(enemy).hp < 1000);
    CHECK(Pools(touched).hp == 990);
    CHECK(Pools(spared).hp == 1000);
}
