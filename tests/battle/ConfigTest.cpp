/*
 * Loads the battle's configuration assets from JSON and checks what their static getters return
 * with an asset, outside its ranges and without one. The getters answer from the enabled asset, so
 * a test has to hold the pointer from EnableAsset for as long as it asks; after reset they fall
 * back to defaults.
 */
#include "battle/rules/config/CollisionFilters.h"
#include "battle/rules/config/PVPConfig.h"
#include "battle/rules/config/SlotFormations.h"
#include "battle/rules/config/TeamFormationData.h"
#include "engine/base/Json.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"

#include <doctest/doctest.h>

using namespace morvane;

template<class T> static std::unique_ptr<T> EnableAsset(std::string_view json) {
    std::unique_ptr<T> asset(Create<T>());
    REQUIRE(ReadJson(json, valueType<T>, asset.get()) == "");
    asset->OnEnable();
    return asset;
}

TEST_CASE("battle config: reads a team's grid and splines, and has defaults without an asset") {
    auto asset = EnableAsset<TeamFormationData>(R"({
        "gridTeams": {"Offset": [1, 0, 0], "vGrid": [{"Offset": [0, 0, 2], "Scale": 3, "nRow": 4}]},
        "TurnLeaveSplines": [{"time": 1, "position": [0, 0, 0], "outTan": [0, 4, 0]},
                             {"time": 3, "position": [8, 0, 0], "inTan": [0, 4, 0]}, {"time": 4, "position": [9, 0, 0]}]})");
    CHECK(TeamFormationData::GetOffset(0) == Vector3{1, 0, 2});
    CHECK(TeamFormationData::GetScale(1) == 1);
    CHECK(TeamFormationData::GetRow(-1) == 0);
    CHECK(TeamFormationData::GetCircleFormat(1)->partitionCnt == 3);

    // Time 2 is halfway between the keys at 1 and 3. The tangents are offsets to the control
    // points of a cubic Bezier curve, (0, 4, 0) and (8, 4, 0), so the middle is x = 0.375 * 8 +
    // 0.125 * 8 = 4 and y = 2 * 0.375 * 4 = 3. NAN also resets the position.
    const struct {
        float time;
        int result;
        Vector3 position;
    } rows[] = {{1, -1, {0, 0, 0}}, {2, 2, {4, 3, 0}}, {3, 2, {8, 0, 0}}, {4, 1, {9, 0, 0}}, {NAN, 0, {}}};
    Vector3 position;
    for (const auto& row : rows) {
        CHECK(TeamFormationData::EvaluateLeave(row.time, position) == row.result);
        CHECK(position == row.position);
    }
    CHECK(TeamFormationData::EvaluateEnter(1, position) == 0);

    asset.reset();
    CHECK(TeamFormationData::GetMaxCount() == 0);
    CHECK(TeamFormationData::GetCircleFormat(1) == nullptr);
    CHECK(CollisionFilters::GetObstacleFilter(0) == 0);
    CHECK(!SummonSlotFormation::GetFormation(0).IsValid());
}

TEST_CASE("battle config: a skill's slot is taken once, until it is given back") {
    using Slots = TakeSlotSkillFormation;
    const auto asset = EnableAsset<Slots>(R"({"Slots": [{"offset": [0, 1, 0], "format": [{"slot": [2, 0, 0]}]}, {}]})");
    Vector3 anchor;
    CHECK(Slots::TakeSlot(0, 1, anchor));
    CHECK(anchor == Vector3{2, 1, 0});
    CHECK(!Slots::TakeSlot(0, 1, anchor));
    Slots::UnTakeSlot(0, 1);
    CHECK(Slots::TakeSlot(0, 1, anchor));
    Slots::ClearTakingState();
    CHECK(!Slots::IsTaking(0, 1));

    // Indices count from 1. A slot that the asset does not describe can still be taken, such as 2
    // of type 0 or 1 of the empty type 1. Index 0 and types outside the list are refused and read
    // as taken.
    for (auto [type, index, isGranted] :
        {std::tuple{0, 0, false}, {0, 2, true}, {1, 1, true}, {2, 1, false}, {-1, 1, false}}) {
        CHECK(Slots::TakeSlot(type, static_cast<uint8_t>(index), anchor) == isGranted);
        CHECK(Slots::IsTaking(type, static_cast<uint8_t>(index)));
    }
}

TEST_CASE("battle config: a duel's layout moves with its object") {
    CHECK(PVPConfig::Team1Position() == Vector3{0, 0, 20});

    SceneObject& object = Scenes::Active().Add("duel");
    object.GetTransform().SetPosition({0, 0, 100});
    PVPConfig& config = object.Add<PVPConfig>();
    std::swap(config.limitZoomMin, config.limitZoomMax);
    // The object's position is added to the layout: 126 is 26 beyond its 100.
    CHECK(PVPConfig::Team1Position() == Vector3{0, 0, 126});
    CHECK(PVPConfig::zoomMin() == Vector3{-8, 0, 69});
}
