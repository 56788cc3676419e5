/*
 * Checks the city's layout rules: snapping to the block grid, looking up items, finding the zone
 * that holds a point, and bounding camera and walking speeds. The checked methods are largely
 * static and read whatever config or catalogue the test has just set up, so the order of set-up,
 * check and DestroyNow matters. Expected values come from separate integer or trigonometric
 * calculations, or from small hand-made scenes.
 */
#include "config/city/CityWayPoints.h"
#include "config/city/DIYBlockDatas.h"
#include "config/city/SimCityConfig.h"
#include "engine/scene/Engine.h"
#include "engine/scene/Scene.h"
#include "world/terrain/TerrainGridSpace.h"

#include <doctest/doctest.h>

#include <numbers>
#include <random>

using namespace morvane;

namespace {
// Rounds to the nearest step, and halves to the even one, with integer arithmetic.
int NearestStep(int hundredths, int step) {
    // Division truncates toward zero, so a negative remainder means one step less to reach the
    // step below. For -75 and a step of 150 this gives -1 with a rest of 75; the tie then goes to
    // the even neighbour, 0.
    const int below = hundredths / step - (hundredths % step < 0 ? 1 : 0);
    const int twiceRest = 2 * (hundredths - below * step);
    if (twiceRest == step) return below % 2 == 0 ? below : below + 1;
    return twiceRest < step ? below : below + 1;
}

// How often the polygon winds around the point, from the sum of the angles under which its edges are seen.
long Windings(const std::vector<Vector3>& polygon, const Vector3& point) {
    double angle = 0;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vector3 a = polygon[i] - point, b = polygon[(i + 1) % polygon.size()] - point;
        // The atan2 of cross and dot product is the signed angle from a to b, with height ignored.
        // Around an inside point of a simple polygon these angles add up to plus or minus 2 pi;
        // around an outside point they cancel to 0.
        angle += std::atan2(double{a.x} * b.z - double{a.z} * b.x, double{a.x} * b.x + double{a.z} * b.z);
    }
    return std::lround(angle / (2 * std::numbers::pi));
}

template<class T> T& AddToCity(const Vector3& position = {}) {
    SceneObject& object = Scenes::Active().Add("city");
    object.GetTransform().SetPosition(position);
    return object.Add<T>();
}

CityZoom& AddSquareZone(const Vector3& center) {
    auto& zone = AddToCity<CityZoom>(center);
    zone.polygonRegion = {{-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1}};
    return zone;
}
}

TEST_CASE("city grid: conversions round as integer arithmetic does, and snapping twice changes nothing") {
    for (const Vector2Int cell : {Vector2Int{3, 3}, {1, 4}, {2, 5}})
        for (int i = -800; i <= 800; ++i) { // sixty-fourths are exact in floats, and include every half step
            CAPTURE(i);
            const Vector3 position{i / 64.0f, i / 64.0f, -i / 64.0f};
            // Grid steps are half cells, and the shift rounds hundredths down for negative values
            // too. With a cell of 3 and i = 144 the position is 2.25: 225 lies halfway between
            // steps 1 and 2 of 150 each, and the even 2 wins.
            const int x = NearestStep(i * 100 >> 6, cell.x * 50), z = NearestStep(-i * 100 >> 6, cell.y * 50);
            // Height is cut toward zero instead of rounded: with a cell of 3, -2.25 gives level
            // -1, not -2. It shares cell.y with the z axis.
            const int level = i * 100 / 64 / (cell.y * 50);

            const Vector3Int grid = DIYBlockDatas::ConvertWorldPosToGrid3D(position, cell);
            REQUIRE(grid == Vector3Int{x * 100, level, z * 100});
            REQUIRE(DIYBlockDatas::ConvertWorldPosToGrid(position, cell) == Vector2Int{x * 100, z * 100});

            const Vector3 expected = Vector3{1.0f * x * cell.x, 1.0f * level * cell.y, 1.0f * z * cell.y} / 2;
            REQUIRE(Distance(DIYBlockDatas::ConvertGridToWorldPos(grid, cell), expected) < 1e-5f);

            const Vector3 snapped = DIYBlockDatas::AdjustWorldPos(position, cell);
            REQUIRE(Distance(snapped, Vector3{expected.x, position.y, expected.z}) < 1e-5f);
            REQUIRE(DIYBlockDatas::AdjustWorldPos(snapped, cell) == snapped);
        }

    CHECK(DIYBlockDatas::ConvertWorldPosToGrid3D({5, 5, -5}, {0, 0}) == Vector3Int{});
}

