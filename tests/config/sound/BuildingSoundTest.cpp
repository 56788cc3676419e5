/*
 * Checks by loudness that an enabled building owns exactly one sound. Levels add up, so two equal
 * loops give twice the level of one, and each change is followed by enough frames for a stopped
 * sound to fade.
 */
#include "config/city/ABuildingInstance.h"
#include "SoundScene.h"

using namespace morvane;

static ABuildingInstance& AddBuilding(const std::string& event) {
    SceneObject& object = Scenes::Active().Add("building", false);
    auto& building = object.Add<BuildingSystemInstance>();
    building.fmodEvent.path = event;
    object.SetActive(true);
    return building;
}

TEST_CASE_FIXTURE(SoundScene, "building: has one sound while it is enabled") {
    constexpr int FadeFrames = 8;
    ABuildingInstance& first = AddBuilding(Loop);
    const float one = Step(2);
    REQUIRE(one > 0);

    ABuildingInstance& second = AddBuilding(Loop);
    CHECK(Step(2) == doctest::Approx(2 * one));

    // The old sound fades out while a new one starts, so the sum is two again and not three.
    first.SetEnabled(false);
    first.SetEnabled(true);
    CHECK(Step(FadeFrames) == doctest::Approx(2 * one));

    first.Owner().SetActive(false);
    CHECK(Step(FadeFrames) == doctest::Approx(one));
    DestroyNow(&first.Owner());
    CHECK(Step(FadeFrames) == doctest::Approx(one));
    DestroyNow(&second.Owner());
    CHECK(Step(FadeFrames) == 0);
}

TEST_CASE_FIXTURE(SoundScene, "building: does not stop the next user of its finished sound") {
    ABuildingInstance& bell = AddBuilding(Shot);
    CHECK(Step(2) > 0);
    CHECK(Step(20) == 0);

    // The bell's sound has ended, so disabling the bell must not reach the loop started since.
    AddBuilding(Loop);
    const float level = Step(2);
    REQUIRE(level > 0);
    bell.SetEnabled(false);
    CHECK(Step(10) == doctest::Approx(level));
}
