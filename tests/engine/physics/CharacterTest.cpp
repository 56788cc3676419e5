/*
 * Moves character controllers through small scenes of boxes and one sloping heightfield, and
 * compares where they end with positions worked out from the geometry. Block and Stand add objects
 * to the active scene, where they stay, so the loops switch off walkers and obstacles that would
 * get in the way of the next round. The walker is 2 units high and reaches 0.5 to each side, and
 * most of the expected numbers follow from that.
 */
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/HeightCollider.h"
#include "engine/scene/Scene.h"

#include <doctest/doctest.h>
#include <random>

using namespace engine;

// Takes the centre and the full size, so a floor of height 1 at y = -0.5 has its top at 0. The
// tilt is in degrees about the z axis.
static BoxCollider& Block(const Vector3& center, const Vector3& size, float tilt = 0) {
    auto& block = Scenes::Active().Add("block").Add<BoxCollider>();
    block.GetTransform().SetPosition(center);
    block.GetTransform().SetEulerAngles({0, 0, tilt});
    block.SetSize(size);
    return block;
}

static CharacterController& Stand(const Vector3& feet) {
    auto& walker = Scenes::Active().Add("walker").Add<CharacterController>();
    // Raises the shape so that the object's position is at the feet.
    walker.center.y = 1;
    walker.Owner().Add<BoxCollider>(); // its own collider must not block it
    walker.GetTransform().SetPosition(feet);
    return walker;
}

TEST_CASE("character controller: stops, slides, steps, climbs and falls") {
    Block({0, -0.5f, 0}, {40, 1, 40});
    Block({4.5f, 1, 0}, {1, 4, 40});   // a wall
    Block({0, 0.1f, 5}, {4, 0.2f, 2}); // a low step
    Block({0, 3, -5}, {4, 1, 4});      // a roof
    Block({0, 1, 9}, {1, 1, 1}).isTrigger = true;

    // Walls stop the walker 0.51 before their surface, half its width and a small gap, so the wall
    // at x = 4 gives 3.49. The roof's underside is at 2.5, which leaves 0.5 of upward motion for a
    // walker 2 high.
    struct {
        const char* what;
        Vector3 from, motion, to;
    } const moves[] = {
        {"free", {0, 0, 0}, {1, 0, -1}, {1, 0, -1}},
        {"against the wall", {0, 0, 0}, {9, 0, 0}, {4 - 0.51f, 0, 0}},
        {"along the wall", {3, 0, 0}, {3, 0, 2}, {4 - 0.51f, 0, 2}},
        {"onto the step", {0, 0, 3}, {0, 0, 2}, {0, 0.2f, 5}},
        {"off the step", {0, 0.2f, 5}, {3, -1, 0}, {3, 0, 5}},
        {"down", {0, 8, 0}, {0, -20, 0}, {0, 0, 0}},
        {"up to the roof", {0, 0, -5}, {0, 3, 0}, {0, 0.5f, -5}},
        {"through a trigger", {0, 0, 7}, {0, 0, 4}, {0, 0, 11}},
    };
    for (auto& move : moves) {
        CAPTURE(move.what);
        CharacterController& walker = Stand(move.from);
        walker.Move(move.motion);
        const Vector3 position = walker.GetTransform().Position();
        CAPTURE(position.x);
        CAPTURE(position.y);
        CAPTURE(position.z);
        CHECK(Distance(position, move.to) < 0.002f);
        // Takes the walker out of the way of the next one. An inactive walker must also ignore
        // Move, hence the exact comparison.
        walker.Owner().SetActive(false);
        walker.Move({1, 0, 0});
        CHECK(walker.GetTransform().Position() == position);
    }
}

TEST_CASE("character controller: climbs gentle slopes only") {
    for (float slope : {0.0f, 20.0f, 40.0f, 50.0f, 80.0f}) {
        CAPTURE(slope);
        // Lanes are at least 10 apart and the blocks 8 wide, so no walker touches its neighbour's
        // slope.
        const float z = slope; // one lane per slope
        Block({0, -5, z}, {40, 10, 8});
        Block({0, 0, z}, {40, 0.1f, 8}, slope);
        CharacterController& walker = Stand({-2, 0, z});
        // Covers 6 units, from x = -2 to 4, pressing down each time to stay on the ground.
        for (int i = 0; i < 60; ++i) walker.Move({0.1f, -0.1f, 0});
        const Vector3 end = walker.GetTransform().Position();
        // The limit lies between 40 and 50 degrees. At 40 degrees the walker ends about 3.36 up,
        // and on a steeper slope it gets no higher than a step would take it.
        if (slope > 45) CHECK(end.y < 0.31f); // no higher than a step
        else CHECK(Distance(end, {4, 4 * std::tan(slope * ToRadians), z}) < 0.5f);
    }
}