TEST_CASE("city grid: the current catalogue supplies the cell and the items") {
    const Vector3 position{1.6f, 2.9f, -2.6f};
    CHECK(DIYBlockDatas::AdjustWorldPos(position) == position);
    CHECK(DIYBlockDatas::ConvertWorldPosToGrid3D(position) == Vector3Int{});
    CHECK(DIYBlockDatas::ConvertPosYToGridY(-2.9f) == -2);
    CHECK(!DIYBlockDatas::FindItem(1, 2, 3).isValid());

    auto* catalogue = Create<DIYBlockDatas>();
    catalogue->cellSize = {2, 4};
    catalogue->datas = {{1, "", {{2, "", {{3, "old"}, {3, "new"}, {4, ""}}}}}, {2, "", {{1, "", {{3, "other"}}}}}};
    catalogue->OnEnable();
    CHECK(TerrainGridSpace::TerrainGridSize == Vector2Int{2, 4});
    CHECK(DIYBlockDatas::AdjustWorldPos(position) == Vector3{2, 2.9f, -2});
    CHECK(DIYBlockDatas::ConvertGridToWorldPos(Vector2Int{100, 100}, 3) == Vector3{1, 6, 2});

    CHECK(DIYBlockDatas::FindItem(1, 2, 3).file == "new");
    CHECK(DIYBlockDatas::FindItem(2, 1, 3).file == "other");
    // The first two ids are cut to 8 bits and the third to 16, so 258, 257 and 65539 become 2, 1
    // and 3.
    CHECK(DIYBlockDatas::FindItem(256 + 2, 256 + 1, 65536 + 3).file == "other");
    CHECK(!DIYBlockDatas::FindItem(1, 2, 4).isValid());
    CHECK(!DIYBlockDatas::FindItem(1, 1, 3).isValid());

    DestroyNow(catalogue);
    CHECK(!DIYBlockDatas::GetBlockDatas());
    // The terrain's static size outlives the catalogue, so it is set back for the tests that
    // follow.
    TerrainGridSpace::TerrainGridSize = DIYBlockDatas::GetCellSize();
}