TEST_CASE("character controller: stands on a slope at any frame rate") {
    auto& hill = Scenes::Active().Add("hill").Add<HeightCollider>(); // rises by 0.8 per unit
    hill.GetTransform().SetPosition({0, 0, -20});
    std::vector<float> heights;
    // The height depends on the column alone, so the hill rises along x and is level along z.
    for (int i = 0; i < 41 * 41; ++i) heights.push_back(static_cast<float>(i % 41) * 0.8f);
    hill.SetHeights(41, heights, {1, 1});

    for (float stride : {0.05f, 0.7f, 1.1f, 1.6f, 6.0f}) {
        CAPTURE(stride);
        CharacterController& walker = Stand({2, 2, 0});
        // Falls by 1 per unit of way, more than the hill's 0.8, so that the walker also keeps to
        // the ground on the way down.
        for (float way = 0; way < 12; way += stride) walker.Move({stride, -stride, 0});
        const Vector3 up = walker.GetTransform().Position();
        // Starting at x = 2 and walking at least 12 units leads to 14, so the slope must not slow
        // the walker.
        CHECK(up.x >= 13.9f);
        // Upright on a slope, the walker's position is above the ground under its centre, here by
        // 0.28, with about 0.06 allowed either way. The same height is expected for each stride
        // and in both directions.
        CHECK(up.y - up.x * 0.8f == doctest::Approx(0.5f * 0.7f * 0.8f).epsilon(0.05));
        for (float way = 0; way < 12; way += stride) walker.Move({-stride, -stride, 0});
        const Vector3 down = walker.GetTransform().Position();
        CHECK(down.y - down.x * 0.8f == doctest::Approx(0.5f * 0.7f * 0.8f).epsilon(0.05));
        walker.Owner().SetActive(false);
    }
}

TEST_CASE("character controller: is stopped by thin things, and scales with its object") {
    Block({0, -0.5f, 0}, {40, 1, 40});
    for (float size : {1.0f, 2.0f}) {
        const struct {
            const char* what;
            Vector3 center, size;
        } obstacles[] = {
            {"a post", {0.23f, 2, 4}, {0.02f, 4, 0.02f}},
            {"a rail", {0, 0.6f, 4}, {6, 0.02f, 0.02f}},
            {"a table top", {0, 1.3f, 5}, {6, 0.05f, 2}},
        };
        for (auto& obstacle : obstacles) {
            CAPTURE(size);
            CAPTURE(obstacle.what);
            BoxCollider& box = Block(obstacle.center, obstacle.size);
            CharacterController& walker = Stand({0, 0, 0});
            // Doubles the reach as well, so the larger walker must stop 1 unit before the obstacle
            // and not 0.5.
            walker.GetTransform().SetLocalScale(Vector3::One * size);
            // Would cover 7 units, far beyond the obstacles at z = 4, if nothing stopped the
            // walker.
            for (int i = 0; i < 100; ++i) walker.Move({0, -0.1f, 0.07f});
            const Vector3 end = walker.GetTransform().Position();
            CHECK(end.z == doctest::Approx(4 - 0.5f * size).epsilon(0.01));
            // It must neither climb the obstacle nor be pushed into the floor.
            CHECK(std::abs(end.y) < 0.001f);
            box.Owner().SetActive(false);
            walker.Owner().SetActive(false);
        }
    }
}

TEST_CASE("character controller: random moves never leave a closed room") {
    // The inner faces of the walls are at -4 and 4, the floor is at 0 and the ceiling at 5. That
    // leaves the walker 3.5 to each side and 3 upward, plus a tolerance of 0.01.
    for (float side : {-4.5f, 4.5f}) {
        Block({side, 2, 0}, {1, 6, 10});
        Block({0, 2, side}, {10, 6, 1});
    }
    Block({0, -0.5f, 0}, {10, 1, 10});
    Block({0, 5.5f, 0}, {10, 1, 10});
    Block({1, 2.5f, 1}, {1, 5, 1}).GetTransform().SetEulerAngles({0, 30, 0});
    auto& walker = Stand({-2, 0, -2});
    std::mt19937 random(4);
    // A move can be 3 units long in each axis while the walls are 1 thick, so testing only the end
    // position would let the walker through.
    auto number = [&] { return std::uniform_real_distribution(-3.0f, 3.0f)(random); };
    float farthest = 0;
    for (int i = 0; i < 3000; ++i) {
        const float x = number(), y = number();
        walker.Move({x, y, number()});
        const Vector3 position = walker.GetTransform().Position();
        farthest = std::max({farthest, std::abs(position.x), std::abs(position.z)});
        REQUIRE(position.y > -0.01f);
        REQUIRE(position.y < 3.01f);
        REQUIRE(Distance(position, {1, position.y, 1}) > 0.5f);
    }
    CHECK(farthest < 3.51f);
    // Shows that the walker did reach the walls, without which the limits above would prove
    // little.
    CHECK(farthest > 3.4f);
}