TEST_CASE("city zones: agree with the winding number on random simple polygons") {
    std::mt19937 random(7);
    const auto between = [&](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
    const Vector3 origin{30, 5, -20};
    auto& zone = AddToCity<CityZoom>(origin);
    zone.GetTransform().SetEulerAngles({0, 40, 0}); // must not count

    int inside = 0;
    for (int round = 0; round < 200; ++round) {
        const int corners = 3 + round % 12;
        const float step = (round % 2 ? 2 : -2) * std::numbers::pi_v<float> / corners;
        zone.polygonRegion.clear();
        for (int i = 0; i < corners; ++i) {
            // Neighbouring corners are 0.6 to 1.4 steps apart. Even in a triangle that is at most
            // 168 degrees, so the outline goes around the origin once and cannot cross itself; a
            // jitter of 0.5 could reach 180. The sign of step alternates the direction of travel.
            const float angle = (i + between(0, 0.4f)) * step, radius = between(1, 10);
            zone.polygonRegion.push_back({radius * std::cos(angle), between(-9, 9), radius * std::sin(angle)});
        }

        for (int i = 0; i < 50; ++i) {
            // A test that counts crossed edges could count the two edges meeting at such a corner
            // twice, or not at all.
            const float z = i % 5 == 0 ? zone.polygonRegion[i % corners].z : between(-10, 10); // level with a corner
            const Vector3 offset{between(-10, 10), 3, z};
            const bool isInside = Windings(zone.polygonRegion, offset) != 0;
            REQUIRE(zone.IsInRegion(origin + offset) == isInside);
            inside += isInside;
        }
    }
    CHECK(inside > 1000);
}

TEST_CASE("city zones: a border belongs to one zone, and missing or degenerate zones hold nothing") {
    CityZoom &empty = AddToCity<CityZoom>(), &line = AddToCity<CityZoom>(), &point = AddToCity<CityZoom>();
    line.polygonRegion = {{-1, 0, -1}, {0, 0, 0}, {1, 0, 1}};
    point.polygonRegion = {{}, {}, {}};
    auto& config = AddToCity<SimCityConfig>();
    config.cityZooms = {nullptr, &empty, &line, &point, &AddSquareZone({}), &AddSquareZone({2, 0, 0})};

    // Zone 4 spans x from -1 to 1 and zone 5 from 1 to 3. The shared border goes to 5, so a zone
    // owns its lower edge in x but not its upper one.
    for (const auto& [x, index] : {std::pair{-1.01f, -1}, {-1, 4}, {0, 4}, {1, 5}, {3, -1}, {NAN, -1}})
        CHECK(SimCityConfig::CheckCityZoomIndex({x, 0, 0}) == index);
    for (int index : {-1, 0, 6}) CHECK(!SimCityConfig::GetFixedCamera(index));

    config.markerLOD = 7;
    SimCityConfig::GetFixedCamera(4)->markerLOD = 3;
    CHECK(SimCityConfig::NextFixedCameraIndex(5) == 5);
    CHECK(SimCityConfig::GetFixedCameraLOD(4) == 7);

    SimCityConfig::IsFixedCameraSlide(true);
    // After 5, the last of six entries, sliding wraps to 0 even though that entry is null. Zone 4
    // now uses its own LOD, while zone 5 falls back to the config's 7.
    CHECK(SimCityConfig::NextFixedCameraIndex(5) == 0);
    CHECK(SimCityConfig::GetFixedCameraLOD(4) == 3);
    CHECK(SimCityConfig::GetFixedCameraLOD(5) == 7);

    config.cityZooms.clear();
    CHECK(SimCityConfig::NextFixedCameraIndex(5) == 5);
}

TEST_CASE("city camera: LimitInZoom pulls the target straight back into its circle") {
    const Vector3 center{10, 50, -4};
    auto& config = AddToCity<SimCityConfig>(center);

    // The factor has an effect only between 0 and 1: -3 gives the radius of one end, 12, and 9
    // that of the other, 7, while 0.5 lies halfway at 9.5.
    for (const auto& [factor, radius] : {std::pair{-3.0f, 12.0f}, {0.5f, 9.5f}, {9, 7}})
        for (float distance : {0.0f, 6.0f, 9.0f, 20.0f, 1e6f}) {
            const Vector3 direction{0.6f, 0, -0.8f};
            Vector3 position = Vector3{center.x, 3, center.z} + direction * distance;
            SimCityConfig::LimitInZoom(position, factor, 2);
            CHECK(Distance(position, Vector3{center.x, 3, center.z} + direction * std::min(distance, radius)) < 1e-4f);
        }

    const auto isFree = [] {
        Vector3 position{500, 0, 0};
        SimCityConfig::LimitInZoom(position, 0, 0);
        return position.x == 500;
    };
    config.fixedCameraSlide = true;
    CHECK(isFree());

    config.fixedCameraSlide = false;
    config.limitZoomRange = -1;
    CHECK(SimCityConfig::GetCurZoomRange(0.5f) == 2);
    config.farLimitZoomRange = -1;
    CHECK(isFree());

    config.limitZoomRange = 1;
    // Without a config the static methods answer with fallbacks: no limit, a far range of 10 and a
    // speed of -1.
    DestroyNow(&config);
    CHECK(isFree());
    CHECK(SimCityConfig::FarLimitZoomRange() == 10);
    CHECK(SimCityConfig::WanderRandomSpeed() == -1);
}

TEST_CASE("city camera: a zone's zoom distance stays within its range") {
    CityZoom::FixdeCamera camera;
    camera.distance = 5;
    CHECK(camera.runtimeDistance() == 5);

    // The distance is held between camera.distance, here 5, and maxDistance. If the maximum is
    // smaller, as 3 is, the lower bound wins and 5 is stored.
    for (const auto [most, wanted, stored] : {std::array{3, 4, 5}, {10, 20, 10}, {10, 1, 5}, {10, 7, 7}}) {
        camera.maxDistance = static_cast<float>(most);
        camera.runtimeDistance(static_cast<float>(wanted));
        CHECK(camera.runtimeDistance() == stored);
    }
}

TEST_CASE("city people: speeds may be authored in either order, and way points announce themselves") {
    auto& config = AddToCity<SimCityConfig>();
    config.wanderSpeedLower = 50;
    config.wanderSpeedUpper = 10;
    for (int i = 0; i < 50; ++i) CHECK(std::abs(SimCityConfig::WanderRandomSpeed() - 30) <= 20);
    CHECK(!SimCityConfig::RandomWanderNpc());
    config.wanderNpcConfigIDs = {{.configId = 8}};
    CHECK(SimCityConfig::RandomWanderNpc()->configId == 8);

    int calls = 0;
    CityWayPoints::OnRefreshWayPoint.Add(
        &config, [&](CityWayPoints* holder) { calls += holder == CityWayPoints::Instance(); });
    auto& points = AddToCity<CityWayPoints>();
    Engine::Step(0.02);
    CHECK(calls == 2);

    points.bAutoAdd = false;
    points.SetEnabled(false);
    points.SetEnabled(true);
    CHECK(calls == 2);
}
